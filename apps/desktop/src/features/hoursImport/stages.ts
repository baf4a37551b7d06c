/** The calls that lead from one stage of the import to the next. */
import type { MapInput } from "@quorvex/contracts/api/timesheetImports";
import type { ImportPreview } from "@quorvex/contracts/hoursImport";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { timesheetImportsAPI, type TimesheetUpload } from "../../shared/api/services/hours.ts";
import { withInclusions, withShortNames } from "./mappingEdits.ts";
import type { Stage, UploadedFile } from "./stageTypes.ts";

/** True if the user has chosen columns, and closing the import would lose them. */
export function hasUnsavedMapping({ input, suggestion }: UploadedFile): boolean {
  return hasChanges(input.mapping, suggestion.mapping);
}

function previewOf(uploaded: UploadedFile, summary: ImportPreview): Stage {
  const { _id: importId, file, period = {} } = uploaded.import;
  return {
    name: "preview",
    previewed: { importId, name: file?.name ?? "", period, summary, uploaded },
  };
}

/** A file whose headers match a saved mapping goes straight to the preview. */
export async function uploadFile(companyId: string, upload: TimesheetUpload): Promise<Stage> {
  const { data } = await timesheetImportsAPI.upload(companyId, upload);
  const { start = "", end = "", freq = upload.freq } = data.import.period ?? {};
  const { template, mappingId, mapping: suggested } = data.suggestion;
  const isGuessed = template === null && mappingId === null;
  const mapping = isGuessed ? withShortNames(suggested, data.import.headers) : suggested;
  const uploaded = {
    ...data,
    suggestion: { ...data.suggestion, mapping },
    file: upload.file,
    input: { mapping, start, end, freq },
  };
  return data.preview ? previewOf(uploaded, data.preview) : { name: "mapping", uploaded };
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
  return previewOf(
    { ...uploaded, import: data.import, codes: data.codes, suggestion, input },
    data.summary,
  );
}
