/** Hours that the employer entered on the phone. `owedHours` compares them with payments. */
import type { Json } from "@quorvex/contracts/api/route";
import type { MobileHours, MobileHoursAnswer } from "@quorvex/contracts/api/timesheetImports";
import type { Day } from "@quorvex/contracts/payPeriod";

export type PhoneImport = Json<MobileHours>;
type NotWorked = Json<MobileHoursAnswer>["notWorked"][number];

/** One employee's hours of one pay period. */
export interface EnteredHours {
  importId: string;
  hours: number;
  start: Day;
  end: Day;
}

const byStart = ({ period: a }: NotWorked, { period: b }: NotWorked) =>
  (a.start ?? "").localeCompare(b.start ?? "");

/** The oldest period first. */
export function phoneImportsOf(answer: Json<MobileHoursAnswer> | undefined): PhoneImport[] {
  return [...(answer?.earlier ?? []), ...(answer?.items ?? [])].toSorted(byStart);
}

export function enteredByEmployee(
  imports: readonly PhoneImport[],
  notWorked: readonly NotWorked[] = [],
): ReadonlyMap<string, EnteredHours[]> {
  const byEmployee = new Map<string, EnteredHours[]>();
  for (const { importId, period, people } of [...imports, ...notWorked].toSorted(byStart)) {
    const { start = "", end = "" } = period;
    for (const { employeeId, hours } of people) {
      const entered = { importId, hours, start, end };
      byEmployee.set(employeeId, [...(byEmployee.get(employeeId) ?? []), entered]);
    }
  }
  return byEmployee;
}
