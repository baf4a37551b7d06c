/** The cookie that holds the refresh token. Page scripts can't read it. */
import type { IncomingMessage } from "node:http";
import type { CookieOptions, Response } from "express";
import { isProd } from "../pipeline/logger.ts";

const NAME = "adminRefreshToken";
const MAX_AGE_MS = 7 * 24 * 60 * 60_000;

function attributes(): CookieOptions {
  return { httpOnly: true, secure: isProd(), sameSite: "lax", path: "/" };
}

/** A JWT holds no character that needs decoding. */
export function readRefreshCookie({ headers }: IncomingMessage): string | undefined {
  const cookies = (headers.cookie ?? "").split(";").map((cookie) => cookie.trim());
  return cookies.find((cookie) => cookie.startsWith(`${NAME}=`))?.slice(NAME.length + 1);
}

export function setRefreshCookie(res: Response, token: string): void {
  res.cookie(NAME, token, { ...attributes(), maxAge: MAX_AGE_MS });
}

export function clearRefreshCookie(res: Response): void {
  res.clearCookie(NAME, attributes());
}
