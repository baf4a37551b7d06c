/** Plans a change of an employee's pay frequency, and applies it if nothing has changed since the plan. */
import type { Employee, PayFrequencyChange } from "@quorvex/contracts/employee";
import type { PayFrequencyPlan, PayFrequencyWarning } from "@quorvex/contracts/payFrequencyPlan";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { benefitAnnualInYear, isPayrolledBenefitRecord } from "@quorvex/rules/benefits/recordValue";
import { normaliseFreq, overlaps } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import {
  expectedRevOf,
  frequencyEntry,
  type FrequencyObjection,
  frequencyObjection,
  type FrequencyRequest,
} from "@quorvex/rules/employment/payFrequencyChange";
import { planPayFrequency, rescaledHours } from "@quorvex/rules/employment/payFrequencyPlan";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { sickActiveOn } from "@quorvex/rules/statutory/sickAbsences";
import { idText } from "@quorvex/rules/rti/fieldText";
import { withEndedSickness } from "../../payrollHistory/endedSickness.ts";
import { findPayrollsWithBatch } from "../../payrollHistory/payrollOccupancy.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { EmployeeBenefits } from "../../../records/workforce/employeeBenefits.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { OCCUPYING, RESURRECTABLE } from "../../../records/payRuns/payrollBatches.ts";
import { isLocked, noPayRunSince } from "../employeeRunLock.ts";
import type { StoredEmployee } from "../employeeToClient.ts";

/** A refusal with only a code; clients supply the message. */
export interface PayFrequencyError {
  ok: false;
  status: 400 | 409;
  code: "REV_REQUIRED" | "INVALID_FREQUENCY" | "RUN_IN_PROGRESS" | FrequencyObjection["code"];
  /** The warnings that the user still has to acknowledge. */
  missing?: PayFrequencyWarning["code"][];
  plan?: PayFrequencyPlan;
}

/** True if the employee is on statutory leave or sick today. */
function hasStatutoryPay(employee: Employee, today: Day): boolean {
  const isOnLeave = LEAVE_TYPES.some((type) => {
    const record = employee[type.record];
    const days = record?.status === true ? leaveRange(type.key, record) : null;
    return overlaps(days, { start: today, end: today });
  });
  return isOnLeave || sickActiveOn(employee.statutorySickPay, today);
}

/** The year of each yearly benefit that this tax year's payrolls still take. */
async function annualBenefitYears(employee: AnyId, today: Day): Promise<number[]> {
  const { startYear } = taxYearOf(today);
  const benefits = await EmployeeBenefits.find({ employee, paymentFrequency: "annual" }).lean();
  return benefits
    .filter(isPayrolledBenefitRecord)
    .filter((benefit) => benefitAnnualInYear(benefit, { startYear }) > 0)
    .map(() => startYear);
}

export async function planChange(
  employee: StoredEmployee,
  to: PayFrequency,
  today: Day,
): Promise<PayFrequencyPlan> {
  const { _id, companyId } = employee;
  const [paid, benefitYears, [current = employee]] = await Promise.all([
    findPayrollsWithBatch({
      companyId: idText(companyId),
      employeeIds: [_id],
      statuses: [...OCCUPYING, ...RESURRECTABLE],
    }),
    annualBenefitYears(_id, today),
    withEndedSickness(idText(companyId), [employee], today),
  ]);
  return planPayFrequency({
    employee,
    to,
    payments: paid.map(({ payroll }) => payroll.payment),
    statutoryActive: hasStatutoryPay(current, today),
    annualBenefitYears: benefitYears,
    today,
  });
}

export interface FrequencyChanged {
  ok: true;
  employee: StoredEmployee;
  plan: PayFrequencyPlan;
  entry: PayFrequencyChange;
  /** Each payroll spreads what is left of a benefit, so the change has nothing to store. */
  benefits: never[];
  benefitsError: null;
}

export interface ChangeOfFrequency {
  employee: StoredEmployee;
  /** The request's body. */
  request: FrequencyRequest & { to?: unknown };
  changedBy: string;
  today: Day;
}

function refused(
  status: PayFrequencyError["status"],
  code: PayFrequencyError["code"],
  rest: Pick<PayFrequencyError, "missing" | "plan"> = {},
): PayFrequencyError {
  return { ok: false, status, code, ...rest };
}

/** Compare-and-set on every input of the plan, including the run lock. */
async function write(
  { _id, payrollType, hoursTotal, salaryType }: StoredEmployee,
  { from, to, rev }: PayFrequencyPlan,
  entry: PayFrequencyChange,
): Promise<StoredEmployee | null> {
  // Beside a salary they pay nothing, so the plan doesn't name them. After a change to hourly pay they would.
  const hours = rescaledHours({ hoursTotal, salaryType: "hourly" }, from, to);
  const asRead = {
    payrollType: payrollType ?? null,
    hoursTotal: hoursTotal ?? null,
    salaryType: salaryType ?? null,
  };
  return Employees.findOneAndUpdate(
    { _id, ...asRead, ...noPayRunSince({ payrollRev: rev }) },
    {
      $set: { payrollType: to, payrollRev: rev + 1, ...(hours && { hoursTotal: hours.after }) },
      $push: { payrollTypeHistory: entry },
    },
    { returnDocument: "after" },
  ).lean<StoredEmployee>();
}

/** Lost a race: a pay run is being created, or there is a change that the user must review first. */
async function overtaken(
  { employee, today }: ChangeOfFrequency,
  to: PayFrequency,
): Promise<PayFrequencyError> {
  const now = (await Employees.findById(employee._id).lean<StoredEmployee>()) ?? employee;
  return isLocked(now)
    ? refused(409, "RUN_IN_PROGRESS")
    : refused(409, "STALE_PLAN", { plan: await planChange(now, to, today) });
}

/** Recomputes the plan and applies it. The client sends only the revision that its user reviewed. */
export async function applyChange(
  change: ChangeOfFrequency,
): Promise<FrequencyChanged | PayFrequencyError> {
  const { employee, request, changedBy, today } = change;
  const to = normaliseFreq(request.to);
  if (expectedRevOf(request) === null) return refused(400, "REV_REQUIRED");
  if (to === null) return refused(400, "INVALID_FREQUENCY");
  if (isLocked(employee)) return refused(409, "RUN_IN_PROGRESS");
  const plan = await planChange(employee, to, today);
  const objection = frequencyObjection(plan, request);
  if (objection) {
    const { code, ...rest } = objection;
    return refused(code === "ACK_REQUIRED" ? 400 : 409, code, { ...rest, plan });
  }
  const entry = frequencyEntry(plan, request, { changedAt: new Date(), changedBy });
  const changed = await write(employee, plan, entry);
  if (!changed) return overtaken(change, to);
  return { ok: true, employee: changed, plan, entry, benefits: [], benefitsError: null };
}

/** Call when the employees' payrolls change: invalidates pay frequency plans that users have open. */
export async function bumpPayrollRev(employeeIds: readonly (AnyId | null)[]): Promise<void> {
  const ids = [...new Set(employeeIds.filter(Boolean).map(String))];
  if (ids.length > 0)
    await Employees.updateMany({ _id: { $in: ids } }, { $inc: { payrollRev: 1 } });
}
