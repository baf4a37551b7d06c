/** Work that waits for a removed team member passes to people who can do it. */
import { OPEN_STATUSES } from "@quorvex/contracts/serviceRequest";
import { TASK_ACTIVE } from "@quorvex/rules/reminders/reminderNext";
import type { Actor } from "../../core/audit/actor.ts";
import { type AnyId, isSameId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { type Task, Tasks } from "../../records/office/tasks.ts";
import { ServiceRequests } from "../../records/phone/serviceRequests.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { syncSoon } from "../inbox/reminders/planReminder.ts";
import { type TenantPerson, tenantPeople } from "../shared/tenantPeople.ts";
import { notifyAssigned, taskChanged } from "./taskNotices.ts";

interface Member {
  _id: AnyId;
  agentId: AnyId;
}

async function passOnTask(task: Task, to: TenantPerson, owner: Actor): Promise<void> {
  const assignee = { userId: to.id, userType: to.type, userName: to.name };
  const passed = await Tasks.findOneAndUpdate(
    { _id: task._id, "assignee.userId": task.assignee?.userId },
    { $set: { assignee } },
    { returnDocument: "after" },
  ).lean();
  if (!passed) return;
  syncSoon("task", passed._id);
  taskChanged(passed, { before: task });
  notifyAssigned(owner, passed);
}

async function passOnTasks(member: Member, only?: { $in: AnyId[] }): Promise<void> {
  const tasks = await Tasks.find({
    agentId: member.agentId,
    "assignee.userId": member._id,
    status: { $in: TASK_ACTIVE },
    ...(only && { company: only }),
  }).lean();
  if (tasks.length === 0) return;
  const people = await tenantPeople(member.agentId);
  const owner = people.find(({ type }) => type !== "team");
  if (!owner) return;
  const { id, type, name, email } = owner;
  const actor = { ownerId: id, ownerType: type, ownerName: name, ownerEmail: email, agentId: id };
  const companyIds = tasks.flatMap(({ company }) => company ?? []);
  const companies = await Companies.find({ _id: { $in: companyIds } })
    .select("teamID")
    .lean();
  const colleagues = people.filter((person) => !isSameId(person.id, member._id));
  for (const task of tasks) {
    const company = companies.find((one) => isSameId(one._id, task.company));
    // A task without a company may be about the very colleague who takes over.
    const holder = colleagues.find((person) => isSameId(person.id, company?.teamID));
    await passOnTask(task, holder ?? owner, actor);
  }
}

/**
 * Gives the member's open tasks to whoever now has the company that they are about, and all others to the account's
 * owner. Open requests become unassigned. Call it once the member's companies have been reassigned; it can be repeated.
 */
export async function passOnWork(member: Member, companyIds?: AnyId[]): Promise<void> {
  const { _id, agentId } = member;
  const only = companyIds && { $in: companyIds };
  await ServiceRequests.updateMany(
    {
      agentId,
      assignedTo: _id,
      status: { $in: OPEN_STATUSES },
      ...(only && { companyId: only }),
    },
    { $unset: { assignedTo: 1, assignedType: 1 } },
    // The lists are sorted by it.
    { timestamps: false },
  );
  await passOnTasks(member, only);
}

/** For members removed by an earlier release, and for work that was assigned while a member was removed. */
export async function passOnLeftWork(): Promise<void> {
  const removed = await Teams.find({ status: "removed" }).select("agentId").lean();
  const agentId = { $in: removed.flatMap((member) => member.agentId ?? []) };
  const ids = { $in: removed.map(({ _id }) => _id) };
  const waitedFor = await Promise.all([
    Tasks.distinct("assignee.userId", {
      agentId,
      "assignee.userId": ids,
      status: { $in: TASK_ACTIVE },
    }),
    ServiceRequests.distinct("assignedTo", {
      agentId,
      assignedTo: ids,
      status: { $in: OPEN_STATUSES },
    }),
  ]);
  const busy = new Set(waitedFor.flat().map(String));
  for (const member of removed) {
    if (member.agentId && busy.has(String(member._id)))
      await passOnWork({ _id: member._id, agentId: member.agentId });
  }
}
