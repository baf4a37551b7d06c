/**
 * Checks that a run must pass before its FPS is sent, in addition to HMRC's schema. Callers rely on the
 * order: the user is shown the first failure.
 */
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import type { PeriodIdentity } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { buildPeriodIdentity } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { fpsPlanOf, plansForTaxYear } from "@quorvex/rules/loans/loanPlans";
import { periodOptsOfPayroll } from "@quorvex/rules/pay/irregularPay";
import { idText } from "@quorvex/rules/rti/fieldText";
import { employeeName } from "../../../workforce/employees/employeeName.ts";
import { findOverlappingRuns } from "../../../workforce/payrollHistory/samePeriodGuard.ts";
import { brokenChains } from "../../../workforce/payrollHistory/yearToDateChain.ts";
import type { Company } from "../../../records/workforce/companies.ts";
import { aggregationStale } from "./aggregationStale.ts";
import {
  changedEmployees,
  changedValidation,
  changedYear,
  changedYearValidation,
} from "./changedRecords.ts";
import { stop, stopNaming, stoppedWith } from "./gateCodes.ts";
import {
  isOwedToHmrc,
  isPayment,
  namesOn,
  payrollsOfFps,
  type RunFacts,
  type RunLinks,
  type RunPayroll,
} from "./runFacts.ts";

type RunCheck = (facts: RunFacts) => FpsValidation | null | Promise<FpsValidation | null>;

function periodNow({ payment }: RunPayroll): PeriodIdentity | null {
  try {
    return buildPeriodIdentity(payment.paymentDate, payment.payFreq, periodOptsOfPayroll(payment));
  } catch {
    return null;
  }
}

function hasMoved(payroll: RunPayroll): boolean {
  const stored = payroll.payment.period;
  if (!stored?.number) return false;
  const { number, taxYear, basis } = periodNow(payroll) ?? {};
  return number !== stored.number || taxYear !== stored.taxYear || basis !== stored.basis;
}

/** Never corrected silently, because the pay was calculated for the stored period. */
const periodsMatch: RunCheck = ({ payrolls }) => {
  const moved = payrolls.filter(hasMoved).map(({ _id }) => idText(_id));
  if (moved.length === 0) return null;
  const texts = {
    tr: "Bordro dönem bilgisi ödeme tarihiyle uyuşmuyor. Bu bordro için “Yeniden yap”ı seçin: girdikleriniz korunur.",
    en: "A payroll's period no longer matches its payment date. Choose “Make again” for this pay run: what you entered is kept.",
  };
  return stoppedWith(texts, `payrolls: ${moved.join(", ")}`);
};

/**
 * A payroll must be recreated after its employee record or the year's figures change, unless HMRC has a later payroll
 * that includes it in the year to date. Then it can't change any more, and is reported as calculated.
 */
export async function recordsChanged(
  facts: Omit<RunFacts, "run"> & { run: RunLinks },
): Promise<FpsValidation | null> {
  const { payrolls, employees, rates } = facts;
  const changed = changedEmployees(payrolls, employees);
  const year = changedYear(payrolls, rates);
  if (changed.length === 0 && !year) return null;
  if (await isOwedToHmrc(facts)) return null;
  return year && changed.length === 0 ? changedYearValidation(year) : changedValidation(changed);
}

const loanPlansInYear: RunCheck = (facts) => {
  const records = new Map(facts.employees.map((employee) => [idText(employee._id), employee]));
  const wrong = facts.payrolls.flatMap((payroll) => {
    const { payment, offPayrollWorker } = payroll;
    const payday = toYmd(payment.paymentDate);
    if (offPayrollWorker === true || payment.occPenInd === true || payday === null) return [];
    const record = records.get(idText(payroll.employee));
    const plan = fpsPlanOf({ paymentDate: payday, payment }, record);
    const { label } = taxYearOf(payday);
    if (plan === "" || plansForTaxYear(label).some((known) => known === plan)) return [];
    const name = employeeName(record ?? {}) || idText(payroll.employee);
    return [`${name} (Plan ${plan.replace(/^0/u, "")}, ${label})`];
  });
  const code = "STUDENT_LOAN_PLAN_NOT_IN_YEAR";
  return wrong.length > 0 ? { ...stop(code, wrong), valid: false, code } : null;
};

async function paidElsewhere(
  { batchId }: RunLinks,
  { _id: company }: Company,
  payrolls: readonly RunPayroll[],
): Promise<RunPayroll[]> {
  const payments = payrolls.map(({ employee, payment }) => ({
    employeeId: idText(employee),
    paymentDate: payment.paymentDate,
    freq: payment.payFreq,
    supplementary: payment.supplementary,
  }));
  const taken = await findOverlappingRuns(company, payments, { excludeBatchIds: [batchId] });
  return payrolls.filter(({ employee }) => taken.has(idText(employee)));
}

/** A rejected run that is sent again must not report a period that has been paid since. */
const periodsAreFree: RunCheck = async (facts) => {
  const { run, company, payrolls } = facts;
  const stopped = await paidElsewhere(run, company, payrolls.filter(isPayment));
  return stopNaming("PERIOD_ALREADY_PAID", namesOn(stopped, facts));
};

async function brokenPayments(
  { batchId }: RunLinks,
  { _id: company }: Company,
  payments: readonly RunPayroll[],
) {
  const { moved, skipped } = await brokenChains(company, batchId);
  return {
    moved: payments.filter(({ _id }) => moved.has(idText(_id))),
    skipped: payments.filter(({ _id }) => skipped.has(idText(_id))),
  };
}

const yearsGoOn: RunCheck = async (facts) => {
  const { run, company, payrolls } = facts;
  const { moved, skipped } = await brokenPayments(run, company, payrolls.filter(isPayment));
  return (
    stopNaming("YEAR_TO_DATE_SKIPPED", namesOn(skipped, facts)) ??
    stopNaming("YEAR_TO_DATE_MOVED", namesOn(moved, facts))
  );
};

/** True if other payrolls have replaced the run since HMRC rejected it. */
export async function isOvertaken(run: RunLinks, company: Company): Promise<boolean> {
  const payments = (await payrollsOfFps(run)).filter(isPayment);
  const { moved, skipped } = await brokenPayments(run, company, payments);
  if (moved.length + skipped.length > 0) return true;
  return (await paidElsewhere(run, company, payments)).length > 0;
}

const aggregationHolds: RunCheck = async (facts) => {
  const stale = new Set(await aggregationStale(facts));
  if (stale.size === 0 || (await isOwedToHmrc(facts))) return null;
  const payrolls = facts.payrolls.filter(({ employee }) => stale.has(idText(employee)));
  return stopNaming("NI_AGGREGATION_CHANGED", namesOn(payrolls, facts));
};

/** These rarely need a query. They come first. */
export const RECORD_CHECKS: readonly RunCheck[] = [periodsMatch, recordsChanged, loanPlansInYear];

/** These read the employees' other payrolls, which is slow for a large run. */
export const HISTORY_CHECKS: readonly RunCheck[] = [periodsAreFree, yearsGoOn, aggregationHolds];

/** The first check that fails, or null. */
export async function firstStop(
  checks: readonly RunCheck[],
  facts: RunFacts,
): Promise<FpsValidation | null> {
  for (const check of checks) {
    // Sequential: a failure makes the later checks unnecessary.
    const stopped = await check(facts);
    if (stopped) return stopped;
  }
  return null;
}
