/** What a company owes HMRC, from the same calculation as the desktop's view. */
import type {
  EmployerHome,
  PaymentMonth,
  PaymentMonthDetail,
  PaymentYear,
} from "@quorvex/contracts/api/mobile/employerViews";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth } from "@quorvex/rules/calendar/taxCalendar";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { taxYearStartOf, yearLabel } from "@quorvex/rules/rti/epsCalendar";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import { buildLiabilityInput } from "../../../hmrc/eps/payments/liabilityInput.ts";
import { clock } from "../../../platform/clock.ts";
import { logFor } from "../../../platform/log.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { integerIn } from "../frame/input.ts";
import { found } from "../frame/refusals.ts";
import {
  allowanceNote,
  monthsPaidWith,
  paymentItem,
  paymentItems,
  summedBreakdown,
} from "./paymentItems.ts";
import { runExtras } from "./runExtras.ts";
import { textIn } from "../../../platform/requests/texts.ts";

/** "2026" or "26-27". Anything else, "2026-27" too, asks for the current tax year. */
export function parseTaxYearStart(sent: unknown): number {
  // Both patterns cover the whole text, so "26-27 " with a space asks for the current year. "2026"
  // is taken as it stands. Of "26-27" only the first two digits are read, which gives 2000 + 26 =
  // 2026.
  const text = textIn(sent);
  if (/^2\d{3}$/u.test(text)) return Number(text);
  return /^\d\d-\d\d$/u.test(text)
    ? 2000 + Number(text.slice(0, 2))
    : taxYearStartOf(clock.today());
}

async function readYear({ companyId }: MobileLink, taxYearStart: number) {
  // Read before the other two because `buildLiabilityInput` takes the company itself, while
  // `runExtras` needs no more than its id.
  const company = found(await companyReadModel().findById(companyId).select("rtiSettings").lean());
  const [liability, runs] = await Promise.all([
    buildLiabilityInput({ company, taxYearStart }),
    runExtras(companyId, taxYearStart),
  ]);
  return { liability, runs };
}

type Year = Awaited<ReturnType<typeof readYear>>;

/** The last payment of a tax year is due in the first month of the next. */
async function yearBefore(link: MobileLink, current: Year, today: Day): Promise<Year> {
  // In the first tax month of 2026 this reads 2025 as well. In the other months it hands back
  // `current` itself, the same object, which spares a second read and lets `nextDue` drop the
  // duplicate.
  return taxMonth(today) > 1 ? current : readYear(link, taxYearStartOf(today) - 1);
}

/**
 * Both dates are compared as text. A payment due today is still due.
 */
const isStillDue = ({ hmrc }: PaymentMonth, today: Day): boolean => hmrc.dueDate >= today;

function nextDue(years: readonly Year[], today: Day): PaymentMonth | undefined {
  // Outside the first tax month both entries are one object, and the set leaves one of them, so
  // its items are built once. Months with nothing to pay are passed over, and if no item is left
  // the result is undefined.
  return [...new Set(years)]
    .flatMap(({ liability, runs }) => paymentItems(liability, runs))
    .filter((item) => item.hmrc.amount > 0 && isStillDue(item, today))
    .toSorted((a, b) => a.hmrc.dueDate.localeCompare(b.hmrc.dueDate))[0];
}

export async function payments(link: MobileLink, taxYear: unknown): Promise<PaymentYear> {
  const today = clock.today();
  const year = await readYear(link, parseTaxYearStart(taxYear));
  const { liability, runs } = year;
  // `dueNext` looks forward from today, so it belongs to the current tax year alone. For another
  // year the spread adds no key, and the year before isn't read.
  const isCurrent = liability.taxYear === taxYearStartOf(today);
  return {
    // As the newest item is paid: a change to quarterly payments holds from the next quarter.
    frequency: liability.months.at(-1)?.frequency ?? liability.frequency,
    taxYear: yearLabel(liability.taxYear),
    items: paymentItems(liability, runs),
    ...(isCurrent && { dueNext: nextDue([await yearBefore(link, year, today), year], today) }),
  };
}

/** For a quarterly payer, any month of a quarter gives that quarter. */
export async function paymentMonth(
  link: MobileLink,
  taxYear: string,
  askedMonth: string,
): Promise<PaymentMonthDetail> {
  // Checked first, so that a bad month is settled before the database is read.
  const month = found(integerIn(askedMonth));
  const { liability, runs } = await readYear(link, parseTaxYearStart(taxYear));
  const item = found(paymentItem(liability, runs, month));
  // For a quarterly payer these are the months settled by one payment, and the breakdown and the
  // credit below are sums over them.
  const months = monthsPaidWith(liability, month);
  // A tax year without rates gives a cap of 0 instead of failing the request.
  const cap = currentRates()[yearLabel(liability.taxYear)]?.nic.employer.employmentAllowance ?? 0;
  return {
    ...item,
    breakdown: summedBreakdown(months),
    credit: sumPounds(months.map(({ credit }) => credit)),
    ea: allowanceNote(liability, item.month, cap),
  };
}

type HomePayments = Pick<EmployerHome, "thisMonth" | "dueNext">;

async function currentPayments(link: MobileLink, today: Day): Promise<HomePayments> {
  const current = await readYear(link, taxYearStartOf(today));
  // Has to follow the read of the current year, which it returns unless this is the first tax
  // month.
  const before = await yearBefore(link, current, today);
  return {
    thisMonth: paymentItem(current.liability, current.runs, taxMonth(today)),
    dueNext: nextDue([before, current], today),
  };
}

/** Never fails: the home screen is shown without them. */
export async function homePayments(link: MobileLink): Promise<HomePayments> {
  try {
    // The `await` matters: without it a rejected promise would leave this function before the
    // `catch` could see it.
    return await currentPayments(link, clock.today());
  } catch (error) {
    logFor("mobile employer").error("the home's payments left out:", error);
    return {};
  }
}
