/**
 * The process in which the texts of hours files are read, from the headings to what the rows pay. Whatever looks at a text of a file
 * belongs here: some texts take minutes, and only this process waits for them.
 */
import { checkMapping, type MappingProblem } from "@quorvex/rules/hoursImport/columns/checkMapping";
import { answerParent } from "../../../platform/childProcesses/answerParent.ts";
import { answerOf } from "./answers.ts";
import { describeFile, findHeadings, findPeriod } from "./describeFile.ts";
import { surveyFile } from "./fileSurvey.ts";
import { mapRows } from "./mapRows.ts";

interface MappingToCheck {
  /** Can come from a client. */
  mapping: unknown;
  headers: readonly string[];
}

/** The problems of each; none if it can be used. */
async function checkMappings(all: readonly MappingToCheck[]): Promise<MappingProblem[][]> {
  return all.map(({ mapping, headers }) => checkMapping(mapping, headers));
}

const QUESTIONS = {
  findHeadings,
  checkMappings,
  describeFile,
  findPeriod,
  survey: surveyFile,
  mapRows,
};
export type Questions = typeof QUESTIONS;

answerParent(({ about, sent }: { about: keyof Questions; sent: never }) =>
  answerOf<object>(() => QUESTIONS[about](sent)),
);
