/** Who has left or is away, where the file says it outside a column of leaving dates. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { _norm } from "./headers.ts";
import { readDay } from "./readDay.ts";
import { meaningOf } from "./words.ts";

/** Who isn't to be paid as usual. */
const ABSENCE =
  /\b(?:left|leavers?|leaving|(?:on|mat|pat|sick|unpaid|parental|garden(?:ing)?|study)\.? leave|career break|resigned|terminated|dismissed|redundant|retire[ds]|inactive|deceased|died|finished|maternity|paternity|adoption|smp|spp|shpp|sabbatical|suspended|long[ -]term sick|(?:on|off) (?:sick|ssp)|on hold|do(?:n.t| not) pay|rolled[ -]up)\b|ayrıl|izinde|raporlu/iu;
const ABSENCE_IN_NAME = new RegExp(String.raw`[\s,(–-]+(?:on )?(?:${ABSENCE.source})[^,]*`, "iu");

/** Somebody may be called Leaves. */
const ONLY_IN_TEXTS = /\b(?:leaves|notice)\b|^former$/iu;

export const namesAbsence = (text: string) => ABSENCE.test(text) || ONLY_IN_TEXTS.test(text);

/** "Cole LEFT 30/9" is Cole, and "LEFT 30/9" says something about him. */
export function splitAbsence(name: string): { name: string; absence?: string } {
  const [found = ""] = ABSENCE_IN_NAME.exec(name) ?? [];
  const absence = found.replaceAll(/^[\s,(–-]+|[\s)]+$/gu, "");
  return absence ? { name: name.replace(found, ""), absence } : { name };
}

/** "Hall *" is Hall. What the mark means stands somewhere below the list. */
const FOOTNOTE = /\s*[*†‡#]+$/u;

export const hasFootnote = (name: string) => FOOTNOTE.test(name.trim());
/** The name without what else a file says in its cell. */
export const bareName = (cell: string) => splitAbsence(cell).name.trim().replace(FOOTNOTE, "");

const DATE_WORDS =
  "on|in|at|the|end|of|from|date|us|here|company|job|work|employment|st|nd|rd|th|(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)\\p{L}*";
/** "Left 30/9", "has left" and "leaver - Aug", but not "left-handed". */
const SAYS_LEFT = new RegExp(
  String.raw`^(?:(?:has|have|was|now|is) )?(?:left|leavers?|leaving|resigned|terminated|dismissed|(?:made )?redundant|retired|inactive|deceased|died|finished(?=.*\d)|former(?: employees| staff)?|ayrıl(?:dı|anlar))(?!\p{L})(?:[^\p{L}]|(?<!\p{L})(?:${DATE_WORDS})(?!\p{L}))*$`,
  "iu",
);
const IS_LEAVER = /^(?:is|has)?(?:leaver|left|leaving)$/u;
const IS_EMPLOYED =
  /^(?:is|in)?(?:still|currently|current)?(?:employed|employment|employee|active|working|here|current|aktif)(?:employee|staff|employment)?$/u;

/** The answer below this heading that means that somebody has left: "no" for "Still employed". */
export function answerOfLeavers(heading: string): "yes" | "no" | undefined {
  const norm = _norm(heading).replaceAll(/[^\p{L}]/gu, "");
  if (IS_LEAVER.test(norm)) return "yes";
  return IS_EMPLOYED.test(norm) ? "no" : undefined;
}

/** "Exit date" and "Resigned on". */
const DAY_OF_LEAVING =
  /resign|terminat|ceased|^exit|lastday|last(?:work(?:ed|ing)?)day|leavingday|finishedwork/u;

/** True for "N" below "Still employed", "Yes" below "Leaver" and a date below "Resigned on". */
export function isAnswerOfLeaver(heading: string, cell: string): boolean {
  const answer = meaningOf("yesNo", cell);
  if (answer === undefined) return DAY_OF_LEAVING.test(_norm(heading)) && readDay(cell) !== null;
  return answer === answerOfLeavers(heading);
}

/** True for "Left 30/9", "Leaver: Y" and "Still employed: N". */
export function saysLeft(text: string): boolean {
  const [heading = "", answer] = text.split(": ");
  // "Left 12/09/26, P45 sent".
  const [clause = ""] = text.split(/[,;]/u);
  const isClear = clause === text || /\d/u.test(clause);
  return (isClear && SAYS_LEFT.test(clause.trim())) || isAnswerOfLeaver(heading, answer ?? "");
}

/** Null if the text has no whole date. */
export function dayOfLeaving(text: string): Day | null {
  return readDay(text.replace(/^\D+|[,;].*$/gu, ""));
}
