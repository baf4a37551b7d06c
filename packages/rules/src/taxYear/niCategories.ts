/** Class 1 rates of each category letter since 6 April 2025 (GOV.UK, Rates and thresholds for employers). */
import type { NiCategoryRates } from "@quorvex/contracts/taxYearConfig";

/**
 * Returns a letter and its rates as a pair, which `Object.fromEntries` below turns into one entry
 * of the table. The three rates are fractions, so 0.08 means 8%. As all three are plain numbers,
 * the compiler won't notice if two are swapped.
 */
function category(
  letter: string,
  PTtoUEL: number,
  aboveUEL: number,
  employer: number,
  description: string,
  guidance: string,
): [string, NiCategoryRates] {
  return [
    letter,
    {
      employee: { belowPT: 0, PTtoUEL, aboveUEL },
      employer,
      description,
      guidance: `NI-Guidance: Category ${letter} - ${guidance}`,
    },
  ];
}

/**
 * Every built-in tax year takes its `nicCategories` from this one object: 2025-26 and 2026-27
 * directly, 2027-28 through the `nic` of the year before. A rate changed here changes all of them,
 * so a year with different rates needs its own table. If a letter is listed twice, the last row
 * wins.
 */
export const niCategories: Readonly<Record<string, NiCategoryRates>> = Object.fromEntries([
  category("A", 0.08, 0.02, 0.15, "Standard rate - Most employees", "Standard rate"),
  category("B", 0.0185, 0.02, 0.15, "Reduced rate - Married women and widows", "Reduced rate"),
  category("C", 0, 0, 0.15, "Over State Pension age", "Over State Pension age"),
  category("H", 0.08, 0.02, 0, "Apprentices under 25", "Apprentices under 25"),
  category("J", 0.02, 0.02, 0.15, "Deferred NIC", "Deferred NIC"),
  category("M", 0.08, 0.02, 0, "Under 21", "Under 21"),
  category("V", 0.08, 0.02, 0, "Veterans", "Veterans"),
  category("Z", 0.02, 0.02, 0, "Under 21 + Deferred", "Under 21 with deferment"),
  category("F", 0.08, 0.02, 0.15, "Freeport - Standard rate", "Freeport, standard rate"),
  category("I", 0.0185, 0.02, 0.15, "Freeport - Reduced rate", "Freeport, reduced rate"),
  category("L", 0.02, 0.02, 0.15, "Freeport - Deferred", "Freeport, deferment"),
  category("S", 0, 0, 0.15, "Freeport - Over State Pension age", "Freeport, over pension age"),
  category("N", 0.08, 0.02, 0.15, "Investment Zone - Standard rate", "Zone, standard rate"),
  category("E", 0.0185, 0.02, 0.15, "Investment Zone - Reduced rate", "Zone, reduced rate"),
  category("D", 0.02, 0.02, 0.15, "Investment Zone - Deferred", "Zone, deferment"),
  category("K", 0, 0, 0.15, "Investment Zone - Over State Pension age", "Zone, over pension age"),
]);
