/** Finds payments that can't be aggregated. They are refused with a code, never estimated. */
import { taxYearOf } from "../calendar/taxCalendar.ts";
import type { AggregationInput } from "./aggregationInput.ts";
import type { AggregationRefusalCode } from "./aggregationRefusals.ts";
import type { AggregationWindow, DirectorWindow, PeriodWindow } from "./aggregationWindow.ts";
import { canBeOrdered } from "./letterOrder.ts";
import { isPaidIn, paidEarnings, type PaidEarnings } from "./linkedPayments.ts";
import { niLetterOf } from "./niLetters.ts";

const UNSENT_RUNS = ["draft", "ready"];

/** Statuses in which a run's figures may still change. Old runs have no status and count as accepted. */
const OPEN_RUNS: ReadonlySet<string> = new Set([...UNSENT_RUNS, "submitting", "pending"]);

/** True if there is no other run to send first. */
export function areAllSent({ linked }: AggregationWindow): boolean {
  return linked.every(({ payment }) => !UNSENT_RUNS.includes(payment.submissionStatus ?? ""));
}

function directorRefusal(
  { directors }: DirectorWindow,
  { payDay, peers, openingYtd }: AggregationInput,
  letters: ReadonlySet<string>,
): AggregationRefusalCode | null {
  if (directors.some((director) => director.error)) return "AGG_LINKED_DIRECTOR_METHOD";
  if (directors.some(({ method, hasEnded }) => method === "AL" && !hasEnded)) {
    return "AGG_DIRECTOR_AL";
  }
  const { startYear } = taxYearOf(payDay);
  const isBroughtForward = peers?.records.some(
    (record) => record.openingYtdYear === startYear && !record.notPracticable,
  );
  if (openingYtd || isBroughtForward) return "AGG_OPENING_YTD";
  return letters.size > 1 ? "AGG_DIRECTOR_LETTERS" : null;
}

/** An extra payment is calculated on its period's total, so the whole period must use one NI letter. */
function changesLetterInPeriod({ range }: PeriodWindow, input: AggregationInput): boolean {
  const earlier = paidEarnings(input.own).filter(isPaidIn(range));
  const letters = [niLetterOf(input.ownEarlierLetter), ...earlier.map(({ letter }) => letter)];
  return letters.some((letter) => letter !== niLetterOf(input.category));
}

function periodRefusal(
  window: PeriodWindow,
  input: AggregationInput,
  letters: ReadonlySet<string>,
): AggregationRefusalCode | null {
  const isExtraPayment = Boolean(input.ownEarlier) && window.freq === input.freq;
  if (isExtraPayment && changesLetterInPeriod(window, input)) return "AGG_SUPPLEMENTARY_PERIOD";
  return canBeOrdered(letters) ? null : "AGG_LETTER_ORDER";
}

export function refusalOf(
  window: AggregationWindow,
  input: AggregationInput,
  ownEarlier: readonly PaidEarnings[],
): AggregationRefusalCode | null {
  const { linked } = window;
  const earlier = [...linked, ...ownEarlier];
  // First, because a refusal for another reason can end up leaving that run out.
  if (linked.some(({ payment }) => OPEN_RUNS.has(payment.submissionStatus ?? ""))) {
    return "AGG_OTHER_OPEN_RUN";
  }
  if ((input.periods ?? 1) > 1) return "AGG_PERIODS_COVERED";
  if (linked.some(({ payment }) => (payment.periodsCovered ?? 1) > 1)) {
    return "AGG_OTHER_MULTI_PERIOD";
  }
  if (earlier.some(({ figures }) => figures === null)) return "AGG_NO_BASIS";
  const letters = new Set([niLetterOf(input.category), ...earlier.map(({ letter }) => letter)]);
  return window.mode === "director"
    ? directorRefusal(window, input, letters)
    : periodRefusal(window, input, letters);
}
