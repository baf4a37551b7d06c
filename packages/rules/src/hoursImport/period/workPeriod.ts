/** When the hours of a file were worked. */
import type { ImportPeriod } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { areSameWeeks } from "../../hours/sameWeeks.ts";
import { type SuggestedPeriod, suggestPeriod } from "./importPeriod.ts";
import { type FileTexts, namedPeriod, type PaidPeriod } from "./namedPeriod.ts";
import { rememberedPeriod } from "./rememberedPeriod.ts";

export interface DatedFile extends FileTexts {
  /** The days that its rows are for. */
  dates: readonly Day[];
  /** They are the last days of weeks. */
  areWeekEnds: boolean;
}

/** Only a proposal: the clerk can change it. `last` is the period of the last paid file. */
export function workPeriod(
  { dates, areWeekEnds, ...texts }: DatedFile,
  payment: PaidPeriod,
  last: ImportPeriod | undefined,
): SuggestedPeriod | null {
  const usual = rememberedPeriod(last, payment, dates);
  // A sheet can be named after the month of the payday, which the last file has shown.
  const named = dates.length === 0 ? namedPeriod(texts, payment, usual === null) : undefined;
  if (usual && (!named || areSameWeeks(named, usual))) return { ...usual, source: "user" };
  if (named) return { ...named, source: "file" };
  return suggestPeriod({ ...payment, fileDates: dates, areWeekEnds });
}
