/**
 * Applies a mapping to an import's rows and totals them per employee. Works in chunks, so that a file of
 * 150,000 rows doesn't block other requests.
 */
import type { PeopleInFile } from "@quorvex/contracts/api/timesheetImports";
import type {
  ColumnMapping,
  EmployeeTotals,
  ImportFrequency,
  ImportPeriodSource,
  ImportPreview,
  ImportSummary,
  MatchedRow,
  PayCodeFound,
} from "@quorvex/contracts/hoursImport";
import type { RecordId } from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { rateChoicesOf } from "@quorvex/rules/hoursImport/totals/buildApply";
import { cleanMapping } from "@quorvex/rules/hoursImport/columns/cleanMapping";
import { checkPeriod } from "@quorvex/rules/hoursImport/period/importPeriod";
import { importSummary } from "@quorvex/rules/hoursImport/totals/validateRecords";
import { IMPORT_FREQS, isOneOf } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { idText } from "@quorvex/rules/rti/fieldText";
import { inPrivateFolder } from "../../../platform/privateFolder.ts";
import { settings } from "../../../platform/settings.ts";
import { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import { TimesheetImportEmployees } from "../../../records/workforce/timesheetImportEmployees.ts";
import {
  importExpiry,
  type TimesheetImportRecord,
} from "../../../records/workforce/timesheetImports.ts";
import { headerSignature, headersOf } from "../headerSignature.ts";
import type { ImportContext } from "../importContext.ts";
import { ImportLock } from "../importLock.ts";
import { loadRow, loadRows, storeMeanings } from "../importRows.ts";
import type { FileSurvey } from "../reading/fileSurvey.ts";
import { type PackedRows, rowsInParts } from "../reading/packedRows.ts";
import { plain, withReader, withTextId } from "../reading/reader.ts";
import { readingLimits } from "../reading/readingLimits.ts";
import { TimesheetError } from "../refusals.ts";
import { factsFor, importEmployees, recordKey, type StoredImportEmployee } from "./companyFacts.ts";
import { type PersonTotals, withHolidayRates } from "./holidayRates.ts";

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
  /** Undefined if nobody has read the rows since the upload. */
  survey: FileSurvey | undefined;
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

const accountOf = ({ company }: ImportContext) => company.agentId ?? company._id;

async function checkRequest(
  ctx: ImportContext,
  imp: TimesheetImportRecord,
  request: MappingRequest,
): Promise<CheckedRequest> {
  const { headerRow } = answersIn(answersIn(request.mapping)["format"]);
  const wanted = typeof headerRow === "number" ? headerRow : 1;
  const isKnown = wanted === (imp.mapping?.format.headerRow ?? 1);
  const headers = isKnown ? plain(imp.headers) : headersOf(await loadRow(imp._id, wanted));
  const [problems = []] = await withReader({ account: accountOf(ctx) }, (ask) =>
    ask("checkMappings", [{ mapping: request.mapping, headers }]),
  );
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

function withEmployees(
  totals: readonly EmployeeTotals[],
  employees: readonly StoredImportEmployee[],
): PersonTotals[] {
  const byId = new Map(employees.map((employee) => [idText(employee._id), employee]));
  return totals.flatMap((one) => {
    const employee = byId.get(idText(one.employeeId));
    return employee ? { totals: { ...one, employeeId: employee._id }, employee } : [];
  });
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

/** The reading process knows the ids as texts. */
async function writeMeanings(
  imp: TimesheetImportRecord,
  { rows, mapping, employees }: ReadImport,
  matched: PackedRows,
  lock: ImportLock,
): Promise<void> {
  const ids = { importId: imp._id, companyId: imp.companyId };
  const headerRow = mapping.format.headerRow ?? 1;
  const byId = new Map(employees.map(({ _id }) => [idText(_id), _id]));
  const idOf = (id: RecordId | null) => byId.get(idText(id));
  const records = rowsInParts<MatchedRow>(matched);
  try {
    for await (const part of rowsInParts(rows)) {
      const next = await records.next();
      const found = next.done ? [] : next.value.rows;
      for (const record of found) {
        record.employeeId = idOf(record.employeeId) ?? null;
        if (record.refusedFor) record.refusedFor = idOf(record.refusedFor);
      }
      await lock.hold();
      await storeMeanings(ids, part, { headerRow, matched: found });
    }
  } finally {
    // Closes its file.
    await records.return(undefined);
  }
}

export function previewOf(summary: ImportSummary): ImportPreview {
  const maxEmployees = settings().MAX_MULTI_EMPLOYEES;
  return { ...summary, maxEmployees, tooManyEmployees: summary.applicable > maxEmployees };
}

/** What the rows pay. */
function mapRows(
  ctx: ImportContext,
  { _id, file, period: proposed }: TimesheetImportRecord,
  { mapping, headers, period, employees, rows, survey }: ReadImport,
) {
  return withReader({ account: accountOf(ctx) }, async (ask) => {
    const people = employees.map(withTextId);
    const found = survey ?? (await ask("survey", { rows, headers, mapping, employees: people }));
    const imported = { _id, file, period: proposed, isUndated: found.dates.size === 0 };
    const facts = await factsFor(ctx, employees, period, found.ninos, imported);
    const mapped = await ask("mapRows", {
      rows,
      headers,
      mapping,
      facts: { ...facts, employees: facts.employees.map(withTextId) },
      dates: found.dates,
      file: plain(file),
      companyName: ctx.company.companyName,
      payDate: proposed?.payDate,
      maxBytes: 4 * readingLimits().maxUnpacked,
    });
    return { ...mapped, survey: found };
  });
}

async function run(
  ctx: ImportContext,
  imp: TimesheetImportRecord,
  read: ReadImport,
  lock: ImportLock,
): Promise<MappedHours> {
  const { mapping, headers, period, employees } = read;
  const { payDate, arrears = 0 } = imp.period ?? {};
  const { survey, matched, rowCounts, totals } = await mapRows(ctx, imp, read);
  await writeMeanings(imp, read, matched, lock);
  const paid = withEmployees(totals, employees);
  const found =
    payDate === undefined ? paid : await withHolidayRates(ctx.company._id, paid, payDate);
  await replaceTotals(imp, found, lock);
  const summary = importSummary(
    rowCounts,
    found.map((one) => one.totals),
  );
  await lock.finish({
    mapping,
    template: mapping.template,
    headers,
    headerSignature: headerSignature(headers),
    period: { ...(payDate && { payDate }), arrears, ...period },
    summary,
  });
  const choices = rateChoicesOf(found.map(({ totals: agg, employee: emp }) => ({ agg, emp })));
  return {
    preview: { ...previewOf(summary), ...choices },
    codes: survey.codes,
    people: survey.people,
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
  const checked = await checkRequest(ctx, imp, request);
  return runs.run(accountOf(ctx), async () => {
    // Not those of the upload: it may have been a while ago, and records change.
    const employees = await importEmployees(ctx.company._id);
    checkPeople(checked.mapping, employees);
    const lock = await ImportLock.take(imp._id);
    try {
      return await inPrivateFolder(async (folder) => {
        const rows = request.file?.rows ?? (await loadRows(imp._id, folder));
        const survey = request.file?.survey;
        return run(ctx, imp, { ...checked, employees, rows, survey }, lock);
      });
    } catch (error) {
      await lock.release();
      throw error;
    }
  });
}
