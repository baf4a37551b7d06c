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
import { sentLine } from "./importedLines.ts";
import type { WeekSplit } from "./hoursByWeek.ts";
import type { AdjustmentLine, Facts, RowAdjustments, RunRow } from "./runRow.ts";
import { doSickDaysWait } from "./sickDaysWait.ts";

function linesInput(lines: readonly AdjustmentLine[]) {
  return lines
    .filter(({ label, amount }) => label.trim() !== "" || amount !== null)
    .map(({ label, amount }) => ({ label, amount: amount ?? Number.NaN }));
}

/** A blank line is dropped. A half-filled line stays, so that the rules refuse it. */
function adjustmentsInput({ nonTaxOrNIC, fromNetPay, payrollGiving }: RowAdjustments) {
  return {
    nonTaxOrNIC: linesInput(nonTaxOrNIC),
    fromNetPay: linesInput(fromNetPay),
    payrollGiving: payrollGiving ?? 0,
  };
}

/** True if a leave replaces the pay for its days, so that the row's pay is for the others. Imported hours were worked anyway. */
function isBesideLeave(row: RunRow, facts: Facts, paymentDate: Day): boolean {
  const freq = normaliseFreq(facts.payrollType);
  if (!freq || IRREGULAR.includes(freq) || (row.salaryType === "hourly" && row.hourLines))
    return false;
  return leavePayOf(facts, paymentDate, freq, row.supplementary)?.replacesSalary === true;
}

/** The row's basic pay. Beside a leave, it is sent as the salary's part, so that nothing more comes off it. */
function salaryDetailsOf(
  row: RunRow,
  facts: Facts,
  paymentDate: Day,
): PayRunEntry["salaryDetails"] {
  const { workingHours, hoursBeforeReduce, hourlyPrice, periodsCovered } = row;
  const isPart = isBesideLeave(row, facts, paymentDate);
  if (row.salaryType === "fixed") {
    const salary = row.salary ?? 0;
    if (!isPart) return { salaryType: "fixed", fixedSalary: salary };
    const full = Math.max(usualPay(facts, periodsCovered).salary, salary);
    return { salaryType: "fixed", fixedSalary: full, salaryPart: salary };
  }
  const pence = plainHoursPence(centiHours(workingHours ?? 0) ?? 0, penceOf(hourlyPrice));
  return {
    salaryType: "hourly",
    workingHours: workingHours ?? undefined,
    hourlyPrice: hourlyPrice ?? undefined,
    ...(hoursBeforeReduce && { hoursBeforeReduce }),
    ...(isPart && { salaryPart: poundsOf(pence) }),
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
    // 0 says that somebody wanted none, so that a run that is made again doesn't roll it up.
    additionalFields: {
      ...Object.fromEntries(extras),
      ...(row.holidayPay === 0 && { holidayPay: 0 }),
    },
    periodsCovered: row.periodsCovered,
    namesSickDays: true,
    namesOverpaidLeave: true,
    ...(doSickDaysWait(facts, paymentDate) && { sickDaysWait: true }),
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
    advice: row.advice ?? [],
    ...(row.holiday && { holiday: row.holiday }),
    ...(split && {
      hoursByWeek: split.weeks.map(({ start, end, centi }) => ({
        start,
        end,
        centi,
        ...(!split.isEdited && { isSpread: true }),
      })),
    }),
    ...(row.hourLines && {
      hourLines: row.hourLines.map(sentLine),
      timesheetImportId: row.timesheetImportId,
      basicFromLines: row.basicFromLines === true,
    }),
  };
}
