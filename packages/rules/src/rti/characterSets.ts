/** The character sets of HMRC's RTI schemas. Each expression matches what its set doesn't allow. */
import { collapseSpaces } from "./fieldText.ts";

/** Employee names. */
export const NAME_SET = /[^A-Za-z '-]/gu;
/** Address lines of the agent and the principal in the IRheader. */
export const HEADER_LINE_SET = /[^A-Za-z0-9 "'~!@#$%&()*+,\-./:;<=>?[\\\]^_{}£€]/gu;
/** Other texts of the IRheader (agent ID and name), and the bank account of an EPS. */
export const HEADER_STRING_SET = /[^A-Za-z0-9 &'()*,\-./]/gu;
/** Employee address lines, foreign countries, passport numbers, payroll IDs and PAYE references. */
export const CHARSET_G = /[^A-Za-z0-9 "'.,\-()/=!%&*;<>+:?]/gu;
export const CONTACT_SURNAME_SET = /[^A-Za-z0-9 ',.()/&-]/gu;

/** The text with a space for every character that the set doesn't allow. */
export function fitTo(set: RegExp, text: string): string {
  return collapseSpaces(text.replace(set, " "));
}

export function fits(set: RegExp, text: string): boolean {
  return text.search(set) === -1;
}
