/** Turns a row into what `calculatePayment` and the server read. Empty boxes are left out. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { IRREGULAR, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { centiHours, plainHoursPence } from "@quorvex/rules/hours/hourLinesPence";
import { penceOf, poundsOf } from "@quorvex/rules/money/pounds";
import { leavePayOf } from "@quorvex/rules/pay/payment/leavePayOf";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { isLateReported } from "@quorvex/rules/rti/lateReason";
import type { WeekSplit } from "./hoursByWeek.ts";
import type { AdjustmentLine, Facts, RowAdjustments, RunRow } from "./runRow.ts";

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

/**
 * What somebody typed for a period with leave is for the days outside the leave. It is sent as the salary's part, because
 * the share of the leave would come off a second time otherwise. Hours that were reduced for days off aren't typed.
 */
function typedBesideLeave(row: RunRow, facts: Facts, paymentDate: Day): number | null {
  const freq = normaliseFreq(facts.payrollType);
  const { salaryType, salary, workingHours, hoursBeforeReduce, hourlyPrice } = row;
  const isImported = salaryType === "hourly" && row.hourLines;
  if (isImported || !freq || IRREGULAR.includes(freq)) return null;
  const usual = usualPay(facts, row.periodsCovered);
  const isUsual =
    salaryType === "fixed"
      ? salary === usual.salary
      : (hoursBeforeReduce ?? workingHours) === usual.workingHours;
  if (isUsual || !leavePayOf(facts, paymentDate, freq, row.supplementary)?.replacesSalary)
    return null;
  if (salaryType === "fixed") return salary ?? 0;
  return poundsOf(plainHoursPence(centiHours(workingHours ?? 0) ?? 0, penceOf(hourlyPrice)));
}

function salaryDetailsOf(
  row: RunRow,
  facts: Facts,
  paymentDate: Day,
): PayRunEntry["salaryDetails"] {
  const { salary, workingHours, hoursBeforeReduce, hourlyPrice, periodsCovered } = row;
  const salaryPart = typedBesideLeave(row, facts, paymentDate);
  const part = salaryPart !== null && { salaryPart };
  if (row.salaryType === "fixed") {
    // The part can't be more than the full salary.
    const full = part ? Math.max(usualPay(facts, periodsCovered).salary, salary ?? 0) : salary;
    return { salaryType: "fixed", fixedSalary: full ?? 0, ...part };
  }
  return {
    salaryType: "hourly",
    workingHours: workingHours ?? undefined,
    hourlyPrice: hourlyPrice ?? undefined,
    ...(hoursBeforeReduce && { hoursBeforeReduce }),
    ...part,
  };
}

export function entryOf(
  row: RunRow,
  facts: Facts,
  split: WeekSplit | null,
  { paymentDate, today }: { paymentDate: Day; today: Day },
): PayRunEntry {
  const arrears = row.closedYearArrears?.amount ?? null;
  const extras = ADDITIONAL_FIELD_KEYS.flatMap((key) =>
    row[key] ? [[key, row[key]] as const] : [],
  );
  return {
    employeeId: row.id,
    paymentDate,
    salaryDetails: salaryDetailsOf(row, facts, paymentDate),
    additionalFields: Object.fromEntries(extras),
    periodsCovered: row.periodsCovered,
    namesSickDays: true,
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
