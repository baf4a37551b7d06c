/** The two tokens of an administrator. They have different secrets, so neither passes as the other. */
import { randomUUID } from "node:crypto";
import type { Request } from "express";
import { errors, type JWTPayload, jwtVerify, SignJWT } from "jose";
import { settings } from "../../platform/settings.ts";

const ALGORITHM = "HS256";
const ISSUER = "quorvex-admin";

const VARIABLES = {
  access: { secret: "JWT_ACCESS_SECRET", lifetime: "JWT_ACCESS_TTL" },
  refresh: { secret: "JWT_REFRESH_SECRET", lifetime: "JWT_REFRESH_TTL" },
} as const;

type TokenType = keyof typeof VARIABLES;

const keyOf = (typ: TokenType) => new TextEncoder().encode(settings()[VARIABLES[typ].secret]);

function sign(typ: TokenType, payload: JWTPayload): Promise<string> {
  return new SignJWT({ ...payload, typ })
    .setProtectedHeader({ alg: ALGORITHM, typ: "JWT" })
    .setIssuer(ISSUER)
    .setIssuedAt()
    .setExpirationTime(settings()[VARIABLES[typ].lifetime])
    .sign(keyOf(typ));
}

/** Every refusal is a `JOSEError`, which the error handler answers with 401. */
async function verify(typ: TokenType, token: string): Promise<JWTPayload> {
  const { payload } = await jwtVerify(token, keyOf(typ), {
    algorithms: [ALGORITHM],
    issuer: ISSUER,
    requiredClaims: ["exp", "sub"],
  });
  if (payload["typ"] !== typ) throw new errors.JWTInvalid("wrong token type");
  return payload;
}

export const signAccessToken = (payload: JWTPayload) => sign("access", payload);
/** The `jti` makes two tokens of the same second differ. */
export const signRefreshToken = (payload: JWTPayload) =>
  sign("refresh", { ...payload, jti: randomUUID() });
export const verifyAccessToken = (token: string) => verify("access", token);
export const verifyRefreshToken = (token: string) => verify("refresh", token);

export function bearerToken({ headers }: Request): string | null {
  return /^Bearer (.*)$/u.exec(headers.authorization ?? "")?.[1] ?? null;
}
