/** Calculates the PAYE scheme figures that an EPS reports, from the submissions HMRC has accepted. */
import type { EpsBroughtForward } from "@quorvex/contracts/company";
import type {
  EpsContent,
  EpsFigures,
  StatutoryAmounts,
  StatutoryTotals,
  StatutoryType,
} from "@quorvex/contracts/eps";
import type { FpsJson } from "@quorvex/contracts/fps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonthEnd, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { addPounds, sumPounds } from "@quorvex/rules/money/pounds";
import { levyDue, MAX_LEVY_ALLOWANCE } from "@quorvex/rules/rti/apprenticeshipLevy";
import { isYes } from "@quorvex/rules/rti/finalSubmission";
import {
  computeRecoverable,
  recoveryRates,
  statutoryTypesOf,
} from "@quorvex/rules/rti/statutoryRecovery";
import { finalFpssSent } from "../../fps/finalSubmissionGuard.ts";
import { clock } from "../../../platform/clock.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { Company } from "../../../records/workforce/companies.ts";
import { historyOf, readReportedEpss, type ReportedEps } from "./epsHistory.ts";
import {
  acceptedUpTo,
  type PayrollYear,
  readPaidMonths,
  readPayrollYear,
  type YearToDate,
} from "./payrollYear.ts";

export type EpsCompany = Pick<Company, "_id" | "rtiSettings">;

/** The source data for every month's figures in a tax year. */
export interface EpsSources {
  company: EpsCompany;
  payrolls: PayrollYear;
  payrollMonthsNextYear: number[];
  reported: ReportedEps[];
  finalFpss: FpsJson["finalSubmission"][];
}

export async function readEpsSources(
  company: EpsCompany,
  startYear: number,
  excludeEpsId?: AnyId | null,
): Promise<EpsSources> {
  const [payrolls, payrollMonthsNextYear, reported, finalFpss] = await Promise.all([
    readPayrollYear(company._id, startYear),
    readPaidMonths(company._id, startYear + 1),
    readReportedEpss(company._id, startYear, excludeEpsId),
    finalFpssSent(company._id, startYear),
  ]);
  return { company, payrolls, payrollMonthsNextYear, reported, finalFpss };
}

function byType(
  startYear: number,
  amountOf: (type: StatutoryType) => number | null | undefined,
): StatutoryAmounts {
  const types = statutoryTypesOf(startYear);
  return Object.fromEntries(types.map((type) => [type, sumPounds([amountOf(type)])]));
}

function totalsOf(startYear: number, accepted: YearToDate | undefined): StatutoryTotals {
  return {
    paid: byType(startYear, (type) => accepted?.[type]),
    payBill: accepted?.payBill ?? 0,
  };
}

function totalsBefore(startYear: number, before: EpsBroughtForward = {}): StatutoryTotals {
  return {
    paid: byType(startYear, (type) => before.paid?.[type]),
    payBill: sumPounds([before.payBill]),
  };
}

/** Whether something that first happened on `day` happened by the end of the month. */
function isBy(monthEnd: Day, day: Day | undefined): boolean {
  return day !== undefined && day <= monthEnd;
}

type YearFigures = Omit<EpsFigures, "prevYearNics" | "prevYearComplete">;

/** Once reported, the levy is reported for the rest of the year, also at 0. */
function levyOf(
  settings: EpsCompany["rtiSettings"],
  reported: boolean,
  levy: { payBillYTD: number; taxMonth: number },
): EpsContent["levy"] | null {
  if (!settings?.levy?.liable && !reported) return null;
  const annualAllowance = settings?.levy?.annualAllowance ?? MAX_LEVY_ALLOWANCE;
  return { levyDueYTD: levyDue({ ...levy, annualAllowance }), annualAllowance };
}

/** The figures up to the end of one tax month. */
export function figuresOf(sources: EpsSources, taxMonth: number): YearFigures {
  const { payrolls, payrollMonthsNextYear, finalFpss } = sources;
  const { startYear: y, paidMonths, statutoryMonths, unsentMonths } = payrolls;
  const settings = sources.company.rtiSettings;
  const before = settings?.epsBroughtForward?.[y];
  const ser = settings?.serByYear?.[y]?.eligible === true;
  const accepted = acceptedUpTo(payrolls, taxMonth);
  const monthEnd = taxMonthEnd(y, taxMonth);
  const [fromPayrolls, broughtForward] = [totalsOf(y, accepted), totalsBefore(y, before)];
  const paidYTD = byType(y, (type) =>
    addPounds(fromPayrolls.paid[type], broughtForward.paid[type]),
  );
  const payBillYTD = addPounds(fromPayrolls.payBill, broughtForward.payBill);
  const history = historyOf(sources.reported, taxMonth, before);
  const alwaysInclude = history.statutoryTypes;
  return {
    y,
    paidYTD,
    payBillYTD,
    ser,
    rates: recoveryRates(y),
    fromPayrolls,
    broughtForward,
    recoverable: computeRecoverable({ y, ser, paidYTD, alwaysInclude }),
    levy: levyOf(settings, history.levyReported, { payBillYTD, taxMonth }),
    history,
    payrollMonths: paidMonths,
    payrollMonthsNextYear,
    statutoryMonths,
    unsentPayrollMonths: unsentMonths.filter((month) => month <= taxMonth),
    unsentPayrollMonthsYear: unsentMonths,
    eaSingleDirector: accepted?.onlyPaysDirector === true,
    finalFpsSent: finalFpss.some((final) => isYes(final?.forYear)),
    ceasedFpsSent: finalFpss.some((final) => isYes(final?.becauseSchemeCeased)),
    spbpNorthernIreland: isBy(monthEnd, payrolls.northernIrelandFrom),
    serEarlierCase: ser && isBy(monthEnd, payrolls.earlierLeaveFrom),
  };
}

/** The Class 1 contributions of a whole tax year, and whether our data for that year is complete. */
async function previousYear(companyId: AnyId, startYear: number, today: Day) {
  const year = await readPayrollYear(companyId, startYear);
  const total = acceptedUpTo(year, 12);
  const isOver = taxYearFromStart(startYear).end < today;
  // A company that joined mid-year has no payrolls for month 1.
  const isWhole = year.paidMonths.includes(1) && year.unsentMonths.length === 0;
  return {
    prevYearNics: sumPounds([total?.erNI, total?.eeNI]),
    prevYearComplete: isOver && isWhole,
  };
}

export interface FiguresQuery {
  company: EpsCompany;
  /** The start year of the tax year. */
  y: number;
  taxMonth: number;
  /** The EPS being built, which is excluded from its own history. */
  excludeEpsId?: AnyId | null;
  today?: Day;
}

export async function computeEpsFigures(query: FiguresQuery): Promise<EpsFigures> {
  const { company, y, taxMonth, excludeEpsId, today = clock.today() } = query;
  const [sources, before] = await Promise.all([
    readEpsSources(company, y, excludeEpsId),
    previousYear(company._id, y - 1, today),
  ]);
  return { ...figuresOf(sources, taxMonth), ...before };
}
