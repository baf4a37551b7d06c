import type { LeaveEarnings, OpeningYtd, StatutoryLeaveRecord } from "@quorvex/contracts/employee";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { paidBefore, payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import {
  afterPayday,
  leaveFrom,
  settled,
  sickOn,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import type { RunRow } from "../payment/runRow.ts";

const reviewOf = (facts: PayrollCreateRow, payday: Day, typed: Partial<RunRow> = {}) =>
  warningTexts(workedPayment(facts, payday, typed));
const september = paidBefore(payFacts(), ["2026-09-30", 3000]);

test("paternity pay beside the full pay is questioned, until somebody types the pay", () => {
  const father = { ...september, statutoryPaternityPay: leaveFrom("2026-10-12", 2) };
  const asked = [expect.stringMatching(/^SPP is added to the full pay/u)];
  expect(reviewOf(father, "2026-10-30")).toEqual(asked);
  expect(reviewOf(father, "2026-10-30", { salary: 1700 })).toEqual([]);
  // A leaver's question is about the same pay.
  const leavingDetails = { status: true, dateOfLeaving: "2026-10-27", reasonForLeaving: "RES" };
  expect(reviewOf({ ...father, leavingDetails } as PayrollCreateRow, "2026-10-30")).toEqual([
    expect.stringMatching(/^Last day 27\/10\/2026: check how much pay and holiday/u),
  ]);
  // The leave was entered a month late.
  expect(reviewOf(paidBefore(father, ["2026-10-30", 3000]), "2026-11-30")).toEqual([]);
  const late = paidBefore(september, ["2026-10-30", 3000]);
  const statutoryPaternityPay = leaveFrom("2026-10-12", 2);
  expect(reviewOf({ ...late, statutoryPaternityPay }, "2026-11-30")).toEqual(asked);
});

test("after the 5th, paternity pay has a rest: the review names what the salary has lost for the leave already", () => {
  const spp = (from: Day, weeks: number) => ({ statutoryPaternityPay: leaveFrom(from, weeks) });
  const paidIn = (typed: Partial<RunRow>, change: Partial<PayrollCreateRow>) =>
    afterPayday(
      paidBefore(payFacts({ fixedSalary: 30_000, ...change }), ["2026-10-30", 2500]),
      "2026-11-30",
      typed,
    );
  const asked = (code = "SPP", lowered = "") => [
    `${code} is added to the full pay. Unless both are owed, take the days of leave off the salary or hours, each day only once.${lowered}`,
  ];
  const tenDaysOff = { salary: 1309.52 };
  const father = paidIn(tenDaysOff, spp("2026-11-23", 2));
  const lowered = " The payment of 30/11/2026 was already £1,190.48 lower.";
  expect(workedPayment(father, "2026-12-31").summary?.grossSalaryForTax).toBe(2527.76);
  expect(reviewOf(father, "2026-12-31")).toEqual(asked("SPP", lowered));
  expect(reviewOf(paidIn({}, spp("2026-11-23", 2)), "2026-12-31")).toEqual(asked());
  // A second block and a longer leave have days of their own in December.
  const secondBlock = {
    ...paidIn({ salary: 1904.76 }, spp("2026-11-09", 1)),
    ...spp("2026-11-09", 2),
  };
  expect(reviewOf(secondBlock, "2026-12-31")).toEqual(asked());
  const shared = paidIn(tenDaysOff, { sharedParentalPay: leaveFrom("2026-11-16", 6) });
  expect(reviewOf(shared, "2026-12-31")).toEqual(asked("ShPP"));
});

test("sick pay for a week that a payment also pays as paternity leave is named", () => {
  const sickIn = (
    sick: ReturnType<typeof sickOn>,
    leave: Partial<PayrollCreateRow> = { statutoryPaternityPay: leaveFrom("2026-10-26", 2) },
    payday: Day = "2026-10-30",
  ) => reviewOf({ ...september, ...leave, ...sick }, payday).join();
  const named =
    /No SPP is due for a week with sick pay\. Take that week off the leave, or correct/u;
  expect(sickIn(sickOn("2026-10-05", "2026-10-25"))).not.toMatch(named);
  expect(sickIn(sickOn("2026-10-05", "2026-10-26"))).toMatch(named);
  expect(sickIn(sickOn("2026-10-27", "2026-10-28"))).toMatch(named);
  // These days have no sick pay.
  const unpaid = sickOn("2026-10-27", "2026-10-28");
  for (const absence of unpaid.statutorySickPay.absences)
    Object.assign(absence, { ineligibleReason: "Already paid" });
  expect(sickIn(unpaid)).not.toMatch(named);
  // Two blocks have one range, and this payment pays the first.
  const blocks = { sharedParentalPay: leaveFrom("2026-10-12", 12) };
  const sickLater = sickOn("2026-12-07", "2026-12-08");
  expect(sickIn(sickLater, blocks)).not.toMatch(/is due for a week/u);
  // Maternity pay ends the sick pay.
  const maternity = { statutoryMaternityPay: leaveFrom("2026-10-26", 39) };
  expect(sickIn(sickOn("2026-10-05", "2026-10-26"), maternity)).toBe("");
});

/** On 3,000 a month, off sick from 20 April 2026 until the leave of 18 May, and nobody enters her last day. */
const sickUntilLeave = {
  ...payFacts(),
  ...sickOn("2026-04-20", null),
  statutoryMaternityPay: leaveFrom("2026-05-18", 39),
};
const PAYDAYS =
  "2026-05-29 2026-06-30 2026-07-31 2026-08-28 2026-09-30 2026-10-30 2026-11-30 2026-12-31 2027-01-29 2027-02-26 2027-03-31 2027-04-30";

const backInAugust = {
  statutoryMaternityPay: { ...leaveFrom("2026-05-18", 39), endDate: "2026-08-16" },
};

test.each<[string, Partial<PayrollCreateRow>, Partial<PayrollCreateRow>, string[]]>([
  ["is back after 13 weeks", backInAugust, {}, []],
  ["is back, and ended her leave", backInAugust, { statutoryMaternityPay: undefined }, []],
  [
    "stays away after 39 weeks",
    {},
    {},
    [expect.stringMatching(/^2027-02-26 .* is paid until 14\/02\/2027\. Lower the salary/u)],
  ],
])("who was sick until her maternity leave and %s has no sick pay after it", (...row) => {
  const [_who, record, fromSeptember, asked] = row;
  let facts: PayrollCreateRow = { ...sickUntilLeave, ...record };
  const said: string[] = [];
  for (const payday of PAYDAYS.split(" ")) {
    if (payday > "2026-09") facts = { ...facts, ...fromSeptember };
    const worked = workedPayment(facts, payday);
    said.push(...warningTexts(worked).map((text) => `${payday} ${text}`));
    // The four weeks before the leave are in the payments of April and May.
    const hasSalary = worked.summary?.statutoryLines.length === 0;
    expect({ payday, ...worked.summary }).toMatchObject({
      payday,
      sspPeriod: payday < "2026-06" ? 197.2 : 0,
      ...(hasSalary && { grossSalaryForTax: 3000 }),
    });
    facts = afterPayday(facts, payday);
  }
  expect(said).toEqual(asked);
});

test("a leave that was entered after its first payday asks about its days once", () => {
  const { statutoryMaternityPay, ...sick } = sickUntilLeave;
  const paid = afterPayday(sick, "2026-05-29");
  const late = { ...paid, statutoryMaternityPay };
  expect(reviewOf(late, "2026-06-30")).toEqual([
    expect.stringMatching(/is due from 18\/05\/2026: check what the payment of 29\/05\/2026/u),
  ]);
  // May was paid to 5 June, and its salary wasn't for June.
  const inJune = { ...paid, statutoryMaternityPay: leaveFrom("2026-06-01", 39) };
  expect(reviewOf(inJune, "2026-06-30")).toEqual([
    "This pay run no longer counts 01/06–05/06 as sickness: check their pay.",
  ]);
  expect(reviewOf(afterPayday(inJune, "2026-06-30"), "2026-07-31")).toEqual([]);
});

test("leave pay for days that weren't leave is named in the next basic pay", () => {
  const mother = { ...payFacts(), fixedSalary: 30_000 };
  const onLeave = { ...mother, statutoryMaternityPay: leaveFrom("2026-08-03", 39) };
  const back = { statutoryMaternityPay: { ...leaveFrom("2026-08-03", 39), endDate: "2026-11-01" } };
  const named =
    "The payment of 30/10/2026 has paid £111.04 of Statutory Maternity Pay for 02/11–05/11. By the record, these aren't days of Statutory Maternity Pay any more: take it off the basic pay, or correct the leave.";
  const paidInOctober = afterPayday(onLeave, "2026-10-30");
  expect(reviewOf({ ...paidInOctober, ...back }, "2026-11-30")).toEqual([named]);
  const worked = workedPayment({ ...paidInOctober, ...back }, "2026-11-30");
  expect(settled(worked).row.salary).toBe(2388.96);
  expect(warningTexts(settled(worked))).toEqual([]);
  const paidInNovember = afterPayday({ ...paidInOctober, ...back }, "2026-11-30");
  expect(reviewOf(paidInNovember, "2026-12-31")).toEqual([]);

  // The hours of October's payment were right, though the leave has fewer days now.
  const pay = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
  const inAugust = afterPayday({ ...onLeave, ...pay }, "2026-08-28");
  const byHour = afterPayday(afterPayday(inAugust, "2026-09-30"), "2026-10-30");
  expect(reviewOf({ ...byHour, ...back }, "2026-11-30")).toEqual([
    expect.stringMatching(/^Add the usual pay/u),
    expect.stringContaining("Maternity Pay for 02/11–05/11"),
  ]);

  // Nobody has paid November's work yet.
  const late = { ...afterPayday(paidInOctober, "2026-11-30"), ...back };
  expect(reviewOf(late, "2026-12-31")).toEqual([
    "Add the usual pay for 02/11–30/11.",
    expect.stringMatching(/^The payment of 30\/10.* The payment of 30\/11.* for 06\/11–05\/12\./u),
  ]);
});

test("a salary that was lowered for a week of paternity leave is owed if the father was back", () => {
  const father = { ...september, statutoryPaternityPay: leaveFrom("2026-10-12", 2) };
  const back = { statutoryPaternityPay: leaveFrom("2026-10-12", 1) };
  const november = (typed: Partial<RunRow>) =>
    reviewOf({ ...afterPayday(father, "2026-10-30", typed), ...back }, "2026-11-30");
  const tooMuch = expect.stringMatching(/Paternity Pay for 19\/10–25\/10\. By the record/u);
  expect(november({})).toEqual([tooMuch]);
  expect(november({ salary: 1636.36 })).toEqual([
    "If the usual pay for 19/10–25/10 was taken off for the leave, add it.",
    tooMuch,
  ]);
});

test("whoever was ill before a week of neonatal care may still be", () => {
  const statutoryNeonatalCarePay = leaveFrom("2026-10-12", 1);
  const father = { ...september, statutoryNeonatalCarePay };
  expect(reviewOf(father, "2026-10-30").join()).not.toMatch(/still ill/u);
  const ill = { ...father, ...sickOn("2026-10-08", null) };
  const said = reviewOf(ill, "2026-10-30");
  expect(said).toContainEqual(expect.stringMatching(/paid until 18\/10\/2026.* still ill/u));
  expect(reviewOf(afterPayday(ill, "2026-10-30"), "2026-11-30")).toEqual([]);
  // Without a salary, it is asked again, and then what is asked after every month without pay.
  const unpaid = afterPayday(ill, "2026-10-30", { salary: 0 });
  expect(reviewOf(unpaid, "2026-11-30")).toEqual([expect.stringMatching(/still ill/u)]);
  const later = afterPayday(unpaid, "2026-11-30", { salary: 0 });
  expect(reviewOf(later, "2026-12-31")).toEqual([expect.stringMatching(/had no basic pay/u)]);
});

test.each<[string, Day, Day, boolean]>([
  ["before the payday", "2026-09-21", "2026-09-30", true],
  ["on the first of the month that was paid", "2026-09-01", "2026-09-30", true],
  ["after the payday, in its month", "2026-12-25", "2026-12-18", true],
  ["on a weekend after it", "2026-10-31", "2026-10-30", false],
  ["in the next month", "2026-10-02", "2026-09-30", false],
  ["on the first of a month whose payday may have been for it", "2026-10-01", "2026-10-09", true],
  ["after such a payday", "2026-10-19", "2026-10-09", true],
  ["in the month after it", "2026-11-02", "2026-10-09", false],
  ["in the month that such a payday paid", "2026-09-21", "2026-10-09", true],
])("a leave that is entered late asks what the last payment paid: from %s", (...row) => {
  const [_when, start, payday, isAsked] = row;
  const statutoryMaternityPay = leaveFrom(start, 39);
  const said = (typed: number) => {
    const facts = paidBefore(payFacts(), [payday, typed]);
    return reviewOf({ ...facts, statutoryMaternityPay }, addDays(payday, 35)).join();
  };
  const asks = /check what the payment of [\d/]+ has paid for the leave/u;
  expect(asks.test(said(3000))).toBe(isAsked);
  expect(asks.test(said(0))).toBe(false);
});

test.each<[string, Day, Day, string | null, string | null]>([
  ["at the end of a month", "2026-10-19", "2026-10-30", null, "06/10–05/11"],
  ["at the end of the month before it", "2026-11-01", "2026-10-30", null, "06/10–05/11"],
  ["at the end of a month that is all leave", "2026-11-01", "2026-11-30", null, "06/11–05/12"],
  ["when both months are leave", "2026-10-01", "2026-11-10", null, null],
  ["after the month in which it began", "2026-10-19", "2026-11-10", "01/11–30/11", "06/11–05/12"],
  ["in the month in which it begins", "2026-11-01", "2026-11-10", "01/11–30/11", "06/11–05/12"],
])("the pay beside a leave names its days if the payment may be for others: paid %s", (...row) => {
  const [_when, start, payday, ofSalary, ofHours] = row;
  const daysNamed = (facts: PayrollCreateRow, typed?: Partial<RunRow>) =>
    /^(?:The basic pay is|There is no basic pay) for ([\d/–]+),/u.exec(
      reviewOf({ ...facts, statutoryMaternityPay: leaveFrom(start, 39) }, payday, typed).join(),
    )?.[1] ?? null;
  const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
  expect([daysNamed(payFacts()), daysNamed(hourly)]).toEqual([ofSalary, ofHours]);
  expect(daysNamed(payFacts(), { salary: 1636.36 })).toBeNull();
});

test("hours beside sickness and a leave are questioned once", () => {
  const hourly = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
  const leave = { statutoryMaternityPay: leaveFrom("2026-10-19", 39) };
  const mother = payFacts({ ...hourly, ...leave, ...sickOn("2026-10-12", "2026-10-18") });
  expect(reviewOf(mother, "2026-10-30")).toEqual([
    expect.stringMatching(/: the sick days get sick pay\./u),
  ]);
});

test("full pay after a short leave is questioned too if it may be for the month before", () => {
  const statutoryNeonatalCarePay = leaveFrom("2026-10-12", 2);
  const back = afterPayday(payFacts({ statutoryNeonatalCarePay }), "2026-10-09", { salary: 3000 });
  const november = paidBefore(back, ["2026-11-10", 1636.36]);
  const asked = [expect.stringMatching(/^The basic pay is for 01\/11–30\/11, without the leave/u)];
  expect(reviewOf(back, "2026-11-10")).toEqual(asked);
  expect(reviewOf(november, "2026-12-10")).toEqual([]);
});

const HOURLY = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;

test.each<[employer: string, Partial<PayrollCreateRow>, typed: Partial<RunRow>, RegExp[]]>([
  [
    "the payday's own month",
    {},
    {},
    [
      /^2026-05-08 The basic pay is for 01\/05–31\/05/u,
      /^2026-06-10 There is no basic pay for 01\/06–30\/06/u,
    ],
  ],
  [
    "the same by the hour",
    HOURLY,
    {},
    [
      /^2026-05-08 The basic pay is for 06\/05–05\/06/u,
      /^2026-06-10 There is no basic pay for 06\/06–05\/07/u,
    ],
  ],
  [
    "the month before, as is typed in May",
    {},
    { salary: 3000 },
    [
      /^2026-06-10 There is no basic pay for 01\/06–30\/06/u,
      /^2027-02-10 The basic pay is for 01\/02–28\/02/u,
      /^2027-03-10 The basic pay is for 01\/03–31\/03/u,
    ],
  ],
])("which days the pay beside a leave is for is asked until it is known: %s", (...row) => {
  const [_employer, record, typed, asked] = row;
  let facts = payFacts({ ...record, statutoryMaternityPay: leaveFrom("2026-05-18", 39) });
  const said: string[] = [];
  const paydays = `2026-05-08 2026-06-10 2026-07-10 2026-08-10 2026-09-10 2026-10-09 2026-11-10 2026-12-10 2027-01-08 2027-02-10
    2027-03-10 2027-04-09`;
  for (const payday of paydays.split(/\s+/u)) {
    const own = payday === "2026-05-08" ? typed : {};
    said.push(...reviewOf(facts, payday, own).map((text) => `${payday} ${text}`));
    facts = afterPayday(facts, payday, own);
  }
  const ended = /^2027-02-10 Statutory Maternity Pay is paid until 14\/02\/2027\. Lower/u;
  expect(said.filter((text) => !ended.test(text))).toEqual(
    asked.map((text) => expect.stringMatching(text)),
  );
  expect(said.filter((text) => ended.test(text))).toHaveLength(1);
});

test("after a change of software during a leave, the first day that is paid is named once", () => {
  const openingYtd = { taxYearStart: 2026, lastPayDate: "2026-08-28", smp: 4500 } as OpeningYtd;
  const mother = (paidElsewhere: Day | null) => ({
    ...payFacts({ openingYtd }),
    statutoryMaternityPay: { ...leaveFrom("2026-06-08", 39), paidBefore: paidElsewhere },
  });
  expect(reviewOf(mother(null), "2026-09-30")).toEqual([
    expect.stringMatching(/^Statutory Maternity Pay is paid from 29\/08\/2026, because/u),
  ]);
  expect(reviewOf(paidBefore(mother(null), ["2026-09-30", 0]), "2026-10-30")).toEqual([]);
  expect(reviewOf(mother("2026-08-31"), "2026-09-30")).toEqual([]);
});

const moved = (change: Partial<PayrollCreateRow>) =>
  payFacts({ starterType: { source: "existing" }, fixedSalary: 33_000, ...change });
const AVERAGE = { num: 825_000, den: 13, eligible: true } as LeaveEarnings;
const smpFrom = (start: Day, change: Partial<StatutoryLeaveRecord> = {}) => ({
  statutoryMaternityPay: { ...leaveFrom(start, 39), awe: AVERAGE, ...change },
});
const upToSeptember = (figures: Partial<OpeningYtd> = {}) => ({
  openingYtd: { taxYearStart: 2026, lastPayDate: "2026-09-30", ...figures } as OpeningYtd,
});
const UP_TO = /If the previous software has paid a part of it, enter the last day it paid/u;
const TO_DATE = /If the previous software has paid a part of it, enter that sum in the opening/u;

test.each<[string, Partial<PayrollCreateRow>, Day, string, RegExp]>([
  ["in April", smpFrom("2027-01-04"), "2027-04-30", "04/01/2027: £5,647.76", UP_TO],
  [
    "in October",
    { ...upToSeptember(), ...smpFrom("2026-08-03") },
    "2026-10-30",
    "03/08/2026: £4,898.24",
    TO_DATE,
  ],
  [
    "in October, and only the last day is entered",
    { ...upToSeptember(), ...smpFrom("2026-08-03", { paidBefore: "2026-09-30" }) },
    "2026-10-30",
    "01/10/2026: £999.36",
    /\. The previous software has paid it up to 30\/09\/2026: enter the sum paid up to then in the opening/u,
  ],
  [
    "in May, and the last day is in the tax year before",
    {
      ...upToSeptember({ lastPayDate: "2026-04-30" }),
      ...smpFrom("2026-03-02", { paidBefore: "2026-03-31" }),
    },
    "2026-05-29",
    "01/04/2026: ",
    TO_DATE,
  ],
  [
    "and last year's figures have none",
    {
      ...upToSeptember({ taxYearStart: 2025, lastPayDate: "2026-03-27" }),
      ...smpFrom("2026-03-16"),
    },
    "2026-04-30",
    "16/03/2026: ",
    UP_TO,
  ],
  ["weekly", { payrollType: "W1", ...smpFrom("2027-03-29") }, "2027-04-09", "29/03/2027: ", UP_TO],
  ["casual", { payrollType: "IR", ...smpFrom("2027-01-04") }, "2027-04-09", "04/01/2027: ", UP_TO],
])("a leave from before the move may be paid twice: %s", (_, change, payday, paid, advice) => {
  const [text, ...others] = reviewOf(moved(change), payday).filter((one) =>
    /has paid (?:a part|it)/u.test(one),
  );
  expect(text).toContain(`Statutory Maternity Pay is paid from ${paid}`);
  expect(text).toMatch(advice);
  expect(others).toEqual([]);
});

test.each<[string, PayrollCreateRow, Day]>([
  [
    "the last day was entered",
    moved(smpFrom("2027-01-04", { paidBefore: "2027-03-31" })),
    "2027-04-30",
  ],
  [
    "both were entered",
    moved({
      ...upToSeptember({ smp: 4_000 }),
      ...smpFrom("2026-08-03", { paidBefore: "2026-09-30" }),
    }),
    "2026-10-30",
  ],
  ["it began after the move", moved(smpFrom("2027-04-12")), "2027-04-30"],
  [
    "it began after the last payday there",
    moved({ ...upToSeptember(), ...smpFrom("2026-10-12") }),
    "2026-10-30",
  ],
  ["the second run", afterPayday(moved(smpFrom("2027-01-04")), "2027-04-30"), "2027-05-28"],
])("and isn't asked about otherwise: %s", (_, facts, payday) => {
  expect(reviewOf(facts, payday)).toEqual([]);
});

test("earnings that are estimated from the first pay here are named on the leave's first payment", () => {
  const paidOnce = (method: string, source: "existing" | "none" = "existing") => {
    const awe = { ...AVERAGE, method } as LeaveEarnings;
    const mother = payFacts({ starterType: { source }, ...smpFrom("2026-12-07", { awe }) });
    return paidBefore(mother, ["2026-10-30", 2500], ["2026-11-30", 2500]);
  };
  const named = (facts: PayrollCreateRow, payday: Day) =>
    reviewOf(facts, payday).filter((text) => text.includes("is estimated from the first pay here"));
  const mother = paidOnce("history-short");
  expect(named(mother, "2026-12-31")).toEqual([
    "Statutory Maternity Pay is estimated from the first pay here. If the pay before it was different, work out the average weekly earnings on GOV.UK, and enter them in the leave.",
  ]);
  expect(named(afterPayday(mother, "2026-12-31"), "2027-01-29")).toEqual([]);
  expect(named(paidOnce("manual"), "2026-12-31")).toEqual([]);
  expect(named(paidOnce("history-short", "none"), "2026-12-31")).toEqual([]);
});

test("after a bonus by itself, the salary that followed may have paid the leave", () => {
  const bonus = afterPayday(payFacts(), "2026-10-15", { salary: 0, bonus: 500 });
  const facts = afterPayday(bonus, "2026-10-30", { supplementary: true, salary: 3000 });
  const statutoryMaternityPay = leaveFrom("2026-10-26", 39);
  expect(reviewOf({ ...facts, statutoryMaternityPay }, "2026-11-30")).toEqual([
    expect.stringMatching(/check what the payment of 30\/10\/2026 has paid for the leave/u),
  ]);
});

test("a bonus by itself doesn't hide the salary before it, which may have paid the leave", () => {
  const bonus = afterPayday(september, "2026-10-15", { salary: 0, bonus: 500 });
  const mother = { ...bonus, statutoryMaternityPay: leaveFrom("2026-09-21", 39) };
  const asked = /check what the payment of 30\/09\/2026 has paid for the leave/u;
  expect(reviewOf(mother, "2026-11-30").join()).toMatch(asked);
  expect(reviewOf(afterPayday(mother, "2026-11-30", {}), "2026-12-30")).toEqual([]);
});

test("weeks that are added after a payday may have been paid as salary", () => {
  const mother = { ...september, statutoryMaternityPay: leaveFrom("2026-10-05", 2) };
  const paid = afterPayday(mother, "2026-10-30");
  const asked = /is due from 19\/10\/2026: check what the payment of 30\/10\/2026 has paid/u;
  const longer = { ...paid, statutoryMaternityPay: leaveFrom("2026-10-05", 4) };
  expect(reviewOf(longer, "2026-11-30").join()).toMatch(asked);
  // All weeks were known.
  const known = { ...september, statutoryMaternityPay: leaveFrom("2026-10-05", 6) };
  expect(reviewOf(afterPayday(known, "2026-10-30"), "2026-11-30").join()).not.toMatch(
    /check what/u,
  );
});

test("a typed salary says nothing of earlier ones, so they are asked about until somebody has looked", () => {
  const august = afterPayday(payFacts(), "2026-08-28");
  const statutoryMaternityPay = leaveFrom("2026-09-14", 39);
  const mother = { ...afterPayday(august, "2026-09-30"), statutoryMaternityPay };
  const asked = [
    "Statutory Maternity Pay is due from 14/09/2026: check what the payment of 30/09/2026 has paid for the leave. If it was too much, take it off the salary now, and the rest after the leave.",
  ];
  expect(reviewOf(mother, "2026-10-30", { salary: 0 })).toEqual(asked);
  const typed = workedPayment(mother, "2026-10-30", { salary: 500 });
  expect(warningTexts(typed)).toEqual(asked);
  expect(warningTexts(settled(typed))).toEqual([]);
  expect(reviewOf(afterPayday(mother, "2026-10-30", { salary: 500 }), "2026-11-30")).toEqual([]);
  const early = { ...mother, statutoryMaternityPay: leaveFrom("2026-08-24", 39) };
  expect(reviewOf(early, "2026-10-30", { salary: 500 })).toEqual([
    expect.stringMatching(/check what the 2 payments from 28\/08\/2026 to 30\/09\/2026 have paid/u),
  ]);
});

test("of two payments early in a month, one was for days of the leave, whichever month they pay", () => {
  const paid = afterPayday(afterPayday(payFacts(), "2026-06-05"), "2026-07-03");
  const leave = { ...leaveFrom("2026-06-24", 39), endDate: "2026-08-04" };
  const mother = { ...paid, statutoryMaternityPay: leave };
  expect(reviewOf(mother, "2026-08-05")).toEqual([
    "The basic pay is for 01/08–31/08, without the leave. If this payment is for other days, correct it.",
    expect.stringMatching(/check what the 2 payments from 05\/06\/2026 to 03\/07\/2026 have paid/u),
  ]);
});

test("nothing can be taken off a salary of 0, so the first one after the leave asks again", () => {
  const statutoryMaternityPay = { ...leaveFrom("2026-09-14", 39), endDate: "2026-12-13" };
  let facts: PayrollCreateRow = {
    ...afterPayday(payFacts(), "2026-09-30"),
    statutoryMaternityPay,
  };
  const said: string[] = [];
  // In November she worked for a day.
  const days: [Day, Partial<RunRow>?][] = [
    ["2026-10-30"],
    ["2026-11-30", { salary: 136.36 }],
    ["2026-12-31"],
    ["2027-01-29"],
    ["2027-02-26"],
  ];
  for (const [payday, typed] of days) {
    said.push(...reviewOf(facts, payday, typed).map((text) => `${payday} ${text}`));
    facts = afterPayday(facts, payday, typed);
  }
  const asked = "from 14/09/2026: check what the payment of 30/09/2026 has paid for the leave.";
  expect(said).toEqual([
    expect.stringContaining(`2026-10-30 Statutory Maternity Pay is due ${asked}`),
    `2027-01-29 Statutory Maternity Pay is due ${asked} If it was too much, take off the salary now what hasn't come off yet.`,
  ]);
});

test("a leave that is paid on top is asked about once if a file has this payment's hours", () => {
  const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
  const december = afterPayday(hourly, "2026-12-17");
  const father = { ...december, sharedParentalPay: leaveFrom("2027-01-03", 2) };
  const hourLines = [{ kind: "normal", hours: 90, rate: 15, amount: 1350 } as const];
  const file = { workingHours: 90, hourLines };
  expect(reviewOf(father, "2027-01-29", file)).toEqual([
    expect.stringMatching(/check what the payment of 17\/12\/2026 has paid for the leave/u),
  ]);
  expect(reviewOf(father, "2027-01-29", { workingHours: 90 })).toEqual([]);
  // Two more weeks are added when they are taken, in April.
  const worked = ["2027-02-26", "2027-03-26"].reduce(
    (facts, day) => afterPayday(facts, day),
    afterPayday(father, "2027-01-29", file),
  );
  const april = { ...worked, sharedParentalPay: leaveFrom("2027-01-03", 4) };
  expect(reviewOf(april, "2027-04-30", file)).toEqual([]);
});

test("usual hours were for HMRC's month", () => {
  const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
  const { payment } = workedPayment(hourly, "2026-10-09");
  const paid = { ...hourly, recentPayrolls: payment ? [recentPayrollOf(payment)] : [] };
  const asked = (start: Day, typed?: Partial<RunRow>) =>
    reviewOf({ ...paid, statutoryMaternityPay: leaveFrom(start, 39) }, "2026-11-10", typed).filter(
      (text) => text.includes("check what the payment of 09/10/2026 has paid"),
    ).length;
  expect([asked("2026-10-19"), asked("2026-11-02"), asked("2026-11-09")]).toEqual([1, 1, 0]);
});

/** 39 weeks from 19 January end on 18 October 2026, and 52 on 17 January 2027. */
const onLeave = (weeks = 39, ...paid: [string, number][]) =>
  paidBefore(payFacts({ statutoryMaternityPay: leaveFrom("2026-01-19", weeks) }), ...paid);
const isNamed = (facts: PayrollCreateRow, payday: string, salary?: number) =>
  reviewOf(facts, payday, salary === undefined ? {} : { salary })
    .join("\n")
    .includes("Maternity Pay is paid until 18/10/2026");

test("who may still be on leave after the last week of maternity pay is named while a salary is paid", () => {
  const paid: [string, number] = ["2026-09-30", 3000];
  expect(isNamed(onLeave(39, paid), "2026-09-30")).toBe(false);
  expect(isNamed(onLeave(39, paid), "2026-10-30")).toBe(true);
  expect(isNamed(onLeave(39, paid), "2026-10-30", 0)).toBe(false);
  // Back after 30 weeks, as the record says.
  expect(isNamed(onLeave(30, paid), "2026-10-30")).toBe(false);

  expect(isNamed(onLeave(39, paid, ["2026-10-30", 3000]), "2026-11-27")).toBe(false);
  const unpaid = onLeave(39, paid, ["2026-10-30", 0]);
  expect(isNamed(unpaid, "2026-11-27")).toBe(true);
  expect(isNamed(unpaid, "2027-02-26")).toBe(false);
  // Nobody entered a last day, so 30 weeks may be too few.
  const early =
    /until 16\/08\/2026\. If the employee isn't back after that, enter more weeks: up to 39/u;
  const july: [string, number] = ["2026-07-31", 0];
  const short = onLeave(30, july);
  expect(reviewOf(short, "2026-08-28").join()).toMatch(early);
  expect(reviewOf(short, "2026-08-28", { salary: 0 }).join()).toMatch(early);
  expect(reviewOf(short, "2026-08-28", { salary: 1400 }).join()).not.toMatch(early);
  const back = { ...short.statutoryMaternityPay, endDate: "2026-08-16" };
  const shared = { sharedParentalPay: leaveFrom("2026-08-17", 9) };
  for (const known of [{ statutoryMaternityPay: back }, shared]) {
    expect(reviewOf({ ...short, ...known }, "2026-08-28").join()).not.toMatch(/is paid until/u);
  }

  // The last weeks end on 2 October, and all of September was leave.
  const statutoryMaternityPay = leaveFrom("2026-01-03", 39);
  const august = paidBefore(payFacts({ statutoryMaternityPay }), ["2026-08-28", 0]);
  expect(reviewOf(august, "2026-09-30")).toEqual([]);
  const inOctober = reviewOf(paidBefore(august, ["2026-09-30", 0]), "2026-10-30");
  expect(inOctober).toEqual([expect.stringMatching(/until 02\/10\/2026\. Lower the salary/u)]);
  // Paid on the 1st, or on the working day before it. No payday is in August, where the leave ends.
  const july31 = afterPayday(
    payFacts({ statutoryMaternityPay: leaveFrom("2025-11-12", 39) }),
    "2026-07-31",
  );
  expect(reviewOf(july31, "2026-09-01").join("\n")).toMatch(
    /until 11\/08\/2026\. Lower the salary/u,
  );
  expect(reviewOf(afterPayday(july31, "2026-09-01"), "2026-10-01")).toEqual([]);
  // A Friday, and the rest of October is a weekend.
  const friday = payFacts({ statutoryMaternityPay: leaveFrom("2026-01-31", 39) });
  const october = afterPayday(friday, "2026-10-28");
  expect(reviewOf(friday, "2026-10-28")).toEqual([]);
  expect(reviewOf(october, "2026-11-26")).toEqual([
    expect.stringMatching(/until 30\/10\/2026\. Lower the salary/u),
  ]);
  expect(reviewOf(afterPayday(october, "2026-11-26"), "2026-12-23")).toEqual([]);
});
