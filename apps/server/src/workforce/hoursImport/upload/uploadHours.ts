/** Creates an import from an uploaded hours file, using the company's last mapping for the same layout. */
import type { UploadResult } from "@quorvex/contracts/api/timesheetImports";
import type { ImportFrequency, ImportPeriod, ImportTarget } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { MONTHS_IN_PERIOD, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { commonFrequency } from "@quorvex/rules/hoursImport/people/commonFrequency";
import { checkPeriod, suggestPeriod } from "@quorvex/rules/hoursImport/period/importPeriod";
import { monthIn } from "@quorvex/rules/hoursImport/words/olderDates";
import { rememberedPeriod } from "@quorvex/rules/hoursImport/period/rememberedPeriod";
import { chosenPeople } from "@quorvex/rules/hoursImport/people/namedPeople";
import { IMPORT_FREQS, isOneOf } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { idText } from "@quorvex/rules/rti/fieldText";
import { logFor } from "../../../platform/log.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../../records/workforce/timesheetImports.ts";
import { headerSignature } from "../headerSignature.ts";
import { cleanName, findImport, type ImportContext, OPEN } from "../importContext.ts";
import { removeRows, storeRows } from "../importRows.ts";
import { importEmployees, type StoredImportEmployee } from "../mapping/companyFacts.ts";
import { runMapping } from "../mapping/runMapping.ts";
import { findSavedMapping } from "../mapping/savedMappings.ts";
import { namesOf } from "../fileNames.ts";
import { MAX_NAME_CHARS } from "../reading/limits.ts";
import { parseFile } from "../reading/parseFile.ts";
import type { ParsedTable } from "../reading/parseProcess.ts";
import { type AskReader, withReader } from "../reading/reader.ts";
import { TimesheetError } from "../refusals.ts";
import { lastPaidFile, type PaidFile, paidFileRates, paidPeople } from "./lastPaidFile.ts";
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
  const { file, period } = last ?? {};
  if (!file?.sheet || !period?.payDate || payment.freq !== "M1") return null;
  const month = monthIn(file.sheet, period.payDate);
  return month === null ? null : rememberedPeriod({ ...period, start: `${month}-01` }, payment, []);
}

/** `_id` as text: the reading process has no database. */
const withTextIds = (employees: readonly StoredImportEmployee[]) =>
  employees.map((employee) => ({ ...employee, _id: idText(employee._id) }) as never);

async function readFile(
  { company }: ImportContext,
  { file, asksPeople }: HoursUpload,
  table: ParsedTable,
  ask: AskReader,
) {
  const { name } = file;
  const { rows } = table;
  // A company can have thousands: pass them on. Only `runMapping` reads them again.
  const employees = await importEmployees(company._id);
  const people = withTextIds(employees);
  const { headerRow, spellings } = await ask("findHeadings", { rows, employees: people });
  // A choice that was saved for the file's own headings, or as an earlier release wrote them, is still found.
  const saved = await findSavedMapping(company._id, employees, spellings, headerRow, asksPeople);
  const known = !saved && asksPeople ? await paidPeople(company._id, employees) : [];
  const described = await ask("describeFile", {
    rows,
    file: { name, ...(table.sheet !== undefined && { sheet: table.sheet }) },
    employees: people,
    companyName: company.companyName,
    asksPeople,
    saved: saved && { headers: saved.headers, mapping: saved.mapping },
    known,
  });
  const signature = headerSignature(described.headers);
  const useFileRates = await paidFileRates(company._id, signature);
  return {
    ...described,
    table,
    employees,
    headerRow,
    signature,
    saved,
    suggestion: {
      ...described.proposed,
      mappingId: saved?._id ?? null,
      mappingName: saved?.name ?? null,
      ...(useFileRates && { useFileRates }),
    },
  };
}

/** What the database gives has methods, which no process can be sent. */
const plain = <Value>(value: Value): Value =>
  value === undefined ? value : (JSON.parse(JSON.stringify(value)) as Value);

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
  const { payDate } = wanted;
  const account = ctx.company.agentId ?? ctx.company._id;
  const { file: received, sheet, gone } = sent;
  const paidDays = daysInPaidMonths(ofSheet, wanted.freq);
  const parsed = await parseFile(
    received,
    { name: received.name, sheet, paidDays },
    { account, gone },
  );
  const { read, freq, arrears, proposed } = await withReader({ account, gone }, async (ask) => {
    const found = await readFile(ctx, sent, parsed, ask);
    const own = (sent.isFreqGuessed && freqOfPeople(found)) || wanted.freq;
    const last = own === wanted.freq ? lastWanted : await lastFor(own);
    // "This pay period" is also what the desktop sends before anybody has chosen.
    const paidLater = sent.arrears || (found.saved?.arrears ?? 0);
    const has = (target: ImportTarget) =>
      found.suggestion.mapping.columns.some((column) => column.target === target);
    const file = {
      dates: [...found.survey.dates],
      areWeekEnds: has("periodEnd") && !has("periodStart") && !has("date"),
      above: found.above,
      headers: found.headers,
      names: namesOf({ ...found.table, name: sent.file.name }),
    };
    const payment = { payDate, freq: own, arrears: paidLater };
    const { headers, sample, survey, remarks, proposed: columns } = found;
    const { period, mapping } = await ask("findPeriod", {
      file,
      payment,
      last: plain(last?.period),
      described: { headers, sample, survey, remarks, proposed: columns },
      isSaved: found.saved !== null,
    });
    const suggestion = { ...found.suggestion, mapping };
    return { read: { ...found, suggestion }, freq: own, arrears: paidLater, proposed: period };
  });
  sent.gone.throwIfAborted();
  const { table, saved, suggestion, survey } = read;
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
