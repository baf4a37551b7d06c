/** One row of the audit log: who did what to which object. */
import type { PersonType } from "./account.ts";
import type { RecordId, StoredDate } from "./employee.ts";

export const AUDIT_CATEGORIES = [
  "Auth",
  "Company",
  "Employee",
  "Payroll",
  "FPS",
  "Team",
  "Tasks",
  "Calendar",
  "Documents",
  "EmailTemplates",
  "Emails",
  "Files",
  "Benefits",
  "Pension",
  "Notes",
  "Modules",
  "Settings",
  "Other",
] as const;

export type AuditCategory = (typeof AUDIT_CATEGORIES)[number];
export type ActorType = PersonType | "system";

/** Fields of any record by name. */
export type Fields = Record<string, unknown>;

export interface AuditEntity<Id = RecordId> {
  type?: string;
  id?: Id;
  /** The name at the time of the action: a person's full name, a company's name, a document's title. */
  name?: string;
}

/**
 * The only fields whose old and new values the dashboard and an employee's history show. The timeline of a team
 * member shows the values of every field.
 */
export const VALUE_FIELDS: ReadonlySet<string> = new Set([
  "companyName",
  "tradingName",
  "companyType",
  "registryType",
  "status",
  "payrollId",
  "payrollType",
  "taxCode",
  "nicCategory",
  "niCategory",
  "jobTitle",
  "workplacePension",
]);

/** Fields of any record, at any depth, that tell a reader of the activity nothing. */
export const NOISE_KEYS: ReadonlySet<string> = new Set([
  "_id",
  "__v",
  "id",
  "createdAt",
  "updatedAt",
  "updatedBy",
  "agentId",
  "companyId",
  "ownerId",
  "ownerType",
  "teamID",
  "editorMeta",
  "inPhoneApp",
  // Whether a task is about a company: `company` says so, too.
  "template",
  // Changes with `payePaymentFrequency`.
  "hmrcPaymentFrequency",
  "frequencyChanges",
  // Changes with `basisNonCumulative`.
  "basisNonCumulativeSetAt",
]);

export interface AuditDiff {
  added?: Fields;
  removed?: Fields;
  changed?: Record<string, { from: unknown; to: unknown }>;
}

export interface AuditRow<Id = RecordId, Instant = StoredDate> {
  actorId: Id;
  actorType: ActorType;
  /** Copied when the row is written, so that the row outlives the account. */
  actorName?: string;
  actorEmail?: string;
  /** The account owner that the row belongs to. */
  agentId?: Id;
  /** The team member who acted, or whom an owner's action was about. */
  teamId?: Id;
  companyId?: Id;
  category: AuditCategory;
  action: string;
  title?: string;
  entity?: AuditEntity<Id>;
  /** The whole record where it was created or deleted, otherwise the changed fields; never a secret. */
  before: unknown;
  after: unknown;
  diff?: AuditDiff;
  meta: Fields;
  /** The change was too large: `before`, `after` and `diff` are left out, and perhaps `meta`. */
  detailsOmitted?: boolean;
  /** What the actor typed as the reason. */
  reason?: string;
  ip?: string;
  userAgent?: string;
  /** When the database may delete the row; null keeps it permanently. */
  expiresAt: Instant | null;
  createdAt: Instant;
  updatedAt: Instant;
}
