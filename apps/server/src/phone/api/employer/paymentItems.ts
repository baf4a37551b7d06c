/** Turns the months of a company's HMRC liability into the phone's items. No amount owed is computed here. */
import type { AllowanceNote, PaymentMonth } from "@quorvex/contracts/api/mobile/employerViews";
import type {
  HmrcLiability,
  LiabilityBreakdown,
  LiabilityMonth,
} from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth } from "@quorvex/rules/calendar/taxCalendar";
import { addPounds, sumPounds } from "@quorvex/rules/money/pounds";
import { yearLabel } from "@quorvex/rules/rti/epsCalendar";
import { pensionDueDate } from "@quorvex/rules/rti/hmrcLiability";

/** What one pay run pays besides HMRC. `pension` is the employees' and the employer's together. */
export interface RunExtras {
  payDate: Day;
  net: number;
  pension: number;
}

const quarterOf = (month: number): number => Math.ceil(month / 3);

/** The liability months that are paid together with `month`: itself, or its quarter. */
export function monthsPaidWith(liability: HmrcLiability, month: number): LiabilityMonth[] {
  return liability.months.filter(({ month: other, frequency = liability.frequency }) =>
    frequency === "quarterly" ? quarterOf(other) === quarterOf(month) : other === month,
  );
}

/** The item that covers a tax month, if the liability has one. */
export function paymentItem(
  liability: HmrcLiability,
  allRuns: readonly RunExtras[],
  askedMonth: number,
): PaymentMonth | undefined {
  const months = monthsPaidWith(liability, askedMonth);
  const last = months.at(-1);
  if (!last) return undefined;
  const runs = allRuns.filter(({ payDate }) =>
    months.some(({ month }) => month === taxMonth(payDate)),
  );
  const payDates = [...new Set(runs.map(({ payDate }) => payDate))].toSorted();
  const pension = sumPounds(runs.map((run) => run.pension));
  const common = {
    taxYear: yearLabel(liability.taxYear),
    month: last.month,
    state: months.some(({ state }) => state === "estimate") ? "estimate" : "final",
    hmrc: {
      amount: sumPounds(months.map(({ amount }) => amount)),
      dueDate: last.dueDate,
      reference: last.reference,
    },
    netPay: { amount: sumPounds(runs.map(({ net }) => net)), payDates },
    ...(months.some((one) => one.alsoReportedBefore) && { alsoReportedBefore: true as const }),
  } as const;
  if ((last.frequency ?? liability.frequency) === "quarterly") {
    const quarter = quarterOf(last.month);
    return { ...common, quarter, label: `Quarter ${quarter}`, pension: { amount: pension } };
  }
  const lastPayDate = payDates.at(-1);
  const withPension = runs.filter((run) => run.pension > 0).map(({ payDate }) => payDate);
  const firstPension = withPension.toSorted()[0];
  return {
    ...common,
    label: `Month ${last.month}`,
    pension: {
      amount: pension,
      dueBy: pension > 0 && lastPayDate ? pensionDueDate(lastPayDate) : null,
      firstDueBy: firstPension ? pensionDueDate(firstPension) : null,
    },
    ...(last.carried < 0 && { carried: last.carried }),
  };
}

export function paymentItems(liability: HmrcLiability, runs: readonly RunExtras[]): PaymentMonth[] {
  const items = liability.months.flatMap(({ month }) => paymentItem(liability, runs, month) ?? []);
  // Every month of a quarter gives the same item.
  return [...new Map(items.map((item) => [item.month, item])).values()];
}

export function summedBreakdown(months: readonly LiabilityMonth[]): LiabilityBreakdown {
  const sum = (line: keyof LiabilityBreakdown): number =>
    sumPounds(months.map(({ breakdown }) => breakdown[line]));
  return {
    tax: sum("tax"),
    eeNI: sum("eeNI"),
    erNI: sum("erNI"),
    studentLoan: sum("studentLoan"),
    pgLoan: sum("pgLoan"),
    class1A: sum("class1A"),
    statutoryRecovered: sum("statutoryRecovered"),
    employmentAllowance: sum("employmentAllowance"),
    cis: sum("cis"),
    levy: sum("levy"),
  };
}

export function allowanceNote(
  { months, allowanceUsedBefore }: HmrcLiability,
  upToMonth: number,
  cap: number,
): AllowanceNote | null {
  const usedBy = (last: number): number => {
    const here = summedBreakdown(months.filter(({ month }) => month <= last));
    return addPounds(here.employmentAllowance, allowanceUsedBefore);
  };
  const used = usedBy(upToMonth);
  const usedUp = months.find(({ month }) => month <= upToMonth && usedBy(month) >= cap);
  return used > 0 ? { used, cap, usedUpInMonth: usedUp?.month ?? null } : null;
}
