/** A discarded run is made again: its rows are rebuilt from what was entered, on today's records. */
import type { Json } from "@quorvex/contracts/api/route";
import type { PaymentHoliday } from "@quorvex/contracts/holiday";
import type { KeptPayment, KeptPayRun } from "@quorvex/contracts/keptPayRun";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PaymentAdjustments } from "@quorvex/contracts/payroll";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { spreadAgain } from "@quorvex/rules/holiday/spreadHours";
import { toPenny } from "@quorvex/rules/money/pounds";
import { atEarlierFrequency } from "@quorvex/rules/employment/payFrequencyChange";
import { openRunFlags } from "@quorvex/rules/pay/guards/runEligibility";
import { irregularPeriod, previousPaymentFor } from "@quorvex/rules/pay/irregularPay";
import { usualPayOn } from "@quorvex/rules/pay/payment/usualPayOn";
import { ADDITIONAL_FIELD_KEYS, type AdditionalFieldKey } from "@quorvex/rules/pay/salaryInputs";
import { periodSalaryOf, type UsualPay } from "@quorvex/rules/pay/usualPay";
import { followCoverage } from "../payment/coverage.ts";
import { hoursToSpread } from "../payment/hoursByWeek.ts";
import { withRolledUpHoliday } from "../payment/rolledUpHoliday.ts";
import {
  adviceBeside,
  carriedFields,
  type Facts,
  lastExtrasOf,
  NO_BASIC_PAY,
  NO_EXTRAS,
  type RowAdjustments,
  type RowHolidayRecord,
  type RunRow,
  salaryTypeOf,
  withImported,
  withLines,
} from "../payment/runRow.ts";
import type { RunImport } from "./selection.ts";
import { additionsOf, importedRowsOf } from "./severalImports.ts";

export type KeptRun = Json<KeptPayRun>;
type Kept = Json<KeptPayment>;

/** A payment that was due before a new pay frequency starts is made again at the earlier one, as the server does. */
export function factsOfKept(facts: Facts, payDay: Day): Facts {
  const recordNow = facts.recordNow ?? facts;
  const then = atEarlierFrequency(recordNow, payDay);
  return then === recordNow ? recordNow : { ...then, recordNow };
}

/** The imports of the discarded run, as if they had just been applied. */
export function importsOfKept({ imports, payments }: KeptRun): RunImport[] {
  return imports.map(({ leftOut = [], ...one }) => {
    const rows = new Map(
      payments.flatMap((kept) => {
        const { employeeId, salaryType, hourlyPrice, timesheetImportId, payment } = kept;
        const hourLines = (payment.hourLines ?? []).filter(
          ({ importId = timesheetImportId }) => importId === one.importId,
        );
        if (hourLines.length === 0) return [];
        const own = leftOut.filter((issue) => issue.employeeId === employeeId);
        const hasHours = one.importId === timesheetImportId;
        const row = {
          employeeId,
          salaryType,
          timesheetImportId: one.importId,
          hourlyPrice,
          hourLines,
          additions: additionsOf(hourLines),
          hoursPeriod: one.period,
          ...(own.length > 0 && { leftOut: own }),
          ...(hasHours && { advice: payment.advice?.filter((added) => added.workingHours) }),
        };
        return [[employeeId, row] as const];
      }),
    );
    const skipped = leftOut.filter(({ employeeId }) => !rows.has(employeeId));
    // Nothing of a payment replaces the rest of it.
    return { ...one, rows, skipped, isAdded: true };
  });
}

function holidayOf(holiday: Json<PaymentHoliday> | null | undefined, facts: Facts | undefined) {
  // The holiday of imported hours follows from their lines.
  if (!holiday || holiday.method === "import") return null;
  const { amount: _amount, overridden: _overridden, source: _source, ...entered } = holiday;
  return {
    ...entered,
    mode: holiday.from ? "dates" : holiday.days ? "days" : "hours",
    leaveYearStart: null,
    ...(facts?.salaryType === "hourly" && facts.hoursTotal && { normalHours: facts.hoursTotal }),
  } satisfies RowHolidayRecord;
}

function adjustmentsOf(stored: Json<PaymentAdjustments>): RowAdjustments {
  const keyed = (lines: PaymentAdjustments["fromNetPay"]) =>
    lines.map((line, index) => ({ key: index + 1, ...line }));
  return {
    nonTaxOrNIC: keyed(stored.nonTaxOrNIC),
    fromNetPay: keyed(stored.fromNetPay),
    payrollGiving: stored.payrollGiving || null,
  };
}

/** Only dates that differ from the ones that the wizard would suggest were typed. */
function irregularDatesOf({ payment }: Kept, facts: Facts, payDay: Day): RunRow["irregularDates"] {
  const freq = normaliseFreq(facts.payrollType);
  const { from, to, defaulted } = payment.earningsPeriod ?? {};
  if ((freq !== "IR" && freq !== "IO") || defaulted !== false || !from || !to) return undefined;
  const previous = previousPaymentFor(facts.recentPayrolls, facts, payDay);
  const suggested = irregularPeriod({ freq, payDay, employee: facts, ...previous });
  return suggested?.from === from && suggested.to === to ? undefined : { from, to };
}

function extrasOf({ additions = {}, payment, timesheetImportId }: Kept): Partial<RunRow> {
  // These come back with the import, unless the user drops it.
  const imported: readonly AdditionalFieldKey[] = timesheetImportId
    ? carriedFields(payment.hourLines)
    : [];
  const fields = ADDITIONAL_FIELD_KEYS.filter(
    (key) => additions[key] !== undefined && !imported.includes(key),
  );
  return Object.fromEntries(fields.map((key) => [key, additions[key]]));
}

/** Holiday pay that was rolled up goes on to follow the hours. Any other amount was typed. */
function followHours(row: RunRow, kept: Kept, facts: Facts | undefined): RunRow {
  const { workingHours = null, hourlyPrice = null } = kept;
  const untyped = withRolledUpHoliday(
    { ...row, workingHours, hourlyPrice, holidayPay: null },
    facts,
  );
  return untyped.holidayPay === row.holidayPay ? { ...row, holidayPay: null } : row;
}

type BasicPay = Pick<RunRow, "salaryType"> & Partial<RunRow>;

/** Pay that an earlier release kept without saying what was typed, so nothing of it follows the record. */
function earlierBasicPayOf(kept: Kept, usual: UsualPay | undefined): BasicPay {
  const { salary, workingHours = null, hourlyPrice = null, payment, timesheetImportId } = kept;
  const salaryType = salaryTypeOf(kept);
  if (salaryType === "hourly") {
    // Imported hours come back with their import. Hours with a salary were those of the whole period, less a leave.
    const isUsual = Boolean(timesheetImportId) || salary !== undefined;
    return {
      salaryType,
      ...usual,
      hourlyPrice,
      workingHours: isUsual ? (usual?.workingHours ?? null) : workingHours,
      recordChanged: !payment.supplementary && usual && usual.hourlyPrice !== hourlyPrice,
    };
  }
  return {
    salaryType,
    ...usual,
    salary: salary ?? null,
    recordChanged: !payment.supplementary && usual && usual.salary !== salary,
  };
}

/** Hours stay reduced for absences while those before that are the same. */
function reducedHoursOf({ workingHours, payment }: Kept, before: number | null): Partial<RunRow> {
  const { hoursBeforeReduce } = payment;
  return hoursBeforeReduce !== undefined && hoursBeforeReduce === before
    ? { workingHours, hoursBeforeReduce }
    : {};
}

/** Before a new pay frequency, the record's usual hours are worked out from those of now, and can be a hundredth off. */
function usualHoursOf({ workingHours, payment, timesheetImportId }: Kept): Partial<UsualPay> {
  const hours = payment.hoursBeforeReduce ?? workingHours;
  return hours === undefined || timesheetImportId ? {} : { workingHours: hours };
}

/** What was typed stays, and the rest of the pay follows today's record. */
function basicPayOf(kept: Kept, facts: Facts | undefined, payDay: Day): BasicPay {
  const { typedPay, supplementary, palType, periodsCovered = 1 } = kept.payment;
  const usual = facts && usualPayOn(facts, payDay, periodsCovered);
  if (!usual || !typedPay) return earlierBasicPayOf(kept, usual);
  const [salaryType, recordType] = [salaryTypeOf(kept), salaryTypeOf(facts)];
  if (facts.recordNow && salaryType !== recordType) {
    // The new kind of pay is for the new frequency.
    const { salary = 0, workingHours = null, hourlyPrice = null } = kept;
    const reduced = reducedHoursOf(kept, kept.payment.hoursBeforeReduce ?? null);
    return { salaryType, salary, workingHours, hourlyPrice, ...reduced };
  }
  // Two buttons can add and take off as many hours, so that 0 are left of an empty box.
  const hasAddedHours = kept.payment.advice?.some((one) => one.workingHours);
  const fromRecord = {
    ...usual,
    ...((facts.recordNow || hasAddedHours) && usualHoursOf(kept)),
    ...(supplementary && NO_BASIC_PAY),
  };
  const hoursBefore = typedPay.workingHours ?? fromRecord.workingHours;
  const reduced = reducedHoursOf(kept, hoursBefore);
  if (Object.keys(typedPay).length === 0) {
    return { salaryType: recordType, ...fromRecord, ...reduced };
  }

  const { workingHours, usualSalary, usualRate, ...typed } = typedPay;
  // Earlier releases kept just what was typed, so the record counts as changed.
  const isSameRecord =
    recordType === "hourly"
      ? usualRate === toPenny(facts.hourlyPrice)
      : usualSalary === toPenny(periodSalaryOf(facts));
  const isOtherType = salaryType !== recordType;
  // Nobody is owed the record's salary after leaving.
  const mayBeOld = !supplementary && !(palType && typed.salary === 0);
  const { workingHours: keptHours = null, hourlyPrice = null } = kept;
  return {
    salaryType,
    ...fromRecord,
    ...(isOtherType && { workingHours: keptHours, hourlyPrice }),
    ...typed,
    // Imported hours come back with their import.
    ...(workingHours !== undefined && !kept.timesheetImportId && { workingHours }),
    ...reduced,
    recordChanged:
      mayBeOld &&
      !isSameRecord &&
      (isOtherType ||
        (typed.salary ?? usual.salary) !== usual.salary ||
        (typed.hourlyPrice ?? usual.hourlyPrice) !== usual.hourlyPrice),
  };
}

export function rowOfKept(kept: Kept, facts: Facts | undefined, payDay: Day): RunRow {
  const { payment, leavingDetails, timesheetImportId } = kept;
  const { adjustments, closedYearArrears, hourLines, hoursByWeek, palType } = payment;
  const leavingDay = leavingDetails?.dateOfLeaving;
  const extras = extrasOf(kept);
  const shown = [
    ...(facts ? lastExtrasOf(facts, payDay) : []),
    ...ADDITIONAL_FIELD_KEYS.filter((key) => extras[key]),
  ];
  const entered: RunRow = {
    ...NO_EXTRAS,
    id: kept.employeeId,
    name: kept.name,
    salary: null,
    workingHours: null,
    hourlyPrice: null,
    ...basicPayOf(kept, facts, payDay),
    ...extras,
    visibleFields: [...new Set(shown)],
    supplementary: payment.supplementary === true,
    pal: palType ? { type: palType } : null,
    finalPayment: !palType && Boolean(leavingDay && leavingDay > payDay),
    periodsCovered: payment.periodsCovered ?? 1,
    lateReason: payment.lateReason,
    ...(kept.netSalary !== undefined && {
      netBefore: { amount: kept.netSalary, payday: payment.paymentDate },
    }),
    onStrike: payment.onStrike,
    overtimeHours: payment.overtimeHours,
    // What was added to imported hours comes back with their import.
    advice: timesheetImportId ? adviceBeside(payment, ["workingHours"]) : payment.advice,
    holiday: holidayOf(payment.holiday, facts),
    ...(facts && { irregularDates: irregularDatesOf(kept, facts, payDay) }),
    ...(closedYearArrears && { closedYearArrears: { amount: closedYearArrears.amount } }),
    ...(adjustments && { adjustments: adjustmentsOf(adjustments) }),
  };
  const row = followCoverage(followHours(entered, kept, facts), facts, payDay);
  const isSameType = row.salaryType === salaryTypeOf(kept);
  if (hourLines && !timesheetImportId && isSameType) return withLines(row, hourLines);
  const toSpread = facts && hoursToSpread(row, facts, payDay);
  const isSuggested = hoursByWeek && toSpread && spreadAgain(hoursByWeek, facts, toSpread);
  return hoursByWeek && !isSuggested ? { ...row, hoursByWeek } : row;
}

/** Step 1 as it was when the discarded run was made. */
export function selectionOfKept(run: KeptRun) {
  const ticks = new Map(
    run.payments.map(({ employeeId, payment }) => [
      employeeId,
      payment.supplementary ? ("extra" as const) : ("normal" as const),
    ]),
  );
  return { ticks, imports: importsOfKept(run) };
}

function isPaidElsewhere({ payment }: Kept, facts: Facts | undefined, payDay: Day): boolean {
  const isOrdinary = facts !== undefined && !payment.supplementary && !payment.palType;
  return isOrdinary && openRunFlags(facts, payDay).openPayrollBatch !== undefined;
}

/**
 * Everybody who was in the discarded run, also if a record now refuses the payment. Only those whom another run
 * has paid since are left out.
 */
export function rowsOfKept(run: KeptRun, employees: readonly Facts[]): RunRow[] {
  const factsById = new Map(employees.map((facts) => [facts._id, facts]));
  const imported = importedRowsOf({ imports: importsOfKept(run) });
  return run.payments.flatMap((kept) => {
    const facts = factsById.get(kept.employeeId);
    if (isPaidElsewhere(kept, facts, run.payDate)) return [];
    const row = rowOfKept(kept, facts, run.payDate);
    const withPay = withImported(row, imported.get(kept.employeeId));
    // The import is as old as the run.
    return { ...withPay, recordChanged: row.recordChanged };
  });
}
