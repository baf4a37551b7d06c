/** Creates and cancels the contribution records of pay runs. */
import type { Employee } from "@quorvex/contracts/employee";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { PensionContribution as ContributionFields } from "@quorvex/contracts/pensionContribution";
import { requiredDay } from "@quorvex/rules/calendar/days";
import { totalContribution } from "@quorvex/rules/pensions/contributionPayments";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import type { AnyId } from "../../../platform/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import {
  type PensionContributionRecord,
  PensionContributions,
} from "../../../records/workforce/pensionContributions.ts";
import { keepRejectedPayments, paymentsToCarry, type PaymentToCarry } from "./carriedPayments.ts";

type Contributor = Pick<Employee, "autoPensionPaid" | "salarySacrifice">;
type PayrollWithPension = Payroll & { _id: Types.ObjectId };

const PAYROLL_FIELDS = [
  "employee",
  "company",
  "month",
  "week",
  "employerPension",
  "deductions.pension",
  "payment.paymentDate",
  "payment.payFreq",
  "payment.period",
  "payment.pensionRelief",
  "payment.empeePenContribnsPaid",
  "payment.empeePenContribnsNotPaid",
];

/** For payrolls that don't say how tax relief was given. */
export function determineContributionType(
  employee: Contributor | undefined,
): ContributionFields["contributionType"] {
  return employee?.salarySacrifice?.pension ? "salary_sacrifice" : "net_pay";
}

function paidAtOnce(total: number, userId: AnyId) {
  return {
    paymentStatus: "paid",
    paymentDetails: {
      paidAmount: total,
      paidDate: new Date(),
      paidBy: userId,
      paymentMethod: "auto_paid",
    },
  };
}

/** Null for a payroll without a contribution. */
function recordOf(
  payroll: PayrollWithPension,
  employee: Contributor | undefined,
  userId: AnyId,
  paymentToCarry: PaymentToCarry,
): PensionContributionRecord | null {
  const { payment } = payroll;
  const { pensionRelief, empeePenContribnsPaid, empeePenContribnsNotPaid } = payment;
  const amounts = {
    // Relief at source is the scheme's to claim: the employer owes what was taken from the pay.
    employeeContribution: pensionRelief?.deducted ?? payroll.deductions?.pension ?? 0,
    employerContribution: payroll.employerPension ?? 0,
  };
  const total = totalContribution(amounts);
  if (total <= 0) return null;
  const payday = requiredDay(payment.paymentDate);
  const record = new PensionContributions({
    ...amounts,
    employee: payroll.employee,
    company: payroll.company,
    payroll: payroll._id,
    year: Number(payday.slice(0, 4)),
    taxYearStart: payment.period?.taxYearStart,
    month: payroll.month,
    week: payroll.week,
    payrollType: payment.payFreq,
    payrollDate: new Date(payday),
    contributionType: pensionRelief?.method ?? determineContributionType(employee),
    fpsData: { empeePenContribnsPaid, empeePenContribnsNotPaid },
    createdBy: userId,
  });
  const paid = employee?.autoPensionPaid
    ? paidAtOnce(total, userId)
    : paymentToCarry(record, total);
  return paid ? record.set(paid, undefined, { merge: true }) : record;
}

/** Inserted in batches, because validating them all at once would block the event loop. */
const RECORDS_AT_ONCE = 200;

/** A record for each of these stored payrolls that has a contribution. They are all of one company. */
export async function createContributions(
  payrolls: readonly PayrollWithPension[],
  userId: AnyId,
): Promise<PensionContributionRecord[]> {
  const [first] = payrolls;
  if (!first) return [];
  const paymentToCarry = await paymentsToCarry(idText(first.company));
  const employees = await Employees.find({ _id: { $in: payrolls.map((one) => one.employee) } })
    .select("autoPensionPaid salarySacrifice")
    .lean();
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  const made: PensionContributionRecord[] = [];
  for (let from = 0; from < payrolls.length; from += RECORDS_AT_ONCE) {
    const records = payrolls
      .slice(from, from + RECORDS_AT_ONCE)
      .flatMap(
        (payroll) =>
          recordOf(payroll, byId.get(idText(payroll.employee)), userId, paymentToCarry) ?? [],
      );
    await PensionContributions.insertMany(records);
    made.push(...records);
  }
  return made;
}

/** Like `createContributions`, for one payroll that has yet to be read. Null if it has no contribution. */
export async function createFromPayroll(
  payrollId: AnyId,
  userId: AnyId,
): Promise<PensionContributionRecord | null> {
  const payroll = await Payrolls.findById(payrollId).select(PAYROLL_FIELDS).lean();
  if (!payroll) throw new Error("Payroll bulunamadı");
  const [contribution = null] = await createContributions([payroll], userId);
  return contribution;
}

/**
 * Call when payrolls are discarded. The records are kept but excluded from sums. Returns the number
 * cancelled.
 */
export async function cancelContributions(payrollIds: readonly AnyId[]): Promise<number> {
  await keepRejectedPayments(payrollIds);
  const { modifiedCount } = await PensionContributions.updateMany(
    { payroll: { $in: payrollIds }, status: "active" },
    { status: "cancelled" },
  );
  return modifiedCount;
}
