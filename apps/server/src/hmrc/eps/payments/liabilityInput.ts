/** What a company owes HMRC over a tax year, from its accepted payrolls and its EPS figures. */
import type { HmrcFrequency, RtiSettings } from "@quorvex/contracts/company";
import type { StatutoryAmounts, StatutoryTotals, StatutoryType } from "@quorvex/contracts/eps";
import type { HmrcLiability, RecoveryReported } from "@quorvex/contracts/hmrcLiability";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { taxMonthStart, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { addPounds, sumPounds } from "@quorvex/rules/money/pounds";
import { normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import { epsDueDate } from "@quorvex/rules/rti/epsCalendar";
import { computeLiability, type GivenSnapshot } from "@quorvex/rules/rti/hmrcLiability";
import { chosenFrequency, frequencyOn, paidWith } from "@quorvex/rules/rti/paymentState";
import type { Company } from "../../../records/workforce/companies.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import {
  type EpsCompany,
  type EpsSources,
  figuresOf,
  readEpsSources,
} from "../figures/epsFigures.ts";
import { allowanceCounts, recoveryReportOf } from "../figures/epsHistory.ts";
import { acceptedUpTo, type AmountsToDate, type YearToDate } from "../figures/payrollYear.ts";
import { lastMonthBefore, type MovedPerson, readMovedPeople, sumAmounts } from "./movedPeople.ts";

export interface LiabilityQuery {
  company: EpsCompany & Partial<Pick<Company, "accountOfficeReference">>;
  /** The start year of the tax year. */
  taxYearStart: number;
  /** Overrides the company's setting. */
  frequency?: HmrcFrequency;
  rates?: TaxYearRates;
}

function settingsOf({ company, frequency }: LiabilityQuery): RtiSettings | undefined {
  const isGiven = frequency === "monthly" || frequency === "quarterly";
  return isGiven ? { hmrcPaymentFrequency: frequency } : company.rtiSettings;
}

/** The mobile processes can only read the copy in `rtiSettings`. */
function accountsOfficeReferenceOf({ company }: LiabilityQuery): string {
  return company.rtiSettings?.accountsOfficeReference || normalizeRefs(company).aoRef;
}

interface MonthFigures {
  month: number;
  accepted: YearToDate;
  figures: ReturnType<typeof figuresOf>;
  final: boolean;
  allowanceClaimed: boolean;
  recoveryReported: RecoveryReported;
  /** The CIS deductions that payments made with the previous software were lowered by, if somebody has entered them. */
  cisSetOff: number | null;
  /** Somebody has entered that the previous software claimed the Employment Allowance. */
  wasAllowanceClaimed: boolean;
}

/** The months from the first to the last one with an accepted payroll. */
function monthsWithFigures(
  sources: EpsSources,
  frequencyOf: (month: number) => HmrcFrequency,
): MonthFigures[] {
  const { payrolls, reported, company } = sources;
  const { startYear: y, unsentMonths } = payrolls;
  const before = company.rtiSettings?.epsBroughtForward?.[y];
  const lastMonth = payrolls.totals.at(-1)?.month ?? 0;
  const months = Array.from({ length: lastMonth }, (_, index) => index + 1);
  return months.flatMap((month) => {
    const accepted = acceptedUpTo(payrolls, month);
    if (!accepted) return [];
    const figures = figuresOf(sources, month);
    const payment = paidWith(month, frequencyOf(month));
    return {
      month,
      accepted,
      figures,
      // A run that isn't sent yet can change the whole payment that it belongs to.
      final: !unsentMonths.some((unsent) => unsent <= payment),
      allowanceClaimed: allowanceCounts(reported, { y, month }, before),
      recoveryReported: recoveryReportOf(reported, figures.recoverable, epsDueDate(y, payment)),
      cisSetOff: before?.cisSetOff ?? null,
      wasAllowanceClaimed: before?.eaClaimed === true,
    };
  });
}

/** What the employees' records add up to, with the staff of the previous software who were not moved over. */
function amountsOf(
  people: readonly AmountsToDate[],
  { paid, payBill }: StatutoryTotals,
): Omit<GivenSnapshot, "month"> {
  const sums = sumAmounts(people);
  const statutoryPaidYtd = Object.entries(paid).map(([type, pounds]) => [
    type,
    addPounds(sums[type as StatutoryType], pounds),
  ]);
  return {
    ...sums,
    payBillYtd: addPounds(sums.payBill, payBill),
    statutoryPaidYtd: Object.fromEntries(statutoryPaidYtd) as StatutoryAmounts,
  };
}

/**
 * As HMRC has it at the end of the month: somebody who hasn't been paid here yet counts with what the previous software
 * reported. Otherwise the Employment Allowance that it used for them would be given again.
 */
function snapshotOf(
  { month, accepted, figures, final, allowanceClaimed, recoveryReported, cisSetOff }: MonthFigures,
  moved: readonly MovedPerson[],
): GivenSnapshot {
  const notPaidYet = moved.filter(({ firstMonth = Infinity }) => firstMonth > month);
  return {
    ...amountsOf([accepted, ...notPaidYet.map(({ reported }) => reported)], figures.broughtForward),
    month,
    final,
    allowanceClaimed,
    recoveryReported,
    // Until the first EPS from here, HMRC has the previous software's.
    cisSufferedYtd: figures.history.cisLast ?? cisSetOff ?? 0,
  };
}

/** What the year's previous software reported to HMRC, which asked the employer to pay it then. */
function reportedBefore(
  [first]: readonly MonthFigures[],
  moved: readonly MovedPerson[],
): GivenSnapshot | undefined {
  if (!first) return undefined;
  const { paid, payBill } = first.figures.broughtForward;
  const { cisSetOff, wasAllowanceClaimed } = first;
  const amounts = [payBill, cisSetOff, ...Object.values(paid)];
  if (moved.length === 0 && sumPounds(amounts) === 0) return undefined;
  const reported = moved.map((person) => person.reported);
  const month = lastMonthBefore(moved) ?? first.month - 1;
  return {
    ...amountsOf(reported, { paid, payBill }),
    ...(cisSetOff !== null && { cisSufferedYtd: cisSetOff }),
    allowanceClaimed: wasAllowanceClaimed,
    month,
  };
}

/** The one calculation behind the desktop's and the phone's view. Without an accepted payroll there are no months. */
export async function buildLiabilityInput(query: LiabilityQuery): Promise<HmrcLiability> {
  const { company, taxYearStart: taxYear, rates = currentRates() } = query;
  const settings = settingsOf(query);
  const frequency = chosenFrequency(settings);
  const frequencyOf = (month: number) => frequencyOn(taxMonthStart(taxYear, month), settings);
  const sources = await readEpsSources(company, taxYear);
  const months = monthsWithFigures(sources, frequencyOf);
  const year = months.at(-1)?.figures;
  if (!year) return { frequency, taxYear, months: [] };
  const { ser, history, levy } = year;
  const moved = await readMovedPeople(sources);
  const before = reportedBefore(months, moved);
  const max = rates[taxYearFromStart(taxYear).label]?.nic.employer.employmentAllowance;
  const liability = computeLiability({
    taxYear,
    frequency,
    frequencyOf,
    accountsOfficeReference: accountsOfficeReferenceOf(query),
    ser,
    employmentAllowance: { claimed: history.eaClaimed, max },
    ...(levy && { levy: { liable: true, annualAllowance: levy.annualAllowance } }),
    months: months.map((one) => snapshotOf(one, moved)),
    ...(before && { before }),
  });
  const isDecided = history.eaClaimed || sources.reported.some(({ content }) => content.empAllce);
  const owesNics = liability.months.some(({ breakdown }) => breakdown.erNI > 0);
  const mayClaimAllowance = owesNics && !isDecided && !year.eaSingleDirector;
  return { ...liability, ...(mayClaimAllowance && { mayClaimAllowance }) };
}
