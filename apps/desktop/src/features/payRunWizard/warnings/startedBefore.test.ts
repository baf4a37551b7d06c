import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { sickOn, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

const STARTER = payFacts({
  salaryType: "fixed",
  fixedSalary: 36_000,
  dateStarted: "2026-10-30",
  starterType: { source: "checklist", declaration: "A" },
});

test("the days from the start to the first payment's period are named, with their pay", () => {
  const warned = (facts = STARTER, typed = {}, payday = "2026-11-30") =>
    warningTexts(workedPayment(facts, payday, typed)).filter((text) => /no payment/u.test(text));
  // 5 of the 23 working days from 6 October to 5 November.
  expect(warned()).toEqual([expect.stringMatching(/^Started on 30.* 05\/11.* £652\.17 /u)]);
  // One day of that period and the 21 of the next, whose payday was missed.
  const early = { ...STARTER, dateStarted: "2026-11-05" };
  expect(warned(early, {}, "2026-12-30")).toEqual([expect.stringContaining("£3,130.43 ")]);
  const sound = [
    warned(STARTER, { salary: 3652.17 }),
    warned(STARTER, {}, "2026-11-04"),
    warned(paidBefore(STARTER, ["2026-11-04", 652.17])),
    warned({ ...STARTER, starterType: { source: "existing" } }),
  ];
  expect(sound).toEqual([[], [], [], []]);
  // 2 of the 5 were sick days, which have a warning of their own.
  expect(warned({ ...STARTER, ...sickOn("2026-11-04", "2026-11-10") })).toEqual([
    expect.stringMatching(/£391\.30 /u),
  ]);
  // 5 of November's 22 working days: the sick days take their share off what is added, too.
  const sickLater = { ...STARTER, ...sickOn("2026-11-09", "2026-11-13") };
  const [advice = ""] = warned(sickLater);
  const added = Number(/enter £([\d.,]+) more/u.exec(advice)?.[1]);
  const grossWith = (salary: number) =>
    workedPayment(sickLater, "2026-11-30", { salary }).payment?.payroll.grossSalary ?? 0;
  expect(grossWith(3000 + added) - grossWith(3000)).toBeCloseTo(652.17, 1);
  // Hours that were reduced for sick days leave out the days before the period as much as the usual ones.
  const hourly = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 } as const;
  const sick = { ...STARTER, ...hourly, ...sickOn("2026-11-09", "2026-11-13") } as typeof STARTER;
  expect(warned(sick, { workingHours: 123.64, hoursBeforeReduce: 160 })).toHaveLength(1);
  // A file has the hours of the pay period only, unless somebody edits its lines.
  const hourLines = [{ kind: "normal", hours: 150, rate: 14, amount: 2100 } as const];
  const imported = { workingHours: 150, hourLines };
  const atWork = { ...STARTER, ...hourly } as typeof STARTER;
  expect(warned(atWork, imported)).toEqual([expect.stringMatching(/£486\.96 .*imported hours/u)]);
  expect(warned(atWork, { ...imported, linesEdited: true })).toEqual([]);
});

test("the days between the last week and the first month after a change of pay frequency are named", () => {
  const change = { from: "W1", to: "M1", effectiveFrom: "2026-11-06", gapDays: 12 } as const;
  const weekly = paidBefore(payFacts({ payrollType: "W1" }), ["2026-10-23", 692.31]);
  const monthly = {
    ...weekly,
    payrollType: "M1",
    payrollTypeHistory: [{ ...change, changedAt: "2026-10-26" }],
  } as const satisfies typeof weekly;
  const warned = (facts: typeof weekly, typed = {}, payday = "2026-11-30") =>
    warningTexts(workedPayment(facts, payday, typed));
  // 9 working days at £692.31 a week.
  expect(warned(monthly)).toEqual([
    expect.stringMatching(/^The pay frequency has changed.* 26\/10–05\/11\. About £1,246\.16 /u),
  ]);
  expect(warned(monthly, { salary: 4285.71 })).toEqual([]);
  expect(warned(paidBefore(monthly, ["2026-11-30", 4285.71]), {}, "2026-12-31")).toEqual([]);
});
