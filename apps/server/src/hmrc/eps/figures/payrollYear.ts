/**
 * One tax year of a company's payrolls, summed by the database: a large employer has more payrolls than the
 * API can hold in memory.
 */
import type { StatutoryType } from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { FiguresToDate, PayrollPayment } from "@quorvex/contracts/payroll";
import { taxMonth, taxMonthEnd, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { FREQS } from "@quorvex/rules/calendar/payPeriods";
import { penceOf, poundsOf } from "@quorvex/rules/money/pounds";
import { periodThresholds } from "@quorvex/rules/ni/niThresholds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { nearestConfig } from "@quorvex/rules/taxYear/taxYearConfig";
import { type PipelineStage, Types } from "mongoose";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { pick } from "../../../platform/database/pick.ts";
import {
  OCCUPYING,
  PayrollBatches,
  RESURRECTABLE,
} from "../../../records/payRuns/payrollBatches.ts";
import { BY_PAYDAY, Payrolls } from "../../../records/payRuns/payrolls.ts";
import { replacedRuns } from "../../../workforce/payrollHistory/replacedPayrolls.ts";

export const YTD_FIELD = {
  smp: "smpYTD",
  spp: "sppYTD",
  sap: "sapYTD",
  shpp: "shPPYTD",
  spbp: "spbpYTD",
  spbpNI: "spbpNIREYTD",
  sncp: "sncpYTD",
} as const satisfies Record<StatutoryType, keyof FiguresToDate & keyof PayrollPayment>;

const PERIOD_FIELDS = [
  "smpPeriod",
  "sppPeriod",
  "sapPeriod",
  "shPPPeriod",
  "spbpPeriod",
  "sncpPeriod",
] as const satisfies readonly (keyof PayrollPayment)[];

type Expression = string | number | object;

/** More than any amount. Text and missing values aren't between this and its negative. */
const NO_AMOUNT = 1e12;

function penceIn(amount: Expression): Expression {
  const isAmount = { $and: [{ $gt: [amount, -NO_AMOUNT] }, { $lt: [amount, NO_AMOUNT] }] };
  return { $cond: [isAmount, { $round: [{ $multiply: [amount, 100] }, 0] }, 0] };
}

function isPaid(amount: Expression): Expression {
  return { $gt: [penceIn(amount), 0] };
}

function statutoryToDate(type: StatutoryType): Expression {
  const field = YTD_FIELD[type];
  return { $ifNull: [`$figuresToDate.${field}`, `$payment.${field}`] };
}

/** Each is a year to date of the employment, over all its National Insurance letters. */
const AMOUNTS = {
  tax: "$figuresToDate.totalTax",
  studentLoan: "$figuresToDate.studentLoansTD",
  pgLoan: "$figuresToDate.postgradLoansTD",
  eeNI: "$NIlettersAndValues.empeeContribnsYTD",
  erNI: "$NIlettersAndValues.totalEmpNICYTD",
  payBill: "$NIlettersAndValues.grossEarningsForNICsYTD",
  // Without what the previous software reported.
  class1A: {
    $subtract: ["$payment.bik.class1A.ytd", { $ifNull: ["$payment.bik.opening.class1A", 0] }],
  },
  smp: statutoryToDate("smp"),
  spp: statutoryToDate("spp"),
  sap: statutoryToDate("sap"),
  shpp: statutoryToDate("shpp"),
  spbp: statutoryToDate("spbp"),
  spbpNI: statutoryToDate("spbpNI"),
  sncp: statutoryToDate("sncp"),
} as const satisfies Record<StatutoryType, Expression> & Record<string, Expression>;

type Amount = keyof typeof AMOUNTS;
export const AMOUNT_NAMES = Object.keys(AMOUNTS) as Amount[];

/**
 * Also tests pay above the (higher) primary threshold, because some NI letters have no employer's NICs, and the last
 * payment, because a director's contributions begin only when the year's pay is above the yearly threshold.
 */
function isAboveSecondaryThreshold(startYear: number): Expression {
  const { nic } = nearestConfig(startYear, currentRates());
  const lastEarnings = penceIn("$NIlettersAndValues.grossEarningsForNICsInPd");
  const lastPayment = FREQS.map((freq) => ({
    $and: [
      { $eq: ["$payment.payFreq", freq] },
      { $gt: [lastEarnings, penceOf(periodThresholds(nic, freq).ST)] },
    ],
  }));
  return { $or: [isPaid(AMOUNTS.erNI), isPaid("$NIlettersAndValues.PTtoUELYTD"), ...lastPayment] };
}

/** Years to date of some employees, in pounds. */
export type AmountsToDate = Record<Amount, number>;

/** Summed over the last payroll of every employee. */
export interface YearToDate extends AmountsToDate {
  /** Such a company has no right to the Employment Allowance. */
  onlyPaysDirector: boolean;
}

/** Months are tax months. */
export interface PayrollYear {
  startYear: number;
  acceptedRuns: string[];
  /** The accepted payrolls up to the end of each month that has some, in order. */
  totals: { month: number; upTo: YearToDate }[];
  /** Months with a payment, whatever the run's status. */
  paidMonths: number[];
  /** Months with a run that HMRC has not accepted, and whose people no other run has paid again. */
  unsentMonths: number[];
  statutoryMonths: number[];
  /** The first accepted payday with Northern Ireland's bereavement pay. */
  northernIrelandFrom: Day | undefined;
  /** The first accepted payday with pay for a leave that began before the tax year. */
  earlierLeaveFrom: Day | undefined;
}

function paidIn(startYear: number): Record<string, unknown> {
  const { start, end } = taxYearFromStart(startYear);
  return { "payment.paymentDate": { $gte: start, $lte: end } };
}

function monthsOf(days: Iterable<Day>): number[] {
  const months = new Set([...days].map(taxMonth));
  return [...months].toSorted((a, b) => a - b);
}

/** What one run paid on one day. A leaver-only payroll pays nothing. */
interface RunDay {
  _id: { run?: string; day: Day };
  pays: boolean;
  paysStatutoryPay: boolean;
  paysInNorthernIreland: boolean;
  paysEarlierLeave: boolean;
}

function readRunDays(company: Types.ObjectId, startYear: number): Promise<RunDay[]> {
  const { start } = taxYearFromStart(startYear);
  const pays = { $ne: ["$payment.leaverOnly", true] };
  const paidLeaves = { $objectToArray: { $ifNull: ["$payment.statutoryPaid", {}] } };
  const isEarlier = { $lt: [{ $ifNull: ["$$leave.v.leaveStart", start] }, start] };
  const earlierLeaves = { $filter: { input: paidLeaves, as: "leave", cond: isEarlier } };
  const any = (...conditions: Expression[]) => ({ $max: { $and: [pays, { $or: conditions }] } });
  return Payrolls.aggregate<RunDay>([
    { $match: { company, ...paidIn(startYear) } },
    { $sort: BY_PAYDAY },
    {
      $group: {
        _id: { run: "$multiPayrollId", day: "$payment.paymentDate" },
        pays: { $max: pays },
        paysStatutoryPay: any(...PERIOD_FIELDS.map((field) => isPaid(`$payment.${field}`))),
        paysInNorthernIreland: any(isPaid(AMOUNTS.spbpNI), {
          $gt: ["$payment.spbpNIRE.workplacePostcode", ""],
        }),
        paysEarlierLeave: any({ $gt: [{ $size: earlierLeaves }, 0] }),
      },
    },
  ]).allowDiskUse(true);
}

type MonthSums = Record<Amount | "employees" | "directors", number> & { _id: number };

/**
 * Sums the last payroll of every employee up to the end of each month: the one with the latest payday, and on
 * the same day the one made last. `$max` compares these rows by their first fields.
 */
async function readTotals(
  company: Types.ObjectId,
  { startYear, runs, months }: { startYear: number; runs: string[]; months: readonly number[] },
): Promise<PayrollYear["totals"]> {
  if (months.length === 0) return [];
  const isAbove = isAboveSecondaryThreshold(startYear);
  const isDirector = { $gt: ["$payment.directorYtd.method", ""] };
  const row = {
    day: "$payment.paymentDate",
    madeAt: { $ifNull: ["$createdAt", new Date(0)] },
    payrollId: "$_id",
    ...Object.fromEntries(AMOUNT_NAMES.map((name) => [name, penceIn(AMOUNTS[name])])),
    employees: { $cond: [isAbove, 1, 0] },
    directors: { $cond: [{ $and: [isAbove, isDirector] }, 1, 0] },
  };
  const lastUpTo = (month: number) => ({
    $max: { $cond: [{ $lte: ["$row.day", taxMonthEnd(startYear, month)] }, "$row", null] },
  });
  const sums = [...AMOUNT_NAMES, "employees", "directors"].map(
    (name) => [name, { $sum: `$last.row.${name}` }] as const,
  );
  const stages: PipelineStage[] = [
    {
      $match: {
        company,
        ...paidIn(startYear),
        multiPayrollId: { $in: runs },
        "payment.leaverOnly": { $ne: true },
      },
    },
    { $sort: BY_PAYDAY },
    { $project: { employee: 1, row } },
    {
      $group: {
        _id: "$employee",
        ...Object.fromEntries(months.map((month) => [`upTo${month}`, lastUpTo(month)])),
      },
    },
    { $project: { last: months.map((month) => ({ month, row: `$upTo${month}` })) } },
    { $unwind: "$last" },
    { $match: { "last.row": { $ne: null } } },
    { $group: { _id: "$last.month", ...Object.fromEntries(sums) } },
    { $sort: { _id: 1 } },
  ];
  const found = await Payrolls.aggregate<MonthSums>(stages).allowDiskUse(true);
  return found.map(({ _id: month, employees, directors, ...pence }) => ({
    month,
    upTo: {
      ...(Object.fromEntries(AMOUNT_NAMES.map((name) => [name, poundsOf(pence[name])])) as Record<
        Amount,
        number
      >),
      onlyPaysDirector: employees === 1 && directors === 1,
    },
  }));
}

export async function readPayrollYear(companyId: AnyId, startYear: number): Promise<PayrollYear> {
  const company = new Types.ObjectId(companyId);
  const runDays = await readRunDays(company, startYear);
  const runs = await pick(PayrollBatches, ["batchId", "submissionStatus"])
    .find({
      company,
      batchId: { $in: [...new Set(runDays.flatMap(({ _id }) => _id.run || []))] },
      submissionStatus: { $in: [...OCCUPYING, ...RESURRECTABLE] },
    })
    .sort({ batchId: 1 });
  const statuses = new Map(runs.map((run) => [run.batchId, run.submissionStatus]));
  const inRun = runDays.filter(({ _id }) => statuses.has(_id.run ?? ""));
  const isAccepted = ({ _id }: RunDay) => statuses.get(_id.run ?? "") === "accepted";
  const accepted = inRun.filter((one) => one.pays && isAccepted(one));
  const rejected = runs.filter((run) => RESURRECTABLE.includes(run.submissionStatus ?? null));
  const replaced = await replacedRuns(
    company,
    rejected.map(({ _id }) => _id),
  );
  const isReplaced = new Map(runs.map(({ _id, batchId }) => [batchId, replaced.has(idText(_id))]));
  const isUnsent = (one: RunDay) => !isAccepted(one) && !isReplaced.get(one._id.run ?? "");
  const daysOf = (some: readonly RunDay[]) => some.map(({ _id }) => _id.day);
  const firstOf = (some: readonly RunDay[]) => daysOf(some).toSorted()[0];
  const acceptedRuns = [...new Set(accepted.flatMap(({ _id }) => _id.run ?? []))];
  const months = monthsOf(daysOf(accepted));
  return {
    startYear,
    acceptedRuns,
    totals: await readTotals(company, { startYear, runs: acceptedRuns, months }),
    paidMonths: monthsOf(daysOf(inRun.filter(({ pays }) => pays))),
    unsentMonths: monthsOf(daysOf(inRun.filter(isUnsent))),
    statutoryMonths: monthsOf(daysOf(inRun.filter((one) => one.paysStatutoryPay))),
    northernIrelandFrom: firstOf(accepted.filter((one) => one.paysInNorthernIreland)),
    earlierLeaveFrom: firstOf(accepted.filter((one) => one.paysEarlierLeave)),
  };
}

/** The tax month of each employee's first accepted payroll of the year, by the employee's id. */
export async function readFirstMonths(
  company: AnyId,
  { startYear, acceptedRuns }: PayrollYear,
  employees: readonly Types.ObjectId[],
): Promise<Map<string, number>> {
  const first = await Payrolls.aggregate<{ _id: Types.ObjectId; day: Day }>([
    {
      $match: {
        company: new Types.ObjectId(company),
        ...paidIn(startYear),
        employee: { $in: [...employees] },
        multiPayrollId: { $in: acceptedRuns },
        "payment.leaverOnly": { $ne: true },
      },
    },
    { $sort: BY_PAYDAY },
    { $group: { _id: "$employee", day: { $min: "$payment.paymentDate" } } },
  ]).allowDiskUse(true);
  return new Map(first.map(({ _id, day }) => [String(_id), taxMonth(day)]));
}

/** Cheaper than `readPayrollYear` when only the paid months are needed. */
export async function readPaidMonths(company: AnyId, startYear: number): Promise<number[]> {
  const paid = {
    company: new Types.ObjectId(company),
    ...paidIn(startYear),
    "payment.leaverOnly": { $ne: true },
  };
  const days = await Payrolls.aggregate<{ _id: Day }>([
    { $match: paid },
    { $sort: BY_PAYDAY },
    { $group: { _id: "$payment.paymentDate" } },
  ]).allowDiskUse(true);
  return monthsOf(days.map(({ _id }) => _id));
}

/** The accepted payrolls up to the end of a tax month; undefined if there are none. */
export function acceptedUpTo({ totals }: PayrollYear, month: number): YearToDate | undefined {
  return totals.findLast((one) => one.month <= month)?.upTo;
}
