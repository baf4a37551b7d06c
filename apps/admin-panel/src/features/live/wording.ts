/** The Live page's words for times, people and failures. */
import type { PersonType } from "@quorvex/contracts/account";
import type { LivePerson, LiveSummary } from "@quorvex/contracts/api/admin/live";
import { NONE } from "../../shared/formats.ts";

/**
 * `satisfies` makes a person type without a text a compile error.
 */
export const ROLE_TEXTS = {
  agent: "Agent (owner)",
  employer: "Employer (owner)",
  team: "Manager",
} satisfies Record<PersonType, string>;

export const STATE_TEXTS = { online: "Online", away: "Away", offline: "Offline" };

/**
 * Rounds to minutes before choosing the unit, so 59.5 minutes become "1 h ago" and not "60 min
 * ago"; 90 minutes become "2 h ago". An instant in the future gives a negative number and reads
 * "just now".
 */
export function ago(instant: string | null, now = Date.now()): string {
  if (!instant) return NONE;
  const minutes = Math.round((now - Date.parse(instant)) / 60_000);
  if (minutes < 1) return "just now";
  if (minutes < 60) return `${minutes} min ago`;
  if (minutes < 1440) return `${Math.round(minutes / 60)} h ago`;
  return `${Math.round(minutes / 1440)} d ago`;
}

/**
 * A person who is offline with no `lastSeenAt` gets `NONE` after "Last seen".
 */
export function presenceText({ state, sockets, lastSeenAt }: LivePerson): string {
  if (state === "offline") return `Last seen ${ago(lastSeenAt)}`;
  return `${STATE_TEXTS[state]} · ${sockets} ${sockets === 1 ? "connection" : "connections"}`;
}

/** Why there are no live figures; null when there are. */
export function outageOf({ configured, ok, error }: LiveSummary) {
  if (ok) return null;
  // A missing setting is named outright, while a configured Redis that fails shows the error from
  // the API.
  return configured
    ? { title: "Live data unavailable", text: error }
    : {
        title: "Redis is not configured",
        text: "Set REDIS_URL for the admin API to see who is online.",
      };
}
