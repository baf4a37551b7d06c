/** From a table and its column matches to the people of the file. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { statutoryDays } from "@quorvex/rules/holiday/entitlement";
import { ageOn } from "@quorvex/rules/ni/niLetters";
import { bandForWeeklyHours, type HoursBand, weeklyHoursOf } from "@quorvex/rules/rti/hoursBand";
import { withoutTextMark } from "@quorvex/rules/text/textMark";
import { fullName } from "../../../shared/formats/names.ts";
import { DIRECTOR_TITLE, hasDirectorTitle } from "../../employeeForms/form/employeeForm.ts";
import { dayOfLeaving, saysLeft } from "./absences.ts";
import { withOtherPay } from "./agreeingPay.ts";
import {
  areHeadings,
  hasMovedCells,
  isTotal,
  monthFirstColumns,
  namesLeavers,
} from "./cellDoubts.ts";
import { columnsOf } from "./cellValue.ts";
import { directorsOf } from "./directors.ts";
import type { FieldKey } from "./fields.ts";
import { withDecimalHours } from "./hoursWithMinutes.ts";
import { columnOf, type MatchedTable } from "./matchedTable.ts";
import { type Pay, payOf } from "./payOf.ts";
import { isPaidByHour } from "./readPay.ts";
import { readDay } from "./readDay.ts";
import {
  datesInDoubt,
  hasDoubtfulHours,
  hasHoursOfWeek,
  hasPayUnit,
  hasUnreadRates,
  nameDoubt,
} from "./rowDoubts.ts";
import { type Payload, payloadOf, type Values, valuesOf, withWholeFile } from "./rowValues.ts";
import { mayBeWholeYears, partialSalaries, partYears, salaryHeaders } from "./salaryColumns.ts";
import { rowNumberOf } from "./table.ts";
import { unreadCells, unusedPay } from "./unreadCells.ts";
import { daysAWeek } from "./workingDays.ts";

export interface ImportRow {
  /** The position among the data rows, from 0. */
  index: number;
  /** The row as a spreadsheet shows it. */
  rowNumber: number;
  payload: Payload;
  /** The payroll ID as the file shows it. */
  fileId: string;
  /** The ID was stored as a number, so it may have lost leading zeros. */
  numericCell: boolean;
  name: string;
  nicNumber: string;
  /** Null for a leaving date that can't be read. */
  leavingDate?: Day | null;
  /** What says that the person has left, without a leaving date: "Still employed: N". */
  leavingText?: string;
  /** Dates that are read day first, in a file that seems to write the month first. */
  doubtfulDates?: readonly FieldKey[];
  /** The file has the names in one column: the surname may begin at another word, or be the other one of two. */
  nameDoubt?: "begins" | "order";
  /** An amount with a comma has moved the cells after it. */
  hasMovedCells?: boolean;
  /** The row has only one cell, which says something about the people below it: "Kitchen". */
  isHeading?: boolean;
  /** The row adds up those above it. */
  isTotal?: boolean;
  /** The spreadsheet hides the row. */
  isHidden?: boolean;
  /** The spreadsheet has crossed out at least one of its cells. */
  isCrossedOut?: boolean;
  /** The row of the file that says that the people below it have left. */
  leaversHeading?: string;
  /** The user had to choose "In the pension" for a cell such as "5 + 3", so its rates aren't read. */
  hasUnreadRates?: boolean;
  /** For how many weeks a year the person works, if the salary or the hours may be those of a whole year. */
  weeksAYear?: number;
  /** The hours of the pay period may be those of a day, a week or a year. */
  hasDoubtfulHours?: boolean;
  /** The salary is that of a full-time job, and the file doesn't say which part of it the person works. */
  lacksShare?: boolean;
  /** The salary is a part of a full-time one, which was taken to be for so many hours a week. */
  fullWeek?: number;
  /** The file has no pay frequency, and everybody at the company has this one. */
  usualFrequency?: PayFrequency;
  /** The file has no gender, and the title tells it. */
  hasGenderOfTitle?: boolean;
  /** The file has no NI letter, and the age tells it. */
  hasLetterOfAge?: boolean;
  /** A part-timer, and the file doesn't say on how many days: the holiday of a full week is taken. */
  lacksDays?: boolean;
  /** The pay's own cell says how often it is paid: "£110 pw". */
  hasPayUnit?: boolean;
  /** What is paid in each pay period, if the row says it. */
  pay?: Pay;
  /** What a column "Director" says of the person. */
  isDirector?: boolean;
  /** What the row says, and no field takes. */
  unread?: readonly string[];
}

const GENDER_OF_TITLE: Readonly<Record<string, "female" | "male">> = {
  Mr: "male",
  Mrs: "female",
  Miss: "female",
  Ms: "female",
};
const SCIENTIFIC = /^\d+(?:\.\d+)?e[+-]?\d+$/iu;

/** Somebody may have left without a leaving date. What says so is then a question, and no remark. */
function leavingOf(
  { corrections }: MatchedTable,
  row: number,
  { leavingDate: said }: Values = {},
  texts: readonly string[] = [],
): Pick<ImportRow, "leavingDate" | "leavingText" | "unread"> {
  const left = said === undefined ? undefined : readDay(String(said));
  const isAnswered = Boolean(left) || corrections?.get(row)?.leavingDate !== undefined;
  const leavingText = isAnswered ? undefined : texts.find(saysLeft);
  const unread = texts.filter((text) => !saysLeft(text));
  return {
    ...(left !== undefined && { leavingDate: left }),
    ...(leavingText && { leavingText, leavingDate: dayOfLeaving(leavingText) }),
    ...(unread.length > 0 && { unread }),
  };
}

function shownPay(table: MatchedTable, row: number, payload: Payload, salaryHeader?: string) {
  const { headers, rows, textRows = rows, matches, corrections } = table;
  const typed = corrections?.get(row);
  const isTyped = typed?.fixedSalary !== undefined || typed?.hourlyPrice !== undefined;
  const column = columnOf(headers, salaryHeader ?? matches.hourlyPrice);
  return payOf(payload, isTyped ? undefined : textRows[row]?.[column]);
}

/** Below "Employment type" or anywhere else. To HMRC, nobody with such a contract has regular hours. */
const ZERO_HOURS =
  /^(?:(?:zero[ -]?hours?|casual)(?: (?:contract|staff|worker))?|bank (?:staff|worker))$/iu;

const PART_TIME_BANDS: ReadonlySet<unknown> = new Set<HoursBand>(["A", "B", "C"]);
const FULL_WEEK_DAYS = 5;

/** Below it, the employer pays no NICs on usual pay. */
const AGE_OF_LETTER_A = 21;

/** The payroll ID and the leaving date stay out of the payload: the payroll-ID step reads them. */
export function buildImportRows(file: MatchedTable & { idColumn?: string }): ImportRow[] {
  const table = withDecimalHours(file);
  const { headers, rows, textRows = rows, companyId, corrections } = table;
  const columns = columnsOf(headers, { ...table.matches, payrollId: undefined });
  const idColumn = columnOf(headers, table.idColumn);
  const monthFirst = monthFirstColumns(table, columns);
  const isHeading = areHeadings(rows);
  const read = withWholeFile(table, columns);
  const weeks = partYears(table);
  const areWholeYears = mayBeWholeYears(table);
  const partial = partialSalaries(table);
  const unread = unreadCells(table);
  const payHeaders = salaryHeaders(table);
  const directors = directorsOf(table);
  const daysOf = daysAWeek(table);
  const mostHours = rows.reduce(
    (most, row) => Math.max(most, Number(row[columnOf(headers, table.matches.hoursTotal)]) || 0),
    0,
  );

  const people = rows.flatMap((_, index): ImportRow[] => {
    const said = valuesOf(read, index, columns);
    const usualFrequency = said?.payrollType ? undefined : table.usualFrequency;
    const values = said && usualFrequency ? { ...said, payrollType: usualFrequency } : said;
    const typedId = corrections?.get(index)?.payrollId;
    const fileId = (typedId ?? withoutTextMark(textRows[index]?.[idColumn] ?? "")).trim();
    if (!values && !fileId) return [];
    const own = values ? payloadOf(read, index, values) : { ...(companyId && { companyId }) };
    const gender = own.gender ? undefined : GENDER_OF_TITLE[own.title ?? ""];
    const isYoung = (ageOn(own.dateOfBirth, ukToday()) ?? AGE_OF_LETTER_A) < AGE_OF_LETTER_A;
    const isDirector = directors[index];
    const hasZeroHours =
      !own.hoursBand &&
      !own.hoursTotal &&
      rows[index]?.some((cell) => ZERO_HOURS.test(cell.trim()));
    const hasTitle = hasDirectorTitle({ jobTitle: own.jobTitle ?? "" });
    const hasLetterOfAge = isYoung && !own.nicCategory;
    const weeklyHours = weeklyHoursOf({ ...own, salaryType: "hourly" });
    const days = daysOf(index, weeklyHours);
    const payload = {
      ...own,
      // As in the employee's form: this title marks a director, and the pay run asks for the NIC method.
      ...((isDirector || hasTitle) && { jobTitle: DIRECTOR_TITLE }),
      ...(gender && { gender }),
      ...(hasLetterOfAge && { nicCategory: "M" }),
      ...(hasZeroHours && { hoursBand: "E" }),
      // Without a number, a record has the holiday of a full week.
      ...(days && days < FULL_WEEK_DAYS && { holidayDays: statutoryDays(days) }),
    };
    const rowNumber = rowNumberOf(table, index);
    const heading = read.headings[index] ?? "";
    const leavers = saysLeft(heading) ? [heading] : [];
    const doubt = nameDoubt(read, index, payload);
    const pay = shownPay(table, index, payload, payHeaders[index]);
    const bands = [own.hoursBand, bandForWeeklyHours(weeklyHours)];
    const lacksDays = !days && bands.some((band) => PART_TIME_BANDS.has(band));
    const isWholeYear = isPaidByHour(payload)
      ? hasHoursOfWeek(table, index, payload)
      : areWholeYears[index];
    const doubtfulDates = datesInDoubt(table, index, monthFirst);
    return [
      {
        index,
        rowNumber,
        payload,
        fileId,
        numericCell:
          typedId === undefined &&
          (table.cellTypes?.[index]?.[idColumn] === "n" || SCIENTIFIC.test(fileId)),
        name: fullName(payload) || `#${rowNumber}`,
        nicNumber: payload.nicNumber ?? "",
        ...leavingOf(table, index, values, [...(unread[index] ?? []), ...leavers]),
        ...(doubtfulDates.length > 0 && { doubtfulDates }),
        ...(doubt && { nameDoubt: doubt }),
        ...(hasMovedCells(table, index, columns) && { hasMovedCells: true }),
        ...(isHeading[index] && { isHeading: true }),
        ...(isTotal(rows[index] ?? []) && { isTotal: true }),
        ...(usualFrequency && { usualFrequency }),
        ...(gender && { hasGenderOfTitle: true }),
        ...(hasLetterOfAge && { hasLetterOfAge }),
        ...(lacksDays && { lacksDays }),
        ...(table.hiddenRows?.[index] && { isHidden: true }),
        ...(table.crossedOutRows?.[index] && { isCrossedOut: true }),
        ...(namesLeavers(heading) && { leaversHeading: heading }),
        ...(hasDoubtfulHours(table, index, payload, mostHours) && { hasDoubtfulHours: true }),
        ...(hasUnreadRates(table, index) && { hasUnreadRates: true }),
        ...(isWholeYear && weeks[index] && { weeksAYear: weeks[index] }),
        ...partial[index],
        ...(hasPayUnit(table, index) && { hasPayUnit: true }),
        ...(pay && { pay }),
        ...(isDirector !== undefined && { isDirector }),
      },
    ];
  });
  return withOtherPay(table, people, unusedPay(table));
}
