/** The payments that average weekly earnings are worked on. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import type { Paydays } from "../calendar/payPeriodDue.ts";
import { normaliseFreq } from "../calendar/payPeriods.ts";
import { penceOf } from "../money/pounds.ts";

export interface PaymentInHistory {
  payday: Day;
  /** Class 1 NI earnings; taxable pay would be lower by a pension under a net pay arrangement. */
  niablePence: number;
  /** True if its payday isn't the normal one of its period. */
  extra: boolean;
  freq: PayFrequency | null;
  /** How many pay periods it paid, when more than one. */
  periodsCovered?: number;
}

/** The fields that are read from a stored payroll. */
export interface HistoryPayroll extends Partial<
  Pick<Payroll, "grossSalary" | "salary" | "workingHours">
> {
  NIlettersAndValues?: Partial<Payroll["NIlettersAndValues"]>;
  payment?: Partial<
    Pick<
      PayrollPayment,
      | "paymentDate"
      | "payFreq"
      | "period"
      | "coveredRange"
      | "periodsCovered"
      | "supplementary"
      | "inPeriod"
      | "leaverOnly"
      | "ytdCorrection"
    >
  >;
}

/**
 * Older payrolls have no `inPeriod`, and the oldest have no NI earnings either, so fall back to gross pay.
 */
function niEarnings({ payment, NIlettersAndValues, grossSalary }: HistoryPayroll): number {
  const ofLetter = NIlettersAndValues?.grossEarningsForNICsInPd ?? 0;
  return payment?.inPeriod?.nicEarnings ?? (ofLetter > 0 ? ofLetter : (grossSalary ?? 0));
}

/** Pounds or hours: only whether there are any counts. */
const basicPayOf = ({ salary, workingHours }: HistoryPayroll) => salary ?? workingHours;

/**
 * The extra payments whose day is the payday of their period, and the ordinary payments whose day isn't: those that paid a
 * bonus alone before the payday. Without an extra payment that has the basic pay, an ordinary payday always counts.
 */
function swappedPaydays(payrolls: readonly HistoryPayroll[]): ReadonlySet<HistoryPayroll> {
  const withBasicPay = payrolls.filter(
    (one) => one.payment?.supplementary && (basicPayOf(one) ?? 0) > 0,
  );
  return new Set(
    payrolls.flatMap((one) => {
      const { supplementary, period } = one.payment ?? {};
      if (supplementary || !period || basicPayOf(one) !== 0) return [];
      const later = withBasicPay.find(({ payment }) => payment?.period?.start === period.start);
      return later ? [one, later] : [];
    }),
  );
}

/**
 * The paydays on which somebody paid by the hour had no work. They count too (SMP (General) Regulations 1986, reg. 21), and
 * only the others who were paid then tell them. A salary that is missing is rather one that was forgotten.
 */
function paydaysWithoutWork(
  payrolls: readonly HistoryPayroll[],
  companyPaydays: Paydays,
): PaymentInHistory[] {
  const own = payrolls
    .flatMap(({ payment = {}, salary, workingHours }) => {
      const { paymentDate: payday, period, coveredRange, payFreq } = payment;
      const freq = normaliseFreq(payFreq);
      if (!period || !payday || !freq || payment.supplementary) return [];
      const isHourly = typeof salary !== "number" && typeof workingHours === "number";
      return [{ payday, freq, isHourly, paid: coveredRange ?? period }];
    })
    .toSorted((a, b) => a.payday.localeCompare(b.payday));
  return Object.entries(companyPaydays).flatMap(([freq, paydays]) =>
    paydays.flatMap((payday): PaymentInHistory[] => {
      const [last, next] = [
        own.findLast((one) => one.payday < payday),
        own.find((one) => one.payday > payday),
      ];
      const isPaid = own.some(({ paid }) => payday >= paid.start && payday <= paid.end);
      // Others can have a payday of their own.
      const isTheirs = last?.freq === freq && paydays.includes(last.payday);
      const isFrequencyNew = next !== undefined && next.freq !== freq;
      return isTheirs && last.isHourly && !isPaid && !isFrequencyNew
        ? [{ payday, niablePence: 0, extra: false, freq: last.freq }]
        : [];
    }),
  );
}

/**
 * The real payments among an employee's payrolls; the caller passes only payrolls of runs that count. Skips
 * closed-year corrections (they repeat a payday) and leaver-only reports (they pay nothing), because both
 * would be mistaken for a normal payday. `companyPaydays` add those without work.
 */
export function paymentHistory(
  payrolls: readonly HistoryPayroll[],
  companyPaydays: Paydays = {},
): PaymentInHistory[] {
  const swapped = swappedPaydays(payrolls);
  const payments = payrolls.flatMap((payroll): PaymentInHistory[] => {
    const { payment = {} } = payroll;
    const payday = toYmd(payment.paymentDate);
    if (payday === null || payment.leaverOnly || payment.ytdCorrection?.reason) return [];
    return [
      {
        payday,
        niablePence: penceOf(niEarnings(payroll)),
        extra: (payment.supplementary === true) !== swapped.has(payroll),
        freq: payment.payFreq ?? null,
        periodsCovered: payment.periodsCovered ?? 1,
      },
    ];
  });
  return [...payments, ...paydaysWithoutWork(payrolls, companyPaydays)];
}
