/** The user's own mapping of an uploaded file, kept under a name when one is given. */
import type { MapResult } from "@quorvex/contracts/api/timesheetImports";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../../records/workforce/timesheetImports.ts";
import { findImport, type ImportContext, OPEN } from "../importContext.ts";
import { TimesheetError } from "../refusals.ts";
import { type MappingRequest, runMapping } from "./runMapping.ts";
import { mappingName, saveMapping } from "./savedMappings.ts";

export interface MappedImport extends MapResult {
  import: TimesheetImportRecord;
}

async function saveUnder(
  ctx: ImportContext,
  imp: TimesheetImportRecord,
  name: string,
): Promise<void> {
  const { mapping, headerSignature, period, updatedAt: peopleAt } = imp;
  if (!mapping) return;
  const arrears = period?.arrears === 1 ? 1 : 0;
  const mappingId = await saveMapping(ctx, name, {
    ...mapping,
    headerSignature,
    arrears,
    peopleAt,
  });
  await TimesheetImports.updateOne({ _id: imp._id }, { mappingId });
  imp.mappingId = mappingId;
}

/** A mapping that doesn't work is never saved. */
export async function map(
  ctx: ImportContext,
  importId: unknown,
  { saveAs, ...request }: MappingRequest & { saveAs?: unknown },
): Promise<MappedImport> {
  const found = await findImport(ctx, importId);
  if (!OPEN.includes(found.status)) throw new TimesheetError("TIMESHEET_IMPORT_STATE");
  const isSaved = saveAs !== undefined && saveAs !== null;
  const name = isSaved ? mappingName(saveAs) : null;
  const { preview, codes, people } = await runMapping(ctx, found, request);
  const imp = await findImport(ctx, importId);
  if (name !== null) await saveUnder(ctx, imp, name);
  return {
    import: imp,
    summary: preview,
    mappingId: imp.mappingId ?? null,
    codes,
    ...(people && { people }),
  };
}
