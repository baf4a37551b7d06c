/*
 * Visits the audit log as a permitted administrator, then as a viewer whose request is refused
 * with 403.
 */
import type { Stop } from "../../../test/stop.ts";

export const stops: Stop[] = [
  { name: "list", route: "/audit" },
  { name: "refused", route: "/audit", as: "viewer", allow: [/403 GET/u] },
];
