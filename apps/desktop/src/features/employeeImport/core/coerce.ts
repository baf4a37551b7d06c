/** Turns a cell's text into a field's value. What can't be read is sent as typed, for the server to refuse. */
import { bandFromImport } from "@quorvex/rules/rti/hoursBand";
import { normaliseGender, normaliseTitle } from "@quorvex/rules/rti/identity";
import type { FieldType } from "./fields.ts";
import { _norm } from "./headers.ts";
import { readDay } from "./readDay.ts";

export type CellValue = string | number | boolean;

const TRUE_WORDS_TR = ["evet", "e", "var", "doğru", "dogru"];
const TRUE_WORDS = new Set(["true", "1", "yes", "y", "x", ...TRUE_WORDS_TR]);
const FALSE_WORDS = new Set(["false", "0", "no", "n", "none", "hayır", "hayir", "h", "yok"]);
const COMPANY_WORDS_TR = ["sirket", "şirket", "şirket ayarı", "sirket ayari"];

const RELIEF_METHODS = new Map([
  ...["net pay", "net pay arrangement", "npa", "net"].map((words) => [words, "net_pay"] as const),
  ...["relief at source", "ras", "relief at source (ras)"].map(
    (words) => [words, "relief_at_source"] as const,
  ),
  ...["company", "company setting", ...COMPANY_WORDS_TR].map((words) => [words, ""] as const),
]);

/** By `_norm`, so "Opt-Out" and "opt out" are the same. */
const PENSION_WORDS = new Map([
  ["optin", "opt-in"],
  ["optedin", "opt-in"],
  ["optout", "opt-out"],
  ["optedout", "opt-out"],
]);
const PAY_TYPES = new Map([
  ...["fixed", "salary", "salaried"].map((word) => [word, "fixed"] as const),
  ...["hourly", "hour", "hourlypaid"].map((word) => [word, "hourly"] as const),
]);

/** By `_norm`, so "Wk1/Mth1" and "wk1 mth1" are the same. */
const TAX_BASES = new Map([
  ...["w1", "m1", "w1m1", "wk1", "mth1", "wk1mth1", "week1", "month1", "week1month1"].map(
    (words) => [words, true] as const,
  ),
  ...["noncumulative", "noncum"].map((words) => [words, true] as const),
  ...["cumulative", "cum"].map((words) => [words, false] as const),
]);
const NUMBER = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/iu;
const GROUPED_NUMBER = /^[1-9]\d{0,2}(?:,\d{3})+(?:\.\d*)?$/u;
const SPACES_AND_PERCENT_SIGN = /\s|%$/gu;

function plainNumber(text: string): number | undefined {
  return NUMBER.test(text) && Number.isFinite(Number(text)) ? Number(text) : undefined;
}

/** A comma counts only between groups of three digits: "12,50" could mean 12.50. */
export function amount(text: string): number | undefined {
  const digits = text.startsWith("£") ? text.slice(1).trimStart() : text;
  return plainNumber(GROUPED_NUMBER.test(digits) ? digits.replaceAll(",", "") : digits);
}

function answer(text: string, yes: string, no: string): string | undefined {
  const word = text.toLowerCase();
  if (TRUE_WORDS.has(word)) return yes;
  return FALSE_WORDS.has(word) ? no : undefined;
}

function flag(text: string): boolean | undefined {
  const word = answer(text, "yes", "no");
  return word === undefined ? undefined : word === "yes";
}

const READERS: Record<FieldType, (text: string) => CellValue | null | undefined> = {
  number: amount,
  boolean: (text) => TRUE_WORDS.has(text.toLowerCase()),
  flag,
  taxBasis: (text) => TAX_BASES.get(_norm(text)) ?? flag(text),
  percent: (text) => plainNumber(text.replace(SPACES_AND_PERCENT_SIGN, "").replace(",", ".")),
  date: readDay,
  yesNo: (text) => answer(text, "yes", "no"),
  pension: (text) => PENSION_WORDS.get(_norm(text)) ?? answer(text, "opt-in", "opt-out"),
  title: normaliseTitle,
  gender: normaliseGender,
  hoursBand: bandFromImport,
  niLetter: (text) => text.toUpperCase(),
  slPlan: (text) => text.replace(/^(?:plan\s*)?0?(\d)$/iu, "0$1"),
  salaryType: (text) => PAY_TYPES.get(_norm(text)),
  reliefMethod: (text) =>
    RELIEF_METHODS.get(
      text
        .toLowerCase()
        .replaceAll(/[\s_-]+/gu, " ")
        .trim(),
    ),
};

/** Undefined for an empty cell: the field is then left out. */
export function _coerce(
  type: FieldType | undefined,
  cell: string | undefined,
): CellValue | undefined {
  const text = cell?.trim();
  if (!text) return undefined;
  return (type && READERS[type](text)) ?? text;
}
