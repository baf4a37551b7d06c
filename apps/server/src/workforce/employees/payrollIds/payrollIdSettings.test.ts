import { BUILTIN } from "@quorvex/rules/employment/numberingChoices";
import type { NumberingSettings } from "@quorvex/contracts/payrollIds";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { Companies } from "../../../records/workforce/companies.ts";
import { Logs } from "../../../records/core/logs.ts";
import { Users } from "../../../records/accounts/users.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee } from "../../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
});
beforeEach(async () => {
  office = await signedIn("agent");
  office.company.companyName = "Çınar Yapı";
  await office.company.save();
});
afterAll(() => api.stop());

const ask = (method: string, path: string, body?: unknown, { token }: { token: string } = office) =>
  api.call(method, `/companies/${office.company.id}/${path}`, { token, body });
const custom = (changes: object) => ({ ...BUILTIN, format: "custom", ...changes });
const put = (settings: object, more: object = {}) =>
  ask("PUT", "payroll-id-settings", { settings, ...more });
const employ = (...ids: string[]) =>
  Promise.all(ids.map((payrollId) => makeEmployee(office.company, { payrollId })));

test("a new company numbers by its name, and its owner can change that", async () => {
  const { body } = await ask("GET", "payroll-id-settings");
  expect(body.data).toMatchObject({
    own: null,
    from: "builtin",
    canEdit: true,
    preview: { next: ["CIN01", "CIN02", "CIN03"], prefixFromName: { 2: "CI", 3: "CIN" } },
  });
  const saved = await put(custom({ prefix: "şk", separator: "-", digits: "3" }), {
    nextNumber: 20,
  });
  expect(saved.body.data).toMatchObject({
    own: { prefix: "SK", digits: 3, updatedBy: office.user.id },
    from: "company",
    preview: { next: ["SK-020", "SK-021", "SK-022"] },
  });
  const reset = await ask("DELETE", "payroll-id-settings");
  expect(reset.body.data).toMatchObject({ own: null, from: "builtin" });
  const logs = await Logs.find({ "entity.id": office.company._id }).lean();
  expect(logs.map(({ action }) => action)).toEqual(
    Array.from({ length: 2 }, () => "company.payroll-id-settings.updated"),
  );
});

test.each<[Partial<Record<keyof NumberingSettings, unknown>>, string]>([
  [{ digits: 0 }, "SETTINGS_DIGITS"],
  [{ digits: undefined, separator: "x" }, "SETTINGS_DIGITS"],
  [{ separator: "_" }, "SETTINGS_SEPARATOR"],
  [{ prefix: "ab-" }, "SETTINGS_PREFIX"],
  [{ prefix: "" }, "SETTINGS_PREFIX"],
  [{ prefix: "ab2" }, "SETTINGS_PREFIX_NEEDS_SEPARATOR"],
  [{ format: "initials", prefix: "AB2", separator: "-" }, "SETTINGS_PREFIX_LETTERS"],
])("%j are refused with %s", async (settings, code) => {
  expect(await put(custom(settings))).toMatchObject({ status: 400, body: { code } });
  expect((await Companies.findById(office.company._id))?.payrollIdSettings).toBeUndefined();
});

describe("with IDs in use", () => {
  test("a used number never comes next", async () => {
    await employ("GEM007", "GEM003");
    const next = (nextNumber: unknown) => put(BUILTIN, { nextNumber });
    expect((await next(5)).body).toMatchObject({
      code: "SETTINGS_NEXT_NUMBER_USED",
      highestUsed: "GEM007",
      highestNumber: 7,
    });
    for (const wrong of [0, 1.5, 1e12 + 1, "many", true]) {
      expect((await next(wrong)).body.code).toBe("SETTINGS_NEXT_NUMBER");
    }
    expect((await next("20")).body.data.preview.next[0]).toBe("GEM020");
  });

  test("two equally common series are ambiguous, and one that is too long is refused", async () => {
    await employ("D1", "E1");
    const ambiguous = await put(BUILTIN);
    expect(ambiguous).toMatchObject({ status: 409, body: { code: "SETTINGS_SERIES_AMBIGUOUS" } });
    expect(ambiguous.body.candidates).toHaveLength(2);
    expect((await put(custom({ prefix: "D", digits: 1 }))).body.data.preview.next[0]).toBe("D2");
    await employ(...[98, 99].map((number) => "L".repeat(33) + number));
    expect((await put(BUILTIN)).body.code).toBe("SETTINGS_TOO_LONG");
  });

  test("a preview takes the IDs of a file as used", async () => {
    await employ("GEM003");
    const preview = async (body: object) =>
      (await ask("POST", "payroll-id-settings/preview", { settings: BUILTIN, ...body })).body.data;
    const { next } = (await preview({ extraIds: ["GEM004", "GEM006", "Ş"], count: 2 })).preview;
    expect(next).toEqual(["GEM007", "GEM008"]);
    expect((await preview({ count: 5_000 })).preview.next).toHaveLength(2_000);
  });

  test("typed and imported IDs are checked", async () => {
    const [ada, ben] = await employ("HD-1", "HD-2");
    await ben?.set({ nicNumber: "AB123456C", status: "inactive" }).save();
    await ada?.set({ nicNumber: "ce123456a" }).save();
    const check = async (query: string) => (await ask("GET", `payroll-id-check?${query}`)).body;
    const taken = { reason: "taken", owner: { payrollId: "HD-1", status: "active", left: false } };
    expect((await check("id=hd01")).data).toMatchObject({ ok: false, ...taken });
    expect((await check(`id=hd01&employeeId=${ada?.id}`)).data).toEqual({ ok: true, id: "hd01" });
    expect((await check("")).data).toEqual({ ok: false, reason: "empty", bad: "" });
    expect((await check("id=a&employeeId=x")).code).toBe("BAD_EMPLOYEE_ID");

    const nicNumbers = ["CE 12 34 56 A", "AB123456C", "unknown"];
    const { body } = await ask("POST", "payroll-id-check-bulk", {
      ids: ["hd01", "X#", 7],
      nicNumbers,
    });
    expect(body.data).toMatchObject({
      ids: [
        { id: "hd01", ok: false, ...taken },
        { id: "X#", ok: false, reason: "charset", bad: "#" },
        { id: "7", ok: true },
      ],
      existingNi: { "CE 12 34 56 A": { payrollId: "HD-1", pay: { isHourly: false } } },
    });
    expect(Object.keys(body.data.existingNi)).toHaveLength(1);
  });

  test("the check tells the pay frequency that everybody has", async () => {
    const frequency = async () =>
      (await ask("POST", "payroll-id-check-bulk", { ids: ["1"], nicNumbers: [] })).body.data
        .payFrequency;
    const weekly = { payrollType: "W1" } as const;
    await makeEmployee(office.company, weekly);
    await makeEmployee(office.company, weekly);
    expect(await frequency()).toBeUndefined();
    await makeEmployee(office.company, weekly);
    await makeEmployee(office.company, { payrollType: "M1", status: "inactive" });
    expect(await frequency()).toBe("W1");
    await makeEmployee(office.company, { payrollType: "M1" });
    expect(await frequency()).toBeUndefined();
  });
});

test("a team member sees the numbering and changes nothing", async () => {
  const member = await signedIn("team", { agentId: office.user._id });
  await office.company.set({ teamID: member.user._id }).save();
  expect((await ask("GET", "payroll-id-settings", undefined, member)).body.data.canEdit).toBe(
    false,
  );
  for (const method of ["PUT", "DELETE"]) {
    expect(await ask(method, "payroll-id-settings", { settings: BUILTIN }, member)).toMatchObject({
      status: 403,
      body: { code: "SETTINGS_NOT_ALLOWED" },
    });
  }
  expect((await api.call("GET", "/companies/payroll-id-defaults", member)).status).toBe(403);
});

test("an account has defaults for its new companies", async () => {
  const send = (defaults: unknown) =>
    api.call("PUT", "/companies/payroll-id-defaults", { token: office.token, body: { defaults } });
  expect((await send(custom({ prefix: "A" }))).body.code).toBe("SETTINGS_FORMAT");
  const initials = { ...BUILTIN, format: "initials", letters: 2, prefix: "ABC", auto: false };
  expect((await send(initials)).body.data.defaults).toMatchObject({ letters: 2, prefix: "" });
  expect((await ask("GET", "payroll-id-settings")).body.data).toMatchObject({
    from: "agent",
    effective: { auto: false },
    preview: { next: ["CI01", "CI02", "CI03"] },
  });
  expect((await send(null)).body.data).toEqual({ defaults: null, builtin: BUILTIN });
  expect((await Users.findById(office.user._id))?.payrollIdDefaults).toBeUndefined();
});
