/*
 * Checks which last day sicknessOn gives a sickness, by the leaves in the record and in earlier
 * payments. A row of the table states just what differs from a sickness that is open since 4 May
 * 2026 and is looked at on 1 August 2026. The test builds the employee from the row, and compares
 * the whole record that comes back, so the start and the working days have to pass through
 * unchanged.
 */
import type { Employee, StatutoryLeaveRecord } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { expect, test } from "vitest";
import { type PaidLeaves, sicknessOn } from "./endedSickness.ts";

/**
 * The change is spread last, so a row can switch the leave off or give it a `relevantDate`.
 */
const leave = (startDate: Day, change: StatutoryLeaveRecord = {}): StatutoryLeaveRecord => ({
  status: true,
  startDate,
  ...change,
});
/**
 * Its row has no leave record, so the payment alone has to end the sickness on 31 May.
 */
const paidLeave = { smp: { leaveStart: "2026-06-01" } };

interface Case {
  today?: Day;
  sick?: [start: Day, end: Day | null];
  record?: Partial<Employee>;
  /**
   * For the same child the record wins over a payment: a leave moved to 8 June ends the sickness
   * on 7 June, although 1 June was paid.
   */
  payments?: PaidLeaves[];
  /** The last day of the sickness. */
  end: Day | null;
}

/** Off sick since 4 May 2026. */
test.each<[string, Case]>([
  ["goes on without a leave", { end: null }],
  [
    "ends before a maternity leave",
    { record: { statutoryMaternityPay: leave("2026-06-01") }, end: "2026-05-31" },
  ],
  [
    "stays ended long after it",
    {
      today: "2027-08-01",
      record: { statutoryMaternityPay: leave("2026-06-01") },
      end: "2026-05-31",
    },
  ],
  [
    "ends before an adoption leave",
    { record: { statutoryAdoptionPay: leave("2026-06-01") }, end: "2026-05-31" },
  ],
  [
    "ends before a neonatal care leave",
    { record: { statutoryNeonatalCarePay: leave("2026-06-01") }, end: "2026-05-31" },
  ],
  [
    "goes on beside a leave that is paid on top of the salary",
    { record: { statutoryPaternityPay: leave("2026-06-01") }, end: null },
  ],
  [
    "goes on until the leave begins",
    {
      today: "2026-05-31",
      record: { statutoryMaternityPay: leave("2026-06-01") },
      end: null,
    },
  ],
  [
    "goes on until a leave that began later than a payday had paid it",
    {
      record: { statutoryMaternityPay: leave("2026-06-08", { relevantDate: "2026-06-07" }) },
      payments: [{ statutoryPaid: { smp: { leaveStart: "2026-06-01", childKey: "2026-06-07" } } }],
      end: "2026-06-07",
    },
  ],
  [
    "goes on if the leave was switched off",
    { record: { statutoryMaternityPay: leave("2026-06-01", { status: false }) }, end: null },
  ],
  [
    "isn't touched if it began with the leave or later",
    {
      sick: ["2026-06-01", null],
      record: { statutoryMaternityPay: leave("2026-06-01") },
      end: null,
    },
  ],
  [
    "keeps a last day that somebody entered",
    {
      sick: ["2026-05-04", "2026-06-10"],
      record: { statutoryMaternityPay: leave("2026-06-01") },
      end: "2026-06-10",
    },
  ],
  [
    "ends before a leave that was ended and is known from a payment",
    { payments: [{ statutoryPaid: paidLeave }], end: "2026-05-31" },
  ],
])("sickness without a last day %s", (_case, { today = "2026-08-01", sick, ...facts }) => {
  const [start, entered] = sick ?? ["2026-05-04", null];
  const statutorySickPay = { qualifyingDays: [1, 2], absences: [{ start, end: entered }] };
  const employee = { ...facts.record, statutorySickPay };
  // The end is compared too where somebody entered it: 10 June stays, although the leave begins on
  // 1 June.
  expect(sicknessOn(today, employee, facts.payments ?? [])).toEqual({
    ...statutorySickPay,
    absences: [{ start, end: facts.end }],
  });
});
