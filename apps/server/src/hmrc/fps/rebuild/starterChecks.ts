/**
 * Decides, from current data, which payrolls of a run report starter details. HMRC must get them exactly
 * once.
 */
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import { toYmd } from "@quorvex/rules/calendar/days";
import { previousPayFor } from "@quorvex/rules/employment/newStarter";
import {
  decideStarters,
  type StarterDecisions,
  type StarterEmployee,
  startingPayrolls,
  type StarterPayroll,
} from "@quorvex/rules/employment/starterReport";
import { toPenny } from "@quorvex/rules/money/pounds";
import { firstDayToReport, isTooFarAhead } from "@quorvex/rules/rti/daysAhead";
import { idText } from "@quorvex/rules/rti/fieldText";
import { findPayrollsWithBatch } from "../../../workforce/payrollHistory/payrollOccupancy.ts";
import { clock } from "../../../platform/clock.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { OCCUPYING, RESURRECTABLE } from "../../../records/payRuns/payrollBatches.ts";
import { stopNaming } from "./gateCodes.ts";
import { isPayment, namesOn, paidEmployees, type RunFacts } from "./runFacts.ts";

/** The payrolls are those of one run, the employees their records. */
export async function starterDecisions(
  companyId: AnyId,
  payrolls: readonly StarterPayroll[],
  employees: readonly StarterEmployee[],
): Promise<StarterDecisions> {
  const starting = startingPayrolls(payrolls, employees);
  const history = await findPayrollsWithBatch({
    companyId,
    employeeIds: starting.map(({ employee }) => idText(employee)),
    statuses: [...OCCUPYING, ...RESURRECTABLE],
  });
  return decideStarters(payrolls, employees, history);
}

/** Employees whose tax was calculated with P45 figures that have since been corrected. */
function withOldP45(facts: RunFacts): string[] {
  const old = paidEmployees(facts).filter(({ payroll, employee }) => {
    if (employee.starterType?.source !== "p45" || !isPayment(payroll)) return false;
    const { paymentDate, previousPayUsed } = payroll.payment;
    const { pay, tax } = previousPayFor(employee, paymentDate);
    return toPenny(previousPayUsed?.pay) !== pay || toPenny(previousPayUsed?.tax) !== tax;
  });
  const payrolls = old.map(({ payroll }) => payroll);
  return namesOn(payrolls, facts);
}

/** New starters whose date HMRC doesn't take yet (rule 7828), each with the first day on which it does. */
function startingTooLate(facts: RunFacts, emit: ReadonlySet<string>): string[] {
  const today = clock.today();
  return facts.payrolls.flatMap((payroll) => {
    const startDay = emit.has(idText(payroll._id)) ? toYmd(payroll.starter?.startDate) : null;
    if (startDay === null || !isTooFarAhead(startDay, today)) return [];
    return namesOn([payroll], facts).map((name) => `${name} (${firstDayToReport(startDay)})`);
  });
}

/** The payrolls whose FPS carries the start. */
export async function checkStarters(
  facts: RunFacts,
): Promise<{ stopped: FpsValidation } | { stopped: null; emit: ReadonlySet<string> }> {
  const { company, payrolls, employees } = facts;
  const decided = await starterDecisions(company._id, payrolls, employees);
  const stopped =
    stopNaming("STARTER_EARLIER_UNSENT", decided.earlierUnsent) ??
    stopNaming("STARTER_PENDING", decided.inFlight) ??
    stopNaming("STARTER_CHANGED", decided.changed) ??
    stopNaming("STARTER_P45_CHANGED", withOldP45(facts)) ??
    stopNaming("STARTER_TOO_FAR_AHEAD", startingTooLate(facts, decided.emit));
  return stopped ? { stopped } : { stopped: null, emit: decided.emit };
}
