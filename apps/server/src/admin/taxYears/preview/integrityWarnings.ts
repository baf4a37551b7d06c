/** Signs of a typing mistake. They are for the operator's eyes only and never block a publish. */
import { RATE_BLOCKS } from "@quorvex/contracts/api/admin/taxYears";
import { isObject, type LooseConfig, num } from "./looseValues.ts";

const isFilled = (block: unknown): boolean => isObject(block) && Object.keys(block).length > 0;

/** False when either is not a number: there is nothing to compare. */
function isNotBelow(lower: number | null, upper: number | null): boolean {
  // Equal limits count as a mistake too: thresholds of 2 and 2 give a warning.
  return lower !== null && upper !== null && lower >= upper;
}

function englishRatesFall(config: LooseConfig): boolean {
  const rate = (band: string) => num(config, `taxBands.england.rates.${band}`);
  const [basic, higher, additional] = [rate("basic"), rate("higher"), rate("additional")];
  // Silent unless all three rates are numbers.
  if (basic === null || higher === null || additional === null) return false;
  // Equal neighbours pass. With rates of 0.2, 4 and 0.45, where 0.4 was mistyped, higher exceeds
  // additional and the warning appears.
  return basic > higher || higher > additional;
}

export function integrityWarnings(config: LooseConfig): string[] {
  const england = (key: string) => num(config, `taxBands.england.${key}`);
  const employee = (key: string) => num(config, `nic.employee.${key}`);
  // Each entry must be a text or exactly false, since the final filter drops nothing else. That is
  // why statutory is wrapped in Boolean: an undefined would stay in the list as a warning. A
  // missing statutory block gives one warning, but an empty object is truthy and gives two, for
  // the section and for the rate.
  return [
    ...RATE_BLOCKS.map((name) => !isFilled(config[name]) && `Missing or empty section: ${name}`),
    isNotBelow(england("basicBandLimit"), england("higherBandLimit")) &&
      "England: basicBandLimit should be below higherBandLimit.",
    englishRatesFall(config) &&
      "England: tax rates are not non-decreasing (basic ≤ higher ≤ additional).",
    isNotBelow(employee("primaryThreshold"), employee("upperEarningsLimit")) &&
      "NIC: primaryThreshold should be below upperEarningsLimit.",
    Boolean(config.statutory) &&
      num(config, "statutory.weeklyStandardRate") === null &&
      "Statutory: weeklyStandardRate is missing or not a number.",
  ].filter((warning) => warning !== false);
}
