/** Turns the entries of an FPS check into sentences that a clerk can act on. */
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import type { HmrcError } from "@quorvex/contracts/payRun";
import { FINAL_TEXTS } from "@quorvex/rules/rti/finalMessages";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { pickServerMessage } from "../../shared/i18n/serverMessage.ts";
import { type MessageCategory, SCHEMATRON_MSG, XSD_MSG } from "./messageTables.ts";
import { texts } from "./texts.ts";

/** An error or a warning of any kind. */
export interface FpsEntry {
  code?: string;
  tr?: string;
  en?: string;
  employees?: readonly { name: string }[];
  number?: string | number | null;
  field?: string | null;
  fieldLabel?: string | null;
  value?: string | number | null;
  message?: string | null;
  employeeName?: string | null;
  employeeId?: string;
  payId?: string | null;
}

export interface ResolvedMessage {
  text: string;
  category: MessageCategory;
  /** False if `text` is the validator's own. */
  mapped: boolean;
}

export type FpsProblem = ResolvedMessage &
  Pick<FpsEntry, "code" | "employeeName" | "employeeId" | "payId">;

export const NOTICE = /^REHIRE_LEAVER_PENDING$/u;
const WORDED_BY_SERVER = /^FPS_(?:REF|UTR|EMAIL|AGENT)_/u;
const OMITTED = /^FPS_(?:UTR|EMAIL|AGENT)_/u;
const COMPANY_REFERENCE = /^FPS_REF_/u;
const LONGEST_VALUE = 40;
/** HMRC adds this error to those that say what is wrong. */
const SEE_OTHERS = "3001";

function lookUp<Value>(table: Readonly<Record<string, Value>>, key: unknown): Value | undefined {
  return Object.hasOwn(table, String(key)) ? table[String(key)] : undefined;
}

/** True if HMRC's system refused the message itself, and not what the records say. */
export function isRefusedUnread(errors: readonly Pick<HmrcError, "type">[]): boolean {
  const types = errors.map(({ type }) => type?.toLowerCase());
  return types.length > 0 && types.every((type) => type === "fatal" || type === "recoverable");
}

/** True if HMRC names nobody for what it rejects: the company's references can be wrong. */
export function isAboutCompany(
  errors: readonly Pick<HmrcError, "number" | "employeeId">[],
): boolean {
  const ofNobody = errors.filter(({ employeeId }) => !employeeId);
  return ofNobody.length === errors.length || ofNobody.some(({ number }) => number !== SEE_OTHERS);
}

/** True if the company's form mends it. */
export function isCompanyReference({ code = "" }: Pick<FpsEntry, "code">): boolean {
  return COMPANY_REFERENCE.test(code);
}

export function ownSentence(entry: FpsEntry, language: Language): string {
  return entry[language] || entry.en || entry.tr || "";
}

export function cleanRaw(message: string | null | undefined): string {
  return (message ?? "")
    .replaceAll(/\{https?:\/\/[^}]*\}/gu, "")
    .replace(/Schemas validity error\s*:\s*/iu, "")
    .replaceAll(/\[facet '[^']*'\]\s*/gu, "")
    .replaceAll(/\s+/gu, " ")
    .trim();
}

export function finalSubmissionMessage(
  code: string | undefined,
  language: Language,
  employees: FpsEntry["employees"] = [],
): string {
  const sentence = lookUp<Record<Language, string>>(FINAL_TEXTS, code)?.[language];
  if (!sentence) return "";
  const names = employees.map(({ name }) => name).join(", ");
  return `${sentence.replace(" {names}", "")} ${names}`.trim();
}

function rejectedValue(value: FpsEntry["value"], language: Language): string {
  const text = String(value ?? "").trim();
  if (text === "") return "";
  const shown = text.length > LONGEST_VALUE ? `${text.slice(0, LONGEST_VALUE)}…` : text;
  return ` ${texts[language]("fps.currently", { value: shown })}`;
}

export function resolveFpsMessage(
  given: FpsEntry | null | undefined,
  language: Language,
): ResolvedMessage {
  const entry = given ?? {};
  const own = WORDED_BY_SERVER.test(entry.code ?? "") ? ownSentence(entry, language) : "";
  const known = own || finalSubmissionMessage(entry.code, language, entry.employees);
  if (known) return { text: known, category: "data", mapped: true };
  const rule = lookUp(SCHEMATRON_MSG, entry.number);
  if (rule) return { text: rule[language], category: rule.cat, mapped: true };
  const element = lookUp(XSD_MSG, entry.field);
  if (element) {
    return {
      text: element[language] + rejectedValue(entry.value, language),
      category: element.cat,
      mapped: true,
    };
  }
  const label = entry.fieldLabel ? `${entry.fieldLabel}: ` : "";
  return { text: label + cleanRaw(entry.message), category: "system", mapped: false };
}

export function categoryLabel(category: string, language: Language): string {
  return texts[language].find(`fps.category.${category}`) ?? "";
}

/**
 * The schema can refuse one value for its length and for its characters, with the same sentence. Only one of
 * the two quotes the value, and that one stays.
 */
export function withoutRepeats<Problem extends FpsProblem>(
  problems: readonly Problem[],
): Problem[] {
  return problems.filter(
    ({ text, employeeName, payId }, position) =>
      !problems.some(
        (other, at) =>
          other.employeeName === employeeName &&
          other.payId === payId &&
          other.text.startsWith(text) &&
          (other.text.length > text.length || at < position),
      ),
  );
}

/** Everything that stops the run. A check that stopped early has no entries, only a reason. */
export function fpsProblems(
  check: FpsValidation | null | undefined,
  language: Language,
): FpsProblem[] {
  if (!check) return [];
  const entries: FpsEntry[] = [
    ...(check.errors ?? []),
    ...(check.xsdErrors ?? []),
    ...(check.schematronErrors ?? []),
  ];
  const problems = withoutRepeats(
    entries.map((entry): FpsProblem =>
      Object.assign(resolveFpsMessage(entry, language), {
        code: entry.code,
        employeeName: entry.employeeName,
        employeeId: entry.employeeId,
        payId: entry.payId,
      }),
    ),
  );
  const { reason, reasonEn, error, validated } = check;
  if (validated || (problems.length > 0 && !error)) return problems;
  const said = pickServerMessage({ message: reason, messageEn: reasonEn }, language);
  const text = said || texts[language]("fps.notChecked");
  return [{ text, category: reasonEn ? "data" : "system", mapped: said !== "" }, ...problems];
}

export function omittedWarnings(warnings: readonly FpsEntry[] | null | undefined): FpsEntry[] {
  return (warnings ?? []).filter(
    ({ code = "", tr, en }) => (OMITTED.test(code) || NOTICE.test(code)) && Boolean(tr || en),
  );
}
