/**
 * What somebody was typing when their session ended by itself, or when they opened the guide. It is kept in
 * memory only and given back to the same account: the next sign-in or the guide leads to it. A deliberate
 * sign-out drops it.
 */
import { storedToken } from "./storedSession.ts";

interface UnfinishedWork {
  userId: string;
  /** The page that can show it again. */
  path: string;
  state: unknown;
}

let kept: UnfinishedWork | null = null;
let hasSignedOut = false;

/** Call when the page closes. Keeps nothing while the session still lasts: the user left on purpose. */
export function keepUnfinished(work: UnfinishedWork): void {
  if (!hasSignedOut && storedToken() === null) kept = work;
}

/** Call before the guide opens. */
export function keepForGuide(work: UnfinishedWork): void {
  kept = work;
}

export const isGuide = (path: string): boolean => path.startsWith("/guide");

export function unfinishedWork(userId: string | undefined): UnfinishedWork | null {
  return kept !== null && kept.userId === userId ? kept : null;
}

export function dropUnfinished(): void {
  kept = null;
}

/** The pages close after the sign-out, and must not keep anything then. */
export function noteSignOut(): void {
  dropUnfinished();
  hasSignedOut = true;
}

export function noteSignIn(userId: string): void {
  hasSignedOut = false;
  if (kept?.userId !== userId) dropUnfinished();
}
