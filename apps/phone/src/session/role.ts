/** The remembered role and link. Screens read the copy in memory, so a switch shows before it is written. */
import type { LinkKind } from "@quorvex/contracts/phoneAccess";
import AsyncStorage from "@react-native-async-storage/async-storage";
import { createListeners } from "../lib/listeners";

const KEYS = { role: "qv.role", linkId: "qv.linkId", startRole: "qv.startRole" };

let active: { role: LinkKind | null; linkId: string | null } = { role: null, linkId: null };
const listeners = createListeners();

export const onActiveChange = listeners.add;
export const peekLinkId = (): string | null => active.linkId;
export const peekRole = (): LinkKind | null => active.role;

async function readRole(key: string): Promise<LinkKind | null> {
  const stored = await AsyncStorage.getItem(key);
  return stored === "employee" || stored === "employer" ? stored : null;
}

/** Runs once, before the first screen is drawn. After a failed read the default link is used. */
export async function loadActive(): Promise<void> {
  const [role, linkId] = await Promise.all([
    readRole(KEYS.role),
    AsyncStorage.getItem(KEYS.linkId),
  ]).catch(() => [null, null] as const);
  active = { role, linkId };
}

/** After a failed write the choice still holds until the app is closed. */
export function setActive(role: LinkKind, linkId: string): void {
  active = { role, linkId };
  listeners.emit();
  AsyncStorage.multiSet([
    [KEYS.role, role],
    [KEYS.linkId, linkId],
  ]).catch(() => {});
}

/** The next account may have another role. It can't use a link that isn't its own, so the link may stay. */
export async function forgetRoles(): Promise<void> {
  active = { ...active, role: null };
  listeners.emit();
  await Promise.allSettled([
    AsyncStorage.removeItem(KEYS.role),
    AsyncStorage.removeItem(KEYS.startRole),
  ]);
}

export const getStartRole = () => readRole(KEYS.startRole).catch(() => null);

export function setStartRole(role: LinkKind): void {
  AsyncStorage.setItem(KEYS.startRole, role).catch(() => {});
}
