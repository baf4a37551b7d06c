/**
 * The P45 that was given out. A correction keeps its id, so that links and the phone show it, and changes nothing else:
 * the employer may have another address or PAYE reference by now.
 */
import { p45Person } from "@quorvex/rules/employment/p45";
import { P45Documents } from "../../../records/documents/p45Documents.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";

export interface Leaver {
  employee: EmployeeRecord;
  company: Pick<CompanyRecord, "_id">;
}

const p45Of = ({ employee, company }: Leaver) => ({ employee: employee._id, company: company._id });

/** The entries of a stored form, for an update that leaves the others as they are. */
export function entriesOf(data: object): Record<string, unknown> {
  return Object.fromEntries(Object.entries(data).map(([name, value]) => [`data.${name}`, value]));
}

/** Nobody who is still employed has a P45. */
export async function withdrawP45(leaver: Leaver): Promise<void> {
  await P45Documents.deleteMany(p45Of(leaver));
}

/** After the leaver's record was edited. */
export async function correctP45(leaver: Leaver): Promise<void> {
  const $set = entriesOf(p45Person(leaver.employee));
  await P45Documents.updateOne(p45Of(leaver), { $set });
}
