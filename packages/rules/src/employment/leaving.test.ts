import type { Employee, LeavingReason } from "@quorvex/contracts/employee";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { leavingDayOf } from "../calendar/leavingDay.ts";
import { appIncomeTax } from "../paye/incomeTax.ts";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import { leaverError } from "./leaverErrors.ts";
import {
  deferLeavingDate,
  isDeceased,
  palLeavingDateForFps,
  validateLeavingDate,
} from "./leavingDate.ts";
import { palCheck, type PalRequest, palSetup } from "./paymentAfterLeaving.ts";
import { finalPayrollOf } from "./leavingReport.ts";

describe("a leaving date", () => {
  test.each<[unknown, LeavingReason, string]>([
    ["2030-01-01", "", "LEAVING_DATE_TOO_FAR"],
    ["abc", "", "LEAVING_DATE_INVALID"],
    ["2026-02-30", "", "LEAVING_DATE_INVALID"],
    ["2026-10-30T00:00:00Z", "", "LEAVING_DATE_INVALID"],
    ["2019-04-30", "", "LEAVING_DATE_BEFORE_START"],
    ["2019-05-01", "", "2019-05-01"],
    [" 2026-11-29 ", "RES", "2026-11-29"],
    ["2026-11-30", "RES", "LEAVING_DATE_TOO_FAR"],
    ["2026-10-31", "DTH", "DEATH_DATE_FUTURE"],
    ["2026-10-30", "DTH", "2026-10-30"],
  ])("%s, reason %j: %s", (date, reason, outcome) => {
    const check = validateLeavingDate({
      date,
      reason,
      dateStarted: new Date("2019-05-01T00:00:00Z"),
      today: "2026-10-30",
    });
    expect(check.ok ? check.day : check.code).toBe(outcome);
  });

  test("in the tax year after the last payment is reported later", () => {
    expect(deferLeavingDate("2027-04-10", "2027-03-26")).toBe(true);
    expect(deferLeavingDate("2027-04-05", "2027-03-26")).toBe(false);
    expect(deferLeavingDate("2026-03-31", "2026-10-28")).toBe(false);
  });

  test.each([
    ["2026-10-15", "2026-10-15"],
    ["2020-04-06", "2020-04-06"],
    ["2020-04-05", "2026-10-28"],
    [null, "2026-10-28"],
  ])("of %s is reported on an FPS of October 2026 as %s", (leavingDay, shown) => {
    expect(palLeavingDateForFps(leavingDay, "2026-10-28")).toBe(shown);
  });

  test("of somebody who died gives no P45", () => {
    expect(isDeceased({ leavingDetails: { reasonForLeaving: "DTH" } })).toBe(true);
    expect(isDeceased({ leavingDetails: { reasonForLeaving: "RES" } })).toBe(false);
    expect(leaverError("P45_NOT_FOR_DECEASED")).toMatchObject({ status: 409 });
  });
});

describe("a payment after leaving", () => {
  const employee: Partial<Employee> = {
    leavingDetails: { status: true, dateOfLeaving: new Date("2026-10-15T00:00:00Z") },
  };
  const final = { paymentDate: "2026-10-28", submissionStatus: "accepted" } as const;
  const asked: PalRequest = {
    employee,
    payDay: "2026-11-27",
    requested: { type: "regular" },
    finalPayroll: final,
  };
  const ordinary = { requested: undefined };
  test.each<[string, Partial<PalRequest>, string]>([
    ["allowed", {}, ""],
    ["no leaver", { employee: { leavingDetails: { status: false } } }, "PAL_NOT_LEAVER"],
    ["nothing reported", { finalPayroll: null }, "PAL_NO_FINAL"],
    [
      "report not accepted",
      { finalPayroll: { ...final, submissionStatus: "pending" } },
      "PAL_FINAL_NOT_ACCEPTED",
    ],
    ["before the final payment", { payDay: "2026-10-27" }, "PAL_BEFORE_FINAL"],
    ["on the day of the final payment", { payDay: "2026-10-28" }, ""],
    ["without a final payday", { finalPayroll: { submissionStatus: "accepted" } }, ""],
    ["no payday", { payDay: "" }, "PAL_BEFORE_FINAL"],
    ["paid in that period", { samePeriodEarlier: true }, "PAL_SAME_PERIOD"],
    ["an ordinary payment after the report", ordinary, "PAL_REQUIRED"],
    ["an ordinary payment on its day", { ...ordinary, payDay: "2026-10-28" }, "PAL_REQUIRED"],
    ["an ordinary payment before it", { ...ordinary, payDay: "2026-09-28" }, ""],
    ["the final payment itself", { ...ordinary, payDay: "2026-10-28", finalPayroll: null }, ""],
    [
      "before the leaving date, but after its report",
      {
        employee: { leavingDetails: { status: true, dateOfLeaving: "2026-12-20" } },
        payDay: "2026-12-11",
      },
      "",
    ],
  ])("%s", (_name, change, error) => {
    const request = { ...asked, ...change };
    expect(palCheck(request)).toEqual({ pal: request.requested !== undefined, error });
  });

  test.each<[string, string, PayFrequency, string, string]>([
    ["S1100L", "irregular", "M1", "S0T", "W1"],
    ["K475", "regular", "M1", "0T", "M1"],
    ["C1257L", "bonus", "W2", "C0T", "W2"],
    ["", "regular", "M1", "0T", "M1"],
  ])("on code %j, %s, paid %s: %s, NICs on %s", (taxCode, type, freq, code, nicFreq) => {
    const setup = palSetup({ employee: { taxCode }, payDay: "2026-11-27", freq, type });
    expect(setup).toMatchObject({ taxCode: code, basisNonCumulative: true, nicFreq });
    expect(setup.type).toBe(type === "irregular" ? "irregular" : "regular");
  });

  test.each([
    ["M", "2004-01-10", "A"],
    ["Z", "2004-01-10", "J"],
    ["M", "2006-01-10", "M"],
    ["H", "2002-06-01", "H"],
    ["H", "2000-06-01", "A"],
    ["B", "1960-01-01", "B"],
  ])("letter %s of somebody born %s is %s", (nicCategory, dateOfBirth, category) => {
    const leaver = { nicCategory, dateOfBirth };
    expect(palSetup({ employee: leaver, payDay: "2026-11-27", freq: "M1" }).category).toBe(
      category,
    );
  });

  test("of 1,000.00 is taxed 200.00", () => {
    const { taxBands } = getConfig("26-27", config);
    const { taxCode: code, basisNonCumulative } = palSetup({
      employee: { taxCode: "1257L" },
      payDay: "2026-11-27",
      freq: "M1",
    });
    expect(appIncomeTax({ salary: 1000, code, basisNonCumulative, taxBands })).toBe(200);
  });
});

test.each([[null], [undefined], [{}], [[null]]])(
  "malformed input (%j) has no leaving day and no final payroll",
  (input) => {
    expect(leavingDayOf(input as never)).toBeNull();
    expect(finalPayrollOf(input as never, "2026-10-15")).toBeNull();
  },
);
