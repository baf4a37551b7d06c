/** Turns a company's records into the input of the deadline rules. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { paydaysOfGroups } from "@quorvex/rules/calendar/payPeriodDue";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { taxMonth } from "@quorvex/rules/calendar/taxCalendar";
import {
  type CompanyFacts,
  type RunFacts,
  TAX_MONTHS,
  type YearFacts,
} from "@quorvex/rules/notifications/companyFacts";
import { countsByFrequency, staffedPaydays } from "@quorvex/rules/notifications/payGroups";
import { isLeaverRun } from "@quorvex/rules/employment/leaverFps";
import { taxMonthRange, taxYearStartOf, yearLabel } from "@quorvex/rules/rti/epsCalendar";
import { isYes } from "@quorvex/rules/rti/finalSubmission";
import { paysQuarterly } from "@quorvex/rules/rti/paymentState";
import { ceasedDayOf, isPaidAgain } from "@quorvex/rules/rti/schemeCeased";
import { LOCKED } from "../../../records/payRuns/payrollBatches.ts";
import type { CompanyRecords, ScannedEps, ScannedRun } from "./companyRecords.ts";
import type { ScannedCompany } from "./ruleScan.ts";

/**
 * The type admits null so that a normalised frequency can be looked up as it is. Null isn't in the
 * set, so it never counts as infrequent.
 */
const INFREQUENT = new Set<PayFrequency | null>(["M3", "M6", "MA"]);

function monthsOf(runs: readonly ScannedRun[]): number[] {
  // Several runs in one tax month give that month once.
  return [...new Set(runs.map(({ payDate }) => taxMonth(payDate)))];
}

/**
 * The tax months for which an EPS declares that nobody is paid. A period of inactivity can reach into the next tax
 * year, so the dates of both years' EPSs count. It ends when people are paid again.
 */
export function coveredMonths(
  epss: readonly Pick<ScannedEps, "taxYearStart" | "content" | "resolved">[],
  year: number,
  paidOn: readonly Day[],
): number[] {
  const covers = (
    { taxYearStart, content, resolved }: (typeof epss)[number],
    month: number,
  ): boolean => {
    const { start, end } = taxMonthRange(year, month);
    // Month numbers belong to the EPS's own tax year, so those of another year are ignored. The
    // days of inactivity are full dates and may cross into the next year.
    const months = taxYearStart === year ? content.noPayment : undefined;
    const days = resolved?.inactivity;
    // The whole month must lie in the period. With inactivity from 10 May to 5 October, month 2 (6
    // May to 5 June) isn't covered, and months 3 to 6 are, as long as nobody is paid again.
    return Boolean(
      (months && months.fromMonth <= month && month <= months.toMonth) ||
      (days && days.from <= start && end <= days.to && !isPaidAgain(days.from, end, paidOn)),
    );
  };
  return TAX_MONTHS.filter((month) => epss.some((eps) => covers(eps, month)));
}

function isFinalFps({ submissionStatus, fpsJSON }: ScannedRun): boolean {
  const final = fpsJSON?.finalSubmission;
  const isFinal = isYes(final?.forYear) || isYes(final?.becauseSchemeCeased);
  // The flag counts only while the run's status is one of `LOCKED`. A missing status is looked up
  // as null.
  return isFinal && LOCKED.includes(submissionStatus ?? null);
}

function yearFacts(
  { rtiSettings }: ScannedCompany,
  records: CompanyRecords,
  year: number,
): Omit<YearFacts, "recoveryDue" | "hasBenefits" | "firstMonth" | "hadAcceptedFps"> {
  // A run belongs to the year of its pay date, not of its creation.
  const runs = records.runs.filter(({ payDate }) => taxYearStartOf(payDate) === year);
  // Corrections of a closed year don't count as the FPS of a month, but they stay in `runs`, where
  // one can still carry the final submission.
  const payRuns = runs.filter((run) => !run.closedYearCorrection?.sourceBatchId);
  const epss = records.epss.filter(({ taxYearStart }) => taxYearStart === year);
  const contents = epss.map(({ content }) => content);
  // `epsCover` gets the EPSs of both years, because a period of inactivity can begin in the year
  // before; the other facts use this year's. `levySentUpTo` is the latest month whose EPS has a
  // levy: with levies in months 3 and 5 and none in 6 it is 5, and with no levy at all 0.
  return {
    anyFpsMonths: monthsOf(payRuns),
    acceptedFpsMonths: monthsOf(payRuns.filter((run) => run.submissionStatus === "accepted")),
    epsCover: coveredMonths(records.epss, year, records.paidOn),
    levyLiable: rtiSettings?.levy?.liable === true,
    levySentUpTo: Math.max(0, ...epss.map((eps) => (eps.content.levy ? eps.taxMonth : 0))),
    finalSent:
      runs.some(isFinalFps) || contents.some(({ final }) => final?.forYear || final?.schemeCeased),
    eaClaimed:
      contents.some(({ empAllce }) => empAllce === "yes") ||
      rtiSettings?.epsBroughtForward?.[year]?.eaClaimed === true,
    serSet: rtiSettings?.serByYear?.[year] !== undefined,
  };
}

function runFacts(run: ScannedRun, runs: readonly ScannedRun[]): RunFacts {
  const facts = { _id: String(run._id), payDate: run.payDate, status: run.submissionStatus };
  if (isLeaverRun(run)) {
    // It pays nobody, so it is never late. The clerk is reminded of it from the next day on.
    const taxYear = yearLabel(taxYearStartOf(run.payDate));
    // A leaver's run has no source to wait for, so the day of its own creation takes that place.
    return { ...facts, correction: { taxYear, sourceAcceptedOn: toYmd(run.createdAt) } };
  }
  const { sourceBatchId, taxYear = "" } = run.closedYearCorrection ?? {};
  // Without a source batch it is an ordinary run and gets no `correction`.
  if (!sourceBatchId) return facts;
  // The source is looked up among the runs that were read. If it isn't there, or isn't accepted,
  // the date is null.
  const source = runs.find(({ batchId }) => batchId === sourceBatchId);
  // An accepted source without a response time falls back to its pay date.
  const sourceAcceptedOn =
    source?.submissionStatus === "accepted"
      ? (toYmd(source.hmrc?.respondedAt) ?? source.payDate)
      : null;
  return { ...facts, correction: { taxYear, sourceAcceptedOn } };
}

/** `recovery` holds each year's months with unclaimed statutory pay. */
export function companyFacts(
  company: ScannedCompany,
  records: CompanyRecords,
  today: Day,
  recovery: Readonly<Record<number, YearFacts["recoveryDue"]>>,
): CompanyFacts {
  const year = taxYearStartOf(today);
  const annualPayMonth = company.rtiSettings?.annualScheme?.payMonth ?? null;
  // A set leaving status removes a person at once, even if the leaving date is still to come.
  const current = records.staff.filter(({ leavingDetails }) => !leavingDetails?.status);
  // People who start after today are left out; without a start date they count as started. Each
  // stands for one person when `countsByFrequency` adds them up.
  const staff = current
    .filter(({ dateStarted }) => (toYmd(dateStarted) ?? today) <= today)
    .map((employee) => ({ ...employee, count: 1 }));
  // With no staff the days are dropped, so a payment can't end a declared inactivity.
  const paidOn = staff.length > 0 ? records.paidOn : [];
  // The shortened `paidOn` replaces the one in `records`, so the month cover of both years follows
  // the same rule.
  const factsOf = (one: number) => ({
    ...yearFacts(company, { ...records, paidOn }, one),
    recoveryDue: recovery[one] ?? {},
  });
  // `infrequentPay` also looks at people who haven't started yet. `staffedPaydays` gets all the
  // staff that were read, with a leaving date for those whose leaving status is set. Benefits are
  // given for the year before only, as they are reported after its end.
  return {
    today,
    company: {
      _id: String(company._id),
      name: company.companyName ?? "",
      ceasedDate: ceasedDayOf(company.schemeCeased),
      annualPayMonth,
      payeQuarterly: paysQuarterly(company.rtiSettings, today),
      infrequentPay: current.some(({ payrollType }) => INFREQUENT.has(normaliseFreq(payrollType))),
    },
    years: {
      [year - 1]: { ...factsOf(year - 1), hasBenefits: records.hadBenefitsLastYear },
      [year]: factsOf(year),
    },
    batches: records.runs.map((run) => runFacts(run, records.runs)),
    paidOn,
    paydays: paydaysOfGroups(
      countsByFrequency(staff, annualPayMonth !== null),
      records.paydays,
      today,
      staffedPaydays(
        records.staff.map(({ leavingDetails, ...one }) => ({
          ...one,
          ...(leavingDetails?.status && { dateOfLeaving: leavingDetails.dateOfLeaving }),
        })),
      ),
    ),
  };
}
