/** Messages for an invalid car, van or benefit record. */
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Texts } from "../rti/fieldText.ts";
import type { BenefitErrorCode } from "./benefitRecordErrors.ts";
import type { CarErrorCode } from "./carErrors.ts";
import type { RecordError } from "./recordErrors.ts";
import type { VanErrorCode } from "./vanErrors.ts";

/**
 * Keeps the reason next to the texts, so a caller can still act on the exact fault after the
 * message is made.
 */
export type RecordRefusal = Refusal & Pick<RecordError, "reason">;

/**
 * Keys are plain strings, so the compiler does not notice a missing label. labelOf covers that
 * case at run time.
 */
type Labels = Readonly<Record<string, Texts>>;

/**
 * Stands in for a label that has no entry, so a message never shows "undefined".
 */
const NOT_VALID: Texts = { tr: "geçersiz", en: "not valid" };

/**
 * The keys must match the field names in the car errors exactly. A field without an entry still
 * gives a message, but one that no longer says which field is wrong.
 */
const CAR_FIELDS: Labels = {
  carID: { tr: "kimlik", en: "identifier" },
  carMake: { tr: "marka ve model", en: "make and model" },
  carFirstRegd: { tr: "ilk tescil tarihi", en: "date of first registration" },
  carCO2: { tr: "CO2 (g/km)", en: "CO2 (g/km)" },
  carZeroEmissionsMileage: { tr: "sıfır emisyon menzili", en: "zero emission mileage" },
  carFuelType: { tr: "yakıt türü", en: "fuel type" },
  carPrice: { tr: "liste fiyatı", en: "list price" },
  carPriceOfAccs: { tr: "aksesuar fiyatı", en: "price of accessories" },
  carCapitalContribution: { tr: "sermaye katkısı", en: "capital contribution" },
  carPrivateUseContribution: { tr: "özel kullanım ödemesi", en: "payment for private use" },
  carEngineSize: { tr: "motor hacmi", en: "engine size" },
  carAvailFrom: { tr: "kullanımın ilk günü", en: "first day available" },
  carAvailTo: { tr: "kullanımın son günü", en: "last day available" },
  freeFuelProvided: { tr: "ücretsiz yakıtın ilk günü", en: "first day of free fuel" },
  freeFuelWithdrawn: { tr: "ücretsiz yakıtın son günü", en: "last day of free fuel" },
};

/**
 * Serves two messages: CAR_FIELD_INVALID, which names the field beside the reason, and
 * CAR_DATES_INVALID, which shows the reason alone. The date reasons therefore have to say for
 * themselves which days are wrong.
 */
const CAR_REASONS: Labels = {
  required: { tr: "gerekli", en: "required" },
  length: { tr: "en çok 35 karakter", en: "at most 35 characters" },
  letters: { tr: "HMRC'nin aldığı harf ya da rakam yok", en: "no letter or digit that HMRC takes" },
  range: { tr: "izin verilen aralığın dışında", en: "out of range" },
  code: { tr: "F, D ya da A olmalı", en: "must be F, D or A" },
  withoutProvided: { tr: "yakıtın ilk günü girilmemiş", en: "there is no first day of free fuel" },
  FORMAT: { tr: "bir tarih YYYY-AA-GG değil", en: "a date is not YYYY-MM-DD" },
  "7937": {
    tr: "kullanımın son günü ilk gününden önce",
    en: "the last day available is before the first",
  },
  "7938": {
    tr: "yakıtın son günü ilk gününden önce",
    en: "the last day of free fuel is before the first",
  },
  "7939": { tr: "ilk tescil bugünden sonra", en: "the first registration is after today" },
  REGD_AFTER_AVAIL: {
    tr: "ilk tescil kullanımın ilk gününden sonra",
    en: "the first registration is after the first day available",
  },
};

/**
 * Covers the codes of cars and vans in one table, and a code without texts does not compile. Only
 * CAR_FIELD_INVALID and CAR_DATES_INVALID have places to fill; the other sentences are complete,
 * so labels looked up for them are not used.
 */
const VEHICLES: Readonly<Record<CarErrorCode | VanErrorCode, Texts>> = {
  CAR_FIELD_INVALID: {
    tr: "Araç: {field} geçersiz ({reason}).",
    en: "Car: {field} is not valid ({reason}).",
  },
  CAR_ID_INVALID: {
    tr: "Araç kimliği 1–10 karakter olmalı, yalnız harf, rakam ve boşluk (plaka önerilir).",
    en: "The car identifier must be 1–10 characters: letters, digits and spaces only (the registration number is recommended).",
  },
  CAR_ID_DUPLICATE: {
    tr: "Bu çalışanın başka bir aracı aynı kimliği kullanıyor.",
    en: "Another car of this employee uses the same identifier.",
  },
  CAR_DATES_INVALID: {
    tr: "Araç tarihleri geçersiz: {reason}.",
    en: "Car dates are not valid: {reason}.",
  },
  CAR_FUEL_OUTSIDE_CAR: {
    tr: "Ücretsiz yakıt yalnız aracın kullanıldığı günler içinde olabilir.",
    en: "Free fuel can only fall within the days the car is available.",
  },
  CAR_ZEM_REQUIRED: {
    tr: "CO2 1–50 g/km olan araçta sıfır emisyon menzili (mil) girilmeli.",
    en: "A car with CO2 of 1–50 g/km needs its zero emission mileage (miles).",
  },
  CAR_ENGINE_REQUIRED: {
    tr: "31/12/1997 veya öncesinde tescilli araçta motor hacmi (cc) girilmeli.",
    en: "A car first registered on or before 31/12/1997 needs its engine size (cc).",
  },
  CAR_END_DATE_REQUIRED: {
    tr: "Aracı pasif yapmak için kullanım bitiş tarihini girin (FPS'te bildirilir).",
    en: "Enter the date the car stopped being available to make it inactive (it is reported on the FPS).",
  },
  CARS_TOO_MANY: {
    tr: "Bir vergi yılında en fazla 15 şirket aracı bildirilebilir.",
    en: "At most 15 company cars can be reported in one tax year.",
  },
  VANS_BAD_DATE: {
    tr: "Van: başlangıç tarihi zorunlu, tarihler YYYY-AA-GG.",
    en: "Van: a start date is required, dates as YYYY-MM-DD.",
  },
  VANS_END_BEFORE_START: {
    tr: "Van: bitiş tarihi başlangıçtan önce olamaz.",
    en: "Van: an end date is before its start.",
  },
  VANS_FUEL_OUTSIDE_VAN: {
    tr: "Van yakıtı yalnız vanın kullanıldığı günler içinde olabilir.",
    en: "Van fuel can only fall within the days the van is available.",
  },
  VANS_END_DATE_REQUIRED: {
    tr: "Vanı pasif yapmak için bitiş tarihini girin.",
    en: "Enter the end date to make the van inactive.",
  },
};

/**
 * These labels also appear in the message of a refused payment, through benefitLabels. They have
 * to read well in both sentences, as in "amount is not valid (missing)" and "amount missing".
 */
const BENEFIT_FIELDS: Labels = {
  amount: { tr: "tutar", en: "amount" },
  paymentFrequency: { tr: "sıklık", en: "frequency" },
  effectiveDate: { tr: "başlangıç tarihi", en: "start date" },
  endDate: { tr: "bitiş tarihi", en: "end date" },
  recurrenceType: { tr: "tekrar tipi", en: "recurrence type" },
};

/**
 * Each reason must make sense straight after a field name as well as inside brackets, because the
 * two messages place it differently.
 */
const BENEFIT_REASONS: Labels = {
  missing: { tr: "eksik", en: "missing" },
  notNumber: { tr: "sayı değil", en: "not a number" },
  range: { tr: "0–999999.99 dışında", en: "outside 0–999999.99" },
  unknown: { tr: "tanınmıyor", en: "not recognised" },
  format: { tr: "YYYY-AA-GG değil", en: "not YYYY-MM-DD" },
  beforeStart: { tr: "başlangıçtan önce", en: "before the start" },
};

/**
 * Only the first text has places for a field and a reason. The other two describe the whole fault,
 * so the labels passed with them change nothing.
 */
const BENEFITS: Readonly<Record<BenefitErrorCode, Texts>> = {
  BENEFIT_FIELD_INVALID: {
    tr: "Yan hak: {field} geçersiz ({reason}).",
    en: "Benefit: {field} is not valid ({reason}).",
  },
  BENEFIT_DATES_INVALID: {
    tr: "Yan hak tarihleri geçersiz: bitiş başlangıçtan önce ya da tarih YYYY-AA-GG değil.",
    en: "Benefit dates are not valid: the end is before the start or a date is not YYYY-MM-DD.",
  },
  BENEFIT_RECURRENCE_MISMATCH: {
    tr: "Tekrar tipi 'tek seferlik' yalnız sıklık 'tek seferlik' iken seçilebilir.",
    en: "The recurrence type 'one time' can only be used with the frequency 'one-time'.",
  },
};

/**
 * Copies the error first, so its code, field and reason stay in the refusal, then adds the text in
 * each language. The field and reason come from the same language as the sentence around them.
 */
function refusalOf(error: RecordError, text: Texts, field: Texts, reason: Texts): RecordRefusal {
  // With a string to search for, replace changes only the first match, so a sentence can use each
  // place once. A sentence without places comes back unchanged.
  const fill = (language: keyof Texts): string =>
    text[language].replace("{field}", field[language]).replace("{reason}", reason[language]);
  return { ...error, tr: fill("tr"), en: fill("en") };
}

/**
 * An error without a field looks up the empty key, which no table here has, and so gets the
 * general "not valid" label, as does an unknown key.
 */
function labelOf(labels: Labels, key: string | undefined): Texts {
  return labels[key ?? ""] ?? NOT_VALID;
}

/**
 * For the code CAR_FIELD_INVALID with field carCO2 and reason range, the English text becomes
 * "Car: CO2 (g/km) is not valid (out of range)." Van errors look up the car labels too, which does
 * no harm because the van sentences have no places to fill.
 */
export function vehicleRefusal(error: RecordError<CarErrorCode | VanErrorCode>): RecordRefusal {
  const field = labelOf(CAR_FIELDS, error.field);
  return refusalOf(error, VEHICLES[error.code], field, labelOf(CAR_REASONS, error.reason));
}

/**
 * The spread passes the pair as the field and then the reason, so it depends on the order that
 * benefitLabels returns. An amount with reason range gives "Benefit: amount is not valid (outside
 * 0–999999.99)."
 */
export function benefitRecordRefusal(error: RecordError<BenefitErrorCode>): RecordRefusal {
  return refusalOf(error, BENEFITS[error.code], ...benefitLabels(error));
}

/** The names of a benefit record's field and of what is wrong with it. */
export function benefitLabels({
  field,
  reason,
}: Pick<RecordError, "field" | "reason">): [field: Texts, reason: Texts] {
  // Both items have the same type, so the compiler would not catch a swap; callers rely on the
  // field coming first.
  return [labelOf(BENEFIT_FIELDS, field), labelOf(BENEFIT_REASONS, reason)];
}
