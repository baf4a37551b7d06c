/** Step 1: who can be ticked, and who is. */
import type { ImportApplied, ImportedPayRow } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { sumPounds } from "@quorvex/rules/money/pounds";
import {
  extraPaymentInfo,
  type ExtraPaymentInfo,
  openRunFlags,
  palOnly,
  type RunFlags,
} from "@quorvex/rules/pay/guards/runEligibility";
import type { Facts } from "../payment/runRow.ts";
import { shownNameOf } from "../payment/shownNames.ts";

/** The server's default limit for one pay run. */
export const MAX_MULTI_EMPLOYEES = 1000;

/** By employee id. "extra" is an extra payment in a period that was already paid. */
export type Ticks = ReadonlyMap<string, "normal" | "extra">;

export interface Candidate {
  id: string;
  name: string;
  facts: Facts;
  flags: RunFlags;
  /** Null unless HMRC has accepted a payment for this period. */
  extraOffer: ExtraPaymentInfo | null;
}

export function candidateOf(facts: Facts, paymentDate: Day): Candidate {
  const flags = openRunFlags(facts, paymentDate);
  const isPaid =
    flags.openPayrollBatch?.submissionStatus === "accepted" && !palOnly(facts) && !flags.aggBlock;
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
  for (const { id, facts } of listed) if (!palOnly(facts)) next.delete(id);
  if (isSelectionFull(all, listed, ticks)) return { ticks: next, isOverLimit: false };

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
}

/** True if the record has another rate since the hours were imported, which their pay doesn't have. */
export function hasOldRate({ recordRate, hourlyPrice }: TakenPay, { hourlyPrice: now }: Facts) {
  return recordRate !== undefined && now !== recordRate && now !== hourlyPrice;
}

/** Splits an import's rows into those that may join the run and the others. */
export function admitImport(candidates: readonly Candidate[], rows: readonly ImportedPayRow[]) {
  const byId = new Map(candidates.map((candidate) => [candidate.id, candidate]));
  const kept = new Map<string, TakenPay>();
  const notSelectable: ImportApplied["skipped"] = [];
  for (const row of rows) {
    const { employeeId } = row;
    const candidate = byId.get(employeeId);
    if (candidate && isBulkSelectable(candidate))
      kept.set(employeeId, { ...row, recordRate: candidate.facts.hourlyPrice });
    else
      notSelectable.push({
        employeeId,
        name: candidate?.name ?? "",
        code: "NOT_SELECTABLE",
        params: {},
      });
  }
  return { kept, notSelectable };
}

/** Hours that were given to the run, from a file or from the phone. */
export interface RunImport {
  importId: string;
  /** Also names the hours from the phone. */
  fileName: string;
  isFromPhone: boolean;
  rows: ReadonlyMap<string, TakenPay>;
  skipped: ImportApplied["skipped"];
}

/** Everybody has the hours of their latest import. A new file with hours also replaces the file before it. */
export function withImport(earlier: readonly RunImport[], latest: RunImport): RunImport[] {
  const replacesFile = !latest.isFromPhone && latest.rows.size > 0;
  const kept = earlier
    .filter(({ importId }) => importId !== latest.importId)
    .filter(({ isFromPhone }) => isFromPhone || !replacesFile)
    .map((one) => ({
      ...one,
      rows: new Map([...one.rows].filter(([id]) => !latest.rows.has(id))),
    }));
  return [...kept.filter(({ rows }) => rows.size > 0), latest];
}

function hoursFrom(imports: readonly RunImport[], id: string): number | undefined {
  const found = imports.find(({ rows, isFromPhone }) => !isFromPhone && rows.has(id));
  return found?.rows.get(id)?.hourLines.reduce((sum, { hours }) => sum + (hours ?? 0), 0);
}

/** Whose hours from an earlier file are gone, because the latest file has none or fewer for them. */
export function replacedPeople(
  earlier: readonly RunImport[],
  latest: readonly RunImport[],
  candidates: readonly Candidate[],
): ImportApplied["skipped"] {
  const has = (imports: readonly RunImport[], id: string) =>
    imports.some(({ rows }) => rows.has(id));
  const isNamed = (id: string) =>
    latest.some(({ skipped }) => skipped.some(({ employeeId }) => employeeId === id));
  return candidates.flatMap(({ id, name }) => {
    const replaced = { employeeId: id, name, code: "HOURS_REPLACED", params: {} };
    if (has(earlier, id) && !has(latest, id)) return isNamed(id) ? [] : replaced;
    const [before = 0, hours = before] = [hoursFrom(earlier, id), hoursFrom(latest, id)];
    return hours < before ? { ...replaced, params: { before, hours } } : [];
  });
}

/** What a file pays beside the normal hours, for people whose hours another import would replace. */
export function replacedExtras(
  imports: readonly RunImport[],
  {
    importId,
    people,
  }: { importId: string; people: readonly { employeeId: string; name: string }[] },
): { name: string; pounds: number }[] {
  const files = imports.filter((one) => !one.isFromPhone && one.importId !== importId);
  return people.flatMap(({ employeeId, name }) =>
    files.flatMap(({ rows }) => {
      const pounds = sumPounds(Object.values(rows.get(employeeId)?.additions ?? {}));
      return pounds > 0 ? [{ name, pounds }] : [];
    }),
  );
}

export function needsDirectorSettings({ jobTitle, director }: Facts): boolean {
  return jobTitle === "Director" && !director?.code;
}
