/** How somebody is taxed and paid: tax code, NI letter, pay frequency, hours band. */
import type { Refusal } from "@quorvex/contracts/refusal";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { letterAllowed } from "@quorvex/rules/ni/niLetters";
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { quotable, textOf } from "@quorvex/rules/rti/fieldText";
import { normaliseBand } from "@quorvex/rules/rti/hoursBand";
import { P11_MSG } from "@quorvex/rules/rti/recordMessages";
import { type Refused, refused, refusedApart } from "../../../platform/requests/refused.ts";
import {
  type EmployeeInput,
  has,
  isBlank,
  readYesNo,
  type RecordBefore,
  saved,
  storedDay,
} from "./employeeInput.ts";
import { invalidField } from "./storeErrors.ts";

/** A Week1/Month1 marker on the code sets the basis; without one the basis stays as it is. */
export function applyTaxCodeInput(input: EmployeeInput): Refused | null {
  const { taxCode } = input;
  // An omitted or cleared code passes untouched, and the basis isn't changed either.
  if (taxCode === undefined || taxCode === null || taxCode === "") return null;
  const code = normaliseTaxCode(taxCode);
  if (code.ok) {
    input.taxCode = code.code;
    if (code.basisNonCumulative) input.basisNonCumulative = true;
    return null;
  }
  const typed = quotable(textOf(taxCode));
  // An unknown D code gets its own text. Other reasons share the general one, but the exact
  // `reason` still goes out with the refusal.
  const texts =
    code.reason === "D_RATE"
      ? { tr: `Bu vergi yılında böyle bir D kodu yok: ${typed}`, en: `No such D code: ${typed}` }
      : {
          tr: `Geçersiz vergi kodu: ${typed} (örn. 1257L, K475, BR, 0T, NT, D0, S1257L, C1257L)`,
          en: "Invalid tax code",
        };
  const refusal = { code: "INVALID_TAX_CODE", field: "taxCode", ...texts };
  return refused(400, refusal, { reason: code.reason });
}

/**
 * The order decides which field the refusal names when both amounts are negative.
 */
const PAY = ["fixedSalary", "hourlyPrice"] as const;

/** A negative amount that the record has already passes, so that its other fields can be edited. */
export function payAmountInput(input: EmployeeInput, before: RecordBefore): Refused | null {
  // An omitted amount becomes NaN, which is not below zero, so it passes; so does text that isn't
  // a number. With -5 stored, a submitted "-5" equals it after conversion and passes, while -6 is
  // refused. Without an earlier record, every negative amount is refused.
  const field = PAY.find((key) => Number(input[key]) < 0 && Number(input[key]) !== before?.[key]);
  if (!field) return null;
  const texts = { tr: "Ücret sıfırın altında olamaz", en: "Pay can't be less than zero" };
  return refused(400, { code: "PAY_NEGATIVE", field, ...texts });
}

/** The NI letters to validate: the record's own, and those from earlier payroll software this year. */
function lettersAskedFor(input: EmployeeInput, before: RecordBefore): string[] {
  // The record's own letter is checked only for a new record or when the letter, gender or
  // birthday is sent. An edit to something else is therefore not refused because of a letter that
  // is already stored.
  const isAbout =
    !before || (["nicCategory", "gender", "dateOfBirth"] as const).some((key) => has(input, key));
  // A record with no letter is checked as letter A.
  const own = isAbout ? [textOf(saved(input, before, "nicCategory")) || "A"] : [];
  // Letters in the starter's opening figures are checked whenever they are sent, even if `isAbout`
  // is false.
  const { nic, nicEarlier } = answersIn(answersIn(input.starter)["opening"]);
  const earlier = Array.isArray(nicEarlier) ? (nicEarlier as unknown[]) : [];
  const opening = [nic, ...earlier].map((block) => textOf(answersIn(block)["letter"]));
  // A typed " b " is checked as "B", and blank letters drop out. The record's own letter comes
  // first, so it is the one refused when several aren't allowed.
  return [...own, ...opening].map((letter) => letter.trim().toUpperCase()).filter(Boolean);
}

/** FPS rules 7849 and 7955. */
export function niLetterInput(input: EmployeeInput, before: RecordBefore): Refused | null {
  // Gender and birthday matter even when the letter itself isn't sent, because a change to either
  // can rule out the letter on the record.
  const gender = textOf(saved(input, before, "gender"));
  const dateOfBirth = saved(input, before, "dateOfBirth");
  const letter = lettersAskedFor(input, before).find(
    (one) => !letterAllowed({ letter: one, gender, dateOfBirth }),
  );
  if (letter === undefined) return null;
  const { message: tr, messageEn: en } = P11_MSG.NI_LETTER_NOT_ALLOWED(letter);
  // The field is `nicCategory` even for a letter from the opening figures; `data.letter` tells
  // which letter was refused.
  const refusal = { code: "NI_LETTER_NOT_ALLOWED", field: "nicCategory", tr, en };
  return refusedApart(400, refusal, { data: { letter } });
}

const PAY_FREQUENCY_REQUIRED: Refusal = {
  code: "PAY_FREQUENCY_REQUIRED",
  field: "payrollType",
  tr: "Ödeme sıklığını seçin",
  en: "Choose the pay frequency",
};
const PAY_FREQUENCY_INVALID: Refusal = {
  code: "PAY_FREQUENCY_INVALID",
  field: "payrollType",
  tr: "Ödeme sıklığı geçersiz (haftalık, 2 ya da 4 haftalık, aylık, 3 ya da 6 aylık, yıllık, düzensiz ya da tek seferlik)",
  en: "The pay frequency is not valid (weekly, 2- or 4-weekly, monthly, quarterly, half-yearly, annual, irregular or one-off)",
};

/** DIG 42. */
export function payFrequencyInput(input: EmployeeInput): Refused | null {
  // Unlike the checks below, this has no `has` test first, so an omitted frequency is checked too.
  // Blank is tested separately to ask for a choice instead of calling the value invalid.
  if (isBlank(input.payrollType)) return refused(400, PAY_FREQUENCY_REQUIRED);
  const freq = normaliseFreq(input.payrollType);
  if (freq === null) return refused(400, PAY_FREQUENCY_INVALID);
  input.payrollType = freq;
  return null;
}

/** The first days of the employment and of an apprenticeship. */
export function firstDaysInput(input: EmployeeInput): Refused | null {
  for (const field of ["dateStarted", "apprenticeStart"] as const) {
    if (!has(input, field)) continue;
    const day = storedDay(input[field]);
    // An invalid Date converts to NaN and is refused. Null and "" convert to 0, so an emptied day
    // would pass this test.
    if (Number.isNaN(Number(day))) return invalidField(field);
    input[field] = day;
  }
  return null;
}

/** DIG 54. */
export function hoursBandInput(input: EmployeeInput): Refused | null {
  if (!has(input, "hoursBand")) return null;
  const band = normaliseBand(input.hoursBand);
  if (band.ok) {
    // A valid answer can have no band. It is stored as "", which clears an earlier band.
    input.hoursBand = band.value ?? "";
    return null;
  }
  return refused(400, {
    code: "HOURS_BAND_INVALID",
    tr: "Haftalık çalışma saati bandı A, B, C, D ya da E olmalı",
    en: "The weekly hours band must be A, B, C, D or E",
  });
}

export function niLiableInput(input: EmployeeInput): Refused | null {
  if (!has(input, "niLiable")) return null;
  const isLiable = readYesNo(input.niLiable);
  // Compared with `undefined` because `false` is a valid answer and must be stored.
  if (isLiable !== undefined) {
    input.niLiable = isLiable;
    return null;
  }
  return refused(400, {
    code: "EMPLOYEE_FIELD_INVALID",
    field: "niLiable",
    tr: "niLiable evet/hayır olmalı",
    en: "niLiable must be true or false",
  });
}
