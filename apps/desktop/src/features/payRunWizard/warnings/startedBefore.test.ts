import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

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
  const sound = [
    warned(STARTER, { salary: 3652.17 }),
    warned(STARTER, {}, "2026-11-04"),
    warned(paidBefore(STARTER, ["2026-11-04", 652.17])),
    warned({ ...STARTER, starterType: { source: "existing" } }),
  ];
  expect(sound).toEqual([[], [], [], []]);
});
