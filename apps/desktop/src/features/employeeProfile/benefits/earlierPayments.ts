/** What the employee's payments have already included of each benefit, and what a change of its record can still do about it. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { nextOpenYear } from "@quorvex/rules/benefits/oneOffYear";
import { payrolledByRecord } from "@quorvex/rules/benefits/payrolledByRecord";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { Profile, ProfileEmployee } from "../profile.ts";
import type { T } from "../texts.ts";
import type { Benefit } from "./benefitForm.ts";

export interface EarlierPayments {
  /** The benefits that any payment has included, by id. */
  included: ReadonlySet<string>;
  /** This tax year's pounds by benefit id: those included, and those taxed. Vouchers can be charged with NI alone. */
  thisYear: Readonly<Record<string, number>>;
  taxed: Readonly<Record<string, number>>;
  /** True if another payday of the tax year can give back what was taxed by mistake. */
  canGiveBack: boolean;
}

type PaidEmployee = Pick<ProfileEmployee, "pensionPayee" | "palInfo">;
type Paid = Pick<Profile["payrolls"][number], "submissionStatus" | "payment">;

export function earlierPaymentsOf(
  employee: PaidEmployee,
  payrolls: readonly Paid[],
  today: Day,
): EarlierPayments {
  const { startYear } = taxYearOf(today);
  const lines = payrolls.flatMap(({ payment }) => payment.benefitLines ?? []);
  // Another run pays what HMRC has rejected, so its sums don't count.
  const payments = payrolls
    .filter(({ submissionStatus }) => submissionStatus !== "rejected")
    .map(({ payment }) => payment);
  const taxing = payments.map(({ paymentDate, benefitLines }) => ({ paymentDate, benefitLines }));
  return {
    included: new Set(lines.map(({ id }) => id)),
    thisYear: payrolledByRecord(payments, startYear).byId,
    taxed: payrolledByRecord(taxing, startYear).byId,
    canGiveBack:
      !isPensionPayee(employee) && !palOnly(employee) && nextOpenYear(today, payments) === null,
  };
}

const isOneOff = ({ paymentFrequency }: Benefit) => paymentFrequency === "one-time";

export function inPayrollText(benefit: Benefit, { included }: EarlierPayments, t: T): string {
  if (benefit.includeInPayroll) return t("common.yes");
  return t(isOneOff(benefit) && included.has(benefit._id) ? "benefits.paid" : "common.no");
}

/** For whoever unticks or deletes it. Money that was paid to the employee stays theirs. */
export function staysTaxedText(benefit: Benefit, paid: EarlierPayments, t: T): string | null {
  const taxed = paid.taxed[benefit._id] ?? 0;
  if (benefit.paidToEmployee || taxed <= 0) return null;
  const text = t("benefits.staysTaxed", { taxed: formatMoney(taxed) });
  return paid.canGiveBack ? `${text} ${t("benefits.giveBack")}` : text;
}

/** For whoever may want to give a one-off once more. */
export function oneOffPaidText(benefit: Benefit, paid: EarlierPayments, t: T): string | null {
  const included = paid.thisYear[benefit._id] ?? 0;
  if (!isOneOff(benefit) || included <= 0 || !paid.included.has(benefit._id)) return null;
  return t("benefits.oneOffPaid", { paid: formatMoney(included) });
}
