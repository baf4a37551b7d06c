import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";
import type { RunRow } from "../payment/runRow.ts";
import { texts } from "../texts.ts";
import { overtimeNoteOf } from "./hourlyPay.ts";

const HOURLY = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 } as const;
const PAID_AT_1_5 = { ...HOURLY, paidOvertime: true, overtimeRate: "1.5x" } as const;
const APPRENTICE = { ...HOURLY, hourlyPrice: 9, apprenticeStart: "2026-08-03" };

const paymentOf = (change: Partial<PayrollCreateRow>, row: Partial<RunRow>) =>
  workedPayment(paidBefore(payFacts(change), ["2026-09-30", 1000]), "2026-10-30", row);

const LOW_RATE = "£1.40 an hour is below the minimum wage of £12.71";

const IMPORTED: Partial<RunRow> = {
  timesheetImportId: "i",
  workingHours: 90,
  hourlyPrice: 1.4,
  hourLines: [{ kind: "normal", hours: 90, rate: 1.4, amount: 126 }],
};

test.each<[string, Partial<PayrollCreateRow>, Partial<RunRow>, string | null]>([
  ["a slip", HOURLY, { hourlyPrice: 1.4 }, LOW_RATE],
  [
    "a slip beside a salary",
    {},
    { salaryType: "hourly", workingHours: 9, hourlyPrice: 1.4 },
    LOW_RATE,
  ],
  ["another fair rate", HOURLY, { hourlyPrice: 12.71 }, null],
  ["no hours", HOURLY, { hourlyPrice: 1.4, workingHours: 0 }, null],
  ["an apprentice", APPRENTICE, { hourlyPrice: 8.5 }, null],
  [
    "a slip for an apprentice",
    APPRENTICE,
    { hourlyPrice: 0.9 },
    "£0.90 an hour is below the minimum wage of £8.00",
  ],
  ["no date of birth", { ...HOURLY, dateOfBirth: null }, { hourlyPrice: 1.4 }, null],
  ["the data check names the record's rate", { ...HOURLY, hourlyPrice: 12.5 }, {}, null],
  ["a rise that is too small", { ...HOURLY, hourlyPrice: 12.5 }, { hourlyPrice: 12.6 }, null],
  ["a slip below a low rate", { ...HOURLY, hourlyPrice: 12.5 }, { hourlyPrice: 1.4 }, LOW_RATE],
  ["a file's rate, named in its preview", HOURLY, IMPORTED, null],
  ["a rate typed in a file's line", HOURLY, { ...IMPORTED, linesEdited: true }, LOW_RATE],
  // Back pay after a rise.
  ["the difference of two rates", HOURLY, { hourlyPrice: 0.5, supplementary: true }, null],
])("a typed hourly rate below the minimum wage is named: %s", (_case, change, row, text) => {
  const said = warningTexts(paymentOf(change, row)).find((one) => one.includes("minimum wage"));
  expect(said?.split(",")[0] ?? null).toBe(text);
});

const APRIL = { ...HOURLY, hourlyPrice: 12.71 };

test.each<[string, Partial<PayrollCreateRow>, string, number, string | null]>([
  ["a week in hand", { ...APRIL, payrollType: "W1", hoursTotal: 40 }, "2026-04-10", 12.21, null],
  ["the month before", APRIL, "2026-04-30", 12.21, null],
  ["a slip in April", APRIL, "2026-04-30", 1.27, "£12.71"],
  ["hours since then", APRIL, "2026-05-29", 12.21, "£12.71"],
])("hours from before a new minimum wage can have the old rate: %s", (...row) => {
  const [_case, change, payday, hourlyPrice, minimum] = row;
  const said = warningTexts(workedPayment(payFacts(change), payday, { hourlyPrice }));
  const [, named = null] = /minimum wage of ([^,]+)/u.exec(said.join("\n")) ?? [];
  expect(named).toBe(minimum);
});

const SUM = "4 hours of overtime at £14.00 × 1.5 come to £84.00, not £4.00.";
const PLAIN_SUM = SUM.replace("£4.00.", "£56.00.");
const IN_POUNDS = "Overtime is entered in pounds, not in hours: £4.00 wouldn't pay for one hour.";
const PER_HOUR = "One hour of overtime (£14.00 × 1.5) is £21.00.";

test.each<[string, Partial<PayrollCreateRow>, Partial<RunRow>, string | null, string | null]>([
  ["hours in place of pounds", PAID_AT_1_5, { overtimePay: 4 }, PER_HOUR, IN_POUNDS],
  ["with the hours beside", PAID_AT_1_5, { overtimePay: 4, overtimeHours: 4 }, SUM, SUM],
  ["the right sum", PAID_AT_1_5, { overtimePay: 84, overtimeHours: 4 }, null, null],
  ["a sum without hours", PAID_AT_1_5, { overtimePay: 84 }, PER_HOUR, null],
  ["double pay on a Sunday", PAID_AT_1_5, { overtimePay: 112, overtimeHours: 4 }, null, null],
  ["6 hours 40 minutes", PAID_AT_1_5, { overtimePay: 140, overtimeHours: 6.67 }, null, null],
  [
    "the hourly rate alone",
    PAID_AT_1_5,
    { overtimePay: 56, overtimeHours: 4 },
    PLAIN_SUM,
    PLAIN_SUM,
  ],
  [
    "a rate that the record doesn't have",
    HOURLY,
    { overtimePay: 56, overtimeHours: 4 },
    null,
    null,
  ],
  ["a salary", {}, { overtimePay: 90, overtimeHours: 4 }, null, null],
  ["hours beside a salary", {}, { overtimePay: 4 }, null, IN_POUNDS],
  [
    "both beside a salary",
    {},
    { overtimePay: 40, overtimeHours: 40 },
    null,
    "Overtime: £1.00 an hour is below the minimum wage of £12.71, for pay periods that begin from 01/04/2026.",
  ],
])("overtime that is too little for its hours is named: %s", (_case, change, row, note, said) => {
  const payment = paymentOf(change, row);
  expect(overtimeNoteOf(payment, texts.en)?.text ?? null).toBe(note);
  expect(warningTexts(payment)).toEqual(said ? [said] : []);
});
