/*
 * Runs the two 52-week rate functions against a real test database, from stored pay runs and
 * earlier weeks to the finished rate. The tests share one database and one company, but each makes
 * its own employees, so the pay of one test doesn't reach the rates of another. The dates are
 * chosen around the ends of pay weeks and tax months, so moving one can change which weeks count.
 */
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { HolidayHistories } from "../../records/workforce/holidayHistories.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { holidayRatesFor, periodRatesFor } from "./holidayRates.ts";

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());

const company = { _id: new Types.ObjectId() };
const companyId = company._id;

/**
 * Stores a run with one payroll of 40 hours at £12. `payment` and the status are what the tests
 * vary.
 */
async function pay(
  employee: EmployeeRecord,
  payDate: string,
  payment: Partial<PayrollPayment>,
  submissionStatus: SubmissionStatus = "accepted",
) {
  const payroll = { employee, salaryType: "hourly", workingHours: 40, hourlyPrice: 12 } as const;
  const run = { payDate, submissionStatus, payrolls: [{ ...payroll, payment }] };
  await makePayRun(company, run);
}

/** A week that earlier software paid at £9 an hour. */
const earlierWeek = (employee: EmployeeRecord, weekStart: string) =>
  HolidayHistories.create({
    companyId,
    employeeId: employee._id,
    weekStart,
    hoursCenti: 4_000,
    payPence: 36_000,
  });

// Three weeks of 40 hours count: two at £12, from the draft and the accepted run, and one at £9.
// That is £1,320 for 120 hours, or 1,100 pence an hour. The rejected run, the leaver-only pay and
// the correction add no week.
test("weekly rates come from the runs that count, and from earlier weeks before them", async () => {
  const ann = await makeEmployee(company, { payrollType: "W1", salaryType: "hourly" });
  const bob = await makeEmployee(company, { payrollType: "M1", salaryType: "hourly" });
  // With Ann and Bob these make 152 employees, more than the 100 that are loaded at once. Ann and
  // Bob come last, so their rates come from the second part, and the size shows that both parts
  // are merged.
  const others = Array.from({ length: 150 }, () => ({
    _id: new Types.ObjectId(),
    payrollType: "W1" as const,
    salaryType: "hourly" as const,
  }));
  const W1 = { payFreq: "W1" } as const;
  await pay(ann, "2026-05-22", W1, "draft");
  await pay(ann, "2026-05-15", W1);
  await pay(ann, "2026-05-08", W1, "rejected");
  await pay(ann, "2026-05-01", { ...W1, leaverOnly: true });
  await pay(ann, "2026-04-24", { ...W1, ytdCorrection: { reason: "late" } });
  // This week hasn't ended by the calculation date.
  await pay(ann, "2026-05-29", W1);
  // The week from 17 May lies among the weeks that the runs paid, so it isn't used. The one from
  // 19 April comes before them and is, under its last day, 25 April.
  await Promise.all(["2026-05-17", "2026-04-19"].map((week) => earlierWeek(ann, week)));

  const employees = [...others, ann, bob];
  const rates = await holidayRatesFor({ companyId, employees, calcDate: "2026-05-25" });
  expect(rates.size).toBe(152);
  expect(rates.get(ann.id)).toMatchObject({
    eligible: true,
    kind: "hourly",
    weeksUsed: 3,
    used: ["2026-05-24", "2026-05-17", "2026-04-25"],
    basicHourlyPence: 1_100,
  });
  // Someone paid monthly still has an entry, with a reason in place of a rate.
  expect(rates.get(bob.id)).toEqual({ eligible: false, reason: "NOT_WEEKLY" });
});

// The month's pay is split by its dated hours into the weeks of 11 and 18 May. With the earlier
// week from 26 April that makes three, and paternity leave from 18 to 22 May takes away the last.
test("rates of longer periods leave out the weeks of statutory leave", async () => {
  const cat = await makeEmployee(company, { payrollType: "M1", salaryType: "hourly" });
  const hoursByDate = ["2026-05-11", "2026-05-18"].map((date) => ({ date, centi: 2_000 }));
  await pay(cat, "2026-05-29", { hoursByDate });
  await earlierWeek(cat, "2026-04-26");
  const leave = { startDate: new Date("2026-05-18"), endDate: new Date("2026-05-22") };
  // Lays the given fields over a plain copy of Cat without saving them. The copy is made at each
  // call, so the last call sees what was set on her in between.
  const rateOf = async (employee: object) => {
    const employees = [{ ...cat.toObject(), ...employee }];
    const rates = await periodRatesFor({ companyId, employees, leaveStart: "2026-06-06" });
    return rates.get(cat.id);
  };
  expect(await rateOf({})).toMatchObject({ kind: "hourly", weeksUsed: 3 });
  expect(await rateOf({ statutoryPaternityPay: leave })).toMatchObject({
    weeksUsed: 2,
    skipped: { statutory: 1 },
  });
  // She is back. Nobody entered the last day of her sickness, which the leave ended, or of the leave itself.
  cat.set("statutorySickPay", { absences: [{ start: "2026-01-05" }] });
  // Thirteen weeks from 12 January end on 12 April, before the first of the three paid weeks.
  cat.set("statutoryMaternityPay", { status: true, startDate: "2026-01-12", totalWeeks: 13 });
  await cat.save();
  expect(await rateOf({})).toMatchObject({ weeksUsed: 3, skipped: { sick: 1 } });
});

// Dan works Saturdays and was paid monthly before he became weekly-paid. The month to 5 May gives
// four Saturdays and the pay week gives 16 May, so five weeks count.
test("the rate of weekly pay takes the months before it, with the days of the stored record", async () => {
  const dan = await makeEmployee(company, {
    payrollType: "W1",
    salaryType: "hourly",
    statutorySickPay: { qualifyingDays: [6] },
  });
  await pay(dan, "2026-04-30", { payFreq: "M1" });
  await pay(dan, "2026-05-15", { payFreq: "W1" });
  // As the hours import reads it, without the days normally worked.
  const employee = { _id: dan._id, payrollType: "W1", salaryType: "hourly" } as const;
  // The employee passed in has no working days, so the Saturdays can only come from the stored
  // record.
  const rates = await holidayRatesFor({ companyId, employees: [employee], calcDate: "2026-05-25" });
  expect(rates.get(dan.id)).toMatchObject({
    eligible: true,
    basicHourlyPence: 1_200,
    // Each Saturday in the month that ends on 5 May, and the one of the pay week.
    used: ["2026-05-16", "2026-05-02", "2026-04-25", "2026-04-18", "2026-04-11"],
  });
});
