import { BUILTIN } from "@quorvex/rules/employment/numberingChoices";
import { prefixPattern } from "@quorvex/rules/employment/payrollIdSeries";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import {
  Companies,
  type Company,
  type CompanyRecord,
} from "../../../records/workforce/companies.ts";
import { PayrollIdLedger } from "../../../records/workforce/payrollIdLedger.ts";
import { startTestDatabase, type TestDatabase } from "../../../../test/database.ts";
import { makeEmployee } from "../../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../../test/people.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { counterFloor, reserveNext, suggestNext } from "./numbering.ts";
import {
  adoptAgentDefaults,
  effectiveSettings,
  patternFor,
  previewSettings,
} from "./numberingSettings.ts";

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());

async function companyWith(ids: readonly string[], fields: Partial<Company> = {}) {
  const agentId = new Types.ObjectId();
  const company = await makeCompany({ agentId, companyName: "Gemini", ...fields });
  await Promise.all(ids.map((payrollId) => makeEmployee(company, { payrollId })));
  return company;
}

const reserve = async (company: CompanyRecord, pattern = prefixPattern("GEM")) =>
  reserveNext({ companyId: company._id, employeeId: new Types.ObjectId(), pattern });
const stored = (company: CompanyRecord) => Companies.findById(company._id).orFail();

test("20 concurrent new employees get 20 consecutive numbers", async () => {
  const company = await companyWith([]);
  const given = await Promise.all(Array.from({ length: 20 }, () => reserve(company)));
  const ids = given.map((one) => (one.ok ? one.id : one.code));
  expect(new Set(ids).size).toBe(20);
  expect(ids.toSorted().at(-1)).toBe("GEM20");
});

test("numbers used in another spelling are skipped, however many", async () => {
  const company = await companyWith(Array.from({ length: 60 }, (_, index) => `GEM-${index + 1}`));
  const custom = { ...BUILTIN, format: "custom", prefix: "GEM" } as const;
  expect((await previewSettings(company, custom)).next[0]).toBe("GEM61");
  const { pattern } = await patternFor(company, custom);
  expect((await suggestNext(company, { pattern })).payrollId).toBe("GEM61");
  expect(await reserve(company, pattern)).toMatchObject({ ok: true, id: "GEM61" });
});

test("a suggestion that was taken meanwhile is replaced by the next number", async () => {
  const company = await companyWith(["GEM001", "GEM002", "GEM003"]);
  const { payrollId, pattern } = await suggestNext(company);
  expect(payrollId).toBe("GEM004");
  await makeEmployee(company, { payrollId });
  expect(await reserve(company, pattern)).toMatchObject({ id: "GEM005" });
});

test("a number that was given back is used again, unless a later one has been given out", async () => {
  const company = await companyWith([], { payrollSeq: 11 });
  const twelve = await reserve(company);
  if (twelve.ok) await twelve.release();
  expect(counterFloor(await stored(company), prefixPattern("GEM"))).toBe(11);
  const again = await reserve(company);
  expect(await reserve(company)).toMatchObject({ id: "GEM13" });
  if (again.ok) await again.release();
  expect(await reserve(company)).toMatchObject({ id: "GEM14" });
  expect(await PayrollIdLedger.countDocuments({ company: company._id })).toBe(2);
});

test("plain numbers have a counter too, and a series ends at 35 characters", async () => {
  const numbers = await companyWith(["7"]);
  const { pattern } = await patternFor(numbers, { ...BUILTIN, format: "numbers", digits: 1 });
  expect(await reserve(numbers, pattern)).toMatchObject({ id: "8" });

  const long = `${"A".repeat(33)}99`;
  const company = await companyWith([long]);
  const series = await patternFor(company);
  expect(await reserve(company, series.pattern)).toMatchObject({
    code: "PAYROLL_ID_INVALID",
    reason: "tooLong",
  });
  expect((await previewSettings(company, BUILTIN)).tooLong).toBe(true);
});

test("an account's defaults become the company's settings with its first employee", async () => {
  const payrollIdDefaults = { ...BUILTIN, format: "initials", letters: 2 } as const;
  const { _id: agentId } = await makeUser({ payrollIdDefaults });
  const established = await companyWith(["A1"], { agentId });
  expect((await effectiveSettings(established)).from).toBe("builtin");
  expect(await adoptAgentDefaults(established)).toBe(false);

  const company = await companyWith([], { agentId });
  expect((await effectiveSettings(company)).from).toBe("agent");
  const adopted = await Promise.all([adoptAgentDefaults(company), adoptAgentDefaults(company)]);
  expect(adopted.filter(Boolean)).toHaveLength(1);
  expect((await stored(company)).payrollIdSettings).toMatchObject({
    format: "initials",
    prefix: "GE",
    adoptedFromAgent: true,
  });
});
