/** The words for what HMRC's schema and business rules refuse in an EPS. */
import type { RuleError, XsdError } from "@quorvex/contracts/rtiCheck";
import { resolveFpsMessage } from "../fpsMessages/fpsMessages.ts";
import type { en } from "./en.ts";
import type { T } from "./texts.ts";

type EpsErrorCode = keyof typeof en.eps.errors;

/** Our own checks refuse the same, so they have the words already. */
const BY_RULE: Readonly<Record<string, EpsErrorCode>> = {
  7869: "EPS_NOPAY_RANGE",
  7871: "EPS_INACT_LENGTH",
  7872: "EPS_INACT_START",
  7873: "EPS_INACT_START",
  7874: "EPS_INACT_START",
  7875: "EPS_FINAL_CEASED_MISSING",
  7876: "EPS_FINAL_CEASED_FUTURE",
  7910: "EPS_NOPAY_RANGE",
  7911: "EPS_NOPAY_RANGE",
  7913: "EPS_EMPTY",
  // The tax months 1 to 12, each with its own rule.
  ...Object.fromEntries(
    Array.from({ length: 12 }, (_, index) => [7918 + index, "EPS_TAXMONTH_CLOSED"] as const),
  ),
  7940: "EPS_STATE_AID_MISSING",
  7941: "EPS_STATE_AID_MISSING",
  7942: "EPS_STATE_AID_MISSING",
  7947: "EPS_STATE_AID_NOT_ALONE",
  7948: "EPS_STATE_AID_NOT_ALONE",
  7949: "EPS_STATE_AID_NOT_ALONE",
  7950: "EPS_STATE_AID_NOT_ALONE",
  7953: "EPS_CIS_NO_COTAXREF",
};

const BY_ELEMENT: Readonly<Record<string, EpsErrorCode>> = {
  AccountHoldersName: "EPS_ACCOUNT_HOLDER",
  AccountNo: "EPS_ACCOUNT_NO",
  SortCode: "EPS_ACCOUNT_SORTCODE",
  BuildingSocRef: "EPS_ACCOUNT_BUILDING_SOC",
  CISDeductionsSuffered: "EPS_CIS_AMOUNT",
  DateSchemeCeased: "EPS_FINAL_CEASED_MISSING",
};

function elementIn(message: string): string {
  return /Element '(?:\{[^}]*\})?(\w+)'/u.exec(message)?.[1] ?? "";
}

function ownWords(code: EpsErrorCode | undefined, t: T): string {
  return (code && t.find(`eps.errors.${code}`)) ?? "";
}

/** What a clerk can do about a rule; "" for an unknown one. */
export function ruleAdvice(number: string | null | undefined, t: T): string {
  const known = ownWords(BY_RULE[number ?? ""], t);
  if (known) return known;
  const { text, mapped } = resolveFpsMessage({ number }, t.language);
  return mapped ? text : "";
}

/** One text for each thing that is wrong, with HMRC's number if it has one. */
export function hmrcErrorTexts(
  errors: { xsdErrors: readonly XsdError[]; schematronErrors: readonly RuleError[] },
  t: T,
): string[] {
  const ofSchema = errors.xsdErrors.map(({ message }) => {
    const field = elementIn(message);
    return ownWords(BY_ELEMENT[field], t) || resolveFpsMessage({ field, message }, t.language).text;
  });
  const ofRules = errors.schematronErrors.map(({ number, message }) => {
    const text = ruleAdvice(number, t) || message;
    return number ? `[${number}] ${text}` : text;
  });
  return [...new Set([...ofSchema, ...ofRules])];
}
