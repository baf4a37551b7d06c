/** What a staff list says above its headings or below its people, such as "All rates go up 40p an hour from October". */
import { namesExtraPay } from "@quorvex/rules/hoursImport/words/namedKind";
import { namesAbsence } from "./absences.ts";
import type { ImportTable } from "./table.ts";

const CHANGES_PAY =
  /£\s?\d|\d\s?(?:%|p\b)|\b(?:rates?(?=.*\d)|rise|increase\w*|backdated|owed|deduct\w*|extra|unpaid|in cash)\b/iu;
/** "Starters and leavers" is a title. */
const isAbsence = (text: string) => namesAbsence(text) && /\d|\b(?:on|off|has|is)\b/iu.test(text);

export function textsOutside({ rows, above = [] }: ImportTable): string[] {
  const lastPerson = rows.findLastIndex((cells) => cells.filter(Boolean).length > 1);
  const below = rows.slice(lastPerson + 1).flat();
  const texts = [...new Set([...above, ...below])].filter((text) => text.includes(" "));
  return texts.filter((text) => CHANGES_PAY.test(text) || namesExtraPay(text) || isAbsence(text));
}
