import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { acquire } from "../../../workforce/employees/employeeRunLock.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { Logs } from "../../../records/core/logs.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { signedIn, type SignedInOwner } from "../../../../test/people.ts";
import {
  type PaidPerson,
  payReportably,
  reportableEmployee,
} from "../../../../test/reportableRuns.ts";
import { loadTestSettings } from "../../../../test/settings.ts";

let api: TestApi;
let owner: SignedInOwner;
let joan: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  loadTestSettings();
  owner = await signedIn("agent");
  const references = {
    payeReference1: "123",
    payeReference2: "A246",
    accountOfficeReference: "123PA00012345",
  };
  await owner.company.set(references).save();
  joan = await reportableEmployee(owner.company);
});

function report(employee: string = joan.id, { token } = owner) {
  const path = `/payroll/company/${owner.company.id}/employee/${employee}/leaver-fps`;
  return api.call("POST", path, { token });
}

async function leaveOn(day: string) {
  const leavingDetails = { status: true, dateOfLeaving: new Date(day), reasonForLeaving: "RES" };
  await Employees.updateOne({ _id: joan._id }, { leavingDetails });
}

async function pay(payDate: string, paid: Omit<PaidPerson, "employee"> = {}, status = "accepted") {
  const run = { submissionStatus: status as "accepted" };
  return payReportably(owner.company, payDate, [{ employee: joan, ...paid }], run);
}

async function madeBy(answer: Awaited<ReturnType<typeof report>>) {
  const { payrollId, batchId } = answer.body.data;
  const run = await PayrollBatches.findById(batchId).orFail();
  const payroll = await Payrolls.findById(payrollId).select("+undo").orFail();
  return { run, payroll, entry: run.fpsJSON?.employeeData[0] };
}

describe("a leaving that no payment has reported", () => {
  test("in the year of the last payment repeats the year to date and pays nothing", async () => {
    const { payrolls } = await pay("2026-09-30", { payment: { smpYTD: 841.41 } });
    await leaveOn("2026-10-10");
    const answer = await report();
    expect(answer).toMatchObject({
      status: 200,
      body: { success: true, data: { mode: "sameYear", submissionStatus: "ready" } },
    });
    const { run, payroll, entry } = await madeBy(answer);
    expect(run).toMatchObject({
      batchId: expect.stringMatching(new RegExp(`^leaver_${joan.id}_\\d{13}_[\\da-z]{6}$`, "u")),
      notes: "Leaver-only FPS: leaving date 2026-10-10 (same tax year)",
      payDate: "2026-09-30",
    });
    expect(entry).toMatchObject({
      payId: joan.payrollId,
      leavingDate: "2026-10-10",
      payment: { paymentDate: "2026-09-30", lateReason: "H", taxablePay: "0.00", smpYTD: "841.41" },
      figuresToDate: { taxablePay: "21000.00", totalTax: "2732.80" },
    });
    expect(payroll.payment).toMatchObject({ leaverOnly: true, priorPayrollId: payrolls[0]?.id });
    expect(payroll.payment).not.toHaveProperty("ytdCorrection");
    expect(payroll.undo).toMatchObject({ employee: { status: "active", deletedAt: null } });
    expect(await Employees.findById(joan._id)).toMatchObject({
      status: "inactive",
      deletedBy: owner.user.id,
      runLock: undefined,
    });
    expect(await Logs.findOne({ action: "payroll.created" })).toMatchObject({
      entity: { name: "Leaver-only FPS 2026-10-10" },
    });
    // The new run now reports the leaving date.
    expect((await report()).body.code).toBe("LEAVER_FPS_NOT_NEEDED");
  });

  test("in the next tax year starts that year from zero", async () => {
    loadTestSettings({ QUORVEX_TODAY: "2027-04-12" });
    const previousPayment = {
      smpYTD: 841.41,
      spbpNIREYTD: 194.32,
      spbpNIRE: { miscarriage: "no", workplacePostcode: "BT1 5GS" },
      previousPayUsed: { pay: 500, tax: 10 },
    } as const;
    await Employees.updateOne(
      { _id: joan._id },
      { starterType: { source: "p45", isSended: true } },
    );
    const { payrolls } = await pay("2027-03-26", { payment: previousPayment });
    await payrolls[0]?.updateOne({ "figuresToDate.benefitsTaxedViaPayrollYTD": 480 });
    await leaveOn("2027-04-10");
    const answer = await report();
    expect(answer.body.data).toMatchObject({ mode: "nextYear", submissionStatus: "ready" });
    const { run, entry } = await madeBy(answer);
    expect(run).toMatchObject({
      taxYear: "27-28",
      payDate: "2027-04-10",
      fpsValidation: { taxYear: "27-28" },
    });
    expect(entry).toMatchObject({
      payId: joan.payrollId,
      leavingDate: "2027-04-10",
      payment: { paymentDate: "2027-04-10", monthNo: 1, taxablePay: "0.00", taxDeducted: "0.00" },
      figuresToDate: { taxablePay: "0.00", totalTax: "0.00" },
      NIlettersAndValues: [{ niLetter: "A", grossEarningsForNICsYTD: "0.00" }],
    });
    expect(entry?.figuresToDate).not.toHaveProperty("benefitsTaxedViaPayrollYTD");
    expect(Object.keys(entry?.payment ?? {}).join()).not.toMatch(/lateReason|YTD|NIRE/u);
  });

  test("of an employee with a one-off payment uses the usual frequency", async () => {
    await pay("2026-09-30", { payment: { payFreq: "IO" } });
    await leaveOn("2026-10-10");
    const { entry } = await madeBy(await report());
    expect(entry).toMatchObject({
      leavingDate: "2026-10-10",
      payment: { payFreq: "M1", monthNo: 6 },
    });
  });
});

describe("is refused", () => {
  test.each([
    ["without a mark", "", "accepted", "LEAVER_NOT_MARKED"],
    [
      "while HMRC hasn't accepted the last payment",
      "2026-10-10",
      "rejected",
      "LEAVER_FPS_PREV_NOT_ACCEPTED",
    ],
    ["more than 30 days ahead", "2026-12-01", "accepted", "LEAVER_FPS_TOO_EARLY"],
  ])("%s", async (_case, leavingDay, status, code) => {
    await pay("2026-09-30", {}, status);
    if (leavingDay) await leaveOn(leavingDay);
    const answer = await report();
    expect(answer).toMatchObject({ status: 409, body: { success: false, code } });
    expect(answer.body.messageEn).toEqual(expect.any(String));
    expect(await PayrollBatches.countDocuments({ company: owner.company._id })).toBe(1);
  });

  test("while a pay run locks the employee, and for other accounts' employees and companies", async () => {
    await pay("2026-09-30");
    await leaveOn("2026-10-10");
    const stranger = await signedIn("employer");
    expect((await report(joan.id, stranger)).status).toBe(403);
    expect((await report(String(stranger.company._id))).body.code).toBe("EMPLOYEE_NOT_FOUND");
    expect((await report("nobody")).body.code).toBe("INVALID_ID");
    await acquire([joan._id]);
    expect(await report()).toMatchObject({ status: 409, body: { code: "RUN_IN_PROGRESS" } });
  });
});
