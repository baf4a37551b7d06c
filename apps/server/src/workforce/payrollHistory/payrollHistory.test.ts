import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { withEndedSickness } from "./endedSickness.ts";
import { leaverRowsFor } from "./leaverRows.ts";
import { findPayrollsWithBatch } from "./payrollOccupancy.ts";
import { getPriorPayroll, getPriorPayrolls, taxYearStartOf } from "./priorPayrolls.ts";
import { getLatestPayrolls, getRecentPayrolls } from "./recentPayrolls.ts";

let database: TestDatabase;
let company: CompanyRecord;
let joan: EmployeeRecord;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());
beforeEach(async () => {
  company = await makeCompany({ agentId: (await makeUser())._id });
  joan = await makeEmployee(company);
});

type Run = Parameters<typeof makePayRun>[1];

/** Pays Joan and gives the payroll's id. */
async function pay(payDate: string, run: Partial<Run> = {}, payment = {}): Promise<string> {
  const payrolls = [{ employee: joan, payment, figuresToDate: { taxablePay: 1000 } }];
  const made = await makePayRun(company, { payDate, payrolls, ...run });
  return String(made.payrolls[0]?._id);
}

async function priorOf(paymentDate: string, excludePayrollIds: string[] = []) {
  const query = { companyId: company._id, employeeId: joan._id, paymentDate, excludePayrollIds };
  const prior = await getPriorPayroll(query);
  return prior && String(prior._id);
}

describe("payrolls with their runs", () => {
  test("a run's state decides whether its payrolls count; one without a state is a draft", async () => {
    const draft = await pay("2026-09-25", { submissionStatus: "draft" });
    const rejected = await pay("2026-10-23", { submissionStatus: "rejected" });
    const unstated = await pay("2026-08-28");
    const { multiPayrollId: batchId } = await Payrolls.findById(unstated).orFail();
    await PayrollBatches.updateOne({ batchId }, { $unset: { submissionStatus: 1 } });
    await Payrolls.updateOne({ _id: await pay("2026-07-31") }, { $unset: { multiPayrollId: 1 } });

    const query = { companyId: company._id, employeeIds: [joan._id, joan.id] };
    const idsOf = async (more: object) =>
      (await findPayrollsWithBatch({ ...query, ...more }))
        .map(({ payroll }) => String(payroll._id))
        .toSorted();
    expect(await idsOf({})).toEqual([draft, unstated]);
    expect(await idsOf({ statuses: ["draft"] })).toEqual([draft, unstated]);
    expect(await idsOf({ statuses: ["rejected"] })).toEqual([rejected]);
    expect(await idsOf({ employeeIds: [] })).toEqual([]);
    expect(await idsOf({ companyId: new Types.ObjectId() })).toEqual([]);
    expect(await idsOf({ filter: { "payment.paymentDate": "2026-09-25" } })).toEqual([draft]);
  });

  test("readers get the fields that they ask for, also the whole payment", async () => {
    await pay("2026-10-23", {}, { taxCode: "1257L" });
    const query = { companyId: company._id, employeeIds: [joan._id] };
    const [plain] = await findPayrollsWithBatch(query);
    // @ts-expect-error: the tax code wasn't asked for, so it would always be missing.
    expect(plain?.payroll.payment.taxCode).toBeUndefined();
    const [full] = await findPayrollsWithBatch({ ...query, select: ["payment", "figuresToDate"] });
    expect(full).toMatchObject({
      payroll: { payment: { taxCode: "1257L" }, figuresToDate: { taxablePay: 1000 } },
      batch: { submissionStatus: "accepted", totalEmployees: 1 },
    });
  });
});

describe("the prior payroll", () => {
  test("is the latest of the tax year up to the payday, and of one day the one made last", async () => {
    await pay("2026-03-27");
    const weekly = await pay("2026-10-23", {}, { payFreq: "W1" });
    const first = await pay("2026-10-30");
    const second = await pay("2026-10-30");
    await pay("2026-10-30", { submissionStatus: "rejected" });
    await pay("2026-10-30", {}, { leaverOnly: true });
    await pay("2026-11-27", { submissionStatus: "draft" });
    expect(await priorOf("2026-10-28")).toBe(weekly);
    expect(await priorOf("2026-10-30")).toBe(second);
    expect(await priorOf("2026-10-30", [second])).toBe(first);
    expect(await priorOf("2026-04-30")).toBeNull();
  });

  test("one query serves a run whose paydays lie on both sides of 5 April", async () => {
    const tom = await makeEmployee(company);
    const march = await pay("2026-03-27");
    await makePayRun(company, { payDate: "2026-03-27", payrolls: [{ employee: tom }] });
    const payments = [
      { employeeId: joan._id, paymentDate: "2026-04-05" },
      { employeeId: tom.id, paymentDate: new Date("2026-04-06") },
      { employeeId: "", paymentDate: "2026-04-06" },
      { employeeId: new Types.ObjectId(), paymentDate: "soon" },
    ];
    const priors = await getPriorPayrolls(company._id, payments);
    expect([...priors.keys()]).toEqual([joan.id, tom.id]);
    expect(String(priors.get(joan.id)?._id)).toBe(march);
    expect(priors.get(joan.id)?.figuresToDate).toEqual({ taxablePay: 1000 });
    expect(priors.get(tom.id)).toBeNull();
  });

  test("a payroll's tax year is its period's, else its payday's", () => {
    const period = { taxYearStart: 2025 } as never;
    expect(taxYearStartOf({ payment: { period, paymentDate: "2026-04-06" } })).toBe(2025);
    expect(taxYearStartOf({ payment: { paymentDate: "2026-04-05" } })).toBe(2025);
    expect(taxYearStartOf({ payment: { paymentDate: "soon" } })).toBeNull();
    expect(taxYearStartOf({})).toBeNull();
  });
});

describe("recent payrolls", () => {
  test("go back to the start of last tax year, oldest first, and may be empty", async () => {
    const tom = await makeEmployee(company);
    await pay("2025-04-05");
    const november = await pay("2026-11-27", { submissionStatus: "draft" });
    const april = await pay("2025-04-06");
    await pay("2026-10-30", {}, { leaverOnly: true });
    const october = await pay("2026-10-30");
    const recent = await getRecentPayrolls(company._id, [joan._id, tom._id]);
    expect(recent.get(joan.id)?.map((row) => row.payrollId)).toEqual([april, october, november]);
    expect(recent.get(tom.id)).toEqual([]);
    const latest = await getLatestPayrolls(company._id, [joan._id, tom._id]);
    expect(latest.get(joan.id)).toMatchObject({ payrollId: november, month: 11 });
    expect(latest.get(tom.id)).toBeNull();
    const later = await getLatestPayrolls(company._id, [joan._id, tom._id], "2027-04-05");
    expect(later.get(joan.id)).toMatchObject({ payrollId: november });
    const lastYear = await getRecentPayrolls(company._id, [joan._id], "2027-04-06");
    expect(lastYear.get(joan.id)?.map((row) => row.payrollId)).toEqual([october, november]);
  });

  test("a row has what the rules of later payments read", async () => {
    const payment = { taxCode: "BR", taxDeducted: 200, supplementary: true, niLiable: false };
    const employee = joan;
    const additions = { bonus: 50, commission: 0 };
    const payrolls = [{ employee, payment, additions, week: 30, figuresToDate: { totalTax: 5 } }];
    const { run } = await makePayRun(company, { payDate: "2026-10-30", payrolls });
    const [row] = (await getRecentPayrolls(company._id, [joan._id])).get(joan.id) ?? [];
    expect(row).toMatchObject({
      paymentDate: "2026-10-30",
      period: { taxYearStart: 2026, number: 7, start: "2026-10-06", end: "2026-11-05" },
      week: 30,
      periodsCovered: 1,
      supplementary: true,
      taxCode: "BR",
      basisNonCumulative: false,
      taxDeducted: 200,
      figuresToDate: { taxablePay: 0, totalTax: 5 },
      extrasUsed: ["bonus"],
      payment: { niLiable: false },
      batchId: run.batchId,
      batchObjectId: run.id,
      submissionStatus: "accepted",
    });
  });
});

test("sickness without a last day ends with the leave that a payroll paid, however long ago", async () => {
  const ids = [joan._id, (await makeEmployee(company))._id];
  const statutorySickPay = { absences: [{ start: "2022-05-02", end: null }] };
  const employees = ids.map((_id) => ({ _id, statutorySickPay }));
  const endsOn = async () => {
    const sick = await withEndedSickness(company._id, employees);
    return sick.map((one) => one.statutorySickPay.absences[0]?.end);
  };
  // The record of the leave was emptied when it ended.
  const span = { from: "2022-06-06", to: "2022-06-30", pence: 1, childKey: null };
  const statutoryPaid = { smp: { ...span, leaveStart: "2022-06-06" } };
  await pay("2022-06-30", { submissionStatus: "rejected" }, { statutoryPaid });
  expect(await endsOn()).toEqual([null, null]);
  await pay("2022-06-30", {}, { statutoryPaid });
  expect(await endsOn()).toEqual(["2022-06-05", null]);
});

test("a leaver's rows include rejected runs, and which payroll reports the leaving", async () => {
  const employee = joan;
  const leavingDetails = { dateOfLeaving: "2026-10-30" };
  const payrolls = [{ employee, leavingDetails }];
  await makePayRun(company, { payDate: "2026-10-30", payrolls, submissionStatus: "rejected" });
  await pay("2026-11-27", {}, { pmtAfterLeaving: true, payFreq: "IO" });
  const rows = (await leaverRowsFor(company._id, [joan._id])).get(joan.id) ?? [];
  expect(rows.toSorted((a, b) => (a.paymentDate < b.paymentDate ? -1 : 1))).toMatchObject([
    { paymentDate: "2026-10-30", leavingDateReported: true, submissionStatus: "rejected" },
    { pmtAfterLeaving: true, leavingDateReported: false, oneOff: true },
  ]);
});
