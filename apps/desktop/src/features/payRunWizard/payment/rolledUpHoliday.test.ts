import type { HourLine } from "@quorvex/contracts/hourLine";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, workedPayment } from "../../../../test/wizardPayments.ts";
import { texts } from "../texts.ts";
import { rowMarks } from "../details/rowMarks.ts";
import { withRolledUpLine } from "./rolledUpHoliday.ts";
import {
  addField,
  changedRow,
  newRow,
  removeField,
  removeHoliday,
  type RunRow,
  withLines,
} from "./runRow.ts";

const PAYDAY = "2026-10-30";
const HOURLY = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 86 } as const;
const HOLIDAY = {
  mode: "days",
  days: 2,
  hours: 15,
  calculated: 0,
  method: "rolledUp",
  leaveYearStart: null,
} as const;

const IMPORTED = [
  { kind: "normal", hours: 126.1, rate: 18.4, amount: 2320.24 },
  { kind: "rolledUpHoliday", amount: 280.05 },
] as const satisfies HourLine[];

type Edit = (row: RunRow) => Partial<RunRow>;

test.each<[string, Partial<PayrollCreateRow>, Edit[], number]>([
  ["the usual hours", {}, [], 1349.32],
  ["typed hours", {}, [() => ({ workingHours: 100 })], 1568.98],
  [
    "overtime, commission and a bonus",
    {},
    [() => ({ overtimePay: 100, commission: 50, bonus: 500 })],
    2017.43,
  ],
  ["another amount", {}, [() => ({ holidayPay: 200 }), () => ({ workingHours: 100 })], 1600],
  ["0", {}, [() => ({ holidayPay: 0 }), () => ({ workingHours: 100 })], 1400],
  ["a removed item", {}, [(row) => removeField(row, "holidayPay")], 1204],
  [
    "an item that was removed and added again",
    {},
    [(row) => removeField(row, "holidayPay"), (row) => addField(row, "holidayPay")],
    1349.32,
  ],
  [
    "days that were taken, and removed again",
    {},
    [() => ({ holiday: HOLIDAY }), removeHoliday],
    1349.32,
  ],
  [
    "imported lines",
    {},
    [(row) => withLines(row, [{ kind: "normal", hours: 10, rate: 14, amount: 140 }])],
    140,
  ],
  [
    "a commission typed beside imported lines",
    {},
    [(row) => withLines(row, [...IMPORTED]), () => ({ commission: 30.12 })],
    2634.05,
  ],
  ["a salary", {}, [() => ({ salaryType: "fixed", salary: 1000 })], 1000],
  ["a pension", { pensionPayee: true }, [], 1204],
  ["holidays that are paid when they are taken", { holidayBasis: "standard" }, [], 1204],
])("rolled-up holiday pay with %s", (_case, record, edits, gross) => {
  const facts = asSent(payFacts({ ...HOURLY, holidayBasis: "rolledUp", ...record }));
  const row = edits.reduce((last, edit) => changedRow(last, edit(last)), newRow(facts, PAYDAY));
  const payment = workedPayment(facts, PAYDAY, row);
  expect(payment.refusal).toBeNull();
  expect(payment.summary?.grossSalaryForTax).toBe(gross);
});

test("rolled-up holiday pay of imported hours follows them when they are edited", () => {
  const worked = { kind: "normal", hours: 20, rate: 14, amount: 280 } as const;
  const bonus = { kind: "bonus", amount: 50 } as const;
  const lines = withRolledUpLine([worked, bonus, { kind: "rolledUpHoliday", amount: 16.9 }]);
  expect(lines).toEqual([worked, bonus, { kind: "rolledUpHoliday", amount: 33.8 }]);
});

test("a closed payment names the rolled-up holiday pay", () => {
  const payment = workedPayment(payFacts({ ...HOURLY, holidayBasis: "rolledUp" }), PAYDAY);
  expect(rowMarks(payment, PAYDAY, texts.en)).toEqual([
    { text: "Holiday pay £145.32", needsLook: false },
  ]);
});
