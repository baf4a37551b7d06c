/** What a heading says of its hours, such as "O/T x1.5" or "Hols". */
import type { ImportKind, ImportMultiplier } from "@quorvex/contracts/hoursImport";
import { monthNamed } from "../../calendar/dayWords.ts";
import { foldText } from "../../text/search.ts";
import { withDecimals } from "../cells/cellValues.ts";
import { normHeader, saysHours } from "../cells/headers.ts";

const KINDS: readonly (readonly [ImportKind, RegExp])[] = [
  ["overtime", /\bo[/. ]?t(?:ime|\d)?\b|\bover-?\s?time\b|\bfazla mesai/iu],
  [
    "holiday",
    /\bhols?\b|\bholidays?\b|(?<!\bsick(?:ness)? )\b(?:annual )?leave (?:hours|hrs)\b|\bannual leave\b|\bpto\b|\ba\/l\b|^al$|\bizin\b/iu,
  ],
  ["sick", /\bsick(?:ness)?\b|\bssp\b|\bhastal/iu],
  ["commission", /\bcomm(?:ission)?s?\b|\bkomisyon/iu],
];
const TIMES =
  /(?:\bx|\bat\b(?=\s?[\d.]+$)|\bt(?=(?:1\.5|2)$)|[×*@])\s?(\d(?:\.\d+)?)(?![\d.]|\s?[%p])|\b(\d(?:\.\d+)?)\s?(?:x\b|×)/iu;
/** "OT1.5 hrs", "Overtime hours (1.5)" and "1.5 hours", but not "OT 2", which may be the second column of overtime. */
const OVERTIME_TIMES =
  /\b(?:o[/. ]?t(?:ime)?|over-?\s?time)(?:\s(?:hours|hrs))?\s?\(?([1-3]\.\d+)\)?(?:\s(?:hours|hrs))?$|^([1-3]\.\d+) ?(?:hours|hrs)$/iu;
const WORDS: readonly (readonly [RegExp, ImportMultiplier])[] = [
  [/\btime (?:and|&|\+) a? ?quarter\b/iu, 1.25],
  [/\btime (?:and|&|\+) a? ?third\b/iu, "4/3"],
  [/\btime\s?(?:and|&|\+)\s?a? ?half\b|\bt(?:ime)?\s?(?:and|&|\+)?\s?(?:½|1\/2)/iu, 1.5],
  [/\b(?:double|dbl|d\/?t)\b/iu, 2],
  [/\b(?:triple|treble)\b/iu, 3],
];

/** "+25%", "33% extra" and "150%". Of "25%" alone nobody knows whether it is added. */
const PERCENT = /(\+|\bplus\b)?\s?\b(\d{1,3}(?:\.\d+)?)\s?%\s?(extra|more|on top)?/iu;

function timesInPercent(heading: string): number {
  const [, before, percent, after] = PERCENT.exec(heading) ?? [];
  const isAdded = before !== undefined || after !== undefined;
  return (Number(percent) + (isAdded ? 100 : 0)) / 100;
}

export function namedMultiplier(heading: string): ImportMultiplier | undefined {
  const written = withDecimals(heading.trim());
  const [, after, before] = TIMES.exec(written) ?? OVERTIME_TIMES.exec(written) ?? [];
  const times = Number(after ?? before ?? timesInPercent(heading));
  if (times >= 1 && times <= 5) return times;
  return WORDS.find(([words]) => words.test(heading))?.[1];
}

const RATE = /(?:[@£]|\bat )\s?£?\s?(\d{1,3}(?:\.\d{1,2})?)(?![\d.]|\s?[x×%])/iu;
/** In pounds. Anything less is a multiplier. */
export const LOWEST_RATE = 5;

/** In pence: what "Nights @ 15.50" pays an hour. */
export function namedRate(heading: string): number | null {
  const rate = Number(RATE.exec(heading)?.[1]);
  return rate >= LOWEST_RATE ? Math.round(rate * 100) : null;
}

export const BANK_HOLIDAY = /\b(?:bank|public) hol(?:iday)?s?\b|\bb[/. ]?(?:h|hols?|holidays?)\b/iu;
const WORKED = /\bwork(?:ed|ing)?\b/iu;
const LEAVE = /\b(?:leave|not worked|off|taken)\b/iu;

/** "Bank holiday x2" was worked, too: nobody gets twice the pay for being away. */
function saysWorked(heading: string): boolean {
  const times = namedMultiplier(heading) ?? 1;
  const isMultiplied = BANK_HOLIDAY.test(heading) && times !== 1;
  return (WORKED.test(heading) || isMultiplied) && !LEAVE.test(heading);
}

/** True for "Bank holiday": only the user knows whether somebody has worked on it. */
export function isKindUnclear(heading: string): boolean {
  return BANK_HOLIDAY.test(heading) && !saysWorked(heading) && !LEAVE.test(heading);
}

export function namedKind(heading: string): ImportKind | undefined {
  const [kind] = KINDS.find(([, words]) => words.test(heading)) ?? [];
  if (kind !== undefined && !(kind === "holiday" && saysWorked(heading))) return kind;
  const times = namedMultiplier(heading);
  return times === undefined || times === 1 ? undefined : "overtime";
}

/** What a heading says besides the kind of its hours: "left" of "Holiday hours left". */
export function withoutKind(heading: string): string {
  const said = [TIMES, ...KINDS.map(([, words]) => words), ...WORDS.map(([words]) => words)];
  return said.reduce((rest, words) => rest.replace(words, " "), heading);
}

/** True for "Holiday" and "O/T", but not for "Holiday £" nor "Sick days". */
export function isKindAlone(heading: string): boolean {
  const rest = normHeader(withoutKind(heading)).replace(/^of which$/u, "");
  const isAlone = namedKind(heading) !== undefined && rest === "";
  return isAlone && !namesMoney(heading);
}

const PAY_ALONE = /^(?:(?:amount|due|gbp|hours|hrs|pay|payment|sum|total|value) ?)*$/u;

/** True for "Overtime pay" and "O/T £": what the overtime comes to. */
export function isPayOfOvertime(heading: string): boolean {
  const rest = normHeader(withoutKind(heading));
  return namedKind(heading) === "overtime" && namesMoney(heading) && PAY_ALONE.test(rest);
}

/** True for "Extra hours pay" of "Extra hours". */
export function isPayOf(hours: string, heading: string): boolean {
  const [own, other] = [normHeader(hours), normHeader(heading)];
  return (
    namesMoney(heading) && other.startsWith(own) && PAY_ALONE.test(other.slice(own.length + 1))
  );
}

/** True if the text names the kind, perhaps among others. */
export function names(text: string, kind: ImportKind | undefined): boolean {
  return KINDS.some(([named, words]) => named === kind && words.test(text));
}

/** Hours at such times can have a price of their own. A part of regular expressions. */
export const OTHER_TIMES = "(?:evenings?|nights?|sat(?:urday)?s?|sun(?:day)?s?|weekends?)";

const DUTY = "(?:call-? ?outs?|on-? ?call|sleep-? ?ins?|stand-? ?by)";
/** Fixed sums for a duty, whose time can stand beside them. */
const DUTY_PAY = `${DUTY} (?:allowances?|fees?|pay|payments?)`;

/** For costs away from home, which can be free of tax. */
const AWAY_ALLOWANCE =
  "(?:accommodation|away|lodging|meals?|nights?[ -]out|overnight|travel) allowances?";

/** Repaid without tax, so they are no bonus. */
export const EXPENSES = new RegExp(
  `\\b(?:expenses?|fuel|mileage|miles|parking|petrol|petty cash|refund\\w*|reimburse\\w*|subsistence|${AWAY_ALLOWANCE})\\b`,
  "iu",
);

/** "Mileage @ 45p", but not "Parking attendant". */
export const ONLY_EXPENSES = new RegExp(
  `${EXPENSES.source}(?: (?:allowance|claim)s?)?[^a-z]*(?:\\dp)?$`,
  "iu",
);

/** When somebody works, or what for: an allowance for it isn't for costs. */
const WORK =
  "(?:attendance|early start|evening|fire (?:marshal|warden)|first aid|key ?holder|late (?:finish|shift)|night|saturday|shift|sunday|weekend)";
/** Taxed for certain. Other allowances may be free of tax, and NI isn't due on every tronc. */
const TAXED_PAY = `${DUTY_PAY}|${WORK} allowances?|back(?:dated)? ?pay|bonus(?:es)?|comm(?:ission)?s?|gratuit(?:y|ies)|incentives?|long service awards?|service charge|tips?`;
const NAMES_TAXED_PAY = new RegExp(`\\b(?:${TAXED_PAY})\\b`, "u");

/** "Mileage" of "Mileage, 84 miles at 45p". Undefined for "Bonus and mileage". */
export function repaidIn(text: string): string | undefined {
  return NAMES_TAXED_PAY.test(foldText(text)) ? undefined : EXPENSES.exec(text)?.[0];
}

/** "Bonuses" of "Bonuses for March". Undefined for "Bonus and mileage". */
export function taxedPayIn(text: string): string | undefined {
  return EXPENSES.test(text) ? undefined : NAMES_TAXED_PAY.exec(foldText(text))?.[0];
}

/** What is paid on top of the hours, as `foldText` writes it. A part of regular expressions. */
export const EXTRA_PAY = `(?:${TAXED_PAY}|allowances?|supplements?|top-? ?ups?|tronc|uplift|bahsis|ikramiye|komisyon|prim)`;
const NAMES_EXTRA_PAY = new RegExp(`\\b${EXTRA_PAY}\\b`, "u");

/** True for "Basic + bonus", too. */
export function namesExtraPay(text: string): boolean {
  return NAMES_EXTRA_PAY.test(foldText(text));
}

/** "Bonus pay", "Tips paid", "Commission due" and "Total commission" say no more than the word alone. */
const AS_PAY =
  "(?:[ (:-]{1,2}(?:amount|card|due|gross|paid|pay|payments?|share|to pay|total|value|tutari))?";
const EXTRA_AMOUNT = new RegExp(`\\b(?:(?:gross|total) )?${EXTRA_PAY}${AS_PAY}\\b`, "gu");

/** "client referral" of "Client referral bonus". */
export function withoutExtraPay(text: string): string {
  return foldText(text).replaceAll(EXTRA_AMOUNT, "");
}

/** "Pay incl. bonus" and "Basic + tips" have the pay for the hours, too. */
const PAID_FOR_HOURS =
  /\b(?:basic|earnings|gross|h(?:ou)?rs?|inc\w*|net|pay\w*|plus|rates?|salary|total|wages?|with|maas|saat|toplam|ucret)\b/u;
/** "Bonus YTD", "Net bonus", "Bonus (next month)" and "Premium per hour" aren't what is added now. */
export const NOT_NOW =
  /\?|[€$]|£\s?(?:k|000)\b|\((?:p|pence)\)|(?<!\d\s?)%|\b(?:basis|each|employers?|est(?:d|imated?)?|forecast|invoice|max(?:imum)?|net(?! sales)|next|on hold|per|pot|potential|previous|prior|provisional|rate|target|to date|vouchers?|ytd)\b/iu;
/** Taken off, wherever a heading or a text has it. A part of regular expressions, like the next three. */
const DEDUCTIONS = "deduct\\w*|overpa(?:id|y\\w*)|unpaid \\(?(?:absence|days?|holidays?|leave)";
const PAID_BEFORE = "already (?:had|paid|received|taken)";
const TO_REPAY = "advance|fines?|loan|repay\\w*";
const MAY_BE_DUE = "less|ow(?:ed|ing)|recover\\w*|subs?|unpaid";
/** "Less early finish" and "Nursery fees to take off", but not "Hours less breaks", "Holiday owed" nor "Days taken off". */
export const LESS = new RegExp(
  `^(?:less|minus)\\b|^subs?$|(?:^|\\bto (?:be )?)taken? off\\b|\\b(?:${DEDUCTIONS}|breakages?|owes|shortages?|stoppages?|taken off (?:pay|wages))\\b|(?<=\\p{L} )(?<!\\b(?:amount|bonus|commission|days?|holidays?|hours|hrs|leave|money|overtime|pay|time|tips|total|wages?) )owed\\b`,
  "iu",
);
/** What may be taken off, or be due: "Advance" and "Owed". */
export const TAKEN_OFF = new RegExp(
  `${LESS.source}|\\b(?:${PAID_BEFORE}|${TO_REPAY}|${MAY_BE_DUE}|minus)\\b`,
  "iu",
);
/** What an amount can be for. `takesOff` knows which of these are deductions. */
export const KIND_OF_PAY = new RegExp(
  `\\b(?:(?:back|holiday|overtime|sick) pay|(?:in )?advance|${MAY_BE_DUE}|shortages?)\\b`,
  "giu",
);
/** Beside an amount, these say that it is taken off. */
const TAKES_OFF = new RegExp(
  `\\b(?:${DEDUCTIONS}|${PAID_BEFORE}|attachment|child maintenance|council tax|court order|cycle to work|owed to|salary sacrifice|subs? for|till short(?:age)?|union (?:dues|fees|subs)|unpaid time)\\b`,
  "iu",
);
/** Beside "Commission" or "Holiday pay", these say something else. */
const MAY_TAKE_OFF = new RegExp(`\\b(?:${TO_REPAY}|pension|subs?|vouchers?)\\b`, "iu");
/** "Sub for Omar" was work, but "Sub for rent" and "Sub for Christmas" are advances. */
const STANDS_IN = /\b[Ss]ub for (?!Christmas\b|\p{L}+day\b)\p{Lu}/u;

/** True for "Uniform deduction" and "Loan repayment" beside an amount. */
export function takesOff(text: string): boolean {
  const isPay = namedKind(text) !== undefined || namesExtraPay(text) || namesDuty(text);
  const isTakenOff = TAKES_OFF.test(text) || (!isPay && MAY_TAKE_OFF.test(text));
  return isTakenOff && !STANDS_IN.test(text);
}

const PAID_FOR = new RegExp(`\\b(${EXTRA_PAY}${AS_PAY}) (?:@|for|from|on|this) .*`, "u");

/** "commission" of "Commission on total sales": what it is paid for changes nothing. */
function withoutReason(folded: string): string {
  return folded.replace(PAID_FOR, "$1");
}

/**
 * True for "Christmas bonus": it is paid as it stands, also if it is as much as the hours. What the clerk has chosen can't tell,
 * because every column of amounts is a bonus until somebody changes it.
 */
export function isExtraPay(heading: string): boolean {
  const folded = foldText(heading);
  const rest = withoutExtraPay(heading);
  const isNow = !NOT_NOW.test(heading) && !TAKEN_OFF.test(heading);
  const isOfHours = PAID_FOR_HOURS.test(withoutReason(folded).replaceAll(EXTRA_AMOUNT, ""));
  return rest !== folded && isNow && !isOfHours && namedKind(rest) === undefined;
}

/** "Pay for Aug 26", "Salary from 1 Jan" and "Salary from 1/4/27". */
const DATE =
  /\b(?:(?:for|from|in) )?(?:\d+(?:st|nd|rd|th)? )?(\p{L}{3,})(?: ?\d{2}| \d{4})?$|\bfrom \d+(?: \d+)+$/u;
/** "October salary" and "Oct 26 pay". */
const MONTH_FIRST = /^(\p{L}{3,}) (?:\d{2} |\d{4} )?/u;

export function withoutMonth(words: string): string {
  const drop = (all: string, month?: string) =>
    month === undefined || monthNamed(month) > 0 ? "" : all;
  return words.replace(DATE, drop).replace(MONTH_FIRST, drop).trim();
}

/** "Bonus date" isn't pay, "Leave allowance" may have days, and a mileage allowance may be free of tax. */
const NEEDS_NO_CHOICE = new RegExp(`\\b(?:${TAXED_PAY})${AS_PAY}[^a-z]*$`, "u");

/** True for "Christmas bonus" and "Tips": nobody has to choose that these are paid. */
export function isSurelyExtraPay(heading: string): boolean {
  const paid = withoutReason(foldText(heading));
  return (
    isExtraPay(heading) &&
    // "Bonus paid September" was.
    [paid, /\bpaid\b/u.test(paid) ? "" : withoutMonth(normHeader(paid))].some((one) =>
      NEEDS_NO_CHOICE.test(one),
    )
  );
}

const GENERAL =
  /^(?:add|additions?|amount|back|claim(?:ed)?|cost|due|for|gbp|gross|month|paid|pay|payment|sum|this|to|total|value)$/u;

/** "comm" of "Total commissions for March". */
function ownWords(heading: string): string[] {
  const words = (foldText(heading).match(/[a-z]+/gu) ?? []).map((word) => word.replace(/s$/u, ""));
  return words
    .filter((word) => !GENERAL.test(word) && monthNamed(word) <= 0)
    .map((word) => word.slice(0, 4));
}

/** True for "Amount", "Total" and "£": what the pounds are for stands elsewhere, such as in the file's name. */
export function leavesOpen(heading: string): boolean {
  return ownWords(heading).length === 0 && !isGrossPay(heading);
}

/** The columns that "Total commission" and "Total on top of basic" add up: beside them, it would be paid again. */
export function extraPayIn(total: string, headers: readonly string[]): string[] {
  const isTotal = (heading: string) => /\btotal\b/iu.test(heading);
  const isOnTop = /\bon top\b/iu.test(total);
  if (!isTotal(total) || !(isOnTop || isSurelyExtraPay(total))) return [];
  const own = isOnTop ? [] : ownWords(total);
  return headers.filter((other) => {
    const words = ownWords(other);
    return !isTotal(other) && isSurelyExtraPay(other) && own.every((word) => words.includes(word));
  });
}

const SAYS_DUTY = new RegExp(`\\b${DUTY}\\b`, "u");

/** True for "2 sleep-ins" and "On call Sat". */
export function namesDuty(text: string): boolean {
  return SAYS_DUTY.test(foldText(text));
}

const MAY_BE_PAY = new RegExp(
  `^(?:${DUTY}|extras?|extra (?:pay|shifts?)|piece ?work|${WORK} premiums?)(?: this (?:month|week))?[^a-z]*$`,
  "u",
);

/** True for "On call", "Extras" and "Shift premium": pounds are paid on top of the hours, but it can be hours or a count. */
export function mayBeExtraPay(heading: string): boolean {
  return MAY_BE_PAY.test(foldText(heading));
}

const NAMES_DUTY = new RegExp(`\\b${DUTY_PAY}`, "u");

/** True for "Sleep-in pay", which can be all that is due for the time beside it. Tips come on top of the hours. */
export function isDutyPay(heading: string): boolean {
  return NAMES_DUTY.test(foldText(heading));
}

const NAMES_SUM = new RegExp(`\\b(?:${DUTY_PAY}|${AWAY_ALLOWANCE})`, "u");
const inSingular = (heading: string) => normHeader(heading).replaceAll(/s\b/gu, "");

/** "Sleep-in pay" for "Sleep-ins", "On-call pay" for "On-call days", and "Night out allowance" for "Nights out", which can be the price of each or their number. */
export function payOfCount(heading: string, others: readonly string[]): string | undefined {
  const counted = inSingular(heading).replace(/ (?:day|night|shift|week)$/u, "");
  if (!NAMES_SUM.test(`${counted} allowance`)) return undefined;
  return others.find((other) => {
    const sum = inSingular(other);
    return NAMES_SUM.test(sum) && sum.startsWith(counted);
  });
}

const WITH_EXTRA_PAY = new RegExp(
  `(?:\\b(?:inc\\w*|plus|with)\\b\\.?|[+&]) ?${EXTRA_PAY}\\b|\\b${EXTRA_PAY} ?(?:\\bplus\\b|[+&])`,
  "gu",
);
const TOTAL_PAY =
  /^(?:(?:actual|annual|base|basic|current|due|earned|for|gross|hours?|month|monthly|net|new|normal|of|paid|payable|period|sum|the|this|to|usual|week|weekly|yearly) )*(?:basic|earnings|gross|pay|salary|total|wages?|maas|toplam|ucret)(?: (?:annual|due|earned|gross|monthly|p ?a|(?:to (?:be )?)?(?:paid|pay)|total|wages|weekly|yearly|(?:(?:for )?the |for |per |this |(?<=salary ))(?:annum|month|period|week|year)))*$/u;

/**
 * True for "Gross pay", "Total", "Salary this month" and "Basic + bonus": the pay itself, which is never added to a salary or to
 * the pay for hours.
 */
export function isTotalPay(heading: string): boolean {
  const paid = foldText(heading).replaceAll(WITH_EXTRA_PAY, " ");
  const words = normHeader(
    paid.replace(/\b(?:after|before) tax\b|(?<=\b(?:month|week))['’]s\b/u, " "),
  );
  return TOTAL_PAY.test(withoutMonth(words));
}

/** True for "Gross pay" and "Wages this month". "Total" and "Basic" alone may be hours. */
export function isGrossPay(heading: string): boolean {
  return (
    isTotalPay(heading) &&
    /\b(?:earnings|gross|(?<!\btotal to )pay|wages?)\b(?<!\bnet\b.*)/iu.test(heading)
  );
}

/** True for "Basic pay" and "Salary", which have no extra pay. "Gross salary" and "Pay this month" can have it. */
export function isBasicPay(heading: string): boolean {
  return /\b(?:basic|salary)\b/iu.test(heading) && !/\bgross\b/iu.test(heading);
}

/** "Overtime payment", but not "Payment method". */
const MONEY = new RegExp(
  `\\b(?:${EXTRA_PAY}|amount|cost|expenses|fares|gbp|gross monthly|monthly gross|pay|payments?$|ssp(?! days?\\b)|value|wages)\\b`,
  "u",
);

/** True for "Sick days" and "Sickness", but not for "Sick pay". */
export function saysSickTime(heading: string): boolean {
  return namedKind(heading) === "sick" && !namesMoney(heading);
}

/** Nobody is paid for these. */
export const UNPAID_ABSENCE =
  /^(?:absent|awol|no show|(?:unauthori[sz]ed|unpaid)(?: (?:absence|days?|holidays?|leave|time off))?)$/u;

const WAS_NOT_SICK = /\bcover|\bsick bay\b|\b(?:nil|no|not) (?:off )?sick/iu;

/** True for "Off sick" and "SSP" in a row, but not for "No sickness", nor for "Sick cover", which was worked. */
export function saysWasSick(text: string): boolean {
  const isSick = saysSickTime(text) || normHeader(text) === "ssp";
  return isSick && !WAS_NOT_SICK.test(text);
}

/** "Holidays" are what some companies sell. */
const HOLIDAY = /^(?:annual leave|hols?|holiday|leave)$/u;
/** Quick to test: a file has up to 150,000 rows. */
const MAY_BE_AWAY = /absen|awol|hol|leave|show|sick|ssp|unpaid/iu;

/** True for "Off sick", "Annual leave" and "No show", which rotas have in place of a client. */
export function saysAway(text: string): boolean {
  if (!MAY_BE_AWAY.test(text)) return false;
  const words = normHeader(text.toLowerCase());
  return HOLIDAY.test(words) || UNPAID_ABSENCE.test(words) || saysWasSick(text);
}

/** "Extra hours pay", but not "Hours to pay". */
const PAY_OF_HOURS = /\b(?:hours|hrs) pay(?:ment)?$/u;

/** True for "Holiday pay" and "Overtime £": the numbers may be pounds. */
export function namesMoney(heading: string): boolean {
  if (/£(?!\s?\d)/u.test(heading) || PAY_OF_HOURS.test(normHeader(heading))) return true;
  return MONEY.test(foldText(heading)) && !saysHours(heading);
}
