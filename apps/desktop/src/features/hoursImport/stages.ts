/** The calls that lead from one stage of the import to the next. */
import type { MapInput } from "@quorvex/contracts/api/timesheetImports";
import type { ImportPreview } from "@quorvex/contracts/hoursImport";
import { withNamedCodes } from "@quorvex/rules/hoursImport/namedCodes";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { timesheetImportsAPI, type TimesheetUpload } from "../../shared/api/services/hours.ts";
import { lacksCodes, lacksMultiplier, withInclusions } from "./mappingEdits.ts";
import type { PreviewedImport, Stage, UploadedFile } from "./stageTypes.ts";
import { withNamedColumns } from "./suggestedColumns.ts";

/** True if the user has chosen columns, and closing the import would lose them. */
export function hasUnsavedMapping({ input, suggestion }: UploadedFile): boolean {
  return hasChanges(input.mapping, suggestion.mapping);
}

/** How the pay run names the hours, and knows the same ones again. Two sheets of a workbook can be two weeks. */
export function sheetOf({ name, uploaded }: Pick<PreviewedImport, "name" | "uploaded">) {
  const { sha256, sheet = "", sheets = [] } = uploaded?.import.file ?? {};
  return {
    fileName: sheets.length > 1 ? `${name} (${sheet})` : name,
    fileKey: sha256 && JSON.stringify([sha256, sheet]),
  };
}

function previewOf(uploaded: UploadedFile, summary: ImportPreview): Stage {
  const { _id: importId, file, period = {} } = uploaded.import;
  return {
    name: "preview",
    previewed: { importId, name: file?.name ?? "", period, summary, uploaded },
  };
}

/**
 * A file whose headers match a saved mapping goes straight to the preview. Columns that were chosen `before`
 * stay chosen if the file is like that one.
 */
export async function uploadFile(
  companyId: string,
  upload: TimesheetUpload,
  before?: UploadedFile,
): Promise<Stage> {
  const { data } = await timesheetImportsAPI.upload(companyId, upload);
  const { start = "", end = "", freq = upload.freq } = data.import.period ?? {};
  const { beta, mappingId, mapping: suggested } = data.suggestion;
  // What the clerk has chosen stays, and the export of another program has its own headings.
  const isOpen = mappingId === null && !beta;
  const mapping = isOpen ? withNamedColumns(suggested, data.import.headers) : suggested;
  const isAsBefore =
    before &&
    !hasChanges(data.import.headers, before.import.headers) &&
    !hasChanges(mapping, before.suggestion.mapping);
  const proposed = { mapping, start, end, freq };
  const isSameTime =
    before?.input.freq === upload.freq && before.import.period?.arrears === upload.arrears;
  const kept = isSameTime
    ? before.input
    : { ...proposed, mapping: before?.input.mapping ?? mapping };
  const uploaded = {
    ...data,
    suggestion: { ...data.suggestion, mapping },
    file: upload.file,
    input: isAsBefore ? kept : proposed,
  };
  const hasChoices = isAsBefore && hasUnsavedMapping(before);
  // The mapping can have been saved when nobody had overtime.
  const isAsked = mapping.columns.some((column) =>
    lacksMultiplier(mapping, column, data.emptyColumns),
  );
  return data.preview && !hasChoices && !isAsked
    ? previewOf(uploaded, data.preview)
    : { name: "mapping", uploaded };
}

export async function runMapping(
  companyId: string,
  uploaded: UploadedFile,
  { saveAs, ...input }: MapInput,
): Promise<Stage> {
  const { data } = await timesheetImportsAPI.map(companyId, uploaded.import._id, {
    ...input,
    mapping: withInclusions(input.mapping),
    saveAs,
  });
  const suggestion = { ...uploaded.suggestion, ...(saveAs && { mapping: input.mapping }) };
  const read = { ...uploaded, import: data.import, codes: data.codes, suggestion, input };
  // A column of pay codes was chosen only now, and each of them needs a kind.
  const areNew = uploaded.codes.length === 0 && lacksCodes(input.mapping, data.codes);
  if (!areNew) return previewOf(read, data.summary);
  const mapping = withNamedCodes(input.mapping, data.codes);
  return { name: "mapping", uploaded: { ...read, input: { ...input, mapping } } };
}
