/*
 * Tests payroll edits at three levels: the plan made from a body, the lock state of a payroll, and
 * the whole PUT request against a test API. The request tests make a pay run with known values,
 * send one edit, then read the payroll and its run back from the database, since an edit can
 * change both. Refusals must leave both as they were. Each test signs in a new owner, and the
 * `pay` helper builds its records in that owner's company, so `office` has to be set before `pay`
 * is called.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee, makePayRun, type TestPayRun } from "../../../test/payRuns.ts";
import { makeCompany, makeUser, signedIn, type SignedInOwner } from "../../../test/people.ts";
import { beforeNext } from "../../../test/races.ts";
import { payrollEditPlan } from "./payrollEditPlan.ts";
import { payrollLockState } from "./payrollLock.ts";

/**
 * Serves both as the pay date of the runs and as the payment date in edit bodies. It falls in the
 * tax year that starts in April 2026, which the lock test relies on.
 */
const OCTOBER = "2026-10-30";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
});

/**
 * `run` is spread last, so a test can replace any default, including the payrolls. The notes "old"
 * and the salary 3000 are the values that later assertions compare with.
 */
async function pay(run: Partial<TestPayRun> = {}) {
  const { company, token } = office;
  const employee = await makeEmployee(company);
  const made = await makePayRun(company, {
    payDate: OCTOBER,
    payrolls: [{ employee, notes: "old", grossSalary: 3000 }],
    ...run,
  });
  const [payroll] = made.payrolls;
  const path = `/payroll/company/${company.id}/employee/${employee.id}/${payroll?.id}`;
  // Reads the database rather than the answer, so a write behind a refusal would show. `orFail`
  // makes a vanished record fail the test instead of yielding null.
  const stored = async () => {
    const [{ notes, grossSalary }, { submissionStatus }] = await Promise.all([
      Payrolls.findById(payroll?._id).orFail().lean(),
      PayrollBatches.findById(made.run._id).orFail().lean(),
    ]);
    return { notes, grossSalary, submissionStatus };
  };
  const edit = (body: unknown) => api.call("PUT", path, { token, body });
  return { ...made, employee, edit, stored };
}

describe("which fields an edit may change", () => {
  // An empty `payment` names nothing, while an empty `additions` is refused by its own name.
  // Refused paths come back sorted, not in body order: `payment.taxCode` is sent first and
  // expected last. An array or null is no plain object, so there are no fields to name.
  test.each([
    [{ notes: "x" }, { ok: true, notes: "x" }],
    [{}, { ok: true }],
    [{ payment: {} }, { ok: true }],
    [{ payment: { paymentDate: OCTOBER } }, { ok: true, paymentDate: OCTOBER }],
    [{ "payment.paymentDate": OCTOBER }, { ok: true, paymentDate: OCTOBER }],
    [
      { notes: "x", grossSalary: 1, "payment.taxablePay": 1 },
      { fields: ["grossSalary", "payment.taxablePay"] },
    ],
    [
      { payment: { taxCode: "BR" }, deductions: { pension: 1 }, additions: {} },
      { fields: ["additions", "deductions.pension", "payment.taxCode"] },
    ],
    [{ deductions: { deep: { $set: 1 } } }, { code: "UPDATE_OPERATORS_NOT_ALLOWED" }],
    [["notes"], { fields: [] }],
    [null, { fields: [] }],
  ])("%j", (body, plan) => {
    // Rows without `ok` are refusals and get the common code. `plan` is spread after it, so the
    // operator row can put its own code in its place.
    expect(payrollEditPlan(body)).toEqual(
      "ok" in plan ? plan : { ok: false, code: "PAYROLL_FIELD_NOT_EDITABLE", ...plan },
    );
  });
});

/** What clients send with every edit. */
const ALWAYS_SENT = { year: 2026, month: 10, grossPay: 1, netPay: 1 };

// Each row holds the status before and after the edit. Ready and rejected runs are claimed and
// become drafts, so they have to be validated again before sending. Accepted and pending runs are
// locked: only the notes change.
test.each([
  ["draft", "draft"],
  ["ready", "draft"],
  ["rejected", "draft"],
  ["accepted", "accepted"],
  ["pending", "pending"],
] as const)("the notes of a %s run's payroll can be written, and the run is %s", async (...run) => {
  const { edit, stored } = await pay({ submissionStatus: run[0] });
  // The derived fields go along to show that they neither cause a refusal nor block a locked
  // payroll.
  const answer = await edit({ ...ALWAYS_SENT, notes: "new" });
  expect(answer).toMatchObject({ status: 200, body: { data: { payroll: { notes: "new" } } } });
  expect(await stored()).toEqual({ notes: "new", grossSalary: 3000, submissionStatus: run[1] });
});

// The last two rows show the order of the checks. An empty `payment` or a dotted field gets the
// lock's 409 before the plan is asked. The overlong notes in the accepted run pass the lock,
// because `notes` is allowed there, and fail only on their length.
test.each([
  ["draft", { grossSalary: 1 }, 400, "PAYROLL_FIELD_NOT_EDITABLE"],
  ["draft", { notes: "new", "payment.taxablePay": 1 }, 400, "PAYROLL_FIELD_NOT_EDITABLE"],
  ["draft", { $set: { notes: "new" } }, 400, "UPDATE_OPERATORS_NOT_ALLOWED"],
  ["draft", { payment: { paymentDate: "2026-11-06" } }, 409, "PAYMENT_DATE_RECREATE"],
  ["draft", { notes: { text: "new" } }, 400, "VALIDATION_FAILED"],
  ["accepted", { notes: "n".repeat(10_001) }, 400, "VALIDATION_FAILED"],
  ["accepted", { notes: "new", payment: {} }, 409, "PAYROLL_SUBMITTED_LOCKED"],
  ["submitting", { "payment.taxablePay": 1 }, 409, "PAYROLL_IN_FLIGHT_LOCKED"],
] as const)("in a %s run, %j is refused", async (submissionStatus, body, status, code) => {
  const { edit, stored } = await pay({ submissionStatus });
  expect(await edit(body)).toMatchObject({ status, body: { success: false, code } });
  // The unchanged status matters as much as the notes: a refused edit must not have turned the run
  // into a draft.
  expect(await stored()).toEqual({ notes: "old", grossSalary: 3000, submissionStatus });
});

test("a replaced rejected run stays rejected and doesn't block its replacement", async () => {
  const { employee, edit, stored } = await pay({ submissionStatus: "rejected" });
  // The same employee and pay date make this run the replacement. Without it, the rejected run
  // would become a draft, as in the table above.
  await makePayRun(office.company, {
    payDate: OCTOBER,
    payrolls: [{ employee }],
    submissionStatus: "ready",
  });
  expect((await edit({ notes: "new" })).status).toBe(200);
  expect(await stored()).toMatchObject({ notes: "new", submissionStatus: "rejected" });
});

test("nothing is written to a run that is sent concurrently", async () => {
  const { run, edit, stored } = await pay({ submissionStatus: "ready" });
  // The lock is read while the run is still ready. The status changes just before the next
  // `updateOne` on the runs, so the claim has to notice it and the edit ends in 409.
  beforeNext(PayrollBatches, "updateOne", () =>
    PayrollBatches.findByIdAndUpdate(run._id, { submissionStatus: "submitting" }),
  );
  expect((await edit({ notes: "new" })).status).toBe(409);
  expect(await stored()).toMatchObject({ notes: "old", submissionStatus: "submitting" });
});

test("a run that is being discarded is not changed", async () => {
  const { run, edit, stored } = await pay({ submissionStatus: "draft" });
  // The status stays draft, so the payroll counts as unlocked and only the claim can refuse the
  // edit.
  await PayrollBatches.updateOne({ _id: run._id }, { unfinished: { token: "t" } });
  expect(await edit({ notes: "new" })).toMatchObject({ status: 409 });
  expect(await stored()).toMatchObject({ notes: "old" });
});

test("a payroll is locked by its own run or its own flag, never by another company's run", async () => {
  const { company } = office;
  const { payrolls, run } = await pay();
  const [payroll] = payrolls;
  // Clears all three links, so each case below depends on just the one it sets.
  const links = { multiPayrollId: undefined, batchId: undefined, hmrc: undefined };
  const stateOf = (fields: object, companyId = company._id) =>
    payrollLockState({ ...links, ...fields }, companyId);
  const locked = { locked: true, code: "PAYROLL_SUBMITTED_LOCKED", status: "accepted" };
  expect(await stateOf({ batchId: payroll?.batchId })).toMatchObject({
    ...locked,
    batch: { batchId: run.batchId, taxYearStart: 2026 },
  });
  // With no run to take a status from, the flag alone locks the payroll and the status falls back
  // to "accepted".
  expect(await stateOf({ hmrc: { submitted: true } })).toMatchObject({ ...locked, batch: null });
  const other = await makeCompany({ agentId: (await makeUser())._id });
  const open = { locked: false, status: null, batch: null };
  // The link names an existing accepted run, but the lookup is limited to the other company, so it
  // finds none.
  expect(await stateOf({ multiPayrollId: run.batchId }, other._id)).toEqual(open);
  expect(await stateOf({})).toEqual(open);
  expect(await payrollLockState(null, company._id)).toEqual(open);
});
