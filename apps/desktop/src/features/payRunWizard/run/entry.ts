/** Turns a row into what `calculatePayment` and the server read. Empty boxes are left out. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import { isLateReported } from "@quorvex/rules/rti/lateReason";
import type { WeekSplit } from "./hoursByWeek.ts";
import type { AdjustmentLine, RowAdjustments, RunRow } from "./runRow.ts";

function linesInput(lines: readonly AdjustmentLine[]) {
  return lines
    .filter(({ label, amount }) => label.trim() !== "" || amount !== null)
    .map(({ label, amount }) => ({ label, amount: amount ?? Number.NaN }));
}

/** A blank line is dropped. A half-filled line stays, so that the rules refuse it. */
export function adjustmentsInput({ nonTaxOrNIC, fromNetPay, payrollGiving }: RowAdjustments) {
  return {
    nonTaxOrNIC: linesInput(nonTaxOrNIC),
    fromNetPay: linesInput(fromNetPay),
    payrollGiving: payrollGiving ?? 0,
  };
}

function salaryDetailsOf(row: RunRow): PayRunEntry["salaryDetails"] {
  if (row.salaryType === "fixed") return { salaryType: "fixed", fixedSalary: row.salary ?? 0 };
  return {
    salaryType: "hourly",
    workingHours: row.workingHours ?? undefined,
    hourlyPrice: row.hourlyPrice ?? undefined,
  };
}

export function entryOf(
  row: RunRow,
  paymentDate: Day,
  split: WeekSplit | null,
  today: Day,
): PayRunEntry {
  const arrears = row.closedYearArrears?.amount ?? null;
  const extras = ADDITIONAL_FIELD_KEYS.flatMap((key) =>
    row[key] ? [[key, row[key]] as const] : [],
  );
  return {
    employeeId: row.id,
    paymentDate,
    salaryDetails: salaryDetailsOf(row),
    additionalFields: Object.fromEntries(extras),
    periodsCovered: row.periodsCovered,
    lateReason: isLateReported(paymentDate, today) ? (row.lateReason ?? "") : "",
    ...(row.supplementary && { supplementary: true }),
    ...(row.pal && { paymentAfterLeaving: row.pal }),
    ...(row.finalPayment && { finalPayment: true }),
    ...(row.irregularDates && {
      irregularPeriod: {
        from: row.irregularDates.from || undefined,
        to: row.irregularDates.to || undefined,
      },
    }),
    ...(arrears !== null && { closedYearArrears: { amount: arrears } }),
    ...(row.adjustments && { adjustments: adjustmentsInput(row.adjustments) }),
    ...(row.overtimePay && row.overtimeHours && { overtimeHours: row.overtimeHours }),
    ...(row.onStrike && { onStrike: true }),
    ...(row.holiday && { holiday: row.holiday }),
    ...(split && {
      hoursByWeek: split.weeks.map(({ start, end, centi }) => ({ start, end, centi })),
    }),
    ...(row.hourLines && {
      hourLines: row.hourLines,
      timesheetImportId: row.timesheetImportId,
      basicFromLines: row.basicFromLines === true,
    }),
  };
}
