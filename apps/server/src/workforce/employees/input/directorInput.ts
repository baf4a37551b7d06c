/** Directorships (DIG 84A and 84B): how a director's NIC is worked out, and from when to when. */
import type { DirectorRecord, Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Refusal } from "@quorvex/contracts/refusal";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxWeek } from "@quorvex/rules/calendar/taxCalendar";
import { openingForTaxYear } from "@quorvex/rules/employment/openingYtd";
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
/** The desktop has a text of its own for the code. The detail says that this one is to be shown. */
const PAID_ELSEWHERE = {
  code: "DIRECTOR_CEASED_ON_REQUIRED",
  field: "director.ceasedOn",
  detail: "openingYtd",
  tr: "Devreden toplamlara göre önceki yazılım bu vergi yılında bu kişiye direktör olarak ödeme yaptı. Direktörlüğün bitiş tarihini girin. Öyle değilse “Şirket direktörü” kutusunu yeniden işaretleyin, “Atanma tarihi” alanını boşaltın ve işareti kaldırın.",
  en: "By the opening figures, earlier software has paid this person as a director in this tax year. Enter the date on which the directorship ended. If that isn't so, tick “Company director” again, empty “Appointed on”, and untick the box.",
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
  /** True if HMRC has no payment as a director that was made here. */
  isNeverReportedDirector?: boolean;
  today: Day;
}

/** The opening figures don't say how the NICs were worked out, but they are a director's from the appointment on. */
function wasPaidElsewhere(before: RecordBefore, appointedOn: unknown, today: Day): boolean {
  const lastPaid = toYmd(openingForTaxYear(before, today)?.lastPayDate);
  const appointed = toYmd(appointedOn);
  return lastPaid !== null && appointed !== null && appointed <= lastPaid;
}

const NO_DIRECTORSHIP = {
  code: "",
  appointedOn: null,
  ceasedOn: null,
  taxWkOfApptOfDirector: null,
} as const satisfies DirectorRecord;

/**
 * The director details of a create or an edit. A director who gets another title has to have an end date. If nobody has paid this
 * person as a director, it was entered by mistake: without an end date it is removed, so that NICs are an employee's again.
 */
export function directorshipInput(
  input: EmployeeInput,
  before: RecordBefore,
  { isNeverReportedDirector, today }: DirectorFacts,
): Refused | null {
  if (has(input, "director")) {
    const director: DirectorRecord = { ...before?.director };
    const refusal = directorInput(input.director, director);
    if (refusal) return refusal;
    input.director = director;
  }
  const { appointedOn, ceasedOn } = answersIn(saved(input, before, "director"));
  if (ceasedOn || isDirectorTitle(saved(input, before, "jobTitle"))) return null;
  const isEnding = isDirectorTitle(before?.jobTitle) || Boolean(before?.director?.ceasedOn);
  if (!isEnding) return null;
  if (isNeverReportedDirector) {
    if (wasPaidElsewhere(before, appointedOn, today)) return refusedApart(400, PAID_ELSEWHERE);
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
