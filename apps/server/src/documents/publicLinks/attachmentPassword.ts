/** The password of a PDF attachment: the same details that would open a link to the document. */
import type { CompanyFactor, EmployeeMethod, UnlockMethod } from "@quorvex/contracts/publicLink";
import { isValidCode, lacksNiSuffix, normCode, normNi } from "@quorvex/rules/links/answers";
import { deliveryNoteHtml } from "../../core/mail/templates/deliveryNote.ts";
import { type Refused, refused, refusedByCode } from "../../platform/requests/refused.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { companyDetail, dobYmd, readProtection } from "./factors.ts";
import { LINK_ERRORS } from "./linkError.ts";
import type { Protectable } from "./shareTargets.ts";

interface Label {
  tr: string;
  en: string;
}

/** What a mail calls each detail. It never gives the detail's value. */
export const PW_LABEL = {
  dob: {
    tr: "doğum tarihiniz (GGAAYYYY biçiminde, örn. 14031990)",
    en: "your date of birth (DDMMYYYY, e.g. 14031990)",
  },
  ni: {
    tr: "National Insurance numaranız (büyük harf, boşluksuz, örn. AB123456C)",
    en: "your National Insurance number (capital letters, no spaces, e.g. AB123456C)",
  },
  companyNumber: {
    tr: "şirket numarası (Companies House, 8 karakter)",
    en: "the company number (Companies House, 8 characters)",
  },
  utr: { tr: "şirketin UTR numarası (yalnız rakam)", en: "the company's UTR (digits only)" },
  code: { tr: "size ayrıca iletilen erişim kodu", en: "the access code sent to you separately" },
} as const satisfies Record<UnlockMethod, Label>;

/** A link takes a code in any case, but a PDF's password is the code's normalised form. */
const ATTACHMENT_CODE: Label = {
  tr: `${PW_LABEL.code.tr} (büyük harf, boşluksuz)`,
  en: `${PW_LABEL.code.en} (capital letters, no spaces)`,
};

const METHOD_REQUIRED = refused(400, {
  code: "PASSWORD_METHOD_REQUIRED",
  tr: "PDF şifresi seçilmedi (doğum tarihi ya da NI)",
  en: "Choose the PDF password (date of birth or NI)",
});
const FACTOR_REQUIRED = refused(400, {
  code: "FACTOR_REQUIRED",
  tr: "PDF şifresi seçilmedi (şirket numarası, UTR ya da kod)",
  en: "Choose the PDF password (company number, UTR or code)",
});
const UNUSABLE: Record<UnlockMethod, Refused> = {
  dob: refused(422, {
    code: "NO_DOB",
    tr: "Çalışanın doğum tarihi kayıtlı değil",
    en: "The employee has no date of birth",
  }),
  ni: refused(422, {
    code: "NO_NI",
    tr: "Çalışanın NI numarası kayıtlı değil",
    en: "The employee has no NI number",
  }),
  companyNumber: refused(422, {
    code: "FACTOR_UNAVAILABLE",
    tr: "Şirket numarası kayıtlı değil",
    en: "No company number on record",
  }),
  utr: refused(422, {
    code: "FACTOR_UNAVAILABLE",
    tr: "Şirket UTR kayıtlı değil",
    en: "No company UTR on record",
  }),
  code: refusedByCode(400, "CODE_INVALID", { message: LINK_ERRORS.CODE_INVALID.message }),
};

export interface AttachmentPassword {
  password: string;
  method: UnlockMethod;
  label: Label;
}

/** Empty if the detail is missing or invalid. */
function passwordOf({ employee, company }: Protectable, method: UnlockMethod, code: unknown) {
  const ni = employee?.nicNumber;
  if (method === "dob") return dobYmd(employee?.dateOfBirth).split("-").toReversed().join("");
  // A PDF compares the whole text, and nobody would leave out the last letter.
  if (method === "ni") return lacksNiSuffix(ni) ? "" : normNi(ni);
  if (method === "code") return isValidCode(code) ? normCode(code) : "";
  return companyDetail(company, method);
}

/** `method` counts for an employee's document, `protection` for a company's; both as the client sent them. */
export function attachmentPassword(
  target: Protectable,
  choice: { method?: unknown; protection?: unknown },
): AttachmentPassword | Refused {
  const { type, code } = readProtection(choice.protection);
  const method = target.employee ? oneOf(["dob", "ni"], choice.method) : type;
  if (!method) return target.employee ? METHOD_REQUIRED : FACTOR_REQUIRED;
  const password = passwordOf(target, method, code);
  const label = method === "code" ? ATTACHMENT_CODE : PW_LABEL[method];
  return password ? { password, method, label } : UNUSABLE[method];
}

/** The fixed note under a share e-mail, as HTML. Always in English. */
export function deliveryNote(note: {
  delivery: "attachment" | "link";
  url?: string;
  label?: Label;
  isEmployee?: boolean;
  factorType?: CompanyFactor;
  includeUrl?: boolean;
  methods?: EmployeeMethod[];
}): string {
  const { delivery, label, factorType, ...link } = note;
  if (delivery === "attachment") return deliveryNoteHtml({ delivery, passwordLabel: label?.en });
  return deliveryNoteHtml({
    delivery,
    ...link,
    factorLabel: factorType && PW_LABEL[factorType].en,
  });
}
