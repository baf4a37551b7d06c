import type { Locale } from "./i18n/locale.ts";

const LANGUAGE_TAGS = { tr: "tr-TR", en: "en-GB" } satisfies Record<Locale, string>;
const KIB = 1024;
const MIB = KIB * KIB;

const dayFormat = (locale: Locale) =>
  new Intl.DateTimeFormat(LANGUAGE_TAGS[locale], {
    day: "numeric",
    month: "short",
    year: "numeric",
    timeZone: "Europe/London",
  });
const DAY_FORMATS = { tr: dayFormat("tr"), en: dayFormat("en") };

/** "5 Oct 2026", London's day. A text that isn't a date is returned unchanged. */
export function formatDate(iso: string, locale: Locale): string {
  const instant = Date.parse(iso);
  if (Number.isNaN(instant)) return iso;
  // British English has one four-letter abbreviation.
  return DAY_FORMATS[locale].format(instant).replace("Sept", "Sep");
}

/** "14:05" in the browser's time zone; empty for a text that isn't a time. */
export function formatClockTime(iso: string | null | undefined, locale: Locale): string {
  const instant = new Date(iso ?? "");
  if (Number.isNaN(instant.getTime())) return "";
  return instant.toLocaleTimeString(LANGUAGE_TAGS[locale], { hour: "2-digit", minute: "2-digit" });
}

export function formatFileSize(bytes: number | undefined): string {
  if (!bytes) return "";
  if (bytes < KIB) return `${bytes} B`;
  return bytes < MIB ? `${Math.round(bytes / KIB)} KB` : `${(bytes / MIB).toFixed(1)} MB`;
}

/** Joins the parts that aren't empty. */
export function joinParts(separator: string, ...parts: (string | null | undefined)[]): string {
  return parts.filter(Boolean).join(separator);
}
