/**
 * Programs that generate workbooks can leave a formula without a cached result. The parser reads such a cell
 * as empty, so its hours would be silently lost.
 */
import { UNSOLVED } from "@quorvex/rules/hoursImport/cells/cellValues";

/** Matches numeric cells only, because an empty string is a valid result. */
const CELL_OF_NUMBER = String.raw`(<(?:\w+:)?c(?:\s+(?!t="[^n"])[\w:]+="[^"]*")*)\s*>\s*`;
const FORMULA = String.raw`<((?:\w+:)?f)\b[^>]*(?:/>|>[^<]*</\2>)\s*`;
const NO_RESULT = String.raw`(?:<(?:\w+:)?v\s*(?:/>|>\s*</(?:\w+:)?v>)\s*)?(?=</(?:\w+:)?c>)`;
const WITHOUT_RESULT = new RegExp(CELL_OF_NUMBER + FORMULA + NO_RESULT, "gu");

/** Gives these cells a marker text, which is reported where hours or a date are expected. */
export function nameUnsolved(part: Buffer): Buffer {
  // latin1 preserves every byte, whatever the real encoding.
  const text = part.toString("latin1");
  const named = text.replace(WITHOUT_RESULT, `$1 t="str"><v>${UNSOLVED}</v>`);
  return named === text ? part : Buffer.from(named, "latin1");
}
