/** Validates an employee's identity fields by HMRC's RTI Data Items Guide (DIG). */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Refusal } from "@quorvex/contracts/refusal";
import { dobProblem, isoDateInput } from "@quorvex/rules/rti/dateInput";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { isValidPassport, normaliseGender, normaliseTitle } from "@quorvex/rules/rti/identity";
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import { type Refused, refused } from "../../../platform/requests/refused.ts";
import {
  type EmployeeInput,
  has,
  isBlank,
  readYesNo,
  type RecordBefore,
  saved,
} from "./employeeInput.ts";

/**
 * `tr` and `en` carry the same message in Turkish and English; callers tell refusals apart by
 * `code` and `field`.
 */
const NON_INDIVIDUAL_INVALID: Refusal = {
  code: "NON_INDIVIDUAL_INVALID",
  field: "paymentToANonIndividual",
  tr: '"Kuruma ödeme" göstergesi yalnız evet / hayır olabilir.',
  en: "The non-individual payment indicator must be true or false.",
};
const DOB_REQUIRED: Refusal = {
  code: "DOB_REQUIRED",
  field: "dateOfBirth",
  tr: "Doğum tarihi zorunlu (HMRC her bildirimde çalışanın doğum tarihini ister)",
  en: "The date of birth is required (HMRC needs it on every submission)",
};
const DOB_INVALID: Refusal = {
  code: "DOB_INVALID",
  field: "dateOfBirth",
  tr: "Doğum tarihi geçersiz; YYYY-AA-GG biçiminde gerçek ve geçmiş bir tarih girin",
  en: "The date of birth is not valid; enter a real past date as YYYY-MM-DD",
};
/**
 * Both names share the code NAME_REQUIRED, so only `field` shows which one is missing.
 */
const FIRST_NAME_REQUIRED: Refusal = {
  code: "NAME_REQUIRED",
  field: "firstName",
  tr: "Ad zorunlu",
  en: "The first name is required",
};
const LAST_NAME_REQUIRED: Refusal = {
  code: "NAME_REQUIRED",
  field: "lastName",
  tr: "Soyad zorunlu",
  en: "The surname is required",
};
const GENDER_INVALID: Refusal = {
  code: "GENDER_INVALID",
  field: "gender",
  tr: "Cinsiyet Erkek ya da Kadın olmalı (HMRC yalnız M ya da F kabul eder)",
  en: "The gender must be male or female (HMRC takes only M or F)",
};
const NINO_INVALID: Refusal = {
  code: "NINO_INVALID",
  field: "nicNumber",
  tr: "Ulusal Sigorta numarası geçersiz (ör. AB123456C); bilinmiyorsa boş bırakın",
  en: "The National Insurance number is not valid (e.g. AB123456C); leave it empty if it is not known",
};
const PASSPORT_INVALID: Refusal = {
  code: "PASSPORT_INVALID",
  field: "passportNo",
  tr: "Pasaport numarası geçersiz (en fazla 35 karakter: harf, rakam, boşluk ve nokta, virgül, tire gibi işaretler; # _ ya da Türkçe harf yok)",
  en: "The passport number is not valid (up to 35 characters: letters, digits, spaces and marks such as . , - ( ); no # or _)",
};

/**
 * Returns a plain refusal without an HTTP status, which `identityRules` adds. A rule may already
 * have written its normalised value to the input when it refuses.
 */
type Rule = (input: EmployeeInput, before: RecordBefore, today: Day) => Refusal | null;

const nonIndividual: Rule = (input) => {
  const sent = input.paymentToANonIndividual;
  if (sent === undefined) return null;
  // Null, which clears the field, is stored as false. An absent flag has already returned, so an
  // edit that doesn't send it leaves the stored value alone.
  const isBody = readYesNo(sent ?? false);
  if (isBody === undefined) return NON_INDIVIDUAL_INVALID;
  input.paymentToANonIndividual = isBody;
  return null;
};

/** A non-individual has no date of birth (DIG 147). It is required again when that flag is cleared. */
function isDateOfBirthMissing(input: EmployeeInput, before: RecordBefore): boolean {
  // The strict comparison works for text such as "true" only because `nonIndividual` has already
  // turned it into a boolean.
  if (saved(input, before, "paymentToANonIndividual") === true) return false;
  // Reached only if the flag won't be true after the save, so a stored true means that this edit
  // clears it.
  const isPersonAgain = before?.paymentToANonIndividual === true && !before.dateOfBirth;
  // An edit that doesn't touch the date passes even if an old record has none; otherwise such a
  // record couldn't be changed at all.
  return !before || has(input, "dateOfBirth") || isPersonAgain;
}

const dateOfBirth: Rule = (input, before, today) => {
  const sent = input.dateOfBirth;
  if (isBlank(sent)) {
    if (isDateOfBirthMissing(input, before)) return DOB_REQUIRED;
    // Only a non-individual gets here with a blank date that was sent. Empty text becomes null, so
    // no text is stored in a date field.
    if (has(input, "dateOfBirth")) input.dateOfBirth = null;
    return null;
  }
  const day = isoDateInput(sent);
  // The first test catches text that isn't a real day, such as 1990-02-30; the second judges a
  // real day against today.
  if (day === null || dobProblem(day, today)) return DOB_INVALID;
  input.dateOfBirth = new Date(day);
  return null;
};

function name(field: "firstName" | "lastName", refusal: Refusal): Rule {
  return (input, before) => {
    // An edit may leave the name out, but one that sends it blank is refused, as on a create.
    if (before && !has(input, field)) return null;
    const text = textOf(input[field]).trim();
    input[field] = text;
    return text === "" ? refusal : null;
  };
}

const middleName: Rule = (input) => {
  if (has(input, "middleName")) input.middleName = textOf(input.middleName).trim();
  return null;
};

/** An edit can't remove the gender: an empty value is refused too. */
const gender: Rule = (input, before) => {
  // Tests for the key instead of using `has`, so a gender sent as undefined also counts as an
  // attempt to remove it.
  if (before && !("gender" in input)) return null;
  const known = normaliseGender(input.gender);
  input.gender = known;
  return known === null ? GENDER_INVALID : null;
};

const nicNumber: Rule = (input) => {
  if (!has(input, "nicNumber")) return null;
  const nino = normaliseNino(input.nicNumber);
  // A number without a suffix is stored without the trailing space that the FPS uses.
  input.nicNumber = nino.trim();
  // An empty number means that it isn't known, and is accepted. The check takes the untrimmed
  // number, not the stored form.
  return nino === "" || isValidNino(nino) ? null : NINO_INVALID;
};

/** An invalid title is ignored, not refused. */
const title: Rule = (input) => {
  if (!has(input, "title")) return null;
  const known = normaliseTitle(input.title);
  // A known title is stored in its standard form ("rev" becomes "Rev"). A blank one keeps its key
  // with no value, which removes the title. For an unknown one the key is deleted, so an edit
  // keeps the stored title.
  if (known !== null || isBlank(input.title)) input.title = known ?? undefined;
  else delete input.title;
  return null;
};

const passportNo: Rule = (input) => {
  if (!has(input, "passportNo")) return null;
  const number = textOf(input.passportNo).trim();
  input.passportNo = number;
  // Empty text is accepted, so an edit can clear the number.
  return number === "" || isValidPassport(number) ? null : PASSPORT_INVALID;
};

const nicCategory: Rule = (input) => {
  const letter = input.nicCategory;
  // Only tidies the letter. Whether it is allowed is decided later in the chain, by
  // `niLetterInput`, which then sees "F" for a typed "f".
  if (typeof letter === "string") input.nicCategory = letter.trim().toUpperCase();
  return null;
};

/**
 * The order decides which refusal is returned first. `nonIndividual` must also stay before
 * `dateOfBirth`, which reads the flag as a boolean.
 */
const RULES: readonly Rule[] = [
  nonIndividual,
  dateOfBirth,
  name("firstName", FIRST_NAME_REQUIRED),
  name("lastName", LAST_NAME_REQUIRED),
  middleName,
  gender,
  nicNumber,
  title,
  passportNo,
  nicCategory,
];

/**
 * Adapts each rule to the signature of the main chain, which passes a whole set of facts; these
 * rules need only `today`.
 */
export const identityRules = RULES.map(
  (rule) =>
    (input: EmployeeInput, before: RecordBefore, { today }: { today: Day }): Refused | null => {
      const refusal = rule(input, before, today);
      return refusal && refused(400, refusal);
    },
);
