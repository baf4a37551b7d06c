/** What the clerk chose for the last file that was paid, so that the next one needs no choice. */
import type { ImportFrequency, MappedPayCode, MappedPerson } from "@quorvex/contracts/hoursImport";
import { MOST_PEOPLE, personKey, stillKnown } from "@quorvex/rules/hoursImport/people/namedPeople";
import type { Types } from "mongoose";
import { pick } from "../../../platform/database/pick.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../../records/workforce/timesheetImports.ts";
import type { StoredImportEmployee } from "../mapping/companyFacts.ts";

const PAID_FILE = { source: "file", status: "applied" } as const;
const HAS_HOURS = { $in: ["hours", "start"] as const };
/** Each has the answers of those before it, but several files can be for one payday. */
const FILES_WITH_ANSWERS = 10;
/** A mapping can have twice as many, so that there is room for those of the next file. */
export const MOST_CODES_KEPT = 100;

/** True if the rates of a file with these headings were paid. */
export async function paidFileRates(
  companyId: Types.ObjectId,
  headerSignature: string,
): Promise<boolean> {
  const last = await pick(TimesheetImports, ["useFileRates"])
    .findOne({ companyId, ...PAID_FILE, headerSignature })
    .sort({ createdAt: -1 });
  return last?.useFileRates === true;
}

/** What the pay codes of the last paid file with these headings mean. */
export async function paidCodes(
  companyId: Types.ObjectId,
  headerSignature: string,
): Promise<MappedPayCode[]> {
  const last = await pick(TimesheetImports, ["mapping.payCodes"])
    .findOne({ companyId, ...PAID_FILE, headerSignature })
    .sort({ createdAt: -1 });
  const { payCodes = [] } = last?.mapping ?? {};
  return payCodes.slice(0, MOST_CODES_KEPT);
}

export type PaidFile = Pick<TimesheetImportRecord, "period" | "file">;

/** Of a list of commissions or new salaries, the month says nothing of when hours are worked. */
export function lastPaidFile(
  companyId: Types.ObjectId,
  freq: ImportFrequency,
): Promise<PaidFile | null> {
  return pick(TimesheetImports, ["period", "file"])
    .findOne({ companyId, ...PAID_FILE, "period.freq": freq, "mapping.columns.target": HAS_HOURS })
    .sort({ createdAt: -1 });
}

/** Whom the clerk has chosen for the names of the last paid files, as far as it still holds. The newest answer counts. */
export async function paidPeople(
  companyId: Types.ObjectId,
  employees: readonly StoredImportEmployee[],
): Promise<MappedPerson[]> {
  const files = await pick(TimesheetImports, ["mapping.people", "createdAt"])
    .find({ companyId, ...PAID_FILE, "mapping.people.0": { $exists: true } })
    .sort({ createdAt: -1 })
    .limit(FILES_WITH_ANSWERS);
  const answered = new Set<string>();
  const people = files.flatMap(({ mapping, createdAt }) => {
    const newest = (mapping?.people ?? []).filter(({ name }) => !answered.has(personKey(name)));
    for (const { name } of newest) answered.add(personKey(name));
    return newest.length > 0 ? stillKnown(newest, employees, new Date(createdAt)) : [];
  });
  return people.slice(0, MOST_PEOPLE);
}
