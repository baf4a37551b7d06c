/** Leaves out the reminder to pay HMRC when there is nothing to pay. */
import { startYearOf, taxMonth, taxMonthStart } from "@quorvex/rules/calendar/taxCalendar";
import type { NotificationRuleItem } from "@quorvex/rules/notifications/ruleItem";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { frequencyOn, paidWith } from "@quorvex/rules/rti/paymentState";
import { buildLiabilityInput } from "../../../hmrc/eps/payments/liabilityInput.ts";
import type { CompanyRecords } from "./companyRecords.ts";
import type { RecoveryMonth } from "./recoveryDue.ts";
import { log, type ScannedCompany } from "./ruleScan.ts";

/** `month` is the month that the payment is made with. */
async function isNothingDue(
  company: ScannedCompany,
  { runs }: CompanyRecords,
  { year, month }: RecoveryMonth,
): Promise<boolean> {
  const frequency = frequencyOn(taxMonthStart(year, month), company.rtiSettings);
  const isPaidNow = (one: number) => paidWith(one, frequency) === month;
  // A run without amounts doesn't say what is due. The calculation reads a year of payrolls, so it comes last.
  const hasAmounts = runs.some(
    ({ submissionStatus, payDate, totalGrossAmount }) =>
      submissionStatus === "accepted" &&
      Boolean(totalGrossAmount) &&
      taxYearStartOf(payDate) === year &&
      isPaidNow(taxMonth(payDate)),
  );
  if (!hasAmounts) return false;
  const view = await buildLiabilityInput({ company, taxYearStart: year });
  if (view.isCisSetOffOpen) return false;
  const rows = view.months.filter((row) => isPaidNow(row.month));
  return rows.length > 0 && rows.every((row) => row.amount === 0 && !row.alsoReportedBefore);
}

/** `isClaimed` is true if no recovery of statutory pay is still to be claimed: until then the payment is due without it. */
export async function withoutNeedlessReminder(
  items: readonly NotificationRuleItem[],
  company: ScannedCompany,
  records: CompanyRecords,
  isClaimed: (period: RecoveryMonth) => boolean,
): Promise<NotificationRuleItem[]> {
  const reminder = items.find(({ family }) => family === "paye.pay");
  if (!reminder) return [...items];
  const { taxYear, taxMonth: month } = reminder.params;
  const period = { year: startYearOf(String(taxYear)), month: Number(month) };
  try {
    const isNeedless = isClaimed(period) && (await isNothingDue(company, records, period));
    return items.filter((item) => item !== reminder || !isNeedless);
  } catch (error) {
    log.error(`payment ${String(company._id)}`, error);
    return [...items];
  }
}
