import type { HolidayFacts, HolidaySummaryRecord } from "@quorvex/contracts/holiday";
import { infoFrom } from "@quorvex/rules/holiday/holidayFacts";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import { holidayYearOf } from "./holidayYear.ts";

const employee = { dateStarted: "2020-01-06" };
const input = { company: { holidayYearStart: { month: 1, day: 1 } }, payDate: "2026-11-10" };
const nothing = { payrolls: [], history: [], holidays: [], blocks: [] };
const facts = infoFrom({ ...input, ...nothing, employees: [payFacts()] }).get("ada")!;

function record(
  change: Partial<HolidaySummaryRecord> & Pick<HolidaySummaryRecord, "day">,
): HolidaySummaryRecord {
  return {
    from: null,
    to: null,
    plannedTo: null,
    days: 0,
    hours: 0,
    amount: 0,
    method: "salaryContinues",
    salaryShare: null,
    leaveYearStart: null,
    inLeaveYear: true,
    payrollId: "october",
    batchId: "MP-1",
    payDate: "2026-10-30",
    ...change,
  };
}

/** A fortnight of which October's payment has the first week. */
const FORTNIGHT = record({
  planId: "fortnight",
  day: "2026-10-26",
  from: "2026-10-26",
  to: "2026-10-30",
  plannedTo: "2026-11-06",
  days: 5,
});

const yearOf = (
  records: HolidaySummaryRecord[],
  { info = {}, ...more }: { info?: Partial<HolidayFacts>; leavingDetails?: object } = {},
) => holidayYearOf({ ...facts, ...info }, { records }, { ...employee, ...more });

describe("the holiday year on the profile", () => {
  test("has the days due, taken, planned and left, and the plan can be changed", () => {
    const taken = { days: 5, hours: 0, records: 1 };
    expect(yearOf([FORTNIGHT], { info: { taken } })).toMatchObject({
      due: 28,
      taken: 5,
      planned: 5,
      left: 18,
      holidays: [{ plan: { recordId: "fortnight", paidTo: "2026-10-30", days: 5 } }],
    });
    const second = { day: "2026-11-02", from: "2026-11-02", to: "2026-11-06", payrollId: "next" };
    expect(yearOf([FORTNIGHT, record(second)])).toMatchObject({
      planned: 0,
      holidays: [{ plan: null }, { plan: null }],
    });
  });

  test("ends with the employment", () => {
    const leavingDetails = { status: true, dateOfLeaving: "2026-11-03" };
    expect(yearOf([FORTNIGHT], { leavingDetails })).toMatchObject({ due: 23.55, planned: 2 });
  });

  test("shows one payment for a holiday in two years, and hours as days", () => {
    const parts = [
      { day: "2027-01-01", from: "2027-01-01", to: "2027-01-05", days: 3, amount: 300 },
      { day: "2026-12-28", from: "2026-12-28", to: "2026-12-31", days: 4, amount: 400.01 },
    ];
    expect(yearOf(parts.map((part) => record(part))).holidays).toMatchObject([
      { from: "2026-12-28", to: "2027-01-05", days: 7, amount: 700.01 },
    ]);
    const takenEver = [{ day: "2026-10-06", days: null, hours: 12 }];
    const inHours = record({ day: "2026-10-06", hours: 12 });
    const { holidays } = yearOf([inHours], { info: { takenEver, dayHours: 7.5 } });
    expect(holidays).toMatchObject([{ days: 1.6, hours: 12 }]);
  });
});
