/** The identity and address checks that stop a step, and the same fields as the server stores them. */
import { ukToday } from "@quorvex/rules/calendar/days";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { addressMessage, needsTwoLines, validateEmployeeAddress } from "@quorvex/rules/rti/address";
import { dobProblem, isoDateInput } from "@quorvex/rules/rti/dateInput";
import { emailProblem } from "@quorvex/rules/rti/email";
import { isValidPassport, normaliseTitle } from "@quorvex/rules/rti/identity";
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import { half } from "../../../shared/i18n/serverMessage.ts";
import type { en } from "../en.ts";
import { taxCodeMessage } from "../taxCodeMessage.ts";
import type { T } from "../texts.ts";
import type { EmployeeForm, FieldName } from "./employeeForm.ts";
import { type Step, stepOfField } from "./fieldSteps.ts";

/**
 * Reasons are keys of the English texts, so a check can't return one that `identityErrors` has no
 * text for.
 */
type Reason = keyof typeof en.problems;
export type FieldErrors = Partial<Record<FieldName, string>>;

/**
 * Also the list that `isAddressChanged` compares: a change in one of these sends the whole
 * address.
 */
export const ADDRESS_FIELDS = [
  "fullAddress",
  "city",
  "postcode",
  "addressAbroad",
  "foreignCountry",
] as const;
type Address = Pick<EmployeeForm, (typeof ADDRESS_FIELDS)[number]>;

/**
 * False means no problem. A blank date is accepted for a non-individual only, but a date that is
 * filled in is checked for both.
 */
function birthDateProblem({ dateOfBirth, paymentToANonIndividual }: EmployeeForm): Reason | false {
  if (dateOfBirth.trim() === "") return !paymentToANonIndividual && "dobRequired";
  return dobProblem(isoDateInput(dateOfBirth), ukToday()) && "dobInvalid";
}

/** With `keep`, only the problems of those fields. */
export function identityProblems(
  form: EmployeeForm,
  keep?: readonly FieldName[],
): Partial<Record<FieldName, Reason>> {
  const nino = normaliseNino(form.nicNumber);
  // Trimmed before the tests below, so a passport number of spaces counts as empty and passes.
  const passportNo = form.passportNo.trim();
  // Each test gives false when the field is fine and its reason otherwise. NINO and passport
  // number are optional, so they are checked only when filled in.
  const checks: [FieldName, Reason | false][] = [
    ["firstName", form.firstName.trim() === "" && "firstNameRequired"],
    ["lastName", form.lastName.trim() === "" && "lastNameRequired"],
    ["email", emailProblem(form.email) !== null && "emailInvalid"],
    ["gender", !["male", "female"].includes(form.gender) && "genderRequired"],
    ["dateOfBirth", birthDateProblem(form)],
    ["nicNumber", nino !== "" && !isValidNino(nino) && "ninoInvalid"],
    ["passportNo", passportNo !== "" && !isValidPassport(passportNo) && "passportInvalid"],
  ];
  // Without `keep` every problem stays; an empty `keep` removes them all.
  return Object.fromEntries(
    checks.filter(([name, reason]) => reason !== false && (keep?.includes(name) ?? true)),
  );
}

export function identityErrors(form: EmployeeForm, t: T): FieldErrors {
  const problems = Object.entries(identityProblems(form));
  return Object.fromEntries(problems.map(([name, reason]) => [name, t(`problems.${reason}`)]));
}

/** The text of the address's first problem, at its field. */
export function addressProblems(form: EmployeeForm, t: T): FieldErrors {
  // The starter source has a say in whether two lines are required, so changing it can make an
  // unchanged address fail.
  const requireTwo = needsTwoLines(form, form.starter.source);
  const check = validateEmployeeAddress(form, { requireTwo });
  if (check.ok) return {};
  return { [check.field]: half(addressMessage(check.code, check.params), t.language) };
}

export function payFreqProblems({ payrollType }: EmployeeForm, t: T): FieldErrors {
  return normaliseFreq(payrollType) ? {} : { payrollType: t("problems.payFrequencyRequired") };
}

/** An empty code is no problem: the starter rule may still give one. */
export function taxCodeProblems({ taxCode }: EmployeeForm, t: T): FieldErrors {
  const { error } = taxCodeMessage(taxCode, t);
  return error ? { taxCode: error } : {};
}

/**
 * With errors for email and taxCode, the step "info" gets only the email one. "starter" always
 * gets {}, because no field belongs to it.
 */
export function errorsOfStep(errors: FieldErrors, step: Step): FieldErrors {
  return Object.fromEntries(Object.entries(errors).filter(([name]) => stepOfField(name) === step));
}

const trimmed = (text: string) => text.trim();

/**
 * The keys decide which fields `identityPayload` picks, and the functions how each is sent. A
 * field added here is normalised in both the create and the edit request.
 */
const STORED_FORMS = {
  // A title that can't be normalised is sent as typed, less the outer spaces; an unreadable date
  // of birth is treated the same way.
  title: (text: string) => normaliseTitle(text) ?? text.trim(),
  firstName: trimmed,
  middleName: trimmed,
  lastName: trimmed,
  dateOfBirth: (text: string) => isoDateInput(text) ?? text.trim(),
  nicNumber: normaliseNino,
  passportNo: trimmed,
};
type Identity = Partial<Record<keyof typeof STORED_FORMS, string>>;

/** The identity fields that `values` has, normalised. */
export function identityPayload(values: Identity): Identity {
  // Loops over the table, not over `values`, so the other form fields that `requestFields` passes
  // are ignored. Undefined is left out, but "" is kept: an edit that empties middleName sends ""
  // and so can clear it.
  const entries = Object.entries(STORED_FORMS).flatMap(([name, normalise]) => {
    const value = values[name as keyof Identity];
    return value === undefined ? [] : [[name, normalise(value)] as const];
  });
  return Object.fromEntries(entries);
}

/** An invalid postcode goes as typed, so that the server's refusal names it. */
export function addressPayload(address: Address): Address {
  const { addressAbroad } = address;
  // Runs without `requireTwo`, and only the postcode depends on the result: the normalised one if
  // the address passes, else the typed one, or "" for an address abroad.
  const check = validateEmployeeAddress(address);
  const typedPostcode = addressAbroad ? "" : address.postcode.trim();
  // A country left over from before the abroad box was unticked isn't sent: with `addressAbroad`
  // false, "France" becomes "".
  return {
    fullAddress: address.fullAddress.trim(),
    city: address.city.trim(),
    postcode: check.ok ? check.value.postcode : typedPostcode,
    addressAbroad,
    foreignCountry: addressAbroad ? address.foreignCountry.trim() : "",
  };
}
