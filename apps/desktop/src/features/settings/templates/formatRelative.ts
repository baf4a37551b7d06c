import type { T } from "../texts.ts";

const MINUTE_MS = 60_000;

/** "3 days ago". Empty for a missing or unreadable date. */
export function formatRelative(date: string | undefined, nowMs: number, t: T): string {
  const minutes = Math.floor((nowMs - Date.parse(date ?? "")) / MINUTE_MS);
  if (Number.isNaN(minutes)) return "";
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  function ago(unit: "days" | "weeks" | "months", n: number) {
    const params = { n, count: n };
    return t(`settings.emailTab.relative.${unit}`, params);
  }
  if (minutes < 1) return t("settings.emailTab.relative.now");
  if (minutes < 60) return t("settings.emailTab.relative.minutes", { n: minutes });
  if (hours < 24) return t("settings.emailTab.relative.hours", { n: hours });
  if (days < 7) return ago("days", days);
  return days < 30 ? ago("weeks", Math.floor(days / 7)) : ago("months", Math.floor(days / 30));
}
