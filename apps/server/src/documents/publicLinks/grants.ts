/** Short-lived signed permissions: one opens a link for a visitor, the other a print page for the printer. */
import { hkdfSync } from "node:crypto";
import { type JWTPayload, jwtVerify, SignJWT } from "jose";
import type { AnyId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import type { PublicLink } from "../../records/documents/publicLinks.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { hashToken } from "./linkToken.ts";

export const GRANT_TTL_SEC = 3_600;

const ALGORITHM = "HS256";
const MAX_GRANT_LENGTH = 2_048;
const UNLOCK = { audience: "public-link", ttlSec: GRANT_TTL_SEC };
export const RENDER = { audience: "public-render", ttlSec: 120 };

type GrantKind = typeof UNLOCK;

/** Derived, so that a grant can never pass as a sign-in token. The document site has neither key. */
function grantKey(): Uint8Array {
  return new Uint8Array(hkdfSync("sha256", settings().JWT_SECRET, "", "public-link grants", 32));
}

function sign(claims: JWTPayload, { audience, ttlSec }: GrantKind): Promise<string> {
  return new SignJWT(claims)
    .setProtectedHeader({ alg: ALGORITHM })
    .setAudience(audience)
    .setExpirationTime(`${ttlSec} seconds`)
    .sign(grantKey());
}

async function verify(grant: unknown, { audience }: GrantKind): Promise<JWTPayload | null> {
  if (typeof grant !== "string" || grant.length > MAX_GRANT_LENGTH) return null;
  const expected = { algorithms: [ALGORITHM], audience, requiredClaims: ["exp"] };
  return jwtVerify(grant, grantKey(), expected).then(
    ({ payload }) => payload,
    () => null,
  );
}

const startOf = (tokenHash: string): string => tokenHash.slice(0, 16);

function claimsOf({ _id, tokenHash }: PublicLink) {
  return { lid: String(_id), th: startOf(tokenHash) };
}

export function issueGrant(link: PublicLink): Promise<string> {
  return sign(claimsOf(link), UNLOCK);
}

export async function grantValid(grant: unknown, link: PublicLink): Promise<boolean> {
  const claims = await verify(grant, UNLOCK);
  const { lid, th } = claimsOf(link);
  return claims?.["lid"] === lid && claims["th"] === th;
}

/** Whether a grant is for the link with this token. Without a look at the database, so the link may be revoked. */
export async function grantOpens(grant: unknown, token: unknown): Promise<boolean> {
  const claims = await verify(grant, UNLOCK);
  return typeof token === "string" && claims?.["th"] === startOf(hashToken(token));
}

export function issueRenderGrant(form: {
  kind: "p45" | "p60";
  resourceId: AnyId;
  companyId: AnyId;
}): Promise<string> {
  return sign({ k: form.kind, rid: String(form.resourceId), cid: String(form.companyId) }, RENDER);
}

export async function readRenderGrant(
  grant: unknown,
): Promise<{ k: "p45" | "p60"; rid: string; cid: string } | null> {
  const { k: kind, rid, cid } = (await verify(grant, RENDER)) ?? {};
  const k = oneOf(["p45", "p60"], kind);
  return k && typeof rid === "string" && typeof cid === "string" ? { k, rid, cid } : null;
}
