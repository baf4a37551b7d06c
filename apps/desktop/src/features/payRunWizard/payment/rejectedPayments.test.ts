import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import { asSent, warningTexts } from "../../../../test/wizardPayments.ts";
import { workedRowsOf } from "../run/newPayRun.ts";
import type { KeptRun } from "../run/madeAgain.ts";
import { madeAgain, opened, paydayMoved, rowsPrepared, typed } from "../run/runState.ts";
import { candidateOf, isBulkSelectable } from "../run/selection.ts";
import { texts } from "../texts.ts";
import { blockingNote } from "./blockingNote.ts";
import type { Facts } from "./runRow.ts";

const t = texts.en;
const OCTOBER = "2026-10-30";
const CHECK_FIRST =
  "First choose “Check again” for the rejected pay run on the Payroll page, even if its error isn't corrected yet. Discard it if nobody was paid.";

interface Story {
  payrollType?: PayFrequency;
  rejected?: Day[];
  needsSameDay?: true;
  isOvertaken?: true;
  isPartlyReplaced?: true;
  netSalary?: number;
  /** A later payment, and the state of its run. */
  later?: [Day, SubmissionStatus];
}

function factsOf({ payrollType = "M1", rejected = [OCTOBER], later, ...more }: Story): Facts {
  const facts = paidBefore(
    payFacts({ payrollType }),
    ...(later ? [[later[0], 3000] as [Day, number]] : []),
  );
  const recentPayrolls = facts.recentPayrolls.map((paid) => ({
    ...paid,
    submissionStatus: later?.[1] ?? null,
  }));
  const rejectedPayments = rejected.map((paymentDate) => ({
    paymentDate,
    range: periodRange(paymentDate, payrollType),
    ...more,
  }));
  return asSent({ ...facts, recentPayrolls, rejectedPayments });
}

test.each<[string, Story, payday: Day, blockedBy: string | null]>([
  ["the next month", {}, "2026-11-27", "30/10/2026"],
  ["the next week", { payrollType: "W1", rejected: ["2026-10-23"] }, OCTOBER, "23/10/2026"],
  ["the oldest is named", { rejected: [OCTOBER, "2026-09-30"] }, "2026-11-27", "30/09/2026"],
  ["a later day of the same period replaces it", {}, "2026-11-03", null],
  ["but not an extra payment", { needsSameDay: true }, "2026-11-03", "30/10/2026"],
  ["the payday itself", { needsSameDay: true }, OCTOBER, null],
  ["the next tax year", { rejected: ["2027-03-31"] }, "2027-04-30", null],
  ["HMRC has a later one", { later: ["2026-11-27", "accepted"] }, "2026-12-31", null],
  ["or is answering it", { later: ["2026-11-27", "pending"] }, "2026-12-31", null],
  [
    "an unsent later one can be made again",
    { later: ["2026-11-27", "ready"] },
    "2026-12-31",
    "30/10/2026",
  ],
  ["HMRC has a colleague's", { isOvertaken: true }, "2026-11-27", null],
])("after a rejected payment: %s", (_case, story, payday, blockedBy) => {
  const candidate = candidateOf(factsOf(story), payday);
  expect(isBulkSelectable(candidate)).toBe(blockedBy === null);
  expect(blockingNote(candidate.flags, t)).toEqual(
    blockedBy && {
      tone: "danger",
      label: `HMRC rejected the payment of ${blockedBy}`,
      why: CHECK_FIRST,
    },
  );
});

test("a run that was paid again in part is made again for the others: “Check again” can't help", () => {
  const { flags } = candidateOf(factsOf({ isPartlyReplaced: true }), "2026-11-27");
  expect(blockingNote(flags, t)?.why).toMatch(
    /^Some people in the rejected pay run .+ Make it again for the others/u,
  );
});

test("whoever is paid anew on the same payday hears that the net pay was another", () => {
  const paid = (bonus: number, story: Story = {}) => {
    const facts = factsOf(story);
    const state = typed(rowsPrepared(opened([facts], OCTOBER, facts._id)), facts._id, { bonus });
    const [worked] = workedRowsOf(state, { ...surroundings, today: OCTOBER });
    return { said: worked && warningTexts(worked, t), netSalary: worked?.summary?.netSalary ?? 0 };
  };
  // A server of the last release doesn't say what it was.
  const { said, netSalary } = paid(300);
  expect(said).toEqual([]);
  expect(paid(300, { netSalary }).said).toEqual([]);
  expect(paid(0, { netSalary }).said).toEqual([
    expect.stringMatching(/^This payment replaces .+ £[\d,.]+ more than now\. If anything/u),
  ]);
});

test("no extra payment is offered either", () => {
  const facts = factsOf({
    needsSameDay: true,
    rejected: ["2026-11-02"],
    later: [OCTOBER, "accepted"],
  });
  expect(candidateOf(facts, "2026-11-04").extraOffer).toBeNull();
  expect(candidateOf({ ...facts, rejectedPayments: [] }, "2026-11-04").extraOffer).not.toBeNull();
});

const surroundings = { rates: config, today: "2026-11-27", t } as const;

test("a wizard that was open when HMRC rejected keeps what was typed, and says it", () => {
  const before = asSent(payFacts());
  const open = rowsPrepared({ ...opened([before], "2026-11-27", before._id) });
  const now = { ...before, rejectedPayments: factsOf({}).rejectedPayments ?? [] };
  const [worked] = workedRowsOf(
    { ...open, candidates: [candidateOf(now, "2026-11-27")] },
    surroundings,
  );
  expect(worked?.refusal).toBeNull();
  expect(worked && warningTexts(worked, t)).toEqual([
    expect.stringMatching(
      /^HMRC rejected the payment of 30\/10\/2026\. First choose “Check again”/u,
    ),
  ]);
});

test("what HMRC can't get any more is made up for in this pay run", () => {
  const facts = factsOf({ isOvertaken: true });
  const state = rowsPrepared({ ...opened([facts], "2026-12-31", facts._id) });
  const [worked] = workedRowsOf(state, { ...surroundings, today: "2026-12-31" });
  expect(worked && warningTexts(worked, t)).toEqual([
    expect.stringMatching(
      /^HMRC rejected the payment of 30\/10\/2026\. HMRC has a later payment, .+ as a bonus/u,
    ),
  ]);
});

const keptRun = (facts: Facts): KeptRun => ({
  _id: "run-1",
  payDate: "2026-11-27",
  finalSubmissionChoice: "none",
  createdAt: "2026-11-27",
  imports: [],
  payments: [
    {
      employeeId: facts._id,
      name: "Ada Low",
      salaryType: "fixed",
      salary: 3000,
      netSalary: 2700,
      additions: { bonus: 350 },
      payment: { paymentDate: "2026-11-27", typedPay: {} },
    },
  ],
});

test("a run that is made again waits for the rejected one, and loses nobody meanwhile", () => {
  const facts = factsOf({});
  const again = madeAgain(keptRun(facts), [facts]);
  for (const state of [again, rowsPrepared({ ...again, step: "employees" })]) {
    expect(state.rows).toMatchObject([{ bonus: 350 }]);
    expect(workedRowsOf(state, surroundings)[0]?.refusal?.text).toMatch(
      /First choose “Check again”/u,
    );
  }
  const checked = { ...facts, rejectedPayments: [] };
  expect(workedRowsOf(madeAgain(keptRun(checked), [checked]), surroundings)[0]?.refusal).toBeNull();
});

test("from the payday on, a run that is made again names the net pay that people can have", () => {
  const facts = asSent(payFacts());
  const state = madeAgain(keptRun(facts), [facts]);
  const saidOn = (today: Day, one = state) =>
    workedRowsOf(one, { ...surroundings, today }).flatMap((worked) => warningTexts(worked, t));
  const said = [
    expect.stringMatching(
      /^The net pay was £2,700\.00 before this pay run was made again, £[\d,.]+ more than now\./u,
    ),
  ];
  expect(saidOn("2026-11-26")).toEqual([]);
  expect(saidOn("2026-11-27")).toEqual(said);
  expect(saidOn("2026-11-28", paydayMoved(state, "2026-11-30"))).toEqual(said);
  const net = workedRowsOf(state, surroundings)[0]?.summary?.netSalary ?? 0;
  const [payment] = keptRun(facts).payments;
  const same = { ...keptRun(facts), payments: payment ? [{ ...payment, netSalary: net }] : [] };
  expect(saidOn("2026-11-27", madeAgain(same, [facts]))).toEqual([]);
});

describe("while a discarded run waits to be made again", () => {
  const waiting = (payrollType: PayFrequency, keptPaydays = ["2026-11-27"]): Facts => ({
    ...asSent(payFacts({ payrollType })),
    keptPaydays,
  });

  test.each<[string, PayFrequency, payday: Day, isBlocked: boolean]>([
    ["the same payday", "M1", "2026-11-27", true],
    ["another payday of the month", "M1", "2026-12-04", true],
    ["the next month", "M1", "2026-12-24", true],
    ["the next week", "W1", "2026-12-04", true],
    ["the next tax year", "M1", "2027-04-30", false],
    ["casual work on the same day", "IR", "2026-11-27", true],
  ])("no other run pays its people: %s", (_case, payrollType, payday, isBlocked) => {
    const candidate = candidateOf(waiting(payrollType), payday);
    expect(isBulkSelectable(candidate)).toBe(!isBlocked);
    const note = blockingNote(candidate.flags, t);
    expect(note?.label ?? null).toBe(isBlocked ? "Entries kept for 27/11/2026" : null);
  });

  test("nor one that is moved to its payday, but “Go on” does, with the bonus", () => {
    const facts = waiting("M1");
    const october = rowsPrepared(opened([facts], "2026-10-30", facts._id));
    const refusalOf = (state: typeof october) =>
      workedRowsOf(state, surroundings)[0]?.refusal?.text;
    expect(refusalOf(october)).toBeUndefined();
    expect(refusalOf(paydayMoved(october, "2026-11-27"))).toMatch(
      /choose “Go on” for the pay run/u,
    );
    const again = madeAgain(keptRun(facts), [facts]);
    for (const state of [again, rowsPrepared({ ...again, step: "employees" })]) {
      expect(state.rows).toMatchObject([{ bonus: 350 }]);
      expect(refusalOf(state)).toBeUndefined();
    }
  });

  test("two runs that wait go through in their order, and none stops itself on another payday", () => {
    const goOnOf = (facts: Facts, payDate: Day) =>
      madeAgain({ ...keptRun(facts), payDate }, [facts]);
    const refusalOf = (state: ReturnType<typeof goOnOf>) =>
      workedRowsOf(state, surroundings)[0]?.refusal?.text;
    const both = waiting("W1", ["2026-11-27", "2026-11-13", "2026-11-20"]);
    expect(refusalOf(goOnOf(both, "2026-11-27"))).toMatch(
      /^Entries kept for 13\/11\/2026\. .+ choose “Go on”/u,
    );
    expect(refusalOf(goOnOf(both, "2026-11-13"))).toBeUndefined();
    const last = goOnOf(waiting("W1"), "2026-11-27");
    for (const state of [last, paydayMoved(last, "2026-12-04"), paydayMoved(last, "2026-11-20")])
      expect(refusalOf(state)).toBeUndefined();
  });

  test("whoever has a later payment with HMRC is paid: this one can't be sent any more", () => {
    const accepted = factsOf({ rejected: [], later: ["2026-12-24", "accepted"] });
    const unsent = factsOf({ rejected: [], later: ["2026-12-24", "ready"] });
    const isPayable = (facts: Facts) =>
      isBulkSelectable(candidateOf({ ...facts, keptPaydays: ["2026-11-27"] }, "2027-01-29"));
    expect([isPayable(accepted), isPayable(unsent)]).toEqual([true, false]);
  });

  test("no extra payment is offered for its payday", () => {
    const accepted = factsOf({ rejected: [], later: ["2026-11-13", "accepted"] });
    expect(candidateOf(accepted, "2026-11-27").extraOffer).not.toBeNull();
    const keptPaydays = ["2026-11-27"];
    expect(candidateOf({ ...accepted, keptPaydays }, "2026-11-27").extraOffer).toBeNull();
  });

  test("a later payment that was made meanwhile doesn't leave the clerk without advice", () => {
    const facts = factsOf({ rejected: [], later: ["2026-12-24", "accepted"] });
    const [worked] = workedRowsOf(madeAgain(keptRun(facts), [facts]), surroundings);
    expect(worked?.refusal?.text).toMatch(
      /^Has a later payroll \(24\/12\/2026\)\. .+ choose “Make again” for it .+ as a bonus, /u,
    );
  });
});
