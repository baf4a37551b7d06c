/** The new employer goes by a P45, so it has to wait until all pay is in it. */
import type { Employee } from "@quorvex/contracts/employee";
import type { P45Data } from "@quorvex/contracts/p45";
import type { Day } from "@quorvex/contracts/payPeriod";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { P45Documents } from "../../records/documents/p45Documents.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { payRunWizard, type Wizard } from "../../../test/payRunWizard.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "../../../test/reportableRuns.ts";
import { renewForms } from "./renewForms.ts";

const OCTOBER = "2026-10-30";
const TO_SEPTEMBER = [
  "2026-04-30",
  "2026-05-29",
  "2026-06-30",
  "2026-07-31",
  "2026-08-28",
  "2026-09-30",
];

let api: TestApi;
let office: SignedInOwner;
let wizard: Wizard;
beforeAll(async () => {
  api = await startTestApi({ QUORVEX_TODAY: OCTOBER });
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  await office.company.set(EMPLOYER_REFERENCES).save();
  wizard = payRunWizard(api, office);
});

async function call(method: string, path: string, body?: object) {
  const { token } = office;
  return api.call(method, path, { token, ...(body && { body }) });
}
const employ = (fields: Partial<Employee> = {}) =>
  reportableEmployee(office.company, {
    dateStarted: new Date("2026-04-06"),
    hoursBand: "D",
    ...fields,
  });

async function pay(
  { id }: EmployeeRecord,
  payDay: Day,
  salary: number,
  { answer = "accepted", ...run }: { answer?: string; madeAgainFrom?: string } = {},
): Promise<string> {
  const { status, body } = await wizard.pay(payDay, { [id]: { salary } }, run);
  expect([payDay, status, body.message]).toEqual([payDay, 200, undefined]);
  const _id = String(body.data.batch._id);
  await PayrollBatches.updateOne({ _id }, { submissionStatus: answer });
  return _id;
}

async function leave({ id }: EmployeeRecord, dateOfLeaving: Day) {
  const leaving = { dateOfLeaving, reasonForLeaving: "RES" };
  return (await call("PUT", `/employees/${id}/mark-leaver`, leaving)).status;
}
const leaverFps = ({ id }: EmployeeRecord) =>
  call("POST", `/payroll/company/${office.company.id}/employee/${id}/leaver-fps`);

/** Pay and tax to date, or why there is no P45. */
async function p45Of({ id }: EmployeeRecord) {
  const { data, reasons } = (await call("POST", `/employees/${id}/p45`, {})).body;
  return data ? [data.lastEntries.totalPayToDate, data.lastEntries.totalTaxToDate] : reasons;
}
const NOT_READY = ["Final payroll bulunamadı"];

describe("while HMRC doesn't have the last pay", () => {
  let bob: EmployeeRecord;
  let october: string;
  const runPath = (path: string) =>
    `/payroll/company/${office.company.id}/batch/${october}/${path}`;
  beforeEach(async () => {
    bob = await employ();
    for (const payDay of TO_SEPTEMBER) await pay(bob, payDay, 2500);
    await leave(bob, OCTOBER);
    october = await pay(bob, OCTOBER, 2500, { answer: "rejected" });
  });

  async function expectNothingOffered() {
    const { employee } = (await call("GET", `/employees/${bob.id}`)).body.data;
    expect([employee.leavingDateReported, employee.leaverFpsAvailable]).toEqual([false, false]);
    expect((await leaverFps(bob)).body.code).toBe("LEAVER_FPS_PREV_NOT_ACCEPTED");
    expect(await p45Of(bob)).toEqual(NOT_READY);
  }

  test("a rejected run is checked again, and the P45 has its pay", async () => {
    await expectNothingOffered();
    const { body } = await call("POST", runPath("revalidate"));
    expect(body.data.submissionStatus).toBe("ready");
    await PayrollBatches.updateOne({ _id: october }, { submissionStatus: "accepted" });
    expect(await p45Of(bob)).toEqual([17_500, 2032.4]);
  });

  test("a run is made again, also after the leaving was cancelled and marked anew meanwhile", async () => {
    expect((await call("POST", runPath("make-again"))).status).toBe(200);
    await expectNothingOffered();
    expect((await call("PUT", `/employees/${bob.id}/cancel-leaver`, {})).status).toBe(200);
    expect(await leave(bob, OCTOBER)).toBe(200);
    await expectNothingOffered();
    await pay(bob, OCTOBER, 2500, { madeAgainFrom: october });
    expect(await p45Of(bob)).toEqual([17_500, 2032.4]);
  });
});

describe("while the last days are still to be paid", () => {
  test("of a month: two days in November", async () => {
    const bea = await employ();
    for (const payDay of [...TO_SEPTEMBER, OCTOBER]) await pay(bea, payDay, 2500);
    await leave(bea, "2026-11-03");
    expect(await p45Of(bea)).toEqual(NOT_READY);
    await pay(bea, "2026-11-30", 238.1, { answer: "ready" });
    expect(await p45Of(bea)).toEqual([17_738.1, 1870.4]);
  });

  test("and a P45 that an earlier release gave too early stays, and gets that pay", async () => {
    const bea = await employ();
    await pay(bea, OCTOBER, 2500);
    await leave(bea, "2026-11-03");
    const given = { employee: bea._id, company: office.company._id };
    await P45Documents.create({
      ...given,
      data: { thisEmployment: { totalPay: 2500 } } as P45Data,
    });
    const totalPay = async () => (await P45Documents.findOne(given))?.data.thisEmployment.totalPay;
    expect([await p45Of(bea), await totalPay()]).toEqual([NOT_READY, 2500]);
    const _id = await pay(bea, "2026-11-30", 238.1);
    await renewForms({ _id, company: office.company._id });
    expect(await totalPay()).toBe(2738.1);
  });

  test("of a week that is paid behind", async () => {
    const wes = await employ({ payrollType: "W1", dateStarted: new Date("2026-10-05") });
    for (const payDay of ["2026-10-09", "2026-10-16", "2026-10-23"]) await pay(wes, payDay, 500);
    await leave(wes, "2026-10-23");
    expect(await p45Of(wes)).toEqual(NOT_READY);
    await pay(wes, OCTOBER, 500);
    expect((await p45Of(wes))[0]).toBe(2000);
  });
});

test("whoever was paid in full before the leaving was marked gets the P45 after the leaver FPS", async () => {
  const ann = await employ();
  for (const payDay of [...TO_SEPTEMBER, OCTOBER]) await pay(ann, payDay, 2500);
  await leave(ann, "2026-10-28");
  expect(await p45Of(ann)).toEqual(NOT_READY);
  expect((await leaverFps(ann)).status).toBe(200);
  expect(await p45Of(ann)).toEqual([17_500, 2032.4]);
});
