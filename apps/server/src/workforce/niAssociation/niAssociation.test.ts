import type { Employee } from "@quorvex/contracts/employee";
import type { NiRefundDue } from "@quorvex/contracts/niAggregation";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { associatedPayrolls } from "./associatedPayrolls.ts";
import { basisKey } from "./linkedRows.ts";
import { ninoElsewhere } from "./ninoElsewhere.ts";

let database: TestDatabase;
let agentId: Types.ObjectId;
let here: CompanyRecord;
let there: CompanyRecord;
let joan: EmployeeRecord;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());
beforeEach(async () => {
  agentId = (await makeUser())._id;
  const niAssociation = { groupId: new Types.ObjectId(), setAt: new Date(), setBy: agentId };
  here = await makeCompany({ agentId, niAssociation });
  there = await makeCompany({ agentId, niAssociation });
  joan = await makeEmployee(here, { nicNumber: "AB123456" });
});

async function pay(
  company: CompanyRecord,
  employee: EmployeeRecord,
  payDate: string,
  payment: Partial<PayrollPayment> = {},
): Promise<string> {
  const { payrolls } = await makePayRun(company, { payDate, payrolls: [{ employee, payment }] });
  return String(payrolls[0]?._id);
}

const peersOf = async (employee = joan) =>
  (await associatedPayrolls(here, [joan, employee])).get(employee.id);
const record = (fields: Partial<Employee>) =>
  makeEmployee(there, { nicNumber: "ab 12 34 56 c", ...fields });

describe("the same person's pay at companies in association", () => {
  test("is found by NI number in any spelling, and exposes only the figures NI needs", async () => {
    const dateOfLeaving = new Date("2026-10-10");
    const leavingDetails = { status: true, dateOfLeaving };
    const left = await record({ status: "inactive", leavingDetails, payrollType: "W1" });
    const director = await record({ jobTitle: "Director", director: { code: "AN" } });
    const inPeriod = { nicEarnings: 1000, eeNIC: 0, erNIC: 87.45, eePension: 50 };
    const october = await pay(there, director, "2026-10-25", { inPeriod } as never);
    const september = await pay(there, left, "2026-09-25");
    const peers = await peersOf();
    expect(peers?.records).toEqual([
      expect.objectContaining({ payrollType: "W1", leavingDate: dateOfLeaving, jobTitle: "" }),
      expect.objectContaining({ jobTitle: "Director", leavingDate: null }),
    ]);
    expect(peers?.rows).toMatchObject([
      { payrollId: september, rec: 0, inPeriod: null },
      {
        payrollId: october,
        rec: 1,
        paymentDate: "2026-10-25",
        submissionStatus: "accepted",
        periodsCovered: 1,
        period: { start: "2026-10-06", freq: "M1", taxYearStart: 2026 },
        inPeriod: { nicEarnings: 1000, eeNIC: 0, erNIC: 87.45, studentLoan: null },
      },
    ]);
    expect(JSON.stringify(peers)).not.toMatch(/Baker|companyId|eePension/u);
  });

  test("excludes pensions, other people, not-practicable records, exempt pay and corrections", async () => {
    await record({ pensionPayee: true });
    await record({ nicNumber: "AB654321C" });
    const judged = await record({ niAggregationOff: { reason: "not practicable" } });
    await pay(there, judged, "2026-10-25");
    expect(await peersOf()).toBeUndefined();
    const removed = await record({ status: "inactive" });
    await pay(there, removed, "2026-10-02", { niLiable: false });
    await pay(there, removed, "2026-10-09", { niAggregation: { skipped: "pal" } });
    const correction = { employee: removed, NIlettersAndValues: { grossEarningsForNICsInPd: 0 } };
    await makePayRun(there, { payDate: "2026-10-09", payrolls: [correction as never] });
    const counts = await pay(there, removed, "2026-10-16");
    expect(await peersOf()).toMatchObject({ records: [], rows: [{ payrollId: counts, rec: -1 }] });

    const pensioner = await makeEmployee(here, { nicNumber: "AB123456C", pensionPayee: true });
    const unknown = await makeEmployee(here, { nicNumber: "QQ123456C" });
    expect(await peersOf(pensioner)).toBeUndefined();
    expect(await peersOf(unknown)).toBeUndefined();
    await Companies.updateOne({ _id: there._id }, { $unset: { niAssociation: 1 } });
    expect(await peersOf()).toBeUndefined();
  });

  test("a refund that is due is returned until a payment here is calculated from it", async () => {
    const refundDue: NiRefundDue = {
      employee: 20,
      employer: 0,
      from: "2026-10-06",
      to: "2026-11-05",
    };
    const linked = await pay(there, await record({}), "2026-10-25", {
      niAggregation: { refundDue },
    });
    expect((await peersOf())?.rows).toMatchObject([{ payrollId: linked, refundDue }]);
    const niAggregation = { payrollIds: [basisKey(linked)] };
    await pay(here, joan, "2026-10-30", { niAggregation });
    expect((await peersOf())?.rows[0]).not.toHaveProperty("refundDue");
  });
});

test("somebody who was taken on again has their other record's pay, also without a linked company", async () => {
  await Companies.updateMany({}, { $unset: { niAssociation: 1 } });
  expect(await peersOf()).toBeUndefined();
  const left = (dateOfLeaving: string): Partial<Employee> => ({
    nicNumber: "ab 12 34 56 c",
    status: "inactive",
    leavingDetails: { status: true, dateOfLeaving: new Date(dateOfLeaving) },
  });
  await makeEmployee(here, left("2024-09-11"));
  expect(await peersOf()).toBeUndefined();
  const before = await makeEmployee(here, left("2026-10-09"));
  const final = await pay(here, before, "2026-10-09");
  const again = await pay(here, joan, "2026-10-30");
  const isSameCompany = true;
  expect(await peersOf()).toMatchObject({
    records: [{ isSameCompany }],
    rows: [{ payrollId: final, rec: 0, isSameCompany }],
  });
  expect(await peersOf(before)).toMatchObject({ records: [{}], rows: [{ payrollId: again }] });
});

test("a person at a company that isn't linked is noted, for the owner with its name", async () => {
  const unlinked = await makeCompany({ agentId, companyName: "Elsewhere Ltd" });
  const closed = await makeCompany({ agentId, status: "inactive" });
  const foreign = await makeCompany({ agentId: new Types.ObjectId() });
  for (const company of [there, closed, foreign]) {
    await makeEmployee(company, { nicNumber: "AB123456C" });
  }
  expect(await ninoElsewhere(here, [joan], true)).toEqual(new Map());
  await makeEmployee(unlinked, { nicNumber: "AB123456C", status: "inactive" });
  expect(await ninoElsewhere(here, [joan], true)).toEqual(new Map());
  await makeEmployee(unlinked, { nicNumber: "AB123456C" });
  const tom = await makeEmployee(here, { nicNumber: "CE123456A" });
  expect(await ninoElsewhere(here, [joan, tom], true)).toEqual(
    new Map([[joan.id, { companies: ["Elsewhere Ltd"] }]]),
  );
  expect(await ninoElsewhere(here, [joan], false)).toEqual(
    new Map([[joan.id, { companies: null }]]),
  );
});
