/** Where a notification leads and which cached data it makes stale, for a push, a banner and the list alike. */
import { PATHS } from "./paths";
import { invalidate, invalidateHomes, invalidatePrefix, invalidateTeams } from "./queryCache";

/** What a list item and the data of a push have in common. */
export type NotificationRef = Partial<
  Record<"type" | "refKind" | "refId" | "linkId", string | null>
>;

export interface Invalidation {
  keys?: string[];
  prefixes?: string[];
  homes?: boolean;
  teams?: boolean;
}

const ROUTE_BY_KIND = new Map<unknown, string>([
  ["publication", PATHS.payslips],
  ["request", PATHS.requests],
  ["conversation", PATHS.chat],
  ["transfer", PATHS.transfers],
  ["p60", PATHS.documents],
  ["p45", PATHS.documents],
]);

const ROUTE_BY_TYPE = new Map<unknown, string>([
  ["payslip_published", PATHS.payslips],
  ["payslip_corrected", PATHS.payslips],
  ["p60_ready", PATHS.documents],
  ["p45_ready", PATHS.documents],
  ["payrun_submitted", PATHS.payruns],
  ["payrun_rejected", PATHS.payruns],
  ["hmrc_due_soon", PATHS.payments],
  ["staff_change_done", PATHS.requests],
  ["permissions_updated", PATHS.profile],
  ["security_new_device", PATHS.security],
  ["security_token_reuse", PATHS.security],
  ["export_failed", PATHS.myData],
]);

// A payslip shows whether it has an open question.
const REQUESTS = { prefixes: ["requests:", "request:", "emp:"], homes: true };
const DOCUMENTS = { prefixes: ["emp:"], keys: ["me"] };

const STALE_BY_TYPE = new Map<unknown, Invalidation>([
  ["request_reply", REQUESTS],
  ["request_status", REQUESTS],
  ["staff_change_done", REQUESTS],
  ["chat_message", { prefixes: ["conversations:", "messages:"], homes: true }],
  ["payslip_published", DOCUMENTS],
  ["payslip_corrected", DOCUMENTS],
  ["p60_ready", DOCUMENTS],
  ["p45_ready", DOCUMENTS],
  // The run's state is on the home, in the list of runs and in the HMRC payments.
  ["payrun_submitted", { prefixes: ["er:"] }],
  ["payrun_rejected", { prefixes: ["er:"] }],
  ["permissions_updated", { keys: ["me"] }],
  ["security_new_device", { keys: ["me/devices"] }],
  ["transfer_update", { prefixes: ["transfers:", "transfer:", "agent:"], teams: true }],
]);

export function routeForNotification(notification?: NotificationRef): string | null {
  const { refKind, refId, type } = notification ?? {};
  if (refKind === "publication" && refId) return `${PATHS.payslips}/${encodeURIComponent(refId)}`;
  return ROUTE_BY_KIND.get(refKind) ?? ROUTE_BY_TYPE.get(type) ?? null;
}

export function invalidationFor(notification?: NotificationRef): Invalidation {
  if (!notification) return {};
  const stale = STALE_BY_TYPE.get(notification.type);
  return { ...stale, keys: [...(stale?.keys ?? []), "notifications"] };
}

export function applyInvalidation({ keys = [], prefixes = [], homes, teams }: Invalidation): void {
  if (homes) invalidateHomes();
  if (teams) invalidateTeams();
  for (const key of keys) invalidate(key);
  for (const prefix of prefixes) invalidatePrefix(prefix);
}
