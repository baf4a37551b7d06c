import { expect, test } from "vitest";
import { formatDate, formatDateTime, formatInstantDate, formatLongDate } from "./dates.ts";
import { formatMoney } from "./money.ts";
import { formatFileSize } from "./numbers.ts";
import { formatTaxYear, getTaxYearDateRange } from "./taxYears.ts";

test.each([
  [formatMoney(-1234.5), "-£1,234.50"],
  [formatMoney(-0.001), "£0.00"],
  [formatMoney(Number.NaN), "—"],
  [formatDate("2026-06-30T00:00:00.000Z"), "30/06/2026"],
  [formatDate("2026-02-30"), "—"],
  [formatInstantDate("2026-06-30T23:30:00Z"), "01/07/2026"],
  [formatDateTime("2026-06-30T23:30:00Z"), "01/07/2026\u00a000:30"],
  [formatDateTime(null), "—"],
  [formatLongDate("2026-10-26", "tr"), "26 Ekim 2026"],
  [formatFileSize(1536 * 1024), "1.5 MB"],
  [formatTaxYear("26-27"), "2026/27"],
])("%s is %s", (text, expected) => {
  expect(text).toBe(expected);
});

test.each([
  ["26-27", 2026],
  ["2026-27", 2026],
  ["2627", 2026],
  ["2026", 2020],
])("the tax year %s starts in %i", (label, year) => {
  expect(getTaxYearDateRange(label)).toMatchObject({
    startDate: new Date(`${year}-04-06T00:00`),
    startDateString: `${year}-04-06`,
    endDateString: `${year + 1}-04-05`,
  });
});
