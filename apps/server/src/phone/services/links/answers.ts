/** The answers with which a person proves that an employee record or a company is theirs. */
import type { Employee } from "@quorvex/contracts/employee";
import type { AnswerKind } from "@quorvex/contracts/phoneAccess";
import { niAnswer, normCompanyNo, normNi, normUtr } from "@quorvex/rules/links/answers";
import { isoDateInput } from "@quorvex/rules/rti/dateInput";
import { lockEnd, triesLeft } from "../../../platform/limits/lockout.ts";
import type { Attempts } from "../../../records/phone/fields.ts";
import type { LinkProof } from "../../../records/phone/mobileLinks.ts";
import type { CompanyView } from "../../../records/readModels.ts";
import { fieldsOf } from "../../../office/shared/input.ts";
import { PhoneError, type PhoneRefusal } from "../phoneError.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

const LOCKED: PhoneRefusal = [
  423,
  "MOBILE_INVITE_LOCKED",
  "Çok fazla hatalı deneme. Daha sonra tekrar deneyin. / Too many wrong answers. Try again later.",
];
const ANSWER_WRONG: PhoneRefusal = [
  400,
  "MOBILE_INVITE_ANSWER_WRONG",
  "Bilgiler kayıtlarımızla eşleşmiyor. / The details do not match our records.",
];

export type EmployeeFactors = Pick<Employee, "dateOfBirth" | "nicNumber">;
export type CompanyFactors = Pick<CompanyView, "companyNo" | "utrNumber">;

/** An empty answer never equals an empty stored value. */
function matches(given: string | null | undefined, stored: string | null): boolean {
  return Boolean(stored) && given === stored;
}

/** The employee must give all of these. */
export function employeeNeeds(employee: EmployeeFactors | undefined): AnswerKind[] {
  return normNi(employee?.nicNumber) ? ["dob", "nino"] : ["dob"];
}

/** The employer must give one of these. The list is empty when the company has neither on record. */
export function companyNeeds(company: CompanyFactors | undefined): AnswerKind[] {
  const needs: AnswerKind[] = [];
  if (normCompanyNo(company?.companyNo)) needs.push("companyNo");
  if (normUtr(company?.utrNumber)) needs.push("utr");
  return needs;
}

/** Null for a wrong answer. A stored date of birth is read as its UTC day. */
export function employeeProof(
  { dateOfBirth, nicNumber }: EmployeeFactors,
  answers: unknown,
): LinkProof | null {
  const { dob, nino } = fieldsOf(answers);
  if (!matches(trimmed(dob), isoDateInput(dateOfBirth))) return null;
  if (!normNi(nicNumber)) return "invite_dob";
  return matches(niAnswer(trimmed(nino), nicNumber), normNi(nicNumber)) ? "invite_dob_nino" : null;
}

/** Null for a wrong answer. */
export function companyProof(company: CompanyFactors, answers: unknown): LinkProof | null {
  const { companyNo, utr } = fieldsOf(answers);
  if (matches(normCompanyNo(trimmed(companyNo)), normCompanyNo(company.companyNo)))
    return "invite_company_no";
  return matches(normUtr(trimmed(utr)), normUtr(company.utrNumber)) ? "invite_utr" : null;
}

/** `counter` is missing or unlocked when a right answer cleared it a moment ago: then the person may retry at once. */
export function lockedError(counter: Attempts | null | undefined): PhoneError {
  const lockedUntil = lockEnd(counter) ?? new Date();
  const retryAfter = Math.max(Math.ceil((lockedUntil.getTime() - Date.now()) / 1_000), 0);
  return new PhoneError(LOCKED, { lockedUntil, retryAfter });
}

/** The refusal for a wrong answer that has been counted. It never says which answer was wrong. */
export function wrongAnswerError(counter: Attempts): PhoneError {
  return lockEnd(counter)
    ? lockedError(counter)
    : new PhoneError(ANSWER_WRONG, { remaining: triesLeft(counter) });
}
