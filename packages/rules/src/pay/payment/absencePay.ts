/** The effect of leave and sickness on a payment: statutory pay, and how much basic pay is still paid. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { SicknessAbsence, SickPayRecord } from "@quorvex/contracts/employee";
import type { OverpaidLeave, SettledSickDay, SickPayment } from "@quorvex/contracts/statutoryPay";
import { addDays, toYmd } from "../../calendar/days.ts";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { IRREGULAR, reqFreq } from "../../calendar/payPeriods.ts";
import { taxYearFromStart, taxYearOf } from "../../calendar/taxCalendar.ts";
import { patternOf, workingDaysBetween } from "../../calendar/workingDays.ts";
import { centiHours, plainHoursPence } from "../../hours/hourLinesPence.ts";
import { openingPeriod, openingYtdFor } from "../../employment/openingYtd.ts";
import { isNewStarterSource } from "../../employment/starterSetup.ts";
import { penceOf, poundsOf } from "../../money/pounds.ts";
import { northernIrelandProblem } from "../../statutory/bereavementDetails.ts";
import { earlierDaysIn } from "../../statutory/lateSickDays.ts";
import { overpaidLeave } from "../../statutory/overpaidLeave.ts";
import type { SickPayContext } from "../../statutory/paymentSickness.ts";
import { removedSickDays } from "../../statutory/settledSickDays.ts";
import { absencesFromRecord, isSickIn } from "../../statutory/sickAbsences.ts";
import {
  type SettledSickness,
  settleSickness,
  sickPayForPayroll,
} from "../../statutory/sickPay.ts";
import type { LeaveRecords } from "../../statutory/leaveTypes.ts";
import type { StatutoryPay } from "../../statutory/statutoryPay.ts";
import { checkSalaryPart, isFiniteNumber } from "../salaryInputs.ts";
import { periodSalaryOf } from "../usualPay.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import { leavePayOf, replacedDays } from "./leavePayOf.ts";
import type { PayInputs } from "./payInputs.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { NO_ERRORS, refused } from "./refused.ts";

export interface AbsencePay {
  leave: StatutoryPay | null;
  sick: SickPayment | null;
  sickDays: SettledSickDay[];
  /** The basic pay that is still paid in addition to statutory leave pay. */
  basicPence: number;
  /** Statutory pay, and what sickness adds to the pay or takes off it. */
  addedPence: number;
  overpaidLeave: readonly OverpaidLeave[];
  errors: readonly CalculationError[];
}

interface DaysOff {
  start: Day;
  /** Null for all later days. */
  end: Day | null;
}

function outside(absence: SicknessAbsence, { start, end }: DaysOff): SicknessAbsence[] {
  const lastSick = toYmd(absence.end);
  const isAfter = end !== null && absence.start > end;
  if (isAfter || (lastSick !== null && lastSick < start)) return [absence];
  const goesOn = end !== null && (lastSick === null || lastSick > end);
  return [
    ...(absence.start < start ? [{ ...absence, end: addDays(start, -1) }] : []),
    ...(goesOn ? [{ ...absence, start: addDays(end, 1) }] : []),
  ];
}

/**
 * The sickness that can have sick pay. That ends with the employment, also for an absence that was never closed, and there
 * is none beside maternity, adoption or neonatal care pay (GOV.UK, Statutory Sick Pay, "Eligibility").
 */
function payableSickness(
  facts: PayrollCreateRow,
  daysOff: readonly DaysOff[],
): SickPayRecord | undefined {
  const { statutorySickPay: record } = facts;
  const leavingDay = leavingDayOf(facts);
  const afterLeaving = leavingDay === null ? [] : [{ start: addDays(leavingDay, 1), end: null }];
  const absences = [...daysOff, ...afterLeaving].reduce(
    (left, range) => left.flatMap((absence) => outside(absence, range)),
    record?.absences ?? [],
  );
  return record && { ...record, absences };
}

/**
 * The first day after the last payday of the previous software. An absence that had begun by then may have been paid to the
 * end of that payday's period, so its days up to there don't count. `sickDaysAtMove` has those about which only the clerk knows.
 */
function firstDayHere(facts: PayrollCreateRow): Day | null {
  const { openingYtd, statutorySickPay } = facts;
  const payday = toYmd(openingYtd?.lastPayDate);
  if (!openingYtd || payday === null) return null;
  const paid = { start: payday, end: payday };
  const known = absencesFromRecord(statutorySickPay).find((absence) => isSickIn(paid, absence));
  const periodEnd = openingPeriod(facts, openingYtd)?.end ?? payday;
  const paidUpTo = known?.end && known.end < periodEnd ? known.end : periodEnd;
  return addDays(known ? paidUpTo : payday, 1);
}

/**
 * The first day whose sick pay no earlier payroll can have settled, although the first payroll can be for a later period. Null
 * if one before the history may have. Irregular pay has no periods.
 */
function unpaidFrom(facts: PayrollCreateRow, payDay: Day): Day | null {
  const lastYear = taxYearFromStart(taxYearOf(payDay).startYear - 1).start;
  const startedOn = isNewStarterSource(facts.starterType?.source) ? toYmd(facts.dateStarted) : null;
  const first = facts.openingYtd?.lastPayDate ? firstDayHere(facts) : startedOn;
  if (!first || IRREGULAR.includes(reqFreq(facts.payrollType))) return null;
  return first >= (facts.historyFrom ?? lastYear) ? first : null;
}

/** The period's working days, and how many of them lie outside every leave that is paid in place of the salary. */
function workedDays(
  { facts, period }: { facts: PayrollCreateRow; period: DayRange },
  leave: StatutoryPay,
) {
  const leaves = replacedDays(facts, leave);
  const days = workingDaysBetween(period.start, period.end, patternOf(facts));
  const worked = days.filter((day) => !leaves.some(({ start, end }) => day >= start && day <= end));
  return { worked: worked.length, all: days.length };
}

/** What the review names is settled. Older desktops name nothing, so those days wait for the next payment. */
function withReview(
  { sickPay, sickDays }: SettledSickness,
  { facts, entry, isExtra, isPensionPayee }: PaymentSetup,
): SettledSickness {
  if (entry.namesSickDays !== true) {
    const waiting = sickDays.map((one): SettledSickDay =>
      one.outcome === "named" ? { ...one, outcome: "open" } : one,
    );
    return { sickPay, sickDays: waiting };
  }
  const removed =
    isExtra || isPensionPayee ? [] : removedSickDays(facts.statutorySickPay, facts.recentPayrolls);
  return { sickPay, sickDays: [...removed, ...sickDays] };
}

/** Desktops of revision 66 pay no sick pay for a day that was paid as leave, whatever the record says now. */
function leaveRecordsOf(facts: PayrollCreateRow): LeaveRecords {
  return facts.rulesOf === 66 ? {} : facts;
}

const NO_SICKNESS: SettledSickness = { sickPay: null, sickDays: [] };

/** What a button of the review has added is owed for something else, so sick days don't come off it. */
function salaryForSickDays(
  { facts, entry }: PaymentSetup,
  { basicPence, advisedPence }: PayInputs,
  isBesideLeave: boolean,
): Pick<SickPayContext, "ownSalary" | "salaryPartPence"> {
  const { salaryPart } = entry.salaryDetails ?? {};
  const partPence = isBesideLeave && isFiniteNumber(salaryPart) ? penceOf(salaryPart) : undefined;
  if (advisedPence === 0) return { salaryPartPence: partPence };
  const paidPence = partPence ?? basicPence;
  const ownPence = Math.max(0, paidPence - advisedPence);
  const usualPence = partPence === undefined ? 0 : penceOf(periodSalaryOf(facts));
  const leftPence = Math.min(paidPence, ownPence);
  return {
    ownSalary: { periodPence: Math.max(usualPence, ownPence), leftPence },
    salaryPartPence: partPence && leftPence,
  };
}

function sicknessOf(
  setup: PaymentSetup,
  inputs: PayInputs,
  { count }: CoveredPeriods,
  leave: StatutoryPay | null,
): SettledSickness {
  const { isHourly, basicPence } = inputs;
  const { facts, entry, payDay, freq, period, sickDaysWait, isExtra, pal, isPensionPayee } = setup;
  if (!facts.statutorySickPay?.absences?.length) return NO_SICKNESS;
  const days = leave?.replacesSalary ? workedDays(setup, leave) : null;
  // Older desktops pay both.
  const leaves = leave && entry.namesSickDays === true ? replacedDays(facts, leave) : [];
  const waiting = sickDaysWait ? [{ start: period.start, end: null }] : [];
  return settleSickness({
    ...salaryForSickDays(setup, inputs, days !== null),
    sickRecord: payableSickness(facts, [...leaves, ...waiting]),
    salaryDetails: isHourly
      ? { salaryType: "hourly" }
      : { salaryType: "fixed", fixedSalary: poundsOf(basicPence) },
    payDay,
    freq,
    periodsCovered: count,
    supplementary: isExtra || pal !== null,
    offPayrollWorker: facts.offPayrollWorker,
    leaveDays: days ? days.all - days.worked : 0,
    // A pension payee can't have sick pay, so days of the employment before the pension don't block the pension.
    recentPayrolls: isPensionPayee ? [] : facts.recentPayrolls,
    leaveRecords: leaveRecordsOf(facts),
    unpaidFrom: isPensionPayee ? null : unpaidFrom(facts, payDay),
  });
}

function owedSickPay(facts: PayrollCreateRow, payDay: Day, from: Day | null): SickPayment | null {
  const leave = leavePayOf(facts, payDay, reqFreq(facts.payrollType), false);
  return sickPayForPayroll({
    sickRecord: payableSickness(facts, leave ? replacedDays(facts, leave) : []),
    salaryDetails: { salaryType: "hourly" },
    payDay,
    freq: facts.payrollType,
    offPayrollWorker: facts.offPayrollWorker,
    recentPayrolls: facts.recentPayrolls,
    leaveRecords: leaveRecordsOf(facts),
    onlyOwed: true,
    unpaidFrom: from,
  });
}

/**
 * The sick pay up to the payment's period that is still owed. A payment after leaving includes none of it, and a payment
 * with too little salary only a part.
 */
export function unpaidSickPay(facts: PayrollCreateRow, payDay: Day): SickPayment | null {
  return owedSickPay(facts, payDay, unpaidFrom(facts, payDay));
}

/**
 * Days with sick pay between the last payday of the previous software and the first period here, of an absence that had begun
 * by that payday. Nobody can tell whether that software paid them as sickness.
 */
export function sickDaysAtMove(facts: PayrollCreateRow, payDay: Day): Day[] {
  const payday = toYmd(openingYtdFor(facts, payDay)?.lastPayDate);
  if (payday === null || facts.recentPayrolls.length > 0 || facts.pensionPayee) return [];
  if (IRREGULAR.includes(reqFreq(facts.payrollType))) return [];
  const sick = owedSickPay(facts, payDay, addDays(payday, 1));
  const firstHere = firstDayHere(facts);
  return sick && firstHere ? earlierDaysIn(sick).filter((day) => day < firstHere) : [];
}

/** True for hours lines and irregular pay. Both are for work actually done, so leave doesn't reduce them. */
function isForWorkDone({ freq }: PaymentSetup, { isHourly, hourLines }: PayInputs): boolean {
  return IRREGULAR.includes(freq) || (isHourly && hourLines.length > 0);
}

/** Hours that were taken off for holidays and sick days. */
function reducedPence({ hours, hoursBeforeReduce, hourlyPrice }: PayInputs): number {
  const centi = centiHours(hoursBeforeReduce - hours) ?? 0;
  return plainHoursPence(Math.max(0, centi), penceOf(hourlyPrice));
}

interface BasicPay {
  basicPence: number;
  errors: readonly CalculationError[];
}

/** Basic pay during leave: the `salaryPart`, or else, for older desktops, the share of the working days outside the leave. */
function besideLeave(
  setup: PaymentSetup,
  inputs: PayInputs,
  leave: StatutoryPay,
  sickPart: number,
): BasicPay {
  const { basicPence, isHourly } = inputs;
  const { salaryPart } = setup.entry.salaryDetails ?? {};
  // The sick days are taken off this amount later, and sick pay inside full pay is a part of it.
  const paying = (pence: number): BasicPay => ({
    basicPence: Math.max(pence, sickPart),
    errors: NO_ERRORS,
  });
  if (salaryPart === undefined) {
    if (isForWorkDone(setup, inputs)) return { basicPence, errors: NO_ERRORS };
    const { worked, all } = workedDays(setup, leave);
    // Those days lie outside the leave, so all of their hours come off.
    const reduced = reducedPence(inputs);
    const share = all === 0 ? 0 : Math.round(((basicPence + reduced) * worked) / all);
    return paying(Math.max(0, share - reduced));
  }
  const reason = checkSalaryPart({
    salaryPart,
    fullSalary: poundsOf(basicPence),
    hourly: isHourly,
  });
  if (reason === null) return paying(penceOf(salaryPart as number));
  return { basicPence, errors: refused("salaryPart", "SALARY_PART_INVALID", { reason }) };
}

function leaveErrors({ facts }: PaymentSetup, leave: StatutoryPay): readonly CalculationError[] {
  const pending = leave.problems.map(({ type, code }) => refused(type, code)[0]);
  const bereavement =
    leave.types.spbp.pence > 0
      ? northernIrelandProblem(facts.statutoryParentalBereavementPay)
      : null;
  if (!bereavement) return pending;
  const reason = bereavement.code;
  return [...pending, ...refused("spbp", "SPBP_NI_DETAILS_REQUIRED", { reason })];
}

const NO_LEAVE: readonly OverpaidLeave[] = [];

/** The review names it beside the basic pay, from which it is taken. Older desktops name nothing, so it waits for the next one. */
function overpaidLeaveOf(
  { facts, entry, payDay, isExtra, pal }: PaymentSetup,
  basicPence: number,
): readonly OverpaidLeave[] {
  const isNamed = entry.namesOverpaidLeave === true && !isExtra && !pal && basicPence > 0;
  return isNamed ? overpaidLeave(facts, payDay) : NO_LEAVE;
}

export function absencePay(
  setup: PaymentSetup,
  inputs: PayInputs,
  periods: CoveredPeriods,
): AbsencePay {
  const { facts, payDay, freq, isExtra } = setup;
  const leave = leavePayOf(facts, payDay, freq, isExtra);
  const sickness = sicknessOf(setup, inputs, periods, leave);
  const { sickPay: sick, sickDays } = withReview(sickness, setup);
  const sickAdjust = sick?.grossAdjustPence ?? 0;
  const { basicPence } = inputs;
  if (leave === null) {
    return {
      leave,
      sick,
      sickDays,
      basicPence,
      addedPence: sickAdjust,
      overpaidLeave: NO_LEAVE,
      errors: NO_ERRORS,
    };
  }
  const basic: BasicPay = leave.replacesSalary
    ? besideLeave(setup, inputs, leave, (sick?.sspPence ?? 0) - sickAdjust)
    : { basicPence, errors: NO_ERRORS };
  return {
    leave,
    sick,
    sickDays,
    basicPence: basic.basicPence,
    addedPence: leave.totalPence + sickAdjust,
    overpaidLeave: overpaidLeaveOf(setup, basic.basicPence),
    errors: [...leaveErrors(setup, leave), ...basic.errors],
  };
}
