/** National Insurance numbers: HMRC's form of one, and which records share one. */
import type { LeavingDetails, RecordId } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { leavingDayOf } from "../calendar/leavingDay.ts";
import { idText, refText, textOf, withoutSpaces } from "./fieldText.ts";

/** PAYENINOtype of the FPS schema; a space stands for a suffix that isn't known. */
export const NINO_PATTERN =
  /^(?!BG|GB|KN|NK|NT|TN|ZZ)[ABCEGHJ-PRSTW-Z][ABCEGHJ-NPRSTW-Z]\d{6}[A-D ]$/u;
const WITHOUT_SUFFIX = /^[A-Z]{2}\d{6}$/u;

/** Upper case without spaces. If the suffix letter is missing, a trailing space takes its place. */
export function normaliseNino(value: unknown): string {
  const nino = withoutSpaces(refText(value)).toUpperCase();
  return WITHOUT_SUFFIX.test(nino) ? `${nino} ` : nino;
}

export function isValidNino(value: unknown): boolean {
  return typeof value === "string" && NINO_PATTERN.test(value);
}

/** Finds a person's stored records, which hold the number with or without its suffix; null for no valid number. */
export function ninoRegex(value: unknown): RegExp | null {
  const nino = normaliseNino(value);
  return isValidNino(nino) ? new RegExp(`^${nino.slice(0, 8)}[A-D]? ?$`, "u") : null;
}

/** The form in which records are stored and compared. */
function storedNino(value: unknown): string {
  return normaliseNino(value).trim();
}

export interface NinoRecord {
  _id?: RecordId | null;
  id?: RecordId | null;
  companyId?: RecordId | null;
  nicNumber?: unknown;
  pensionPayee?: boolean | null;
  status?: string | null;
  leavingDetails?: LeavingDetails | null;
  /** HMRC knows that this employment has ended. */
  leaverReported?: boolean | null;
}

export interface NinoQuery {
  nino: unknown;
  pensionPayee?: boolean | null;
  others: readonly (NinoRecord | null | undefined)[];
  companyId?: RecordId | null;
  /** The id of the record being checked. Callers may use any of these four field names. */
  id?: RecordId | null;
  _id?: RecordId | null;
  selfId?: RecordId | null;
  excludeId?: RecordId | null;
  startDate?: unknown;
}

export interface NinoConflict {
  id: string;
  sameCompany: boolean;
  /** The other employment's leaving day, when the new one starts on or before it. */
  overlap?: Day;
}

/** Finds another active record with the same NI number. One worker and one pensioner record may coexist. */
export function ninoConflict(query: NinoQuery): NinoConflict | null {
  const nino = storedNino(query.nino);
  if (nino === "") return null;
  const ownId = idText(query.id, query._id, query.selfId, query.excludeId);
  const companyId = idText(query.companyId);
  const startsOn = toYmd(query.startDate);
  for (const other of query.others) {
    if (!other || other.status === "inactive" || other.leaverReported === true) continue;
    const id = idText(other._id, other.id);
    if (ownId !== "" && id === ownId) continue;
    if (storedNino(other.nicNumber) !== nino) continue;
    if ((other.pensionPayee === true) !== (query.pensionPayee === true)) continue;
    const conflict = {
      id,
      sameCompany: companyId !== "" && companyId === idText(other.companyId),
    };
    const leftOn = leavingDayOf(other);
    if (leftOn === null || startsOn === null) return conflict;
    if (startsOn <= leftOn) return { ...conflict, overlap: leftOn };
  }
  return null;
}

export interface FpsEmployment {
  nicNumber?: unknown;
  pensionPayee?: boolean | null;
  payrollId?: unknown;
  /** This FPS reports the leaving. */
  leaving?: boolean | null;
  leavingDate?: Day | null;
  startDate?: Day | null;
}

export interface PersonOnFps<T extends FpsEmployment> {
  nino: string;
  /** The employment whose name and address stand for the person. */
  primary: T;
  employments: T[];
}

/** Sorts after every digit. */
const NO_DATE = "~";

function sortKeys(employment: FpsEmployment): string[] {
  const leavingDate = employment.leavingDate || NO_DATE;
  return [employment.startDate || leavingDate, leavingDate, textOf(employment.payrollId)];
}

function compareKeys(a: readonly string[], b: readonly string[]): number {
  const at = a.findIndex((key, index) => key !== b[index]);
  if (at === -1) return 0;
  return (a[at] ?? "") < (b[at] ?? "") ? -1 : 1;
}

function personOf<T extends FpsEmployment>(nino: string, first: T, others: T[]): PersonOnFps<T> {
  const employments = [first, ...others];
  // The phone's JavaScript engine has no toSorted.
  employments.sort((a, b) => compareKeys(sortKeys(a), sortKeys(b)));
  const work = employments.filter((employment) => employment.pensionPayee !== true);
  const primary = work.find((employment) => employment.leaving !== true) ?? work[0];
  return { nino, primary: primary ?? employments[0] ?? first, employments };
}

/** The records of one FPS by person, in the order of each person's first record. */
export function groupEmploymentsByNino<T extends FpsEmployment>(
  list: readonly T[],
): PersonOnFps<T>[] {
  const groups = new Map<string, { nino: string; records: [T, ...T[]] }>();
  list.forEach((record, index) => {
    const nino = storedNino(record.nicNumber);
    // Records without an NI number are never grouped together.
    const key = nino || `record ${index}`;
    const group = groups.get(key);
    if (group) group.records.push(record);
    else groups.set(key, { nino, records: [record] });
  });
  return Array.from(groups.values(), ({ nino, records: [first, ...others] }) =>
    personOf(nino, first, others),
  );
}
