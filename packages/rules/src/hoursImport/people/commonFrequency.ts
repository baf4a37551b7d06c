/** How often the people of an hours file are paid. */
import type { Employee } from "@quorvex/contracts/employee";
import type { ImportFrequency } from "@quorvex/contracts/hoursImport";
import { normaliseFreq } from "../../calendar/payPeriods.ts";
import { employeeFinder, type Matchable } from "./matchEmployees.ts";
import { IMPORT_FREQS, isOneOf } from "../cells/vocabulary.ts";

/** The pay frequency of everybody in the file. Undefined if they have several, or if nobody is known. */
export function commonFrequency(
  { payrollIds, ninos }: { payrollIds: Iterable<string>; ninos: Iterable<string> },
  employees: readonly (Matchable & Pick<Employee, "payrollType">)[],
): ImportFrequency | undefined {
  const find = employeeFinder(employees);
  const people = [
    ...Array.from(payrollIds, (payrollId) => find({ payrollId, nino: null })),
    ...Array.from(ninos, (nino) => find({ payrollId: null, nino })),
  ];
  const found = people.flatMap(({ employee }) =>
    employee ? [normaliseFreq(employee.payrollType)] : [],
  );
  const [freq, ...others] = new Set(found);
  return others.length === 0 && isOneOf(IMPORT_FREQS, freq) ? freq : undefined;
}
