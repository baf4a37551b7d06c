/** Messages for an employee record that is incomplete for a payroll, or no longer matches one. */
import { naming } from "./fieldText.ts";

/**
 * One message in both languages. The Turkish text has the plain name `message`, so a caller that
 * reads this field alone shows Turkish.
 */
interface MessagePair {
  /** Turkish. */
  message: string;
  messageEn: string;
}

/**
 * Keyed by the field names of the employee record. A field that gets no entry here is still
 * reported, but under its raw name.
 */
const FIELD_LABELS: ReadonlyMap<string, MessagePair> = new Map([
  ["taxCode", { message: "vergi kodu", messageEn: "tax code" }],
  [
    "basisNonCumulative",
    { message: "vergi bazı (Week1/Month1)", messageEn: "tax basis (Week1/Month1)" },
  ],
  ["nicCategory", { message: "NI harfi", messageEn: "NI letter" }],
  ["niLiable", { message: "NI yükümlülüğü", messageEn: "NI liability" }],
  ["director", { message: "yönetici bilgisi", messageEn: "director details" }],
]);

/** The names of the `fields` of a `ChangedEmployee`, such as "tax code, NI letter". */
export function changedFieldNames(fields: readonly string[], language: "tr" | "en"): string {
  const key = language === "tr" ? "message" : "messageEn";
  // An unknown field falls back to its own name instead of vanishing from the list. The order is
  // the caller's, duplicates are kept, and an empty list gives an empty string.
  return fields.map((field) => FIELD_LABELS.get(field)?.[key] ?? field).join(", ");
}

/**
 * Entries are functions even when they take nothing, so callers use them all alike. They only
 * build text; deciding whether a message applies is up to the caller.
 */
export const P11_MSG = {
  TAX_CODE_REQUIRED: (name: string): MessagePair => {
    const { tr, en } = naming(name, {
      tr: "vergi kodu yok. HMRC'nin verdiği kodu çalışan kaydına girin; bordro 1257L varsayımıyla hesaplanmaz.",
      en: "no tax code. Enter the code HMRC gave on the employee record; payroll is not calculated with an assumed 1257L.",
    });
    return { message: tr, messageEn: en };
  },
  // Each text gets the list in its own language: taxCode and nicCategory give "vergi kodu, NI
  // harfi" and "tax code, NI letter". With no fields the brackets would be empty, so pass at least
  // one.
  PAYROLL_EMPLOYEE_CHANGED: (name: string, fields: readonly string[]): MessagePair => ({
    message: `${name}: bordro oluşturulduktan sonra çalışan kaydında değişiklik yapıldı (${changedFieldNames(fields, "tr")}). Bordroyu yeniden yapın: girdikleriniz korunur.`,
    messageEn: `${name}: the employee record changed after the payroll was created (${changedFieldNames(fields, "en")}). Make it again: what you entered is kept.`,
  }),
  NI_LETTER_NOT_ALLOWED: (letter: string): MessagePair => ({
    message: `${letter} harfi bu kişi için kullanılamaz (B, E, I, T harfleri erkeklerde ve 5 Nisan 1961'den sonra doğanlarda kullanılamaz).`,
    messageEn: `Letter ${letter} cannot be used for this person (B, E, I, T cannot be used for men or for anyone born after 5 April 1961).`,
  }),
  DIRECTOR_CEASED_ON_REQUIRED: (): MessagePair => ({
    message: "Unvan Director'dan değişirken yöneticilikten ayrılma tarihi girilmeli.",
    messageEn: "Enter the date the directorship ended when changing the job title from Director.",
  }),
  DIRECTOR_DATES_INVALID: (): MessagePair => ({
    message: "Yöneticilik tarihleri geçersiz: ayrılma tarihi atanma tarihinden önce olamaz.",
    messageEn:
      "Directorship dates are invalid: the end date cannot be before the appointment date.",
  }),
} as const;
