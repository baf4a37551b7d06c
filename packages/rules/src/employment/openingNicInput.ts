/** The National Insurance figures of earlier payroll software: a block for each letter of the year. */
import type { OpeningNicBlock } from "@quorvex/contracts/employee";
import { poundsTyped } from "../money/typedAmounts.ts";
import { NI_BLOCK_MAX } from "../ni/letterBlocks.ts";
import { MARRIED_WOMEN_LETTERS } from "../ni/niLetters.ts";
import { textOf } from "../rti/fieldText.ts";
import {
  inPounds,
  isProblem,
  type NicField,
  OPENING_NIC_FIELDS,
  OPENING_NIC_LETTERS,
  type OpeningProblem,
  type OpeningReason,
  type Pence,
  problem,
  readFigures,
} from "./openingFields.ts";
import { type Answers, answersIn } from "./typedAnswers.ts";

/** The letters of employees over State Pension age, who pay nothing. */
const NO_EMPLOYEE_NIC: readonly string[] = ["C", "K", "S"];

/**
 * The amounts are in pence, so the limits in NIC_RULES are too: 9_999_999 stands for £99,999.99.
 */
interface NicFacts extends Pence<NicField> {
  letter: string;
  isMale: boolean;
}

/** In priority order: the first broken rule is reported. The limits are those of the FPS for each letter. */
const NIC_RULES: readonly [OpeningReason, keyof OpeningNicBlock, (nic: NicFacts) => boolean][] = [
  ["atLELWhole", "atLEL", ({ atLEL }) => atLEL % 100 !== 0],
  [
    "bandTooLarge",
    "atLEL",
    ({ atLEL, lelToPT, ptToUEL }) => atLEL > 999_900 || lelToPT > 999_999 || ptToUEL > 9_999_999,
  ],
  [
    "nicLetterNoEmployeeNic",
    "employeeNIC",
    ({ letter, employeeNIC }) => NO_EMPLOYEE_NIC.includes(letter) && employeeNIC > 0,
  ],
  [
    "nicLetterGender",
    "letter",
    ({ letter, isMale }) => isMale && MARRIED_WOMEN_LETTERS.includes(letter),
  ],
  [
    "bandsOverEarnings",
    "grossEarnings",
    ({ atLEL, lelToPT, ptToUEL, grossEarnings }) => atLEL + lelToPT + ptToUEL > grossEarnings + 1,
  ],
  [
    "nicEarningsMissing",
    "grossEarnings",
    ({ employeeNIC, employerNIC, grossEarnings }) =>
      (employeeNIC > 0 || employerNIC > 0) && grossEarnings === 0,
  ],
];

/**
 * The letter is handed in because its source differs: the employee record comes first for the
 * current block, the row itself for an earlier one. The result is in pounds and carries that
 * letter, whatever the answers say.
 */
export function readNicBlock(
  answers: Answers,
  letter: string,
  isMale: boolean,
  path: string,
): OpeningNicBlock | OpeningProblem {
  const figures = readFigures(answers, OPENING_NIC_FIELDS, path);
  if (isProblem(figures)) return figures;
  // All amounts are readable at this point, so the rules can combine them. Bands of 1,800,000
  // pence against earnings of 1,799,999 still pass, since bandsOverEarnings allows one penny for
  // rounding.
  const broken = NIC_RULES.find(([, , breaks]) => breaks({ ...figures, letter, isMale }));
  if (broken) return problem(broken[0], path + broken[1]);
  return { letter, ...inPounds(figures) };
}

export function letterOf(answers: Answers): string {
  return textOf(answers["letter"]).trim().toUpperCase();
}

/**
 * A letter alone makes a row count as filled, so it is checked and reported as lacking earnings
 * instead of being dropped silently.
 */
function isFilled(answers: Answers): boolean {
  return (
    letterOf(answers) !== "" ||
    OPENING_NIC_FIELDS.some(({ key }) => poundsTyped(answers[key]) !== 0)
  );
}

/** The blocks of other letters that the year began with. */
export function readEarlier(
  input: unknown,
  currentLetter: string,
  isMale: boolean,
): OpeningNicBlock[] | OpeningProblem {
  if (input === undefined || input === null) return [];
  if (!Array.isArray(input)) return problem("earlierLetter", "nicEarlier");
  // The path is attached before empty rows are filtered out, so an error points at the row as the
  // user sees it.
  const rows = input
    .map((row, index) => ({ answers: answersIn(row), path: `nicEarlier.${index}.` }))
    .filter(({ answers }) => isFilled(answers));
  // The limit is reached with one row fewer than the maximum, because the current letter's block
  // takes a place as well.
  if (rows.length >= NI_BLOCK_MAX) return problem("earlierTooMany", "nicEarlier");
  const blocks: OpeningNicBlock[] = [];
  for (const { answers, path } of rows) {
    const letter = letterOf(answers);
    // Also catches a row with amounts but no letter, since the empty string is not in the list.
    if (!OPENING_NIC_LETTERS.includes(letter)) return problem("earlierLetter", `${path}letter`);
    // Compares with the current letter and with the rows accepted so far, so of two equal rows the
    // second is reported.
    if (letter === currentLetter || blocks.some((block) => block.letter === letter)) {
      return problem("earlierLetterDuplicate", `${path}letter`);
    }
    const block = readNicBlock(answers, letter, isMale, path);
    if (isProblem(block)) return block;
    // Stricter than for the current block, which may be empty: an earlier letter without earnings
    // has nothing to carry over.
    if (block.grossEarnings === 0) return problem("nicEarningsMissing", `${path}grossEarnings`);
    blocks.push(block);
  }
  return blocks;
}
