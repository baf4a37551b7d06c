/** What a company owes HMRC over a tax year, from its accepted payrolls and its EPS figures. */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { HmrcFrequency } from "@quorvex/contracts/company";
import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { taxMonth, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import { computeLiability, type GivenSnapshot } from "@quorvex/rules/rti/hmrcLiability";
import type { StoredPayroll } from "../../../workforce/payrollHistory/payrollOccupancy.ts";
import type { Company } from "../../../records/workforce/companies.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import {
  type EpsCompany,
  type EpsSources,
  figuresOf,
  readEpsSources,
} from "../figures/epsFigures.ts";
import { acceptedUpTo, lastOfEach } from "../figures/payrollYear.ts";

export interface LiabilityQuery {
  company: EpsCompany & Partial<Pick<Company, "accountOfficeReference">>;
  /** The start year of the tax year. */
  taxYearStart: number;
  /** Overrides the company's setting. */
  frequency?: HmrcFrequency;
  rates?: TaxYearRates;
}

/** Year-to-date totals across all of each employee's National Insurance letters. */
function payrollSums(last: readonly StoredPayroll[]) {
  const sumOf = (amountOf: (payroll: StoredPayroll) => number | undefined) =>
    sumPounds(last.map(amountOf));
  return {
    tax: sumOf(({ figuresToDate }) => figuresToDate?.totalTax),
    eeNI: sumOf(({ NIlettersAndValues }) => NIlettersAndValues?.empeeContribnsYTD),
    erNI: sumOf(({ NIlettersAndValues }) => NIlettersAndValues?.totalEmpNICYTD),
    studentLoan: sumOf(({ figuresToDate }) => figuresToDate?.studentLoansTD),
    pgLoan: sumOf(({ figuresToDate }) => figuresToDate?.postgradLoansTD),
    class1A: sumOf(({ payment }) => payment.bik?.class1A.ytd),
  };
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
  last: StoredPayroll[];
  figures: ReturnType<typeof figuresOf>;
}

/** The months from the first to the last one with an accepted payroll. */
async function monthsWithFigures(sources: EpsSources): Promise<MonthFigures[]> {
  const { payrolls } = sources;
  const lastPayday = payrolls.accepted.at(-1)?.payment.paymentDate;
  const lastMonth = lastPayday ? taxMonth(lastPayday) : 0;
  const months: MonthFigures[] = [];
  for (let month = 1; month <= lastMonth; month += 1) {
    // eslint-disable-next-line no-await-in-loop
    await nextTurn();
    const last = lastOfEach(acceptedUpTo(payrolls, month));
    if (last.length > 0) months.push({ month, last, figures: figuresOf(sources, month) });
  }
  return months;
}

function snapshotOf({ month, last, figures }: MonthFigures): GivenSnapshot {
  return {
    month,
    final: figures.unsentPayrollMonths.length === 0,
    ...payrollSums(last),
    payBillYtd: figures.payBillYTD,
    statutoryPaidYtd: figures.paidYTD,
    cisSufferedYtd: figures.history.cisLast ?? 0,
  };
}

/** The one calculation behind the desktop's and the phone's view. Without an accepted payroll there are no months. */
export async function buildLiabilityInput(query: LiabilityQuery): Promise<HmrcLiability> {
  const { company, taxYearStart: taxYear, rates = currentRates() } = query;
  const frequency = frequencyOf(query);
  const months = await monthsWithFigures(await readEpsSources(company, taxYear));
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
