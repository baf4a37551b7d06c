/** What the year's accepted or in-flight EPSs report. Later EPSs build on these values. */
import type { EpsBroughtForward } from "@quorvex/contracts/company";
import type { EpsHistory, RecoverableStatutoryPay } from "@quorvex/contracts/eps";
import type { RecoveryReported } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { cisEntered } from "@quorvex/rules/rti/cisSuffered";
import { epsDueDate } from "@quorvex/rules/rti/epsCalendar";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { pick, type Picked } from "../../../platform/database/pick.ts";
import {
  type EpsSubmission,
  EpsSubmissions,
  REPORTED,
} from "../../../records/hmrc/epsSubmissions.ts";

const FIELDS = ["taxMonth", "content", "sentOn", "hmrc.submittedAt", "createdAt"] as const;
export type ReportedEps = Picked<EpsSubmission, (typeof FIELDS)[number]>;

export function sentAt({ hmrc, createdAt }: Pick<ReportedEps, "hmrc" | "createdAt">): number {
  return new Date(hmrc.submittedAt ?? createdAt).getTime();
}

const sentDay = (eps: ReportedEps): Day => eps.sentOn ?? ukToday(new Date(sentAt(eps)));

/** In the order in which they were sent. */
export async function readReportedEpss(
  company: AnyId,
  taxYearStart: number,
  excludeEpsId?: AnyId | null,
): Promise<ReportedEps[]> {
  const found = await pick(EpsSubmissions, FIELDS).find({
    company,
    taxYearStart,
    submissionStatus: { $in: REPORTED },
    ...(excludeEpsId && { _id: { $ne: excludeEpsId } }),
  });
  // Ids increase, so they order EPSs of the same millisecond.
  return found.toSorted(
    (a, b) => sentAt(a) - sentAt(b) || String(a._id).localeCompare(String(b._id)),
  );
}

/** The CIS amount of the latest tax month up to `month`. Within a month, the last EPS wins. */
function lastCis(reported: readonly ReportedEps[], month: number): number | null {
  const amounts = reported
    .filter(({ taxMonth, content }) => taxMonth <= month && cisEntered(content.cisSuffered))
    .toSorted((a, b) => a.taxMonth - b.taxMonth);
  const last = amounts.at(-1);
  return last ? Number(last.content.cisSuffered) : null;
}

const claimOf = (reported: readonly ReportedEps[]) =>
  reported.findLast(({ content }) => content.empAllce !== undefined)?.content.empAllce;

/**
 * Whether the Employment Allowance lowers what is due for a tax month. A claim, like its end, counts from its own month
 * on, but never for a month whose 19th was over when it was sent (HMRC's PAYE manual, PAYE56035).
 */
export function allowanceCounts(
  reported: readonly ReportedEps[],
  { y, month }: { y: number; month: number },
  broughtForward: EpsBroughtForward = {},
): boolean {
  const due = epsDueDate(y, month);
  const inTime = reported.filter((eps) => eps.taxMonth <= month && sentDay(eps) <= due);
  const claim = claimOf(inTime);
  return claim ? claim === "yes" : broughtForward.eaClaimed === true;
}

const recoveredIn = ({ recovered, compensation }: RecoverableStatutoryPay): number =>
  sumPounds([...Object.values(recovered), ...Object.values(compensation)]);

/**
 * How the year's recovered statutory pay up to a month was reported. An EPS can be older than the month's last payday, so its sum
 * decides, not its tax month.
 */
export function recoveryReportOf(
  reported: readonly ReportedEps[],
  recoverable: RecoverableStatutoryPay,
  dueDate: Day,
): RecoveryReported {
  const pounds = recoveredIn(recoverable);
  const eps = reported.find(
    ({ content }) => content.recoverable && recoveredIn(content.recoverable) >= pounds,
  );
  if (!eps) return "no";
  return sentDay(eps) <= dueDate ? "inTime" : "late";
}

export function historyOf(
  reported: readonly ReportedEps[],
  month: number,
  broughtForward: EpsBroughtForward = {},
): EpsHistory {
  const contents = reported.map(({ content }) => content);
  // A later "no" withdraws the allowance for the whole year.
  const indicator = claimOf(reported);
  const types = contents.flatMap(({ recoverable }) => recoverable?.included ?? []);
  return {
    eaClaimed: indicator ? indicator === "yes" : broughtForward.eaClaimed === true,
    cisLast: lastCis(reported, month),
    finalEpsSent: contents.some(({ final }) => final?.forYear === true),
    ceasedEpsSent: contents.some(({ final }) => final?.schemeCeased === true),
    statutoryTypes: [...new Set(types)],
    levyReported: broughtForward.levyReported === true || contents.some(({ levy }) => levy),
  };
}
