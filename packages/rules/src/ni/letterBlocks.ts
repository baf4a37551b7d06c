/** Year-to-date NI figures per letter, carried forward by each payroll for the FPS (RTI items 79 to 86Ba). */
import type {
  LetterNic,
  NiBands,
  NiLetterBlock,
  NiPriorPayroll,
  NiTotals,
  StoredNiLetterBlock,
} from "@quorvex/contracts/niFigures";
import type { Refusal } from "@quorvex/contracts/refusal";
import { niLetterOf } from "./niLetters.ts";
import { addPounds, penceOf, subtractPounds, toPenny } from "../money/pounds.ts";

/** The FPS takes at most four letters of an employment in a tax year. */
export const NI_BLOCK_MAX = 4;

export const BLOCK_YTD_FIELDS = [
  "grossEarningsForNICsYTD",
  "atLELYTD",
  "LELtoPTYTD",
  "PTtoUELYTD",
  "totalEmpNICYTD",
  "empeeContribnsYTD",
] as const satisfies readonly (keyof NiTotals)[];

export const BLOCK_PD_FIELDS = [
  "grossEarningsForNICsInPd",
  "totalEmpNICInPd",
  "empeeContribnsInPd",
] as const satisfies readonly (keyof NiTotals)[];

const BLOCK_FIELDS = [...BLOCK_YTD_FIELDS, ...BLOCK_PD_FIELDS];

export const lettersOverMaxRefusal: Refusal = {
  code: "NI_LETTERS_OVER_MAX",
  tr: "Bir vergi yılında bir istihdam için en çok dört NI kategori harfi bildirilebilir",
  en: "No more than four NI category letters can be reported for an employment in a tax year",
};

function wholePounds(amount: number | null | undefined): number {
  return Math.round(penceOf(amount) / 100);
}

const NO_FIGURES: NiTotals = {
  grossEarningsForNICsInPd: 0,
  grossEarningsForNICsYTD: 0,
  atLELYTD: 0,
  LELtoPTYTD: 0,
  PTtoUELYTD: 0,
  totalEmpNICInPd: 0,
  totalEmpNICYTD: 0,
  empeeContribnsInPd: 0,
  empeeContribnsYTD: 0,
};

/** Normalises a stored block: rounds its year-to-date figures and sets its period figures to zero. */
function cleanBlock(stored: StoredNiLetterBlock): NiLetterBlock {
  const block = { niLetter: stored.niLetter?.trim().toUpperCase() ?? "", ...NO_FIGURES };
  for (const field of BLOCK_YTD_FIELDS) block[field] = toPenny(stored[field]);
  block.atLELYTD = wholePounds(block.atLELYTD);
  return block;
}

/** The blocks that a payroll, or an opening year to date, ended with. */
export function blocksOf(prior: NiPriorPayroll | null | undefined): NiLetterBlock[] {
  if (!prior) return [];
  if (prior.niLetterBlocks?.length) {
    return prior.niLetterBlocks.map(cleanBlock).filter((block) => block.niLetter !== "");
  }
  // A payment not liable to NICs stores a letter too, but that letter doesn't count as used.
  if (prior.payment?.niLiable === false || !prior.NIlettersAndValues) return [];
  const only = cleanBlock(prior.NIlettersAndValues);
  return only.niLetter === "" ? [] : [only];
}

export function lettersOf(blocks: readonly StoredNiLetterBlock[]): string[] {
  return blocks.flatMap(({ niLetter }) => niLetter?.trim().toUpperCase() || []);
}

/** Carries the blocks forward for a payment without NICs: same year to date, zero period figures. */
export function zeroPeriod(blocks: readonly StoredNiLetterBlock[]): NiLetterBlock[] {
  return blocks.map(cleanBlock);
}

/** The totals over all letters. */
export function sumBlocks(blocks: readonly StoredNiLetterBlock[]): NiTotals {
  const totals = { ...NO_FIGURES };
  for (const block of blocks) {
    for (const field of BLOCK_FIELDS) totals[field] = addPounds(totals[field], block[field]);
  }
  totals.atLELYTD = wholePounds(totals.atLELYTD);
  return totals;
}

/** The figures of one payment, all added to the block of that payment's NI letter. */
export interface PaymentNic extends NiBands {
  gross: number;
  employee: number;
  employer: number;
}

export interface NextBlocksInput {
  prior?: readonly StoredNiLetterBlock[];
  letter?: string | null;
  period: PaymentNic;
  /** A director's figures for the whole year to date, letter by letter (CA44 §57 to §61). */
  directorByLetter?: readonly LetterNic[] | null;
}

export type NextBlocks =
  | { blocks: NiLetterBlock[]; error?: undefined }
  | { error: "NI_LETTERS_OVER_MAX"; letters: string[] };

function withLetters(
  blocks: readonly NiLetterBlock[],
  letters: readonly string[],
): NiLetterBlock[] {
  const known = new Set(blocks.map((block) => block.niLetter));
  const added = [...new Set(letters)].filter((letter) => !known.has(letter));
  return [...blocks, ...added.map((niLetter) => ({ niLetter, ...NO_FIGURES }))];
}

type YearToDateNic = Pick<
  NiLetterBlock,
  "empeeContribnsYTD" | "totalEmpNICYTD" | "atLELYTD" | "LELtoPTYTD" | "PTtoUELYTD"
>;

function yearOfDirector(figures: LetterNic): YearToDateNic {
  return {
    empeeContribnsYTD: toPenny(figures.employee),
    totalEmpNICYTD: toPenny(figures.employer),
    atLELYTD: wholePounds(figures.atLEL),
    LELtoPTYTD: toPenny(figures.lelToPT),
    PTtoUELYTD: toPenny(figures.ptToUEL),
  };
}

function yearWithPayment(before: NiLetterBlock, period: PaymentNic): YearToDateNic {
  return {
    empeeContribnsYTD: addPounds(before.empeeContribnsYTD, period.employee),
    totalEmpNICYTD: addPounds(before.totalEmpNICYTD, period.employer),
    atLELYTD: before.atLELYTD + wholePounds(period.atLEL),
    LELtoPTYTD: addPounds(before.LELtoPTYTD, period.lelToPT),
    PTtoUELYTD: addPounds(before.PTtoUELYTD, period.ptToUEL),
  };
}

/** A director's earlier letter can have NICs in a period even if nothing was paid under that letter. */
function blockWith(before: NiLetterBlock, year: YearToDateNic, gross: number): NiLetterBlock {
  return {
    ...before,
    ...year,
    grossEarningsForNICsInPd: toPenny(gross),
    grossEarningsForNICsYTD: addPounds(before.grossEarningsForNICsYTD, gross),
    empeeContribnsInPd: subtractPounds(year.empeeContribnsYTD, before.empeeContribnsYTD),
    totalEmpNICInPd: subtractPounds(year.totalEmpNICYTD, before.totalEmpNICYTD),
  };
}

/** The blocks after a payment. For a payment without NICs, use `zeroPeriod` instead. */
export function nextBlocks(input: NextBlocksInput): NextBlocks {
  const { prior = [], period, directorByLetter } = input;
  const letter = niLetterOf(input.letter);
  const ofDirector = new Map(directorByLetter?.map((one) => [niLetterOf(one.letter), one]));
  const blocks = withLetters(zeroPeriod(prior), [letter, ...ofDirector.keys()]);
  if (blocks.length > NI_BLOCK_MAX) {
    return { error: "NI_LETTERS_OVER_MAX", letters: lettersOf(blocks) };
  }
  const after = (before: NiLetterBlock): NiLetterBlock => {
    const isPaid = before.niLetter === letter;
    const gross = isPaid ? period.gross : 0;
    const director = ofDirector.get(before.niLetter);
    if (director) return blockWith(before, yearOfDirector(director), gross);
    const addsNic = isPaid && !directorByLetter;
    return blockWith(before, addsNic ? yearWithPayment(before, period) : before, gross);
  };
  return { blocks: blocks.map(after) };
}
