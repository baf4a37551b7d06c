/**
 * Columns that repeat the imported pay, such as "Monthly gross" beside the salary of a year, or how somebody is paid, such as
 * "Salaried/Hourly". Who differs there is named.
 */
import { normaliseFreq, PERIODS_PER_YEAR } from "@quorvex/rules/calendar/payPeriods";
import type { MatchedTable } from "./matchedTable.ts";
import { sharesOf } from "./partTime.ts";
import { amountIn, isPaidByHour } from "./readPay.ts";
import type { Payload } from "./rowValues.ts";
import { meaningOf } from "./words.ts";

interface Person {
  index: number;
  payload: Payload;
  unread?: readonly string[];
}

/** Amounts are often rounded to whole pounds, and hours to two decimals. */
const MOST_DIFFERENCE = 0.001;
const AMOUNTS_A_YEAR = [1, 12, 13, 26, 52];
/** A bonus of £500 doesn't repeat a salary of £26,000, which is £500 a week: every word of the heading must mean pay. */
const PAY_WORDS = new Set(
  "a amount an annual annualised annually annum base basic contract contracted cost current equiv equivalent fortnight fortnightly fte full gross hour hourly hr month monthly normal p pa pay pcm per period ph pm pw rate salary standard time total wage wages week weekly year yearly aylik brut haftalik maas saatlik ucret yillik".split(
    " ",
  ),
);

const wordsIn = (heading: string) =>
  heading
    .replaceAll(/(?<=[a-z])(?=[A-Z])/gu, " ")
    .toLowerCase()
    .match(/\p{L}+/gu) ?? [];

/** What a full-time job has in a year. */
const HOURS_A_YEAR = { least: 35 * 52, most: 40 * 52 };
const OF_HOUR = /^(?:h(?:ou)?r(?:ly)?|ph|saatlik)$/u;

/** What somebody is paid in a year; 0 without the usual hours. */
function paidInYear({ payload }: Person): number {
  const { fixedSalary, hourlyPrice, hoursTotal, payrollType } = payload;
  if (!isPaidByHour(payload)) return Number(fixedSalary ?? 0);
  const freq = normaliseFreq(payrollType);
  return Number(hourlyPrice) * Number(hoursTotal ?? 0) * ((freq && PERIODS_PER_YEAR[freq]) || 0);
}

/** True if "Hourly" or "Monthly" is how the person is paid. Undefined for other cells, and for "M1", which may be a tax basis. */
function isPaidLike({ payload }: Person, cell: string): boolean | undefined {
  const type = meaningOf("salaryType", cell);
  const freq = meaningOf("payFrequency", cell);
  if (!/\p{L}{3}/u.test(cell) || (type === undefined && freq === undefined)) return undefined;
  const isType = type === (isPaidByHour(payload) ? "hourly" : "fixed");
  return isType || (freq !== undefined && freq === normaliseFreq(payload.payrollType));
}

/**
 * The people whose cell in the column isn't how they are paid, or what they are paid in a year, a month or a week, in a full-time
 * job or in theirs. Undefined for a column that says something else, as that is so for most of them.
 */
export function paidOtherwise<Row extends Person>(
  table: MatchedTable,
  people: readonly Row[],
  header: string,
): Row[] | undefined {
  const column = table.headers.indexOf(header);
  const cellOf = ({ index }: Row) => table.rows[index]?.[column]?.trim() ?? "";
  const filled = people.filter((person) => cellOf(person) && amountIn(cellOf(person)) !== 0);
  const unlessMost = (others: Row[]) =>
    others.length * 2 <= filled.length && filled.length > 0 ? others : undefined;
  const isPaidSo = filled.map((person) => isPaidLike(person, cellOf(person)));
  if (!isPaidSo.includes(undefined)) return unlessMost(filled.filter((_, at) => !isPaidSo[at]));
  const words = wordsIn(header);
  if (words.length === 0 || !words.every((word) => PAY_WORDS.has(word))) return undefined;
  const { shares } = sharesOf(table);
  const others = filled.filter((person) => {
    const written = amountIn(cellOf(person)) ?? 0;
    if (isPaidByHour(person.payload) && written === person.payload.hourlyPrice) return false;
    const year = paidInYear(person);
    const salaries = [year, year / (shares[person.index] ?? 1)];
    const hours = Math.max(...salaries) / written;
    const isRate = words.some((word) => OF_HOUR.test(word)) && !isPaidByHour(person.payload);
    if (isRate && hours >= HOURS_A_YEAR.least && hours <= HOURS_A_YEAR.most) return false;
    return !AMOUNTS_A_YEAR.some((amounts) =>
      salaries.some((salary) => Math.abs((written * amounts) / salary - 1) < MOST_DIFFERENCE),
    );
  });
  return unlessMost(others);
}

/** What such a column says stands beside those who are paid otherwise, and nobody else. */
export function withOtherPay<Row extends Person>(
  table: MatchedTable,
  people: readonly Row[],
  headers: readonly string[],
): Row[] {
  const { rows, textRows = rows } = table;
  const columns = headers.flatMap((header) => {
    const others = paidOtherwise(table, people, header);
    return others
      ? [{ header, column: table.headers.indexOf(header), others: new Set(others) }]
      : [];
  });
  if (columns.length === 0) return [...people];
  return people.map((person) => {
    const { unread: texts = [], ...row } = person;
    const said = columns.map(({ header, column, others }) => ({
      text: `${header}: ${textRows[person.index]?.[column]?.trim() ?? ""}`,
      isOther: others.has(person),
    }));
    const unread = [
      ...texts.filter((text) => !said.some((one) => one.text === text)),
      ...said.filter(({ isOther }) => isOther).map(({ text }) => text),
    ];
    return { ...row, ...(unread.length > 0 && { unread }) } as Row;
  });
}
