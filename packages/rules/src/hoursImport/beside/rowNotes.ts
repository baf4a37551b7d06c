/**
 * What somebody has written beside a person's pay. Most notes explain a figure of the row, such as "Sat 8th" beside overtime, so
 * they are only quoted. A note needs an answer if it speaks of the pay itself or of leaving, or names hours or extra pay that the
 * file doesn't have otherwise.
 */
import type { EmployeeTotals, FileNotes } from "@quorvex/contracts/hoursImport";
import { isNear } from "../cells/cellValues.ts";
import type { EmployeeSums } from "../people/employeeSums.ts";
import { hasRemarks, refuses, SALARY_RISE, SAYS_WHAT_FOR } from "../words/harmlessColumns.ts";
import { normHeader } from "../cells/headers.ts";
import { type NamedEmployee, speaksOf } from "../people/matchEmployees.ts";
import {
  EXPENSES,
  namedKind,
  namedMultiplier,
  namesDuty,
  namesExtraPay,
  TAKEN_OFF,
} from "../words/namedKind.ts";
import { timesOf } from "../people/overtimeRates.ts";

const OF_PAY =
  /\?|^(?:(?:each|every) month|from now on)\b|\b(?:attachment|backdated|bank (?:account|details)|check|(?:time|week) from now on|increase|last (?:month|week)|net(?! sales)|paid|pay|pension|please|rates?|salary|tax(?! returns?\b)|tb[ac]|to be|vouchers?|wages?|wrong)\b/iu;
/** Who starts, leaves or is away: the employee's record has to say it, too. */
const OF_RECORD =
  /\b(?:absent|awol|dismissed|ill|^no[- ]show$|last day|leavers?|leaves|leaving|left(?! early(?: on)?(?: (?:mon|tues?|wed(?:nes)?|thu(?:rs)?|fri|sat(?:ur)?|sun)(?:day)?)?\W*$)|mat leave|maternity|p45|parental|paternity|redundan\w+|resigned|s(?:a|hp|m|p)p|started|starter)\b/iu;
/** "3 extra hours", and "13.50/hr", which is a rate. */
const HOURS = /\b(\d+(?:\.\d+)?) ?(?:\/ ?|(?:extra|more|per) )?(?:h|hrs?|hours?)\b/giu;
const POUNDS = /£ ?(\d[\d,]*(?:\.\d+)?)/gu;

/** True for "do not pay" and "already paid", but not for what something is paid for. */
export function isOfPay(text: string): boolean {
  return [OF_PAY, OF_RECORD, TAKEN_OFF].some((words) => words.test(text)) || refuses(text, "");
}

function kindIn(words: string): string | undefined {
  const kind = namedKind(words) ?? (namesExtraPay(words) || namesDuty(words) ? "bonus" : undefined);
  return kind ?? (EXPENSES.test(words) ? "expenses" : undefined);
}

function numbersIn(text: string, pattern: RegExp): number[] {
  return Array.from(text.matchAll(pattern), ([, found = ""]) => Number(found.replaceAll(",", "")));
}

/** True for "+ 3 hrs", "£50 bonus" and "sick on Friday", unless a figure of the person says as much. */
function namesOtherPay(text: string, sums: EmployeeSums, isHolidayPaid: boolean): boolean {
  const entries = sums.entries();
  const kinds = [
    ...entries.map(({ kind }) => (kind === "overtimePay" ? "overtime" : kind)),
    ...Array.from(sums.unreadColumns.keys(), (header) => kindIn(String(header))),
    ...(isHolidayPaid ? ["holiday"] : []),
  ];
  const kind = kindIn(text);
  // "Call out Sunday" says what the overtime was.
  const isOvertime = namesDuty(text) && !namesExtraPay(text) && kinds.includes("overtime");
  const hours = entries.flatMap(({ centi }) => (centi ? centi / 100 : []));
  const pounds = [
    ...entries.flatMap(({ amountPence }) => (amountPence ? amountPence / 100 : [])),
    ...sums.unreadNumbers.values(),
  ];
  const isNew = (number: number, known: readonly number[]) =>
    !known.some((one) => isNear(one, number));
  // Beside pounds alone, hours say what these are for.
  const areHoursExplained = hours.length === 0 && pounds.length > 0;
  const times = timesOf(namedMultiplier(text));
  return (
    (kind !== undefined && !kinds.includes(kind) && !isOvertime) ||
    (times !== 1 && entries.every((one) => !one.isOwnRate && timesOf(one.multiplier) !== times)) ||
    numbersIn(text, POUNDS).some((one) => isNew(one, pounds)) ||
    (!areHoursExplained && numbersIn(text, HOURS).some((one) => isNew(one, hours)))
  );
}

/** True for "£50 sub on Tuesday" and "Sub paid in cash" beside "Sub: 50", which is named by itself. */
function explainsNumber(text: string, { unreadNumbers }: EmployeeSums): boolean {
  const pounds = numbersIn(text, POUNDS);
  const named = [...unreadNumbers.values()].map(Math.abs);
  const areNamed = pounds.every((one) => named.some((number) => isNear(number, one)));
  const words = ` ${normHeader(text)} `;
  const isAboutOne = [...unreadNumbers.keys()].some((header) => {
    const heading = normHeader(header);
    return heading !== "" && words.includes(` ${heading} `);
  });
  return (pounds.length > 0 || isAboutOne) && areNamed && !refuses(text, "");
}

/** True if only columns such as "Notes" and "What for" have the text. */
function isNote(headers: ReadonlySet<unknown>): boolean {
  return [...headers].every((header) => {
    const heading = normHeader(String(header));
    return hasRemarks(heading) || SAYS_WHAT_FOR.test(heading);
  });
}

/** No list of words has those of other scripts. */
const OTHER_SCRIPT = /(?!\p{Script=Latin})\p{L}/u;

/** True for "do not pay", "left 14 Aug" and "Overtime". */
export function concernsPay(text: string): boolean {
  return isOfPay(text) || kindIn(text) !== undefined || OTHER_SCRIPT.test(text);
}

/** True for "Pay rise from 1 January (was £36,000)", if `salaries` has each sum for a month or a year. */
export function saysOnlyRise(text: string, salaries: readonly number[]): boolean {
  const known = salaries.flatMap((pounds) => [pounds, pounds * 12, pounds / 12]);
  const areKnown = numbersIn(text, POUNDS).every((sum) => known.some((one) => isNear(one, sum)));
  const rest = text.replace(SALARY_RISE, "").replaceAll(POUNDS, "");
  return SALARY_RISE.test(text) && areKnown && !concernsPay(rest);
}

/** "Please pay by the 31st. Thanks, Ann" is about everybody. */
const withoutRequests = (line: string) =>
  line.replaceAll(/\b(?:check|pay (?:by|on)|please)\b/giu, "");
/** "10 hours" and "13.50". */
const HOURS_OR_RATE = /\d ?h(?:ou)?rs?\b|\d\.\d\d\b/iu;
/** When something is paid that the file may have, too. */
const WHEN_PAID = /\b(?:already|(?:last|next) (?:month|week)|tb[ac]|to be|to follow)\b/iu;

/**
 * True for "New starter Ben", "Overtime to be paid next month" and, if there is a Tom, for "Tom: holiday", but not for "Please ring
 * Tom with questions".
 */
export function concernsPayOf(text: string, people: readonly NamedEmployee[]): boolean {
  const isOfSomebody = () => people.some((one) => speaksOf(text, one));
  const isOfTime = kindIn(text) !== undefined && WHEN_PAID.test(text);
  const mayBePay = HOURS_OR_RATE.test(text) || concernsPay(withoutRequests(text));
  return OF_RECORD.test(text) || isOfTime || (mayBePay && isOfSomebody());
}

/** True for "+ 3 hrs" and "do not pay", but not for "Bonus for the inspections" of somebody who gets one. */
function needsAnswer(text: string, sums: EmployeeSums, isHolidayPaid: boolean): boolean {
  return (isOfPay(text) && !explainsNumber(text, sums)) || namesOtherPay(text, sums, isHolidayPaid);
}

/** True for a line below the table that needs an answer from whoever pays the person it is about. */
export function isLineTold(line: string, sums: EmployeeSums, isHolidayPaid: boolean): boolean {
  return needsAnswer(withoutRequests(line), sums, isHolidayPaid);
}

/** Any other line about the person's pay is quoted beside it. */
export function quoteLine(line: string, sums: EmployeeSums | undefined): void {
  if (concernsPay(withoutRequests(line))) sums?.plainNotes.set(line, "");
}

/** Takes the notes that need no answer out of `unreadTexts`. */
export function settleNotes(sums: EmployeeSums, isHolidayPaid: boolean): void {
  for (const [key, headers] of sums.unreadTexts) {
    const text = String(key);
    const isTold = sums.sickTextsPaid.has(key) || needsAnswer(text, sums, isHolidayPaid);
    if (isTold || !isNote(headers)) continue;
    sums.unreadTexts.delete(key);
    sums.plainNotes.set(text, [...headers].join(", "));
  }
}

/** The notes that are only quoted, for the review of the pay run. */
export function notesOf(
  people: readonly (Pick<EmployeeTotals, "issues"> & { employeeId: unknown })[],
): FileNotes[] {
  return people.flatMap(({ employeeId, issues }) =>
    issues.flatMap(({ code, params }) =>
      code === "NOTES"
        ? { employeeId: String(employeeId), notes: params["notes"] as string[] }
        : [],
    ),
  );
}
