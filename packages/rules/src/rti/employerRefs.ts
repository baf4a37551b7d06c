/** A company's HMRC references: their stored form, and what a save and a submission accept. */
import type { CompanyType } from "@quorvex/contracts/company";
import type { DataProblem } from "@quorvex/contracts/dataProblem";
import { CHARSET_G, fits } from "./characterSets.ts";
import { refText, type Texts, textOf, withoutSpaces } from "./fieldText.ts";
import { problemItem, refError, type RefTextKey, refTexts } from "./refMessages.ts";

/** The element that carries a company's UTR. */
export type UtrKind = "COTAXRef" | "SAUTR";

const UTR_KINDS = {
  private_limited: "COTAXRef",
  social_enterprise: "COTAXRef",
  solo_trader: "SAUTR",
  partnership: "SAUTR",
  freelancer: "SAUTR",
} as const satisfies Record<CompanyType, UtrKind>;

export const COMPANY_TYPES = Object.keys(UTR_KINDS) as readonly CompanyType[];

/** A company's references as its record or form holds them. */
export interface CompanyRefFields {
  payeReference1?: unknown;
  payeReference2?: unknown;
  accountOfficeReference?: unknown;
  utrNumber?: unknown;
}

/** References in their stored form; empty text for none. */
export interface EmployerRefs {
  officeNo: string;
  payeRef: string;
  aoRef: string;
  utr: string;
}

export const REF_FIELD = {
  officeNo: "payeReference1",
  payeRef: "payeReference2",
  aoRef: "accountOfficeReference",
  utr: "utrNumber",
} as const satisfies Record<keyof EmployerRefs, keyof CompanyRefFields>;

/** The references that every FPS and EPS must carry. */
type MandatoryRef = "officeNo" | "payeRef" | "aoRef";
type RefLabelField = (typeof REF_FIELD)[MandatoryRef];

export const REF_LABEL: Readonly<Record<RefLabelField, Texts>> = {
  payeReference1: {
    tr: "HMRC ofis numarası (PAYE referansının ilk 3 hanesi)",
    en: "The HMRC office number (first 3 digits of the PAYE reference)",
  },
  payeReference2: { tr: "İşveren PAYE referansı", en: "The employer PAYE reference" },
  accountOfficeReference: {
    tr: "Accounts Office referansı",
    en: "The Accounts Office reference",
  },
};

const WHOLE_PAYE_REF = /^(\d{3})\/(.+)$/u;
const OFFICE_NO = /^\d{3}$/u;
const PAYE_REF = /^[A-Z0-9]{1,10}$/u;
const ACCOUNTS_OFFICE_REF = /^\d{3}P[A-Z]\d{7}[\dX]$/u;
const MAX_SENT_PAYE_REF = 10;
/** For the second to the tenth digit (FPS business rule 7882). */
const UTR_WEIGHTS: readonly number[] = [6, 7, 8, 9, 10, 5, 4, 3, 2];

export function isCompanyType(value: unknown): value is CompanyType {
  return COMPANY_TYPES.some((type) => type === value);
}

export function utrKindOf(companyType: unknown): UtrKind | null {
  return isCompanyType(companyType) ? UTR_KINDS[companyType] : null;
}

/** True for ten digits, the first of which is the check digit of the others. */
export function utrValid(utr: unknown): boolean {
  const text = textOf(utr);
  if (!/^\d{10}$/u.test(text)) return false;
  const [checkDigit, ...digits] = Array.from(text, Number);
  const sum = digits.reduce((total, digit, index) => total + digit * (UTR_WEIGHTS[index] ?? 0), 0);
  const expected = 11 - (sum % 11);
  return checkDigit === (expected > 9 ? expected - 9 : expected);
}

/** What people write while HMRC hasn't issued a reference, as `withoutSpaces` leaves it. */
const NO_REF_YET =
  /^(?:applied(?:for)?|pending|awaiting|tbc|tba|tobeconfirmed|none|n\/?a|unknown)\.?$/iu;

function withoutPlaceholder(ref: string): string {
  return NO_REF_YET.test(ref) ? "" : ref;
}

/** Splits a full PAYE reference pasted into one field, unless the other field contradicts it. */
function splitPayeRef(
  officeBox: string,
  refBox: string,
): Pick<EmployerRefs, "officeNo" | "payeRef"> {
  let [officeNo, payeRef] = [officeBox, refBox];
  const [, office, rest = ""] = WHOLE_PAYE_REF.exec(officeNo) ?? [];
  if (office !== undefined && ["", rest.toUpperCase()].includes(payeRef)) {
    [officeNo, payeRef] = [office, rest.toUpperCase()];
  }
  const [, ownOffice, ownRest = ""] = WHOLE_PAYE_REF.exec(payeRef) ?? [];
  if (ownOffice !== undefined && ["", ownOffice].includes(officeNo)) {
    [officeNo, payeRef] = [ownOffice, ownRest];
  }
  return { officeNo, payeRef };
}

export function normalizeRefs(company: CompanyRefFields | null | undefined): EmployerRefs {
  const spaceless = (value: unknown) => withoutPlaceholder(withoutSpaces(refText(value)));
  const { officeNo, payeRef } = splitPayeRef(
    spaceless(company?.payeReference1),
    spaceless(company?.payeReference2).toUpperCase(),
  );
  return {
    officeNo,
    // Again, for the second half of "123/TBC".
    payeRef: withoutPlaceholder(payeRef),
    aoRef: spaceless(company?.accountOfficeReference).toUpperCase(),
    utr: spaceless(company?.utrNumber),
  };
}

const SAVE_RULES: readonly [keyof EmployerRefs, RefTextKey, (ref: string) => boolean][] = [
  ["officeNo", "COMPANY_OFFICE_NO_INVALID", (ref) => OFFICE_NO.test(ref)],
  ["payeRef", "COMPANY_PAYE_REF_INVALID", (ref) => PAYE_REF.test(ref)],
  ["aoRef", "COMPANY_AO_REF_INVALID", (ref) => ACCOUNTS_OFFICE_REF.test(ref)],
  ["utr", "COMPANY_UTR_INVALID", utrValid],
];

/** The validation errors that block a save. An empty reference is allowed until an FPS or EPS needs it. */
export function validateRefs(refs: EmployerRefs): DataProblem[] {
  return SAVE_RULES.flatMap(([ref, code, accepts]) =>
    refs[ref] === "" || accepts(refs[ref]) ? [] : [refError(code, REF_FIELD[ref])],
  );
}

/**
 * Checks against HMRC's schema, which allows more characters than the references that HMRC issues contain.
 */
function sendablePayeRef(ref: string): boolean {
  return ref.length <= MAX_SENT_PAYE_REF && fits(CHARSET_G, ref);
}

const SUBMISSION_RULES: readonly [MandatoryRef, RefTextKey, (ref: string) => boolean][] = [
  ["officeNo", "COMPANY_OFFICE_NO_INVALID", (ref) => OFFICE_NO.test(ref)],
  ["payeRef", "COMPANY_PAYE_REF_INVALID", sendablePayeRef],
  ["aoRef", "COMPANY_AO_REF_INVALID", (ref) => ACCOUNTS_OFFICE_REF.test(ref)],
];

function missingRef(field: RefLabelField): DataProblem {
  const label = REF_LABEL[field];
  return problemItem("FPS_REF_MISSING", field, {
    tr: `Şirket ayarlarında ${label.tr} boş. FPS ve EPS için zorunlu; Şirket → Düzenle ekranından girin.`,
    en: `${label.en} is empty in the company settings. It is required on every FPS and EPS; enter it under Company → Edit.`,
  });
}

function invalidRef(field: RefLabelField, value: string, why: Texts): DataProblem {
  const label = REF_LABEL[field];
  const texts = {
    tr: `${label.tr} hatalı ("${value}"): ${why.tr} Şirket → Düzenle ekranından düzeltin.`,
    en: `${label.en} is wrong ("${value}"): ${why.en} Correct it under Company → Edit.`,
  };
  return problemItem("FPS_REF_INVALID", field, texts, value);
}

/** What stops an FPS or EPS: a mandatory reference that is missing or that HMRC would refuse. */
export function submissionRefProblems(refs: EmployerRefs): DataProblem[] {
  return SUBMISSION_RULES.flatMap(([ref, code, accepts]) => {
    const value = refs[ref];
    if (value === "") return [missingRef(REF_FIELD[ref])];
    return accepts(value) ? [] : [invalidRef(REF_FIELD[ref], value, refTexts(code))];
  });
}
