/*
 * Checks how NI figures per letter pass from one payment to the next. Most cases build their prior
 * blocks by running `nextBlocks` repeatedly through `paidOn`, so each result is the input of the
 * following payment. Expected amounts are therefore multiples of the one sample month, except
 * where a director's figures replace them. The last group feeds stored payroll records to
 * `blocksOf` instead.
 */
import type { NiLetterBlock } from "@quorvex/contracts/niFigures";
import { describe, expect, test } from "vitest";
import {
  blocksOf,
  lettersOf,
  nextBlocks,
  type NextBlocksInput,
  sumBlocks,
  zeroPeriod,
} from "./letterBlocks.ts";

/**
 * The three bands add up to the gross: 559 + 489 + 1452 = 2500.
 */
const monthOf2500 = {
  gross: 2500,
  employee: 120.8,
  employer: 0,
  atLEL: 559,
  lelToPT: 489,
  ptToUEL: 1452,
};

function blocksAfter(input: NextBlocksInput): NiLetterBlock[] {
  const next = nextBlocks(input);
  // Throwing here fails the test on an unexpected refusal and narrows the union, so that `blocks`
  // can be read below.
  if (next.error) throw new Error(next.error);
  return next.blocks;
}

/** The blocks after a payment of 2,500 on each of the letters. */
function paidOn(...letters: string[]): NiLetterBlock[] {
  return letters.reduce<NiLetterBlock[]>(
    (prior, letter) => blocksAfter({ prior, letter, period: monthOf2500 }),
    [],
  );
}

test("after the first payment, year-to-date and period figures are equal", () => {
  expect(paidOn("m")).toEqual([
    {
      niLetter: "M",
      grossEarningsForNICsInPd: 2500,
      grossEarningsForNICsYTD: 2500,
      atLELYTD: 559,
      LELtoPTYTD: 489,
      PTtoUELYTD: 1452,
      totalEmpNICInPd: 0,
      totalEmpNICYTD: 0,
      empeeContribnsInPd: 120.8,
      empeeContribnsYTD: 120.8,
    },
  ]);
});

test("an earlier letter keeps its year to date and has zero period figures", () => {
  // Four payments on M give 4 × 559 = 2236 and 4 × 120.8 = 483.2. The later payments on A reset
  // M's period figures.
  const blocks = paidOn("M", "M", "M", "M", "A", "A");
  expect(blocks).toMatchObject([
    {
      niLetter: "M",
      grossEarningsForNICsYTD: 10_000,
      atLELYTD: 2236,
      empeeContribnsYTD: 483.2,
      grossEarningsForNICsInPd: 0,
      empeeContribnsInPd: 0,
    },
    { niLetter: "A", grossEarningsForNICsYTD: 5000, empeeContribnsInPd: 120.8 },
  ]);
  // Year to date adds both letters, 2236 + 1118 = 3354, while the period gross comes from the last
  // payment alone.
  expect(sumBlocks(blocks)).toMatchObject({
    grossEarningsForNICsYTD: 15_000,
    grossEarningsForNICsInPd: 2500,
    atLELYTD: 3354,
    empeeContribnsYTD: 724.8,
  });
  expect(zeroPeriod(blocks)[1]).toMatchObject({
    grossEarningsForNICsYTD: 5000,
    empeeContribnsYTD: 241.6,
    grossEarningsForNICsInPd: 0,
    empeeContribnsInPd: 0,
    totalEmpNICInPd: 0,
  });
});

test("a fifth letter is refused, but a letter already used is accepted", () => {
  const prior = paidOn("M", "A", "J", "H");
  // The limit is checked after the new letter is added, so the refusal lists five letters, the
  // refused one last.
  expect(nextBlocks({ prior, letter: "C", period: monthOf2500 })).toEqual({
    error: "NI_LETTERS_OVER_MAX",
    letters: ["M", "A", "J", "H", "C"],
  });
  expect(lettersOf(blocksAfter({ prior, letter: "A", period: monthOf2500 }))).toEqual([
    "M",
    "A",
    "J",
    "H",
  ]);
});

test("a director's figures replace the year to date, also of letters that had no block", () => {
  const year = { letter: "M", employee: 20, employer: 30, atLEL: 6708, lelToPT: 10, ptToUEL: 0 };
  const directorByLetter = [year, { ...year, letter: "A", employee: 100, atLEL: 0 }];
  const blocks = blocksAfter({
    prior: paidOn("A"),
    letter: "A",
    period: monthOf2500,
    directorByLetter,
  });
  // The payment's own 120.8 isn't added when director figures are given. A's period figure is the
  // difference 100 - 120.8 = -20.8, a negative amount that must survive. M starts from a zero
  // block, so its whole 20 and 30 fall in this period, with no gross.
  expect(blocks).toMatchObject([
    {
      niLetter: "A",
      grossEarningsForNICsYTD: 5000,
      empeeContribnsYTD: 100,
      empeeContribnsInPd: -20.8,
      atLELYTD: 0,
    },
    { niLetter: "M", grossEarningsForNICsYTD: 0, empeeContribnsInPd: 20, totalEmpNICInPd: 30 },
  ]);
});

describe("the blocks that a prior payroll ended with", () => {
  const NIlettersAndValues = {
    niLetter: "m",
    grossEarningsForNICsYTD: 5000,
    grossEarningsForNICsInPd: 2500,
    atLELYTD: 1118.4,
    empeeContribnsYTD: 241.6,
  };

  test("older payrolls kept one record, which is the only block", () => {
    const [block, ...others] = blocksOf({ NIlettersAndValues });
    expect(others).toEqual([]);
    expect(block).toMatchObject({
      niLetter: "M",
      grossEarningsForNICsYTD: 5000,
      grossEarningsForNICsInPd: 0,
      atLELYTD: 1118,
      empeeContribnsYTD: 241.6,
      totalEmpNICYTD: 0,
    });
  });

  // `niLiable: false` discards the single record, but a non-empty `niLetterBlocks` is read first
  // and is kept whatever that flag says.
  test.each([
    ["nothing", null, []],
    ["no letter", { NIlettersAndValues: {} }, []],
    ["a payment without NICs", { NIlettersAndValues, payment: { niLiable: false } }, []],
    [
      "a payment without NICs after others",
      { NIlettersAndValues, niLetterBlocks: paidOn("M", "A"), payment: { niLiable: false } },
      ["M", "A"],
    ],
  ])("%s", (_, prior, letters) => {
    expect(lettersOf(blocksOf(prior))).toEqual(letters);
  });
});
