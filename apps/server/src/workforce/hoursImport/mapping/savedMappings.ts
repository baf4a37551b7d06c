/** A company's named mappings, looked up by a file's headers and kept until the user deletes them. */
import type { ColumnMapping } from "@quorvex/contracts/hoursImport";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { checkMapping } from "@quorvex/rules/hoursImport/columns/checkMapping";
import { stillKnown } from "@quorvex/rules/hoursImport/people/namedPeople";
import type { Types } from "mongoose";
import { isDuplicateKey, retryDuplicate } from "../../../platform/database/connection.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";
import {
  LONGEST_MAPPING_NAME,
  type TimesheetMapping,
  type TimesheetMappingRecord,
  TimesheetMappings,
} from "../../../records/workforce/timesheetMappings.ts";
import { headerSignature } from "../headerSignature.ts";
import { cleanName, type ImportContext } from "../importContext.ts";
import { TimesheetError } from "../refusals.ts";
import type { StoredImportEmployee } from "./companyFacts.ts";

type StoredMapping = TimesheetMapping & { _id: Types.ObjectId; peopleAt?: Date };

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

/**
 * The one that was used last and still fits the headers. These can have several `spellings`, of which the first with a mapping
 * counts. Without `hasPeople`, none fits a file that has only names: an earlier desktop can't ask about new ones.
 */
export async function findSavedMapping(
  companyId: Types.ObjectId,
  employees: readonly StoredImportEmployee[],
  spellings: readonly string[][],
  headerRow: number,
  hasPeople: boolean,
): Promise<SavedMapping | null> {
  const signatures = spellings.map(headerSignature);
  const saved = await TimesheetMappings.find({ companyId, headerSignature: { $in: signatures } })
    .sort({ lastUsedAt: -1, updatedAt: -1 })
    .limit(MOST_TRIED)
    .lean<StoredMapping[]>();
  const [fitting] = spellings.flatMap((headers, index) =>
    saved.flatMap((stored) => {
      const mapping = mappingOf(stored, headerRow, hasPeople);
      const isSame = stored.headerSignature === signatures[index];
      return isSame && checkMapping(mapping, headers).length === 0
        ? { ...stored, headers, mapping }
        : [];
    }),
  );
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
  const saved = await retryDuplicate(() =>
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
      { upsert: true, returnDocument: "after", runValidators: true, setDefaultsOnInsert: true },
    ),
  );
  return saved._id;
}

/** The one used last comes first. */
export function listMappings({ company }: ImportContext): Promise<TimesheetMappingRecord[]> {
  return TimesheetMappings.find({ companyId: company._id }).sort({ lastUsedAt: -1, name: 1 });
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
export async function deleteMapping(
  { company }: ImportContext,
  id: unknown,
): Promise<TimesheetMappingRecord> {
  const own = { _id: id, companyId: company._id };
  const deleted = isRecordId(id) ? await TimesheetMappings.findOneAndDelete(own) : null;
  if (!deleted) throw new TimesheetError("TIMESHEET_MAPPING_NOT_FOUND");
  await TimesheetImports.updateMany(
    { companyId: company._id, mappingId: deleted._id },
    { mappingId: null },
  );
  return deleted;
}
