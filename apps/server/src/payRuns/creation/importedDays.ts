/** Payrolls created from imported hours also store the days worked, which later holiday rates depend on. */
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import type { SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import { spanOf } from "@quorvex/rules/calendar/dayRanges";
import { linesTotals } from "@quorvex/rules/hours/hourLines";
import { hoursImportIdsOf } from "@quorvex/rules/hoursImport/cells/importIds";
import { type ImportedDays, importedDays } from "../../workforce/hoursImport/apply/usedImports.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { groupBy } from "../../platform/groupBy.ts";

type Entry = Pick<SentPayRunEntry, "employeeId" | "timesheetImportId" | "hourLines">;

/** Two weeks can be in two files. */
function joined(imported: readonly ImportedDays[]): ImportedDays | undefined {
  const [first, ...others] = imported;
  const period = spanOf(imported.map((one) => one.period));
  if (!first || !period || others.length === 0) return first;
  const worked = groupBy(
    imported.flatMap(({ normalDays = [] }) => normalDays),
    ({ date }) => date,
  );
  const normalDays = [...worked].map(([date, days]) => {
    return { date, centi: days.reduce((sum, { centi }) => sum + centi, 0) };
  });
  const holidayDays = new Set(imported.flatMap((one) => one.holidayDays ?? []));
  return {
    period,
    normalDays: normalDays.toSorted((a, b) => a.date.localeCompare(b.date)),
    holidayDays: [...holidayDays].toSorted(),
  };
}

export async function importedDaysOf(
  companyId: AnyId,
  entries: readonly Entry[],
): Promise<(entry: Entry) => ImportedDays | undefined> {
  const importIds = [...new Set(entries.flatMap(hoursImportIdsOf))];
  const daysIn = await importedDays(companyId, importIds);
  return (entry) =>
    joined(hoursImportIdsOf(entry).flatMap((id) => daysIn(id, entry.employeeId) ?? []));
}

/** Ignores imported days that no longer add up to the hours paid: a user has edited the hours. */
export function withImportedDays(
  payment: PayrollPayment,
  imported: ImportedDays | undefined,
): PayrollPayment {
  if (!imported) return payment;
  const { normalDays = [], holidayDays = [], period } = imported;
  const { holiday, period: payPeriod } = payment;
  const hours = linesTotals(payment.hourLines).hours.normal;
  const isPaid = hours > 0 && hours === normalDays.reduce((sum, { centi }) => sum + centi, 0);
  const isPayPeriod = period.start === payPeriod?.start && period.end === payPeriod.end;
  const [from, to] = [holidayDays.at(0), holidayDays.at(-1)];
  return {
    ...payment,
    ...(isPaid && { hoursByDate: normalDays }),
    ...(!isPayPeriod && { hoursPeriod: period }),
    ...(holiday?.method === "import" && from && to && { holiday: { ...holiday, from, to } }),
  };
}
