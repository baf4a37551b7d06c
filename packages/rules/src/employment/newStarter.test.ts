import type { Employee } from "@quorvex/contracts/employee";
import { describe, expect, test } from "vitest";
import { derivedAtFirstPayroll, previousPayFor, starterFpsValues } from "./newStarter.ts";
import { secondedProblem, secondedValue } from "./seconded.ts";
import { isNoAllowanceCode, type StarterAnswers, starterSetup } from "./starterSetup.ts";

const p45 = { leavingDate: "2026-08-15", taxCode: "1100L", payToDate: 10_000, taxToDate: "1000" };
const lastYears = { leavingDate: "2026-03-20", taxCode: "1257L" };
const september = { startDate: "2026-09-01", refDate: "2026-09-28", payFreq: "M1" };
const onDay = (day: string) => ({ startDate: day, refDate: day });

/** "1257L cumulative A", with "P45" where its figures count; or the reason of a refusal. */
function decision(answers: Partial<StarterAnswers>): string {
  const setup = starterSetup({ source: "p45", ...september, ...answers });
  if (!setup.ok) return setup.reason;
  const { taxCode, basisNonCumulative, startDec, usePreviousPay } = setup;
  const parts = [taxCode, basisNonCumulative ? "W1/M1" : "cumulative", startDec ?? "-"];
  return [...parts, ...(usePreviousPay ? ["P45"] : [])].join(" ");
}

describe("a new starter's first tax code", () => {
  test.each<[Partial<StarterAnswers>, string]>([
    [{ source: "checklist", declaration: "A" }, "1257L cumulative A"],
    [{ source: "checklist", declaration: "b" }, "1257L W1/M1 B"],
    [{ source: "checklist", declaration: "C" }, "BR cumulative C"],
    [{ source: "checklist", declaration: "D" }, "badDeclaration"],
    [{ source: "none" }, "0T W1/M1 C"],
    [{ source: "checklist", declaration: "A", payFreq: "IO" }, "0T W1/M1 -"],
    [{ source: "existing" }, "existing"],
    [{ source: "" }, "badSource"],
    [{ source: "none", startDate: null }, "noStartDate"],
    [{ source: "none", refDate: "soon" }, "noRefDate"],
    [{ source: "none", personalAllowance: 13_000 }, "paConfig"],
    [{ source: "none", personalAllowance: 12_570 }, "0T W1/M1 C"],
    [{ source: "pension", pensionBasis: "none" }, "1257L W1/M1 -"],
    [{ source: "pension", pensionBasis: "employedHere" }, "0T W1/M1 -"],
    [{ source: "pension", pensionBasis: "oneOffLumpSum", payFreq: "IO" }, "BR W1/M1 -"],
    [{ source: "pension", pensionBasis: "p45", p45: { taxCode: "1100L" } }, "1100L W1/M1 -"],
    [{ source: "pension", pensionBasis: "p45" }, "p45BadCode"],
    [{ source: "pension" }, "badPensionBasis"],
    [{ source: "seconded", seconded: { stay: "183plus" } }, "1257L cumulative -"],
    [{ source: "seconded", seconded: { stay: "lt183" } }, "1257L W1/M1 -"],
    [{ source: "seconded", seconded: { stay: ["inout"], eea: "true" } }, "1257L cumulative -"],
    [{ source: "seconded" }, "badSeconded"],
  ])("%j: %s", (answers, outcome) => {
    expect(decision(answers)).toBe(outcome);
  });

  test.each<[object, string]>([
    [{}, "1100L cumulative B P45"],
    [{ taxCode: "S1257L" }, "S1257L cumulative B P45"],
    [{ taxCode: "SD1" }, "SD1 cumulative C P45"],
    [{ taxCode: "SD2" }, "SD2 cumulative B P45"],
    [{ taxCode: "1100L M1", payToDate: "", taxToDate: 0 }, "1100L W1/M1 B"],
    [{ week1Month1: true, payToDate: 5000 }, "p45W1M1Figures"],
    [{ payToDate: 100, taxToDate: 200 }, "p45Figures"],
    [{ payToDate: -1, taxToDate: 0 }, "p45Figures"],
    [{ payToDate: "10,000" }, "p45Figures"],
    [{ taxCode: "XYZ" }, "p45BadCode"],
    [{ leavingDate: "" }, "p45NoDate"],
    [{ leavingDate: "2026-09-01" }, "1100L cumulative B P45"],
    [{ leavingDate: "2026-09-02" }, "p45LeftAfterStart"],
    [{ leavingDate: "2025-04-05" }, "p45TooOld"],
  ])("a P45 with %j: %s", (change, outcome) => {
    expect(decision({ p45: { ...p45, ...change } })).toBe(outcome);
  });

  test.each<[string, object, string]>([
    ["2026-04-10", { taxCode: "1185L" }, "1185L cumulative B"],
    ["2026-05-24", { payToDate: 9000 }, "1257L cumulative B"],
    ["2026-05-25", {}, "1257L W1/M1 B"],
    ["2026-07-01", { taxCode: "0T", week1Month1: true }, "0T cumulative C"],
  ])("a P45 of last year, started %s with %j: %s", (day, change, outcome) => {
    expect(decision({ ...onDay(day), p45: { ...lastYears, ...change } })).toBe(outcome);
  });

  test("the tax year of the first payday counts, not that of the start", () => {
    const started = { startDate: "2026-03-23", p45: { ...p45, leavingDate: "2025-03-01" } };
    expect(decision({ ...started, refDate: "2026-04-24" })).toBe("p45TooOld");
    expect(decision({ ...started, refDate: "2026-03-27" })).toBe("1257L W1/M1 B");
    const june = { ...started, p45: { ...p45, leavingDate: "2025-06-01" } };
    expect(decision({ ...june, refDate: "2026-03-27" })).toBe("1100L cumulative B P45");
  });

  test("a P45 says whether student loan deductions go on", () => {
    const answers = { source: "p45", ...september, p45: { ...p45, studentLoanContinue: true } };
    expect(starterSetup(answers)).toMatchObject({ studentLoan: true, taxYearStart: 2026 });
    expect(["D2", "10T", "1257L", "CBR"].map(isNoAllowanceCode)).toEqual([
      false,
      false,
      false,
      true,
    ]);
  });
});

test.each<[unknown, boolean, string | null]>([
  [undefined, false, "SECONDED_STAY_REQUIRED"],
  [{ eea: true }, false, "SECONDED_STAY_REQUIRED"],
  [{ stay: "long" }, false, "SECONDED_STAY_REQUIRED"],
  [{ stay: ["lt183", "", "inout"] }, false, "SECONDED_STAY_ONE_ONLY"],
  [{ epm6: "true" }, false, "SECONDED_EPM6_UNSUPPORTED"],
  [{ stay: "lt183" }, true, "SECONDED_PENSIONER"],
  [{ stay: "lt183" }, false, null],
])("a secondment answered %j, pension payee %s: %s", (answers, pensionPayee, problem) => {
  expect(secondedProblem(answers, { pensionPayee })).toBe(problem);
});

const stored = { ...p45, taxToDate: 1000 };
const paid: Partial<Employee> = {
  starterType: { source: "p45", letter: "B" },
  previousEmployment: { ...stored, usePreviousPay: true, taxYearStart: 2026 },
  dateStarted: new Date("2026-09-01T00:00:00Z"),
  payrollType: "M1",
};

describe("the pay on a P45", () => {
  test("enters the tax of one tax year, by the decision of the first payroll", () => {
    expect(previousPayFor(paid, "2026-09-28")).toEqual({ pay: 10_000, tax: 1000 });
    const none = { pay: 0, tax: 0 };
    expect(previousPayFor(paid, "2027-04-28")).toEqual(none);
    expect(previousPayFor({ ...paid, starterType: { source: "checklist" } }, "2026-09-28")).toEqual(
      none,
    );
    const undecided = { ...paid, previousEmployment: stored };
    expect(previousPayFor(undecided, "2026-09-28")).toEqual(none);
    expect(previousPayFor(undecided, "2026-09-28", { firstPayroll: true })).toEqual({
      pay: 10_000,
      tax: 1000,
    });
  });

  test("of an existing employee counts from when it was entered, and a P45 of before doesn't", () => {
    const existing = { ...paid, starterType: { source: "existing" } } as const;
    const { leavingDate: _none, ...figures } = paid.previousEmployment ?? {};
    const entered = { ...existing, previousEmployment: figures };
    for (const firstPayroll of [true, false]) {
      const payFor = (employee: Partial<Employee>, day: string) =>
        previousPayFor(employee, day, { firstPayroll }).pay;
      expect([payFor(entered, "2026-09-28"), payFor(entered, "2027-04-28")]).toEqual([10_000, 0]);
      expect(payFor(existing, "2026-09-28")).toBe(0);
    }
  });

  test("is dropped when the first payday falls into the next tax year", () => {
    const saved = {
      ...paid,
      dateStarted: "2027-04-01",
      previousEmployment: { ...paid.previousEmployment, leavingDate: "2027-03-20" },
    };
    expect(derivedAtFirstPayroll(saved, "2027-04-10")).toMatchObject({
      rule: "p45LastYearBefore25May",
      taxYearStart: 2027,
    });
    expect(previousPayFor(saved, "2027-04-10", { firstPayroll: true })).toEqual({ pay: 0, tax: 0 });
  });
});

test("a starter declaration is kept through a period of one-off pay", () => {
  const employee: Partial<Employee> = {
    ...paid,
    starterType: { source: "checklist", declaration: "A", letter: "" },
  };
  const oneOff = derivedAtFirstPayroll({ ...employee, payrollType: "IO" }, "2026-09-28");
  expect(oneOff).toMatchObject({ rule: "oneOff", startDec: null });
  expect(derivedAtFirstPayroll(employee, "2026-09-28")?.startDec).toBe("A");
});

describe("the starter values of the FPS", () => {
  const startDate = "2026-09-01";
  const loans: Partial<Employee> = { studentLoan: "yes", pgLoan: true };
  test.each<[string, Partial<Employee>, object | null]>([
    [
      "an ordinary starter",
      loans,
      { startDate, startDec: "B", studentLoan: "yes", postgradLoan: "yes" },
    ],
    ["no loans", { studentLoan: "no", pgLoan: false }, { startDate, startDec: "B" }],
    ["an off-payroll worker", { ...loans, offPayrollWorker: true }, { startDate, startDec: "B" }],
    ["a one-off payment", { starterType: { source: "checklist", letter: "" } }, null],
    ["an older record", { starterType: { source: "", letter: "B" } }, null],
    ["somebody brought over", { starterType: { source: "existing" } }, null],
    ["no start date", { dateStarted: null }, null],
    [
      "a pensioner",
      { ...loans, starterType: { source: "pension" }, occPension: { amount: 12_000.5 } },
      { startDate, occPension: { amount: 12_000.5 } },
    ],
    ["a pensioner without a pension", { starterType: { source: "pension" } }, null],
    [
      "a seconded worker",
      { studentLoan: "yes", starterType: { source: "seconded", seconded: { stay: "inout" } } },
      { startDate, seconded: { stay: "inout", eea: false }, studentLoan: "yes" },
    ],
  ])("%s", (_name, change, values) => {
    expect(starterFpsValues({ ...paid, ...change })).toEqual(values);
  });

  test("a list with one ticked stay is stored as that stay", () => {
    expect(secondedValue({ stay: ["", "lt183"], eea: "yes" })).toEqual({
      stay: "lt183",
      eea: false,
    });
  });
});
