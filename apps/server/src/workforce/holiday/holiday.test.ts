/*
 * Makes weekly pay runs for one employee and checks what follows from them: the holiday records,
 * the facts and summaries worked out from these, the plans for later days and the company's
 * holiday year. `pay` creates a run and records its holidays, and `ask` calls the holiday routes
 * for the company of `office`. Both use the `office` and `joan` set up before each test, while the
 * API and its fixed day are shared. Many expected dates depend on joan's start date, as her leave
 * year begins on 10 April unless the company sets another day.
 */
import type { PaymentHoliday } from "@quorvex/contracts/holiday";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { Companies } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { HolidayRecords } from "../../records/workforce/holidayRecords.ts";
import { Logs } from "../../records/core/logs.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../../test/people.ts";
import { takenFor } from "./holidayInfo.ts";
import { recordHolidays, removeHolidays } from "./payrollHolidays.ts";

let api: TestApi;
let office: SignedInOwner;
let joan: EmployeeRecord;
// Today is a Monday, the first day after the paid week of FORTNIGHT, so the rest of that plan
// still lies ahead.
beforeAll(async () => {
  api = await startTestApi({ QUORVEX_TODAY: "2026-04-20" });
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  // The record says £12 an hour but `pay` pays £12.50, so a test can tell a rate taken from the
  // record from one worked out from payrolls.
  joan = await makeEmployee(office.company, {
    payrollType: "W1",
    salaryType: "hourly",
    hourlyPrice: 12,
    hoursTotal: 37.5,
    dateStarted: new Date("2020-04-10"),
  });
});

/**
 * The default token is read at each call, so it belongs to the `office` of the current test.
 */
async function ask(method: string, path: string, body?: object, token = office.token) {
  const url = `/holiday/company/${office.company.id}${path}`;
  const answer = await api.call(method, url, { token, ...(body && { body }) });
  return { status: answer.status, ...answer.body };
}

/** Two weeks off, of which the payroll pays the days in its own week. */
const FORTNIGHT: PaymentHoliday = {
  from: "2026-04-13",
  to: "2026-04-17",
  plannedTo: "2026-04-24",
  days: 5,
  hours: 37.5,
  amount: 468.75,
  calculated: 468.75,
  overridden: false,
  method: "weekly52",
  source: "manual",
};

/** A weekly payroll of 37.5 hours at £12.50, with its holiday recorded as a pay run does. */
async function pay(payDate: string, payment: Partial<PayrollPayment> = {}) {
  const { run, payrolls } = await makePayRun(office.company, {
    payDate,
    payrolls: [
      {
        employee: joan,
        salaryType: "hourly",
        workingHours: 37.5,
        hourlyPrice: 12.5,
        payment: { payFreq: "W1", ...payment },
      },
    ],
  });
  const ids = payrolls.map(({ _id }) => _id);
  // `recordHolidays` gets only the ids of the payrolls, so these must be stored first. A payroll
  // without a holiday adds no record.
  await recordHolidays(office.company._id, ids, office.user._id);
  return { run, ids };
}

describe("the holidays of a pay run", () => {
  test("are recorded with its payrolls, and removed with them", async () => {
    // With a calendar year for the company, the leave year starts on 2026-01-01 instead of joan's
    // 10 April.
    await Companies.updateOne(
      { _id: office.company._id },
      { holidayYearStart: { month: 1, day: 1 } },
    );
    const { ids } = await pay("2026-04-17", { holiday: FORTNIGHT });
    // A holiday without dates still needs a day: its record gets 2026-04-20, the Monday of the
    // week paid on 24 April.
    const other = await pay("2026-04-24", {
      holiday: { ...FORTNIGHT, from: undefined, to: undefined, plannedTo: undefined, days: null },
    });
    await pay("2026-04-10");
    const records = await HolidayRecords.find({ employeeId: joan._id }).sort({ day: 1 }).lean();
    expect(records).toMatchObject([
      {
        companyId: office.company._id,
        payrollId: ids[0],
        day: "2026-04-13",
        to: "2026-04-17",
        plannedTo: "2026-04-24",
        amountPence: 46_875,
        leaveYearStart: "2026-01-01",
        createdBy: office.user._id,
      },
      { day: "2026-04-20", days: null, plannedTo: null },
    ]);
    // Only the records of the given payrolls go; the one of the other run must stay.
    await removeHolidays(office.company._id, ids);
    expect(await HolidayRecords.find({ employeeId: joan._id }).lean()).toMatchObject([
      { payrollId: other.ids[0] },
    ]);
  });

  test("have a record for each leave year, without the sick days", async () => {
    // These dates cross 10 April, when joan's new leave year begins. 8 and 9 April make 2 days in
    // the old year; 10, 13 and 14 April make 3 in the new one, as the weekend doesn't count.
    const dates = { from: "2026-04-08", to: "2026-04-14", plannedTo: undefined };
    await pay("2026-04-17", { holiday: { ...FORTNIGHT, ...dates } });
    await Employees.updateOne(
      { _id: joan._id },
      { "statutorySickPay.absences": [{ start: "2026-04-09", end: "2026-04-09" }] },
    );
    // The sick day on 9 April takes one day from the first part, leaving 1 + 3 = 4. The records of
    // the earlier run keep their 2 and 3 days.
    await pay("2026-04-24", { holiday: { ...FORTNIGHT, ...dates, days: 4 } });
    // Both runs have the same dates, so the order of creation is what tells their records apart.
    const records = await HolidayRecords.find({ employeeId: joan._id }).sort({ _id: 1 }).lean();
    expect(records.map(({ from, to, days }) => [from, to, days])).toEqual([
      ["2026-04-08", "2026-04-09", 2],
      ["2026-04-10", "2026-04-14", 3],
      ["2026-04-08", "2026-04-09", 1],
      ["2026-04-10", "2026-04-14", 3],
    ]);
  });

  test("count only while the run does", async () => {
    const { run } = await pay("2026-04-17", { holiday: FORTNIGHT });
    const taken = async () => (await ask("GET", `/employees/${joan.id}/summary`)).data.taken.days;
    expect(await taken()).toBe(5);
    // Only the status of the run changes and the holiday record is left alone, so what was taken
    // has to depend on the run at the time of reading. That is why the days come back with
    // "ready".
    await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "rejected" });
    expect(await taken()).toBe(0);
    await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "ready" });
    expect(await taken()).toBe(5);
  });
});

describe("the facts of an employee", () => {
  const factsOn = (payDate: string) => ask("GET", `/employees/${joan.id}?payDate=${payDate}`);

  test("hold the rate, what was taken, and what is left of a plan", async () => {
    await pay("2026-04-10");
    await pay("2026-04-17", { holiday: FORTNIGHT });
    const { status, data } = await factsOn("2026-04-24");
    // The holiday rate of 12.5 comes from what was paid, and 12 from the employee record. Of the
    // plan up to 24 April, five days fall in the period asked for, so nothing is left for later.
    expect([status, data]).toMatchObject([
      200,
      {
        method: "weekly52",
        holidayHourly: 12.5,
        recordHourly: 12,
        nmwHourly: 12.71,
        weeksUsed: 2,
        leaveYear: { start: "2026-04-10", basis: "startDate" },
        taken: { days: 5, hours: 37.5, records: 1 },
        planned: { inPeriod: { from: "2026-04-20", to: "2026-04-24", days: 5 }, later: 0 },
      },
    ]);
    // The plan ended on 24 April, before the period paid on 1 May.
    expect((await factsOn("2026-05-01")).data.planned).toBeNull();
  });

  test("are those of the weekly pay that is made again, until a new pay frequency starts", async () => {
    await pay("2026-04-10");
    // The record already has the monthly values, but a pay date before 6 May must still give
    // weekly ones. The hours agree: 162.5 × 12 / 52 = 37.5.
    const change = { from: "W1", to: "M1", effectiveFrom: "2026-05-06" };
    await joan.set({ payrollType: "M1", hoursTotal: 162.5, payrollTypeHistory: [change] }).save();
    const weekly = { freq: "W1", method: "weekly52", normalPeriodHours: 37.5 };
    expect((await factsOn("2026-04-24")).data).toMatchObject(weekly);
    const monthly = { freq: "M1", method: "monthly52", normalPeriodHours: 162.5 };
    expect((await factsOn("2026-05-29")).data).toMatchObject(monthly);
  });

  test("name holiday pay without days, but not that of a rejected run", async () => {
    // The amount is added to the payroll after `pay` has run, without a holiday, so there is money
    // but no record of days.
    const payHoliday = async (payDate: string) => {
      const { run, ids } = await pay(payDate);
      await Payrolls.updateMany({ _id: { $in: ids } }, { "additions.holidayPay": 50 });
      return run;
    };
    await payHoliday("2026-04-10");
    const later = await payHoliday("2026-04-17");
    await pay("2026-04-24", { holiday: FORTNIGHT });
    const paidWithoutDays = async () => (await factsOn("2026-05-01")).data.paidWithoutDays;
    // The fortnight's record lies in the week of 17 April.
    expect(await paidWithoutDays()).toBe("2026-04-10");
    // Without the fortnight's record nothing covers the week of 17 April any more, so that later
    // payment is named instead.
    await HolidayRecords.deleteMany({ employeeId: joan._id });
    expect(await paidWithoutDays()).toBe("2026-04-17");
    await PayrollBatches.updateOne({ _id: later._id }, { submissionStatus: "rejected" });
    expect(await paidWithoutDays()).toBe("2026-04-10");
    // A rolled-up payment is named even though its holiday has dates, and so is one made on the
    // very pay date that is asked for.
    const rolledUp = await pay("2026-05-01", { holiday: { ...FORTNIGHT, method: "rolledUp" } });
    await Payrolls.updateMany({ _id: { $in: rolledUp.ids } }, { "additions.holidayPay": 50 });
    expect(await paidWithoutDays()).toBe("2026-05-01");
  });

  test("don't exist without a pay frequency", async () => {
    // Without a pay frequency there is nothing to work out, which is a normal answer with null
    // data and not an error.
    const casual = await makeEmployee(office.company, { payrollType: undefined });
    expect(await ask("GET", `/employees/${casual.id}?payDate=2026-04-24`)).toMatchObject({
      status: 200,
      data: null,
    });
  });

  test("require a valid day and access to the company", async () => {
    // This company has the same agent, but the path names the company of `office`, so its employee
    // must not be found there.
    const elsewhere = await makeEmployee(await makeCompany({ agentId: office.user._id }));
    // The pay date is checked before the employee: "x" without a date gives the error of the date,
    // and with a valid date that of the id.
    const cases = [
      ["/employees/x", 400, "HOLIDAY_PAYDATE_INVALID"],
      ["/employees/x?payDate=2026-02-30", 400, "HOLIDAY_PAYDATE_INVALID"],
      ["/employees/x?payDate=2026-04-24", 400, "EMPLOYEE_ID_INVALID"],
      [`/employees/${elsewhere.id}?payDate=2026-04-24`, 404, "EMPLOYEE_NOT_FOUND"],
      ["/employees/x/summary", 400, "EMPLOYEE_ID_INVALID"],
      [`/employees/${joan.id}/summary?onDay=24/04/2026`, 400, "HOLIDAY_DAY_INVALID"],
      [`/employees/${elsewhere.id}/summary`, 404, "EMPLOYEE_NOT_FOUND"],
    ] as const;
    const answers = await Promise.all(cases.map(([path]) => ask("GET", path)));
    expect(answers).toMatchObject(cases.map(([, status, code]) => ({ status, code })));
  });
});

test("the summary is of the leave year of today, or of another day", async () => {
  const { run, ids } = await pay("2026-04-17", { holiday: FORTNIGHT });
  const { data } = await ask("GET", `/employees/${joan.id}/summary`);
  // A year of 28 days, which is 5.6 weeks of five days, less 5 taken and 5 planned leaves 18.
  expect(data).toMatchObject({
    leaveYear: { start: "2026-04-10", end: "2027-04-09" },
    taken: { days: 5, hours: 37.5 },
    planned: { days: 5 },
    remaining: 18,
    records: [
      { amount: 468.75, payrollId: String(ids[0]), batchId: run.batchId, inLeaveYear: true },
    ],
  });
  // 9 April is the last day of the previous leave year. The record is still listed, but marked as
  // outside that year and not counted.
  const before = await ask("GET", `/employees/${joan.id}/summary?onDay=2026-04-09`);
  expect(before.data).toMatchObject({ taken: { days: 0 }, records: [{ inLeaveYear: false }] });

  // The holiday began on 13 April, before the new start of the year, so none of its days count,
  // not even those from 15 April on. The summary and the facts must agree on this.
  await ask("PUT", "/settings", { yearStart: { month: 4, day: 15 } });
  const paths = ["/summary", "?payDate=2026-04-24"].map((end) => `/employees/${joan.id}${end}`);
  const leaveYear = { start: "2026-04-15", end: "2027-04-14", basis: "company" };
  expect(await Promise.all(paths.map((path) => ask("GET", path)))).toMatchObject([
    { data: { leaveYear, taken: { days: 0 } } },
    { data: { leaveYear, taken: { days: 0 } } },
  ]);
});

test("what was taken is counted in the leave years that are asked for", async () => {
  // Only hours are known here. At 7.5 hours a day, 37.5 hours count as 5 days in `taken`, while
  // `all` keeps the null of the record.
  await pay("2026-04-17", { holiday: { ...FORTNIGHT, days: null } });
  const { taken, all } = await takenFor({
    companyId: office.company._id,
    employeeIds: [joan._id],
    yearOf: new Map([[joan.id, { basis: "company", start: "2026-04-01", end: "2027-03-31" }]]),
    dayHoursOfEmp: new Map([[joan.id, 7.5]]),
  });
  expect(taken.get(joan.id)).toEqual({ days: 5, hours: 37.5, records: 1 });
  expect(all.get(joan.id)).toEqual([{ day: "2026-04-13", days: null, hours: 37.5 }]);
});

describe("planned days", () => {
  test("are returned for a whole run, ignoring other requested ids", async () => {
    await pay("2026-04-17", { holiday: FORTNIGHT });
    const elsewhere = await makeEmployee(await makeCompany({ agentId: office.user._id }));
    // Only the first belongs to an employee of this company. The others must be dropped without
    // failing the request or widening the database query.
    const employeeIds = [joan.id, elsewhere.id, "x", { $ne: null }];
    const { data } = await ask("POST", "/planned", { payDate: "2026-04-24", employeeIds });
    expect(data).toMatchObject({ [joan.id]: { inPeriod: { days: 5 }, plans: [{ days: 5 }] } });
    // `toMatchObject` lets additional keys pass, so their number is checked separately.
    expect(Object.keys(data)).toHaveLength(1);
    expect(await ask("POST", "/planned", { payDate: "2026-04-24" })).toMatchObject({ data: {} });
    expect(await ask("POST", "/planned", { employeeIds })).toMatchObject({
      status: 400,
      code: "HOLIDAY_PAYDATE_INVALID",
    });
  });

  test("are moved or removed, and what was paid stays", async () => {
    await pay("2026-04-17", { holiday: FORTNIGHT });
    const record = await HolidayRecords.findOne({ employeeId: joan._id }).orFail();
    const move = (plannedTo?: unknown) => ask("PUT", `/plans/${record.id}`, { plannedTo });
    // 17 April is the last paid day, and a plan has to end after it. 2027-04-19 is one day too
    // far, as the move to 2027-04-18 below succeeds. The rest aren't valid days or aren't text.
    for (const wrong of [
      "2026-04-17",
      "2027-04-19",
      "2026-02-30",
      "24/04/2026",
      0,
      ["2026-04-20"],
    ]) {
      // The value is part of the comparison, so that a failure shows which one was wrong.
      expect([wrong, await move(wrong)]).toMatchObject([
        wrong,
        { status: 400, code: "HOLIDAY_PLAN_INVALID" },
      ]);
    }
    expect(await move("2027-04-18")).toEqual({
      status: 200,
      success: true,
      data: { recordId: record.id, plannedTo: "2027-04-18" },
    });
    expect(await Logs.findOne({ "entity.id": record._id }).lean()).toMatchObject({
      action: "payroll.holiday-plan.updated",
      before: { plannedTo: "2026-04-24" },
      after: { plannedTo: "2027-04-18" },
      meta: { employeeId: joan.id },
    });
    // An empty string removes the plan. The paid dates and days must not change with it, and a new
    // plan can be set afterwards.
    expect((await move("")).data).toMatchObject({ plannedTo: null });
    expect(await HolidayRecords.findById(record._id).lean()).toMatchObject({
      to: "2026-04-17",
      days: 5,
      plannedTo: null,
    });
    expect((await move("2026-04-20")).status).toBe(200);
  });

  test("belong to a holiday with dates of the same company", async () => {
    await pay("2026-04-17", { holiday: { ...FORTNIGHT, from: undefined, to: undefined } });
    const undated = await HolidayRecords.findOne({ employeeId: joan._id }).orFail();
    // The employee is joan but the company is another, so the company has to be checked on the
    // record itself.
    const foreign = await HolidayRecords.create({
      companyId: new Types.ObjectId(),
      employeeId: joan._id,
      payrollId: new Types.ObjectId(),
      day: "2026-04-13",
      from: "2026-04-13",
      to: "2026-04-13",
    });
    const body = { plannedTo: null };
    expect(await ask("PUT", "/plans/x", body)).toMatchObject({ code: "HOLIDAY_PLAN_INVALID" });
    for (const { id } of [undated, foreign]) {
      expect(await ask("PUT", `/plans/${id}`, body)).toMatchObject({
        status: 404,
        code: "HOLIDAY_PLAN_NOT_FOUND",
      });
    }
  });
});

describe("the holiday year of a company", () => {
  const settings = async () => (await ask("GET", "/settings")).data;

  test("is set and removed by the account owner", async () => {
    expect(await settings()).toEqual({ yearStart: null, canEdit: true });
    const leapDay = { month: 2, day: 29 };
    // The month is sent as text and comes back as a number. 29 February is accepted although not
    // every year has it.
    const set = { yearStart: { month: "2", day: 29 } };
    expect((await ask("PUT", "/settings", set)).data).toEqual({
      yearStart: leapDay,
      canEdit: true,
    });
    expect(await settings()).toEqual({ yearStart: leapDay, canEdit: true });
    // Month and day alone must not remove it.
    const first = { month: 4, day: 1 };
    // Month and day are also accepted without `yearStart` around them. Removing the setting takes
    // an explicit null.
    expect((await ask("PUT", "/settings", first)).data.yearStart).toEqual(first);
    expect((await ask("PUT", "/settings", { yearStart: null })).data.yearStart).toBeNull();
    // The field is removed from the document, not stored as null, although the reply and the log
    // show null.
    expect((await Companies.findById(office.company._id).lean())?.holidayYearStart).toBeUndefined();
    const rows = await Logs.find({ companyId: office.company._id }).sort({ _id: 1 }).lean();
    expect(rows.map(({ action, before, after }) => [action, before, after])).toEqual([
      ["company.holiday-year.updated", { holidayYearStart: null }, { holidayYearStart: leapDay }],
      ["company.holiday-year.updated", { holidayYearStart: leapDay }, { holidayYearStart: first }],
      ["company.holiday-year.updated", { holidayYearStart: first }, { holidayYearStart: null }],
    ]);
  });

  test.each([
    { yearStart: { month: 4, day: 31 } },
    { yearStart: { month: 13, day: 1 } },
    { yearStart: "1 April" },
    { yearStart: "" },
    { month: 4 },
  ])("isn't %j", async (sent) => {
    // A valid year is set first, so that a refused request which changed or cleared it would be
    // noticed. Unlike for a plan, an empty string is refused here and doesn't remove anything.
    await ask("PUT", "/settings", { yearStart: { month: 4, day: 1 } });
    expect(await ask("PUT", "/settings", sent)).toMatchObject({
      status: 400,
      code: "HOLIDAY_YEAR_INVALID",
    });
    expect((await settings()).yearStart).toEqual({ month: 4, day: 1 });
  });

  test("is shown to a team member, who can't change it", async () => {
    // The member works for the same agent as the owner, and may read the setting but not write it.
    const member = await signedIn("team", { agentId: office.user._id });
    const path = `/holiday/company/${member.company.id}/settings`;
    const { body } = await api.call("GET", path, member);
    expect(body.data).toEqual({ yearStart: null, canEdit: false });
    expect(await api.call("PUT", path, { token: member.token, body: {} })).toMatchObject({
      status: 403,
      body: { code: "SETTINGS_NOT_ALLOWED" },
    });
  });
});

describe("while the company moves to another agent", () => {
  // `/planned` returns planned days, yet it is refused here along with the requests that change
  // something.
  const writes = [
    ["PUT", "/settings"],
    ["POST", "/history"],
    ["POST", "/planned"],
    ["PUT", `/plans/${new Types.ObjectId().toHexString()}`],
  ] as const;

  test("nothing is written, and everything can be read", async () => {
    const transferState = { id: new Types.ObjectId(), status: "completing" };
    await Companies.updateOne({ _id: office.company._id }, { transferState });
    // The bodies are empty and the plan id belongs to no record, so the transfer has to be noticed
    // before either is looked at.
    const answers = await Promise.all(writes.map(([method, path]) => ask(method, path, {})));
    expect(answers).toMatchObject(
      writes.map(() => ({ status: 423, code: "COMPANY_TRANSFERRING" })),
    );
    expect((await ask("GET", "/settings")).status).toBe(200);
  });

  test("a failure of the check returns an error and isn't ignored", async () => {
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    // The API runs in this process, so the spy reaches the model it uses. If the error were
    // swallowed, the request would go on as though no transfer were under way.
    const exists = vi.spyOn(Companies, "exists").mockImplementation(() => {
      throw new Error("away");
    });
    expect(await ask("PUT", "/settings", {})).toMatchObject({ status: 500, code: "SERVER_ERROR" });
    // Later requests use the same model, so the real method has to be put back.
    exists.mockRestore();
    log.mockRestore();
  });
});
