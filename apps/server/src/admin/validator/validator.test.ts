import { beforeAll, describe, expect, test, vi } from "vitest";
import {
  outcomeOf,
  startTestAdminApi,
  type TestAdmin,
  type TestAdminApi,
} from "../../../test/adminApi.ts";
import { epsMessage, fpsMessage, MESSAGE_DAY } from "../../../test/rtiMessages.ts";
import { schemaRelease, UPLOADED_RULE } from "../../../test/schemaRelease.ts";
import { govTalkMessage } from "../../hmrc/govtalk/envelope.ts";
import { validateFps } from "../../hmrc/govtalk/gate.ts";
import * as steps from "../../hmrc/govtalk/gateSteps.ts";
import { _controlXML } from "../../hmrc/rti/transport/controlMessage.ts";
import * as settings from "../../platform/settings.ts";

let api: TestAdminApi;
let admin: TestAdmin;
beforeAll(async () => {
  api = await startTestAdminApi({ QUORVEX_TODAY: MESSAGE_DAY });
  admin = await api.addAdmin();
  return () => api.stop();
});

const FPS = fpsMessage("26-27");
const DOCTYPE = `<!doctype x>${FPS}`;
/** The tools would read the same DOCTYPE in these, which hide it from a search of the text. */
const IN_UTF_7 = FPS.replace('"UTF-8"?>', '"UTF-7"?>+ADwAIQ-DOCTYPE x+AD4-');
const IN_UTF_16 = Buffer.from(
  FPS.replace(' encoding="UTF-8"?>', "?><!DOCTYPE x>"),
  "utf16le",
).toString("latin1");
const send = (xml: unknown, taxYear: unknown = "26-27", kind = "fps") =>
  admin.call("POST", `/${kind}-validator`, { xml, taxYear });
const resultOf = async (...request: Parameters<typeof send>) => (await send(...request)).body.data;
const withSettings = (changes: Partial<settings.Settings>) => {
  const changed = { ...settings.settings(), ...changes };
  vi.spyOn(settings, "settings").mockReturnValue(changed);
};

const PASSED = { ran: true, valid: true, errors: [] };
const SKIPPED = { ran: false, valid: false, errors: [] };
const says = (text: string) => [{ message: expect.stringContaining(text) }];

test.each([
  ["fps", FPS],
  ["eps", epsMessage("26-27")],
])("a sound %s passes every check, also in live mode", async (kind, xml) => {
  withSettings({ HMRC_ENV: "live" });
  expect(await resultOf(xml, "26-27", kind)).toEqual({
    taxYear: "26-27",
    rim: "RTI RIM 2027 v1-0",
    source: "bundled",
    detectedTaxYear: "26-27",
    yearMismatch: false,
    wellFormed: true,
    valid: true,
    envelope: { ...PASSED, applicable: true },
    xsd: PASSED,
    schematron: { ...PASSED, applicable: true },
  });
});

test.each([
  [
    "no Class",
    FPS.replace(/<Class>.*<\/Class>/u, ""),
    { envelope: { errors: says("Class") }, xsd: PASSED },
  ],
  [
    "a wrong order",
    FPS.replace(/(<Qualifier>.*)(\s*)(<Function>.*)/u, "$3$2$1"),
    { envelope: { errors: says("Qualifier") } },
  ],
  [
    "a bad NI number",
    FPS.replace("AB123456C", "12"),
    { envelope: PASSED, xsd: { ran: true, valid: false } },
  ],
  ["another year", fpsMessage("27-28"), { detectedTaxYear: "27-28", yearMismatch: true }],
  [
    "a bare body",
    /<IRenvelope[^]*<\/IRenvelope>/u.exec(FPS)?.[0],
    {
      envelope: { ...SKIPPED, applicable: false },
      xsd: PASSED,
      schematron: { applicable: false, errors: says("full <GovTalkMessage>") },
    },
  ],
  [
    "no body",
    "<other>long enough to check</other>",
    { detectedTaxYear: null, xsd: { ran: false, errors: says("against the FPS schema") } },
  ],
  [
    "a DOCTYPE",
    DOCTYPE,
    { wellFormed: false, xsd: { errors: says("XXE protection") }, schematron: SKIPPED },
  ],
  ["a DOCTYPE in UTF-7", IN_UTF_7, { wellFormed: false, schematron: SKIPPED }],
  ["a DOCTYPE in UTF-16", IN_UTF_16, { wellFormed: false, schematron: SKIPPED }],
  [
    "an open tag",
    "<a>\n<b>long enough to check</c></a>",
    { wellFormed: false, xsd: { ran: false, errors: [{ line: 2 }, ...says("long enough")] } },
  ],
])("an FPS with %s is invalid", async (_name, xml, expected) => {
  expect(await resultOf(xml)).toMatchObject({ valid: false, ...expected });
});

test("the envelope schema accepts what the system itself sends", async () => {
  const keys = { taxOfficeNumber: "123", taxOfficeReference: "A246" };
  const envelopes = [
    govTalkMessage({
      kind: "FPS",
      taxYear: "26-27",
      schemaVersion: 1,
      sender: "Agent",
      submission: "",
      ...keys,
    }),
    _controlXML("FPS", "poll", "0A".repeat(16)),
    _controlXML("EPS", "delete", "0A".repeat(16)),
  ];
  const results = await Promise.all(envelopes.map((xml) => resultOf(xml)));
  expect(results.map(({ envelope }) => envelope)).toMatchObject([PASSED, PASSED, PASSED]);
});

test.each([
  ["short", "2026-27", "400 BAD_YEAR"],
  [` ${"x".repeat(19)} `, "26-27", "400 NO_XML"],
  ["x".repeat(20), "40-41", "400 BAD_YEAR"],
])("%j for %s is refused", async (xml, taxYear, outcome) => {
  expect(outcomeOf(await send(xml, taxYear))).toBe(outcome);
});

test("without the tools, sound XML is not called malformed", async () => {
  withSettings({ PATH: "/nowhere" });
  expect(outcomeOf(await send(FPS))).toBe("500 INTERNAL");
});

test("a fourth validation is refused while three run", async () => {
  const held: (() => void)[] = [];
  const passed = { ran: true, valid: true, errors: [] };
  const bodyCheck = vi
    .spyOn(steps, "checkBody")
    .mockImplementation(() => new Promise((resolve) => held.push(() => resolve(passed))));
  const running = [send(FPS), send(FPS), send(FPS, "26-27", "eps")];
  await expect.poll(() => held.length).toBe(3);
  expect([await send(FPS), await send(DOCTYPE)].map(outcomeOf)).toEqual([
    "429 VALIDATOR_BUSY",
    "200",
  ]);
  bodyCheck.mockRestore();
  for (const release of held) release();
  await Promise.all(running);
  expect(outcomeOf(await send(FPS))).toBe("200");
});

describe("a schema set", () => {
  const release = schemaRelease("FullPaymentSubmission", "26-27");
  const upload = (body: object) => admin.call("POST", "/fps-validator/schemas", body);
  const listed = async (kind = "fps") =>
    (await admin.call("GET", `/${kind}-validator/versions`)).body.data;

  test("replaces the shipped one for the validator and the gate until it is removed", async () => {
    const shipped = await listed();
    await upload({ ...release, rim: " Mine " });
    await upload(schemaRelease("FullPaymentSubmission", "24-25"));
    expect(await listed()).toMatchObject([
      { taxYear: "24-25", rim: "RTI RIM 2025 v1-0", source: "db" },
      { source: "bundled" },
      { taxYear: "26-27", rim: "Mine", source: "db", current: true, updatedAt: expect.any(String) },
      { source: "bundled" },
    ]);
    expect(await listed("eps")).toEqual(shipped);
    const uploaded = { source: "db", schematron: { errors: says(UPLOADED_RULE) } };
    expect([await resultOf(FPS), await validateFps(FPS)]).toMatchObject([uploaded, uploaded]);

    const remove = async (year: string) =>
      (await admin.call("DELETE", `/fps-validator/schemas/${year}`)).body.data;
    expect([await remove("26-27"), await remove("24-25"), await remove("24-25")]).toMatchObject([
      { deleted: true, bundledFallback: true },
      { deleted: true, bundledFallback: false },
      { deleted: false },
    ]);
    expect(await listed()).toEqual(shipped);
  });

  const entity = '<!DOCTYPE x [<!ENTITY e SYSTEM "file:///etc/passwd">]>';
  test.each([
    [{ xsd: entity + release.xsd }, "400 BAD_XSD", "has a DOCTYPE"],
    [{ xslt: entity + release.xslt }, "400 UNSAFE_XSLT", "has a DOCTYPE"],
    [{ taxYear: "27-28" }, "400 YEAR_MISMATCH", "Selected year 27-28"],
  ])("is refused with %.40j", async (change, outcome, message) => {
    const answer = await upload({ ...release, ...change });
    expect([outcomeOf(answer), answer.body.error.message]).toEqual([
      outcome,
      expect.stringContaining(message),
    ]);
    expect(await listed()).not.toContainEqual(expect.objectContaining({ source: "db" }));
  });

  test("is changed by super admins only", async () => {
    const plain = await api.addAdmin("admin");
    const answers = [
      await plain.call("GET", "/fps-validator/schemas"),
      await plain.call("POST", "/fps-validator/schemas", release),
      await plain.call("DELETE", "/fps-validator/schemas/26-27"),
    ];
    expect(answers.map(({ status }) => status)).toEqual([200, 403, 403]);
  });
});
