/*
 * Drives the payroll ID routes through a running test API and checks both the answers and the
 * stored records. Each test gets a newly signed-in agent whose company has a PAYE reference; small
 * helpers then create employees and pay runs and send the requests. The tests follow a change of
 * ID into the next FPS, the refusals that must leave the ID alone, the first-month confirmation,
 * the rechecking of runs, and the clearing of uncertain submissions. The last two cover who may
 * read an ID's state and who gets a suggestion.
 */
import { setTimeout as delay } from "node:timers/promises";
import type { Employee } from "@quorvex/contracts/employee";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { Logs } from "../../../records/core/logs.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee, makePayRun, type TestPayRun } from "../../../../test/payRuns.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../../../test/people.ts";
import { beforeNext } from "../../../../test/races.ts";

let api: TestApi;
/**
 * Replaced before each test, so the helpers below must read it when called, not when defined.
 */
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
});
beforeEach(async () => {
  office = await signedIn("agent");
  // Together the two parts give 123/A246, the reference in `scheme`, so the HMRC IDs made below
  // belong to this company's scheme.
  office.company.set({ payeReference1: "123", payeReference2: "A246" });
  await office.company.save();
});
afterAll(() => api.stop());

const scheme = { payeRef: "123/A246", at: new Date(0) };
const byFps = (id: string) => ({ ...scheme, id, source: "fps" }) as const;
const fromBefore = (id: string) => ({ ...scheme, id, source: "previous-software" }) as const;
/**
 * A function, so that each entry has its own batch ID. That ID belongs to no stored batch until a
 * test links one.
 */
const sending = () => ({ batch: new Types.ObjectId(), id: "A1", at: new Date() });

/**
 * Everyone starts as A1 unless a test says otherwise; the refusal test relies on this for its
 * check that nothing changed.
 */
const employ = (fields: Partial<Employee> = {}) =>
  makeEmployee(office.company, { payrollId: "A1", ...fields });
const stateOf = async ({ id }: EmployeeRecord) =>
  (await api.call("GET", `/employees/${id}/payroll-id`, office)).body.data;
/**
 * The default reason comes first, so a case can replace it with a bad one through the body.
 */
const change = ({ id }: EmployeeRecord, body: object, { token } = office) =>
  api.call("PUT", `/employees/${id}/payroll-id`, {
    token,
    body: { reason: "typing error", ...body },
  });
/**
 * Other fields come last, so a test can replace the payrolls, as the leaver case does.
 */
const run = (employee: EmployeeRecord, payDate: string, fields: Partial<TestPayRun> = {}) =>
  makePayRun(office.company, { payDate, payrolls: [{ employee }], ...fields });

describe("the next FPS after a change", () => {
  // The indicator is set without an old ID: the FPS reports a change but can't say from what.
  const unknownOld = { payId: "N5", oldPayId: null, indicator: true };
  // The old ID comes from what HMRC holds, not from the employee's record: with 001 at HMRC and A1
  // here, a change to A2 reports 001. No change is reported if HMRC holds nothing, already holds
  // the new ID, or the earlier entry was merely typed wrongly.
  test.each([
    ["nothing known", null, { newId: "A2" }, { payId: "A2", oldPayId: null, indicator: false }],
    [
      "another ID",
      byFps("001"),
      { newId: "A2" },
      { payId: "A2", oldPayId: "001", indicator: true },
    ],
    [
      "the same ID",
      byFps("A0"),
      { newId: "A0" },
      { payId: "A0", oldPayId: null, indicator: false },
    ],
    [
      "a wrongly typed one",
      fromBefore("A1"),
      { newId: "A7", mode: "correctPrevious" },
      { payId: "A7", oldPayId: null, indicator: false },
    ],
    ["a lost one", fromBefore("A1"), { newId: "N5", mode: "unknownPrevious" }, unknownOld],
    [
      "a lost one, the ID here staying",
      fromBefore("A1"),
      { mode: "unknownPrevious" },
      { ...unknownOld, payId: "A1" },
    ],
  ])("where HMRC holds %s", async (_what, payrollIdHmrc, body, nextFps) => {
    const ada = await employ({ payrollIdHmrc });
    // The expected ID matches the starting one; a different one would be refused as changed
    // meanwhile.
    const { body: answer } = await change(ada, { expectedId: "A1", ...body });
    expect(answer).toMatchObject({
      success: true,
      data: { payrollId: nextFps.payId, nextFps, draftedRuns: 0 },
    });
    expect((await stateOf(ada)).state).toBe(payrollIdHmrc ? "locked" : "free");
    const log = await Logs.findOne({ "entity.id": ada._id }).lean();
    // The last case keeps A1, so before and after are expected only where the ID moved; the meta
    // has both in every case.
    expect(log).toMatchObject({
      action: "employee.payroll-id.changed",
      reason: "typing error",
      ...(nextFps.payId !== "A1" && {
        before: { payrollId: "A1" },
        after: { payrollId: nextFps.payId },
      }),
      meta: { before: "A1", after: nextFps.payId },
    });
  });
});

test("a blocked change is refused with the reason, and nothing changes", async () => {
  const other = await employ({ payrollId: "B1" });
  // The entry needs a batch and the run needs the employee, so the employee comes first and the
  // entry is pointed at the run afterwards.
  const inFlight = await employ({ payrollIdInFlight: [sending()] });
  const { run: pending } = await run(inFlight, "2026-10-30", { submissionStatus: "pending" });
  await Employees.updateOne({ _id: inFlight._id }, { "payrollIdInFlight.0.batch": pending._id });
  const uncertain = await employ({ payrollIdMaybeSent: [sending()] });
  const left = await employ();
  // The leaving date is in the payroll of a run, not on the employee's record.
  await run(left, "2026-09-30", {
    payrolls: [{ employee: left, leavingDetails: { dateOfLeaving: "2026-09-18" } }],
  });
  const ada = await employ();
  // Some cases break two rules and fix which one wins: the employee in flight also lacks a reason,
  // yet the answer names the submission. The last case shows that b-01 collides with B1 despite
  // its case, hyphen and leading zero.
  const cases = [
    [ada, { newId: "A2", expectedId: "A0" }, 409, "PAYROLL_ID_CHANGED_MEANWHILE"],
    [left, { newId: "A2" }, 409, "PAYROLL_ID_LEAVER_REPORTED"],
    [inFlight, { newId: "A2", reason: "" }, 409, "PAYROLL_ID_IN_FLIGHT"],
    [uncertain, { newId: "A2" }, 409, "PAYROLL_ID_MAYBE_SENT"],
    [ada, { newId: "A2", reason: " ab " }, 400, "PAYROLL_ID_REASON_REQUIRED"],
    [ada, { newId: "A2", reason: 12345 }, 400, "PAYROLL_ID_REASON_REQUIRED"],
    [ada, { newId: "A2", mode: "unknownPrevious" }, 400, "PAYROLL_ID_MODE_NOT_ALLOWED"],
    [ada, { newId: "A2", mode: "other" }, 400, "PAYROLL_ID_MODE_NOT_ALLOWED"],
    [ada, { newId: " A1 " }, 400, "PAYROLL_ID_UNCHANGED"],
    [ada, { newId: "Ş1" }, 400, "PAYROLL_ID_INVALID"],
    [ada, { newId: "b-01" }, 409, "PAYROLL_ID_TAKEN"],
  ] as const;
  for (const [employee, body, status, code] of cases) {
    expect(await change(employee, body)).toMatchObject({ status, body: { code } });
    expect((await Employees.findById(employee._id))?.payrollId).toBe("A1");
  }
  // Two refusals carry details: who holds the ID, and which batch is on its way, with the status
  // of the linked run.
  expect((await change(ada, { newId: "B1" })).body.owner._id).toBe(other.id);
  expect((await change(inFlight, { newId: "A2" })).body.inFlight).toEqual([
    { id: "A1", status: "pending", batchId: pending.batchId },
  ]);
});

describe("without the old ID, the first month of a tax year asks for a second confirmation", () => {
  // A UK tax year starts on 6 April, so its first month ends on 5 May. The earliest unsent pay
  // date decides: 25 April 2027 falls inside, while 31 March 2027 wins over 30 April and falls
  // outside. The later date is created first, so taking the first run would fail.
  test.each([
    [[], "today", "2026-10-26", false],
    [["2027-04-25"], "payment", "2027-04-25", true],
    [["2027-04-30", "2027-03-31"], "payment", "2027-03-31", false],
  ])("with unsent payrolls on %j", async (payDates, basis, day, firstMonth) => {
    const ada = await employ({ payrollIdHmrc: fromBefore("A1") });
    // This date is in a first month too, but the run isn't a draft and must not influence the
    // basis.
    await run(ada, "2026-04-10");
    for (const payDate of payDates) await run(ada, payDate, { submissionStatus: "draft" });
    expect(await stateOf(ada)).toMatchObject({
      firstMonthBasis: basis,
      firstMonthDate: day,
      firstMonth,
    });
    const lost = { newId: "N5", mode: "unknownPrevious" };
    const { body } = await change(ada, lost);
    // A successful answer has no code, hence undefined.
    expect(body.code).toBe(firstMonth ? "PAYROLL_ID_FIRST_MONTH_CONFIRM" : undefined);
    if (!firstMonth) return;
    expect((await change(ada, { ...lost, confirmFirstMonth: true })).status).toBe(200);
    const { payrollIdHmrc } = await Employees.findById(ada._id).orFail();
    // The confirmation is stored with the mark that the old ID is unknown.
    expect(payrollIdHmrc).toMatchObject({ id: "", unknownOld: true, firstMonthAck: true });
  });
});

test("runs that were checked with the old ID are checked again", async () => {
  const ada = await employ();
  const ready = await run(ada, "2026-10-30", { submissionStatus: "ready" });
  const rejected = await run(ada, "2026-09-30", { submissionStatus: "rejected" });
  // Only the ready run goes back to draft; the rejected one keeps its status and isn't counted.
  expect((await change(ada, { newId: "A2" })).body.data.draftedRuns).toBe(1);
  const statuses = await PayrollBatches.find({ company: office.company._id }).sort({ _id: 1 });
  expect(statuses.map(({ submissionStatus }) => submissionStatus)).toEqual(["draft", "rejected"]);
  expect(statuses.map(({ id }) => id)).toEqual([ready.run.id, rejected.run.id]);
});

test("the user can confirm that HMRC never got a submission", async () => {
  const given = sending();
  const ada = await employ({ payrollIdMaybeSent: [given], payrollIdHmrc: byFps("A1") });
  const confirm = (body: object) =>
    api.call("POST", `/employees/${ada.id}/payroll-id/not-received`, { token: office.token, body });
  // Each body lacks one half: the first has no confirmation, the second too short a reason.
  for (const body of [{ reason: "asked them" }, { confirmNotReceived: true, reason: "ab" }]) {
    expect(await confirm(body)).toMatchObject({ status: 400, body: { code: "CONFIRM_REQUIRED" } });
  }
  expect((await stateOf(ada)).state).toBe("maybeSent");
  // The answer waits for a slow write.
  beforeNext(Employees, "updateOne", () => delay(200));
  // If the state were read before the delayed write had ended, the answer would still list the
  // submission. It ends as locked because HMRC still holds A1.
  const { body } = await confirm({ confirmNotReceived: true, reason: "asked them" });
  expect(body.data).toMatchObject({ state: "locked", maybeSent: [] });
  const log = await Logs.findOne({ "entity.id": ada._id }).lean();
  // The log keeps the entry that the confirmation cleared from the employee.
  expect(log?.before).toMatchObject({ maybeSent: [{ id: "A1" }] });
});

test("who may see the state of an ID", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const path = (id: string) => `/employees/${id}/payroll-id`;
  const ask = async (id: string, { token } = office) =>
    (await api.call("GET", path(id), { token })).status;
  const removed = await employ({ status: "inactive", deletedAt: new Date() });
  // Both employees are inactive with a deletion date; only the leaving details tell the leaver,
  // who stays visible, from the removed one.
  const leavingDetails = { status: true, dateOfLeaving: new Date("2026-09-18") };
  const left = await employ({ status: "inactive", deletedAt: new Date(), leavingDetails });
  // The last ID is malformed, which gives 400 and not the 404 of an employee who can't be found.
  expect([await ask(removed.id), await ask(left.id), await ask("x")]).toEqual([404, 200, 400]);
  expect(await ask(left.id, await signedIn("agent"))).toBe(403);
});

test("the next ID is suggested to those who may use the company", async () => {
  await employ({ payrollId: "GEM07" });
  const ask = (companyId: string) =>
    api.call("GET", `/employees/company/${companyId}/next-payroll-id`, office);
  // The exact comparison also proves that the candidates come without their internal key. GEM07
  // has two digits, so 8 is padded to GEM08.
  expect((await ask(office.company.id)).body.data).toEqual({
    payrollId: "GEM08",
    prefix: "GEM",
    nextNumber: 8,
    ambiguous: false,
    auto: true,
    format: "detected",
    settingsFrom: "builtin",
    candidates: [{ prefix: "GEM", sep: "", suffix: "", width: 2, count: 1, max: 7 }],
  });
  const foreign = await makeCompany({ agentId: new Types.ObjectId() });
  expect((await ask(foreign.id)).status).toBe(403);
});
