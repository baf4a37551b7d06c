import type { ActivityChange } from "@quorvex/contracts/api/dashboard";
import { payByDay } from "@quorvex/rules/calendar/bankHolidays";
import { daysBetween } from "@quorvex/rules/calendar/days";
import {
  File,
  FileImage,
  FileSpreadsheet,
  FileText,
  FileType,
  type LucideIcon,
} from "lucide-react";
import { dayLabel } from "../../shared/formats/dates.ts";
import { changeText } from "../activity/fields.ts";
import type { T as ActivityT } from "../activity/texts.ts";
import type { T } from "./texts.ts";

/** The base address of an initials-image service. Empty by default, so that no name leaves the office. */
const AVATAR_URL = (import.meta.env["VITE_AVATAR_URL"] as string | undefined) ?? "";

export function avatarOf(name: string, base = AVATAR_URL): string | null {
  return base
    ? `${base}/api/?name=${encodeURIComponent(name)}&background=dc2626&color=fff&size=32`
    : null;
}

export function initialsOf(name: string | null): string {
  const words = (name ?? "").split(/\s+/u).filter(Boolean).slice(0, 2);
  return (
    words
      .map((word) => Array.from(word)[0])
      .join("")
      .toUpperCase() || "?"
  );
}

export function fileIcon(mime = ""): LucideIcon {
  if (mime.includes("pdf")) return FileType;
  if (/sheet|excel|csv/u.test(mime)) return FileSpreadsheet;
  if (mime.includes("word")) return FileText;
  return mime.startsWith("image/") ? FileImage : File;
}

export function shareLabelKey(action: string) {
  return action.includes("unshared")
    ? "activityFlow.files.revokedFrom"
    : "activityFlow.files.sharedWith";
}

/** Whole blocks of a record, such as the leaving details, have no label: the title says what was changed. */
export function changeBadges(changes: readonly ActivityChange[], t: ActivityT): string[] {
  const badges = changes.flatMap(({ field, from, to }) => {
    const label = t.find(`auditFields.${field}`);
    if (!label) return [];
    return (from ?? to) === undefined ? label : `${label}: ${changeText(field, from, to, t)}`;
  });
  return [...new Set(badges)];
}

export function formatRelative(date: string | null, t: T, now = Date.now()): string {
  const minutes = Math.floor((now - Date.parse(date ?? "")) / 60_000);
  if (Number.isNaN(minutes)) return "";
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  const ago = (unit: "minutes" | "hours" | "days" | "weeks" | "months", count: number) =>
    t(`newsUpdates.hmrcNews.relativeTime.${unit}`, { count });
  if (minutes < 1) return t("newsUpdates.hmrcNews.relativeTime.justNow");
  if (minutes < 60) return ago("minutes", minutes);
  if (hours < 24) return ago("hours", hours);
  if (days < 7) return ago("days", days);
  return days < 30 ? ago("weeks", Math.floor(days / 7)) : ago("months", Math.floor(days / 30));
}

type TimeLeft =
  | { key: "ended" }
  | { key: "timeLeftMinutes" | "timeLeftHours" | "timeLeftDays"; count: number };

/** Null for a poll without an end. */
export function timeLeftOf(expiresAt: string | null, now = Date.now()): TimeLeft | null {
  const leftMs = Date.parse(expiresAt ?? "") - now;
  if (!Number.isFinite(leftMs)) return null;
  if (leftMs <= 0) return { key: "ended" };
  const minutes = Math.floor(leftMs / 60_000);
  const hours = Math.floor(minutes / 60);
  if (minutes < 60) return { key: "timeLeftMinutes", count: Math.max(1, minutes) };
  return hours < 24
    ? { key: "timeLeftHours", count: hours }
    : { key: "timeLeftDays", count: Math.floor(hours / 24) };
}

/** The payday in words, and the days left. No bank pays at a weekend or on a bank holiday: these count to the day before. */
export function paydayText(payday: string, today: string, t: T) {
  const payBy = payByDay(payday, today);
  const label = (day: string) => dayLabel(day, t.language) ?? day;
  return {
    text:
      payBy < payday ? t("due.payBy", { date: label(payday), payBy: label(payBy) }) : label(payday),
    daysLeft: daysBetween(today, payBy),
  };
}

/** "Today", "In 3 days" or "2 days late". */
export function dueText(daysLeft: number, t: T): string {
  if (daysLeft === 0) return t("due.today");
  return daysLeft > 0 ? t("due.inDays", { count: daysLeft }) : t("due.late", { count: -daysLeft });
}
