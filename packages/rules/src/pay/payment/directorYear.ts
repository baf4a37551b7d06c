/**
 * What a director's payment continues from. The payments themselves tell it, because the appointment may have been entered or
 * corrected after them.
 */
import type {
  LetterNic,
  NiPriorPayroll,
  NiSegment,
  StoredDirectorYtd,
  StoredNiLetterBlock,
} from "@quorvex/contracts/niFigures";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { toYmd } from "../../calendar/days.ts";
import { pickPriorPayroll } from "../../calendar/priorPayroll.ts";
import { taxYearFromStart } from "../../calendar/taxCalendar.ts";
import { openingAsPrior, type OpeningPrior } from "../../employment/openingPrior.ts";
import { subtractPounds, sumPounds } from "../../money/pounds.ts";
import { nicForPeriods } from "../../ni/class1Nic.ts";
import { type DirectorYtdUnknown, letterNicOf, sumByLetter } from "../../ni/directorPayroll.ts";
import { type DirectorPeriod, isWorkedOnYear } from "../../ni/directorPeriod.ts";
import { blocksOf } from "../../ni/letterBlocks.ts";
import { mergeLetters } from "../../ni/nicSegments.ts";
import { letterPaidUnder } from "./extraPayment.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { paidIn } from "./taxBasisOf.ts";

/** Payrolls of earlier releases don't have `inPeriod`. */
type KnownPayroll = RecentPayroll &
  Required<Pick<RecentPayroll, "inPeriod" | "NIlettersAndValues">>;

const hasFigures = (payroll: RecentPayroll): payroll is KnownPayroll =>
  payroll.inPeriod !== undefined && payroll.NIlettersAndValues !== undefined;

/** A year to date continues from the last payment liable to NICs. Later ones don't change it. */
function priorWithNic({ facts, payDay, prior }: PaymentSetup): NiPriorPayroll | null {
  if (!prior || "opening" in prior || prior.payment.niLiable !== false) return prior;
  const withNic = facts.recentPayrolls.filter(({ payment }) => payment.niLiable !== false);
  const last = pickPriorPayroll(withNic, payDay) ?? openingAsPrior(facts, payDay);
  return last && { ...prior, paymentDate: last.paymentDate, payment: last.payment };
}

/** The NICs of a payment to an ordinary employee; null if it depends on more than this payment. */
function ordinaryNicOf(payroll: KnownPayroll, { config: { nic } }: PaymentSetup): LetterNic | null {
  const { period, periodsCovered: periods, supplementary, niAggregation, inPeriod } = payroll;
  if (!period || isWorkedOnYear(period.freq) || supplementary || niAggregation) return null;
  const letter = letterPaidUnder(payroll);
  const gross = Math.max(0, inPeriod.nicEarnings);
  const { employee, employer, atLEL, lelToPT, ptToUEL } = nicForPeriods({
    gross,
    freq: period.freq,
    category: letter,
    nic,
    periods,
  });
  return { letter, employee, employer, atLEL, lelToPT, ptToUEL };
}

/**
 * The NICs of the pay before the appointment, which stay on their own periods (CA44 §33). If some of it was worked out as a
 * director's, the next payment puts that right.
 */
function baselineOf(
  earlier: readonly KnownPayroll[],
  opening: NiPriorPayroll | null,
  setup: PaymentSetup,
): LetterNic[] {
  const stored = blocksOf(earlier.at(-1) ?? opening).map(letterNicOf);
  const first = earlier.findIndex(({ payment }) => payment.directorYtd?.method);
  if (first === -1) return stored;
  const asEmployee = earlier.slice(first).map((payroll) => ordinaryNicOf(payroll, setup));
  if (asEmployee.includes(null)) return stored;
  const before = blocksOf(earlier[first - 1] ?? opening).map(letterNicOf);
  return sumByLetter([...before, ...asEmployee.filter((nic) => nic !== null)]);
}

/** The first day whose pay belongs to the director's period. */
function startOf({ taxYearStart }: DirectorPeriod, appointed: Day | null): Day {
  const { start } = taxYearFromStart(taxYearStart);
  return appointed !== null && appointed > start ? appointed : start;
}

/**
 * Earlier software's figures can't be split: they belong to the period as a whole, if the whole job does. Appointments of the
 * tax year's first week count for the whole year.
 */
function isSplit({ facts }: PaymentSetup, { weeks }: DirectorPeriod, from: Day): boolean {
  const startedOn = toYmd(facts.dateStarted);
  return weeks !== 52 && !(startedOn !== null && from <= startedOn);
}

interface YearSoFar {
  /** The pay of the director's period: earlier software's, and the payments since the appointment. */
  segments: NiSegment[];
  /** The NICs of the pay before it. */
  baseline: LetterNic[];
  /** All of the tax year's NICs. */
  toDate: StoredNiLetterBlock | undefined;
}

/** What isn't in the baseline has been paid for the director's period, whatever it was worked out on. */
function directorCopyOf(
  { segments, baseline, toDate }: YearSoFar,
  taxYearStart: number,
): StoredDirectorYtd {
  const sumOf = (field: Exclude<keyof LetterNic, "letter">) =>
    sumPounds(baseline.map((one) => one[field]));
  return {
    // Marks these as a director's figures. The payment's own method comes from the record.
    method: "AN",
    taxYearStart,
    segments,
    baseline: { atLEL: sumOf("atLEL"), lelToPT: sumOf("lelToPT"), ptToUEL: sumOf("ptToUEL") },
    baselineByLetter: baseline,
    employee: subtractPounds(toDate?.empeeContribnsYTD, sumOf("employee")),
    employer: subtractPounds(toDate?.totalEmpNICYTD, sumOf("employer")),
  };
}

/** `openingAsPrior` gives the figures today's letter. Once somebody was paid here, they keep the letter of that time. */
function openingBefore(
  first: KnownPayroll | undefined,
  { facts, payDay }: PaymentSetup,
): OpeningPrior | null {
  if (!first) return openingAsPrior(facts, payDay);
  const asEntered = openingAsPrior({ ...facts, nicCategory: "" }, payDay);
  const letter = asEntered?.NIlettersAndValues.niLetter;
  // The letter may have been corrected before the first payment.
  return blocksOf(first).some(({ niLetter }) => niLetter === letter)
    ? asEntered
    : openingAsPrior({ ...facts, nicCategory: letterPaidUnder(first) }, payDay);
}

/** The payroll or the opening figures that a director's payment continues from, with the director's year so far. */
export function directorPrior(
  setup: PaymentSetup,
  period: DirectorPeriod,
): NiPriorPayroll | DirectorYtdUnknown | null {
  const { facts, payDay } = setup;
  const prior = priorWithNic(setup);
  if (!prior || facts.rulesOf === 66) return prior;
  const paid = paidIn(period.taxYearStart, facts).filter(
    ({ paymentDate, payment }) => paymentDate <= payDay && payment.niLiable !== false,
  );
  if (!paid.every(hasFigures)) return prior;

  const from = startOf(period, toYmd(facts.director?.appointedOn));
  const opening = openingBefore(paid[0], setup);
  const within = opening && opening.paymentDate >= from ? opening : null;
  if (within && isSplit(setup, period, from)) return { error: "DIRECTOR_YTD_UNKNOWN" };

  const earlier = paid.filter(({ paymentDate }) => paymentDate < from);
  const since = paid.filter(({ paymentDate }) => paymentDate >= from);
  const segments = mergeLetters([
    ...blocksOf(within).map((block) => ({
      letter: block.niLetter,
      gross: block.grossEarningsForNICsYTD,
    })),
    ...since.map((payroll) => ({
      letter: letterPaidUnder(payroll),
      gross: Math.max(0, payroll.inPeriod.nicEarnings),
    })),
  ]);
  const baseline = baselineOf(earlier, within ? null : opening, setup);
  const toDate = (paid.at(-1) ?? opening)?.NIlettersAndValues;
  const directorYtd = directorCopyOf({ segments, baseline, toDate }, period.taxYearStart);
  return { ...prior, payment: { ...prior.payment, directorYtd } };
}
