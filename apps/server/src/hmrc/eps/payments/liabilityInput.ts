/** What a company owes HMRC over a tax year, from its accepted payrolls and its EPS figures. */
import type { HmrcFrequency } from "@quorvex/contracts/company";
import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import { computeLiability, type GivenSnapshot } from "@quorvex/rules/rti/hmrcLiability";
import type { Company } from "../../../records/workforce/companies.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import {
  type EpsCompany,
  type EpsSources,
  figuresOf,
  readEpsSources,
} from "../figures/epsFigures.ts";
import { acceptedUpTo, type YearToDate } from "../figures/payrollYear.ts";

export interface LiabilityQuery {
  company: EpsCompany & Partial<Pick<Company, "accountOfficeReference">>;
  /** The start year of the tax year. */
  taxYearStart: number;
  /** Overrides the company's setting. */
  frequency?: HmrcFrequency;
  rates?: TaxYearRates;
}

function frequencyOf({ company, frequency }: LiabilityQuery): HmrcFrequency {
  if (frequency === "monthly" || frequency === "quarterly") return frequency;
  return company.rtiSettings?.hmrcPaymentFrequency === "quarterly" ? "quarterly" : "monthly";
}

/** The mobile processes can only read the copy in `rtiSettings`. */
function accountsOfficeReferenceOf({ company }: LiabilityQuery): string {
  return company.rtiSettings?.accountsOfficeReference || normalizeRefs(company).aoRef;
}

interface MonthFigures {
  month: number;
  accepted: YearToDate;
  figures: ReturnType<typeof figuresOf>;
}

/** The months from the first to the last one with an accepted payroll. */
function monthsWithFigures(sources: EpsSources): MonthFigures[] {
  const { payrolls } = sources;
  const lastMonth = payrolls.totals.at(-1)?.month ?? 0;
  const months = Array.from({ length: lastMonth }, (_, index) => index + 1);
  return months.flatMap((month) => {
    const accepted = acceptedUpTo(payrolls, month);
    return accepted ? [{ month, accepted, figures: figuresOf(sources, month) }] : [];
  });
}

function snapshotOf({ month, accepted, figures }: MonthFigures): GivenSnapshot {
  return {
    ...accepted,
    month,
    final: figures.unsentPayrollMonths.length === 0,
    payBillYtd: figures.payBillYTD,
    statutoryPaidYtd: figures.paidYTD,
    cisSufferedYtd: figures.history.cisLast ?? 0,
  };
}

/** The one calculation behind the desktop's and the phone's view. Without an accepted payroll there are no months. */
export async function buildLiabilityInput(query: LiabilityQuery): Promise<HmrcLiability> {
  const { company, taxYearStart: taxYear, rates = currentRates() } = query;
  const frequency = frequencyOf(query);
  const months = monthsWithFigures(await readEpsSources(company, taxYear));
  const year = months.at(-1)?.figures;
  if (!year) return { frequency, taxYear, months: [] };
  const { ser, history, levy } = year;
  const max = rates[taxYearFromStart(taxYear).label]?.nic.employer.employmentAllowance;
  return computeLiability({
    taxYear,
    frequency,
    accountsOfficeReference: accountsOfficeReferenceOf(query),
    ser,
    employmentAllowance: { claimed: history.eaClaimed, max },
    ...(levy && { levy: { liable: true, annualAllowance: levy.annualAllowance } }),
    months: months.map(snapshotOf),
  });
}
