/** What a company's Viewer may see and do in the phone app. The server enforces it; the screens only hide. */
import {
  PERMISSION_KEYS,
  type PermissionEntry,
  type PermissionKey,
} from "@quorvex/contracts/phoneAccess";

export { PERMISSION_KEYS };

export const PERMISSION_CATALOG: readonly Readonly<PermissionEntry>[] = PERMISSION_KEYS.map(
  (key) => {
    const group = key.startsWith("view.") ? "view" : "act";
    return { key, group, default: group === "view" || key === "act.upload" };
  },
);

export const DEFAULT_PERMISSIONS: readonly PermissionKey[] = PERMISSION_CATALOG.filter(
  (entry) => entry.default,
).map(({ key }) => key);

/** What only an Owner may do. These are not keys, so no stored list can grant them. */
export const NEVER_FOR_VIEWER = [
  "transfer_start",
  "transfer_approve",
  "transfer_reject",
  "contact_invite",
  "contact_remove",
  "permissions_change",
  "company_settings",
] as const;

export type PermissionHolder =
  | { kind?: string; role?: string; permissions?: readonly string[] | null }
  | null
  | undefined;

export class UnknownPermissionError extends Error {
  readonly code = "MOBILE_PERMISSION_UNKNOWN";
  readonly status = 400;
  /** Absent when the keys were not a list. */
  readonly key: string | undefined;

  constructor(key?: string) {
    super(key === undefined ? "MOBILE_PERMISSION_UNKNOWN" : `MOBILE_PERMISSION_UNKNOWN: ${key}`);
    this.key = key;
  }
}

export function isPermissionKey(value: unknown): value is PermissionKey {
  return PERMISSION_KEYS.some((key) => key === value);
}

/** An Owner holds every key of the catalogue; an employee link holds none. */
export function hasPermission(link: PermissionHolder, key: string): boolean {
  if (link?.kind !== "employer" || !isPermissionKey(key)) return false;
  return (
    link.role === "owner" || (Array.isArray(link.permissions) && link.permissions.includes(key))
  );
}

export function effectivePermissions(link: PermissionHolder): PermissionKey[] {
  return PERMISSION_KEYS.filter((key) => hasPermission(link, key));
}

/** The distinct keys in catalogue order. Throws for the first entry that is no key. */
export function assertKnownKeys(keys: unknown): PermissionKey[] {
  if (!Array.isArray(keys)) throw new UnknownPermissionError();
  for (const key of keys as unknown[]) {
    if (!isPermissionKey(key))
      throw new UnknownPermissionError(typeof key === "string" ? key : JSON.stringify(key));
  }
  return PERMISSION_KEYS.filter((key) => keys.includes(key));
}
