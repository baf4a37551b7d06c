/*
 * Checks how a payment's tax basis is chosen and when a Month 1 mark on an employee's record stops
 * counting. Each row of the first table changes a few facts of a blank starting record and gives
 * the result, true for Week1/Month1. The second table asks whether a mark is over on 29 May 2026,
 * then checks that the tax code text agrees with that answer.
 */
import { expect, test } from "vitest";
import { isMarkOver, taxCodeText } from "./basisMark.ts";
import { resolveTaxBasis, type TaxBasisFacts } from "./taxBasis.ts";

/**
 * No branch of `resolveTaxBasis` decides on these values, so the last line gives true. The
 * optional facts are left out and take their defaults: history counts as complete unless a row
 * says otherwise.
 */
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

// Order matters in these rows: statement B at the second payment stays true because it is tested
// before `hasPrior`, and a checklist starter returns false before the statement is read.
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

/**
 * Without `basisNonCumulativeSetAt` the other two dates decide; where it is given, it wins over
 * `createdAt`.
 */
const hired = { basisNonCumulative: true, dateStarted: "2025-12-01", createdAt: "2025-12-01" };
test.each<[string, Parameters<typeof isMarkOver>[0], boolean]>([
  ["of an earlier tax year is over", hired, true],
  [
    "is over if it was set on 5 April",
    { ...hired, createdAt: "2026-04-06", basisNonCumulativeSetAt: "2026-04-05" },
    true,
  ],
  ["counts if it was set on 6 April", { ...hired, basisNonCumulativeSetAt: "2026-04-06" }, false],
  [
    "counts if it was set before a job that begins on 6 April",
    { ...hired, dateStarted: "2026-04-06" },
    false,
  ],
  ["that was taken away isn't over", { ...hired, basisNonCumulative: false }, false],
])("a Month 1 mark %s", (_name, employee, isOver) => {
  expect(isMarkOver(employee, "2026-05-29")).toBe(isOver);
  // A mark that was taken away isn't over either, so the flag is needed too.
  const isShown = employee.basisNonCumulative && !isOver;
  const shown = taxCodeText({ ...employee, taxCode: "1257L" }, "2026-05-29");
  expect(shown).toBe(isShown ? "1257L W1/M1" : "1257L");
});
