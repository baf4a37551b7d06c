import type { Language } from "../../../shared/i18n/dictionary.ts";
import { renderLogTitle, type TitledLog } from "../../activity/logTitle.ts";

export function activityTitle(log: TitledLog, language: Language): string {
  return renderLogTitle(log, { language }).replaceAll(/ {2,}/gu, " ").trim();
}
