/**
 * Applies a mapping to an import's rows and totals them per employee. Works in chunks, so that a file of
 * 150,000 rows doesn't block other requests.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { PeopleInFile } from "@quorvex/contracts/api/timesheetImports";
import type {
  ColumnMapping,
  ImportFrequency,
  ImportPeriodSource,
  ImportPreview,
  ImportSummary,
  PayCodeFound,
} from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { rateChoicesOf } from "@quorvex/rules/hoursImport/buildApply";
import { checkMapping } from "@quorvex/rules/hoursImport/checkMapping";
import { cleanMapping } from "@quorvex/rules/hoursImport/cleanMapping";
import { checkPeriod } from "@quorvex/rules/hoursImport/importPeriod";
import { linesAbove } from "@quorvex/rules/hoursImport/missingHeadings";
import { chosenPeople } from "@quorvex/rules/hoursImport/namedPeople";
import { normalizeRows, type RowsToRead } from "@quorvex/rules/hoursImport/normalizeRows";
import { purposeOfAmounts } from "@quorvex/rules/hoursImport/textsOutside";
import { HoursValidation, importSummary } from "@quorvex/rules/hoursImport/validateRecords";
import { IMPORT_FREQS, isOneOf } from "@quorvex/rules/hoursImport/vocabulary";
import { idText } from "@quorvex/rules/rti/fieldText";
import { inPrivateFolder } from "../../../platform/privateFolder.ts";
import { settings } from "../../../platform/settings.ts";
import { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import { TimesheetImportEmployees } from "../../../records/workforce/timesheetImportEmployees.ts";
import {
  importExpiry,
  type TimesheetImportRecord,
} from "../../../records/workforce/timesheetImports.ts";
import { type FileSurvey, surveyFile } from "../fileSurvey.ts";
import { headerSignature, headersOf } from "../headerSignature.ts";
import { type ImportContext, linesOutside, namesOf } from "../importContext.ts";
import { ImportLock } from "../importLock.ts";
import { loadRow, loadRows, storeMeanings } from "../importRows.ts";
import { firstRows, type PackedRows, rowsInParts } from "../reading/packedRows.ts";
import { TimesheetError } from "../refusals.ts";
import { factsFor, importEmployees, recordKey, type StoredImportEmployee } from "./companyFacts.ts";
import { type PersonTotals, withHolidayRates } from "./holidayRates.ts";
import { peopleInFile } from "./peopleInFile.ts";

/** Unvalidated input from a client or a saved mapping. */
export interface MappingRequest {
  mapping: unknown;
  start: unknown;
  end: unknown;
  freq: unknown;
  /** Of an import that has just been uploaded; otherwise its rows are read back. */
  file?: { rows: PackedRows; survey: FileSurvey };
  source?: ImportPeriodSource;
}

interface CheckedRequest {
  mapping: ColumnMapping;
  headers: string[];
  period: DayRange & { freq: ImportFrequency; source: ImportPeriodSource };
}

interface ReadImport extends CheckedRequest {
  employees: readonly StoredImportEmployee[];
  rows: PackedRows;
  survey: FileSurvey;
}

interface MappedHours {
  preview: ImportPreview;
  codes: PayCodeFound[];
  people: PeopleInFile | undefined;
}

const PERIOD_CODE = {
  PERIOD_INVALID: "TIMESHEET_PERIOD_INVALID",
  PERIOD_LENGTH: "TIMESHEET_PERIOD_LENGTH",
  PERIOD_FREQ: "TIMESHEET_FREQ_INVALID",
} as const;

async function checkRequest(
  imp: TimesheetImportRecord,
  request: MappingRequest,
): Promise<CheckedRequest> {
  const { headerRow } = answersIn(answersIn(request.mapping)["format"]);
  const wanted = typeof headerRow === "number" ? headerRow : 1;
  const isKnown = wanted === (imp.mapping?.format.headerRow ?? 1);
  const headers = isKnown ? imp.headers : headersOf(await loadRow(imp._id, wanted));
  const problems = checkMapping(request.mapping, headers);
  if (problems.length > 0) throw new TimesheetError("TIMESHEET_MAPPING_INVALID", { problems });
  const freq = normaliseFreq(request.freq);
  if (!isOneOf(IMPORT_FREQS, freq)) throw new TimesheetError("TIMESHEET_FREQ_INVALID");
  const { start, end } = request;
  const problem = checkPeriod({ start, end, freq });
  if (problem) throw new TimesheetError(PERIOD_CODE[problem]);
  return {
    mapping: cleanMapping(request.mapping as ColumnMapping),
    headers,
    period: { start: start as Day, end: end as Day, freq, source: request.source ?? "user" },
  };
}

/** The ids of `people` come from a client. */
function checkPeople(
  { people = [] }: ColumnMapping,
  employees: readonly StoredImportEmployee[],
): void {
  const ids = new Set(employees.map(({ _id }) => idText(_id)));
  if (people.some(({ employeeId }) => employeeId !== null && !ids.has(employeeId)))
    throw new TimesheetError("TIMESHEET_MAPPING_INVALID", { problems: ["MAPPING_PEOPLE"] });
}

/** The employees that one turn of the event loop adds up, or one write stores; each can have a long list of rows. */
const EMPLOYEES_AT_ONCE = 50;

async function addUp(
  ctx: ImportContext,
  validation: HoursValidation,
  employees: readonly StoredImportEmployee[],
  payDate: Day | undefined,
): Promise<PersonTotals[]> {
  const byId = new Map(employees.map((employee) => [idText(employee._id), employee]));
  const people: PersonTotals[] = [];
  for (const totals of validation.employeeTotals()) {
    const employee = byId.get(idText(totals.employeeId));
    if (employee) people.push({ totals, employee });
    // Sequential on purpose, to yield to the event loop.
    if (people.length % EMPLOYEES_AT_ONCE === 0) await nextTurn();
  }
  return payDate === undefined ? people : withHolidayRates(ctx.company._id, people, payDate);
}

async function replaceTotals(
  imp: TimesheetImportRecord,
  people: readonly PersonTotals[],
  lock: ImportLock,
): Promise<void> {
  const { _id: importId, companyId } = imp;
  const expiresAt = importExpiry();
  await lock.hold();
  await TimesheetImportEmployees.deleteMany({ importId });
  for (let from = 0; from < people.length; from += EMPLOYEES_AT_ONCE) {
    const part = people.slice(from, from + EMPLOYEES_AT_ONCE).map(({ totals, employee }) => {
      return { importId, companyId, ...totals, recordKey: recordKey(employee), expiresAt };
    });
    await lock.hold();
    await TimesheetImportEmployees.collection.insertMany(part, { ordered: false });
  }
}

async function writeMeanings(
  imp: TimesheetImportRecord,
  {
    mapping,
    headers,
    period,
    rows,
    people,
    purpose,
  }: ReadImport & Pick<RowsToRead, "people" | "purpose">,
  validation: HoursValidation,
  lock: ImportLock,
): Promise<void> {
  const ids = { importId: imp._id, companyId: imp.companyId };
  const headerRow = mapping.format.headerRow ?? 1;
  for await (const part of rowsInParts(rows)) {
    const skipped = Math.max(0, headerRow - part.firstRowNo + 1);
    const below = {
      headers,
      rows: part.rows.slice(skipped),
      firstRowNo: part.firstRowNo + skipped,
      format: imp.file?.format,
      period,
      people,
      purpose,
    };
    const matched = validation.validateRecords(normalizeRows(below, mapping));
    await lock.hold();
    await storeMeanings(ids, part, { headerRow, matched });
  }
}

export function previewOf(summary: ImportSummary): ImportPreview {
  const maxEmployees = settings().MAX_MULTI_EMPLOYEES;
  return { ...summary, maxEmployees, tooManyEmployees: summary.applicable > maxEmployees };
}

async function run(
  ctx: ImportContext,
  imp: TimesheetImportRecord,
  read: ReadImport,
  lock: ImportLock,
): Promise<MappedHours> {
  const { mapping, headers, period, employees, rows, survey } = read;
  const { _id, file, period: proposed } = imp;
  const { payDate, arrears = 0 } = proposed ?? {};
  const isUndated = survey.dates.size === 0;
  const imported = { _id, file, period: proposed, isUndated };
  const facts = await factsFor(ctx, employees, period, survey.ninos, imported);
  const people = mapping.people && chosenPeople(mapping.people, facts.employees);
  const { layout, columns } = mapping;
  const { companyName } = ctx.company;
  const hasMultipliers = columns.some(({ target }) => target === "multiplier");
  const { headerRow = 1 } = mapping.format;
  const above = linesAbove(await firstRows(rows, headerRow), headerRow);
  const names = namesOf(file);
  const lines = linesOutside(above, file);
  const validation = new HoursValidation({
    ...facts,
    people,
    layout,
    hasMultipliers,
    titles: [...above.flat(), ...names],
    linesAbove: lines,
    companyName,
    payDate,
    headers,
    columns,
  });
  const purpose = purposeOfAmounts(lines, { headers, columns, companyName });
  await writeMeanings(imp, { ...read, people, purpose }, validation, lock);
  const found = await addUp(ctx, validation, employees, payDate);
  await replaceTotals(imp, found, lock);
  const summary = importSummary(
    validation.rowCounts,
    found.map(({ totals }) => totals),
  );
  await lock.finish({
    mapping,
    template: mapping.template,
    headers,
    headerSignature: headerSignature(headers),
    period: { ...(payDate && { payDate }), arrears, ...period },
    summary,
  });
  const { codes } = survey;
  const choices = rateChoicesOf(found.map(({ totals: agg, employee: emp }) => ({ agg, emp })));
  return {
    preview: { ...previewOf(summary), ...choices },
    codes,
    people: peopleInFile(survey, mapping, employees),
  };
}

/** Limits memory and disk: each running task has its file's rows on the disk, as does each one waiting after an upload. */
const runs = new AccountTaskLimit({ atOnce: 4, maxWaiting: 20 });

/** Refuses an invalid mapping or period before changing the import. */
export async function runMapping(
  ctx: ImportContext,
  imp: TimesheetImportRecord,
  request: MappingRequest,
): Promise<MappedHours> {
  const checked = await checkRequest(imp, request);
  return runs.run(ctx.company.agentId ?? ctx.company._id, async () => {
    // Not those of the upload: it may have been a while ago, and records change.
    const employees = await importEmployees(ctx.company._id);
    checkPeople(checked.mapping, employees);
    const lock = await ImportLock.take(imp._id);
    try {
      return await inPrivateFolder(async (folder) => {
        const rows = request.file?.rows ?? (await loadRows(imp._id, folder));
        const survey =
          request.file?.survey ?? (await surveyFile(rows, checked.headers, checked.mapping));
        return run(ctx, imp, { ...checked, employees, rows, survey }, lock);
      });
    } catch (error) {
      await lock.release();
      throw error;
    }
  });
}
