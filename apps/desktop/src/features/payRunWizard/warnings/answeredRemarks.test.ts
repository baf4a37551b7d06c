/*
 * Checks which remarks about columns that were not imported stay open once amounts or holidays are
 * typed into a pay row. A table of cells is turned into issues, the typed fields are laid over one
 * base row, and openRemarks returns what is still unanswered. The cases pin down that a sum has to
 * match exactly and in the right kind of box, and that sums may be entered together or apart.
 */
import { payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent } from "../../../../test/wizardPayments.ts";
import { newRow, type RunRow } from "../payment/runRow.ts";
import { openRemarks } from "./answeredRemarks.ts";

const ROW = newRow(asSent(payFacts({ fixedSalary: 30_000 })), "2026-10-30");
/**
 * Each call starts from empty lists, so a case holds only the adjustment it names.
 */
const adjusted = (change: Partial<NonNullable<RunRow["adjustments"]>>): Partial<RunRow> => ({
  adjustments: { nonTaxOrNIC: [], fromNetPay: [], payrollGiving: null, ...change },
});
const line = (amount: number) => [{ key: 1, label: "x", amount }];
const holiday = (days: number | null, more: object = {}): Partial<RunRow> => ({
  holiday: {
    days,
    mode: "days",
    method: "salaryContinues",
    leaveYearStart: null,
    ...more,
  } as never,
});

/**
 * The amounts differ from each other, so a typed sum points to one cell or to one combination. The
 * note mentions £120 only as text and stays open even when 120 is entered for the call outs.
 */
const CELLS = {
  expenses: { header: "Expenses", areExpenses: true, number: 36.9 },
  sub: { header: "Sub", number: 50 },
  cycle: { header: "Cycle to Work", number: -62.5 },
  callOuts: { header: "Call Out Fees", number: 120 },
  bonus: { header: "bonus", kind: "bonus", amount: 100 },
  note: { header: "Notes", text: "£120 owed" },
  days: { header: "Wed, Fri", text: "Hol" },
  overtime: { header: "overtime", kind: "overtime", hours: 4 },
};

/** What is still open after something was typed. */
function openAfter(typed: Partial<RunRow>, cells: Record<string, object> = CELLS): string[] {
  const issues = Object.entries(cells).map(([name, params]) => {
    return { name, code: "COLUMN_NOT_IMPORTED", params: { ...params } };
  });
  return openRemarks(issues, { ...ROW, ...typed }).map(({ name }) => name);
}

// The last column names the remarks that should go. 220 in one box answers 120 and 100 together,
// while 36 does not answer 36.9. Overtime has hours but no sum, so its case enters an amount of
// pay with nothing to compare it with. In the last case the holiday on 26 and 27 October lies
// outside the hours period of 12 to 18 October, so two days are not enough.
test.each<[string, Partial<RunRow>, string[]]>([
  ["repaid expenses", adjusted({ nonTaxOrNIC: line(36.9) }), ["expenses"]],
  ["expenses as a bonus, which would be taxed", { bonus: 36.9 }, []],
  ["another sum", adjusted({ nonTaxOrNIC: line(36) }), []],
  ["a deduction", adjusted({ fromNetPay: line(50) }), ["sub"]],
  ["a bonus as high as a deduction", { bonus: 50 }, []],
  ["a deduction as high as a bonus", adjusted({ fromNetPay: line(100) }), []],
  ["a deduction as high as extra pay", adjusted({ fromNetPay: line(120) }), []],
  ["a deduction that the file has below zero", adjusted({ fromNetPay: line(62.5) }), ["cycle"]],
  ["one of two sums", { bonus: 120 }, ["callOuts"]],
  ["two sums in one box", { bonus: 220 }, ["callOuts", "bonus"]],
  ["two sums in two boxes", { bonus: 120, commission: 100 }, ["callOuts", "bonus"]],
  ["overtime pay", { overtimePay: 61.5 }, ["overtime"]],
  ["two days of holiday", holiday(2), ["days"]],
  ["holiday in hours", holiday(null), ["days"]],
  ["one day of two", holiday(1), []],
  [
    "holiday pay that comes with all hours",
    { hourLines: [{ kind: "rolledUpHoliday", amount: 60 }], holidayPay: 60 },
    ["days"],
  ],
  [
    "a holiday after the days of the file",
    {
      ...holiday(2, { from: "2026-10-26", to: "2026-10-27" }),
      hoursPeriod: { start: "2026-10-12", end: "2026-10-18" },
    },
    [],
  ],
])("a remark goes once its sum, or its holiday, is entered: %s", (_case, typed, answered) => {
  const all = Object.keys(CELLS);
  // Filtering the keys keeps their order, so openRemarks must also return the remarks in the order
  // it was given them.
  expect(openAfter(typed)).toEqual(all.filter((name) => !answered.includes(name)));
});

test("of two remarks with the same sum, neither goes until both are entered", () => {
  const cells = {
    travel: { header: "Travel", number: 50 },
    meals: { header: "Meals", number: 50 },
  };
  // A single 50 could belong to either cell, so closing one would be a guess. 100 covers both, as
  // do two lines of 50.
  expect(openAfter({ bonus: 50 }, cells)).toEqual(["travel", "meals"]);
  expect(openAfter({ bonus: 100 }, cells)).toEqual([]);
  const both = adjusted({ nonTaxOrNIC: [...line(50), ...line(50)] });
  expect(openAfter(both, cells)).toEqual([]);
});
