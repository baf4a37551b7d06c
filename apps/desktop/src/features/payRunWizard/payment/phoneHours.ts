/** Hours that the employer entered on the phone. `hoursPaidBefore` and `unusedHours` compare them with payments. */
import type { Json } from "@quorvex/contracts/api/route";
import type { MobileHours, MobileHoursAnswer } from "@quorvex/contracts/api/timesheetImports";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";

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

/** True if the employer has entered 0 hours for the payday's period or the one before it. */
export function saidNoHours(entered: readonly EnteredHours[] = [], paymentDate: Day): boolean {
  return entered.some(
    ({ hours, start, end }) =>
      hours === 0 && addDays(end, daysBetween(start, end) + 1) >= paymentDate,
  );
}
