import type { PresencePerson } from "@quorvex/contracts/api/presence";
import type { PresenceState } from "@quorvex/contracts/live";
import type { Language } from "../i18n/dictionary.ts";
import { sharedTexts, type TextSource, type Translator } from "../i18n/translate.ts";
import type { PresenceSnapshot } from "./presence.ts";

const STATE_ORDER: PresenceState[] = ["online", "away", "offline"];

function timeAgo(minutes: number, t: Translator): string {
  if (minutes < 1) return t("presence.justNow");
  if (minutes < 60) return t("presence.minutesAgo", { count: minutes });
  if (minutes < 1440) return t("presence.hoursAgo", { count: Math.round(minutes / 60) });
  return t("presence.daysAgo", { count: Math.round(minutes / 1440) });
}

/** "Online", "Away", "Offline" or "Last seen 2 hours ago". */
export function presenceLabel(
  person: Pick<PresencePerson, "state" | "lastSeenAt"> | null | undefined,
  { language }: TextSource,
  now = Date.now(),
): string {
  if (!person) return "";
  const t = sharedTexts[language];
  if (person.state !== "offline" || !person.lastSeenAt) return t(`presence.${person.state}`);
  const minutes = Math.round((now - Date.parse(person.lastSeenAt)) / 60_000);
  return t("presence.lastSeen", { when: timeAgo(minutes, t) });
}

/** What the presence badge shows. */
export function presenceSummary(
  { me, people }: PresenceSnapshot,
  isConnected: boolean,
  language: Language,
) {
  const others = Object.values(people)
    .filter(({ id }) => id !== me)
    .toSorted(
      (a, b) =>
        STATE_ORDER.indexOf(a.state) - STATE_ORDER.indexOf(b.state) ||
        a.name.localeCompare(b.name, language),
    );
  const whenConnected = people[me]?.state === "away" ? "away" : "online";
  const ownState: PresenceState = isConnected ? whenConnected : "offline";
  const count = others.filter(({ state }) => state !== "offline").length + (isConnected ? 1 : 0);
  return { ownState, others, count };
}
