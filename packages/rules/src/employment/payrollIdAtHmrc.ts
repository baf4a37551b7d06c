/** What HMRC knows of a payroll ID, and what that allows. */
import type { PayrollIdAtHmrc, StoredDate } from "@quorvex/contracts/employee";
import type { PayrollIdLock } from "@quorvex/contracts/payrollIds";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth } from "../calendar/taxCalendar.ts";
import { type CompanyRefFields, normalizeRefs } from "../rti/employerRefs.ts";

/** The company's PAYE scheme, "123/A246"; empty while it has no whole reference. */
export function companyPayeRef(company: CompanyRefFields): string {
  const { officeNo, payeRef } = normalizeRefs(company);
  return officeNo && payeRef ? `${officeNo}/${payeRef}` : "";
}

type HmrcRecord = Partial<
  Pick<PayrollIdAtHmrc, "id" | "source" | "payeRef" | "taxYearStart" | "submittedAt">
>;

function sentAt(submittedAt: StoredDate | undefined): number {
  return submittedAt ? new Date(submittedAt).getTime() : Number.NEGATIVE_INFINITY;
}

/**
 * Whether an accepted FPS should update our record of the ID that HMRC holds. False for an older FPS that is
 * accepted late, and for a correction of a closed year.
 */
export function isNewerHmrcRecord(
  held: HmrcRecord | null | undefined,
  candidate: HmrcRecord,
  payeRef: string,
): boolean {
  if (!candidate.id) return false;
  if (!held?.id) return true;
  const isOtherScheme = Boolean(held.payeRef && payeRef) && held.payeRef !== payeRef;
  if (isOtherScheme || held.source !== "fps") return true;
  const [heldYear, year] = [held.taxYearStart ?? 0, candidate.taxYearStart ?? 0];
  return heldYear === year
    ? sentAt(candidate.submittedAt) >= sentAt(held.submittedAt)
    : year > heldYear;
}

export interface PayrollIdFacts {
  /** The ID that HMRC holds. `unknownOld` is true if HMRC holds an ID that we don't know. */
  hmrcId: string | null;
  unknownOld: boolean;
  /** How many submissions with the ID await an answer, or were given up without one. */
  inFlight: number;
  maybeSent: number;
  /** HMRC was told of the leaving date. */
  leaverReported: boolean;
}

export function lockStateOf(facts: PayrollIdFacts): PayrollIdLock {
  if (facts.leaverReported) return "leaver";
  if (facts.inFlight > 0) return "inFlight";
  if (facts.maybeSent > 0) return "maybeSent";
  return facts.hmrcId || facts.unknownOld ? "locked" : "free";
}

/** In tax month 1 HMRC can't match a changed ID without the old one (RTI Data Items Guide, appendix 1.6). */
export function isFirstMonthDay(day: Day): boolean {
  return taxMonth(day) === 1;
}
