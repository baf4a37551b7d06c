/** Hours that the employer entered on the phone, beside what the run pays. */
import type { Json } from "@quorvex/contracts/api/route";
import type { MobileHours, MobileHoursAnswer } from "@quorvex/contracts/api/timesheetImports";
import type { Day } from "@quorvex/contracts/payPeriod";
import { payrollOf } from "@quorvex/rules/statutory/paidPeriods";
import type { RowWithUsual } from "./followRecord.ts";
import type { Facts } from "./runRow.ts";

export type PhoneImport = Json<MobileHours>;
type NotWorked = Json<MobileHoursAnswer>["notWorked"][number];

/** One employee's hours of one pay period. */
export interface EnteredHours {
  importId: string;
  /** Undefined if there is nothing to import. */
  phoneImport?: PhoneImport;
  hours: number;
  start: Day;
  end: Day;
}

/** The oldest period first. */
export function phoneImportsOf(answer: Json<MobileHoursAnswer> | undefined): PhoneImport[] {
  return [...(answer?.earlier ?? []), ...(answer?.items ?? [])].toSorted((a, b) =>
    (a.period.start ?? "") < (b.period.start ?? "") ? -1 : 1,
  );
}

export function enteredByEmployee(
  imports: readonly PhoneImport[],
  notWorked: readonly NotWorked[] = [],
): ReadonlyMap<string, EnteredHours[]> {
  const byEmployee = new Map<string, EnteredHours[]>();
  const all: (NotWorked & Pick<EnteredHours, "phoneImport">)[] = [
    ...imports.map((phoneImport) => ({ ...phoneImport, phoneImport })),
    ...notWorked,
  ];
  for (const { importId, phoneImport, period, people } of all) {
    const { start = "", end = "" } = period;
    for (const { employeeId, hours } of people) {
      const entered = { importId, phoneImport, hours, start, end };
      byEmployee.set(employeeId, [...(byEmployee.get(employeeId) ?? []), entered]);
    }
  }
  return byEmployee;
}

/** True if the period was paid by the hour, so that a later salary doesn't cover its hours. */
function wasPaidByTheHour({ start }: EnteredHours, { recentPayrolls }: Facts): boolean {
  const paid = payrollOf(start, recentPayrolls);
  return paid !== undefined && !paid.dayPay && paid.typedPay?.salary === undefined;
}

/**
 * The entered hours that the payment leaves out. Where it pays an earlier period's hours, the employer pays in
 * arrears, and the newer hours are for the next payday.
 */
export function unusedHours(
  { row, usual }: RowWithUsual,
  facts: Facts | undefined,
  entered: readonly EnteredHours[] = [],
): EnteredHours[] {
  if (row.supplementary) return [];
  if (row.salaryType !== "hourly") {
    return facts ? entered.filter((one) => wasPaidByTheHour(one, facts)) : [];
  }
  const used = entered.find(({ importId }) => importId === row.timesheetImportId);
  const isUsual = row.workingHours === usual.workingHours;
  return entered.filter((one) => {
    // Imported hours can be the same as those of another period, and so can the usual ones.
    const isLate = isUsual && facts !== undefined && wasPaidByTheHour(one, facts);
    const isPaid = one === used || (!row.hourLines && !isLate);
    if (isPaid && one.hours === (row.workingHours ?? 0)) return false;
    // The employer has corrected the hours since, unless the user did.
    if (one === used) return !row.linesEdited;
    return !used || one.start < used.start;
  });
}
