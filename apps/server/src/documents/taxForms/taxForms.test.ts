import type { LeavingDetails } from "@quorvex/contracts/employee";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { P45Documents } from "../../records/documents/p45Documents.ts";
import { P60Documents } from "../../records/documents/p60Documents.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";
import { ensureP60 } from "./p60Snapshots.ts";
import { renewForms } from "./renewForms.ts";

let api: TestApi;
let office: SignedInOwner;
let company: CompanyRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  ({ company } = office);
  const references = { payeReference1: "123", payeReference2: "A246" };
  await Companies.updateOne({ _id: company._id }, references);
});

const ask = (method: string, path: string, body?: object, as: { token: string } = office) =>
  api.call(method, `/employees/${path}`, { token: as.token, ...(body && { body }) });
const LEFT: LeavingDetails = { status: true, dateOfLeaving: new Date("2026-10-16") };

const LEFT_ON = { dateOfLeaving: "2026-10-16" };

async function paid(
  payDate: string,
  taxablePay: number,
  submissionStatus: "ready" | "accepted" | "rejected" = "accepted",
  employee?: EmployeeRecord,
): Promise<EmployeeRecord> {
  const payee = employee ?? (await makeEmployee(company, { taxCode: "1257L", payrollId: "7" }));
  const figuresToDate = { taxablePay, totalTax: 10 };
  const payment = { taxCode: "1257L" };
  const leavingDetails = payDate < LEFT_ON.dateOfLeaving ? {} : LEFT_ON;
  const payrolls = [{ employee: payee, payment, figuresToDate, leavingDetails }];
  await makePayRun(company, { payDate, payrolls, submissionStatus });
  return payee;
}

describe("a P45", () => {
  test("has the figures of the last payment, stored under one record", async () => {
    const employee = await paid("2026-09-30", 800);
    const path = `${employee.id}/p45`;
    expect((await ask("POST", path, {})).body).toMatchObject({
      code: "P45_NOT_READY",
      reasons: ["Çalışan leaver olarak işaretli değil", "Ayrılış tarihi yok"],
    });
    await Employees.updateOne({ _id: employee._id }, { leavingDetails: LEFT });
    for (const answer of [ask("POST", path, {}), ask("GET", `${path}/pdf`)]) {
      const reasons = ["Final payroll bulunamadı"];
      expect((await answer).body).toMatchObject({ code: "P45_NOT_READY", reasons });
    }
    await paid("2026-10-16", 900, "accepted", employee);
    const first = await ask("POST", path, { channel: "email" });
    expect(first.body).toMatchObject({
      success: true,
      url: null,
      data: { lastEntries: { totalPayToDate: 900 }, employerPayeRef: { office: "123" } },
    });
    const [doc] = await P45Documents.find({ employee: employee._id }).lean();
    await paid("2026-10-23", 1000, "ready", employee);
    await paid("2026-10-24", 1100, "rejected", employee);
    await ask("POST", path, {});
    expect(await P45Documents.find({ employee: employee._id }).lean()).toMatchObject([
      { _id: doc?._id, data: { lastEntries: { totalPayToDate: 1000 } } },
    ]);
    const row = await Logs.findOne({ action: "employee.p45.generated" }).lean();
    expect(row).toMatchObject({ entity: { type: "P45", id: doc?._id }, meta: { payrollId: "7" } });
  });

  test("is refused for somebody who has died, and to whom the employee is none of their business", async () => {
    const employee = await paid("2026-09-30", 900);
    const leavingDetails = { ...LEFT, reasonForLeaving: "DTH" };
    await Employees.updateOne({ _id: employee._id }, { leavingDetails });
    const path = `${employee.id}/p45`;
    const refusal = { status: 409, body: { code: "P45_NOT_FOR_DECEASED" } };
    expect(await ask("POST", path, {})).toMatchObject(refusal);
    expect((await ask("POST", path, {}, await signedIn("agent"))).status).toBe(403);
    expect((await ask("POST", "ada/p45", {})).status).toBe(404);
  });
});

test("forms that were given out follow the FPSs that HMRC accepts, under the same id", async () => {
  const leaver = await paid("2026-03-27", 12_000);
  const draft = await makePayRun(company, {
    payDate: "2026-10-16",
    submissionStatus: "ready",
    payrolls: [
      {
        employee: leaver,
        figuresToDate: { taxablePay: 4800, totalTax: 300 },
        leavingDetails: LEFT_ON,
      },
    ],
  });
  await Employees.updateOne({ _id: leaver._id }, { leavingDetails: LEFT });
  await ask("POST", `${leaver.id}/p45`, {});
  await ask("POST", `${leaver.id}/p60`, { taxYear: 2025, channel: "copyLink" });
  const form = { employee: leaver._id };
  const formsOf = async () => {
    const [p45, p60] = [await P45Documents.findOne(form).lean(), await P60Documents.findOne(form)];
    return { p45, p60, pay: [p45?.data.thisEmployment.totalPay, p60?.data.thisEmployment.pay] };
  };
  const given = await formsOf();
  expect(given.pay).toEqual([4800, 12_000]);

  const earlier = await makePayRun(company, {
    payDate: "2026-10-09",
    payrolls: [{ employee: leaver, figuresToDate: { taxablePay: 2000 } }],
  });
  await renewForms(earlier.run);
  expect((await formsOf()).pay).toEqual(given.pay);

  // The run is made again with fewer hours, and there is a colleague who has no forms yet.
  await Payrolls.deleteMany({ batchId: draft.run._id });
  await PayrollBatches.deleteOne({ _id: draft.run._id });
  const colleague = await makeEmployee(company, { leavingDetails: LEFT });
  const again = await makePayRun(company, {
    payDate: "2026-10-16",
    payrolls: [leaver, colleague].map((employee) => ({
      employee,
      figuresToDate: { taxablePay: 3900, totalTax: 120 },
      leavingDetails: LEFT_ON,
    })),
  });
  // Neither form is about this year's address.
  await Companies.updateOne({ _id: company._id }, { companyPostcode: "M1 1AA" });
  await renewForms(again.run);
  const { p45, p60, pay } = await formsOf();
  expect(pay).toEqual([3900, 12_000]);
  expect([p45?._id, p60?.updatedAt]).toEqual([given.p45?._id, given.p60?.updatedAt]);
  expect(await P45Documents.countDocuments({ company: company._id })).toBe(1);

  // Pay after leaving, and arrears of the closed year: the P45 stays, and the P60 has them.
  const payment = { pmtAfterLeaving: true };
  const late = await makePayRun(company, {
    payDate: "2026-11-20",
    payrolls: [{ employee: leaver, payment, figuresToDate: { taxablePay: 4100 } }],
  });
  const correction = await makePayRun(company, {
    payDate: "2026-03-27",
    payrolls: [{ employee: leaver, figuresToDate: { taxablePay: 12_500, totalTax: 110 } }],
  });
  await renewForms(late.run);
  await renewForms(correction.run);
  const last = await formsOf();
  expect(last.pay).toEqual([3900, 12_500]);
  expect([last.p45, last.p60?._id]).toEqual([p45, given.p60?._id]);
});

test("nobody keeps a P45 whose leaving is cancelled", async () => {
  const employee = await paid("2026-10-16", 900);
  await Employees.updateOne({ _id: employee._id }, { leavingDetails: LEFT });
  const p45 = { employee: employee._id };
  await ask("POST", `${employee.id}/p45`, {});
  const stored = await P45Documents.findOne(p45).lean().orFail();
  // The run is discarded.
  await Payrolls.deleteMany({ employee: employee._id });
  expect((await ask("PUT", `${employee.id}/cancel-leaver`, {})).status).toBe(200);
  expect(await P45Documents.countDocuments(p45)).toBe(0);

  // As earlier releases left it.
  await P45Documents.create(stored);
  const { run } = await makePayRun(company, { payDate: "2026-11-16", payrolls: [{ employee }] });
  await renewForms(run);
  expect(await P45Documents.countDocuments(p45)).toBe(0);
});

describe("a P60", () => {
  test("is given once the year is over, from what was sent to HMRC", async () => {
    const employee = await paid("2026-03-27", 12_000);
    await paid("2026-03-31", 13_000, "ready", employee);
    const p60 = (taxYear: unknown) => ask("GET", `${employee.id}/p60?taxYear=${String(taxYear)}`);
    expect((await p60(2025)).body).toMatchObject({
      success: true,
      required: true,
      data: { taxYear: "2025-26", thisEmployment: { pay: 12_000, tax: 10 } },
    });
    const cases: [unknown, number, string][] = [
      ["soon", 400, "P60_BAD_YEAR"],
      [2024, 409, "P60_NO_PAY"],
      [2026, 409, "P60_YEAR_NOT_ENDED"],
    ];
    for (const [year, status, code] of cases) {
      expect(await p60(year)).toMatchObject({ status, body: { code } });
    }
    const check = await ask("POST", `${employee.id}/p60`, { taxYear: 2025 });
    expect(check.body).toEqual({ success: true, url: null, taxYear: "2025-26" });
    expect(await P60Documents.countDocuments({ employee: employee._id })).toBe(0);
    const stranger = await signedIn("agent");
    expect((await ask("GET", `${employee.id}/p60?taxYear=2025`, undefined, stranger)).status).toBe(
      404,
    );
  });

  test("made twice at once is one record", async () => {
    const employee = await paid("2026-03-27", 12_000);
    const made = await Promise.all([1, 2].map(() => ensureP60(employee.id, office.user.id, 2025)));
    expect(made.filter((one) => "doc" in one)).toHaveLength(2);
    expect(await P60Documents.countDocuments({ employee: employee._id })).toBe(1);
  });
});
