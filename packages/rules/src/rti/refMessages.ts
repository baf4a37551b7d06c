/** The texts of what is wrong with a company's references, its e-mail addresses and its agent's details. */
import type { DataProblem } from "@quorvex/contracts/dataProblem";
import { inBothLanguages, type Texts } from "./fieldText.ts";

/**
 * The reference messages are also shown after a field label and the invalid value, so must read well there.
 */
const TEXTS = {
  COMPANY_NAME_REQUIRED: {
    tr: "Şirket adı zorunlu.",
    en: "The company name is required.",
  },
  COMPANY_DATE_INVALID: {
    tr: "Kuruluş tarihi YYYY-AA-GG biçiminde gerçek bir tarih olmalı.",
    en: "The establishment date must be a real date written YYYY-MM-DD.",
  },
  COMPANY_TYPE_REQUIRED: {
    tr: "Şirket türünü seçin.",
    en: "Choose the company type.",
  },
  COMPANY_OFFICE_NO_INVALID: {
    tr: "Vergi dairesi numarası 3 rakam olmalı (ör. 123).",
    en: "The HMRC office number must be 3 digits (e.g. 123).",
  },
  COMPANY_PAYE_REF_INVALID: {
    tr: "PAYE referansı eğik çizgiden sonraki 1-10 harf ya da rakam olmalı (ör. AB456).",
    en: "The PAYE reference must be the 1 to 10 letters or digits after the slash (e.g. AB456).",
  },
  COMPANY_AO_REF_INVALID: {
    tr: "Accounts Office referansı 13 karakter olmalı (ör. 123PA00012345).",
    en: "The Accounts Office reference must have 13 characters (e.g. 123PA00012345).",
  },
  COMPANY_UTR_INVALID: {
    tr: "UTR 10 rakam olmalı ve kontrol rakamı tutmalı; HMRC mektubundaki numarayı girin.",
    en: "The UTR must be 10 digits with a matching check digit; enter it as on HMRC's letters.",
  },
  EMAIL_INVALID: {
    tr: "E-posta adresi HMRC'nin kabul ettiği biçimde değil (tek @ olmalı; kesme işareti, tırnak, < ve > olamaz).",
    en: "The e-mail address is not in the form that HMRC accepts (one @; no apostrophe, quotation mark, < or >).",
  },
  AGENT_ID_INVALID: {
    tr: "Agent ID en fazla 35 karakter olabilir: harf, rakam, boşluk ve &'()*,-./ işaretleri.",
    en: "The agent ID can have at most 35 characters: letters, digits, spaces and the marks &'()*,-./",
  },
  AGENT_POSTCODE_INVALID: {
    tr: "Posta kodu en fazla 8 karakter olabilir.",
    en: "The postcode can have at most 8 characters.",
  },
  FPS_UTR_OMITTED: {
    tr: "Şirketin UTR numarası geçersiz olduğu için gönderime eklenmedi.",
    en: "The company's UTR is not valid and was left out of the submission.",
  },
  FPS_UTR_NO_TYPE: {
    tr: "Şirket türü seçilmediği için UTR gönderime eklenmedi.",
    en: "The UTR was left out of the submission because the company has no type.",
  },
  FPS_EMAIL_OMITTED_principal: {
    tr: "İşverenin e-posta adresi HMRC'nin biçimine uymadığı için gönderime eklenmedi.",
    en: "The employer's e-mail address is not in HMRC's form and was left out of the submission.",
  },
  FPS_EMAIL_OMITTED_agent: {
    tr: "Büronun e-posta adresi HMRC'nin biçimine uymadığı için gönderime eklenmedi.",
    en: "The agent's e-mail address is not in HMRC's form and was left out of the submission.",
  },
  FPS_AGENT_ID_OMITTED: {
    tr: "Agent ID HMRC'nin biçimine uymadığı için gönderime eklenmedi.",
    en: "The agent ID is not in HMRC's form and was left out of the submission.",
  },
  FPS_AGENT_POSTCODE_OMITTED: {
    tr: "Büronun posta kodu 8 karakterden uzun olduğu için gönderime eklenmedi.",
    en: "The agent's postcode is longer than 8 characters and was left out of the submission.",
  },
} as const satisfies Record<string, Texts>;

/**
 * The union follows the table because `satisfies` checks the entries without widening the keys to
 * string. Annotating `TEXTS` as a Record instead would turn this into plain string, and a misspelt
 * code would then compile. Removing an entry makes the remaining uses of its key fail to compile.
 */
export type RefTextKey = keyof typeof TEXTS;

/**
 * Hands out the table's own object, not a copy. `as const` protects it at compile time only, so a
 * caller that changed the result would change the text for everyone after it.
 */
export function refTexts(key: RefTextKey): Texts {
  return TEXTS[key];
}

/**
 * Takes the code as a plain string and the texts separately, so it also serves problems whose
 * wording is not in the table above. Nothing here checks that the two belong together; `refError`
 * ensures that for the codes of the table.
 */
export function problemItem(
  code: string,
  field: string,
  texts: Texts,
  value?: string,
): DataProblem {
  const { tr, en } = texts;
  // The texts go in twice: singly, for a reader that picks a language, and joined in `message`,
  // for one that shows a single string.
  const item: DataProblem = { code, field, cat: "data", tr, en, message: inBothLanguages(texts) };
  // Without a value the key is left out altogether, not set to undefined, so a test for its
  // presence works. An empty string is a value and is kept: passing "" gives an item with `value:
  // ""`.
  return value === undefined ? item : { ...item, value };
}

/** The refusal item of a save code, on the field at fault. */
export function refError(code: RefTextKey, field: string): DataProblem {
  // The code is also the key of the text, so the two cannot drift apart. The item has no `value`:
  // `refError("COMPANY_UTR_INVALID", "utr")` names the field and the rule but doesn't repeat what
  // was entered.
  return problemItem(code, field, TEXTS[code]);
}
