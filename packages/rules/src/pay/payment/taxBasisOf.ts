/** Whether a payment is taxed on the Week1/Month1 basis, from what the record and its history say. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { toYmd } from "../../calendar/days.ts";
import { historyFromYearStart } from "../../calendar/priorPayroll.ts";
import { taxYearOf } from "../../calendar/taxCalendar.ts";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { openingForTaxYear } from "../../employment/openingYtd.ts";
import { dayOfInstant, markSetOn } from "../../paye/basisMark.ts";
import { resolveTaxBasis } from "../../paye/taxBasis.ts";
import { firstPeriodOfYear } from "../payrollSnapshot.ts";

/** The payrolls of a tax year, oldest first. */
export function paidIn(startYear: number, { recentPayrolls }: PayrollCreateRow): RecentPayroll[] {
  return recentPayrolls.filter(
    ({ period, paymentDate }) =>
      (period?.taxYearStart ?? taxYearOf(paymentDate).startYear) === startYear,
  );
}

/** `hasPrior` says that the payment continues an earlier payroll or opening figures. */
export function taxBasisOf(
  facts: PayrollCreateRow,
  payDay: Day,
  freq: PayFrequency,
  hasPrior: boolean,
): boolean {
  const year = taxYearOf(payDay);
  const startedOn = toYmd(facts.dateStarted);
  const leftOn = leavingDayOf(facts);
  const startedThisTaxYear = startedOn !== null && startedOn >= year.start && startedOn <= year.end;
  const leftBefore = leftOn !== null && leftOn < year.start;
  const setOn = dayOfInstant(facts.basisNonCumulativeSetAt);
  const flaggedOn = markSetOn(facts);
  // Of somebody who left last year, the new job's pay isn't known.
  const isKnownUnpaid = !leftBefore && (facts.noEarlierPayIn?.includes(year.startYear) ?? false);
  return resolveTaxBasis({
    basisNonCumulative: facts.basisNonCumulative,
    hasPrior: hasPrior || isKnownUnpaid,
    starterLetter: facts.starterType?.letter,
    starterSource: facts.starterType?.source,
    startedThisTaxYear,
    continuingFromLastYear:
      !startedThisTaxYear && !leftBefore && paidIn(year.startYear - 1, facts).length > 0,
    basisSetBeforeTaxYear: flaggedOn !== null && flaggedOn < year.start,
    basisSetSinceStart: setOn !== null && startedOn !== null && setOn >= startedOn,
    historyFromYearStart:
      isKnownUnpaid ||
      openingForTaxYear(facts, payDay) !== null ||
      historyFromYearStart(facts.recentPayrolls, payDay, startedOn),
    firstPeriodOfYear: firstPeriodOfYear(payDay, freq),
  });
}
