import type { Employee } from "@quorvex/contracts/employee";

/** Earlier payrolls that are held at one time: those of 1,000 people paid monthly. */
const HISTORY_AT_ONCE = 25_000;
/** In the two tax years that are read; the other frequencies have fewer. */
const EARLIER_PAYROLLS: Readonly<Partial<Record<string, number>>> = { W1: 106, W2: 54, W4: 28 };
const MONTHLY_PAYROLLS = 24;

/**
 * People in parts whose payroll history can be held at one time. As many people paid weekly have four times as many
 * payrolls, which would fill the process.
 */
export function historyParts<T>(
  people: readonly T[],
  employeeOf: (person: T) => Pick<Employee, "payrollType">,
): T[][] {
  const parts: T[][] = [];
  let room = 0;
  for (const person of people) {
    const payrolls = EARLIER_PAYROLLS[employeeOf(person).payrollType ?? ""] ?? MONTHLY_PAYROLLS;
    if (payrolls > room) {
      parts.push([]);
      room = HISTORY_AT_ONCE;
    }
    parts.at(-1)?.push(person);
    room -= payrolls;
  }
  return parts;
}
