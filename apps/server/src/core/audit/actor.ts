/** Who acted, as the audit log names them. */
import type { ActorType } from "@quorvex/contracts/auditLog";
import type { Types } from "mongoose";
import { Employees } from "../../records/workforce/employees.ts";
import { onMobileProcess, teamReadModel, userReadModel } from "../../records/readModels.ts";

export interface Actor {
  /** Without one the row is refused. */
  actorId?: Types.ObjectId | string;
  actorType: ActorType;
  actorName?: string;
  actorEmail?: string;
  /** The account owner whom the actor is or works for. */
  agentId?: Types.ObjectId;
}

interface Named {
  firstName?: string;
  lastName?: string;
}
interface Account extends Named {
  _id: Types.ObjectId;
  /** Absent in the views of the phone's processes. */
  email?: string;
}
interface Owner extends Account {
  type?: string;
}
interface Member extends Account {
  agentId?: Types.ObjectId;
  employeeId?: Types.ObjectId;
}

function fullName(person: Named | null): string {
  return `${person?.firstName ?? ""} ${person?.lastName ?? ""}`.trim();
}

/** A member's name is the linked employee's, which the phone's view has beside the member. */
async function nameOf(member: Member): Promise<string> {
  if (onMobileProcess()) return fullName(member);
  const fields = { firstName: 1, lastName: 1 };
  return fullName(await Employees.findById(member.employeeId, fields).lean<Named>());
}

/** An account owner or else a team member; null when the id is neither. */
export async function resolveActor(id: unknown): Promise<Actor | null> {
  const ownerFields = { firstName: 1, lastName: 1, email: 1, type: 1 };
  const owner = await userReadModel().findById(id, ownerFields).lean<Owner>();
  if (owner) {
    return {
      actorId: owner._id,
      actorType: owner.type === "employer" ? "employer" : "agent",
      actorName: fullName(owner) || owner.email,
      actorEmail: owner.email,
      agentId: owner._id,
    };
  }
  const memberFields = { firstName: 1, lastName: 1, email: 1, agentId: 1, employeeId: 1 };
  const member = await teamReadModel().findById(id, memberFields).lean<Member>();
  return (
    member && {
      actorId: member._id,
      actorType: "team",
      actorName: (await nameOf(member)) || member.email,
      actorEmail: member.email,
      agentId: member.agentId,
    }
  );
}
