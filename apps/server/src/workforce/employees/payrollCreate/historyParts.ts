import type { Employee } from "@quorvex/contracts/employee";

/** The most earlier payrolls to hold in memory at once: those of 200 monthly-paid employees. */
const HISTORY_AT_ONCE = 5_000;
/** Payrolls per employee in the two tax years that are loaded. The other frequencies have fewer. */
const EARLIER_PAYROLLS: Readonly<Partial<Record<string, number>>> = { W1: 106, W2: 54, W4: 28 };
const MONTHLY_PAYROLLS = 24;
/** What is read of one payroll. */
const PAYROLL_BYTES = 1_700;

type Person = Pick<Employee, "payrollType">;

const payrollsOf = ({ payrollType }: Person): number =>
  EARLIER_PAYROLLS[payrollType ?? ""] ?? MONTHLY_PAYROLLS;

/** The size of their payroll history in the database, at most. */
export function historyBytes(people: readonly Person[]): number {
  return people.reduce((sum, person) => sum + payrollsOf(person) * PAYROLL_BYTES, 0);
}

/**
 * Splits employees into chunks whose payroll history fits in memory. Weekly-paid employees have four times as
 * many payrolls as monthly-paid ones. `inMemory` is the number of chunks that the caller holds at once.
 */
export function historyParts<T>(
  people: readonly T[],
  employeeOf: (person: T) => Person,
  inMemory = 1,
): T[][] {
  const parts: T[][] = [];
  let room = 0;
  for (const person of people) {
    const payrolls = payrollsOf(employeeOf(person));
    if (payrolls > room) {
      parts.push([]);
      room = HISTORY_AT_ONCE / inMemory;
    }
    parts.at(-1)?.push(person);
    room -= payrolls;
  }
  return parts;
}
