/** Everybody who is owed pay and isn't in the pay run: once each, by the reason that says most. */
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { type Candidate, isTicked, rowSelectable } from "../run/selection.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import type { T } from "../texts.ts";
import { hoursNotPaid } from "./hoursNotPaid.ts";
import { leavePayGoesOn } from "./leavePayGoesOn.ts";
import type { LeftOut } from "./leftOut.ts";
import { notPayable } from "./notPayable.ts";
import { notTicked } from "./notTicked.ts";
import { openDirectors } from "./openDirectors.ts";
import { withoutBasicPay } from "./withoutBasicPay.ts";

function unnamed(candidates: readonly Candidate[], named: readonly LeftOut[]): Candidate[] {
  const ids = new Set(named.map(({ id }) => id));
  return candidates.filter(({ id }) => !ids.has(id));
}

type Run = Pick<
  PayrollRun,
  | "candidates"
  | "ticks"
  | "imports"
  | "paymentDate"
  | "worked"
  | "preselectedEmployeeId"
  | "finalChoice"
>;

export function findLeftOut(
  { candidates, ticks, imports, paymentDate, worked, preselectedEmployeeId, finalChoice }: Run,
  t: T,
) {
  const inRun = new Set(worked.map(({ row }) => row.id));
  const leftOut = candidates.filter((one) => !inRun.has(one.id) && !isTicked(one, ticks));
  // Step 1 has the reason beside the name. A run for one person leaves the others out by choice.
  const frequencies = worked.flatMap(({ row, facts }) =>
    preselectedEmployeeId || row.supplementary || row.pal
      ? []
      : (normaliseFreq(facts?.payrollType) ?? []),
  );
  const paidRun = { paymentDate, frequencies };
  const blocked = notPayable(leftOut, paidRun, t);
  const payable = unnamed(leftOut, blocked);
  const basis = finalChoice === "none" ? undefined : worked[0]?.basis;
  const forgotten = notTicked(payable, worked, paidRun, t);
  const directors = basis ? openDirectors(payable, forgotten, basis, t) : [];
  const others = unnamed(payable, directors);
  const withHours =
    frequencies.length > 0 ? hoursNotPaid(others, { imports, worked }, paidRun, t) : [];
  const named = new Set([...directors, ...withHours].map(({ id }) => id));
  const due = [
    ...directors,
    ...withHours,
    ...forgotten.filter(({ id }) => !named.has(id)),
    ...blocked,
  ];
  const ids = new Set(due.filter(({ canAdd }) => canAdd).map(({ id }) => id));
  return {
    due,
    addable: payable.filter((one) => ids.has(one.id) && rowSelectable(one)),
    unpaid: withoutBasicPay(leftOut, paymentDate, t, candidates),
    leavers: leavePayGoesOn(leftOut, paymentDate, t),
  };
}
