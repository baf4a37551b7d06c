/**
 * The entries of a phone import, checked on every read against the records of the moment, like the hours of a
 * file. What is stored is only what the employer entered.
 */
import type { ImportPeriod } from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { phoneTotals } from "@quorvex/rules/hoursImport/totals/employeeTotals";
import type { Types } from "mongoose";
import {
  type TimesheetImportEmployee,
  TimesheetImportEmployees,
} from "../../../records/workforce/timesheetImportEmployees.ts";
import type { TimesheetImportRecord } from "../../../records/workforce/timesheetImports.ts";
import type { ImportContext } from "../importContext.ts";
import { factsFor, importEmployees } from "../mapping/companyFacts.ts";
import { enteredCenti } from "../phoneEntries.ts";
import { unpaidEntries } from "./unpaidEntries.ts";

type StoredTotals = TimesheetImportEmployee & { _id: Types.ObjectId };

function isComplete(period?: ImportPeriod): period is ImportPeriod & DayRange {
  return Boolean(period?.start && period.end);
}

/**
 * Sorted by name, without hours that are paid and corrections of them: on a later payday, days would be paid again.
 * People who are gone keep their entry as it is.
 */
export async function checkedPhoneTotals(
  ctx: ImportContext,
  { _id, period }: Pick<TimesheetImportRecord, "_id" | "period">,
): Promise<TimesheetImportEmployee[]> {
  const entered = await TimesheetImportEmployees.find({ importId: _id })
    .sort({ name: 1, _id: 1 })
    .lean<StoredTotals[]>();
  if (!isComplete(period)) return entered;
  const unpaid = await unpaidEntries(ctx.company, entered, { periodOf: () => period });
  const entries = unpaid.flatMap(({ isCorrection, ...entry }) => (isCorrection ? [] : [entry]));
  const ids = entries.map(({ employeeId }) => employeeId);
  const employees = await importEmployees(ctx.company._id, ids);
  const facts = await factsFor(ctx, employees, period, new Set());
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  return entries.map((entry) => {
    const employee = byId.get(String(entry.employeeId));
    if (!employee) return entry;
    return { ...entry, ...phoneTotals(employee, enteredCenti(entry), facts) } as StoredTotals;
  });
}
