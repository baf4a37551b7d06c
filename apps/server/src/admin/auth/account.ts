/** What sign-in, the guards and the management of administrators share about an account. */
import {
  type AdminView,
  MIN_PASSWORD_LENGTH,
  USER_STATUS,
} from "@quorvex/contracts/api/admin/shared";
import validator from "validator";
import { z } from "zod";
import { hashPassword } from "../../platform/passwordHash.ts";
import type { Serialisable } from "../../platform/requests/routes.ts";
import { settings } from "../../platform/settings.ts";
import type { AdminUser } from "../../records/admin/adminUsers.ts";
import { ApiError } from "../pipeline/ApiError.ts";

/** Lower case, and the provider's own canonical form. Every address is stored and looked up in it. */
export function canonicalEmail(email: string): string {
  // For Gmail, `normalizeEmail` also drops dots and whatever follows a plus, so several spellings
  // lead to one account. It returns false if nothing is left before the @, hence the fallback.
  const trimmed = email.trim();
  return validator.normalizeEmail(trimmed) || trimmed.toLowerCase();
}

const INVALID_EMAIL = "Valid email required";

/**
 * The check sees the address as it was sent, so surrounding spaces are refused; only a valid
 * address is transformed.
 */
export const emailRule = z
  .string(INVALID_EMAIL)
  .refine((email) => validator.isEmail(email), INVALID_EMAIL)
  .transform(canonicalEmail);

export function passwordRule(name = "Password") {
  const message = `${name} must be at least ${MIN_PASSWORD_LENGTH} characters`;
  return z.string(message).min(MIN_PASSWORD_LENGTH, message);
}

/**
 * `login` checks unknown addresses against a hash made with the same `BCRYPT_ROUNDS`, so both
 * cases do similar work.
 */
export function hashAdminPassword(password: string): Promise<string> {
  return hashPassword(password, settings().BCRYPT_ROUNDS);
}

/**
 * Shared with `login`, which also throws it when a lock arrives during the password check.
 */
export const accountLocked = (): ApiError => ApiError.locked("Account is locked", "LOCKED");

/**
 * A lock that has run out counts as none, though its date stays stored until the next sign-in
 * attempt that gets past this check.
 */
export function assertNotLocked({ lockedUntil }: AdminUser): void {
  if (lockedUntil && lockedUntil > new Date()) throw accountLocked();
}

export function assertEnabled({ status }: AdminUser): void {
  if (status !== USER_STATUS.ACTIVE) throw ApiError.forbidden("Account is disabled", "DISABLED");
}

/**
 * Answers 401, because a token can outlive its account. After the call, TypeScript treats the
 * value as not null.
 */
export function assertExists<Account>(account: Account | null): asserts account is Account {
  if (!account) throw ApiError.unauthorized("Account no longer exists", "NO_USER");
}

/** Names each field, so that no secret reaches an answer whatever the query selected. */
export function adminView(admin: AdminUser): Serialisable<AdminView> {
  const { _id, email, name, role, status, lastLoginAt, failedLoginCount, lockedUntil } = admin;
  return {
    _id,
    id: _id,
    email,
    name,
    role,
    status,
    twoFactor: { enabled: admin.twoFactor.enabled },
    lastLoginAt,
    failedLoginCount,
    lockedUntil,
    createdAt: admin.createdAt,
    updatedAt: admin.updatedAt,
  };
}
