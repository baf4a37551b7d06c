/** A director's NICs for a payroll: reads the year to date from the prior payroll and returns the new one. */
import type {
  DirectorNicMethod,
  DirectorYtd,
  LetterNic,
  NiBands,
  NiLetterBlock,
  NiPriorPayroll,
  StoredDirectorYtd,
  StoredNiLetterBlock,
} from "@quorvex/contracts/niFigures";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import { toYmd } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import type { Contributions } from "./class1Nic.ts";
import { type DirectorBefore, directorNicThisPayment } from "./directorNic.ts";
import {
  appointmentWeekForFps,
  type DirectorContext,
  type DirectorFacts,
  type DirectorMethodMissing,
  directorForPayment,
  settlesYear,
} from "./directorPeriod.ts";
import { blocksOf } from "./letterBlocks.ts";
import { niLetterOf } from "./niLetters.ts";
import { addPounds, subtractPounds, toPenny } from "../money/pounds.ts";

export const directorYtdRefusal: Refusal = {
  code: "DIRECTOR_YTD_UNKNOWN",
  tr: "Atanmadan bu yana ne kadar ödendiği bilinmiyor. Veri kontrolü istese de “Atanma tarihi” alanını 5 Nisan'a kadar boş bırakın: NI o zaman vergi yılının tüm ücreti üzerinden hesaplanır.",
  en: "It isn't known how much was paid since the appointment. Leave “Appointed on” empty until 5 April, even if the data check asks for it: NI is then worked out on the whole tax year's pay.",
};

const NO_BANDS: NiBands = { atLEL: 0, lelToPT: 0, ptToUEL: 0 };

function addBands(a: NiBands, b: NiBands): NiBands {
  return {
    atLEL: Math.round(a.atLEL + b.atLEL),
    lelToPT: addPounds(a.lelToPT, b.lelToPT),
    ptToUEL: addPounds(a.ptToUEL, b.ptToUEL),
  };
}

function bandsOfTotals(totals: StoredNiLetterBlock): NiBands {
  return {
    atLEL: Math.round(totals.atLELYTD ?? 0),
    lelToPT: toPenny(totals.LELtoPTYTD),
    ptToUEL: toPenny(totals.PTtoUELYTD),
  };
}

export function letterNicOf(block: NiLetterBlock): LetterNic {
  return {
    letter: block.niLetter,
    employee: block.empeeContribnsYTD,
    employer: block.totalEmpNICYTD,
    ...bandsOfTotals(block),
  };
}

/**
 * Pay before the appointment, by NI letter, for older `directorYtd` records that were stored without it.
 * Those payrolls kept a single block, under the letter of their last payment.
 */
export function legacyBaselineByLetter(
  baseline: NiBands,
  ni: StoredNiLetterBlock,
  pdy: StoredDirectorYtd,
  priorBlocks: readonly NiLetterBlock[],
  category: string | null | undefined,
): LetterNic[] {
  const employee = subtractPounds(ni.empeeContribnsYTD, pdy.employee);
  const employer = subtractPounds(ni.totalEmpNICYTD, pdy.employer);
  const hasBands = baseline.atLEL !== 0 || baseline.lelToPT !== 0 || baseline.ptToUEL !== 0;
  if (!hasBands && employee <= 0 && employer <= 0) return [];
  return [
    {
      letter: priorBlocks[0]?.niLetter ?? niLetterOf(category),
      employee: Math.max(0, employee),
      employer: Math.max(0, employer),
      ...baseline,
    },
  ];
}

/** The year-to-date figures that a director's payment continues from. */
interface StartingPoint {
  before: DirectorBefore;
  baseline: NiBands;
  baselineByLetter: LetterNic[];
}

export interface DirectorYtdUnknown {
  error: "DIRECTOR_YTD_UNKNOWN";
}

function fromDirectorCopy(
  copy: StoredDirectorYtd,
  prior: NiPriorPayroll,
  category: string | null | undefined,
): StartingPoint {
  const baseline = copy.baseline ?? NO_BANDS;
  const totals = prior.NIlettersAndValues ?? {};
  return {
    before: {
      segments: copy.segments ?? [],
      employee: copy.employee ?? 0,
      employer: copy.employer ?? 0,
    },
    baseline,
    baselineByLetter:
      copy.baselineByLetter ??
      legacyBaselineByLetter(baseline, totals, copy, blocksOf(prior), category),
  };
}

/** A director of the whole year: all the year's pay belongs to the annual period (CA44 §57). */
function fromWholeYear(prior: NiPriorPayroll): StartingPoint {
  const totals = prior.NIlettersAndValues ?? {};
  return {
    before: {
      segments: blocksOf(prior)
        .filter((block) => block.grossEarningsForNICsYTD > 0)
        .map((block) => ({ letter: block.niLetter, gross: block.grossEarningsForNICsYTD })),
      employee: totals.empeeContribnsYTD ?? 0,
      employer: totals.totalEmpNICYTD ?? 0,
    },
    baseline: NO_BANDS,
    baselineByLetter: [],
  };
}

/** The first payment since an appointment: pay before it stays on its own periods (CA44 §33). */
function fromAppointment(prior: NiPriorPayroll | null | undefined): StartingPoint {
  return {
    before: { segments: [] },
    baseline: prior?.NIlettersAndValues ? bandsOfTotals(prior.NIlettersAndValues) : NO_BANDS,
    baselineByLetter: blocksOf(prior).map(letterNicOf),
  };
}

/**
 * The prior payroll's `directorYtd` for this tax year. An empty method means it wasn't a director's payroll.
 */
function directorCopyOf(
  prior: NiPriorPayroll | null | undefined,
  taxYearStart: number,
): StoredDirectorYtd | null {
  const copy = prior?.payment?.directorYtd;
  return copy && copy.method !== "" && copy.taxYearStart === taxYearStart ? copy : null;
}

function startingPoint(
  { weeks, taxYearStart }: DirectorContext,
  appointed: Day | null,
  prior: NiPriorPayroll | null | undefined,
  category: string | null | undefined,
): StartingPoint | DirectorYtdUnknown {
  const copy = directorCopyOf(prior, taxYearStart);
  if (prior && copy) return fromDirectorCopy(copy, prior, category);
  const paidOn = toYmd(prior?.paymentDate ?? prior?.payment?.paymentDate);
  const isBeforeAppointment = paidOn !== null && appointed !== null && paidOn < appointed;
  if (prior && weeks === 52 && !isBeforeAppointment) return fromWholeYear(prior);
  const isInThisYear = paidOn !== null && taxYearOf(paidOn).startYear === taxYearStart;
  // The prior payroll is dated since the appointment but has no director figures: refuse rather than guess.
  if (isInThisYear && !isBeforeAppointment) return { error: "DIRECTOR_YTD_UNKNOWN" };
  return fromAppointment(prior);
}

/** Each letter's sums, in order of first appearance. */
export function sumByLetter(parts: readonly LetterNic[]): LetterNic[] {
  const totals = new Map<string, LetterNic>();
  for (const part of parts) {
    const letter = niLetterOf(part.letter);
    const sum = totals.get(letter) ?? { letter, employee: 0, employer: 0, ...NO_BANDS };
    totals.set(letter, {
      letter,
      employee: addPounds(sum.employee, part.employee),
      employer: addPounds(sum.employer, part.employer),
      ...addBands(sum, part),
    });
  }
  return [...totals.values()];
}

/** Each letter's year to date. The payment's own letter always has an entry. */
function byLetterToDate(parts: readonly LetterNic[], letter: string): LetterNic[] {
  return sumByLetter([...parts, { letter, employee: 0, employer: 0, ...NO_BANDS }]);
}

export interface DirectorPayrollInput {
  employee: DirectorFacts;
  payDay: unknown;
  freq: PayFrequency;
  /** This payment's NI earnings. */
  gross: number;
  periods?: number;
  category?: string | null;
  nic: NicConfig;
  /** The previous payroll of this tax year, or the opening year-to-date figures in the same shape. */
  prior?: NiPriorPayroll | null;
  /** False if the year's pay isn't all known. The last payment on the alternative method then settles nothing. */
  isYearKnown?: boolean;
}

export interface DirectorPayrollNic extends Contributions {
  error?: undefined;
  method: DirectorNicMethod;
  /**
   * True if the payment was calculated on the year to date. Only then are `bandsYTD` and `byLetterYTD` set.
   */
  annual: boolean;
  bandsYTD?: NiBands;
  byLetterYTD?: LetterNic[];
  directorYtd: DirectorYtd;
}

/** The NICs of a director's payment; null when the payment is an ordinary employee's. */
export function directorNicForPayroll(
  input: DirectorPayrollInput,
): DirectorPayrollNic | DirectorMethodMissing | DirectorYtdUnknown | null {
  const { employee, payDay, freq, gross, periods, category, nic, prior, isYearKnown } = input;
  const context = directorForPayment(employee, payDay);
  if (context === null || "error" in context) return context;
  const appointed = toYmd(employee.director?.appointedOn);
  const start = startingPoint(context, appointed, prior, category);
  if ("error" in start) return start;

  const { method, weeks, taxYearStart } = context;
  const { before, baseline, baselineByLetter } = start;
  const final = settlesYear({ employee, payDay, freq, isYearKnown });
  const payment = { method, final, gross, freq, periods, category, nic, weeks, before };
  const { employee: ee, employer: er, segments, ...worked } = directorNicThisPayment(payment);
  const directorYtd: DirectorYtd = {
    taxYearStart,
    weeks,
    segments,
    baseline,
    baselineByLetter,
    method,
    apptWeek: appointmentWeekForFps(appointed, taxYearStart),
    employee: addPounds(before.employee, ee),
    employer: addPounds(before.employer, er),
  };
  const result = { employee: ee, employer: er, method, annual: worked.annual, directorYtd };
  if (!worked.annual) return result;
  return {
    ...result,
    bandsYTD: addBands(baseline, worked.bandsYTD),
    byLetterYTD: byLetterToDate([...baselineByLetter, ...worked.byLetter], niLetterOf(category)),
  };
}
