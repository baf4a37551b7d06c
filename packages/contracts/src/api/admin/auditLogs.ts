/** The log of every change made through the admin API. */
import { type PageQuery, route } from "../route.ts";
import type { Paged } from "./shared.ts";

export const AUDIT_ACTIONS = {
  LOGIN: "login",
  LOGIN_FAILED: "login_failed",
  LOGOUT: "logout",
  CREATE: "create",
  UPDATE: "update",
  DELETE: "delete",
  PUBLISH: "publish",
  CLONE: "clone",
  CANCEL: "cancel",
  REPLY: "reply",
  ASSIGN: "assign",
  NOTE: "note",
  TRANSFER: "transfer",
  MOBILE_ACCESS: "mobile_access",
} as const;

export type AdminAuditAction = (typeof AUDIT_ACTIONS)[keyof typeof AUDIT_ACTIONS];

export interface AuditEntry {
  _id: string;
  actorId: string | null;
  /** For a sign-in, the address that was posted. */
  actorEmail: string | null;
  action: AdminAuditAction;
  entity: string;
  entityId: string | null;
  /** Any JSON; each kind of change chooses what to record. */
  before: unknown;
  after: unknown;
  /** The change was too large: `before` and `after` are left out. */
  detailsOmitted?: boolean;
  ip: string | null;
  userAgent: string | null;
  createdAt: string;
}

export interface AuditQuery extends PageQuery {
  action?: string;
  entity?: string;
  /** Part of the address, in any letter case. */
  actorEmail?: string;
}

export const auditLogsApi = {
  list: route("GET", "/audit-logs").typed<{ query: AuditQuery; response: Paged<AuditEntry> }>(),
};
