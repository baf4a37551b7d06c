/*
 * Drives the plan and change routes of an employee's pay frequency through a running test API,
 * plus one direct call of the service with an employee read earlier. A test usually makes an
 * employee with a past run, asks for a plan, then sends the change with the revision the plan was
 * made at. That revision, the acknowledged warning codes and the run lock help decide whether the
 * change is stored or refused. The signed-in office is replaced before each test, while the API
 * and its fixed day are shared.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { EmployeeBenefits } from "../../../records/workforce/employeeBenefits.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { Logs } from "../../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { payRunWizard, type WizardEntry } from "../../../../test/payRunWizard.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../../test/people.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "../../../../test/reportableRuns.ts";
import { acquire } from "../employeeRunLock.ts";
import { applyChange, bumpPayrollRev } from "./payFrequencyService.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi({ QUORVEX_TODAY: "2026-11-10" });
});
beforeEach(async () => {
  office = await signedIn("agent");
});
afterAll(() => api.stop());

/** Paid weekly, last in week 31: a monthly period begins 27 days later. */
async function weekly(fields: Partial<Employee> = {}): Promise<EmployeeRecord> {
  const employee = await makeEmployee(office.company, { payrollType: "W1", ...fields });
  const payrolls = [{ employee, payment: { payFreq: "W1" } as const }];
  // A rejected run still counts as the last paid period: the first test expects `lastPaid` to end
  // on 2026-11-08 because of it.
  await makePayRun(office.company, {
    payDate: "2026-11-06",
    submissionStatus: "rejected",
    payrolls,
  });
  return employee;
}

const plan = async ({ id }: EmployeeRecord, to: string) =>
  (await api.call("GET", `/employees/${id}/pay-frequency/plan?to=${to}`, office)).body;
/**
 * `body` is spread last, so a case can spoil one field while the defaults keep the others valid.
 */
const change = ({ id }: EmployeeRecord, body: object, headers = {}) =>
  api.call("PUT", `/employees/${id}/pay-frequency`, {
    token: office.token,
    headers,
    body: { to: "M1", expectedRev: 0, acknowledged: ["GAP"], ...body },
  });

test("a change is made as it was planned", async () => {
  // 39 weeks from 5 October still cover the fixed today, 10 November, hence STATUTORY_ACTIVE
  // below.
  const leave = { status: true, startDate: new Date("2026-10-05"), totalWeeks: 39 };
  const ada = await weekly({
    salaryType: "hourly",
    hoursTotal: 40,
    statutoryMaternityPay: leave,
  });
  await EmployeeBenefits.create({
    employee: ada._id,
    company: office.company._id,
    createdBy: office.user._id,
    category: "club_membership",
    amount: 600,
    effectiveDate: new Date("2025-06-01"),
  });
  const planned = (await plan(ada, "monthly")).plan;
  // Tax month 8 began on 6 November, inside the paid week that ends on the 8th, so the first whole
  // month is number 9. The gap runs from 9 November to 5 December: 22 + 5 = 27 days.
  expect(planned).toMatchObject({
    allowed: true,
    rev: 0,
    lastPaid: { end: "2026-11-08", freq: "W1" },
    firstPeriod: { start: "2026-12-06", number: 9 },
    gap: { days: 27 },
  });
  const codes = (planned.warnings as { code: string }[]).map(({ code }) => code);
  expect(codes).toEqual(
    expect.arrayContaining(["GAP", "STATUTORY_ACTIVE", "ANNUAL_BENEFITS_RESPREAD"]),
  );

  // A record without `payrollRev` has to count as revision 0, both in the plan and in the filter
  // of the write.
  await Employees.updateOne({ _id: ada._id }, { $unset: { payrollRev: 1 } });
  // Acknowledges GAP alone, by default, and sends the revision as text. The other two warnings
  // inform the user but don't hold up the change.
  const { body } = await change(ada, { expectedRev: "0", reason: "asked for it" });
  expect(body).toMatchObject({
    success: true,
    plan: planned,
    entry: { from: "W1", to: "M1", effectiveFrom: "2026-12-06", changedBy: office.user.id },
    benefits: [],
    benefitsError: null,
    employee: {
      payrollType: "M1",
      payrollRev: 1,
      payrollTypeHistory: [{ reason: "asked for it" }],
    },
  });
  // 40 hours a week × 52 / 12 = 173.33 a month.
  expect((await Employees.findById(ada._id))?.hoursTotal).toBe(173.33);
  const log = await Logs.findOne({ "entity.id": ada._id }).lean();
  expect(log).toMatchObject({ before: { payrollType: "W1" }, after: { payrollType: "M1" } });
});

test("whoever was sick until a leave that is over has no statutory pay", async () => {
  const statutorySickPay = { absences: [{ start: "2026-04-20", end: null }] };
  const leave = { status: true, startDate: "2026-05-18", endDate: "2026-08-16" };
  // Makes a new employee on each call, so the two cases can't affect each other.
  const codesOf = async (fields: Partial<Employee>) =>
    ((await plan(await weekly(fields), "monthly")).plan.warnings as { code: string }[]).map(
      ({ code }) => code,
    );
  expect(await codesOf({ statutorySickPay })).toContain("STATUTORY_ACTIVE");
  const back = { statutorySickPay, statutoryMaternityPay: leave };
  // The sickness has no end date, but the leave that began on 18 May closes it, and that leave
  // ended on 16 August. Neither is active in November.
  expect(await codesOf(back)).not.toContain("STATUTORY_ACTIVE");
});

test("an invalid change is refused, with the current plan", async () => {
  const ada = await weekly();
  expect((await plan(ada, "often")).code).toBe("INVALID_FREQUENCY");
  // A refusal stores nothing, so the cases can share one employee at revision 0.
  const cases = [
    [{ expectedRev: "3.5" }, 400, "REV_REQUIRED"],
    [{ to: "often" }, 400, "INVALID_FREQUENCY"],
    [{ to: "W1" }, 409, "PAY_FREQUENCY_BLOCKED"],
    [{ to: "IO" }, 409, "PAY_FREQUENCY_BLOCKED"],
    [{ acknowledged: "GAP" }, 400, "ACK_REQUIRED"],
    [{ expectedRev: 1 }, 409, "STALE_PLAN"],
  ] as const;
  for (const [body, status, code] of cases) {
    expect(await change(ada, body)).toMatchObject({ status, body: { success: false, code } });
  }
  expect((await change(ada, { acknowledged: [] })).body).toMatchObject({
    missing: ["GAP"],
    plan: { to: "M1" },
  });
  // The same employee as an id and as text, with a null among them, still gives a single rise from
  // 0 to 1.
  await bumpPayrollRev([ada._id, ada.id, null]);
  expect((await change(ada, {})).body).toMatchObject({ code: "STALE_PLAN", plan: { rev: 1 } });
  await acquire([ada._id]);
  // Sends the current revision, so the lock is the one reason left to refuse.
  expect((await change(ada, { expectedRev: 1 })).body.code).toBe("RUN_IN_PROGRESS");
});

test("the usual hours beside a salary follow without a word", async () => {
  const ada = await weekly({ salaryType: "fixed", fixedSalary: 30_000, hoursTotal: 40 });
  const { warnings } = (await plan(ada, "monthly")).plan;
  // The plan is silent about these hours because a salary doesn't depend on them, yet the write
  // rescales them, so that they are right if the employee moves to hourly pay.
  expect(warnings).not.toContainEqual(expect.objectContaining({ code: "HOURS_RESCALED" }));
  await change(ada, { acknowledged: ["GAP"] });
  expect(await Employees.findById(ada._id)).toMatchObject({
    payrollType: "M1",
    hoursTotal: 173.33,
  });
});

test("usual hours edited after the plan are not overwritten", async () => {
  const ada = await weekly({ salaryType: "hourly", hoursTotal: 40 });
  // Changes the hours without raising the revision, so comparing revisions can't reveal it. The
  // filter of the write does: it looks for 40 and finds 20.
  await Employees.updateOne({ _id: ada._id }, { hoursTotal: 20 });
  const request = { to: "M1", expectedRev: 0, acknowledged: ["GAP"] };
  const facts = { request, changedBy: office.user.id, today: "2026-11-10" };
  // Calls the service directly because the route would read the employee again and see the new
  // hours. `ada` still holds the old ones.
  const changed = await applyChange({ ...facts, employee: ada.toObject() });
  expect(changed).toMatchObject({ ok: false, code: "STALE_PLAN" });
  expect(await Employees.findById(ada._id)).toMatchObject({ payrollType: "W1", hoursTotal: 20 });
});

test("of concurrent changes only one is applied", async () => {
  const ada = await weekly();
  // All three send revision 0. Whichever is stored first raises it to 1, and the others are then
  // stale, whether they notice in the plan or in the write.
  const answers = await Promise.all(["M1", "W4", "M1"].map((to) => change(ada, { to })));
  const codes = answers.map(({ body }) => String(body.code ?? "made"));
  // The winner isn't predictable, so the codes are sorted. `localeCompare` puts "made" before the
  // capitals, which a plain sort would not.
  expect(codes.toSorted((a, b) => a.localeCompare(b))).toEqual([
    "made",
    "STALE_PLAN",
    "STALE_PLAN",
  ]);
  expect((await Employees.findById(ada._id))?.payrollTypeHistory).toHaveLength(1);
});

test("after a change back, the last paid period has an extra payment, which can be made again later", async () => {
  await office.company.set(EMPLOYER_REFERENCES).save();
  const wizard = payRunWizard(api, office);
  const bob = await reportableEmployee(office.company, { payrollType: "W2", hoursBand: "D" });
  // Reads the plan anew each time, because earlier runs and changes may have raised the revision,
  // and acknowledges whatever it warns of.
  const changeTo = async (to: string) => {
    const { rev, warnings } = (await plan(bob, to)).plan;
    const acknowledged = warnings.map(({ code }: { code: string }) => code);
    expect((await change(bob, { to, expectedRev: rev, acknowledged })).status).toBe(200);
  };
  const entriesOf = (payDay: Day, entry: WizardEntry) =>
    wizard.entries(payDay, { [bob.id]: entry });
  // Gives the new run's id, or the refusal's code, so that callers can compare either.
  const send = async (payDay: Day, entries: readonly unknown[], run = {}) => {
    const { status, body } = await wizard.send(payDay, entries, run);
    return status === 200 ? String(body.data.batch._id) : String(body.code);
  };
  const figuresOf = async (run: string) =>
    (await PayrollBatches.findById(run).orFail().lean()).fpsJSON?.employeeData;
  const first = await send("2026-12-18", await entriesOf("2026-12-18", { salary: 1000 }));
  await PayrollBatches.updateOne({ _id: first }, { submissionStatus: "accepted" });

  await changeTo("W1");
  const extra = { salary: 500, supplementary: true };
  const atNewFrequency = await entriesOf("2026-12-24", extra);
  // The run of 18 December paid the tax fortnight from 14 to 27 December. Weekly pay therefore
  // starts on the 28th, and the 24th is too early.
  expect(await send("2026-12-24", atNewFrequency)).toBe("FIRST_PERIOD_NOT_REACHED");
  await changeTo("W2");
  // Built again after the change back, since the earlier entries belong to the weekly frequency.
  const entries = await entriesOf("2026-12-24", extra);
  const second = await send("2026-12-24", entries);
  const figures = await figuresOf(second);
  expect(figures).toMatchObject([{ payment: { payFreq: "W2" } }]);

  // Makes the employee weekly before the fortnightly run is made again, to show that the run keeps
  // its own frequency.
  await changeTo("W1");
  const path = `/payroll/company/${office.company.id}/batch/${second}/make-again`;
  expect((await api.call("POST", path, office)).status).toBe(200);
  const again = await send("2026-12-24", entries, { madeAgainFrom: second });
  expect(await figuresOf(again)).toEqual(figures);
  // 31 December lies in the first weekly period, 28 December to 3 January, so weekly pay is now
  // accepted.
  const newYear = await send("2026-12-31", await entriesOf("2026-12-31", { salary: 500 }));
  expect(await figuresOf(newYear)).toMatchObject([{ payment: { payFreq: "W1" } }]);
});
