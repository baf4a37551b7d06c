/**
 * Applies a mapping to an import's rows and totals them per employee. Works in chunks, so that a file of
 * 150,000 rows doesn't block other requests.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { PeopleInFile } from "@quorvex/contracts/api/timesheetImports";
import type {
  ColumnMapping,
  EmployeeTotals,
  ImportFrequency,
  ImportPeriodSource,
  ImportPreview,
  ImportSummary,
  MappedPerson,
  PayCodeFound,
} from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { isBlank } from "@quorvex/rules/hoursImport/cellValues";
import { checkMapping } from "@quorvex/rules/hoursImport/checkMapping";
import { cleanMapping } from "@quorvex/rules/hoursImport/cleanMapping";
import { checkPeriod } from "@quorvex/rules/hoursImport/importPeriod";
import { chosenPeople } from "@quorvex/rules/hoursImport/namedPeople";
import { normalizeRows, type RowsToRead } from "@quorvex/rules/hoursImport/normalizeRows";
import { HoursValidation, importSummary } from "@quorvex/rules/hoursImport/validateRecords";
import { IMPORT_FREQS, isOneOf } from "@quorvex/rules/hoursImport/vocabulary";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { inPrivateFolder } from "../../../platform/privateFolder.ts";
import { settings } from "../../../platform/settings.ts";
import { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import { TimesheetImportEmployees } from "../../../records/workforce/timesheetImportEmployees.ts";
import {
  importExpiry,
  type TimesheetImportRecord,
} from "../../../records/workforce/timesheetImports.ts";
import { surveyFile } from "../fileSurvey.ts";
import { headerSignature, headersOf } from "../headerSignature.ts";
import { type ImportContext, namesOf } from "../importContext.ts";
import { ImportLock } from "../importLock.ts";
import { loadRow, loadRows, storeMeanings } from "../importRows.ts";
import { firstRows, type PackedRows, rowsInParts } from "../reading/packedRows.ts";
import { TimesheetError } from "../refusals.ts";
import { factsFor, importEmployees, recordKey, type StoredImportEmployee } from "./companyFacts.ts";
import { importHolidayRates, withHolidayRate } from "./holidayRates.ts";
import { peopleInFile } from "./peopleInFile.ts";

/** Unvalidated input from a client or a saved mapping. */
export interface MappingRequest {
  mapping: unknown;
  start: unknown;
  end: unknown;
  freq: unknown;
  /** The rows of an import that has just been uploaded; otherwise they are read back. */
  rows?: PackedRows;
  source?: ImportPeriodSource;
}

interface CheckedRequest {
  mapping: ColumnMapping;
  headers: string[];
  period: DayRange & { freq: ImportFrequency };
}

const PERIOD_CODE = {
  PERIOD_INVALID: "TIMESHEET_PERIOD_INVALID",
  PERIOD_LENGTH: "TIMESHEET_PERIOD_LENGTH",
  PERIOD_FREQ: "TIMESHEET_FREQ_INVALID",
} as const;

/** The ids come from a client. */
async function areOfCompany(companyId: Types.ObjectId, people: readonly MappedPerson[]) {
  const employees = await importEmployees(companyId);
  const ids = new Set(employees.map(({ _id }) => idText(_id)));
  return people.every(({ employeeId }) => employeeId === null || ids.has(employeeId));
}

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
  const mapping = cleanMapping(request.mapping as ColumnMapping);
  if (mapping.people && !(await areOfCompany(imp.companyId, mapping.people)))
    throw new TimesheetError("TIMESHEET_MAPPING_INVALID", { problems: ["MAPPING_PEOPLE"] });
  return {
    mapping,
    headers,
    period: { start: start as Day, end: end as Day, freq },
  };
}

/** The employees that one turn of the event loop adds up, or one write stores; each can have a long list of rows. */
const EMPLOYEES_AT_ONCE = 50;

async function addUp(
  ctx: ImportContext,
  validation: HoursValidation,
  employees: readonly StoredImportEmployee[],
  payDate: Day | undefined,
): Promise<EmployeeTotals[]> {
  const byId = new Map(employees.map((employee) => [idText(employee._id), employee]));
  const totals: EmployeeTotals[] = [];
  for (const one of validation.employeeTotals()) {
    totals.push(one);
    // Sequential on purpose, to yield to the event loop.
    if (totals.length % EMPLOYEES_AT_ONCE === 0) await nextTurn();
  }
  if (payDate === undefined) return totals;
  const people = totals.flatMap((one) => {
    const employee = byId.get(idText(one.employeeId));
    return employee ? { totals: one, employee } : [];
  });
  const rates = await importHolidayRates(ctx.company._id, people, payDate);
  return totals.map((one) => {
    const employee = byId.get(idText(one.employeeId));
    return employee ? withHolidayRate(one, employee, rates.get(idText(one.employeeId))) : one;
  });
}

async function replaceTotals(
  imp: TimesheetImportRecord,
  totals: readonly EmployeeTotals[],
  employees: readonly StoredImportEmployee[],
  lock: ImportLock,
): Promise<void> {
  const byId = new Map(employees.map((employee) => [idText(employee._id), employee]));
  const { _id: importId, companyId } = imp;
  const expiresAt = importExpiry();
  await lock.hold();
  await TimesheetImportEmployees.deleteMany({ importId });
  for (let from = 0; from < totals.length; from += EMPLOYEES_AT_ONCE) {
    const part = totals.slice(from, from + EMPLOYEES_AT_ONCE).map((one) => {
      const employee = byId.get(idText(one.employeeId));
      const seen = employee && recordKey(employee);
      return { importId, companyId, ...one, recordKey: seen ?? null, expiresAt };
    });
    await lock.hold();
    await TimesheetImportEmployees.collection.insertMany(part, { ordered: false });
  }
}

async function writeMeanings(
  imp: TimesheetImportRecord,
  rows: PackedRows,
  { mapping, headers, period, people }: CheckedRequest & Pick<RowsToRead, "people">,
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
  checked: CheckedRequest,
  { rows, source = "user" }: MappingRequest & { rows: PackedRows },
  lock: ImportLock,
): Promise<{ summary: ImportSummary; codes: PayCodeFound[]; people: PeopleInFile | undefined }> {
  const { mapping, headers, period } = checked;
  const survey = await surveyFile(rows, headers, mapping);
  const employees = await importEmployees(ctx.company._id);
  const { _id, file, period: proposed } = imp;
  const isUndated = survey.dates.size === 0;
  const imported = { _id, file, period: proposed, isUndated };
  const facts = await factsFor(ctx, employees, period, survey.ninos, imported);
  const people = mapping.people && chosenPeople(mapping.people, facts.employees);
  const { layout, columns } = mapping;
  const hasMultipliers = columns.some(({ target }) => target === "multiplier");
  const above = await firstRows(rows, (mapping.format.headerRow ?? 1) - 1);
  const names = namesOf(imp.file);
  const linesAbove = [...above, ...names.map((name) => [name])].map((cells) =>
    cells.filter((cell) => !isBlank(cell)).join(" "),
  );
  const validation = new HoursValidation({
    ...facts,
    people,
    layout,
    hasMultipliers,
    titles: [...above.flat(), ...names],
    linesAbove,
    companyName: ctx.company.companyName,
    payDate: imp.period?.payDate,
    headers,
    columns,
  });
  await writeMeanings(imp, rows, { ...checked, people }, validation, lock);
  const totals = await addUp(ctx, validation, employees, imp.period?.payDate);
  await replaceTotals(imp, totals, employees, lock);
  const summary = importSummary(validation.rowCounts, totals);
  const { payDate, arrears = 0 } = imp.period ?? {};
  await lock.finish({
    mapping,
    template: mapping.template,
    headers,
    headerSignature: headerSignature(headers),
    period: { ...(payDate && { payDate }), arrears, ...period, source },
    summary,
  });
  return { summary, codes: survey.codes, people: peopleInFile(survey, mapping, employees) };
}

/** Limits memory and disk: each running task has its file's rows on the disk, as does each one waiting after an upload. */
const runs = new AccountTaskLimit({ atOnce: 4, maxWaiting: 20 });

/** Refuses an invalid mapping or period before changing the import. */
export async function runMapping(
  ctx: ImportContext,
  imp: TimesheetImportRecord,
  request: MappingRequest,
): Promise<{
  preview: ImportPreview;
  codes: PayCodeFound[];
  people: PeopleInFile | undefined;
}> {
  const checked = await checkRequest(imp, request);
  return runs.run(ctx.company.agentId ?? ctx.company._id, async () => {
    const lock = await ImportLock.take(imp._id);
    try {
      const { summary, ...found } = await inPrivateFolder(async (folder) => {
        const rows = request.rows ?? (await loadRows(imp._id, folder));
        return run(ctx, imp, checked, { ...request, rows }, lock);
      });
      return { preview: previewOf(summary), ...found };
    } catch (error) {
      await lock.release();
      throw error;
    }
  });
}
