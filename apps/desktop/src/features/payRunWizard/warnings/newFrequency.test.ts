/** What the wizard says to whoever is paid more or less often from now on, on £26,000 a year. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { addDays } from "@quorvex/rules/calendar/days";
import { frequencyEntry } from "@quorvex/rules/employment/payFrequencyChange";
import { planPayFrequency } from "@quorvex/rules/employment/payFrequencyPlan";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import {
  afterPayday,
  asSent,
  leaveFrom,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { hoursNotPaid } from "../employees/hoursNotPaid.ts";
import { notPayable } from "../employees/notPayable.ts";
import type { RunRow } from "../payment/runRow.ts";
import { candidateOf } from "../run/selection.ts";
import { texts } from "../texts.ts";

const paid = (
  payrollType: PayFrequency,
  paydays: readonly Day[],
  change: Partial<PayrollCreateRow> = {},
) =>
  paydays.reduce(
    (facts, payday) => afterPayday(facts, payday),
    payFacts({ payrollType, fixedSalary: 26_000, ...change }),
  );

/** As the server does it after the last payday. */
function changedTo(to: PayFrequency, facts: PayrollCreateRow): PayrollCreateRow {
  const payments = facts.recentPayrolls.flatMap(({ paymentDate, period }) =>
    period ? { paymentDate, period, payFreq: period.freq } : [],
  );
  const today = payments.at(-1)?.paymentDate ?? "";
  const other = { statutoryActive: false, annualBenefitYears: [] };
  const plan = planPayFrequency({ employee: facts, to, payments, today, ...other });
  const entry = frequencyEntry(plan, {}, { changedAt: today });
  return {
    ...facts,
    payrollType: to,
    payrollTypeHistory: [...(facts.payrollTypeHistory ?? []), entry],
  };
}

const reviewOf = (facts: PayrollCreateRow, payday: Day, typed: Partial<RunRow> = {}) =>
  warningTexts(workedPayment(facts, payday, typed));

/** The sentence, with the days that it names. */
function asked(lastPayday: string, days = ""): string[] {
  const text = `The last payment, on ${lastPayday}, was at the old pay frequency. Check that no day is left out or paid twice.`;
  return [days ? `${text} By the dates, ${days} may be left out.` : text];
}

test.each<[PayFrequency, Day, PayFrequency, Day, string[]]>([
  ["M1", "2026-10-30", "W1", "2026-11-13", asked("30/10/2026", "02/11–06/11")],
  ["W1", "2026-10-30", "M1", "2026-11-30", asked("30/10/2026")],
  ["W1", "2026-11-20", "W2", "2026-12-04", []],
  ["W1", "2026-11-20", "W2", "2026-12-11", asked("20/11/2026", "23/11–27/11")],
  ["W1", "2026-11-27", "W4", "2026-12-24", []],
  ["W1", "2026-10-23", "M1", "2026-11-30", asked("23/10/2026", "26/10–30/10")],
  // The new payday, or the last one, can be for the month before.
  ["W1", "2026-11-27", "M1", "2026-12-10", asked("27/11/2026")],
  ["M1", "2026-11-10", "W1", "2026-12-11", asked("10/11/2026")],
  ["M1", "2026-12-31", "M3", "2027-03-31", []],
  ["M3", "2026-11-30", "M1", "2027-01-29", []],
  ["MA", "2026-06-30", "M1", "2027-04-30", []],
  // HMRC's weeks begin on a Tuesday in 2027/28, and the year before has a week of one day.
  ["M1", "2027-10-29", "W1", "2027-11-12", asked("29/10/2027", "01/11–05/11")],
  ["W1", "2027-03-26", "W2", "2027-04-09", []],
])("%s until %s, then %s on %s", (from, last, to, payday, said) => {
  for (const job of [{}, { salaryType: "hourly", hourlyPrice: 12.5, hoursTotal: 40 } as const]) {
    const facts = changedTo(to, paid(from, [last], job));
    expect(reviewOf(facts, payday)).toEqual(said);
    expect(reviewOf(afterPayday(facts, payday), addDays(payday, 28)).join()).not.toMatch(
      /old pay frequency/u,
    );
  }
});

test("typed pay, a change back and a leave without a salary bring no question", () => {
  const weekly = paid("W1", ["2026-10-23"]);
  const monthly = changedTo("M1", weekly);
  expect(reviewOf(monthly, "2026-11-30", { salary: 2666.67 })).toEqual([]);
  expect(reviewOf(changedTo("W1", monthly), "2026-10-30")).toEqual([]);
  const mother = { ...weekly, statutoryMaternityPay: leaveFrom("2026-10-26", 39) };
  expect(reviewOf(changedTo("M1", mother), "2026-11-30")).toEqual([]);
});

test("a rise that brings the duty to enrol isn't overlooked beside a new frequency", () => {
  const due = "By law, most people with this pay must be in a pension.";
  const partTimer = paid("W1", ["2026-10-30"], { fixedSalary: 9_600, workplacePension: "opt-out" });
  const reviewWith = (fixedSalary: number) =>
    reviewOf(changedTo("M1", { ...partTimer, fixedSalary }), "2026-11-30");
  expect(reviewWith(14_400)).toEqual([...asked("30/10/2026"), due]);
  expect(reviewWith(9_900)).toEqual(asked("30/10/2026"));
});

/** What the list of employees says of an extra payment. */
const offerOn = (payday: Day, facts: PayrollCreateRow) =>
  candidateOf(asSent(facts), payday).extraOffer?.reason;

test("from every two weeks to every week, the week between is an extra payment", () => {
  const weekly = changedTo("W1", paid("W2", ["2026-12-18"]));
  expect(offerOn("2026-12-24", weekly)).toBe("changeBack");
  const back = changedTo("W2", weekly);
  expect(offerOn("2026-12-24", back)).toBe("ok");
  const extra = { supplementary: true, salary: 500 };
  expect(workedPayment(back, "2026-12-24", extra).summary).toMatchObject({ basicPay: 500 });
  const again = changedTo("W1", afterPayday(back, "2026-12-24", extra));
  expect(reviewOf(again, "2026-12-31")).toEqual([]);
  expect(reviewOf(weekly, "2026-12-31")).toEqual(asked("18/12/2026", "21/12–25/12"));
});

test("from every week to every month, the weeks until the first month are paid at the old frequency", () => {
  const monthly = changedTo("M1", paid("W1", ["2026-12-04"]));
  expect(offerOn("2026-12-31", monthly)).toBe("changeBack");
  const namedOn = (paymentDate: Day, facts: PayrollCreateRow) => {
    const run = { paymentDate, frequencies: ["M1"] } as const;
    return notPayable([candidateOf(asSent(facts), paymentDate)], run, texts.en);
  };
  expect(namedOn("2026-12-31", monthly)).toMatchObject([
    { advice: expect.stringMatching(/change the frequency back, pay, and change it again\.$/u) },
  ]);
  const dateOfLeaving = "2026-12-06";
  const leavingDetails = { status: true, dateOfLeaving, reasonForLeaving: "RES" } as const;
  expect(namedOn("2026-12-31", { ...monthly, leavingDetails })).toEqual([]);
  // Only a Monday is left over.
  expect(namedOn("2026-11-30", changedTo("M1", paid("W1", ["2026-11-27"])))).toEqual([]);
  const back = changedTo("W1", monthly);
  const four = { periodsCovered: 4, salary: 2000 };
  expect(reviewOf(back, "2026-12-31", four)).toEqual([]);
  const again = changedTo("M1", afterPayday(back, "2026-12-31", four));
  expect(reviewOf(again, "2027-01-29")).toEqual(asked("31/12/2026"));
});

describe("with a week in hand, from every week to every month", () => {
  const hourly = payFacts({
    payrollType: "W1",
    salaryType: "hourly",
    hourlyPrice: 15,
    hoursTotal: 37.5,
  });
  /** The server stores the days of imported hours. */
  function paidHoursTo(end: Day | null, facts: PayrollCreateRow, payday: Day): PayrollCreateRow {
    const { recentPayrolls } = afterPayday(facts, payday);
    const hoursPeriod = end ? { start: addDays(end, -6), end } : undefined;
    const last = recentPayrolls.slice(-1).map((one) => ({ ...one, hoursPeriod }));
    return { ...facts, recentPayrolls: [...facts.recentPayrolls, ...last] };
  }
  const weekly = paidHoursTo("2026-05-03", hourly, "2026-05-08");
  const monthly = changedTo("M1", weekly);

  test("whoever is in the next weekly file is named, unless that payday has paid them", () => {
    const skipped = [{ employeeId: "ada", name: "", code: "OTHER_FREQUENCY", params: {} }];
    const file = { importId: "i", fileName: "rota.csv", isFromPhone: false, rows: new Map() };
    function namedOn(paymentDate: Day, facts: PayrollCreateRow) {
      const candidates = [candidateOf(asSent(facts), paymentDate)];
      const given = { imports: [{ ...file, skipped }], worked: [] };
      return hoursNotPaid(candidates, given, { paymentDate, frequencies: ["W1"] }, texts.en);
    }
    expect(namedOn("2026-05-15", monthly)).toMatchObject([
      { advice: expect.stringMatching(/change the frequency back, pay, and change it again\.$/u) },
    ]);
    const paidThen = paidHoursTo("2026-05-10", weekly, "2026-05-15");
    expect(namedOn("2026-05-15", changedTo("M1", paidThen))).toEqual([]);
    // These hours are for the first month.
    expect(namedOn("2026-06-12", monthly)).toEqual([]);
    expect(namedOn("2026-05-15", paid("M1", ["2026-04-30"]))).toEqual([]);
  });

  test("the first month's review names all days since the last hours that were paid", () => {
    expect(reviewOf(monthly, "2026-06-30")).toEqual(asked("08/05/2026", "04/05–29/05"));
    const unknown = changedTo("M1", paidHoursTo(null, hourly, "2026-05-08"));
    expect(reviewOf(unknown, "2026-06-30")).toEqual(asked("08/05/2026", "11/05–29/05"));
  });
});

test.each<[string, PayFrequency, Day, PayFrequency, Day, string | undefined, object?]>([
  [
    "an extra payment on top of an early month",
    "M1",
    "2026-12-10",
    "W1",
    "2026-12-31",
    "changeBack",
  ],
  ["the same before irregular pay", "M1", "2026-12-10", "IR", "2026-12-31", "changeBack"],
  // An ordinary month would put the first week off by a month.
  ["no further month", "M1", "2026-12-10", "W1", "2027-01-08", "freqChanged"],
  ["no further month before irregular pay", "M1", "2026-12-10", "IR", "2027-01-08", "freqChanged"],
  ["irregular pay goes on", "IR", "2026-12-10", "M1", "2026-12-31", "changeBack"],
  ["nobody has a second one-off payment", "IO", "2026-12-10", "M1", "2026-12-31", "wasOneOff"],
  [
    "a director has no extra payment",
    "W2",
    "2026-12-18",
    "W1",
    "2026-12-24",
    "director",
    { jobTitle: "Director", director: { code: "AN" } },
  ],
])("until the new frequency starts: %s", (_, from, last, to, payday, reason, change = {}) => {
  expect(offerOn(payday, changedTo(to, paid(from, [last], change)))).toBe(reason);
});
