/** From the wizard's state to the figures of its payments, and to what the server is asked to store. */
import type { NewPayRun } from "@quorvex/contracts/api/payroll";
import type { HoursWait } from "@quorvex/contracts/company";
import type { FinalChoice } from "@quorvex/contracts/finalSubmission";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { daysBetween, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { IRREGULAR, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { isSamePeriod } from "@quorvex/rules/hours/hoursAccount";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { defaultFinalChoice } from "@quorvex/rules/rti/finalSubmission";
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import { groupBy } from "../../../shared/formats/lists.ts";
import { daysChoices, waitOf } from "../payment/daysPaid.ts";
import { isOnTopOnly } from "../payment/onTopOnly.ts";
import { lastPeriodBefore } from "../payment/runRow.ts";
import {
  rowCalculator,
  type RunBasis,
  type RunContext,
  type WorkedRow,
} from "../payment/workRow.ts";
import { betterPayday } from "./paydays.ts";
import { factsOf, type RunState } from "./runState.ts";
import { peopleIn, replacedPay, standingImports } from "./severalImports.ts";

/** Says whether the scheme has ceased, and whether HMRC knows. */
type Company = Pick<Parameters<typeof defaultFinalChoice>[0], "schemeCeased"> & {
  isEndReported?: boolean;
};

/** What the payments are worked out with, beside the state itself. */
export type RunSurroundings = Omit<RunBasis, "factsById" | "paymentDate" | "context">;

function frequenciesOf(ids: Iterable<string>, facts: RunBasis["factsById"]): PayFrequency[] {
  const all = [...ids].flatMap((id) => normaliseFreq(facts.get(id)?.payrollType) ?? []);
  return [...new Set(all)].toSorted();
}

function lastPaidPeriods(
  { paymentDate }: Pick<RunState, "paymentDate">,
  facts: RunBasis["factsById"],
): RunContext["lastPaidPeriods"] {
  const last: RunContext["lastPaidPeriods"] = {};
  for (const one of facts.values()) {
    // A payday isn't made by the bonuses that some had.
    const recentPayrolls = one.recentPayrolls.filter((paid) => !isOnTopOnly(paid));
    const period = lastPeriodBefore({ recentPayrolls }, paymentDate);
    if (period && period.start > (last[period.freq] ?? "")) last[period.freq] = period.start;
  }
  return last;
}

/**
 * The payments that have to wait for one by another record of the same person. An FPS takes only one of somebody's jobs
 * that go on. After a job that ends with this run, the NICs are still due on both payments together, unless one of them is
 * for casual work or there is no `niLinked`.
 */
function paidTwice(
  { rows, paymentDate }: Pick<RunState, "rows" | "paymentDate">,
  facts: RunBasis["factsById"],
): string[] {
  const jobs = rows
    .flatMap(({ id, pal, finalPayment }) => {
      const one = facts.get(id);
      const nino = normaliseNino(one?.nicNumber);
      if (!one || pal !== null || isPensionPayee(one) || !isValidNino(nino)) return [];
      const freq = normaliseFreq(one.payrollType) ?? "M1";
      const leftOn = leavingDayOf(one);
      const ends = leftOn !== null && (leftOn <= paymentDate || finalPayment === true);
      return {
        id,
        person: nino.slice(0, 8),
        startedOn: toYmd(one.dateStarted) ?? "",
        // The FPS of a one-off job never has a leaving date.
        goesOn: !ends || freq === "IO",
        isAddedUp: Boolean(one.niLinked) && !IRREGULAR.includes(freq),
      };
    })
    .toSorted((a, b) => a.startedOn.localeCompare(b.startedOn));
  const waits = groupBy(jobs, ({ person }) => person).flatMap(([, own]) =>
    own.filter((job, index) =>
      own
        .slice(0, index)
        .some((other) => (other.goesOn && job.goesOn) || (other.isAddedUp && job.isAddedUp)),
    ),
  );
  return waits.map(({ id }) => id);
}

export function contextOf(state: RunState, facts: RunBasis["factsById"]): RunContext {
  const { rows, imports, paymentDate } = state;
  const standing = standingImports(imports);
  const people = rows.flatMap(({ id }) => facts.get(id) ?? []);
  const better = betterPayday([...facts.values()], people, paymentDate);
  return {
    frequencies: frequenciesOf(
      rows.map(({ id }) => id),
      facts,
    ),
    lastPaidPeriods: lastPaidPeriods(state, facts),
    missedPayday: better?.reason === "missed" ? better.day : undefined,
    hoursFiles: standing.flatMap((one) =>
      one.isFromPhone
        ? []
        : { name: one.fileName, frequencies: frequenciesOf(peopleIn(one, "normal"), facts) },
    ),
    replacedPay: replacedPay(imports),
    leftOut: standing.flatMap(({ skipped }) => skipped),
    notes: standing.flatMap(({ notes = [] }) => notes),
    paidTwice: paidTwice({ rows, paymentDate }, facts),
    ...(state.again && { madeAgain: state.again.payDate }),
    hoursWait: state.hoursWait,
  };
}

/** The figures of every payment. The wizard itself keeps those of the rows that haven't changed. */
export function workedRowsOf(state: RunState, surroundings: RunSurroundings): WorkedRow[] {
  const factsById = factsOf(state);
  const context = contextOf(state, factsById);
  const { paymentDate, rows } = state;
  return rows.map(rowCalculator({ ...surroundings, factsById, paymentDate, context }));
}

/** Once HMRC knows that the scheme ceased, no other pay run may say so. One that is made again did, by itself. */
export function finalChoiceOf(
  { finalChoice, paymentDate, again }: Pick<RunState, "finalChoice" | "paymentDate" | "again">,
  { schemeCeased, isEndReported = false }: Company,
): FinalChoice {
  const isTakenOver = finalChoice === "ceased" && again?.finalSubmissionChoice === "ceased";
  if (finalChoice && !(isEndReported && isTakenOver)) return finalChoice;
  return isEndReported ? "none" : defaultFinalChoice({ payDate: paymentDate, schemeCeased });
}

/** True if the payments have just the hours that the phone has for their days. False if it has none. */
function haveSameHours(freq: PayFrequency, worked: readonly WorkedRow[]): boolean {
  const areSame = worked.flatMap(({ row, facts, basis, request }) => {
    const [own] = normaliseFreq(facts?.payrollType) === freq ? (request?.paidHours ?? []) : [];
    const entered = basis.entered?.get(row.id)?.find((one) => own && isSamePeriod(one, own));
    return entered ? entered.hours === own?.hours : [];
  });
  return areSame.length > 0 && !areSame.includes(false);
}

/** What the company's record doesn't say yet. Whoever pays the hours on the phone has answered without a question. */
function newHoursWait(said: HoursWait = {}, worked: readonly WorkedRow[]): HoursWait | undefined {
  const [{ basis } = {}] = worked;
  const told = { ...said };
  for (const { freq, paid } of basis ? daysChoices(basis) : [])
    if (basis && paid && waitOf(freq, basis) === undefined && haveSameHours(freq, worked))
      told[freq] = daysBetween(paid.start, basis.paymentDate);
  return Object.keys(told).length > 0 ? told : undefined;
}

/** Refused payments are left out: the review doesn't let a run with one be sent. */
export function newPayRunOf(
  state: RunState,
  worked: readonly WorkedRow[],
  company: Company,
): NewPayRun {
  const employees = worked.flatMap(({ request }) => request ?? []);
  return {
    employees,
    paymentDate: state.paymentDate,
    multi: employees.length > 1,
    finalSubmission: finalChoiceOf(state, company),
    madeAgainFrom: state.again?._id,
    hoursWait: newHoursWait(state.hoursWait, worked),
  };
}
