/*
 * Checks how many pay periods one payment may cover, given the payment before it. Most cases go
 * through `coverageFor`, whose result is then handed to `isAllowedPeriodsCovered` and
 * `coveredNumbers`, as a caller would do. The remaining tests cover the two steps that feed it:
 * choosing the earlier payment and finding the day up to which it paid. Tax weeks count from 6
 * April, which decides the expected numbers.
 */
import { describe, expect, test } from "vitest";
import type { NoMultiReason } from "@quorvex/contracts/payment";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { buildPeriodIdentity } from "../calendar/payPeriods.ts";
import {
  coverageFor,
  coveredNumbers,
  isAllowedPeriodsCovered,
  lastPaymentBefore,
  priorPeriodEnd,
} from "./periodCoverage.ts";

/**
 * The period is stored with the payment, so its end and frequency are read from there and not
 * worked out again from the payday.
 */
function paid(paymentDate: string, freq: PayFrequency) {
  return { paymentDate, period: buildPeriodIdentity(paymentDate, freq) };
}

describe("the periods that a payment may cover", () => {
  // In the first row the payment of 9 October is in week 27, which ends on 11 October, and 30
  // October is in week 30. Weeks 28 and 29 lie whole between them, so three periods may be
  // covered. In the fourth row week 52 counts for last year, week 53 is passed over and only week
  // 1 can be paid now.
  test.each<[PayFrequency, string, PayFrequency, string, string, number[], number, number]>([
    // last paid, paid now: reason, missed, most periods covered, missed last year
    ["W1", "2026-10-09", "W1", "2026-10-30", "ok", [28, 29], 3, 0],
    ["W1", "2026-10-23", "W1", "2026-10-30", "noGap", [], 1, 0],
    ["W1", "2026-10-30", "W1", "2026-10-30", "noGap", [], 1, 0],
    ["W1", "2027-03-26", "W1", "2027-04-16", "ok", [1], 2, 1],
    ["M1", "2027-03-25", "M1", "2027-05-20", "ok", [1], 2, 0],
    ["M1", "2027-02-25", "M1", "2027-04-20", "priorYearOnly", [], 1, 1],
    // After a change of frequency at the start of the year, last year's gap is ignored.
    ["W1", "2027-02-26", "M1", "2027-05-25", "ok", [1], 2, 0],
    // Changed in the middle of a month: only whole months can be missed.
    ["W1", "2026-06-12", "M1", "2026-08-28", "ok", [4], 2, 0],
    ["W1", "2027-03-12", "W1", "2027-04-05", "extraWeek", [50, 51, 52], 1, 0],
    ["W2", "2027-03-05", "W2", "2027-04-05", "extraWeek", [50, 52], 1, 0],
    // The search stops after 120 periods of earlier years, three of which are a short week 53.
    ["W1", "2024-01-05", "W1", "2027-04-16", "tooMany", [], 1, 117],
    ["MA", "2026-04-30", "MA", "2027-03-30", "annual", [], 1, 0],
    ["IR", "2026-06-30", "IR", "2026-12-30", "irregular", [], 1, 0],
    ["IO", "2026-06-30", "IO", "2026-12-30", "irregular", [], 1, 0],
  ])(
    "%s on %s, then %s on %s: %s",
    (priorFreq, lastPaid, freq, payDay, reason, missed, maxPeriodsCovered, priorYearMissed) => {
      const coverage = coverageFor({ prior: paid(lastPaid, priorFreq), payDay, freq });
      expect(coverage).toMatchObject({ reason, maxPeriodsCovered, priorYearMissed });
      expect(coverage.missed.map((period) => period.number)).toEqual(missed);
      // Every other reason limits the payment to one period, even where missed periods are listed,
      // as in the extra week rows.
      expect(coverage.allowMulti).toBe(reason === "ok");
    },
  );

  test.each<[NoMultiReason]>([["director"], ["statutory"], ["pensionPayee"]])(
    "%s payments list what was missed but never cover it",
    (noMulti) => {
      const prior = paid("2026-10-09", "W1");
      const coverage = coverageFor({ prior, payDay: "2026-10-30", freq: "W1", noMulti });
      expect(coverage).toMatchObject({ reason: noMulti, allowMulti: false, maxPeriodsCovered: 1 });
      expect(coverage.missed).toHaveLength(2);
      expect(isAllowedPeriodsCovered(coverage, 3)).toBe(false);
    },
  );

  test("without a usable earlier payment only the current period counts", () => {
    const payDay = "2026-10-30";
    const current = { freq: "W1", basis: "week", number: 30, start: "2026-10-26" };
    expect(coverageFor({ prior: null, payDay, freq: "W1" })).toMatchObject({
      reason: "noPrior",
      current,
    });
    // A date without a frequency gives no period end, so the gap can't be measured.
    expect(coverageFor({ prior: { paymentDate: "2026-10-09" }, payDay, freq: "W1" })).toMatchObject(
      { reason: "priorUnknown", current },
    );
    // The payday is checked before the earlier payment, so an unreadable day gives this reason and
    // not `noPrior`.
    expect(coverageFor({ prior: null, payDay: "soon", freq: "W1" }).reason).toBe("irregular");
  });

  test("all missed periods are paid with this one, or none", () => {
    const prior = paid("2026-10-09", "W1");
    const coverage = coverageFor({ prior, payDay: "2026-10-30", freq: "W1" });
    // Missing and 0 both count as 1. Two would pay only one of the two missed weeks, so only 1 and
    // 3 pass.
    const allowed = [undefined, 0, 1, 2, 3, 4, -1].filter((count) =>
      isAllowedPeriodsCovered(coverage, count),
    );
    expect(allowed).toEqual([undefined, 0, 1, 3]);
    expect(isAllowedPeriodsCovered(null, 1)).toBe(true);
    expect(isAllowedPeriodsCovered(null, 2)).toBe(false);
    expect(coveredNumbers(coverage, 3)).toEqual([28, 29, 30]);
    expect(coveredNumbers(coverage, 1)).toEqual([30]);
    expect(coveredNumbers(null, 1)).toEqual([]);
  });
});

describe("the last payment", () => {
  test("is the latest of this or the previous tax year; on the same day, the last one created", () => {
    // The rows mix both shapes of a payment: "last year" has its date inside `payment`. "unmade"
    // has no creation time and loses to "evening" on the same day.
    const payments = [
      { id: "old", paymentDate: "2025-04-05" },
      { id: "last year", payment: { paymentDate: "2026-03-27" } },
      { id: "morning", paymentDate: "2026-10-30", createdAt: "2026-10-30T08:00:00Z" },
      { id: "evening", paymentDate: "2026-10-30", createdAt: "2026-10-30T18:00:00Z" },
      { id: "unmade", paymentDate: "2026-10-30" },
    ];
    const idBefore = (payday: string) => lastPaymentBefore(payments, payday)?.id;
    expect(idBefore("2026-10-30")).toBe("evening");
    // Nothing was paid in 2026-27 by this day, so the search is repeated from 5 April 2026, the
    // last day of the year before.
    expect(idBefore("2026-10-29")).toBe("last year");
    expect(idBefore("2026-03-26")).toBe("old");
    expect(idBefore("2027-04-06")).toBe("evening");
    // The second search starts at 5 April 2028 and reaches only 2027-28, in which nothing was
    // paid.
    expect(idBefore("2028-04-06")).toBeUndefined();
  });

  test("paid up to the end of its stored period, or else of its payday's period", () => {
    expect(priorPeriodEnd({ period: { end: "2026-06-17" } })).toBe("2026-06-17");
    // Without a stored period the payday and frequency decide: 9 October is in the tax month from
    // 6 October to 5 November.
    expect(priorPeriodEnd({ payment: { paymentDate: "2026-10-09", payFreq: "M1" } })).toBe(
      "2026-11-05",
    );
    expect(priorPeriodEnd({ paymentDate: "2026-10-09" })).toBeNull();
    expect(priorPeriodEnd(null)).toBeNull();
  });
});
