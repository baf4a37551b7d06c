/** The payments of a payslip. They add up to the stored gross pay. */
import type { HourLine } from "@quorvex/contracts/hourLine";
import { PAYROLL_ADDITIONS } from "@quorvex/contracts/payroll";
import { rangesOf } from "../calendar/dayRanges.ts";
import { KIND_TARGET } from "../hours/hourLines.ts";
import { hoursLinePence } from "../hours/hourLinesPence.ts";
import { penceOf, poundsOf, subtractPounds, sumPounds, toPenny } from "../money/pounds.ts";
import { pensionAmounts } from "../pensions/pensionPayments.ts";
import { earlierDaysIn } from "../statutory/lateSickDays.ts";
import { hoursAtRate, inHours, isAmount, rangeText } from "./payslipFormats.ts";
import type { PayslipLine, PayslipPayroll } from "./payslipSource.ts";

/** The statutory payments for leave, each with its field of the payment. */
const LEAVE_PAYMENTS = [
  ["SMP", "smpPeriod"],
  ["SAP", "sapPeriod"],
  ["SNCP", "sncpPeriod"],
  ["ShPP", "shPPPeriod"],
  ["SPBP", "spbpPeriod"],
  ["SPP", "sppPeriod"],
] as const;

export function withoutZeros(lines: readonly PayslipLine[]): PayslipLine[] {
  return lines.filter(({ amount }) => Boolean(amount));
}

function totalOf(lines: readonly PayslipLine[]): number {
  return sumPounds(lines.map(({ amount }) => amount));
}

/**
 * Overtime whose pay an hours file has can be two lines, with rates a penny apart: £100.00 for 7 hours are 3 at £14.28 and 4 at
 * £14.29. The payslip has one line for them, without a rate.
 */
function withoutSplitOvertime(lines: readonly HourLine[]): HourLine[] {
  return lines.reduce<HourLine[]>((found, line) => {
    const last = found.at(-1);
    const isRest =
      last?.kind === "overtime" &&
      line.kind === "overtime" &&
      last.code === line.code &&
      [last, line].every(({ rate, multiplier }) => isAmount(rate) && multiplier === 1) &&
      penceOf(line.rate) - penceOf(last.rate) === 1;
    if (!isRest) return [...found, line];
    const hours = sumPounds([last.hours, line.hours]);
    const whole = { ...last, hours, rate: null, amount: sumPounds([last.amount, line.amount]) };
    return [...found.slice(0, -1), whole];
  }, []);
}

function fromHourLine({ kind, code, hours, rate, multiplier, amount }: HourLine): PayslipLine {
  const atRate = isAmount(rate) ? hoursAtRate : inHours;
  const worked = isAmount(hours) ? atRate(hours, rate ?? 0, multiplier) : "";
  const detail = [code, worked].filter(Boolean).join(" · ");
  return { label: kind, detail, hours: hours ?? undefined, amount };
}

/**
 * What leave has left of an hourly worker's pay. `workingHours` are those of the whole period, so the hours paid
 * follow from the amount. The rate is left out where rounded hours don't lead back to the amount.
 */
function besideLeave(salary: number, { hourlyPrice = 0, payment }: PayslipPayroll): PayslipLine {
  const isAtOneRate = hourlyPrice > 0 && !payment?.hourLines?.length;
  if (!isAtOneRate || salary === 0) return { label: "basicPay", amount: salary };
  const hours = toPenny(salary / hourlyPrice);
  const isExact = hoursLinePence({ hours, rate: hourlyPrice }) === penceOf(salary);
  const detail = isExact ? hoursAtRate(hours, hourlyPrice) : inHours(hours);
  return { label: "basicPay", detail, hours, amount: salary };
}

/** An hourly payroll has a `salary` only if leave reduced its pay. */
function hourlyBasic(payroll: PayslipPayroll): PayslipLine[] {
  const { salary, workingHours = 0, hourlyPrice = 0, payment } = payroll;
  if (isAmount(salary)) return [besideLeave(salary, payroll)];
  const lines = payment?.hourLines ?? [];
  if (lines.length > 0) return lines.filter(({ kind }) => kind === "normal").map(fromHourLine);
  if (!(workingHours > 0 && hourlyPrice > 0)) return [];
  const detail = hoursAtRate(workingHours, hourlyPrice);
  const amount = toPenny(workingHours * hourlyPrice);
  return [{ label: "basicPay", detail, hours: workingHours, amount }];
}

function additionLines({ additions, payment }: PayslipPayroll): PayslipLine[] {
  const lines = (payment?.hourLines ?? []).filter(({ kind }) => kind !== "normal");
  const carried = new Set<string>(lines.map(({ kind }) => KIND_TARGET[kind]));
  const others = PAYROLL_ADDITIONS.filter((label) => !carried.has(label));
  const overtimeHours = payment?.overtimeHours;
  const typed = overtimeHours && { hours: overtimeHours, detail: inHours(overtimeHours) };
  return [
    ...withoutSplitOvertime(lines).map(fromHourLine),
    ...others.map((label) => ({
      label,
      ...(label === "overtimePay" && typed),
      amount: additions?.[label],
    })),
  ];
}

/**
 * The sick pay that is a part of the salary, because the employer keeps paying it in full. Hourly pay has none: sick pay is
 * added to the hours.
 */
function sickPayInSalary({ payment }: PayslipPayroll): number {
  const sick = payment?.sickPay;
  if (!sick || sick.skipped) return 0;
  return poundsOf(Math.max(0, sick.sspPence - sick.deductionPence - sick.grossAdjustPence));
}

function statutoryLines({ payment = {} }: PayslipPayroll): PayslipLine[] {
  const leave = LEAVE_PAYMENTS.map(([, label]) => ({ label, amount: payment[label] }));
  const sick = payment.sickPay;
  if (!sick || sick.skipped) return leave;
  const { sspPence, deductionPence } = sick;
  // The dates are shown only if some of them belong to an earlier payslip.
  const detail = earlierDaysIn(sick).length > 0 && {
    detail: rangesOf(sick.paidDays).map(rangeText).join(", "),
  };
  return [
    { label: "sickAbsence", amount: -poundsOf(deductionPence) },
    { label: "sspPeriod", ...detail, amount: poundsOf(sspPence) },
    ...leave,
  ];
}

/** Payrolled benefits are part of the gross pay, but only those in cash are paid out. */
export function benefitsOf({ payment = {} }: PayslipPayroll): { cash: number; inKind: number } {
  const { benefitLines = [], bik, benefitsTaxedViaPayroll = 0 } = payment;
  if (benefitLines.length === 0 && !bik) return { cash: 0, inKind: benefitsTaxedViaPayroll };
  const periods = (isCash: boolean) =>
    benefitLines.filter(({ cash }) => cash === isCash).map(({ period }) => period);
  return {
    cash: sumPounds(periods(true)),
    inKind: sumPounds([...periods(false), bik?.taxablePeriod]),
  };
}

function pensionLines({ payment = {} }: PayslipPayroll): PayslipLine[] {
  const flex = payment.flexibleDrawdown;
  const lumpSums = [payment.trivialCommutationPayments ?? []].flat();
  return [
    ...lumpSums.map((tcp) => ({
      label: "lumpSum" as const,
      amount: pensionAmounts({ tcp }).grossAdd,
    })),
    { label: "flexDefault", flexType: flex?.type, amount: pensionAmounts({ flex }).grossAdd },
  ];
}

export function paymentLines(payroll: PayslipPayroll): PayslipLine[] {
  const { cash, inKind } = benefitsOf(payroll);
  const extras = withoutZeros([
    ...additionLines(payroll),
    ...statutoryLines(payroll),
    ...pensionLines(payroll),
    { label: "cashBenefits", amount: cash },
    { label: "benefitsInKind", amount: inKind },
  ]);
  const { grossSalary, salary, salaryType } = payroll;
  const restOfGross = (lines: readonly PayslipLine[]) =>
    isAmount(grossSalary) ? subtractPounds(grossSalary, totalOf(lines)) : undefined;
  const salaryLeft = isAmount(salary)
    ? subtractPounds(salary, sickPayInSalary(payroll))
    : undefined;
  const basic: PayslipLine[] =
    salaryType === "hourly"
      ? hourlyBasic(payroll)
      : [{ label: "basicPay", amount: salaryLeft ?? restOfGross(extras) }];
  const lines = [...basic, ...extras];
  // An imported or corrected payroll may hold pay that no field explains.
  return [...lines, ...withoutZeros([{ label: "otherPay", amount: restOfGross(lines) }])];
}
