/**
 * Questions about a whole file that only the user can answer. A new one needs a function in `QUESTIONS` and its texts.
 * If no field of `MatchedTable` can hold the answer yet, add that field, and the code that reads rows by it.
 */
import { unclearHours } from "../core/hoursWithMinutes.ts";
import type { ImportRow } from "../core/importRows.ts";
import { fullNames, type MatchedTable, saysFrequencies } from "../core/matchedTable.ts";
import { isPaidByHour, isPeriodUnclear, payCellAt } from "../core/readPay.ts";
import { unclearSalaryColumn } from "../core/salaryColumns.ts";
import { orderOfNames } from "../core/splitName.ts";
import type { T } from "../texts.ts";

interface FileAnswer {
  value: string;
  label: string;
  /** What the answer adds to the table that the rows are read from. */
  tells: Partial<MatchedTable>;
}

export interface FileQuestion {
  /** Contains the column's heading, so an answer doesn't count for another column. */
  id: string;
  label: string;
  answers: readonly FileAnswer[];
  /** Shown as chosen until the user answers. Without it, the import waits for an answer. */
  usual?: string;
  /** False hides the question, because the answer changes none of these rows. */
  isNeeded?: (rows: readonly ImportRow[]) => boolean;
}

/** The chosen values by the question's `id`. */
export type ChosenAnswers = ReadonlyMap<string, string>;

type Ask = (matched: MatchedTable, t: T) => FileQuestion | undefined;

/** A year, a month, four weeks, two weeks and a week, by how many of them make a year. */
const SALARY_PERIODS = [1, 12, 13, 26, 52] as const;

const askSalaryPeriod: Ask = (matched, t) => {
  const { headers, rows, matches } = matched;
  const column = matches.fixedSalary ?? "";
  const cells = rows.map((_, row) => payCellAt(matched, row, headers.indexOf(column)));
  if (!isPeriodUnclear(column, cells)) return undefined;
  const own = saysFrequencies(matched) ? (["own"] as const) : [];
  return {
    id: `salaryPeriod ${column}`,
    label: t("idStep.salaryPeriod.label", { column }),
    answers: [...SALARY_PERIODS, ...own].map((salariesAYear) => ({
      value: String(salariesAYear),
      label: t(`idStep.salaryPeriod.${salariesAYear}`),
      tells: { salariesAYear },
    })),
  };
};

const askNameOrder: Ask = (matched, t) => {
  const { example, isOpen, order } = orderOfNames(fullNames(matched));
  const column = matched.matches.lastName ?? "";
  if (!example) return undefined;
  return {
    id: `nameOrder ${column}`,
    label: t("idStep.nameOrder.label", { column, name: example }),
    answers: (["firstName", "lastName"] as const).map((nameOrder) => ({
      value: nameOrder,
      label: t(`idStep.nameOrder.${nameOrder}`),
      tells: { nameOrder },
    })),
    usual: isOpen ? undefined : order,
  };
};

const askPartTime: Ask = (matched, t) => {
  const column = unclearSalaryColumn(matched);
  if (!column) return undefined;
  return {
    id: `partTime ${column}`,
    label: t("idStep.partTime.label", { column }),
    answers: (["paid", "fullTime"] as const).map((value) => ({
      value,
      label: t(`idStep.partTime.${value}`),
      tells: { areFullTime: value === "fullTime" },
    })),
  };
};

const askHoursFormat: Ask = (matched, t) => {
  const hours = unclearHours(matched);
  if (!hours) return undefined;
  // A salary is paid for any hours, but those of a part-timer may tell its part.
  const mayTellPart = unclearSalaryColumn(matched) !== undefined;
  return {
    id: `hoursFormat ${hours.header}`,
    label: t("idStep.hoursFormat.label", hours),
    answers: (["minutes", "decimal"] as const).map((value) => ({
      value,
      label: t(`idStep.hoursFormat.${value}`),
      tells: { areMinutes: value === "minutes" },
    })),
    isNeeded: (rows) => mayTellPart || rows.some(({ payload }) => isPaidByHour(payload)),
  };
};

/** In the order in which they are shown. */
const QUESTIONS: readonly Ask[] = [askSalaryPeriod, askNameOrder, askPartTime, askHoursFormat];

export const questionsAbout = (matched: MatchedTable, t: T): FileQuestion[] =>
  QUESTIONS.flatMap((ask) => ask(matched, t) ?? []);

/** Undefined also if the chosen answer is no longer offered, because another column was chosen since. */
const chosenAnswer = ({ id, answers }: FileQuestion, chosen: ChosenAnswers) =>
  answers.find(({ value }) => value === chosen.get(id));

/** What the question shows as chosen. Undefined if the import has to wait for an answer. */
export const shownAnswer = (question: FileQuestion, chosen: ChosenAnswers) =>
  chosenAnswer(question, chosen)?.value ?? question.usual;

export function withAnswers(
  matched: MatchedTable,
  questions: readonly FileQuestion[],
  chosen: ChosenAnswers,
): MatchedTable {
  return questions.reduce(
    (table, question) => ({ ...table, ...chosenAnswer(question, chosen)?.tells }),
    matched,
  );
}
