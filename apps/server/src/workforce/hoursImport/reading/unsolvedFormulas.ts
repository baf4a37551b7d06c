/**
 * Programs that write a workbook without a spreadsheet can leave a formula without its result. The spreadsheet reader
 * takes such a cell for an empty one, and its hours would be lost without a word.
 */
import { UNSOLVED } from "@quorvex/rules/hoursImport/cellValues";

/** An empty text is a result, so only cells of numbers are meant. */
const CELL_OF_NUMBER = String.raw`(<(?:\w+:)?c(?:\s+(?!t="[^n"])[\w:]+="[^"]*")*)\s*>\s*`;
const FORMULA = String.raw`<((?:\w+:)?f)\b[^>]*(?:/>|>[^<]*</\2>)\s*`;
const NO_RESULT = String.raw`(?:<(?:\w+:)?v\s*(?:/>|>\s*</(?:\w+:)?v>)\s*)?(?=</(?:\w+:)?c>)`;
const WITHOUT_RESULT = new RegExp(CELL_OF_NUMBER + FORMULA + NO_RESULT, "gu");

/** Writes a word into them, which is named where hours or a day should stand. */
export function nameUnsolved(part: Buffer): Buffer {
  // Byte by byte, whatever the encoding.
  const text = part.toString("latin1");
  const named = text.replace(WITHOUT_RESULT, `$1 t="str"><v>${UNSOLVED}</v>`);
  return named === text ? part : Buffer.from(named, "latin1");
}
