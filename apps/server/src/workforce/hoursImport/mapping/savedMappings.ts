/** A company's named mappings, looked up by a file's headers and kept until the user deletes them. */
import type { ColumnMapping } from "@quorvex/contracts/hoursImport";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { stillKnown } from "@quorvex/rules/hoursImport/people/namedPeople";
import type { Types } from "mongoose";
import { isDuplicateKey, retryDuplicate } from "../../../platform/database/connection.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { readRows } from "../../../platform/requests/readRows.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";
import {
  LONGEST_MAPPING_NAME,
  type TimesheetMapping,
  type TimesheetMappingRecord,
  TimesheetMappings,
} from "../../../records/workforce/timesheetMappings.ts";
import { headerSignature } from "../headerSignature.ts";
import { cleanName, type ImportContext } from "../importContext.ts";
import type { AskReader } from "../reading/reader.ts";
import { TimesheetError } from "../refusals.ts";
import type { StoredImportEmployee } from "./companyFacts.ts";

type StoredMapping = TimesheetMapping & { _id: Types.ObjectId; peopleAt?: Date };

/** Each can have 350 KB, and a company's files have a few forms. */
const MOST_KEPT = 100;
/** Headers that differ only in case share a signature, so several mappings may have to be tried. */
const MOST_TRIED = 20;

function mappingOf(stored: StoredMapping, headerRow: number, hasPeople: boolean): ColumnMapping {
  const { template = null, layout, format, columns, payCodes, defaultKind } = stored;
  const { slotRateFallback, people } = stored;
  return {
    template,
    layout,
    format: { ...format, headerRow },
    columns,
    payCodes,
    defaultKind,
    ...(slotRateFallback && { slotRateFallback }),
    ...(people && hasPeople && { people }),
  };
}

export interface SavedMapping extends Pick<StoredMapping, "_id" | "name" | "arrears"> {
  mapping: ColumnMapping;
  /** The file's headings, as the mapping names them. */
  headers: string[];
}

interface FileLayout {
  /** The headings in several spellings, of which the first with a mapping counts. */
  spellings: readonly string[][];
  headerRow: number;
  /** Otherwise no mapping fits a file that has only names: an earlier desktop can't ask about new ones. */
  hasPeople: boolean;
}

/** The one that was used last and still fits the headers. */
export async function findSavedMapping(
  companyId: Types.ObjectId,
  employees: readonly StoredImportEmployee[],
  { spellings, headerRow, hasPeople }: FileLayout,
  ask: AskReader,
): Promise<SavedMapping | null> {
  const signatures = spellings.map(headerSignature);
  const stored = await TimesheetMappings.find({ companyId, headerSignature: { $in: signatures } })
    .sort({ lastUsedAt: -1, updatedAt: -1 })
    .limit(MOST_TRIED)
    .lean<StoredMapping[]>();
  const saved = spellings.flatMap((headers, index) =>
    stored
      .filter((one) => one.headerSignature === signatures[index])
      .map((one) => ({ ...one, headers, mapping: mappingOf(one, headerRow, hasPeople) })),
  );
  if (saved.length === 0) return null;
  const problems = await ask(
    "checkMappings",
    saved.map(({ mapping, headers }) => ({ mapping, headers })),
  );
  const fitting = saved.find((_, index) => problems[index]?.length === 0);
  const people = fitting?.mapping.people;
  if (people)
    fitting.mapping.people = stillKnown(people, employees, fitting.peopleAt ?? new Date(0));
  return fitting ?? null;
}

export function mappingName(sent: unknown): string {
  const name = cleanName(textOf(sent), LONGEST_MAPPING_NAME);
  if (name === "") throw new TimesheetError("TIMESHEET_MAPPING_NAME");
  return name;
}

/**
 * Makes room for a new mapping: the one that was neither saved nor used for the longest time goes. Only one, because a
 * company can have more from the time before the limit.
 */
async function dropOldest(company: ImportContext["company"], added: Types.ObjectId): Promise<void> {
  const own = { companyId: company._id };
  if ((await TimesheetMappings.countDocuments(own)) <= MOST_KEPT) return;
  // Using a mapping changes `updatedAt`, too.
  const oldest = await TimesheetMappings.findOne({ ...own, _id: { $ne: added } })
    .select("_id")
    .sort({ updatedAt: 1 })
    .lean();
  // Somebody who saves at the same moment may have removed the same one.
  if (oldest && !(await remove(company, oldest._id))) await dropOldest(company, added);
}

/** Replaces the company's mapping of the same name. */
export async function saveMapping(
  { company, userId }: ImportContext,
  name: string,
  fields: ColumnMapping & Pick<TimesheetMapping, "headerSignature" | "arrears" | "peopleAt">,
): Promise<Types.ObjectId> {
  const { slotRateFallback, people, ...rest } = fields;
  const unset = {
    ...(!slotRateFallback && { slotRateFallback: 1 as const }),
    ...(!people && { people: 1 as const }),
  };
  const { value, lastErrorObject } = await retryDuplicate(() =>
    TimesheetMappings.findOneAndUpdate(
      { companyId: company._id, name },
      {
        $set: {
          ...rest,
          ...(slotRateFallback && { slotRateFallback }),
          ...(people && { people }),
          updatedBy: userId,
        },
        ...(Object.keys(unset).length > 0 && { $unset: unset }),
        $setOnInsert: { createdBy: userId },
      },
      {
        upsert: true,
        returnDocument: "after",
        runValidators: true,
        setDefaultsOnInsert: true,
        includeResultMetadata: true,
        projection: { _id: 1 },
      },
    ),
  );
  const { _id } = value as { _id: Types.ObjectId };
  if (!lastErrorObject?.["updatedExisting"]) await dropOldest(company, _id);
  return _id;
}

/** The one used last comes first. */
export function listMappings({ company }: ImportContext) {
  const own = TimesheetMappings.find({ companyId: company._id })
    .sort({ lastUsedAt: -1, name: 1 })
    .allowDiskUse(true);
  return readRows(own, { show: (rows: StoredMapping[]) => rows });
}

export async function renameMapping(
  { company, userId }: ImportContext,
  id: unknown,
  sent: unknown,
): Promise<{ before: string; mapping: TimesheetMappingRecord }> {
  const own = { _id: id, companyId: company._id };
  const known = isRecordId(id) ? await TimesheetMappings.findOne(own).select("name") : null;
  if (!known) throw new TimesheetError("TIMESHEET_MAPPING_NOT_FOUND");
  const changes = { $set: { name: mappingName(sent), updatedBy: userId } };
  const mapping = await TimesheetMappings.findOneAndUpdate(own, changes, {
    returnDocument: "after",
  }).catch((error: unknown) => {
    throw isDuplicateKey(error) ? new TimesheetError("TIMESHEET_MAPPING_NAME_TAKEN") : error;
  });
  if (!mapping) throw new TimesheetError("TIMESHEET_MAPPING_NOT_FOUND");
  return { before: known.name, mapping };
}

/** Imports that were read with it keep their own copy of the mapping. */
async function remove(
  company: ImportContext["company"],
  id: unknown,
): Promise<TimesheetMappingRecord | null> {
  const own = { _id: id, companyId: company._id };
  const deleted = await TimesheetMappings.findOneAndDelete(own);
  if (deleted) {
    await TimesheetImports.updateMany(
      { companyId: company._id, mappingId: deleted._id },
      { mappingId: null },
    );
  }
  return deleted;
}

export async function deleteMapping(
  { company }: ImportContext,
  id: unknown,
): Promise<TimesheetMappingRecord> {
  const deleted = isRecordId(id) ? await remove(company, id) : null;
  if (!deleted) throw new TimesheetError("TIMESHEET_MAPPING_NOT_FOUND");
  return deleted;
}
