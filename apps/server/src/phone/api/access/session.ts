/** What the guards have established about a request. */
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { refusal } from "../frame/refusals.ts";

export interface Session {
  accountId: string;
  deviceId: string;
  totpEnabled: boolean;
  /** As the access token states it; null when the token was issued outside an MFA window. */
  mfaAt: number | null;
  /** The access token's expiry in seconds since the epoch. */
  exp?: number;
}

const sessions = new WeakMap<object, Session>();
const links = new WeakMap<object, MobileLink>();

export function attachSession(req: object, session: Session): void {
  sessions.set(req, session);
}

export function attachLink(req: object, link: MobileLink): void {
  links.set(req, link);
}

export function findSession(req: object): Session | undefined {
  return sessions.get(req);
}

/** Refuses when the guard hasn't run, so that a route without it fails closed. */
function established<T>(value: T | undefined): T {
  if (!value) throw refusal("unauthorized");
  return value;
}

export const sessionOf = (req: object): Session => established(sessions.get(req));
export const accountIdOf = (req: object): string => sessionOf(req).accountId;
export const linkOf = (req: object): MobileLink => established(links.get(req));
