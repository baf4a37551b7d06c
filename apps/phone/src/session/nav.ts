/** Where a person lands after a start, a sign-in or an unlock. */
import type { LinkKind } from "@quorvex/contracts/phoneAccess";
import { errorOf } from "../api/apiError";
import { logout } from "../api/auth";
import { getMe } from "../api/me";
import { resolveLink } from "../lib/activeLink";
import { invalidatePrefix } from "../lib/queryCache";
import { resetTo } from "../lib/navigation";
import { isInvitePath, PATHS } from "../lib/paths";
import { peekDestination, takeDestination } from "./destination";
import { isLocked, markUnlocked } from "./lock";
import { getStartRole, peekLinkId, peekRole, setActive } from "./role";
import { hasLocalSession, hasPin, refreshToken } from "./store";

/** The first screen of an app that is locked; null if nobody is signed in. */
export async function lockedPath(): Promise<string | null> {
  if (!(await hasLocalSession())) return null;
  if (await hasPin()) return PATHS.lock;
  // A restored backup has the signed-in marker and none of the secrets.
  return (await refreshToken.get()) ? PATHS.setupLock : PATHS.sessionEnded;
}

/** How long an unlock waits for the server before it opens the home that was open last. */
const HOME_WAIT_MS = 1_500;

async function homePath(): Promise<string> {
  const startRole = await getStartRole();
  if (startRole) return PATHS[startRole];
  const lastRole = peekRole();
  if (!lastRole) return homeFromServer();
  const lastHome = new Promise<string>((resolve) => {
    setTimeout(() => resolve(PATHS[lastRole]), HOME_WAIT_MS);
  });
  return Promise.race([homeFromServer(), lastHome]);
}

async function homeFromServer(): Promise<string> {
  try {
    const me = await getMe();
    const kinds = new Set(me.companies.flatMap(({ roles }) => roles.map(({ kind }) => kind)));
    if (kinds.size > 1) return PATHS.chooseStart;
    const link = resolveLink(me, "either", peekLinkId());
    // A link that waited for the unlock can replace the home before the home has stored its role.
    if (link && !peekRole()) setActive(link.kind, link.linkId);
    return kinds.has("employer") ? PATHS.employer : PATHS.employee;
  } catch (error) {
    const { status, sessionUnknown } = errorOf(error);
    if (status === 426) return PATHS.updateRequired;
    if (status === 401 && !sessionUnknown) return PATHS.sessionEnded;
    return PATHS[peekRole() ?? "employee"];
  }
}

/** An invitation that waited is opened here. Any other remembered destination is opened by the shell. */
export async function routeHome(): Promise<void> {
  const isInviteWaiting = isInvitePath(peekDestination());
  const path = (isInviteWaiting && takeDestination()) || (await homePath());
  if (path === `/(app)${peekDestination()}`) takeDestination();
  // A sign-out or the auto-lock during the request has routed already.
  if (!isLocked()) resetTo(path);
}

export function unlock(): Promise<void> {
  markUnlocked();
  return routeHome();
}

export async function routeAfterAuth(): Promise<void> {
  if (await hasPin()) await unlock();
  else resetTo(PATHS.setupLock);
}

export async function signOut(): Promise<void> {
  await logout();
  resetTo(PATHS.login);
}

/** Changes company and role together, and opens that role's home. */
export function switchTo(role: LinkKind, linkId: string): void {
  setActive(role, linkId);
  invalidatePrefix("er:");
  invalidatePrefix("emp:");
  resetTo(PATHS[role]);
}
