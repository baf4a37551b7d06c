/** Validates a published tax year: every block that the rules read must be present and numeric. */
import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { z } from "zod";

/**
 * Zero is refused, and so is a number stored as text, because nothing is coerced: "100" fails
 * where 100 passes.
 */
const amount = z.number().positive();
/**
 * A fraction of one: 20% is stored as 0.2, and 20 is refused. The `percent` fields below hold the
 * same share as 20.
 */
const rate = z.number().min(0).max(1);
const percent = z.number().min(0).max(100);

/**
 * England and Wales share this shape, but each needs its own block even when the figures are
 * equal.
 */
const restOfUkBands = z.object({
  personalAllowance: amount,
  basicBandLimit: amount,
  higherBandLimit: amount,
  rates: z.object({ basic: rate, higher: rate, additional: rate }),
});

/**
 * The two texts fall back to empty, so their absence never refuses a year. The rates have no
 * default.
 */
const niCategory = z.object({
  employee: z.object({ belowPT: rate, PTtoUEL: rate, aboveUEL: rate }),
  employer: rate,
  description: z.string().default(""),
  guidance: z.string().default(""),
});

/**
 * The block as a whole may be left out, but once present it must be complete, with at least one
 * row in each list. The car figures are percentages, while `class1ARate` is a fraction.
 */
const benefitsInKind = z.object({
  mandatory: z.boolean(),
  car: z.object({
    zero: percent,
    lowEmission: z.array(z.object({ minMiles: z.number().min(0), pct: percent })).min(1),
    midBands: z.array(z.object({ from: amount, to: amount, pct: percent })).min(1),
    base75: percent,
    dieselSupplement: percent,
    max: percent,
    capitalContributionCap: amount,
  }),
  carFuelMultiplier: amount,
  vanCharge: amount,
  vanFuelCharge: amount,
  class1ARate: rate,
});

/**
 * Category "A" must exist, whatever other letters do. Fields with a default or marked optional may
 * be missing, but a wrong type in them still refuses the document. Keys not named here are
 * ignored.
 */
export const publishedYear = z.object({
  constants: z.object({ MARRIAGE_ALLOWANCE: amount, ROUNDING_FACTOR: amount.default(1) }),
  nic: z.object({
    employee: z.object({ primaryThreshold: amount, upperEarningsLimit: amount }),
    employer: z.object({ secondaryThreshold: amount, employmentAllowance: amount.optional() }),
    freeportInvestmentZone: z.object({ upperSecondaryThreshold: amount }),
    lowerEarningsLimit: amount.optional(),
    nicCategories: z.record(z.string(), niCategory).refine((letters) => "A" in letters),
  }),
  taxBands: z.object({
    england: restOfUkBands,
    wales: restOfUkBands,
    scotland: z.object({
      personalAllowance: amount,
      starterBandLimit: amount,
      basicBandLimit: amount,
      intermediateBandLimit: amount,
      higherBandLimit: amount,
      advancedBandLimit: amount.optional(),
      rates: z.object({
        starter: rate,
        basic: rate,
        intermediate: rate,
        higher: rate,
        advanced: rate.optional(),
        top: rate,
      }),
    }),
  }),
  statutory: z.object({ weeklyStandardRate: amount }),
  studentLoan: z.object({
    plan1: amount,
    plan2: amount,
    plan4: amount,
    plan5: amount,
    pgThreshold: amount,
    rate,
    pgRate: rate,
  }),
  pensionLimits: z.object({ lowerLimit: amount, upperLimit: amount }),
  rtiNamespaceVersion: z.number().int().min(1).default(1),
  fpsSchemaVersion: z.string().default("v1"),
  bik: benefitsInKind.optional(),
  provisional: z.array(z.string()).optional(),
}) satisfies z.ZodType<TaxYearConfig>;

/** The first value that makes the payroll ignore a document, as a dotted path; null if it is accepted. */
export function refusedPathOf(document: object): string | null {
  // Only the first issue is reported: a Scottish top rate of 48 instead of 0.48 gives
  // "taxBands.scotland.rates.top". An array fails at the root and gives an empty string, so test
  // the result against null, not for truthiness. The parsed copy with its defaults is dropped, and
  // the document itself stays as it was.
  return publishedYear.safeParse(document).error?.issues[0]?.path.join(".") ?? null;
}
