/** The company and the employee that a task, an event or a note is about: access check and names. */
import type { ExpandedSubject, Subject, Template } from "@quorvex/contracts/workspace";
import type { Types } from "mongoose";
import { verifyCompanyAndEmployeeScope } from "../../core/access/companyAccess.ts";
import type { Actor } from "../../core/audit/actor.ts";
import { type Refused, refusedInWords } from "../../platform/requests/refused.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";

type Id = Types.ObjectId;

export type Expanded<Row> = Omit<Row, keyof Subject> & ExpandedSubject<Id>;

const NO_SUBJECT: Subject<Id> = { company: null, employee: null };

export async function checkSubject(
  actor: Actor,
  { company, employee }: Untrusted<Subject>,
): Promise<Subject<Id> | Refused> {
  const scope = await verifyCompanyAndEmployeeScope({
    companyId: company,
    employeeId: employee,
    userId: actor.ownerId,
    userType: actor.ownerType,
  });
  if (!scope.ok) return refusedInWords(scope.status, scope.message);
  return { company: scope.company?._id ?? null, employee: scope.employee?._id ?? null };
}

/**
 * The subject to store for a record with this template. What the body leaves out keeps its
 * `current` value, and access is checked only when the body names a company or an employee.
 */
export async function nextSubject(
  actor: Actor,
  template: Template,
  body: Untrusted<Subject>,
  current: Subject<Id> = NO_SUBJECT,
): Promise<Subject<Id> | Refused> {
  if (template === "default") return NO_SUBJECT;
  if (body.company === undefined && body.employee === undefined) {
    return { company: current.company, employee: current.employee };
  }
  const { company = current.company, employee = current.employee } = body;
  return checkSubject(actor, { company, employee });
}

function distinctIds(ids: readonly (Id | null)[]): string[] {
  return [...new Set(ids.filter(Boolean).map(String))];
}

/**
 * Reads the names for all these rows with at most two queries, and returns the function that puts
 * them into one row. A company or employee that no longer exists becomes null.
 */
async function subjectExpander(rows: readonly Subject<Id>[]) {
  const companyIds = distinctIds(rows.map((row) => row.company));
  const employeeIds = distinctIds(rows.map((row) => row.employee));
  const [companies, employees] = await Promise.all([
    companyIds.length > 0 ? Companies.find({ _id: { $in: companyIds } }, "companyName").lean() : [],
    employeeIds.length > 0
      ? Employees.find({ _id: { $in: employeeIds } }, "firstName lastName").lean()
      : [],
  ]);
  const companyById = new Map(
    companies.map(({ _id, companyName = "" }) => [String(_id), { _id, companyName }]),
  );
  const employeeById = new Map(
    employees.map(({ _id, firstName, lastName }) => [String(_id), { _id, firstName, lastName }]),
  );
  return <Row extends Subject<Id>>(row: Row): Expanded<Row> => ({
    ...row,
    company: companyById.get(String(row.company)) ?? null,
    employee: employeeById.get(String(row.employee)) ?? null,
  });
}

export async function expand<Row extends Subject<Id>>(row: Row): Promise<Expanded<Row>> {
  return (await subjectExpander([row]))(row);
}

export async function expandAll<Row extends Subject<Id>>(rows: readonly Row[]) {
  return rows.map(await subjectExpander(rows));
}

/** The audit snapshots of an update. Both are expanded: a name beside a bare id would show as a change. */
export async function expandChange<Row extends Subject<Id>>(before: Row, after: Row) {
  const expandRow = await subjectExpander([before, after]);
  return { before: expandRow(before), after: expandRow(after) };
}
