import { expect, test } from "vitest";
import { resolveTaxBasis, type TaxBasisFacts } from "./taxBasis.ts";

const unknown: TaxBasisFacts = {
  basisNonCumulative: false,
  hasPrior: false,
  starterLetter: "",
  startedThisTaxYear: false,
  continuingFromLastYear: false,
  basisSetBeforeTaxYear: false,
  starterSource: "",
};
const flagged = { basisNonCumulative: true };
const newStarter = { startedThisTaxYear: true };

test.each<[string, Partial<TaxBasisFacts>, boolean]>([
  ["nothing known of the year", {}, true],
  ["an earlier payroll", { hasPrior: true }, false],
  [
    "an earlier payroll, but not from the start",
    { hasPrior: true, historyFromYearStart: false },
    true,
  ],
  ["paid here last year", { continuingFromLastYear: true, historyFromYearStart: false }, false],
  ["the record's flag", { ...flagged, hasPrior: true }, true],
  ["the flag of a checklist starter", { ...flagged, starterSource: "checklist" }, true],
  [
    "last year's flag",
    { ...flagged, continuingFromLastYear: true, basisSetBeforeTaxYear: true },
    false,
  ],
  ["this year's flag", { ...flagged, continuingFromLastYear: true }, true],
  ["an old flag on somebody new here", { ...flagged, basisSetBeforeTaxYear: true }, true],
  ["statement A", { ...newStarter, starterLetter: "A" }, false],
  ["statement A of an earlier year", { starterLetter: "A" }, true],
  ["statement B", { ...newStarter, starterLetter: "B" }, true],
  [
    "statement B at the second payment",
    { ...newStarter, starterLetter: "B", hasPrior: true },
    true,
  ],
  [
    "statement B after a new code",
    { ...newStarter, starterLetter: "B", hasPrior: true, basisSetSinceStart: true },
    false,
  ],
  [
    "statement B on a checklist",
    { ...newStarter, starterLetter: "B", starterSource: "checklist" },
    false,
  ],
  ["brought forward in mid-year", { starterSource: "existing" }, true],
  [
    "brought forward in the first period",
    { starterSource: "existing", firstPeriodOfYear: true },
    false,
  ],
])("%s", (_name, facts, isWeek1Month1) => {
  expect(resolveTaxBasis({ ...unknown, ...facts })).toBe(isWeek1Month1);
});
