/** Creates and cancels the contribution records of pay runs. */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { PensionContribution as ContributionFields } from "@quorvex/contracts/pensionContribution";
import { requiredDay } from "@quorvex/rules/calendar/days";
import { totalContribution } from "@quorvex/rules/pensions/contributionPayments";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Types } from "mongoose";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import {
  type PensionContribution,
  PensionContributions,
} from "../../../records/workforce/pensionContributions.ts";
import { keepPayments, paymentsToCarry, type PaymentToCarry } from "./carriedPayments.ts";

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
  "payment.replaces",
];

/** For payrolls that don't say how tax relief was given. */
export function determineContributionType(
  employee: Contributor | undefined,
): ContributionFields["contributionType"] {
  return employee?.salarySacrifice?.pension ? "salary_sacrifice" : "net_pay";
}

interface SharedByRun {
  /** The schema's default values. */
  defaults: PensionContribution;
  createdBy: Types.ObjectId;
  now: Date;
  paymentToCarry: PaymentToCarry;
}

function paidAtOnce(total: number, { createdBy, now }: SharedByRun) {
  return {
    paymentStatus: "paid",
    paymentDetails: {
      paidAmount: total,
      paidDate: now,
      paidBy: createdBy,
      paymentMethod: "auto_paid",
    },
  } as const;
}

function objectId(id: RecordId): Types.ObjectId {
  return new Types.ObjectId(idText(id));
}

/** Empty for a payroll without a contribution. */
function recordOf(
  payroll: PayrollWithPension,
  employee: Contributor | undefined,
  shared: SharedByRun,
): PensionContribution[] {
  const { defaults, createdBy, now, paymentToCarry } = shared;
  const { payment } = payroll;
  const { pensionRelief, empeePenContribnsPaid, empeePenContribnsNotPaid } = payment;
  const amounts = {
    // Relief at source is the scheme's to claim: the employer owes what was taken from the pay.
    employeeContribution: pensionRelief?.deducted ?? payroll.deductions?.pension ?? 0,
    employerContribution: payroll.employerPension ?? 0,
  };
  const total = totalContribution(amounts);
  if (total <= 0) return [];
  const payday = requiredDay(payment.paymentDate);
  const record: PensionContribution = {
    ...defaults,
    ...amounts,
    _id: new Types.ObjectId(),
    employee: objectId(payroll.employee),
    company: objectId(payroll.company),
    payroll: payroll._id,
    year: Number(payday.slice(0, 4)),
    taxYearStart: payment.period?.taxYearStart,
    month: payroll.month,
    week: payroll.week,
    payrollType: payment.payFreq,
    payrollDate: new Date(payday),
    totalContribution: total,
    contributionType: pensionRelief?.method ?? determineContributionType(employee),
    fpsData: { ...defaults.fpsData, empeePenContribnsPaid, empeePenContribnsNotPaid },
    createdBy,
    createdAt: now,
    updatedAt: now,
  };
  const carried = paymentToCarry(record, payroll);
  const paid = employee?.autoPensionPaid ? paidAtOnce(total, shared) : carried;
  if (!paid) return [record];
  return [
    {
      ...record,
      paymentStatus: paid.paymentStatus,
      paymentDetails: { ...record.paymentDetails, ...paid.paymentDetails },
      adjustment: { ...record.adjustment, ...carried?.adjustment },
    },
  ];
}

/** A record for each of these stored payrolls that has a contribution. They are all of one company. */
export async function createContributions(
  payrolls: readonly PayrollWithPension[],
  userId: AnyId,
): Promise<PensionContribution[]> {
  const [first] = payrolls;
  if (!first) return [];
  const paymentToCarry = await paymentsToCarry(idText(first.company), payrolls);
  const employees = await Employees.find({ _id: { $in: payrolls.map((one) => one.employee) } })
    .select("autoPensionPaid salarySacrifice")
    .lean();
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  const shared = {
    defaults: new PensionContributions({ __v: 0 }).toObject(),
    createdBy: new Types.ObjectId(userId),
    now: new Date(),
    paymentToCarry,
  };
  const records = payrolls.flatMap((payroll) =>
    recordOf(payroll, byId.get(idText(payroll.employee)), shared),
  );
  // Like the payrolls: our calculation built these, and validating a thousand would block the event loop.
  if (records.length > 0)
    await PensionContributions.collection.insertMany(records, { ignoreUndefined: true });
  return records;
}

/** Like `createContributions`, for one payroll that has yet to be read. Null if it has no contribution. */
export async function createFromPayroll(
  payrollId: AnyId,
  userId: AnyId,
): Promise<PensionContribution | null> {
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
  await keepPayments(payrollIds);
  const { modifiedCount } = await PensionContributions.updateMany(
    { payroll: { $in: payrollIds }, status: "active" },
    { status: "cancelled" },
  );
  return modifiedCount;
}
