/**
 * The desktop's users: account owners (agents and employers) and their team members. The type parameters exist
 * because the server holds object ids and dates where clients get strings.
 */
import type { RecordId, StoredDate } from "./employee.ts";
import type { StoredNumbering } from "./payrollIds.ts";

export type OwnerType = "agent" | "employer";
/** Who a signed-in person is: an account owner of either type, or somebody's team member. */
export type PersonType = OwnerType | "team";

/** One optional work area that the person has switched; a module without an entry is off. */
export interface ModulePreference<Id = RecordId, Instant = StoredDate> {
  moduleId: Id;
  isActive: boolean;
  activatedAt?: Instant;
  deactivatedAt?: Instant;
}

export interface StorageQuota<Instant = StoredDate> {
  bytes: number;
  tier: "free" | "starter" | "pro" | "enterprise";
  validUntil: Instant | null;
  paidUntil: Instant | null;
}

export interface User<Id = RecordId, Instant = StoredDate> {
  _id: Id;
  firstName?: string;
  lastName?: string;
  /** The sign-in address. */
  email?: string;
  /** Null while the address is unconfirmed. Absent on accounts created before e-mail confirmation existed. */
  emailVerifiedAt?: Instant | null;
  gender?: "male" | "female" | "other";
  title?: "Mr" | "Mrs" | "Miss";
  type: OwnerType;
  status: "active" | "inactive" | "pending";

  /** An agent's own code in company transfers, "QV-XXXX-XXXX". */
  agentCode?: string;
  transferClaimBanUntil?: Instant | null;
  payrollIdDefaults?: StoredNumbering;
  agentName?: string;
  /** HMRC's identifier of the agent, and its Government Gateway user. */
  payeAgentIdCode?: string;
  agentGatewayIdentifier?: string;

  companyName?: string;
  companyRegistrationNumber?: string;
  utrNumber?: string;
  taxYear?: string;
  taxNumber?: string;
  establishmentDate?: Instant | null;
  payeReference1?: string;
  payeReference2?: string;
  accountOfficeReference?: string;

  companyTelephone?: string;
  companyEmail?: string;
  companyCity?: string;
  companyPostcode?: string;
  companyFullAddress?: string;

  lastLoginAt: Instant | null;
  lastSeenAt: Instant | null;
  modulePreferences: ModulePreference<Id, Instant>[];
  storageQuota: StorageQuota<Instant>;
  createdAt: Instant;
  updatedAt: Instant;
}

export interface TeamMember<Id = RecordId, Instant = StoredDate> {
  _id: Id;
  /** The account owner that the member works for. */
  agentId?: Id;
  /** The member's own employee record, which gives the name. */
  employeeId?: Id;
  email?: string;
  type: "team";
  status: "active" | "inactive" | "pending" | "removed";
  /** True while the member still has the temporary password that the owner set. */
  mustChangePassword: boolean;
  tempPasswordExpiresAt: Instant | null;
  lastLoginAt: Instant | null;
  lastSeenAt: Instant | null;
  removedAt?: Instant;
  removedBy?: Id;
  removedReason?: "transferred" | "unassigned";
  modulePreferences: ModulePreference<Id, Instant>[];
  createdAt: Instant;
  updatedAt: Instant;
}
