/** Directorships (DIG 84A and 84B): how a director's NIC is worked out, and from when to when. */
import type { DirectorRecord, Employee } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxWeek } from "@quorvex/rules/calendar/taxCalendar";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { isoDateInput } from "@quorvex/rules/rti/dateInput";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { P11_MSG } from "@quorvex/rules/rti/recordMessages";
import { type Refused, refused, refusedApart } from "../../../platform/requests/refused.ts";
import { type EmployeeInput, has, type RecordBefore, saved } from "./employeeInput.ts";

const BAD_CODE: Refusal = {
  code: "DIRECTOR_BAD_CODE",
  field: "director.code",
  tr: "NIC yöntemi AN ya da AL olmalı",
  en: "The NIC method must be AN or AL",
};
const BAD_DATE: Refusal = { code: "DIRECTOR_BAD_DATE", tr: "Geçersiz tarih", en: "Invalid date" };

function isDirectorTitle(jobTitle: unknown): boolean {
  return textOf(jobTitle).trim().toLowerCase() === "director";
}

/** Includes former directors: later payments in that tax year still count as a director's. */
export function hasDirectorData({
  jobTitle,
  director,
}: Pick<Employee, "jobTitle" | "director">): boolean {
  const { code, appointedOn, ceasedOn } = director ?? {};
  return isDirectorTitle(jobTitle) || Boolean(code || appointedOn || ceasedOn);
}

/** Returns null to clear the date, or false if it is invalid. */
function readDate(sent: unknown): Date | null | false {
  if (sent === null || sent === "") return null;
  const day = isoDateInput(typeof sent === "string" ? sent.slice(0, 10) : sent);
  return day === null ? false : new Date(day);
}

/**
 * Merges the input into the director record. Omitted fields are kept; the tax week is derived from the date.
 */
export function directorInput(sent: unknown, target: DirectorRecord): Refused | null {
  const { code, ...dates } = answersIn(sent);
  if (code !== undefined) {
    const method = (["", "AN", "AL"] as const).find((known) => known === (code ?? ""));
    if (method === undefined) return refused(400, BAD_CODE);
    target.code = method;
  }
  for (const field of ["appointedOn", "ceasedOn"] as const) {
    if (dates[field] === undefined) continue;
    const date = readDate(dates[field]);
    if (date === false) return refused(400, { ...BAD_DATE, field: `director.${field}` });
    target[field] = date;
  }
  const [appointed, ceased] = [toYmd(target.appointedOn), toYmd(target.ceasedOn)];
  if (appointed !== null && ceased !== null && ceased < appointed) {
    const { message: tr, messageEn: en } = P11_MSG.DIRECTOR_DATES_INVALID();
    return refusedApart(400, {
      code: "DIRECTOR_DATES_INVALID",
      field: "director.ceasedOn",
      tr,
      en,
    });
  }
  if (appointed !== null) target.taxWkOfApptOfDirector = taxWeek(appointed);
  else if (dates["appointedOn"] !== undefined) target.taxWkOfApptOfDirector = null;
  return null;
}

export interface DirectorFacts {
  /** True if HMRC was never told that this person is a director. */
  isNeverReportedDirector?: boolean;
}

const NO_DIRECTORSHIP = {
  code: "",
  appointedOn: null,
  ceasedOn: null,
  taxWkOfApptOfDirector: null,
} as const satisfies DirectorRecord;

/**
 * The director details of a create or an edit. A director who gets another title has to have an end date. If HMRC was never told of
 * the directorship, it was entered by mistake: without an end date it is removed, so that NICs are an employee's again.
 */
export function directorshipInput(
  input: EmployeeInput,
  before: RecordBefore,
  { isNeverReportedDirector }: DirectorFacts,
): Refused | null {
  if (has(input, "director")) {
    const director: DirectorRecord = { ...before?.director };
    const refusal = directorInput(input.director, director);
    if (refusal) return refusal;
    input.director = director;
  }
  const { ceasedOn } = answersIn(saved(input, before, "director"));
  if (ceasedOn || isDirectorTitle(saved(input, before, "jobTitle"))) return null;
  const isEnding = isDirectorTitle(before?.jobTitle) || Boolean(before?.director?.ceasedOn);
  if (!isEnding) return null;
  if (isNeverReportedDirector) {
    input.director = { ...NO_DIRECTORSHIP };
    return null;
  }
  const { message: tr, messageEn: en } = P11_MSG.DIRECTOR_CEASED_ON_REQUIRED();
  return refusedApart(400, {
    code: "DIRECTOR_CEASED_ON_REQUIRED",
    field: "director.ceasedOn",
    tr,
    en,
  });
}
