/**
 * What documents, files and their folders have in common. `Id` and `Time` are strings in JSON; the
 * server's records pass `ObjectId` and `Date`.
 */
import type { PersonType } from "./account.ts";

/** Who made a record, and in which tenant. */
export interface Owned<Id = string, Time = string, OwnerType = PersonType> {
  _id: Id;
  ownerId: Id;
  ownerType: OwnerType;
  /** The owner's name when the record was made. */
  ownerName?: string;
  /** The tenant: the account owner. */
  agentId: Id;
  createdAt: Time;
  updatedAt: Time;
}

/** A user whom a document or a library folder is shared with. May belong to another tenant. */
export interface ShareRecipient<Id = string> {
  userId: Id;
  userType: "agent" | "team";
  userName: string;
}

export interface UserShare<Id = string, Time = string> extends ShareRecipient<Id> {
  sharedAt: Time;
  sharedById?: Id;
  sharedByName?: string;
}

/** Who sees a document or file in the phone app. A record without it is visible to nobody there. */
export interface ClientVisibility {
  employer: boolean;
  employee: boolean;
  /** "owner" limits the employer side to the company's owner. */
  employerScope: "all" | "owner";
}

export interface MarkedForClients<Id = string, Time = string> {
  clientVisibility?: ClientVisibility;
  clientVisibilitySetBy?: Id;
  clientVisibilitySetAt?: Time;
}

/** The source of a copy that was made when a company moved to another agent. */
export interface CopiedFrom<Id = string> {
  id: Id;
  transferId: Id;
}
