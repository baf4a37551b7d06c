/** Creates an import from an uploaded hours file, using the company's last mapping for the same layout. */
import type { UploadResult } from "@quorvex/contracts/api/timesheetImports";
import type { ImportFrequency, ImportPreview } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { MONTHS_IN_PERIOD, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { checkPeriod, suggestPeriod } from "@quorvex/rules/hoursImport/period/importPeriod";
import { monthIn } from "@quorvex/rules/hoursImport/words/olderDates";
import { rememberedPeriod } from "@quorvex/rules/hoursImport/period/rememberedPeriod";
import { IMPORT_FREQS, isOneOf } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { idText } from "@quorvex/rules/rti/fieldText";
import { logFor } from "../../../platform/log.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../../records/workforce/timesheetImports.ts";
import { headerSignature } from "../headerSignature.ts";
import { cleanName, findImport, type ImportContext, OPEN, sheetOf } from "../importContext.ts";
import { removeRows, storeRows } from "../importRows.ts";
import { importEmployees } from "../mapping/companyFacts.ts";
import { runMapping } from "../mapping/runMapping.ts";
import { findSavedMapping } from "../mapping/savedMappings.ts";
import { MAX_NAME_CHARS } from "../reading/limits.ts";
import { parseFile } from "../reading/parseFile.ts";
import type { ParsedTable } from "../reading/parseProcess.ts";
import { type AskReader, plain, withReader, withTextId } from "../reading/reader.ts";
import { TimesheetError } from "../refusals.ts";
import {
  lastPaidFile,
  paidCodes,
  type PaidFile,
  paidFileRates,
  paidPeople,
} from "./lastPaidFile.ts";
import type { ReceivedFile } from "./receiveUpload.ts";

const log = logFor("hoursImport");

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
  const { period } = last ?? {};
  const sheet = last && sheetOf(last);
  if (!sheet || !period?.payDate || payment.freq !== "M1") return null;
  const month = monthIn(sheet, period.payDate);
  return month === null ? null : rememberedPeriod({ ...period, start: `${month}-01` }, payment, []);
}

interface Asked {
  sent: HoursUpload;
  wanted: Payment;
  /** That of `wanted.freq`. */
  last: PaidFile | null;
}

/** Whoever chooses the previous period means HMRC's. */
async function lastFileFor(
  { company }: ImportContext,
  { arrears }: HoursUpload,
  freq: ImportFrequency,
): Promise<PaidFile | null> {
  return arrears ? null : lastPaidFile(company._id, freq);
}

/** What the file says, together with what is remembered of earlier ones. */
async function readTexts(
  ctx: ImportContext,
  { sent, wanted, last: lastWanted }: Asked,
  table: ParsedTable,
  ask: AskReader,
) {
  const { _id: companyId, companyName } = ctx.company;
  const { asksPeople } = sent;
  const { rows, sheet } = table;
  const file = {
    name: cleanName(sent.file.name, MAX_NAME_CHARS),
    ...(sheet !== undefined && { sheet }),
  };
  // A company can have thousands: pass them on. Only `runMapping` reads them again.
  const employees = await importEmployees(companyId);
  const people = employees.map(withTextId);
  const { headerRow, spellings } = await ask("findHeadings", { rows, employees: people });
  // A choice that was saved for the file's own headings, or as an earlier release wrote them, is still found.
  const layout = { spellings, headerRow, hasPeople: asksPeople };
  const saved = await findSavedMapping(companyId, employees, layout, ask);
  const headers = saved?.headers ?? spellings.at(-1) ?? [];
  const described = await ask("describeFile", {
    rows,
    file,
    headers,
    headerRow,
    employees: people,
    companyName,
    asksPeople,
    saved: saved?.mapping,
    known: !saved && asksPeople ? await paidPeople(companyId, employees) : [],
    knownCodes: saved ? [] : await paidCodes(companyId, headerSignature(headers)),
  });
  const freq = (sent.isFreqGuessed && described.survey.freq) || wanted.freq;
  const last = freq === wanted.freq ? lastWanted : await lastFileFor(ctx, sent, freq);
  // "This pay period" is also what the desktop sends before anybody has chosen.
  const arrears = sent.arrears || (saved?.arrears ?? 0);
  const payment = { payDate: wanted.payDate, freq, arrears };
  const { period, mapping } = await ask("findPeriod", {
    file,
    described,
    payment,
    last: plain(last?.period),
    isSaved: saved !== null,
  });
  return { ...described, file, table, employees, headerRow, saved, payment, period, mapping };
}

type ReadFile = Awaited<ReturnType<typeof readTexts>>;

function createImport(
  { company, userId }: ImportContext,
  { file: { sha256, size } }: HoursUpload,
  { file, table, headers, saved, proposed, mapping, payment, period }: ReadFile,
): Promise<TimesheetImportRecord> {
  const { rows: _rows, ...read } = table;
  return TimesheetImports.create({
    companyId: company._id,
    agentId: company.agentId ?? null,
    uploadedBy: userId,
    file: { name: file.name, sha256, bytes: size, ...read },
    headers,
    headerSignature: headerSignature(headers),
    template: proposed.template,
    mappingId: saved?._id ?? null,
    mapping,
    period: { ...payment, ...period },
  });
}

/**
 * Stores the rows and, if the company has a mapping for them, what they pay. A file for which that fails is refused, and replaces no
 * other one.
 */
async function storeAndMap(
  ctx: ImportContext,
  imp: TimesheetImportRecord,
  { table: { rows }, headerRow, saved, mapping, payment, period, survey }: ReadFile,
): Promise<ImportPreview | null> {
  const { _id: importId, companyId } = imp;
  const { freq } = payment;
  try {
    await storeRows({ importId, companyId }, rows, headerRow);
    // The last days of a tax year are no whole period: the user has to enter one.
    if (!saved || !period || checkPeriod({ ...period, freq }) !== null) return null;
    const file = { rows, survey };
    const { preview } = await runMapping(ctx, imp, { ...period, mapping, freq, file });
    return preview;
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

/** Parses the file, and reads its texts. */
async function readFile(ctx: ImportContext, sent: HoursUpload): Promise<ReadFile> {
  const wanted = paymentOf(sent);
  const last = await lastFileFor(ctx, sent, wanted.freq);
  const ofSheet =
    monthOfNextSheet(last, wanted) ??
    rememberedPeriod(last?.period, wanted, []) ??
    suggestPeriod({ ...wanted, arrears: sent.arrears });
  const { file, sheet, gone } = sent;
  const turn = { account: ctx.company.agentId ?? ctx.company._id, gone };
  const paidDays = daysInPaidMonths(ofSheet, wanted.freq);
  const table = await parseFile(file, { name: file.name, sheet, paidDays }, turn);
  return withReader(turn, (ask) => readTexts(ctx, { sent, wanted, last }, table, ask));
}

export async function upload(ctx: ImportContext, sent: HoursUpload): Promise<UploadedHours> {
  const read = await readFile(ctx, sent);
  const { table, saved, survey, mapping, proposed } = read;
  const useFileRates = await paidFileRates(ctx.company._id, headerSignature(read.headers));
  sent.gone.throwIfAborted();
  const imp = await createImport(ctx, sent, read);
  const preview = await storeAndMap(ctx, imp, read);
  await replaceOlder(imp, read.payment.payDate);
  return {
    import: await findImport(ctx, idText(imp._id)),
    sample: read.sample,
    firstValues: read.firstValues,
    rows: table.rows.length - read.headerRow,
    suggestion: {
      ...proposed,
      mapping,
      mappingId: saved?._id ?? null,
      mappingName: saved?.name ?? null,
      ...(useFileRates && { useFileRates }),
    },
    codes: survey.codes,
    emptyColumns: survey.emptyColumns,
    ...(read.employees.every(({ salaryType }) => salaryType !== "hourly") && {
      areSalaried: true as const,
    }),
    remarks: read.remarks,
    ...(survey.people && { people: survey.people }),
    preview,
  };
}
