import { runOverview } from "@quorvex/rules/pay/runOverview";
import {
  paid,
  paidBefore,
  payBenefit,
  payCar,
  payEntry,
  payFacts,
} from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, workedPayment } from "../../../../test/wizardPayments.ts";
import { texts } from "../texts.ts";
import { calculatePayrollSummary } from "../payment/rowSummary.ts";
import { newRow } from "../payment/runRow.ts";
import { withShownNames } from "../payment/shownNames.ts";
import { changedPayments } from "./changedPayments.ts";
import { runTotals } from "./runTotals.ts";
import { candidateOf, toggleSelectAll } from "./selection.ts";
import { createRefusalOf, sendOutcomeOf } from "./submitOutcome.ts";

const PAYDAY = "2026-10-26";
const t = texts.en;

const ANN = asSent(payFacts());

test("select all stops at the run limit, counting ticks outside the list, and then deselects", () => {
  const all = Array.from({ length: 1002 }, (_, index) =>
    candidateOf({ ...ANN, _id: `e${index}` }, PAYDAY),
  );
  const first = toggleSelectAll(all, all.slice(0, 999), new Map());
  expect([first.ticks.size, first.isOverLimit]).toEqual([999, false]);
  const second = toggleSelectAll(all, all.slice(999), first.ticks);
  expect([second.ticks.size, second.isOverLimit]).toEqual([1000, true]);
  expect(toggleSelectAll(all, all.slice(0, 10), second.ticks).ticks.size).toBe(990);
  const { ticks } = toggleSelectAll(all, all, new Map());
  expect([ticks.size, toggleSelectAll(all, all, ticks).ticks.size]).toEqual([1000, 0]);
});

test("select all keeps a ticked extra payment, and then deselects it too", () => {
  const paidBen = paidBefore(payFacts({ _id: "ben" }), ["2026-10-12", 3000]);
  const all = [ANN, asSent(paidBen)].map((facts) => candidateOf(facts, PAYDAY));
  const { ticks } = toggleSelectAll(all, all, new Map([["ben", "extra"]]));
  expect([...ticks]).toEqual([
    ["ben", "extra"],
    ["ada", "normal"],
  ]);
  expect(toggleSelectAll(all, all, ticks).ticks.size).toBe(0);
});

test("people of the same name are shown with their payroll IDs", () => {
  const person = (firstName: string, payrollId: string) => ({ ...ANN, firstName, payrollId });
  const staff = withShownNames([person("Ann", "7"), person("Ben", "8"), person("Ann", "9")]);
  const names = staff.map((facts) => candidateOf(facts, PAYDAY).name);
  const { lastName } = ANN;
  expect(names).toEqual([`Ann ${lastName} (7)`, `Ben ${lastName}`, `Ann ${lastName} (9)`]);
  expect(newRow(staff[2]!, PAYDAY).name).toBe(names[2]);
});

test("a payday moved into a paid period refuses the row, and the totals say so", () => {
  const facts = asSent(paidBefore(payFacts({ fixedSalary: 36_000 }), ["2026-09-28", 3000]));
  const [sound, moved] = [workedPayment(facts, PAYDAY), workedPayment(facts, "2026-09-30")];
  expect(moved.refusal?.text).toMatch(/this period/u);
  expect(runTotals([sound.summary, moved.summary])).toMatchObject({ gross: 3000, refused: 1 });
});

test("the review's columns lead from the gross to the net pay, also beside arrears of last year", () => {
  const facts = paidBefore(payFacts({ taxCode: "1100L" }), ["2026-03-31", 3_000]);
  const typed = { closedYearArrears: { amount: 2_000 } };
  const { summary } = workedPayment({ ...facts, taxCode: "BR" }, PAYDAY, typed);
  const { columns, ...totals } = runTotals([summary]);
  expect(columns.map((column) => [column, totals[column]])).toEqual([
    ["gross", 3_000],
    ["tax", 1_170.2],
    ["niAmount", 267.5],
    ["pension", 0],
    ["loans", 0],
    ["adjustments", 2_000],
    ["net", 3_562.3],
  ]);
});

test("what is owed to HMRC has the employer's NICs on benefits, as in the list of runs", () => {
  const cover = payBenefit({ category: "medical_insurance", amount: 100 });
  const benefits = { companyCars: [payCar()], benefits: [cover] };
  const entry = payEntry("2027-04-30", 3_000);
  const { payroll } = paid(payFacts({ taxCode: "1257L", ...benefits }), entry);
  // On £850 it is £127.50.
  expect(runTotals([calculatePayrollSummary(payroll)])).toMatchObject({
    hmrc: 1_231.31,
    class1A: 127.5,
  });
  expect(runOverview([{ ...payroll, employee: "ada" }]).hmrc).toBe(1_231.31);
});

test.each([
  [{ statusCode: 409, data: { submissionStatus: "submitting" } }, "sent"],
  [{ statusCode: 409 }, "sent"],
  [{ statusCode: 409, data: { submissionStatus: "draft" } }, "refused"],
  [{ statusCode: 409, code: "BATCH_CORRECTION_WAITS" }, "refused"],
  [{ statusCode: 503, code: "SUBMIT_QUEUE_UNAVAILABLE" }, "retry"],
  [{ statusCode: 0, code: "TIMEOUT" }, "retry"],
])("handing over the FPS fails with %j: %s", (failure, outcome) => {
  expect(sendOutcomeOf(failure)).toBe(outcome);
});

test("a create without an answer leads to the Payroll page, and a refusal names the employee", () => {
  expect(
    createRefusalOf({ statusCode: 0, message: "", unconfirmed: "lookFirst" }, t),
  ).toMatchObject({
    isUncertain: true,
    leadsToPayroll: true,
  });
  const refusal = {
    statusCode: 409,
    code: "X",
    message: "Olmaz. / Not allowed.",
    details: { employee: "Ada Low" },
  };
  expect(createRefusalOf(refusal, t)).toMatchObject({
    error: "Ada Low: Not allowed.",
    leadsToPayroll: false,
  });
});

test("the payments that newer records change are found, also if only the review says something else", () => {
  const reviewed = [workedPayment(ANN, PAYDAY)];
  const changesOf = (change: Partial<typeof ANN>) =>
    changedPayments(reviewed, [workedPayment({ ...ANN, ...change }, PAYDAY)], t).length;
  expect(changesOf({ phone: "0113 496 0000" })).toBe(0);
  expect(changesOf({ taxCode: "D0" })).toBe(1);
  // The salary stays, and the review asks whether it is for the whole month.
  const leavingDetails = { status: true, dateOfLeaving: "2026-10-16" };
  expect(changesOf({ leavingDetails })).toBe(1);
  expect(changedPayments(reviewed, [], t)).toEqual([]);
});
