/**
 * The process in which the texts of hours files are read, from the headings to what the rows pay. Whatever looks at a text of a file
 * belongs here: some texts take minutes, and only this process waits for them.
 */
import { answerParent } from "../../../platform/childProcesses/answerParent.ts";
import { isDiskError } from "../../../platform/privateFolder.ts";
import { surveyFile } from "../fileSurvey.ts";
import { TimesheetError } from "../refusals.ts";
import { describeFile, findHeadings, findPeriod } from "./describeFile.ts";
import { mapRows, type RowsToMap } from "./mapRows.ts";

const survey = ({ rows, headers, mapping }: Pick<RowsToMap, "rows" | "headers" | "mapping">) =>
  surveyFile(rows, headers, mapping);

const ANSWERS = { findHeadings, describeFile, findPeriod, survey, mapRows };
export type Answers = typeof ANSWERS;

export type Answer =
  | { ok: true; found: object }
  | { ok: false; code: TimesheetError["code"]; params: TimesheetError["params"] }
  /** Nothing is wrong with the file. */
  | { ok: false; code: null; fault: string };

answerParent(async ({ about, sent }: { about: keyof Answers; sent: never }): Promise<Answer> => {
  try {
    return { ok: true, found: await ANSWERS[about](sent) };
  } catch (error) {
    if (error instanceof TimesheetError)
      return { ok: false, code: error.code, params: error.params };
    const fault = isDiskError(error) ? error.message : String((error as Error).stack ?? error);
    return { ok: false, code: null, fault };
  }
});
