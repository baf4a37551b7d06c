/** Resolves a user id to the person acting, for audit entries and for the owner fields of new records. */
import type { PersonType } from "@quorvex/contracts/account";
import type { ActorType } from "@quorvex/contracts/auditLog";
import type { Request } from "express";
import type { Types } from "mongoose";
import type { AnyId } from "../../platform/database/recordId.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { callerId } from "../access/signedInRequest.ts";
import { onMobileProcess, teamReadModel, userReadModel } from "../../records/readModels.ts";

export interface AuditActor {
  /** Required: the audit row fails validation without it. */
  actorId?: Types.ObjectId | string;
  actorType: ActorType;
  actorName?: string;
  actorEmail?: string;
  /** The tenant: the actor's own id, or a team member's owner. */
  agentId?: Types.ObjectId;
}

/** The signed-in person, with the tenant that they work in. */
export interface Actor {
  ownerId: Types.ObjectId;
  ownerType: PersonType;
  /** First and last name, else the e-mail address. */
  ownerName: string;
  ownerEmail: string;
  /** The tenant: an account owner's own id, or the owner whom a team member works for. */
  agentId: Types.ObjectId;
}

interface KnownActor extends AuditActor {
  actorId: Types.ObjectId;
  actorType: PersonType;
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

export function fullName(person: Named | null | undefined): string {
  return `${person?.firstName ?? ""} ${person?.lastName ?? ""}`.trim();
}

/** A team member's name is that of the linked employee. The phone's view already includes it. */
async function nameOf(member: Member): Promise<string> {
  if (onMobileProcess()) return fullName(member);
  const fields = { firstName: 1, lastName: 1 };
  return fullName(await Employees.findById(member.employeeId, fields).lean<Named>());
}

/** An account owner or else a team member; null when the id is neither. */
export async function resolveAuditActor(id: unknown): Promise<KnownActor | null> {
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

/** Null when the id is no account owner and no team member of one. */
export async function resolveActor(userId: unknown): Promise<Actor | null> {
  const person = await resolveAuditActor(userId);
  if (!person?.agentId) return null;
  return {
    ownerId: person.actorId,
    ownerType: person.actorType,
    ownerName: person.actorName ?? "",
    ownerEmail: person.actorEmail ?? "",
    agentId: person.agentId,
  };
}

/** The account owner for whom the signed-in person works. */
export async function accountOfCaller(req: Request): Promise<AnyId> {
  const id = callerId(req);
  return (await resolveAuditActor(id))?.agentId ?? id;
}

/** What a new record stores of its creator: everything but the e-mail address. */
export function ownerFieldsOf({ ownerId, ownerType, ownerName, agentId }: Actor) {
  return { ownerId, ownerType, ownerName, agentId };
}
