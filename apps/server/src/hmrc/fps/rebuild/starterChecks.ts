/**
 * Decides, from current data, which payrolls of a run report starter details. HMRC must get them exactly
 * once.
 */
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import { toYmd } from "@quorvex/rules/calendar/days";
import { previousPayFor, starterFpsValues } from "@quorvex/rules/employment/newStarter";
import { decideStarters, startingPayrolls } from "@quorvex/rules/employment/starterReport";
import { toPenny } from "@quorvex/rules/money/pounds";
import { firstDayToReport, isTooFarAhead } from "@quorvex/rules/rti/daysAhead";
import { idText } from "@quorvex/rules/rti/fieldText";
import { findPayrollsWithBatch } from "../../../workforce/payrollHistory/payrollOccupancy.ts";
import { withoutReplaced } from "../../../workforce/payrollHistory/replacedPayrolls.ts";
import { clock } from "../../../platform/clock.ts";
import { OCCUPYING, RESURRECTABLE } from "../../../records/payRuns/payrollBatches.ts";
import { stopNaming } from "./gateCodes.ts";
import {
  isOwedToHmrc,
  isPayment,
  namesOn,
  paidEmployees,
  type RunFacts,
  type RunPayroll,
} from "./runFacts.ts";

/** The starters' payrolls in all runs, without those that a later run has replaced. */
async function historyOfStarters({ company, payrolls, employees }: RunFacts) {
  const starting = startingPayrolls(payrolls, employees);
  const history = await findPayrollsWithBatch({
    companyId: company._id,
    employeeIds: starting.map(({ employee }) => idText(employee)),
    statuses: [...OCCUPYING, ...RESURRECTABLE],
  });
  return withoutReplaced(company._id, history);
}

/** The payrolls with the start as it is recorded now. Their pay stays as it was worked out. */
function withCorrectedStarts(facts: RunFacts): RunPayroll[] {
  const records = new Map(facts.employees.map((employee) => [idText(employee._id), employee]));
  return facts.payrolls.map((payroll) => {
    const employee = records.get(idText(payroll.employee));
    return employee ? { ...payroll, starter: starterFpsValues(employee) ?? {} } : payroll;
  });
}

/** Employees whose tax was calculated with P45 figures that have since been corrected. */
function withOldP45(facts: RunFacts): string[] {
  const old = paidEmployees(facts).filter(({ payroll, employee }) => {
    const { source = "" } = employee.starterType ?? {};
    if (!["p45", "existing"].includes(source) || !isPayment(payroll)) return false;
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

export interface ReportedStarts {
  stopped: null;
  /** The ids of the payrolls whose FPS carries the start. */
  emit: ReadonlySet<string>;
  /** The run's payrolls, with the start that the FPS reports. */
  payrolls: readonly RunPayroll[];
}

/**
 * A run is made again after a correction of a start or a P45, unless HMRC has a later one that includes it in the year to
 * date. Then its pay can't change any more, and the FPS has the corrected start.
 */
export async function checkStarters(
  facts: RunFacts,
): Promise<{ stopped: FpsValidation } | ReportedStarts> {
  const history = await historyOfStarters(facts);
  const decisionsOn = ({ payrolls, employees }: RunFacts) =>
    decideStarters(payrolls, employees, history);
  const asMade = decisionsOn(facts);
  const oldP45 = withOldP45(facts);
  const isOutdated = asMade.changed.length + oldP45.length > 0;
  const isFixed = isOutdated && (await isOwedToHmrc(facts));
  const reported = isFixed ? { ...facts, payrolls: withCorrectedStarts(facts) } : facts;
  const decided = isFixed ? decisionsOn(reported) : asMade;
  const stopped =
    stopNaming("STARTER_EARLIER_UNSENT", decided.earlierUnsent) ??
    stopNaming("STARTER_PENDING", decided.inFlight) ??
    stopNaming("STARTER_CHANGED", decided.changed) ??
    stopNaming("STARTER_P45_CHANGED", isFixed ? [] : oldP45) ??
    stopNaming("STARTER_TOO_FAR_AHEAD", startingTooLate(reported, decided.emit));
  return stopped ? { stopped } : { stopped: null, emit: decided.emit, payrolls: reported.payrolls };
}
