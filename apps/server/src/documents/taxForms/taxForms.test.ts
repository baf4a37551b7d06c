import type { LeavingDetails } from "@quorvex/contracts/employee";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { P45Documents } from "../../records/documents/p45Documents.ts";
import { P60Documents } from "../../records/documents/p60Documents.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";
import { ensureP60 } from "./p60Snapshots.ts";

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

async function paid(
  payDate: string,
  taxablePay: number,
  submissionStatus: "ready" | "accepted" | "rejected" = "accepted",
  employee?: EmployeeRecord,
): Promise<EmployeeRecord> {
  const payee = employee ?? (await makeEmployee(company, { taxCode: "1257L", payrollId: "7" }));
  const figuresToDate = { taxablePay, totalTax: 10 };
  const payrolls = [{ employee: payee, payment: { taxCode: "1257L" }, figuresToDate }];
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
    // September's pay ended on 5 October.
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
