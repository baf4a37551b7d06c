/** Which of the account's links the screens work on, and what it may do. */
import type { AccountLink, MeView } from "@quorvex/contracts/api/mobile/me";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PermissionKey } from "@quorvex/contracts/phoneAccess";
import { toYmd } from "@quorvex/rules/calendar/days";
import { LEAVER_REQUEST_MS, leftLongerAgoThan } from "@quorvex/rules/phone/mobilePolicy";

const isActive = (link: AccountLink): boolean => link.status === "active";

const CANDIDATES = {
  employee: (link: AccountLink) => link.kind === "employee",
  employer: (link: AccountLink) => link.kind === "employer" && isActive(link),
  either: isActive,
};

export type LinkScope = keyof typeof CANDIDATES;

/** The remembered link, else the server's default, else the first active one, else the first. */
export function resolveLink(
  me: MeView | undefined,
  scope: LinkScope,
  preferredId: string | null,
): AccountLink | null {
  const links = me?.links.filter(CANDIDATES[scope]) ?? [];
  const byId = (id: string | null | undefined) => links.find(({ linkId }) => linkId === id);
  return byId(preferredId) ?? byId(me?.defaultLinkId) ?? links.find(isActive) ?? links[0] ?? null;
}

/** An Owner's link that Quorvex still has to verify: until then it gives access to nothing. */
export const isWaiting = ({ status }: AccountLink): boolean => status === "pending_admin";

/** The company has ended the link. A leaver's link stays active, with requests and chat. */
export const isFormer = (link: AccountLink | null): boolean => link !== null && !isActive(link);

const leftFor = (ms: number, link: AccountLink | null, today: Day): boolean =>
  leftLongerAgoThan(ms, toYmd(link?.employee?.end), today);

/** From the day after the last one. */
export const hasLeft = (link: AccountLink | null, today: Day): boolean => leftFor(0, link, today);
/** The server refuses a leaver's new requests from then on. */
export const hasRequestsClosed = (link: AccountLink | null, today: Day): boolean =>
  leftFor(LEAVER_REQUEST_MS, link, today);

export function actionFlags(link: AccountLink | null) {
  const isEmployee = link?.kind === "employee";
  const holds = (key: PermissionKey): boolean =>
    link?.kind === "employer" && (link.role === "owner" || (link.permissions ?? []).includes(key));
  return {
    isViewer: link?.kind === "employer" && link.role === "viewer",
    canStaffChanges: holds("act.staffChanges"),
    canHours: holds("act.hours"),
    canUpload: isEmployee || holds("act.upload"),
    canRequests: isEmployee || holds("act.requests"),
    canChat: isEmployee || holds("act.chat"),
  };
}
