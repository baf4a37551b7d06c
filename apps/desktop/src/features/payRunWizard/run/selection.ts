/** Step 1: who can be ticked, and who is. */
import type { FileNotes, ImportApplied, ImportedPayRow } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { IRREGULAR, normaliseFreq, overlaps } from "@quorvex/rules/calendar/payPeriods";
import {
  extraPaymentInfo,
  type ExtraPaymentInfo,
  openRunFlags,
  palOnly,
} from "@quorvex/rules/pay/guards/runEligibility";
import type { PaydayFlags } from "../payment/blockingNote.ts";
import { keptPayday } from "../payment/keptPayday.ts";
import { uncountedPayment } from "../payment/rejectedPayments.ts";
import type { Facts, RunRow } from "../payment/runRow.ts";
import { shownNameOf } from "../payment/shownNames.ts";

/** The server's default limit for one pay run. */
export const MAX_MULTI_EMPLOYEES = 1000;

/** By employee id. "extra" is an extra payment in a period that was already paid. */
export type Ticks = ReadonlyMap<string, "normal" | "extra">;

export interface Candidate {
  id: string;
  name: string;
  facts: Facts;
  flags: PaydayFlags;
  /** Null unless HMRC has accepted a payment for this period, or irregular pay can't start yet. */
  extraOffer: ExtraPaymentInfo | null;
}

/**
 * `isKept`: the run is made again, and has a payment of this person. That one can always be ticked, so that what was entered
 * stays; the review refuses it while it can't be paid.
 */
export function candidateOf(facts: Facts, paymentDate: Day, isKept = false): Candidate {
  const uncounted = isKept ? null : uncountedPayment(facts, paymentDate);
  const kept = isKept ? null : keptPayday(facts, paymentDate);
  const flags: PaydayFlags = {
    ...openRunFlags(facts, paymentDate),
    ...(uncounted && { hasOpenPayrollThisPeriod: true, uncounted }),
    ...(kept && { hasOpenPayrollThisPeriod: true, keptPayday: kept }),
    ...(isKept && { isMadeAgain: true }),
  };
  const freq = normaliseFreq(facts.payrollType);
  // Irregular pay has no period that could be paid already.
  const waits = freq !== null && IRREGULAR.includes(freq) && Boolean(flags.firstPeriodFrom);
  const isPaid =
    (waits || flags.openPayrollBatch?.submissionStatus === "accepted") &&
    !palOnly(facts) &&
    !flags.aggBlock &&
    !uncounted &&
    !kept;
  return {
    id: facts._id,
    name: shownNameOf(facts),
    facts,
    flags,
    extraOffer: isPaid ? extraPaymentInfo(facts, paymentDate) : null,
  };
}

/** A payment after leaving has to wait until HMRC has accepted the final payment. */
export function rowSelectable({ facts, flags }: Candidate): boolean {
  return (
    !flags.hasOpenPayrollThisPeriod && (!palOnly(facts) || facts.palInfo?.finalAccepted === true)
  );
}

/** "Select all" and imports never tick a leaver. */
export function isBulkSelectable(candidate: Candidate): boolean {
  return rowSelectable(candidate) && !palOnly(candidate.facts);
}

/** Whoever is ticked already, such as a leaver, takes the hours of an import too. An extra payment has none. */
export function canTakeHours(candidate: Candidate, ticks: Ticks): boolean {
  const isOrdinary = ticks.get(candidate.id) === "normal" && isTicked(candidate, ticks);
  return isOrdinary || isBulkSelectable(candidate);
}

/** A tick outlives a change of the payday, but counts only while the payday allows it. */
export function isTicked(candidate: Candidate, ticks: Ticks): boolean {
  const tick = ticks.get(candidate.id);
  return tick === "extra"
    ? candidate.extraOffer?.ok === true
    : tick === "normal" && rowSelectable(candidate);
}

/** True if no more of the listed employees can be ticked, because all are or the run has reached its limit. */
export function isSelectionFull(
  all: readonly Candidate[],
  listed: readonly Candidate[],
  ticks: Ticks,
): boolean {
  const isChosen = (candidate: Candidate) => isTicked(candidate, ticks);
  const selectable = listed.filter(isBulkSelectable);
  return (
    selectable.some(isChosen) &&
    (selectable.every(isChosen) || all.filter(isChosen).length >= MAX_MULTI_EMPLOYEES)
  );
}

/** Ticks the listed employees as far as the run limit allows, or unticks them if no more can be ticked. */
export function toggleSelectAll(
  all: readonly Candidate[],
  listed: readonly Candidate[],
  ticks: Ticks,
) {
  const next = new Map(ticks);
  const isFull = isSelectionFull(all, listed, ticks);
  for (const candidate of listed) {
    const isExtra = ticks.get(candidate.id) === "extra" && isTicked(candidate, ticks);
    if (!palOnly(candidate.facts) && (isFull || !isExtra)) next.delete(candidate.id);
  }
  if (isFull) return { ticks: next, isOverLimit: false };

  const room = Math.max(
    0,
    MAX_MULTI_EMPLOYEES - all.filter((candidate) => isTicked(candidate, next)).length,
  );
  const selectable = listed.filter(isBulkSelectable);
  for (const { id } of selectable.slice(0, room)) next.set(id, "normal");
  return { ticks: next, isOverLimit: selectable.length > room };
}

/** Imported pay with the record's hourly rate of that time. */
export interface TakenPay extends ImportedPayRow {
  recordRate?: number | undefined;
  /** The days on which the hours were worked. */
  hoursPeriod?: DayRange | undefined;
  /** In a run that is made again: what buttons have added to these hours. */
  advice?: RunRow["advice"];
}

/** True if the record has another rate since the hours were imported, which their pay doesn't have. */
export function hasOldRate({ recordRate, hourlyPrice }: TakenPay, { hourlyPrice: now }: Facts) {
  return recordRate !== undefined && now !== recordRate && now !== hourlyPrice;
}

/** Hours that were given to the run, from a file or from the phone. */
export interface RunImport {
  importId: string;
  /** Also names the hours from the phone. */
  fileName: string;
  isFromPhone: boolean;
  /** The same for each import of one sheet of one file. */
  fileKey?: string | undefined;
  /** Its rows say when the hours were worked, so one sheet can have several weeks. */
  hasDates?: boolean | undefined;
  /** A corrected file has the same ones. */
  headings?: string | undefined;
  /** The days on which the hours were worked. */
  period?: DayRange | undefined;
  /** By employee id. Somebody who can't be ticked with the others, such as a leaver, has them once ticked. */
  rows: ReadonlyMap<string, TakenPay>;
  skipped: ImportApplied["skipped"];
  /** Ids of people in the run whose salary is all that the file has for them. */
  salaries?: readonly string[] | undefined;
  newSalaries?: ImportApplied["newSalaries"];
  /** People of the file without an employee's record. */
  withoutRecord?: readonly string[] | undefined;
  /** What the file says of people, and that needs no answer. */
  notes?: readonly FileNotes[] | undefined;
  /** True if its pay comes on top of what earlier imports have for the same people. */
  isAdded?: boolean | undefined;
}

export type ImportSource = Omit<RunImport, "rows">;

/** An import's rows for the company's employees, and who of them is ticked for it. */
export function admitImport(
  { candidates, ticks }: { candidates: readonly Candidate[]; ticks: Ticks },
  imported: readonly ImportedPayRow[],
  hoursPeriod?: DayRange,
) {
  const byId = new Map(candidates.map((candidate) => [candidate.id, candidate]));
  const rows = new Map<string, TakenPay>();
  const tickable: string[] = [];
  const notSelectable: ImportApplied["skipped"] = [];
  for (const row of imported) {
    const { employeeId } = row;
    const candidate = byId.get(employeeId);
    if (candidate) {
      const recordRate = candidate.facts.hourlyPrice;
      rows.set(employeeId, { ...row, recordRate, hoursPeriod });
    }
    if (candidate && canTakeHours(candidate, ticks)) tickable.push(employeeId);
    else
      notSelectable.push({
        employeeId,
        name: candidate?.name ?? "",
        code: "NOT_SELECTABLE",
        params: {},
      });
  }
  return { rows, tickable, notSelectable };
}

/** An import of the same sheet takes the place of the one before, unless it has no day of that one. */
export function withImport(earlier: readonly RunImport[], latest: RunImport): RunImport[] {
  const isOtherWeek = ({ period }: RunImport) =>
    latest.hasDates === true && !overlaps(period, latest.period);
  const isSame = (one: RunImport) =>
    one.importId === latest.importId ||
    (one.fileKey !== undefined && one.fileKey === latest.fileKey && !isOtherWeek(one));
  return [...earlier.filter((one) => !isSame(one)), latest];
}

export function needsDirectorSettings({ jobTitle, director }: Facts): boolean {
  return jobTitle === "Director" && !director?.code;
}
