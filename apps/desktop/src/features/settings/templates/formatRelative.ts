import { ageOf } from "../../../shared/formats/age.ts";
import type { T } from "../texts.ts";

/** "3 days ago". Empty for a missing or unreadable date. */
export function formatRelative(date: string | undefined, nowMs: number, t: T): string {
  const age = ageOf(date, nowMs);
  if (!age) return "";
  if (age.unit === "justNow") return t("settings.emailTab.relative.now");
  const params = { n: age.n, count: age.n };
  return t(`settings.emailTab.relative.${age.unit}`, params);
}
