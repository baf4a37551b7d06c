import { describe, expect, test } from "vitest";
import { config, nmwBlocks } from "../taxYear/taxYearConfig.ts";
import {
  nmwBlockOn,
  minimumWageOf,
  nmwCheck,
  type NmwEntry,
  nmwExcludedReason,
  nmwRateFor,
} from "./minimumWage.ts";

const blocks = nmwBlocks(config);

test.each([
  ["2025-03-31", undefined],
  ["2026-03-31", "2025-04-01"],
  ["2026-04-01", "2026-04-01"],
  ["2027-03-31", "2026-04-01"],
  // No fallback to the previous year's rates.
  ["2027-04-01", undefined],
  [null, undefined],
])("%s takes the rates of %s", (day, effectiveFrom) => {
  expect(nmwBlockOn(blocks, day)?.effectiveFrom).toBe(effectiveFrom);
});

describe("the rate of a pay reference period", () => {
  test.each([
    // The whole period takes the rates in force, and the age, on its first day.
    ["2026-03-06", "1990-01-01", 12.21, "21+"],
    ["2026-05-01", "2005-05-01", 12.71, "21+"],
    ["2026-05-01", "2005-05-02", 10.85, "18-20"],
    ["2026-03-01", "2008-02-29", 10, "18-20"],
    ["2026-02-28", "2008-02-29", 7.55, "16-17"],
  ])("from %s for somebody born %s", (periodStart, dateOfBirth, rate, band) => {
    expect(nmwRateFor({ blocks, periodStart, dateOfBirth })).toMatchObject({ rate, band });
  });

  test.each([
    ["2007-06-01", "2024-09-01", "apprentice"],
    ["2004-06-01", "2025-05-02", "apprentice"],
    ["2004-06-01", "2025-05-01", "21+"],
    ["2004-06-01", "2026-05-02", "21+"],
    [null, "2025-09-01", "apprentice"],
    [null, "2024-09-01", "21+"],
  ])(
    "from 1 May 2026 for an apprentice born %s, since %s: %s",
    (dateOfBirth, apprenticeSince, band) => {
      const worker = { blocks, periodStart: "2026-05-01", dateOfBirth, apprenticeSince };
      expect(nmwRateFor(worker)).toMatchObject({ band, dobMissing: dateOfBirth === null });
      const withoutRate = blocks.map((block) => ({ ...block, apprentice: null }));
      expect(nmwRateFor({ ...worker, blocks: withoutRate })).not.toMatchObject({
        band: "apprentice",
      });
    },
  );

  test("is none below 16 and in a year without rates", () => {
    const child = { blocks, periodStart: "2026-05-01", dateOfBirth: "2010-05-02" };
    expect(nmwRateFor(child)).toEqual({ none: "UNDER_16" });
    expect(nmwRateFor({ ...child, periodStart: "2027-04-01" })).toEqual({ none: "NO_RATES" });
  });
});

describe("the check", () => {
  const worker = { blocks, periodStart: "2026-05-01", dateOfBirth: "1990-01-01" };
  const check = (entries: NmwEntry[], sacrificePence = 0) =>
    nmwCheck({ ...worker, entries, sacrificePence });
  const work: NmwEntry = { kind: "normal", centi: 3_733, ratePence: 1_271 };

  test("finds hours at exactly the legal rate a penny short", () => {
    expect(check([work])).toEqual({
      status: "below",
      rate: 12.71,
      band: "21+",
      dobMissing: false,
      hoursCenti: 3_733,
      payPence: 47_446,
      requiredPence: 47_447,
      sacrificePence: 0,
      shortPence: 1,
    });
  });

  test.each<[string, Partial<NmwEntry>[], string]>([
    ["hours whose minimum has parts of a penny", [work], "ok"],
    ["lines that each lose a part of a penny", [work, { centi: 133 }, { centi: 134 }], "ok"],
    ["a rate below the minimum", [{ ratePence: 1_270 }], "below"],
    ["one line below it", [work, { ratePence: 1_200 }], "below"],
    ["pay that doesn't count", [{ nmwExcluded: true }], "below"],
    [
      "a low rate with a bonus",
      [{ ratePence: 1_200 }, { kind: "bonus", amountPence: 5_000 }],
      "ok",
    ],
  ])("keeps nobody out for a rounded penny: %s", (_name, changes, status) => {
    const entries = changes.map((change) => ({ ...work, ...change }));
    expect(minimumWageOf({ ...worker, entries }).status).toBe(status);
  });

  test.each<[string, NmwEntry[], number, number]>([
    [
      "overtime at its basic rate",
      [{ kind: "overtime", centi: 1_000, ratePence: 1_200 }],
      1_000,
      12_000,
    ],
    [
      "bonus and commission",
      [work, { kind: "bonus", amountPence: 1 }, { kind: "commission", amountPence: 2 }],
      3_733,
      47_449,
    ],
    [
      "an excluded bonus",
      [work, { kind: "bonus", amountPence: 100, nmwExcluded: true }],
      3_733,
      47_446,
    ],
    ["excluded pay for hours", [{ ...work, nmwExcluded: true }], 3_733, 0],
    ["hours without a rate", [{ ...work, ratePence: null }], 3_733, 0],
    [
      "holiday and sickness",
      [
        { ...work, kind: "holiday" },
        { ...work, kind: "sick" },
      ],
      0,
      0,
    ],
  ])("counts %s", (_name, entries, hoursCenti, payPence) => {
    expect(check(entries)).toMatchObject({ hoursCenti, payPence });
  });

  test("takes salary sacrifice off the pay", () => {
    const paid = [work, { kind: "bonus", amountPence: 1_001 }];
    expect(check(paid, 1_000)).toMatchObject({ status: "ok", shortPence: 0 });
    expect(check(paid, 1_005)).toMatchObject({ status: "sacrificeBelow", shortPence: 5 });
    expect(check([work], 1_000)).toMatchObject({ status: "below", shortPence: 1 });
    expect(check([])).toMatchObject({ status: "ok", requiredPence: 0 });
  });

  test("gives the reason when it is skipped", () => {
    expect(nmwCheck({ ...worker, entries: [work], excluded: "PENSION_PAYEE" })).toEqual({
      status: "notChecked",
      reason: "PENSION_PAYEE",
    });
    expect(nmwCheck({ ...worker, periodStart: "2027-05-01", entries: [work] })).toEqual({
      status: "notChecked",
      reason: "NO_RATES",
    });
  });
});

test.each([
  [{ offPayrollWorker: true, pensionPayee: true }, "OFF_PAYROLL"],
  [{ pensionPayee: true }, "PENSION_PAYEE"],
  [{ jobTitle: "Director" }, "DIRECTOR_NO_CONTRACT"],
  [{ director: { code: "AN" } } as const, "DIRECTOR_NO_CONTRACT"],
  [{ jobTitle: "Director", nmwContract: true }, null],
  [{ jobTitle: "director", director: { code: "" } } as const, null],
])("%j is outside the check: %s", (employee, reason) => {
  expect(nmwExcludedReason(employee)).toBe(reason);
});
