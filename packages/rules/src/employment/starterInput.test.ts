import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { applyStarterInput, type StarterSaveFacts } from "./starterInput.ts";

const today = "2026-10-28";
const creating: StarterSaveFacts = { stored: null, today, paidTaxYears: [] };
const address = { fullAddress: "Flat 2\n9 Mill Lane", city: "Leeds", postcode: "LS1 1AA" };
const newcomer = { dateStarted: "2026-10-01", payrollType: "M1", nicCategory: "A", ...address };
const p45 = {
  leavingDate: "2026-08-15",
  taxCode: "1100L",
  payToDate: "10000",
  taxToDate: "1000",
  studentLoanContinue: true,
};
const opening = {
  lastPayDate: "2026-09-28",
  taxablePay: "18000",
  tax: "2342",
  nic: { grossEarnings: "18000", atLEL: "3354" },
};

const editing = (stored: Partial<Employee>, paidTaxYears: number[] = []): StarterSaveFacts => ({
  stored: { ...(newcomer as Partial<Employee>), ...stored },
  today,
  paidTaxYears,
});

/** The changes of a save, or "CODE status field-or-detail". */
function save(body: Record<string, unknown>, facts = creating): unknown {
  const result = applyStarterInput(body, facts);
  if (result.ok) return result.changes;
  const { code, status, field, detail } = result.refusal;
  return [code, status, field ?? detail].join(" ");
}

describe("starter answers", () => {
  test("derived values are calculated, and the record's tax code is left unchanged", () => {
    const starter = { source: "p45", p45, letter: "C" };
    const body = { ...newcomer, starter, taxCode: "1000L" };
    expect(save(body)).toEqual({
      starterType: { source: "p45", declaration: "", letter: "B" },
      previousEmployment: {
        ...p45,
        payToDate: 10_000,
        taxToDate: 1000,
        week1Month1: false,
        usePreviousPay: true,
        taxYearStart: 2026,
      },
      studentLoan: "yes",
    });
    expect(save({ ...body, studentLoan: "no" })).not.toHaveProperty("studentLoan");
  });

  test("a new pensioner begins on the code of the basis, whatever the form says", () => {
    const starter = { source: "pension", pensionBasis: "employedHere" };
    const body = { ...newcomer, starter, taxCode: "1000L", basisNonCumulative: false };
    expect(save(body)).toMatchObject({ taxCode: "0T", basisNonCumulative: true });
    expect(save({ starter }, editing({}))).not.toHaveProperty("taxCode");
  });

  test.each<[Record<string, unknown>, string]>([
    [{ starter: { source: "friend" } }, "STARTER_SOURCE 400 starter.source"],
    [{ starter: "A" }, "STARTER_SOURCE 400 starter.source"],
    [{ starter: { source: "none" }, dateStarted: "" }, "STARTER_START_DATE 400 dateStarted"],
    [{ starter: { source: "seconded" } }, "SECONDED_STAY_REQUIRED 400 starter.seconded.stay"],
    [
      { starter: { source: "seconded", seconded: { stay: "lt183" } }, pensionPayee: "true" },
      "SECONDED_PENSIONER 400 pensionPayee",
    ],
    [
      { starter: { source: "p45", p45: { ...p45, leavingDate: "15/08/2026" } } },
      "STARTER_P45_LEAVING_DATE 400 starter.p45.leavingDate",
    ],
    [
      { starter: { source: "none" }, fullAddress: "9 Mill Lane", city: "" },
      "STARTER_ADDRESS 400 fullAddress",
    ],
    [{ starterType: "X" }, "STARTER_DECLARATION 400 starter.declaration"],
  ])("%j is refused: %s", (body, refusal) => {
    expect(save({ ...newcomer, ...body })).toBe(refusal);
  });

  test("the same answers again change nothing, however old the P45 is by now", () => {
    const stored: Partial<Employee> = {
      starterType: { source: "p45", letter: "B", isSended: true },
      previousEmployment: {
        ...p45,
        leavingDate: new Date("2024-08-15T00:00:00Z"),
        payToDate: 10_000,
        taxToDate: 1000,
        usePreviousPay: true,
        taxYearStart: 2024,
      },
      dateStarted: new Date("2024-09-01T00:00:00Z"),
    };
    const starter = { source: "p45", p45: { ...p45, leavingDate: "2024-08-15" } };
    expect(save({ starter, dateStarted: "2024-09-01" }, editing(stored))).toEqual({});
    const corrected = { starter: { ...starter, p45: { ...starter.p45, taxToDate: "1100" } } };
    expect(save(corrected, editing(stored))).toMatch(/^STARTER_P45_TOO_OLD/);
    // That year's payrolls were calculated with the stored starter decision.
    expect(save(corrected, editing(stored, [2024]))).toMatchObject({
      previousEmployment: { taxToDate: 1100, usePreviousPay: true, taxYearStart: 2024 },
    });
  });

  test("a letter alone, as older clients send it, neither sets nor overrides a source", () => {
    expect(save({ starterType: "B" })).toEqual({ starterType: { letter: "B" } });
    expect(save({ starterType: "" }, editing({}))).toEqual({ starterType: { letter: "" } });
    const known = editing({ starterType: { source: "none", letter: "C" } });
    expect(save({ starterType: "A" }, known)).toEqual({});
  });
});

describe("figures brought forward", () => {
  const existing = { ...newcomer, dateStarted: "2019-05-01" };
  const starter = { source: "existing", opening };

  test("are stored as checked", () => {
    expect(save({ ...existing, starter })).toMatchObject({
      starterType: { source: "existing", letter: "" },
      openingYtd: { taxYearStart: 2026, taxablePay: 18_000, nic: { letter: "A", atLEL: 3354 } },
    });
    const bad = { ...starter, opening: { ...opening, tax: "1.005" } };
    const check = applyStarterInput({ ...existing, starter: bad }, creating);
    expect(check).toMatchObject({
      refusal: {
        code: "OPENING_YTD_INVALID",
        field: "starter.opening.tax",
        detail: "money",
        en: "Tax to date: Enter an amount with at most two decimals.",
      },
    });
  });

  test("the answer that nothing was paid stays if a request leaves it out, and may follow a payroll", () => {
    const answered = (noEarlierPayIn: unknown) =>
      save({ starter: { source: "existing", opening: null, noEarlierPayIn } }, editing({}, [2026]));
    expect(answered(2026)).toMatchObject({ starterType: { noEarlierPayIn: 2026 } });
    expect(answered(null)).toHaveProperty("starterType.noEarlierPayIn", undefined);
    expect(save({ starter: { source: "existing" } }, editing({}))).not.toHaveProperty(
      "starterType.noEarlierPayIn",
    );
  });

  test("an earlier job's pay and tax may follow a payroll, and stay with their tax year", () => {
    const kept = { payToDate: 9_000, taxToDate: 969, usePreviousPay: true, taxYearStart: 2025 };
    const stored = editing(
      { starterType: { source: "existing" }, previousEmployment: kept },
      [2026],
    );
    const savedAs = (earlierJob: object, facts = stored) => {
      const saved = save({ starter: { source: "existing", ...earlierJob } }, facts);
      return typeof saved === "string" ? saved : (saved as Partial<Employee>).previousEmployment;
    };
    const sent = { payToDate: "9000", taxToDate: "969" };
    expect(savedAs({ p45: sent }, editing({}, [2026]))).toEqual({ ...kept, taxYearStart: 2026 });
    expect([savedAs({ p45: sent }), savedAs({})]).toEqual([kept, kept]);
    expect(savedAs({ p45: { ...sent, taxToDate: "970" } })).toHaveProperty("taxYearStart", 2026);
    expect(savedAs({ p45: { payToDate: "", taxToDate: "" } })).toBeNull();
    // Paid last year, and in April not yet: the notice has last year's pay.
    const yearOn = (day: Day, paidTaxYears: number[]) => {
      const saved = savedAs({ p45: sent }, { ...editing({}, paidTaxYears), today: day });
      return typeof saved === "string" ? saved : saved?.taxYearStart;
    };
    expect([yearOn("2027-04-08", [2026]), yearOn("2027-04-08", [2026, 2027])]).toEqual([
      2026, 2027,
    ]);
    expect([yearOn("2027-04-08", []), yearOn("2027-05-10", [2026])]).toEqual([2027, 2027]);
    for (const figures of [{ ...sent, taxToDate: "9001" }, { payToDate: "9,000" }])
      expect(savedAs({ p45: figures })).toMatch(/^STARTER_P45_FIGURES/);
    // The P45 of somebody who was taken for a new starter.
    const newHere = editing({
      starterType: { source: "p45" },
      previousEmployment: { ...p45, ...kept },
    });
    expect([savedAs({ p45 }), savedAs({ p45 }, newHere), savedAs({}, newHere)]).toEqual([
      null,
      null,
      null,
    ]);
  });

  test("stay as they are once the year has a payroll here", () => {
    const { changes } = applyStarterInput({ ...existing, starter }, creating) as {
      changes: Partial<Employee>;
    };
    const stored = { dateStarted: "2019-05-01", openingYtd: changes.openingYtd };
    const paid = editing(stored, [2026]);
    expect(save({ starter }, paid)).not.toHaveProperty("openingYtd");
    const edited = { source: "existing", opening: { ...opening, tax: "2342.01" } };
    expect(save({ starter: edited }, paid)).toMatch(/^OPENING_YTD_LOCKED/);
    expect(save({ starter: { source: "existing", opening: null } }, paid)).toMatch(/_LOCKED/);
    expect(save({ starter: { source: "existing" } }, paid)).not.toHaveProperty("openingYtd");
    expect(save({ starter: edited }, editing(stored, [2025]))).toMatchObject({
      openingYtd: { tax: 2342.01 },
    });
    // Figures don't count for a new starter, so that change would take them away too.
    const newStarter = { source: "checklist", declaration: "A" };
    expect(save({ starter: newStarter }, paid)).toMatch(/_LOCKED/);
    expect(save({ starter: newStarter }, editing(stored))).toHaveProperty("starterType");
  });
});

describe("the off-payroll flag", () => {
  const without = {
    studentLoan: "no",
    studentLoanPlan: "",
    pgLoan: false,
    workplacePension: "opt-out",
  };
  const open: Partial<Employee> = {
    statutoryPaternityPay: { status: true },
    statutorySickPay: { status: true },
    statutoryMaternityPay: { status: false },
  };

  test("turns off loans and pension", () => {
    const body = { offPayrollWorker: "true", studentLoan: "yes", workplacePension: "opt-in" };
    expect(save(body)).toEqual({ offPayrollWorker: true, ...without });
    expect(save({ starterType: "OFFPAYROLL" })).toEqual({ offPayrollWorker: true, ...without });
    expect(save({ studentLoan: "yes" }, editing({ offPayrollWorker: true }))).toEqual(without);
    expect(save({ offPayrollWorker: false }, editing({ offPayrollWorker: true }))).toEqual({
      offPayrollWorker: false,
    });
    expect(save({})).toEqual({});
  });

  test.each(["yes", 1, 0, "", null, "TRUE"])("%j is not a valid value", (offPayrollWorker) => {
    expect(save({ offPayrollWorker })).toBe("OFF_PAYROLL_INVALID 400 offPayrollWorker");
  });

  test("is refused until statutory pay has ended", () => {
    expect(save({ offPayrollWorker: true }, editing(open))).toBe(
      "OFF_PAYROLL_STATUTORY_OPEN 409 statutorySickPay, statutoryPaternityPay",
    );
    const already = editing({ ...open, offPayrollWorker: true });
    expect(save({ offPayrollWorker: true }, already)).toMatchObject({ offPayrollWorker: true });
  });
});
