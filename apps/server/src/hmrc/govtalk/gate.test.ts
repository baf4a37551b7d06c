import { spawnSync } from "node:child_process";
import { chmod, mkdtemp, mkdir, readdir, readFile, rm, utimes, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import {
  afterAll,
  beforeAll,
  beforeEach,
  describe,
  expect,
  onTestFinished,
  test,
  vi,
} from "vitest";
import { FpsSchema } from "../../records/hmrc/rtiSchemas.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { epsMessage, fpsMessage, largeFpsMessage, MESSAGE_DAY } from "../../../test/rtiMessages.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { type GateResult, summarize, validateEps, validateFps } from "./gate.ts";
import { sweepGateFolders } from "./gateFolder.ts";
import { upsertSchema } from "./schemaReleases.ts";

const MESSAGE = fpsMessage("26-27");

/** A place for temporary folders that no other test file uses. */
let temporary: string;
beforeAll(async () => {
  temporary = await mkdtemp(join(tmpdir(), "gate-test-"));
  vi.stubEnv("TMPDIR", temporary);
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await rm(temporary, { recursive: true });
});

beforeEach(() => void loadTestSettings({ QUORVEX_TODAY: MESSAGE_DAY }));

function reasonOf(result: GateResult): string | undefined {
  return result.skipped ? result.reason : undefined;
}

describe("when it can't validate, the gate gives the reason", () => {
  test.each([
    ["<GovTalkMessage/>", undefined, "tax year not detectable from FPS namespace"],
    [null, undefined, "tax year not detectable from FPS namespace"],
    [" <GovTalkMessage/>  ", "26-27", "empty FPS"],
    [MESSAGE, "40-41", "no schema set for 40-41"],
    [epsMessage("26-27"), undefined, "tax year not detectable from FPS namespace"],
  ])("%.20s of %s: %s", async (xml, taxYear, reason) => {
    const result = await validateFps(xml, taxYear);
    expect(reasonOf(result)).toBe(reason);
    expect(summarize(result)).toEqual({ validated: false, reason });
  });

  test("in live mode the bundled sets are not used", async () => {
    loadTestSettings({ QUORVEX_TODAY: "", HMRC_ENV: "live" });
    expect(reasonOf(await validateFps(MESSAGE))).toContain("no schema set for 26-27: live mode");
  });

  test("a message that was never checked has no result", () => {
    expect(summarize(null)).toEqual({ validated: false, reason: "no result" });
  });
});

describe("a message that can't be read", () => {
  test("is malformed, with the parser's message", async () => {
    const result = await validateFps(MESSAGE.replace("</Body>", ""));
    expect(summarize(result)).toMatchObject({
      validated: true,
      valid: false,
      wellFormed: false,
      xsdErrors: expect.arrayContaining([
        { line: expect.any(Number), message: expect.stringContaining("tag mismatch") },
      ]),
      schematronErrors: [],
    });
  });

  test("is refused for entities before a tool sees it", async () => {
    loadTestSettings({ PATH: "/nowhere" });
    const xml = MESSAGE.replace("<GovTalkMessage", "<!doctype x><GovTalkMessage");
    const message = "DOCTYPE / <!ENTITY> not allowed (XXE).";
    expect(await validateFps(xml)).toMatchObject({
      wellFormed: false,
      xsd: { errors: [{ message }] },
    });
  });
});

test("a bare body is validated against the schema, and never passes", async () => {
  const [body] = /<IRenvelope[^]*<\/IRenvelope>/u.exec(MESSAGE) ?? [];
  expect(await validateFps(body)).toMatchObject({
    valid: false,
    xsd: { ran: true, valid: true },
    schematron: { ran: false, applicable: false, valid: false },
  });
});

test("an error of the schema says in which employment it is, if in any", async () => {
  const xml = ["<ForYear>yes", "<HoursWorked>E", "<Gender>M", "<Sender>Agent"].reduce(
    (text, wrong) => text.replace(wrong, `${wrong}?`),
    MESSAGE,
  );
  const result = await validateFps(xml);
  expect(result.skipped ? [] : result.xsd.errors.map(({ location }) => location)).toEqual([
    undefined,
    "Employee[2]/Employment[2]",
    "Employee[3]",
    undefined,
  ]);
});

describe("the tools", () => {
  let bin: string;
  beforeAll(async () => {
    bin = await mkdtemp(join(tmpdir(), "tools-"));
  });
  afterAll(() => rm(bin, { recursive: true }));

  async function useTool(script: string): Promise<void> {
    const file = join(bin, "xmllint");
    await writeFile(file, `#!/bin/sh\n${script}\n`);
    await chmod(file, 0o755);
    loadTestSettings({ PATH: `${bin}:/usr/bin:/bin`, HMRC_TEST_PASSWORD: "secret" });
  }

  test("that fail to run don't make the message invalid, and leave no files", async () => {
    loadTestSettings({ PATH: "/nowhere" });
    expect(reasonOf(await validateFps(MESSAGE))).toBe(
      "validator error: xmllint did not run: ENOENT",
    );
    await useTool("kill -9 $$");
    expect(reasonOf(await validateFps(MESSAGE))).toContain("validator error: xmllint did not run");
    expect(await readdir(temporary)).toEqual([basename(bin)]);
  });

  test("get neither server secrets nor the Gateway password, and their files are private", async () => {
    const seen = join(bin, "seen");
    await useTool(`{ env; ls -ld . input.xml; grep -c -e ISV000 -e secret input.xml; } > ${seen}`);
    await validateFps(MESSAGE);
    const text = await readFile(seen, "utf8");
    const variables = [...text.matchAll(/^(\w+)=/gmu)].map(([, name = ""]) => name);
    const ofTheShell = ["PWD", "OLDPWD", "SHLVL", "_"];
    expect(variables.filter((name) => !ofTheShell.includes(name)).toSorted()).toEqual([
      "GLIBC_TUNABLES",
      "LANG",
      "PATH",
      "TZ",
    ]);
    expect(text).toContain("TZ=Europe/London");
    expect(text).toMatch(/^drwx------.*\n-rw-------.*\n0$/mu);
  });

  test("run again if the process that starts them is killed", async () => {
    const killed = join(bin, "killed");
    await useTool(`[ -e ${killed} ] || { touch ${killed}; kill -9 $PPID; }`);
    expect(await validateFps(MESSAGE)).toMatchObject({ valid: true });
    expect(await readdir(bin)).toContain("killed");
  });
});

test("what a killed process has left is removed at the next start, and later", async () => {
  vi.useFakeTimers({ toFake: ["setInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const { pid: endedId } = spawnSync("true");
  const own = `epsgate-${process.pid}`;
  const byProcess = [`fpsgate-${endedId}-aB3dE4`, `${own}-aB3dE4`, `${own}-old`];
  const names = [...byProcess, "fpsgate-old", "epsgate-new", "other-old"];
  const folders = names.map((name) => join(temporary, name));
  await Promise.all(folders.map((folder) => mkdir(folder)));
  const old = folders.filter((folder) => folder.endsWith("old"));
  await Promise.all(old.map((folder) => utimes(folder, new Date(0), new Date(0))));
  await sweepGateFolders();
  const kept = [byProcess[1], "epsgate-new", "other-old"];
  expect((await readdir(temporary)).toSorted()).toEqual(kept);

  await mkdir(join(temporary, `fpsgate-${endedId}-fG5hI6`));
  vi.advanceTimersByTime(60 * 60_000);
  await expect.poll(async () => (await readdir(temporary)).toSorted()).toEqual(kept);
});

describe("a stored release", () => {
  let database: TestDatabase;
  beforeAll(async () => {
    loadTestSettings();
    database = await startTestDatabase();
  });
  afterAll(() => database.stop());

  const xsd = `<!--${" ".repeat(200)}-->
    <xs:schema xmlns:xs="http://www.w3.org/2001/XMLSchema"
      targetNamespace="http://www.govtalk.gov.uk/taxation/PAYE/RTI/FullPaymentSubmission/26-27/1">
      <xs:element name="IRenvelope"/>
    </xs:schema>`;
  const xsdWith = (element: string) => xsd.replace("<xs:element", `${element}<xs:element`);
  /** Rules that report one error, with the day on which they ran. */
  const xslt = `<!--${" ".repeat(200)} FullPaymentSubmission/26-27/1 -->
    <xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
      xmlns:date="http://exslt.org/dates-and-times">
      <xsl:template match="/"><r><Error>
        <Number>1</Number><Text><xsl:value-of select="concat(date:date(), ' ', date:year())"/></Text>
      </Error></r></xsl:template>
    </xsl:stylesheet>`;

  test("replaces the bundled set at once, with a simulated date and in live mode", async () => {
    expect(await validateFps(MESSAGE)).toMatchObject({ source: "bundled", valid: true });
    const stored = await upsertSchema("FPS", { xsd, xslt, rim: " " });
    expect(stored).toMatchObject({ taxYear: "26-27", rim: "RTI RIM 2027 v1-0", source: "db" });
    const result = await validateFps(MESSAGE);
    expect(result).toMatchObject({
      source: "db",
      xsd: { valid: true },
      schematron: { errors: [{ number: "1", message: `${MESSAGE_DAY} 2027` }] },
    });
    expect(await validateEps(epsMessage("26-27"))).toMatchObject({ source: "bundled" });

    loadTestSettings({ QUORVEX_TODAY: "", HMRC_ENV: "live" });
    expect(await validateFps(MESSAGE)).toMatchObject({ source: "db" });
  });

  test("judges as on HMRC_GATE_TODAY, but not in production", async () => {
    await upsertSchema("FPS", { xsd, xslt });
    const gate = { HMRC_GATE_TODAY: "2031-03-06" };
    for (const [environment, day] of [
      [gate, "2031-03-06 2031"],
      [{ ...gate, NODE_ENV: "production" }, `${MESSAGE_DAY} 2027`],
      [{ HMRC_GATE_TODAY: "6 March" }, `${MESSAGE_DAY} 2027`],
    ] as const) {
      loadTestSettings({ QUORVEX_TODAY: MESSAGE_DAY, ...environment });
      const result = await validateFps(MESSAGE);
      expect(result).toMatchObject({ schematron: { errors: [{ message: day }] } });
    }
  });

  test("is one a year, and needs both of its texts", async () => {
    await upsertSchema("FPS", { xsd, xslt, rim: "New release" });
    expect(await FpsSchema.find().lean()).toMatchObject([{ taxYear: "26-27", rim: "New release" }]);
    await FpsSchema.collection.updateOne({}, { $set: { xslt: "" } });
    expect(await validateFps(MESSAGE)).toMatchObject({ source: "bundled" });
  });

  test.each([
    ["BAD_XSD", { xsd: "<schema>" }],
    ["BAD_XSD", { xsd: "n".repeat(300) }],
    ["BAD_XSD", { xsd: xsd.slice(0, -20) }],
    ["BAD_XSD", { xsd: xsd.replace("<xs:element", '<xs:element type="xs:Nothing"') }],
    ["BAD_XSD", { xsd: xsdWith('<xs:include schemaLocation="/etc/fonts/fonts.conf"/>') }],
    ["BAD_XSD", { xsd: xsdWith('<xs:import namespace="urn:x" schemaLocation="x.xsd"/>') }],
    ["BAD_XSLT", { xslt: xslt.replace("date:year()", "date:year(") }],
    ["UNSAFE_XSLT", { xslt: `<!DOCTYPE x [<!ATTLIST x select CDATA "document('/x')">]>${xslt}` }],
    ["UNSAFE_XSLT", { xslt: `<?xml-stylesheet type="text/xml" href="input.xml"?>${xslt}` }],
    ["BAD_XSLT", { xslt: { text: xslt } }],
    ["UNSAFE_XSLT", { xslt: `${xslt}< XSL:document href="x"/>` }],
    ["NO_YEAR", { xslt: xslt.replace("26-27/1", "") }],
    ["YEAR_MISMATCH", { xslt: xslt.replace("26-27/1", "25-26/1") }],
    ["YEAR_MISMATCH", { taxYear: "27-28" }],
    ["VERSION_MISMATCH", { xslt: xslt.replace("26-27/1", "26-27/2") }],
  ])("%s: nothing is stored of %.40j", async (code, change) => {
    await database.clear();
    const release = { xsd, xslt, ...change };
    await expect(upsertSchema("FPS", release)).rejects.toMatchObject({ code, status: 400 });
    expect(await FpsSchema.countDocuments()).toBe(0);
  });

  test("is not called broken when the tool that checks it is missing", async () => {
    loadTestSettings({ PATH: "/nowhere" });
    await expect(upsertSchema("FPS", { xsd, xslt })).rejects.toThrow("xmllint did not run: ENOENT");
  });

  /** The rules with one more element. */
  const xsltWith = (element: string) =>
    xslt.replace("</xsl:stylesheet>", `${element}</xsl:stylesheet>`);

  test.each([
    '<xsl:include href="/etc/rules.xsl"/>',
    '<t:import href="rules.xsl" xmlns:t="http://www.w3.org/1999/XSL/Transform"/>',
    `<xsl:variable name="v" select="document('/etc/fonts/fonts.conf')"/>`,
    `<xsl:variable name="v" select="&#100;ocument ('x')"/>`,
    `<xsl:variable name="v" select="d:evaluate(concat('docu', 'ment(1)'))"/>`,
    `<xsl:variable name="v" select="document('')" xml:base="/etc/fonts/fonts.conf"/>`,
    `<xsl:variable name="v" select="document('', //*)"/>`,
  ])("rules that could read a file of the server are refused: %s", async (element) => {
    const release = { xsd, xslt: xsltWith(element) };
    await expect(upsertSchema("FPS", release)).rejects.toMatchObject({ code: "UNSAFE_XSLT" });
  });

  test("so is a text whose encoding hides its markup from the checks", async () => {
    const hidden = (text: string) => `<?xml version="1.0" encoding="UTF-7"?>${text}`;
    await expect(upsertSchema("FPS", { xsd, xslt: hidden(xslt) })).rejects.toMatchObject({
      code: "UNSAFE_XSLT",
    });
    await expect(upsertSchema("FPS", { xsd: hidden(xsd), xslt })).rejects.toMatchObject({
      code: "BAD_XSD",
    });
  });

  test.each([
    '<m:documentation xmlns:m="urn:notes"/>',
    '<m:note xmlns:m="urn:notes">Enter the document (P45) and import it.</m:note>',
    `<xsl:variable name="v" select="document('')/*"/>`,
  ])("harmless rules are stored: %s", async (element) => {
    const release = { xsd, xslt: xsltWith(element), taxYear: "2027" };
    await expect(upsertSchema("FPS", release)).resolves.toMatchObject({ taxYear: "26-27" });
    await database.clear();
  });
});

test("a run of 1,000 employees passes the check", async () => {
  expect(await validateFps(largeFpsMessage(1_000))).toMatchObject({ valid: true });
});
