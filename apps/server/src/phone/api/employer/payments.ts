/** What a company owes HMRC, from the same calculation as the desktop's view. */
import type {
  PaymentMonth,
  PaymentMonthDetail,
  PaymentYear,
} from "@quorvex/contracts/api/mobile/employerViews";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth } from "@quorvex/rules/calendar/taxCalendar";
import { taxYearStartOf, yearLabel } from "@quorvex/rules/rti/epsCalendar";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import { buildLiabilityInput } from "../../../hmrc/eps/payments/liabilityInput.ts";
import { clock } from "../../../platform/clock.ts";
import { logFor } from "../../../platform/log.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { integerIn, textIn } from "../frame/input.ts";
import { found } from "../frame/refusals.ts";
import {
  allowanceNote,
  monthsPaidWith,
  paymentItem,
  paymentItems,
  summedBreakdown,
} from "./paymentItems.ts";
import { runExtras } from "./runExtras.ts";

/** "2026" or "26-27". Anything else, "2026-27" too, asks for the current tax year. */
export function parseTaxYearStart(sent: unknown): number {
  const text = textIn(sent);
  if (/^2\d{3}$/u.test(text)) return Number(text);
  return /^\d\d-\d\d$/u.test(text)
    ? 2000 + Number(text.slice(0, 2))
    : taxYearStartOf(clock.today());
}

async function readYear({ companyId }: MobileLink, taxYearStart: number) {
  const company = found(await companyReadModel().findById(companyId).select("rtiSettings").lean());
  const [liability, runs] = await Promise.all([
    buildLiabilityInput({ company, taxYearStart }),
    runExtras(companyId, taxYearStart),
  ]);
  return { liability, runs };
}

export async function payments(link: MobileLink, taxYear: unknown): Promise<PaymentYear> {
  const { liability, runs } = await readYear(link, parseTaxYearStart(taxYear));
  return {
    frequency: liability.frequency,
    taxYear: yearLabel(liability.taxYear),
    items: paymentItems(liability, runs),
  };
}

/** For a quarterly payer, any month of a quarter gives that quarter. */
export async function paymentMonth(
  link: MobileLink,
  taxYear: string,
  askedMonth: string,
): Promise<PaymentMonthDetail> {
  const month = found(integerIn(askedMonth));
  const { liability, runs } = await readYear(link, parseTaxYearStart(taxYear));
  const item = found(paymentItem(liability, runs, month));
  const cap = currentRates()[yearLabel(liability.taxYear)]?.nic.employer.employmentAllowance ?? 0;
  return {
    ...item,
    breakdown: summedBreakdown(monthsPaidWith(liability, month)),
    ea: allowanceNote(liability.months, item.month, cap),
  };
}

/** The current tax month's payment. Until that month has a pay run, the last month's while it is still to be paid. */
async function currentPayment(link: MobileLink, today: Day): Promise<PaymentMonth | undefined> {
  const [year, month] = [taxYearStartOf(today), taxMonth(today)];
  const { liability, runs } = await readYear(link, year);
  const current = paymentItem(liability, runs, month);
  if (current) return current;
  const before = month > 1 ? { liability, runs } : await readYear(link, year - 1);
  const last = paymentItem(before.liability, before.runs, month > 1 ? month - 1 : 12);
  return last && last.hmrc.dueDate >= today ? last : undefined;
}

/** Never fails: the home screen is shown without it. */
export async function thisMonthPayment(link: MobileLink): Promise<PaymentMonth | undefined> {
  try {
    return await currentPayment(link, clock.today());
  } catch (error) {
    logFor("mobile employer").error("this month's payment left out:", error);
    return undefined;
  }
}
