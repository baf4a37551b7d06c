/** Inbox notifications for a team member's request to remove an employee. */
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import { Teams } from "../../../records/accounts/teams.ts";
import { Users } from "../../../records/accounts/users.ts";
import { raise, resolve } from "../../../core/notifications/notify.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { employeeName } from "../employeeName.ts";

/**
 * Given only to the result for the member; the owner's item is raised without a time limit.
 */
const RESULT_DAYS = 30;

/**
 * One key per employee, used both to raise the owner's item and to resolve it. If the two ever
 * differed, the item would stay open after the decision.
 */
function requestKey({ _id }: EmployeeRecord): string {
  return `empdel:${String(_id)}`;
}

function profileLink({ _id }: EmployeeRecord): string {
  return `/employee/${String(_id)}`;
}

export interface AskedRemoval {
  employee: EmployeeRecord;
  company: CompanyRecord;
  actorId: AnyId;
  memberEmail: string;
}

export async function _tellOwner(asked: AskedRemoval): Promise<void> {
  const { employee, company, actorId, memberEmail } = asked;
  const { agentId, companyName = "" } = company;
  // Only the type is needed, to address the item; if no user is found, "agent" is assumed.
  const owner = await Users.findById(agentId).select("type").lean();
  await raise({
    agentId,
    companyId: company._id,
    actorId,
    audience: "user",
    recipientId: agentId,
    recipientType: owner?.type ?? "agent",
    channel: "team.employee_delete_request",
    code: "employee_delete_request",
    severity: "warning",
    params: {
      employeeName: employeeName(employee),
      memberEmail,
      companyName,
      employeeId: String(employee._id),
    },
    link: profileLink(employee),
    dedupeKey: requestKey(employee),
  });
}

/**
 * Resolves the owner's inbox item and notifies the requester, unless the company has been transferred since.
 */
export async function _tellMember(
  employee: EmployeeRecord,
  { _id: companyId, agentId, companyName = "" }: CompanyRecord,
  code: "employee_delete_approved" | "employee_delete_rejected",
  actorId: AnyId,
): Promise<void> {
  // Comes before the recipient check, so the owner's item is resolved even when nobody is
  // notified.
  await resolve({ agentId, dedupeKey: requestKey(employee) });
  const recipientId = employee.deletionRequest?.requestedBy;
  // The membership is looked up under the company's current agent. After a transfer the requester
  // is normally not in that agent's team, and nothing is sent.
  if (!recipientId || !(await Teams.exists({ _id: recipientId, agentId }))) return;
  // The time in the key keeps results apart: a rejection and a later approval for the same
  // employee are two items.
  await raise({
    agentId,
    companyId,
    actorId,
    audience: "user",
    recipientId,
    recipientType: "team",
    channel: "team.employee_delete_result",
    code,
    severity: "info",
    params: { employeeName: employeeName(employee), companyName },
    link: code === "employee_delete_rejected" ? profileLink(employee) : null,
    dedupeKey: `empdel-result:${String(employee._id)}:${Date.now()}`,
    ttlDays: RESULT_DAYS,
  });
}
