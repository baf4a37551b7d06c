/*
 * Exercises marking an employee as a leaver and removing the mark, through HTTP calls to a test
 * API with a fixed current day. Before each test an employer signs in, and the test's employees
 * and pay runs are made in that employer's company. States that the two routes don't produce
 * themselves, such as a run's submission status or a run lock, are written straight to the
 * records. The results are checked in the responses and, where it matters, in the stored employee
 * and the log.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { Logs } from "../../../records/core/logs.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee, makePayRun, type TestPayroll } from "../../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  // The dates below depend on this day: 2026-10-31 is tomorrow, 2026-11-29 is 30 days ahead and
  // still accepted, and 2026-11-30 is 31 days ahead and refused.
  api = await startTestApi({ QUORVEX_TODAY: "2026-10-30" });
});
beforeEach(async () => {
  office = await signedIn("employer");
});
afterAll(() => api.stop());

/**
 * The start on 1 May is what makes a leaving date of 30 April too early. `fields` is spread last,
 * so a test can replace the start date.
 */
const employ = (fields: Partial<Employee> = {}) =>
  makeEmployee(office.company, { dateStarted: new Date("2026-05-01"), ...fields });
const put = ({ id }: EmployeeRecord, path: string, body: object) =>
  api.call("PUT", `/employees/${id}/${path}`, { token: office.token, body });
const mark = (employee: EmployeeRecord, dateOfLeaving: string, reasonForLeaving = "RES") =>
  put(employee, "mark-leaver", { dateOfLeaving, reasonForLeaving, reason: "by phone" });
const cancel = (employee: EmployeeRecord) => put(employee, "cancel-leaver", {});
/**
 * Passing `leavingDetails` in `payroll` makes a payroll that already has the leaving date.
 */
const pay = (
  employee: EmployeeRecord,
  payDate: string,
  submissionStatus: "draft" | "pending" | "accepted" | "rejected",
  payroll: Partial<TestPayroll> = {},
) =>
  makePayRun(office.company, { payDate, submissionStatus, payrolls: [{ employee, ...payroll }] });
const read = ({ _id }: EmployeeRecord) => Employees.findById(_id).lean().orFail();

describe("marking a leaver", () => {
  test("keeps the employee active, with the leaving date", async () => {
    const ada = await employ({ payrollId: "A1" });
    // Paid after the leaving day, but accepted, so it doesn't stand in the way of the mark.
    await pay(ada, "2026-10-28", "accepted");
    // The spaces around the date are tolerated, and "sick" is no known reason code, so the reason
    // is stored as "".
    const { body } = await mark(ada, " 2026-10-20 ", "sick");
    expect(body.data.leavingDetails).toEqual({
      status: true,
      dateOfLeaving: "2026-10-20T00:00:00.000Z",
      reasonForLeaving: "",
      paymentAfterLeaving: false,
    });
    expect((await read(ada)).status).toBe("active");
    // An employee who is already marked can be marked again with another date.
    expect((await mark(ada, "2026-11-29")).status).toBe(200);
    // Both marks are logged with the same action and reason, so it doesn't matter which entry is
    // found.
    const log = await Logs.findOne({ "entity.id": ada._id }).lean();
    expect(log).toMatchObject({ action: "employee.leaver.marked", reason: "by phone" });
  });

  // A death can't be dated tomorrow, although other reasons allow a day in the near future.
  test.each([
    ["2026-02-30", "RES", "LEAVING_DATE_INVALID"],
    ["2026-04-30", "RES", "LEAVING_DATE_BEFORE_START"],
    ["2026-10-31", "DTH", "DEATH_DATE_FUTURE"],
    ["2026-11-30", "RES", "LEAVING_DATE_TOO_FAR"],
  ])("refuses %j for %s", async (date, reason, code) => {
    const ada = await employ();
    const { status, body } = await mark(ada, date, reason);
    expect(status).toBe(400);
    expect(body).toMatchObject({ code, field: "dateOfLeaving", messageEn: expect.any(String) });
    expect((await read(ada)).leavingDetails).toBeUndefined();
  });

  test("waits for payrolls that don't have the date and aren't with HMRC yet", async () => {
    const ada = await employ();
    const { run, payrolls } = await pay(ada, "2026-10-28", "draft");
    // Paid before the leaving day, so it must be absent from the refusal: `toMatchObject` compares
    // the length of `payrolls` too.
    await pay(ada, "2026-10-02", "draft");
    const refusal = async (submissionStatus: string) => {
      await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus });
      return (await mark(ada, "2026-10-20")).body;
    };
    expect(await refusal("draft")).toMatchObject({
      code: "LEAVER_PAYROLL_RECREATE",
      data: { payrolls: [{ payrollId: payrolls[0]?.id, paymentDate: "2026-10-28" }] },
    });
    expect((await refusal("pending")).code).toBe("LEAVER_PAYROLL_PENDING");
    expect((await refusal("rejected")).code).toBe("LEAVER_PAYROLL_RECREATE");
    // Must come last, because this is the only call that succeeds and stores the mark.
    expect((await refusal("accepted")).success).toBe(true);
  });

  test("never succeeds alongside a concurrently created pay run", async () => {
    const ada = await employ();
    const runLock = { token: "run", at: new Date() };
    // Sets the lock directly, to stand for a pay run that is being created at the same moment.
    await Employees.updateOne({ _id: ada._id }, { runLock });
    expect((await mark(ada, "2026-10-20")).body.code).toBe("RUN_IN_PROGRESS");
    expect((await read(ada)).leavingDetails).toBeUndefined();
  });
});

describe("removing the leaver mark", () => {
  const leavingDetails = { dateOfLeaving: "2026-10-20" };

  test("works while no submission has the date", async () => {
    const ada = await employ();
    expect((await cancel(ada)).status).toBe(400);
    await mark(ada, "2026-10-20");
    // A rejected run doesn't count as reported, even with the leaving date on it.
    await pay(ada, "2026-10-28", "rejected", { leavingDetails });
    expect((await cancel(ada)).body.data.leavingDetails).toMatchObject({
      status: false,
      dateOfLeaving: null,
      reasonForLeaving: "",
    });
  });

  // A null status is neither draft nor ready, so it is treated as sent.
  test.each([
    ["draft", "LEAVER_FINAL_DRAFT"],
    ["pending", "LEAVER_ALREADY_REPORTED"],
    ["accepted", "LEAVER_ALREADY_REPORTED"],
    [null, "LEAVER_ALREADY_REPORTED"],
  ] as const)("is refused for a final payroll that is %s", async (submissionStatus, code) => {
    const ada = await employ();
    await mark(ada, "2026-10-20");
    const { run } = await pay(ada, "2026-10-28", "draft", { leavingDetails });
    // Uses the driver's collection, which bypasses Mongoose's casting, so that null is stored as
    // it is.
    await PayrollBatches.collection.updateOne({ _id: run._id }, { $set: { submissionStatus } });
    // The record is made inactive to show that the reason for the refusal is still given, instead
    // of a 404.
    await Employees.updateOne({ _id: ada._id }, { status: "inactive", deletedAt: new Date() });
    expect(await cancel(ada)).toMatchObject({ status: 409, body: { code } });
    expect((await api.call("POST", `/employees/${ada.id}/restore`, office)).status).toBe(404);
  });

  test("is refused once the same person has a new record", async () => {
    const ada = await employ({ nicNumber: "AB123456C" });
    await mark(ada, "2026-10-20");
    // Starts after the first employment ends, so the two records conflict only once the first
    // one's mark is removed.
    await employ({ nicNumber: "AB123456C", dateStarted: new Date("2026-10-26") });
    expect(await cancel(ada)).toMatchObject({ status: 409, body: { code: "NINO_IN_USE" } });
    expect((await read(ada)).leavingDetails?.status).toBe(true);
  });
});
