/**
 * Detects runs whose aggregated NICs no longer match what linked companies paid the same people. That happens
 * after concurrent runs, or when companies are linked, unlinked or transferred to another agent.
 */
import type { LinkedPayment, NiPeers } from "@quorvex/contracts/niAggregation";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { StoredDate } from "@quorvex/contracts/employee";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { openingForTaxYear } from "@quorvex/rules/employment/openingYtd";
import { aggregateNic, countedPeers } from "@quorvex/rules/ni/aggregateNic";
import type { AggregationInput } from "@quorvex/rules/ni/aggregationInput";
import { linkedActive } from "@quorvex/rules/ni/aggregationState";
import { sumInPeriod } from "@quorvex/rules/pay/samePeriod";
import { isYes } from "@quorvex/rules/rti/finalSubmission";
import { idText } from "@quorvex/rules/rti/fieldText";
import { getConfig } from "@quorvex/rules/taxYear/taxYearConfig";
import { associatedPayrolls } from "../../../workforce/niAssociation/associatedPayrolls.ts";
import { basisKey } from "../../../workforce/niAssociation/linkedRows.ts";
import { getRecentPayrolls } from "../../../workforce/payrollHistory/recentPayrolls.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { isPayment, type PaidEmployee, paidEmployees, type RunFacts } from "./runFacts.ts";
import { pick } from "../../../platform/database/pick.ts";

/**
 * A payment whose aggregation is to be checked, with the basis that was stored when it was
 * calculated.
 */
interface Tested extends PaidEmployee {
  payDay: Day;
  /** The keys of the linked payrolls that its NICs were calculated from. */
  restsOn: readonly string[];
}

/** Skips payments that are exempt from aggregation. */
function testedOf(facts: RunFacts): Tested[] {
  // A payroll with a stored basis is tested even if its company no longer belongs to a group.
  // Otherwise NICs aggregated before the companies were unlinked would go unnoticed.
  const isLinked = Boolean(facts.company.niAssociation?.groupId);
  return paidEmployees(facts).flatMap(({ payroll, employee }) => {
    const { niAggregation, paymentDate } = payroll.payment;
    const payDay = toYmd(paymentDate);
    const { payrollIds, skipped } = niAggregation ?? {};
    const isTested = isPayment(payroll) && !skipped && (isLinked || payrollIds !== undefined);
    // A payment without a readable payday is left out, since the tax year and the linked payments
    // are looked up by that day.
    return isTested && payDay ? [{ payroll, employee, payDay, restsOn: payrollIds ?? [] }] : [];
  });
}

function isMadeBefore(
  { createdAt }: { createdAt?: StoredDate | null },
  payroll: { createdAt: StoredDate },
): boolean {
  // A record without a creation time counts as made in 1970, so before any payroll. Two records
  // with the same time are not before each other.
  return new Date(createdAt ?? 0) < new Date(payroll.createdAt);
}

/**
 * Leaves out the payments of this run. Two of them can be one person's: each was worked out on its own, and the wizard said
 * so.
 */
function withoutRun(
  peers: ReadonlyMap<string, NiPeers>,
  { payrolls }: RunFacts,
): Map<string, NiPeers> {
  // A row without a payrollId can't be matched to this run, so it stays. The result is a new map;
  // the one passed in keeps its rows.
  const inRun = new Set(payrolls.map(({ _id }) => idText(_id)));
  const isOutside = ({ payrollId = "" }: LinkedPayment) => !inRun.has(payrollId);
  return new Map(
    [...peers].map(([id, { records, rows }]) => [id, { records, rows: rows.filter(isOutside) }]),
  );
}

/** Linked payrolls that were themselves calculated from this run's payrolls, as "id key". */
async function restingOnRun(
  tested: readonly Tested[],
  peers: ReadonlyMap<string, NiPeers>,
): Promise<Set<string>> {
  // Payrolls refer to their basis by these keys, not by plain ids, so the query has to use the
  // same form.
  const keys = tested.map(({ payroll }) => basisKey(payroll._id));
  const linked = [...peers.values()].flatMap(({ rows }) =>
    rows.flatMap((row) => row.payrollId ?? []),
  );
  if (linked.length === 0) return new Set();
  const later = await pick(Payrolls, ["payment.niAggregation.payrollIds"]).find({
    _id: { $in: linked },
    "payment.niAggregation.payrollIds": { $in: keys },
  });
  // One linked payroll can rest on several others and gives a pair for each. If B rests on k1 and
  // k9, the set gets "B k1" and "B k9". Pairs with keys from outside this run do no harm, because
  // isStale looks up only the keys of tested payrolls.
  return new Set(
    later.flatMap(({ _id, payment }) =>
      (payment.niAggregation?.payrollIds ?? []).map((key) => `${String(_id)} ${key}`),
    ),
  );
}

/**
 * What isStale needs besides the payment itself. Without `peers` the employee is treated as having
 * no linked payments.
 */
interface LinkedFacts {
  peers?: NiPeers;
  /** The employee's payrolls at this company. */
  own: readonly RecentPayroll[];
  /**
   * Shared by all employees of the run; each entry names both payrolls, so they can't be confused.
   */
  resting: ReadonlySet<string>;
}

function inputNow(
  { payroll, employee, payDay }: Tested,
  { own }: LinkedFacts,
  { rates }: RunFacts,
): Omit<AggregationInput, "peers"> {
  const { payment, NIlettersAndValues } = payroll;
  const { inPeriod, samePeriodBasis, payFreq: freq } = payment;
  // Only what existed when this payroll was made may count as earlier pay. The payroll itself may
  // be among the employee's recent ones and would otherwise be counted twice.
  const earlier = own.filter(
    (one) => one._id !== idText(payroll._id) && isMadeBefore(one, payroll),
  );
  const samePeriod = new Set(samePeriodBasis?.payrollIds.map((id) => idText(id)));
  // Only a supplementary payment with a stored basis adds to earlier pay of its period. For others
  // ownEarlier is null, not a sum of zero.
  const isExtra = payment.supplementary === true && samePeriod.size > 0;
  // Rebuilds the input of the NIC calculation from what was stored with the payment, so that a
  // difference in the result comes from the linked payments. The letter used in the period goes
  // first; the employee's present category is a late fallback, because it may have changed since.
  return {
    employee,
    payDay,
    freq,
    gross: inPeriod?.nicEarnings ?? 0,
    category: inPeriod?.letter || NIlettersAndValues?.niLetter || employee.nicCategory || "A",
    periods: payment.periodsCovered ?? 1,
    nic: getConfig(taxYearOf(payDay).label, rates).nic,
    own: earlier,
    ownEarlier: isExtra ? sumInPeriod(earlier.filter(({ _id }) => samePeriod.has(_id))) : null,
    ownEarlierLetter: inPeriod?.letter ?? null,
    openingYtd: openingForTaxYear(employee, payDay) !== null,
  };
}

function isStale(tested: Tested, linked: LinkedFacts, facts: RunFacts): boolean {
  const { payroll, employee, restsOn } = tested;
  const { peers = { records: [], rows: [] }, resting } = linked;
  const input = inputNow(tested, linked, facts);
  const key = basisKey(payroll._id);
  const wasMadeBefore = (row: LinkedPayment) => isMadeBefore(row, payroll);
  // A later linked payroll that was calculated from this one is left out: it has already counted
  // this payment, and counting it here too would make the two wait for each other. Say P is made
  // at 10:00 and linked L at 10:05. If L rests on P, L is ignored. If it doesn't, neither counted
  // the other, so L goes in and can make P stale.
  const isBefore = (row: LinkedPayment) =>
    wasMadeBefore(row) || !resting.has(`${row.payrollId} ${key}`);
  const now = aggregateNic({ ...input, peers: { ...peers, rows: peers.rows.filter(isBefore) } });
  // If the aggregation can't be worked out now, the stored result can't be confirmed either, so
  // the payroll counts as stale.
  if (now?.error) return true;
  // Both lists are sorted before they are compared, so the order in which linked payments were
  // found doesn't matter.
  const keysNow = (now?.basis.payrollIds ?? []).map(basisKey).toSorted();
  if (keysNow.join() !== restsOn.toSorted().join()) return true;

  // The basis is unchanged at this point; what remains is whether the aggregation flag fits the
  // link. This view is stricter than the one above: it leaves out every linked row made after this
  // payroll, even one that doesn't rest on it.
  const then = { ...input, peers: { ...peers, rows: peers.rows.filter(wasMadeBefore) } };
  const isLinkedNow = now !== null || linkedActive({ ...then, peers: countedPeers(then).peers });
  const { aggregatedEarnings } = payroll.payment;
  // The record's own flag is for somebody with several jobs at this employer.
  return isLinkedNow
    ? !isYes(aggregatedEarnings)
    : isYes(aggregatedEarnings) && employee.aggregatedEarnings !== true;
}

/** The ids of the employees whose payroll must be recreated. */
export async function aggregationStale(facts: RunFacts): Promise<string[]> {
  const { company } = facts;
  const tested = testedOf(facts);
  // The earliest payday of the run, so that one query reaches back far enough for each tested
  // payment. Without a tested payment the database isn't queried at all.
  const [firstPayday] = tested.map(({ payDay }) => payDay).toSorted();
  if (!firstPayday) return [];
  const employees = tested.map(({ employee }) => employee);
  // Has to finish before the two queries below: its keys decide whose own payrolls are loaded, and
  // its rows which linked payrolls are looked at.
  const peers = withoutRun(await associatedPayrolls(company, employees, firstPayday), facts);
  const [recent, resting] = await Promise.all([
    getRecentPayrolls(company._id, [...peers.keys()], firstPayday),
    restingOnRun(tested, peers),
  ]);
  // An employee with two stale payments in the run is returned twice.
  return tested.flatMap((one) => {
    const id = idText(one.employee._id);
    const linked = { peers: peers.get(id), own: recent.get(id) ?? [], resting };
    return isStale(one, linked, facts) ? [id] : [];
  });
}
