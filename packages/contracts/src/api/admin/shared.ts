/** What every route of the admin API shares. Declared paths are relative to `ADMIN_API_PREFIX`. */
import type { Success } from "../route.ts";

export const ADMIN_API_PREFIX = "/api/v1";

export const ROLES = { SUPER_ADMIN: "super_admin", ADMIN: "admin", VIEWER: "viewer" } as const;
export const ROLE_VALUES = [ROLES.SUPER_ADMIN, ROLES.ADMIN, ROLES.VIEWER] as const;
export type AdminRole = (typeof ROLE_VALUES)[number];

export const USER_STATUS = { ACTIVE: "active", DISABLED: "disabled" } as const;
export type AdminStatus = (typeof USER_STATUS)[keyof typeof USER_STATUS];

export const MIN_PASSWORD_LENGTH = 8;

export interface PageMeta {
  page: number;
  limit: number;
  total: number;
  /** At least 1. */
  pages: number;
}

/** One page of a list. */
export interface Paged<Row, Meta = PageMeta> extends Success<Row[]> {
  meta: Meta;
}

export interface AdminErrorBody {
  success: false;
  /** `details` of a `VALIDATION_ERROR` is a list of `FieldProblem`. */
  error: { message: string; code?: string; details?: unknown };
}

export interface FieldProblem {
  field: string;
  message: string;
}

export interface AdminView {
  _id: string;
  id: string;
  email: string;
  name: string;
  role: AdminRole;
  status: AdminStatus;
  twoFactor: { enabled: boolean };
  lastLoginAt: string | null;
  failedLoginCount: number;
  lockedUntil: string | null;
  createdAt: string;
  updatedAt: string;
}

/** Declares a route that the admin API forwards: it has the types of the main API's route. */
export type TypesOf<R extends { types?: object }> = NonNullable<R["types"]>;
