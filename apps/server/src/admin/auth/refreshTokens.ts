/** Issuing, rotating and revoking refresh tokens. Only their digests are stored. */
import { createHash } from "node:crypto";
import { decodeJwt } from "jose";
import type { Types } from "mongoose";
import { AdminRefreshTokens } from "../../records/admin/adminRefreshTokens.ts";
import { type AdminUser, AdminUsers } from "../../records/admin/adminUsers.ts";
import type { ClientMeta } from "../audit/auditWriter.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import { assertEnabled, assertExists } from "./account.ts";
import { signAccessToken, signRefreshToken, verifyRefreshToken } from "./jwt.ts";

/** How long after a rotation the old token is taken for a request that was already on its way. */
const RACE_GRACE_MS = 10_000;

export interface Tokens {
  accessToken: string;
  refreshToken: string;
}

export type Session = Tokens & { user: AdminUser };

const digestOf = (token: string): string => createHash("sha256").update(token).digest("hex");

export async function issueTokens(userId: Types.ObjectId, meta: ClientMeta): Promise<Tokens> {
  const payload = { sub: String(userId) };
  const accessToken = await signAccessToken(payload);
  const refreshToken = await signRefreshToken(payload);
  const expiresAt = new Date((decodeJwt(refreshToken).exp ?? 0) * 1000);
  const tokenHash = digestOf(refreshToken);
  await AdminRefreshTokens.create({ userId, tokenHash, expiresAt, ...meta });
  return { accessToken, refreshToken };
}

function refusalFor(row: { rotatedAt: Date | null } | null): ApiError {
  return row?.rotatedAt && Date.now() - row.rotatedAt.getTime() < RACE_GRACE_MS
    ? ApiError.unauthorized("Refresh token was just rotated", "REFRESH_RACE")
    : ApiError.unauthorized("Refresh token is no longer valid", "REFRESH_INVALID");
}

/** A locked account may still refresh: otherwise a stranger's wrong guesses would sign it out. */
export async function refresh(token: string | undefined, meta: ClientMeta): Promise<Session> {
  if (!token) throw ApiError.unauthorized("Missing refresh token", "NO_REFRESH");
  await verifyRefreshToken(token);
  const row = await AdminRefreshTokens.findOne({ tokenHash: digestOf(token) }).lean();
  if (!row || row.revoked || row.expiresAt <= new Date()) throw refusalFor(row);
  const user = await AdminUsers.findById(row.userId).lean();
  assertExists(user);
  assertEnabled(user);

  // The new row comes first, so that a password reset at this moment revokes either it or the old one.
  const tokens = await issueTokens(user._id, meta);
  const { matchedCount } = await AdminRefreshTokens.updateOne(
    { _id: row._id, revoked: false },
    { revoked: true, rotatedAt: new Date() },
  );
  if (matchedCount === 1) return { user, ...tokens };
  await AdminRefreshTokens.deleteOne({ tokenHash: digestOf(tokens.refreshToken) });
  throw refusalFor(await AdminRefreshTokens.findById(row._id).lean());
}

export async function logout(token: string | undefined): Promise<void> {
  if (token) await AdminRefreshTokens.updateOne({ tokenHash: digestOf(token) }, { revoked: true });
}

export async function signOutEverywhere(userId: Types.ObjectId): Promise<void> {
  await AdminRefreshTokens.updateMany({ userId, revoked: false }, { revoked: true });
}
