/** Creates an import from an uploaded hours file, using the company's last mapping for the same layout. */
import type { PeopleInFile, UploadResult } from "@quorvex/contracts/api/timesheetImports";
import type {
  ImportCells,
  ImportFrequency,
  ImportPeriod,
  ImportTarget,
} from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { MONTHS_IN_PERIOD, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { isBlank } from "@quorvex/rules/hoursImport/cellValues";
import { commonFrequency } from "@quorvex/rules/hoursImport/commonFrequency";
import { checkPeriod, suggestPeriod } from "@quorvex/rules/hoursImport/importPeriod";
import { monthIn } from "@quorvex/rules/hoursImport/olderDates";
import { rememberedPeriod } from "@quorvex/rules/hoursImport/rememberedPeriod";
import {
  hasIdColumn,
  hasNameColumn,
  withCornerNamed,
  withIdColumn,
  withNameColumn,
} from "@quorvex/rules/hoursImport/idColumn";
import { chosenPeople } from "@quorvex/rules/hoursImport/namedPeople";
import { withNamedCodes } from "@quorvex/rules/hoursImport/namedCodes";
import { withoutRefuted } from "@quorvex/rules/hoursImport/refutedGuesses";
import { clearHeadings, distinctHeadings } from "@quorvex/rules/hoursImport/repeatedHeadings";
import {
  detectHeaderRow,
  suggest,
  type SuggestedMapping,
} from "@quorvex/rules/hoursImport/suggestMapping";
import { IMPORT_FREQS, isOneOf } from "@quorvex/rules/hoursImport/vocabulary";
import { workPeriod } from "@quorvex/rules/hoursImport/workPeriod";
import { idText } from "@quorvex/rules/rti/fieldText";
import { logFor } from "../../../platform/log.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../../records/workforce/timesheetImports.ts";
import { type FileSurvey, surveyFile } from "../fileSurvey.ts";
import { headerSignature, headersOf } from "../headerSignature.ts";
import { cleanName, findImport, type ImportContext, namesOf, OPEN } from "../importContext.ts";
import { removeRows, storeRows } from "../importRows.ts";
import { importEmployees } from "../mapping/companyFacts.ts";
import { peopleInFile } from "../mapping/peopleInFile.ts";
import { runMapping } from "../mapping/runMapping.ts";
import { findSavedMapping, type SavedMapping } from "../mapping/savedMappings.ts";
import { MAX_NAME_CHARS } from "../reading/limits.ts";
import { firstRows } from "../reading/packedRows.ts";
import { parseFile } from "../reading/parseFile.ts";
import type { ParsedTable } from "../reading/parseProcess.ts";
import { TimesheetError } from "../refusals.ts";
import { lastPaidFile, type PaidFile, paidFileRates } from "./lastPaidFile.ts";
import type { ReceivedFile } from "./receiveUpload.ts";

const log = logFor("hoursImport");
const HEADER_ROWS_LOOKED_AT = 10;
const SAMPLE_ROWS = 5;
const MOST_EXAMPLES = 3;
const ID_ROWS_LOOKED_AT = 50;

export interface HoursUpload {
  file: ReceivedFile;
  payDate: unknown;
  freq: unknown;
  /** Nobody has chosen `freq`: that of everybody in the file counts. */
  isFreqGuessed: boolean;
  arrears: 0 | 1;
  sheet: string | null;
  /** The desktop can ask whose hours stand beside a name. */
  asksPeople: boolean;
  /** Aborted once nobody waits for the import: it must then not replace the one of a newer upload. */
  gone: AbortSignal;
}

export interface UploadedHours extends UploadResult {
  import: TimesheetImportRecord;
}

interface Payment {
  payDate: Day;
  freq: ImportFrequency;
}

function paymentOf({ payDate, freq: sent }: HoursUpload): Payment {
  if (!isDay(payDate)) throw new TimesheetError("TIMESHEET_PAYDATE_INVALID");
  const freq = normaliseFreq(sent);
  if (!isOneOf(IMPORT_FREQS, freq)) throw new TimesheetError("TIMESHEET_FREQ_INVALID");
  return { payDate, freq };
}

interface ReadFile {
  table: ParsedTable;
  headerRow: number;
  headers: string[];
  signature: string;
  above: ImportCells[];
  sample: ImportCells[];
  firstValues: string[][];
  saved: SavedMapping | null;
  suggestion: UploadedHours["suggestion"];
  survey: FileSurvey;
  people: PeopleInFile | undefined;
}

function firstValuesIn(rows: readonly ImportCells[], column: number): string[] {
  return rows
    .flatMap((cells) => (isBlank(cells[column]) ? [] : String(cells[column])))
    .slice(0, MOST_EXAMPLES);
}

async function proposeMapping(
  { company }: ImportContext,
  headers: readonly string[],
  headerRow: number,
  rows: readonly ImportCells[],
): Promise<SuggestedMapping> {
  const proposed = suggest(headers, headerRow);
  if (proposed.template !== null) return proposed;
  const mapping = withoutRefuted(proposed.mapping, headers, rows);
  if (hasIdColumn(mapping) && hasNameColumn(mapping)) return { ...proposed, mapping };
  const employees = await importEmployees(company._id);
  const withIds = withIdColumn(mapping, headers, rows, employees);
  return { ...proposed, mapping: withNameColumn(withIds, headers, rows, employees) };
}

/**
 * The middle of the work period shows which month is paid, also from the 6th to the 5th. A week can lie in two months. None for
 * a quarter or a year.
 */
function daysInPaidMonths(work: DayRange | null, freq: ImportFrequency): Day[] {
  const months = MONTHS_IN_PERIOD[freq];
  if (!work || (months ?? 1) > 1) return [];
  const middle = addDays(work.start, Math.floor(daysBetween(work.start, work.end) / 2));
  return months ? [middle] : [middle, work.start, work.end];
}

/**
 * The month of the sheet that follows the last paid one. Some employers name their sheets after the month of the hours, and
 * others after that of the payday.
 */
function monthOfNextSheet(last: PaidFile | null, payment: Payment): DayRange | null {
  const { file, period } = last ?? {};
  if (!file?.sheet || !period?.payDate || payment.freq !== "M1") return null;
  const month = monthIn(file.sheet, period.payDate);
  return month === null ? null : rememberedPeriod({ ...period, start: `${month}-01` }, payment, []);
}

async function readFile(
  ctx: ImportContext,
  { file, sheet, asksPeople, gone }: HoursUpload,
  paidDays: readonly Day[],
): Promise<ReadFile> {
  const { company } = ctx;
  const account = company.agentId ?? company._id;
  const wanted = { name: file.name, sheet, paidDays };
  const table = await parseFile(file, wanted, { account, gone });
  const top = await firstRows(table.rows, HEADER_ROWS_LOOKED_AT + ID_ROWS_LOOKED_AT);
  const headerRow = detectHeaderRow(top);
  const below = top.slice(headerRow);
  const own = headersOf(top[headerRow - 1] ?? []);
  const distinct = distinctHeadings(own, headersOf(top[headerRow - 2] ?? []), below);
  const savedFor = (names: readonly string[]) =>
    findSavedMapping(company._id, headerSignature(names), names, headerRow, asksPeople);
  const clear = clearHeadings(distinct, own);
  let headers = withCornerNamed(clear, below);
  let saved: SavedMapping | null = null;
  // A choice that was saved for the file's own headings, or as an earlier release wrote them, is still found.
  for (const names of [own, distinct, clear, headers]) {
    saved = await savedFor(names);
    if (saved) {
      headers = names;
      break;
    }
  }
  const proposed = saved
    ? { template: saved.mapping.template, beta: false, mapping: saved.mapping }
    : await proposeMapping(ctx, headers, headerRow, below);
  const signature = headerSignature(headers);
  const useFileRates = await paidFileRates(company._id, signature);
  const survey = await surveyFile(table.rows, headers, proposed.mapping);
  const mapping = saved ? proposed.mapping : withNamedCodes(proposed.mapping, survey.codes);
  const people =
    survey.names.length > 0
      ? peopleInFile(survey, mapping, await importEmployees(company._id))
      : undefined;
  return {
    table,
    headerRow,
    headers,
    signature,
    above: top.slice(0, headerRow - 1),
    sample: below.slice(0, SAMPLE_ROWS),
    firstValues: headers.map((_, column) => firstValuesIn(below, column)),
    saved,
    suggestion: {
      ...proposed,
      mapping,
      mappingId: saved?._id ?? null,
      mappingName: saved?.name ?? null,
      ...(useFileRates && { useFileRates }),
    },
    survey,
    people,
  };
}

function createImport(
  { company, userId }: ImportContext,
  { file }: HoursUpload,
  { table, headers, signature, saved, suggestion }: ReadFile,
  period: ImportPeriod,
): Promise<TimesheetImportRecord> {
  const { rows: _rows, ...read } = table;
  const name = cleanName(file.name, MAX_NAME_CHARS);
  return TimesheetImports.create({
    companyId: company._id,
    agentId: company.agentId ?? null,
    uploadedBy: userId,
    file: { name, sha256: file.sha256, bytes: file.size, ...read },
    headers,
    headerSignature: signature,
    template: suggestion.template,
    mappingId: saved?._id ?? null,
    mapping: suggestion.mapping,
    period,
  });
}

async function storeOrFail(
  imp: TimesheetImportRecord,
  { table, headerRow }: ReadFile,
): Promise<void> {
  const { _id: importId, companyId } = imp;
  try {
    await storeRows({ importId, companyId }, table.rows, headerRow);
  } catch (error) {
    // Rethrow the original error even if the cleanup fails.
    await Promise.all([
      TimesheetImports.updateOne({ _id: importId }, { status: "failed" }),
      removeRows(importId),
    ]).catch((failure: unknown) => log.error(`${idText(importId)} not tidied up:`, failure));
    throw error;
  }
}

/** Of two files that arrive at once, the later one stays. */
async function replaceOlder(imp: TimesheetImportRecord, payDate: Day): Promise<void> {
  await TimesheetImports.updateMany(
    {
      _id: { $lt: imp._id },
      companyId: imp.companyId,
      "period.payDate": payDate,
      status: { $in: OPEN },
    },
    { status: "replaced" },
  );
}

/** Weekly people aren't paid with a file that has only monthly ones, though the company has both. */
async function paymentOfPeople(
  { company }: ImportContext,
  payment: Payment,
  { survey, people }: ReadFile,
): Promise<Payment> {
  const employees = await importEmployees(company._id);
  const chosen = chosenPeople(people?.names ?? [], employees);
  const payrollIds = Array.from(chosen.values(), ({ payrollId }) => payrollId ?? "");
  const freq = commonFrequency(people ? { ...survey, payrollIds } : survey, employees);
  return { ...payment, freq: freq ?? payment.freq };
}

export async function upload(ctx: ImportContext, sent: HoursUpload): Promise<UploadedHours> {
  const wanted = paymentOf(sent);
  // Whoever chooses the previous period means HMRC's.
  const lastFor = async ({ freq }: Payment) =>
    sent.arrears ? null : lastPaidFile(ctx.company._id, freq);
  const lastWanted = await lastFor(wanted);
  const ofSheet =
    monthOfNextSheet(lastWanted, wanted) ??
    rememberedPeriod(lastWanted?.period, wanted, []) ??
    suggestPeriod({ ...wanted, arrears: sent.arrears });
  const read = await readFile(ctx, sent, daysInPaidMonths(ofSheet, wanted.freq));
  sent.gone.throwIfAborted();
  const payment = sent.isFreqGuessed ? await paymentOfPeople(ctx, wanted, read) : wanted;
  const { payDate, freq } = payment;
  const last = freq === wanted.freq ? lastWanted : await lastFor(payment);
  const { table, saved, suggestion, survey } = read;
  // "This pay period" is also what the desktop sends before anybody has chosen.
  const arrears = sent.arrears || (saved?.arrears ?? 0);
  const has = (target: ImportTarget) =>
    suggestion.mapping.columns.some((column) => column.target === target);
  const file = {
    dates: [...survey.dates],
    areWeekEnds: has("periodEnd") && !has("periodStart") && !has("date"),
    above: read.above,
    headers: read.headers,
    names: namesOf({ ...table, name: sent.file.name }),
  };
  const proposed = workPeriod(file, { payDate, freq, arrears }, last?.period);
  const imp = await createImport(ctx, sent, read, { payDate, freq, arrears, ...proposed });
  await storeOrFail(imp, read);
  await replaceOlder(imp, payDate);
  // The last days of a tax year are no whole period: the user has to enter one.
  const canRun = saved && proposed && checkPeriod({ ...proposed, freq }) === null;
  const ran = canRun
    ? await runMapping(ctx, imp, { ...proposed, mapping: saved.mapping, freq, rows: table.rows })
    : null;
  return {
    import: await findImport(ctx, idText(imp._id)),
    sample: read.sample,
    firstValues: read.firstValues,
    rows: table.rows.length - read.headerRow,
    suggestion,
    codes: survey.codes,
    emptyColumns: survey.emptyColumns,
    ...(read.people && { people: read.people }),
    preview: ran?.preview ?? null,
  };
}
