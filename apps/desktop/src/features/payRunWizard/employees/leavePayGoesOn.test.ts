import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, leaveFrom, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";
import {
  opened,
  paydayMoved,
  recordsChanged,
  rowsPrepared,
  ticked,
  typed,
} from "../run/runState.ts";
import { candidateOf } from "../run/selection.ts";
import { texts } from "../texts.ts";
import { leavePayGoesOn } from "./leavePayGoesOn.ts";

const left = (dateOfLeaving: Day, reasonForLeaving: "RES" | "DTH" = "RES") => ({
  leavingDetails: { status: true, dateOfLeaving, reasonForLeaving },
});
/** A salary of £3,000 a month. */
const mother = (lastDay: Day, change: Partial<PayrollCreateRow> = {}) =>
  payFacts({ statutoryMaternityPay: leaveFrom("2026-10-19", 39), ...left(lastDay), ...change });

/** The record after this payment, accepted by HMRC. */
function after(facts: PayrollCreateRow, payday: Day): PayrollCreateRow {
  const worked = workedPayment(facts, payday);
  if (!worked.payment) throw new Error(`not paid on ${payday}: ${worked.refusal?.text}`);
  const { leavingDetails } = worked.payment.payroll;
  const isFinal = !facts.palInfo && Boolean(leavingDetails);
  return {
    ...facts,
    recentPayrolls: [...facts.recentPayrolls, recentPayrollOf(worked.payment)],
    ...(isFinal && {
      palInfo: {
        leavingDate: leavingDetails?.dateOfLeaving as Day,
        finalPayDate: payday,
        finalAccepted: true,
        leavingDateReported: true,
        leaverFpsAvailable: false,
      },
    }),
  };
}

const named = (facts: PayrollCreateRow, payday: Day) =>
  leavePayGoesOn([candidateOf(asSent(facts), payday)], payday, texts.en).map(
    ({ advice }) => advice,
  );

const PAYDAYS = [
  "2026-11-30",
  "2026-12-31",
  "2027-01-29",
  "2027-02-26",
  "2027-03-31",
  "2027-04-30",
  "2027-05-28",
  "2027-06-30",
  "2027-07-30",
];

test("a mother who leaves is named on each payday until her last week is paid, once for each day", () => {
  const final = workedPayment(mother("2026-10-23"), "2026-10-30");
  // 12 of October's 22 working days, and SMP for 18 days: two weeks of 623.08 and 4 days.
  expect(final.summary).toMatchObject({ basicPay: 1636.36, grossSalaryForTax: 3238.57 });
  let facts = after(mother("2026-10-23"), "2026-10-30");
  let lastPaid = "2026-11-05";
  for (const payday of PAYDAYS) {
    expect(named(facts, payday)).toEqual([
      expect.stringMatching(/^Statutory Maternity Pay goes on unless, after the birth, they work/u),
    ]);
    const worked = workedPayment(facts, payday);
    expect(worked.row.pal).toEqual({ type: "regular" });
    expect(worked.summary?.basicPay).toBe(0);
    expect(warningTexts(worked)).toEqual([]);
    const { smp } = worked.payment?.payroll.payment.statutoryPaid ?? {};
    expect(smp?.from).toBe(addDays(lastPaid, 1));
    lastPaid = smp?.to ?? "";
    facts = after(facts, payday);
    expect(named(facts, payday)).toEqual([]);
  }
  expect(lastPaid).toBe("2027-07-18");
  expect(named(facts, "2027-08-31")).toEqual([]);
});

const notAccepted = (facts: PayrollCreateRow): PayrollCreateRow => ({
  ...facts,
  palInfo: facts.palInfo && { ...facts.palInfo, finalAccepted: false },
});
const father = (start: Day) =>
  payFacts({ statutoryPaternityPay: leaveFrom(start, 2), ...left("2026-10-30") });
const endedOn = (facts: PayrollCreateRow, endDate: Day): PayrollCreateRow => ({
  ...facts,
  statutoryMaternityPay: { ...facts.statutoryMaternityPay, endDate },
});
/** The baby is due in the first week of the leave. */
const onLeaveFrom = (start: Day) =>
  after(mother("2026-10-23", { statutoryMaternityPay: leaveFrom(start, 39) }), "2026-10-30");
const NOT_NAMED = /^$/u;
const resigned = after(mother("2026-10-23"), "2026-10-30");

test.each<[string, PayrollCreateRow, Day, RegExp]>([
  ["until HMRC has the final payment", notAccepted(resigned), "2026-11-30", /^HMRC must accept/u],
  [
    "with another kind of leave",
    after(father("2026-10-26"), "2026-10-30"),
    "2026-11-30",
    /^Statutory Paternity Pay .* when they qualified for it/u,
  ],
  ["not before her own payday", resigned, "2026-11-13", NOT_NAMED],
  ["not with leave pay that has ended", endedOn(resigned, "2026-11-01"), "2026-11-30", NOT_NAMED],
  [
    "not with a leave that had yet to begin",
    after(father("2026-11-09"), "2026-10-30"),
    "2026-11-30",
    NOT_NAMED,
  ],
  [
    "with maternity leave that begins later",
    onLeaveFrom("2027-02-01"),
    "2027-02-26",
    /^Statutory Maternity Pay/u,
  ],
  [
    "not if she left before the qualifying week",
    onLeaveFrom("2027-02-08"),
    "2027-02-26",
    NOT_NAMED,
  ],
  [
    "not after a death",
    after(mother("2026-10-23", left("2026-10-23", "DTH")), "2026-10-30"),
    "2026-11-30",
    NOT_NAMED,
  ],
  [
    "not without a leave",
    after(payFacts(left("2026-10-23")), "2026-10-30"),
    "2026-11-30",
    NOT_NAMED,
  ],
])("a leaver is named %s", (_when, facts, payday, said) => {
  expect(named(facts, payday).join("\n")).toMatch(said);
});

test("the kind of the payment follows the record, unless somebody chose another", () => {
  const sent = asSent(resigned);
  const prepared = rowsPrepared(ticked(opened([sent], "2026-11-30"), sent._id, "normal"));
  const kindOf = ({ rows }: typeof prepared) => rows[0]?.pal?.type;
  expect(kindOf(prepared)).toBe("regular");
  const ended = [asSent(endedOn(resigned, "2026-11-01"))];
  expect(kindOf(recordsChanged(prepared, ended))).toBe("irregular");
  const other = typed(prepared, sent._id, { pal: { type: "irregular" } });
  expect(kindOf(paydayMoved(other, "2026-12-31"))).toBe("irregular");
});
