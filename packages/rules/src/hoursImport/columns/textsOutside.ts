/**
 * What stands above and below the table, such as "Sunday is paid double" or the title "Overtime October". Most of it is the name
 * of the company and the month, so only words that can change the pay count, unless the headings have them, too.
 */
import type {
  ColumnMapping,
  ImportCells,
  ImportIssue,
  ImportMultiplier,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import { foldText } from "../../text/search.ts";
import { isBlank, isNumber } from "../cells/cellValues.ts";
import { isTimeHeading } from "../words/dayHeadings.ts";
import { areExtraHours } from "../words/extraHours.ts";
import { refuses } from "../words/harmlessColumns.ts";
import { normHeader, saysHours } from "../cells/headers.ts";
import {
  EXTRA_PAY,
  isTotalPay,
  leavesOpen,
  LESS,
  namedKind,
  namedMultiplier,
  names,
  namesDuty,
  namesExtraPay,
  namesMoney,
  OTHER_TIMES,
  repaidIn,
  taxedPayIn,
  withoutKind,
} from "../words/namedKind.ts";
import { BREAKS, isPlainHours } from "../words/plainHours.ts";
import { shortText } from "../beside/unreadColumns.ts";

const CHANGES_PAY = new RegExp(
  `£\\s?\\d|\\d\\s?%|\\b(?:${EXTRA_PAY}|a\\/l|advance|annual leave|backdated|bank hol\\w*|deduct\\w*|double|except|excl\\w*|extra|hol(?:iday)?s?|inc(?:l\\w*)?|increase\\w*|leavers?|maternity|minus|rates?(?=.*\\d)|o\\/t|overtime|owed|plus|premium|rise|sick\\w*|ssp|time and (?:a )?(?:half|quarter|third)|treble|triple|unpaid|weekends?|fazla mesai|izin\\w*)\\b`,
  "gu",
);
/** "Total cost: £5,600" adds up the table. */
const TOTAL = /^(?:(?:grand )?totals?|average)\b[^£]*£[\d,. ]+/iu;
const UNPAID_BREAKS = /\bunpaid (?:breaks?|lunch\w*|meals?)/gu;
/** "Care Plus Ltd" and "Holiday Lodge" only have such a word in their names. */
const SENTENCE =
  /£\s?\d|\d\.\d\d|\d\s?(?:%|h(?:ou)?rs?\b)|\b(?:add|are|gets?|ha[sv]e?|includes?|is|off|pay|paid|was|were|will|worked)\b/u;
const LISTS =
  /\b(?:an?|at|claims?|each|forms?|list(?:esi)?|log|register|reports?|sheets?|summary|taken)\b/gu;
const COMPANY = / (?:limited|llp|ltd|plc)\.?$/u;
/** "H = holiday, S = sick" explains the cells. */
const LEGEND = /^\W*\p{L}{1,3}\s?=/u;
const MOST_TEXTS = 12;
/** "Bonuses" and "Tips" are "Bonus" and "Tip". */
const PLURAL = /(?<=s)es$|(?<=[^su])s$/u;

interface Known {
  headers: readonly string[];
  columns?: readonly MappedColumn[] | undefined;
  companyName?: string | undefined;
  /** These are told in any case. */
  ofPeople?: readonly string[];
}

/** Such a text is about other pay, too, about what the file doesn't have, or a sentence. */
const SAYS_MORE =
  /\b(?:are|exc\w*|ha[sv]e?|h(?:ou)?rs|is|not?|paid|pay(?! (?:back|da(?:te|y)|period|run))|please|plus|rota|salar\w*|time ?sheets?|wages?|will|without|your?)\b/u;

/** People work there, too: "Petrol station", but not "Petrol December". */
const TRADES = /^(?:fuel|parking|petrol)$/u;

function purposeIn(title: string, hasOtherPay: boolean): string | undefined {
  if (SAYS_MORE.test(title)) return undefined;
  const repaid = repaidIn(title);
  const rest = title.replace(repaid ?? "", "").replaceAll(LISTS, "");
  if (repaid !== undefined) return TRADES.test(repaid) && !isPlainHours(rest) ? undefined : repaid;
  const taxed = hasOtherPay ? undefined : taxedPayIn(title);
  const isOtherClaim = namedKind(title) !== undefined || namesDuty(title);
  return taxed ?? (isOtherClaim ? undefined : /\bclaims?\b/u.exec(title)?.[0]);
}

/**
 * What the file's name or a title says of a column "Amount", such as "Expenses" or "Bonuses". Beside hours, it is the pay for
 * them, and beside other pay, it may be the total.
 */
export function purposeOfAmounts(texts: readonly string[], known: Known): string | undefined {
  const { headers, columns = [], companyName = "" } = known;
  const isOpen = ({ source, target }: MappedColumn) => target === "amount" && leavesOpen(source);
  const haveHours = columns.some(({ target }) => target === "hours" || target === "start");
  if (haveHours || !columns.some(isOpen)) return undefined;
  const hasOtherPay = headers.some(
    (header) => !leavesOpen(header) && (namesMoney(header) || isTotalPay(header)),
  );
  // "Tips & Toes Ltd" can be "Tips Toes" in the name of a file.
  const company: readonly string[] = foldText(companyName).match(/\p{L}+/gu) ?? [];
  const withoutCompanyWords = (text: string) =>
    foldText(text).replaceAll(/\p{L}+/gu, (word) => (company.includes(word) ? "" : word));
  const [found = ""] = texts.flatMap(
    (text) => purposeIn(withoutCompanyWords(text), hasOtherPay) ?? [],
  );
  return found ? found.charAt(0).toUpperCase() + found.slice(1) : undefined;
}

/** In "Bonuses.xlsx", a column "£" or "Total" has the bonuses, if nothing else can be paid. */
export function withOpenAmount(
  mapping: ColumnMapping,
  texts: readonly string[],
  known: Known,
  rows: readonly ImportCells[],
): ColumnMapping {
  const { columns } = mapping;
  const { headers } = known;
  const hasPay = columns.some(({ target }) => ["amount", "hours", "start"].includes(target));
  const isFree = (source: string) => source !== "" && columns.every((one) => one.source !== source);
  const free = headers.filter(
    (source, at) => isFree(source) && rows.some((row) => isNumber(row[at])),
  );
  const [only, ...others] = free.filter(leavesOpen);
  const haveHours = headers.some((source) => saysHours(source) || isTimeHeading(source));
  if (only === undefined || others.length > 0 || hasPay || haveHours) return mapping;
  const found = { ...mapping, columns: [...columns, { source: only, target: "amount" as const }] };
  const purpose = purposeOfAmounts(texts, { ...known, columns: found.columns });
  // Beside "Sales", the total can be theirs. Expenses are never paid.
  const isPaid = purpose !== undefined && (free.length === 1 || repaidIn(purpose) !== undefined);
  return isPaid ? found : mapping;
}

/** "Amount" below "Commission for March" has commissions. Without a kind, an amount is a bonus. */
export function withCommissions(mapping: ColumnMapping, purpose = ""): ColumnMapping {
  if (namedKind(purpose) !== "commission") return mapping;
  const columns = mapping.columns.map((column): MappedColumn => {
    const isOpen = column.target === "amount" && !column.kind && leavesOpen(column.source);
    return isOpen ? { ...column, kind: "commission" } : column;
  });
  return { ...mapping, columns };
}

/** True for a text that can change the pay, unless a heading says as much. */
function changesPay(text: string, { headers, columns = [], companyName = "" }: Known): boolean {
  const named = foldText(headers.join(" ")).replaceAll(BREAKS, "");
  const kinds = new Set([...headers.map(namedKind), ...columns.map(({ kind }) => kind)]);
  // "Sundays are time and a half" says nothing of "Overtime x1.5".
  const isAnswered = (times?: ImportMultiplier) =>
    times !== undefined &&
    // The hours may have the overtime, too.
    !/\b(?:above|after|over) \d/iu.test(text) &&
    columns.some(({ source, multiplier }) => {
      const isSaid = names(text, "overtime") || timesSaidOf(source, [text]) === times;
      return multiplier === times && isSaid;
    });
  // "Double" says more than that there is overtime.
  const isKnown = (word: string) =>
    named.includes(namesExtraPay(word) ? word.replace(PLURAL, "") : word) ||
    (LESS.test(word) && headers.some((header) => LESS.test(header))) ||
    (word.startsWith("weekend") && headers.some((header) => /\bs(?:at|un)/iu.test(header))) ||
    isAnswered(namedMultiplier(word)) ||
    (namedMultiplier(word) === undefined && kinds.has(namedKind(word) ?? "ignore"));
  const plain = foldText(text)
    .replace(foldText(companyName).replace(COMPANY, ""), "")
    .replace(TOTAL, "")
    .replaceAll(BREAKS, "")
    .replaceAll(UNPAID_BREAKS, "");
  // Whoever has a salary, or other hours as well, is told by themselves.
  const areExtra = namedKind(plain) === undefined && areExtraHours(text, companyName);
  if (LEGEND.test(plain) || areExtra) return false;
  const isTitle = isPlainHours(plain.replaceAll(CHANGES_PAY, "").replaceAll(LISTS, ""), true);
  const said = plain.match(CHANGES_PAY) ?? [];
  // "Week 3 inc holidays" says no more than "holidays", but the hours can include them.
  const isTotal = /\b(?:hours|hrs)\b/u.test(plain);
  const telling = said.filter((word) => isTotal || !/^inc(?!r)/u.test(word));
  const words = telling.length > 0 ? telling : said;
  if (words.length > 0 && words.every(isKnown)) return false;
  return ((isTitle || SENTENCE.test(plain)) && said.length > 0) || refuses(plain, "");
}

/** "Sundays are time and a half" above or below the table: a column with these hours needs no question. */
export function remarksOnRates(above: readonly string[], below: readonly ImportCells[]): string[] {
  const alone = below.flatMap((cells) => {
    const [text, ...others] = cells.filter((cell) => !isBlank(cell));
    return others.length === 0 && typeof text === "string" ? text : [];
  });
  return [...above, ...alone].filter((text) => namedMultiplier(text) !== undefined);
}

const CLAUSES = new RegExp(
  `[.,;/] |\\b(?:and|&) (?=(?:bank|o\\/?t|overtime|${OTHER_TIMES}))`,
  "iu",
);
const OTHER_TIME = new RegExp(`\\b${OTHER_TIMES}`, "iu");
/** "Overtime on Sundays", "Tom's overtime" and "Overtime over 4 hours" are only some of it. */
const ABOUT_ALL =
  /^(?:all|are|at|be|by|counts?|for|hours|is|of|o|our|paid|pay|rate|t|the|times?|work|worked|x)$/u;

/** How often hours count, as the remarks say of all overtime or of such days. */
export function timesSaidOf(heading: string, remarks: readonly string[]) {
  // "Sat" and "Saturdays" are the same days.
  const timeIn = (text: string) => OTHER_TIME.exec(text)?.[0].slice(0, 3).toLowerCase();
  const time = timeIn(heading);
  const isOfAll = (text: string) => {
    const rest = withoutKind(time === undefined ? text : text.replace(OTHER_TIME, " "));
    return normHeader(rest)
      .split(" ")
      .every((word) => word === "" || ABOUT_ALL.test(word));
  };
  const isAbout = (text: string) =>
    time === undefined ? names(text, "overtime") : timeIn(text) === time;
  const said = remarks
    .flatMap((text) => text.split(CLAUSES))
    .filter((text) => isAbout(text) && isOfAll(text));
  return said.map(namedMultiplier).find((times) => times !== undefined);
}

export function remarksOutside(texts: readonly string[], known: Known): ImportIssue | undefined {
  const headers = [...known.headers, purposeOfAmounts(texts, known) ?? ""];
  const words = new Map(
    texts
      .filter((text) => known.ofPeople?.includes(text) || changesPay(text, { ...known, headers }))
      .map((text) => [text.toLowerCase(), text]),
  );
  const quoted = Array.from(words.values(), (text) => `“${shortText(text)}”`);
  const params = { words: quoted.slice(0, MOST_TEXTS), isOutside: true };
  return words.size > 0 ? { code: "REMARK", level: "warning", params } : undefined;
}
