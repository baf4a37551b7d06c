/*
 * Checks the site's small helpers without a server or a browser, mostly as tables of inputs and
 * expected results, many of them at a limit. Some tests stub environment variables, which are
 * restored after each test so that none affects the next.
 */
import { afterEach, expect, test, vi } from "vitest";
import { safeBasename } from "./downloads.ts";
import { formatClockTime, formatDate, formatFileSize } from "./formats.ts";
import { grantCookieOptions } from "./grant.ts";
import { parseLocaleFromAcceptLanguage, t } from "./i18n/locale.ts";
import { maskToken } from "./logger.ts";
import { dateAnswer } from "./unlockAnswer.ts";
import { getViewerContextFromHeaders, withViewerHeaders } from "./viewer.ts";

afterEach(() => vi.unstubAllEnvs());

// The first language decides, in either case: "de,en" falls back to the default although English
// comes second. The default counts only as exactly "en"; "EN" gives Turkish.
test.for([
  ["de,en;q=0.9", "", "tr"],
  ["EN-GB,tr", "", "en"],
  ["tr-TR", "en", "tr"],
  [undefined, "EN", "tr"],
  [undefined, "en", "en"],
])("Accept-Language %s with the default %j gives %s", ([header, fallback, locale]) => {
  vi.stubEnv("NEXT_PUBLIC_DEFAULT_LANG", fallback);
  expect(parseLocaleFromAcceptLanguage(header)).toBe(locale);
});

test("a placeholder is filled once, with the value as it stands", () => {
  // In a plain replacement string `$&` would insert the matched text.
  expect(t("{name} {name} {date}", { name: "A$&B" })).toBe("A$&B {name} {date}");
});

test("behind a content delivery network its address counts, but never the visitor's own header", () => {
  vi.stubEnv("TRUST_CF_CONNECTING_IP", "1");
  const ipOf = (headers: Record<string, string>) =>
    getViewerContextFromHeaders(
      withViewerHeaders(new Headers({ "x-forwarded-for": "10.0.0.1", ...headers })),
      "en",
    ).ip;
  expect(ipOf({ "cf-connecting-ip": "198.51.100.7" })).toBe("198.51.100.7");
  // The visitor's own `x-viewer-cf-ip` is ignored, so the forwarded address is used.
  expect(ipOf({ "x-viewer-cf-ip": "6.6.6.6" })).toBe("10.0.0.1");
});

test("a grant cookie lives between a minute and an hour", () => {
  // A missing lifetime and 0 both give the full hour; 30 is raised to 60, and 7200 is cut to 3600.
  const lifetimes = [undefined, 0, 30, 900, 7200].map((sec) => grantCookieOptions(sec).maxAge);
  expect(lifetimes).toEqual([3600, 3600, 60, 900, 3600]);
});

test("a masked token shows at most its ends", () => {
  expect(["12345678", "123456789"].map(maskToken)).toEqual(["****", "1234****6789"]);
});

test("file names and sizes", () => {
  // The dash, the accented letters and `&` are dropped, and the gap left by each sign shrinks to
  // one hyphen.
  const titles = ["Service Agreement — Öztürk & Co", "€€", "a".repeat(100)];
  expect(titles.map(safeBasename)).toEqual([
    "Service-Agreement-ztrk-Co",
    "document",
    "a".repeat(80),
  ]);
  expect([0, 1023, 1536, 1_048_576].map(formatFileSize)).toEqual(["", "1023 B", "2 KB", "1.0 MB"]);
});

test("a date is London's day, and a text that is no date does no harm", () => {
  // 23:30 UTC is 00:30 on the next day in London's summer time.
  expect(formatDate("2026-09-04T23:30:00Z", "en")).toBe("5 Sep 2026");
  expect(formatDate("2026-10-05T10:00:00Z", "tr")).toBe("5 Eki 2026");
  expect([formatDate("soon", "en"), formatClockTime("soon", "en")]).toEqual(["soon", ""]);
});

// 31 February gives an empty string instead of rolling over into March.
test.for([
  ["2", "7", "1991", "1991-07-02"],
  ["31", "2", "1991", ""],
  ["2", "7", "91", ""],
  ["", "7", "1991", ""],
] as const)("the date of birth %s/%s/%s is sent as %j", ([day, month, year, sent]) => {
  expect(dateAnswer({ day, month, year })).toBe(sent);
});
