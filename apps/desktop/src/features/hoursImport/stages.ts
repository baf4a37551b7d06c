/** The calls that lead from one stage of the import to the next. */
import type { MapInput } from "@quorvex/contracts/api/timesheetImports";
import type { ImportPreview } from "@quorvex/contracts/hoursImport";
import { WHEN } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { withNamedCodes } from "@quorvex/rules/hoursImport/columns/namedCodes";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { timesheetImportsAPI, type TimesheetUpload } from "../../shared/api/services/hours.ts";
import {
  lacksAnswer,
  lacksCodes,
  settledColumns,
  withInclusions,
  withPossibleLayout,
} from "@quorvex/rules/hoursImport/columns/mappingEdits";
import { hasOpenNames, newNames, withPeople, withPeopleToSend } from "./peopleOfNames.ts";
import type { PreviewChoices, PreviewedImport, Stage, UploadedFile } from "./stageTypes.ts";

/** True if the user has chosen columns. */
function hasUnsavedMapping({ input, suggestion }: UploadedFile): boolean {
  return hasChanges(input.mapping, suggestion.mapping);
}

/** True if closing the import would lose answers. */
export function hasAnswers(uploaded: UploadedFile): boolean {
  return uploaded.choices !== undefined || hasUnsavedMapping(uploaded);
}

/** How the pay run names the hours, and knows the same ones again. Two sheets of a workbook can be two weeks. */
export function sheetOf({ name, uploaded }: Pick<PreviewedImport, "name" | "uploaded">) {
  const { sha256, sheet = "", sheets = [] } = uploaded?.import.file ?? {};
  const { columns = [] } = uploaded?.input.mapping ?? {};
  return {
    fileName: sheets.length > 1 ? `${name} (${sheet})` : name,
    fileKey: sha256 && JSON.stringify([sha256, sheet]),
    hasDates: columns.some(({ target }) => WHEN.has(target) || target === "start"),
    headings: uploaded?.import.headers.join(),
  };
}

function previewOf(uploaded: UploadedFile, summary: ImportPreview): Stage {
  const { _id: importId, file, period = {} } = uploaded.import;
  return {
    name: "preview",
    previewed: {
      importId,
      name: file?.name ?? "",
      period,
      summary,
      mappedAt: Date.now(),
      uploaded,
    },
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
  const { mapping: suggested } = data.suggestion;
  const mapping = withPeople(suggested, data.people);
  const isAsBefore =
    before &&
    !hasChanges(data.import.headers, before.import.headers) &&
    mapping.format.headerRow === before.suggestion.mapping.format.headerRow;
  // The mended cells can suggest other columns than before.
  const chosen =
    isAsBefore && hasUnsavedMapping(before)
      ? withPeople(before.input.mapping, data.people)
      : undefined;
  const proposed = { mapping, start, end, freq };
  // Another file can have been for another week, or for other people.
  const hasTypedDays =
    isAsBefore &&
    before.input.freq === freq &&
    before.import.period?.arrears === upload.arrears &&
    (before.input.start !== before.suggestedDays.start ||
      before.input.end !== before.suggestedDays.end);
  const input = {
    ...(hasTypedDays ? before.input : proposed),
    mapping: chosen ?? mapping,
    saveAs: (isAsBefore && before.input.saveAs) || null,
  };
  const uploaded = {
    ...data,
    people: data.people && { ...data.people, answered: suggested.people },
    suggestion: { ...data.suggestion, mapping },
    file: upload.file,
    suggestedDays: { start, end },
    isFreqChosen: upload.isFreqGuessed === undefined,
    input,
    choices: isAsBefore ? before.choices : undefined,
  };
  // The mapping can have been saved when nobody had overtime or a holiday.
  const isOpen =
    lacksAnswer(mapping, settledColumns(mapping, data)) || lacksCodes(mapping, data.codes);
  if (!data.preview || chosen || isOpen) return { name: "mapping", uploaded };
  return newNames(suggested, data.people).length === 0
    ? previewOf(uploaded, data.preview)
    : namesFound(companyId, uploaded);
}

/** The server knows names once they were sent. The clerk looks through them before, if one may be somebody else's. */
async function namesFound(companyId: string, uploaded: UploadedFile): Promise<Stage> {
  return hasOpenNames(uploaded.input.mapping, uploaded.people)
    ? { name: "mapping", uploaded }
    : runMapping(companyId, uploaded, uploaded.input);
}

export async function runMapping(
  companyId: string,
  uploaded: UploadedFile,
  input: MapInput,
): Promise<Stage> {
  const saveAs = input.saveAs?.trim() || undefined;
  const { data } = await timesheetImportsAPI.map(companyId, uploaded.import._id, {
    ...input,
    mapping: withPeopleToSend(withPossibleLayout(withInclusions(input.mapping))),
    saveAs,
  });
  const suggestion = { ...uploaded.suggestion, ...(saveAs && { mapping: input.mapping }) };
  const { codes, people } = data;
  const read = { ...uploaded, import: data.import, codes, people, suggestion, input };
  // A column of pay codes was chosen only now, and each of them needs a kind. So does one of names.
  const areNew = uploaded.codes.length === 0 && lacksCodes(input.mapping, codes);
  if (!areNew && newNames(input.mapping, people).length === 0) return previewOf(read, data.summary);
  const coded = areNew ? withNamedCodes(input.mapping, codes) : input.mapping;
  const named = { ...read, input: { ...input, mapping: withPeople(coded, people) } };
  return areNew ? { name: "mapping", uploaded: named } : namesFound(companyId, named);
}

/** How the preview opens, until the clerk has chosen. */
export function openingChoices({
  summary: { hasNewSalaries },
  uploaded,
}: Pick<PreviewedImport, "summary" | "uploaded">): PreviewChoices {
  // The company's last import was paid so.
  const areRatesUsed = uploaded?.suggestion.useFileRates === true;
  return {
    // A typing error in a salary would be paid and saved, so only the clerk ticks these for salaries.
    useFileRates: areRatesUsed && !hasNewSalaries,
    saveRates: false,
    useHolidayRates: false,
    overrides: {},
    otherFrequency: [],
    ...uploaded?.choices,
  };
}
