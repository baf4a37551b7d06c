/** Where a notification leads and which cached data it makes stale, for a push, a banner and the list alike. */
import type { PhoneNotificationType } from "@quorvex/contracts/phoneEvents";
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

// A payslip shows whether it has an open question.
const REQUESTS = { prefixes: ["requests:", "request:", "emp:"], homes: true };
const DOCUMENTS = { prefixes: ["emp:"], keys: ["me"] };
// The run's state is on the home, in the list of runs and in the HMRC payments.
const PAY_RUNS = { prefixes: ["er:"] };

// Access to a company has ended or changed, and any screen may show what it gave.
const EVERYTHING = { prefixes: [""] };

interface Target {
  route: string;
  stale: Invalidation;
}

const TARGETS: Record<PhoneNotificationType, Target> = {
  payslip_published: { route: PATHS.payslips, stale: DOCUMENTS },
  payslip_corrected: { route: PATHS.payslips, stale: DOCUMENTS },
  p60_ready: { route: PATHS.documents, stale: DOCUMENTS },
  p45_ready: { route: PATHS.documents, stale: DOCUMENTS },
  request_reply: { route: PATHS.requests, stale: REQUESTS },
  request_status: { route: PATHS.requests, stale: REQUESTS },
  chat_message: {
    route: PATHS.chat,
    stale: { prefixes: ["conversations:", "messages:"], homes: true },
  },
  payrun_submitted: { route: PATHS.payruns, stale: PAY_RUNS },
  payrun_rejected: { route: PATHS.payruns, stale: PAY_RUNS },
  hmrc_due_soon: { route: PATHS.payments, stale: {} },
  permissions_updated: { route: PATHS.profile, stale: EVERYTHING },
  staff_change_done: { route: PATHS.requests, stale: REQUESTS },
  transfer_update: {
    route: PATHS.transfers,
    stale: { prefixes: ["transfers:", "transfer:", "agent:"], teams: true },
  },
  security_new_device: { route: PATHS.security, stale: { keys: ["me/devices"] } },
  security_token_reuse: { route: PATHS.security, stale: {} },
  export_failed: { route: PATHS.myData, stale: {} },
};
// A newer server can send a type that this app doesn't know.
const TARGET_BY_TYPE = new Map<unknown, Target>(Object.entries(TARGETS));

export function routeForNotification(notification?: NotificationRef): string | null {
  const { refKind, refId, type } = notification ?? {};
  if (refKind === "publication" && refId) return `${PATHS.payslips}/${encodeURIComponent(refId)}`;
  return ROUTE_BY_KIND.get(refKind) ?? TARGET_BY_TYPE.get(type)?.route ?? null;
}

export function invalidationFor(notification?: NotificationRef): Invalidation {
  if (!notification) return {};
  const stale = TARGET_BY_TYPE.get(notification.type)?.stale;
  return { ...stale, keys: [...(stale?.keys ?? []), "notifications"] };
}

export function applyInvalidation({ keys = [], prefixes = [], homes, teams }: Invalidation): void {
  if (homes) invalidateHomes();
  if (teams) invalidateTeams();
  for (const key of keys) invalidate(key);
  for (const prefix of prefixes) invalidatePrefix(prefix);
}
