/** The company and the employee that a task, an event or a note is about: access check and names. */
import type { ExpandedSubject, Subject, Template } from "@quorvex/contracts/workspace";
import type { Types } from "mongoose";
import { verifyCompanyAndEmployeeScope } from "../../core/access/companyAccess.ts";
import type { Actor } from "../../core/audit/actor.ts";
import { knownNames, type NamingRow } from "../../core/transferLock/knownNames.ts";
import { type Refused, refusedInWords } from "../../platform/requests/refused.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";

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

/** The office whose record it is. Tasks and events name it; for a note the caller says it. */
type Office<Row> = Row extends { agentId: Id } ? [] : [agentId: Id];

/** Returns the function that puts the names into one row. A company or employee that no longer exists becomes null. */
async function subjectExpander(rows: readonly Subject<Id>[], office: [agentId?: Id]) {
  const naming = ({ company, employee, agentId }: Subject<Id> & { agentId?: Id }): NamingRow => ({
    agentId: office[0] ?? agentId,
    company,
    employee,
  });
  const { companyOf, employeeOf } = await knownNames(rows.map(naming));
  return <Row extends Subject<Id>>(row: Row): Expanded<Row> => ({
    ...row,
    company: companyOf(naming(row)),
    employee: employeeOf(naming(row)),
  });
}

export async function expand<Row extends Subject<Id>>(
  row: Row,
  ...office: Office<Row>
): Promise<Expanded<Row>> {
  return (await subjectExpander([row], office))(row);
}

export async function expandAll<Row extends Subject<Id>>(
  rows: readonly Row[],
  ...office: Office<Row>
) {
  return rows.map(await subjectExpander(rows, office));
}

/** The audit snapshots of an update. Both are expanded: a name beside a bare id would show as a change. */
export async function expandChange<Row extends Subject<Id>>(
  before: Row,
  after: Row,
  ...office: Office<Row>
) {
  const expandRow = await subjectExpander([before, after], office);
  return { before: expandRow(before), after: expandRow(after) };
}
