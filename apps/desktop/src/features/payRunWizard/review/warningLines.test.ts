import { expect, test } from "vitest";
import type { FoundWarning } from "../warnings/warnings.ts";
import type { ReviewedRow } from "./reviewRun.ts";
import { warningLines } from "./warningLines.ts";

const rise = (pounds: number): FoundWarning => ({
  name: "newPay",
  text: `Usual pay: £${pounds}.`,
  parts: { detail: `£${pounds}`, advice: "The usual pay has changed.", isBrief: true },
});
const left: FoundWarning = { name: "leaver", text: "Last day 30/11." };

const run = (...warnings: FoundWarning[][]): ReviewedRow[] =>
  warnings.map((some, index) => {
    const name = `P${index}`;
    return { id: name, name, summary: null, payFreq: "M1", warnings: some };
  });

const ofSome = { isEverybody: false, isAboutStarter: false, advised: [] };

test("a warning of one person is whole, and one of several has a line for each unless most people have it", () => {
  expect(warningLines(run([rise(1)], [], []))).toEqual([
    { ...ofSome, text: "Usual pay: £1.", names: ["P0"], firstId: "P0", details: [] },
  ]);
  expect(warningLines(run([rise(1)], [rise(2)], [left], [left]))).toEqual([
    { ...ofSome, text: "Last day 30/11.", names: ["P2", "P3"], firstId: "P2", details: [] },
    {
      ...ofSome,
      text: "The usual pay has changed.",
      names: ["P0", "P1"],
      firstId: "P0",
      details: [
        { id: "P0", name: "P0", detail: "£1" },
        { id: "P1", name: "P1", detail: "£2" },
      ],
    },
  ]);
  expect(warningLines(run([rise(1)], [rise(2)], [left]))).toEqual([
    { ...ofSome, text: "Last day 30/11.", names: ["P2"], firstId: "P2", details: [] },
    {
      ...ofSome,
      text: "The usual pay has changed.",
      names: ["P0", "P1"],
      firstId: "P0",
      details: [],
    },
  ]);
});

test("what the whole run has is said of everybody", () => {
  const isOfEverybody = (...warnings: FoundWarning[][]) =>
    warningLines(run(...warnings)).map(({ isEverybody }) => isEverybody);
  expect(isOfEverybody([left], [left, rise(1)])).toEqual([true, false]);
  expect(isOfEverybody([left])).toEqual([false]);
});
