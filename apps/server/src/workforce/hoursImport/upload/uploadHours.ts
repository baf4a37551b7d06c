/** Creates an import from an uploaded hours file, using the company's last mapping for the same layout. */
import type { UploadResult } from "@quorvex/contracts/api/timesheetImports";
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
import { areHeadingsAgain } from "@quorvex/rules/hoursImport/headingsAgain";
import { checkPeriod, suggestPeriod } from "@quorvex/rules/hoursImport/importPeriod";
import { monthIn } from "@quorvex/rules/hoursImport/olderDates";
import { rememberedPeriod } from "@quorvex/rules/hoursImport/rememberedPeriod";
import {
  hasIdColumn,
  hasNameColumn,
  withIdColumn,
  withNameColumn,
  withoutOtherNumbers,
} from "@quorvex/rules/hoursImport/idColumn";
import {
  headerRowAbove,
  linesAbove,
  withMissingHeadings,
} from "@quorvex/rules/hoursImport/missingHeadings";
import { chosenPeople } from "@quorvex/rules/hoursImport/namedPeople";
import { withNamedCodes } from "@quorvex/rules/hoursImport/namedCodes";
import { withoutRefuted } from "@quorvex/rules/hoursImport/refutedGuesses";
import { isNobodysRow } from "@quorvex/rules/hoursImport/normalizeRows";
import { clearHeadings, distinctHeadings } from "@quorvex/rules/hoursImport/repeatedHeadings";
import {
  detectHeaderRow,
  suggest,
  type SuggestedMapping,
} from "@quorvex/rules/hoursImport/suggestMapping";
import {
  purposeOfAmounts,
  remarksOnRates,
  withCommissions,
  withOpenAmount,
} from "@quorvex/rules/hoursImport/textsOutside";
import { IMPORT_FREQS, isOneOf } from "@quorvex/rules/hoursImport/vocabulary";
import { workPeriod } from "@quorvex/rules/hoursImport/workPeriod";
import { idText } from "@quorvex/rules/rti/fieldText";
import { logFor } from "../../../platform/log.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../../records/workforce/timesheetImports.ts";
import { surveyFile } from "../fileSurvey.ts";
import { headerSignature, headersOf } from "../headerSignature.ts";
import {
  cleanName,
  findImport,
  type ImportContext,
  linesOutside,
  namesOf,
  OPEN,
} from "../importContext.ts";
import { removeRows, storeRows } from "../importRows.ts";
import { importEmployees, type StoredImportEmployee } from "../mapping/companyFacts.ts";
import { peopleInFile } from "../mapping/peopleInFile.ts";
import { runMapping } from "../mapping/runMapping.ts";
import { findSavedMapping } from "../mapping/savedMappings.ts";
import { MAX_NAME_CHARS } from "../reading/limits.ts";
import { firstRows } from "../reading/packedRows.ts";
import { parseFile } from "../reading/parseFile.ts";
import { TimesheetError } from "../refusals.ts";
import { lastPaidFile, type PaidFile, paidFileRates, paidPeople } from "./lastPaidFile.ts";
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

/** A total is nobody's value. */
function isTotal(cells: ImportCells): boolean {
  const texts = cells.filter((cell) => typeof cell === "string" && cell.trim() !== "");
  return isNobodysRow(texts.map(String), { payrollId: null, nino: null });
}

function firstValuesIn(rows: readonly ImportCells[], column: number): string[] {
  const values = rows.flatMap((cells) => (isBlank(cells[column]) ? [] : String(cells[column])));
  // As a spreadsheet shows them: £536.40.
  return values.slice(0, MOST_EXAMPLES).map((text) => text.replace(/^£\d+\.\d$/u, "$&0"));
}

interface FileTop {
  headers: readonly string[];
  headerRow: number;
  /** Some of those below the headings. */
  rows: readonly ImportCells[];
  /** Titles, and the names of the file and its sheet. */
  outside: readonly string[];
  companyName: string | undefined;
}

function proposeMapping(
  { headers, headerRow, rows, outside, companyName }: FileTop,
  employees: readonly StoredImportEmployee[],
  asksPeople: boolean,
): SuggestedMapping {
  const proposed = suggest(headers, headerRow);
  if (proposed.template !== null) return proposed;
  const mapping = withoutRefuted(proposed.mapping, headers, rows);
  const withIds = withIdColumn(mapping, headers, rows, employees);
  const named = withNameColumn(withIds, headers, rows, employees);
  const decided = asksPeople ? withoutOtherNumbers(named, headers, rows, employees) : named;
  return {
    ...proposed,
    mapping: withOpenAmount(decided, outside, { headers, companyName }, rows),
  };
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
  { company }: ImportContext,
  { file, sheet, asksPeople, gone }: HoursUpload,
  paidDays: readonly Day[],
) {
  const account = company.agentId ?? company._id;
  const table = await parseFile(file, { name: file.name, sheet, paidDays }, { account, gone });
  const top = await firstRows(table.rows, HEADER_ROWS_LOOKED_AT + ID_ROWS_LOOKED_AT);
  // A company can have thousands: pass them on. Only `runMapping` reads them again.
  const employees = await importEmployees(company._id);
  const headerRow = headerRowAbove(detectHeaderRow(top), top, employees);
  const own = headersOf(top[headerRow - 1] ?? []);
  const below = top.slice(headerRow).filter((cells) => !areHeadingsAgain(cells, own));
  const people = below.filter((cells) => !isTotal(cells));
  const distinct = distinctHeadings(own, headersOf(top[headerRow - 2] ?? []), below);
  const clear = clearHeadings(distinct);
  const named = withMissingHeadings(clear, below);
  // A choice that was saved for the file's own headings, or as an earlier release wrote them, is still found.
  const spellings = [own, distinct, clear, named];
  const saved = await findSavedMapping(company._id, employees, spellings, headerRow, asksPeople);
  const headers = saved?.headers ?? named;
  const above = linesAbove(top, headerRow);
  const outside = linesOutside(above, { ...table, name: file.name });
  const { companyName } = company;
  const proposed = saved
    ? { template: saved.mapping.template, beta: false, mapping: saved.mapping }
    : proposeMapping(
        { headers, headerRow, rows: below, outside, companyName },
        employees,
        asksPeople,
      );
  const signature = headerSignature(headers);
  const useFileRates = await paidFileRates(company._id, signature);
  const survey = await surveyFile(table.rows, headers, proposed.mapping);
  const { columns } = proposed.mapping;
  const purpose = purposeOfAmounts(outside, { headers, columns, companyName });
  const coded = saved
    ? proposed.mapping
    : withNamedCodes(withCommissions(proposed.mapping, purpose), survey.codes);
  const hasOnlyNames = hasNameColumn(coded) && !hasIdColumn(coded);
  const known =
    !saved && asksPeople && hasOnlyNames ? await paidPeople(company._id, employees) : [];
  const mapping = known.length > 0 ? { ...coded, people: known } : coded;
  return {
    table,
    employees,
    headerRow,
    headers,
    signature,
    above,
    sample: below.slice(0, SAMPLE_ROWS),
    firstValues: headers.map((_, column) => firstValuesIn(people, column)),
    saved,
    suggestion: {
      ...proposed,
      mapping,
      mappingId: saved?._id ?? null,
      mappingName: saved?.name ?? null,
      ...(useFileRates && { useFileRates }),
    },
    survey,
    remarks: remarksOnRates(outside, below),
    people: peopleInFile(survey, mapping, employees),
  };
}

type ReadFile = Awaited<ReturnType<typeof readFile>>;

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
function freqOfPeople({ survey, people, employees }: ReadFile): ImportFrequency | undefined {
  const chosen = chosenPeople(people?.names ?? [], employees);
  const payrollIds = Array.from(chosen.values(), ({ payrollId }) => payrollId ?? "");
  return commonFrequency(people ? { ...survey, payrollIds } : survey, employees);
}

export async function upload(ctx: ImportContext, sent: HoursUpload): Promise<UploadedHours> {
  const wanted = paymentOf(sent);
  // Whoever chooses the previous period means HMRC's.
  const lastFor = async (freq: ImportFrequency) =>
    sent.arrears ? null : lastPaidFile(ctx.company._id, freq);
  const lastWanted = await lastFor(wanted.freq);
  const ofSheet =
    monthOfNextSheet(lastWanted, wanted) ??
    rememberedPeriod(lastWanted?.period, wanted, []) ??
    suggestPeriod({ ...wanted, arrears: sent.arrears });
  const read = await readFile(ctx, sent, daysInPaidMonths(ofSheet, wanted.freq));
  sent.gone.throwIfAborted();
  const { payDate } = wanted;
  const freq = (sent.isFreqGuessed && freqOfPeople(read)) || wanted.freq;
  const last = freq === wanted.freq ? lastWanted : await lastFor(freq);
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
    ? await runMapping(ctx, imp, {
        ...proposed,
        mapping: saved.mapping,
        freq,
        file: { rows: table.rows, survey },
      })
    : null;
  return {
    import: await findImport(ctx, idText(imp._id)),
    sample: read.sample,
    firstValues: read.firstValues,
    rows: table.rows.length - read.headerRow,
    suggestion,
    codes: survey.codes,
    emptyColumns: survey.emptyColumns,
    ...(read.employees.every(({ salaryType }) => salaryType !== "hourly") && {
      areSalaried: true as const,
    }),
    remarks: read.remarks,
    ...(read.people && { people: read.people }),
    preview: ran?.preview ?? null,
  };
}
