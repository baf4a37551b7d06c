/** The payrolls of this tax year and the last, as the pay-run wizard and the rules read them. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PaidHours, PayrollAdditions } from "@quorvex/contracts/payroll";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { addDays } from "@quorvex/rules/calendar/days";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import type { Types } from "mongoose";
import { clock } from "../../platform/clock.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import {
  type BasePayroll,
  byEmployee,
  findPayrollsWithBatch,
  type PayrollPath,
  type PayrollsQuery,
  type PayrollWithBatch,
  type StoredPayroll,
} from "./payrollOccupancy.ts";
import { PAID_HOURS_FIELDS, paidHoursOf } from "./paidHours.ts";
import { paidInYears, YTD_FIELDS } from "./priorPayrolls.ts";

const ROW_FIELDS = [
  ...YTD_FIELDS,
  "additions",
  "netSalary",
  "salaryType",
  "salary",
  "hourlyPrice",
  "payment.recordInputs",
  "payment.payTerms",
  "payment.periodsCovered",
  "payment.supplementary",
  "payment.taxCode",
  "payment.taxDeducted",
  "payment.inPeriod",
  "payment.niAggregation",
  "payment.statutoryPaid",
  "payment.overpaidLeave",
  "payment.sickPay.paidDays",
  "payment.sickDays",
  "payment.sickDaysWait",
  "payment.dayPay",
  "payment.weekdays",
  "payment.typedPay",
  "payment.hoursBeforeReduce",
  "payment.sickHoursLeft",
  ...PAID_HOURS_FIELDS,
  "payment.holiday.from",
  "payment.holiday.to",
  "payment.benefitLines",
  "payment.class1Lines",
  "payment.adjustments",
  "payment.netBefore",
  "payment.madeAgainOn",
] as const;

type RowPayroll = StoredPayroll<(typeof ROW_FIELDS)[number]>;

function extrasUsed(additions: PayrollAdditions = {}): RecentPayroll["extrasUsed"] {
  const paid = Object.entries(additions).filter(([, amount]) => Boolean(amount));
  return paid.map(([key]) => key as keyof PayrollAdditions);
}

function olderSickPay({ payment, salaryType, salary }: RowPayroll) {
  const paidDays = payment.sickPay?.paidDays ?? [];
  return salaryType === "hourly" ? { paidDays } : { paidDays, salary };
}

/** On the payday itself, most offices pay what the new run says. */
function netChangeOf({ payment, netSalary }: RowPayroll): number | undefined {
  const { netBefore, madeAgainOn, paymentDate } = payment;
  if (netBefore === undefined || netSalary === undefined) return undefined;
  if (!madeAgainOn || madeAgainOn <= paymentDate) return undefined;
  return sumPounds([netSalary, -netBefore]) || undefined;
}

/** What older desktops compare the phone's hours with: those of then, or what was paid. */
const settledOf = (paidHours?: readonly PaidHours[]): RecentPayroll["settledHours"] =>
  paidHours?.flatMap(({ start: periodStart, hours, entered = hours }) =>
    // What was taken off in part is still open.
    entered < 0 ? [] : { periodStart, hours: entered },
  );

/** Names also the optional fields, so that none is forgotten. */
type Row = { [Field in keyof Required<RecentPayroll>]: RecentPayroll[Field] };

function rowOf({ payroll, batch }: PayrollWithBatch<RowPayroll>): Row {
  const { payment, createdAt, week, month, year } = payroll;
  const id = String(payroll._id);
  const known = paidHoursOf(payroll);
  const paidHours = known?.length ? known : undefined;
  return {
    _id: id,
    payrollId: id,
    paymentDate: payment.paymentDate,
    createdAt,
    week,
    month,
    year,
    period: payment.period ?? null,
    periodsCovered: payment.periodsCovered ?? 1,
    supplementary: payment.supplementary === true,
    taxCode: payment.taxCode,
    basisNonCumulative: payment.basisNonCumulative === true,
    taxDeducted: payment.taxDeducted,
    figuresToDate: { taxablePay: 0, totalTax: 0, ...payroll.figuresToDate },
    NIlettersAndValues: payroll.NIlettersAndValues,
    niLetterBlocks: payroll.niLetterBlocks,
    workplacePostcode: payroll.workplacePostcode,
    workingHours: payroll.workingHours,
    hourlyPrice: payroll.hourlyPrice,
    inPeriod: payment.inPeriod,
    niAggregation: payment.niAggregation,
    statutoryPaid: payment.statutoryPaid,
    overpaidLeave: payment.overpaidLeave,
    benefitLines: payment.benefitLines,
    class1Lines: payment.class1Lines,
    adjustments: payment.adjustments,
    basicPay: payroll.salary,
    netChange: netChangeOf(payroll),
    extrasUsed: extrasUsed(payroll.additions),
    additions: payroll.additions,
    payment: {
      niLiable: payment.niLiable,
      basisNonCumulative: payment.basisNonCumulative,
      directorYtd: payment.directorYtd,
      bik: payment.bik,
      hoursWorked: payment.hoursWorked,
      spbpNIRE: payment.spbpNIRE,
      coveredRange: payment.coveredRange,
    },
    sickDays: payment.sickDays,
    sickDaysWait: payment.sickDaysWait,
    dayPay: payment.dayPay,
    weekdays: payment.weekdays,
    typedPay: payment.typedPay,
    hoursBeforeReduce: payment.hoursBeforeReduce,
    sickHoursLeft: payment.sickHoursLeft,
    hoursPeriod: payment.hoursPeriod,
    timesheetImportId: payment.timesheetImportId,
    paidHours,
    settledHours: payment.settledHours ?? settledOf(paidHours),
    holiday: payment.holiday?.from ? payment.holiday : undefined,
    olderSickPay: payment.sickDays ? undefined : olderSickPay(payroll),
    record: { inputs: payment.recordInputs, terms: payment.payTerms },
    batchId: batch.batchId,
    batchObjectId: String(batch._id),
    submissionStatus: batch.submissionStatus ?? null,
  };
}

function idOf({ payroll }: PayrollWithBatch): Types.ObjectId {
  return payroll._id;
}

/** Falls back to the creation second encoded in the ObjectId. */
function madeAt({ createdAt, _id }: BasePayroll): number {
  return (createdAt ?? _id.getTimestamp()).getTime();
}

/** By payday, then in the order in which they were made. */
export function inOrder(
  { payroll: a }: PayrollWithBatch,
  { payroll: b }: PayrollWithBatch,
): number {
  const [dayA, dayB] = [a.payment.paymentDate, b.payment.paymentDate];
  if (dayA !== dayB) return dayA < dayB ? -1 : 1;
  return madeAt(a) - madeAt(b);
}

/** The start of the history given to the rules: the first day of last tax year. */
export function historyStart(today: Day): Day {
  return taxYearFromStart(taxYearOf(today).startYear - 1).start;
}

async function paidSince<Path extends PayrollPath = never>(
  from: Day,
  companyId: AnyId,
  employeeIds: readonly AnyId[],
  select?: PayrollsQuery<Path>["select"],
): Promise<Map<string, PayrollWithBatch<StoredPayroll<Path>>[]>> {
  const filter = {
    ...paidInYears(taxYearOf(from).startYear),
    "payment.paymentDate": { $gte: from },
  };
  const pairs = await findPayrollsWithBatch({ companyId, employeeIds, select, filter });
  return byEmployee(pairs.toSorted(inOrder), ({ payroll }) => payroll.employee);
}

/** A weekly-paid employee has about 100 payrolls, and nobody compares the earlier ones with the record. */
function withLastRecord(rows: readonly Row[]): Row[] {
  const last = rows.findLast(({ supplementary }) => !supplementary);
  return rows.map((row) => (row === last ? row : { ...row, record: undefined }));
}

/** Every employee's payrolls since the start of last tax year, oldest first, drafts among them. */
export async function getRecentPayrolls(
  companyId: AnyId,
  employeeIds: readonly AnyId[],
  today: Day = clock.today(),
): Promise<Map<string, RecentPayroll[]>> {
  const pairs = await paidSince(historyStart(today), companyId, employeeIds, ROW_FIELDS);
  const rowsOf = (id: AnyId) => withLastRecord((pairs.get(String(id)) ?? []).map(rowOf));
  return new Map(employeeIds.map((id) => [String(id), rowsOf(id)]));
}

/** Almost every current employee was paid within this many days. */
const USUAL_GAP_DAYS = 62;

/** The last of each employee's recent payrolls. */
export async function getLatestPayrolls(
  companyId: AnyId,
  employeeIds: readonly AnyId[],
  today: Day = clock.today(),
): Promise<Map<string, RecentPayroll | null>> {
  // A weekly-paid employee has about 100 payrolls, so read only the newest dates, then the last payroll in
  // full.
  const newest = await paidSince(addDays(today, -USUAL_GAP_DAYS), companyId, employeeIds);
  const others = employeeIds.filter((id) => !newest.has(String(id)));
  const older = await paidSince(historyStart(today), companyId, others);
  const last = [...newest.values(), ...older.values()]
    .flatMap((pairs) => pairs.slice(-1))
    .map(idOf);
  const filter = { _id: { $in: last } };
  const pairs = await findPayrollsWithBatch({ companyId, employeeIds, select: ROW_FIELDS, filter });
  const rows = new Map(pairs.map((pair) => [String(pair.payroll.employee), rowOf(pair)]));
  return new Map(employeeIds.map((id) => [String(id), rows.get(String(id)) ?? null]));
}
