/** The previewed hours of an import as rows for a pay run. Nothing is paid here: the pay run computes them again. */
import { setImmediate as nextTurn } from "node:timers/promises";
import type {
  EmployeeTotals,
  ImportApplied,
  NmwOverrideReason,
} from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { MinimumWageConfig } from "@quorvex/contracts/taxYearConfig";
import {
  type BuiltRow,
  buildApply,
  canDecide,
  newSalaryIn,
  payBeside,
  reasonsForNothing,
  type NmwOverride,
} from "@quorvex/rules/hoursImport/totals/buildApply";
import { hoursPaidBySalary } from "@quorvex/rules/hoursImport/totals/employeeTotals";
import { notesOf } from "@quorvex/rules/hoursImport/beside/rowNotes";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import { isRecordId } from "../../../platform/database/recordId.ts";
import {
  type TimesheetImportEmployee,
  TimesheetImportEmployees,
} from "../../../records/workforce/timesheetImportEmployees.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../../records/workforce/timesheetImports.ts";
import { TimesheetMappings } from "../../../records/workforce/timesheetMappings.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import { findImport, type ImportContext, READY } from "../importContext.ts";
import { notLocked } from "../importLock.ts";
import { importEmployees, recordKey, type StoredImportEmployee } from "../mapping/companyFacts.ts";
import { isWaitingFromPhone, noteEntriesRead } from "../phoneEntries.ts";
import { checkedPhoneTotals } from "../reads/phoneTotals.ts";
import { refusedPeople } from "../reads/refusedPeople.ts";
import { peopleWithoutRecord } from "../reads/withoutRecord.ts";
import { TimesheetError } from "../refusals.ts";
import { MOST_CODES_KEPT } from "../upload/lastPaidFile.ts";
import { keepRate } from "./keepRate.ts";

const MOST_OVERRIDES = 2_000;
/** Above the note's limit, so that an overlong note is refused instead of silently truncated. */
const NOTE_READ = 600;
/** The employees that are priced in one turn of the event loop. */
const PRICED_AT_ONCE = 200;

export interface ApplyChoices {
  useFileRates: boolean;
  saveRates: boolean;
  /** The file's new salaries are paid, if its rates are. */
  paysSalaries: boolean;
  useHolidayRates: boolean;
  /** By employee id. */
  overrides: ReadonlyMap<string, NmwOverride>;
  /** Ids of the employees whose hours are paid although they are for another pay frequency. */
  otherFrequency: ReadonlySet<string> | "everybody";
}

export function readOverrides(sent: unknown): Map<string, NmwOverride> {
  const items = Array.isArray(sent) ? (sent as unknown[]).slice(0, MOST_OVERRIDES) : [];
  return new Map(
    items.flatMap((item) => {
      const { employeeId, reason, note } = { ...(item as Record<string, unknown> | null) };
      const override = {
        reason: textOf(reason),
        note: typeof note === "string" ? note.slice(0, NOTE_READ) : "",
      };
      return isRecordId(employeeId) ? [[employeeId.toLowerCase(), override] as const] : [];
    }),
  );
}

/** Includes employees whose errors the file's rates or a choice of the clerk may settle. */
function isCandidate({ applicable, issues }: EmployeeTotals): boolean {
  return applicable || (issues.some(({ level }) => level === "error") && canDecide(issues));
}

export function readIds(sent: unknown): Set<string> {
  const items = Array.isArray(sent) ? (sent as unknown[]).slice(0, MOST_OVERRIDES) : [];
  return new Set(items.filter(isRecordId).map((id) => id.toLowerCase()));
}

function hasChanged(totals: TimesheetImportEmployee, employee: StoredImportEmployee): boolean {
  return Boolean(totals.recordKey) && totals.recordKey !== recordKey(employee);
}

interface Judged {
  totals: TimesheetImportEmployee;
  employee?: StoredImportEmployee;
  built: BuiltRow | { ok: false; code: string; params: Record<string, unknown> };
}

function judge(
  totals: TimesheetImportEmployee,
  employee: StoredImportEmployee | undefined,
  choices: ApplyChoices,
  facts: { period: { start: Day }; nmwBlocks: readonly MinimumWageConfig[] },
): Judged {
  const skip = (code: string): Judged => ({ totals, built: { ok: false, code, params: {} } });
  if (!employee) return skip("EMPLOYEE_NOT_FOUND");
  if (hasChanged(totals, employee)) return skip("EMPLOYEE_CHANGED");
  const { useFileRates, saveRates, useHolidayRates: useHolidayRate, overrides } = choices;
  const { otherFrequency } = choices;
  const isChosen = otherFrequency === "everybody" || otherFrequency.has(String(totals.employeeId));
  if (!isChosen && totals.issues.some(({ code }) => code === "OTHER_FREQUENCY")) {
    return skip("OTHER_FREQUENCY");
  }
  const override = overrides.get(String(totals.employeeId)) ?? null;
  const agg = { ...totals, applicable: true };
  const chosen = { useFileRates, saveRates, useHolidayRate, override };
  return { totals, employee, built: buildApply({ agg, emp: employee, ...chosen, ...facts }) };
}

/**
 * Stores the choices only if the preview is still the one that was read. A concurrent mapping run replaces
 * it, and rows from two previews must never be mixed.
 */
async function keepChoices(
  { _id, previewId }: TimesheetImportRecord,
  { useFileRates, saveRates }: ApplyChoices,
): Promise<void> {
  const { matchedCount } = await TimesheetImports.updateOne(
    { _id, status: { $in: READY }, previewId: previewId ?? null, ...notLocked() },
    { useFileRates, saveRates },
  );
  if (matchedCount === 0) throw new TimesheetError("TIMESHEET_IMPORT_STATE");
}

function answerOf(importId: string, judged: readonly Judged[], choices: ApplyChoices) {
  const answer: ImportApplied = { rows: [], skipped: [], rateUpdates: [], overrides: [] };
  for (const { totals, built } of judged) {
    const { name } = totals;
    const employeeId = String(totals.employeeId);
    if (!built.ok) {
      answer.skipped.push({ employeeId, name, code: built.code, params: built.params });
      continue;
    }
    answer.rows.push({ ...built.row, timesheetImportId: importId });
    const override = choices.overrides.get(employeeId);
    if (override && built.isOverridden) {
      answer.overrides.push({ employeeId, reason: override.reason as NmwOverrideReason });
    }
  }
  return answer;
}

function leftOutOf(
  people: readonly TimesheetImportEmployee[],
  judged: readonly Judged[],
): ImportApplied["skipped"] {
  const found = [
    // `skipped` has their reasons.
    ...judged.map(({ totals, built }) => {
      return { totals, issues: built.ok ? [] : payBeside(built, totals) };
    }),
    ...people.map((totals) => ({ totals, issues: reasonsForNothing(totals) })),
  ];
  return found.flatMap(({ totals: { employeeId, name }, issues }) =>
    issues.map(({ code, params }) => ({ employeeId: String(employeeId), name, code, params })),
  );
}

function inSalaryOf(people: readonly TimesheetImportEmployee[]) {
  return people.flatMap(({ employeeId, name, ...totals }) => {
    // Another salary in the file is no reason to leave them out.
    const isPaid = reasonsForNothing(totals).every(({ code }) => code === "PAY_DIFFERS");
    const hours = isPaid ? hoursPaidBySalary(totals) : 0;
    return hours > 0 ? [{ employeeId: String(employeeId), name, hours }] : [];
  });
}

/** The new salary is paid, so nobody has to type it. */
function withoutRise({ issues, ...totals }: TimesheetImportEmployee): TimesheetImportEmployee {
  return { ...totals, issues: issues.filter((issue) => newSalaryIn([issue]) === undefined) };
}

async function totalsOf(
  ctx: ImportContext,
  imp: TimesheetImportRecord,
): Promise<TimesheetImportEmployee[]> {
  if (isWaitingFromPhone(imp)) {
    await noteEntriesRead(imp._id);
    return checkedPhoneTotals(ctx, imp);
  }
  return TimesheetImportEmployees.find({ importId: imp._id })
    .select("-rowNos -normalDays -entries.rows")
    .sort({ name: 1, _id: 1 })
    .batchSize(1_000)
    .lean<TimesheetImportEmployee[]>();
}

export async function apply(
  ctx: ImportContext,
  importId: unknown,
  choices: ApplyChoices,
): Promise<{ imp: TimesheetImportRecord; applied: ImportApplied }> {
  const imp = await findImport(ctx, importId);
  const { start } = imp.period ?? {};
  if (!READY.includes(imp.status) || !start) throw new TimesheetError("TIMESHEET_IMPORT_STATE");
  const found = await totalsOf(ctx, imp);
  const paysSalaries = choices.useFileRates && choices.paysSalaries;
  const raised = paysSalaries ? found.filter(({ issues }) => newSalaryIn(issues)) : [];
  const everybody = paysSalaries ? found.map(withoutRise) : found;
  const candidates = everybody.filter(isCandidate);
  const ids = [...candidates, ...raised].map(({ employeeId }) => employeeId);
  const employees = await importEmployees(ctx.company._id, ids);
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  const facts = { period: { start }, nmwBlocks: nmwBlocks(currentRates()) };
  const judged: Judged[] = [];
  for (const totals of candidates) {
    judged.push(judge(totals, byId.get(String(totals.employeeId)), choices, facts));
    // Sequential on purpose, to yield to the event loop.
    if (judged.length % PRICED_AT_ONCE === 0) await nextTurn();
  }
  await keepChoices(imp, choices);
  const applied = answerOf(String(imp._id), judged, choices);
  const others = everybody.filter((totals) => !isCandidate(totals));
  const refused = imp.source === "file" ? await refusedPeople(ctx.company._id, imp._id) : [];
  const leftOut = [
    ...leftOutOf(others, judged),
    ...refused.map(({ level: _level, ...reason }) => reason),
  ];
  const inSalary = inSalaryOf(others);
  if (leftOut.length > 0) applied.leftOut = leftOut;
  if (inSalary.length > 0) applied.inSalary = inSalary;
  const withoutRecord = await peopleWithoutRecord(imp._id);
  if (withoutRecord.length > 0) applied.withoutRecord = withoutRecord;
  const notes = notesOf(everybody);
  if (notes.length > 0) applied.notes = notes;
  for (const { totals, employee, built } of judged) {
    const rateUpdate = built.ok ? built.rateUpdate : null;
    // Sequential: few employees have a new rate.
    if (
      employee &&
      rateUpdate &&
      (await keepRate(totals, employee, { hourlyPrice: rateUpdate.to }))
    ) {
      applied.rateUpdates.push({ employeeId: String(employee._id), ...rateUpdate });
    }
  }
  for (const totals of raised) {
    const employeeId = String(totals.employeeId);
    const employee = byId.get(employeeId);
    const to = newSalaryIn(totals.issues) ?? 0;
    (applied.newSalaries ??= []).push({ employeeId, salary: to });
    const isNew = employee && employee.fixedSalary !== to && !hasChanged(totals, employee);
    if (choices.saveRates && isNew && (await keepRate(totals, employee, { fixedSalary: to })))
      applied.rateUpdates.push({ employeeId, from: employee.fixedSalary ?? null, to });
  }
  if (imp.mappingId) {
    // Whose hours they are, and what a pay code means, is asked once, and a corrected answer mustn't come back.
    const { people, payCodes = [] } = imp.mapping ?? {};
    const used = {
      lastUsedAt: new Date(),
      ...(people && { people, peopleAt: imp.updatedAt }),
      ...(payCodes.length > 0 && payCodes.length <= MOST_CODES_KEPT && { payCodes }),
    };
    await TimesheetMappings.updateOne({ _id: imp.mappingId }, used);
  }
  return { imp, applied };
}
