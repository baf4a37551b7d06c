import type { Language } from "../../../shared/i18n/dictionary.ts";
import { renderLogTitle, type TitledLog } from "../../activity/logTitle.ts";

/** A placeholder without a value leaves a gap, which is closed here. */
export function renderActivityTitle(log: TitledLog, language: Language): string {
  if (!log.action) return log.title ?? "";
  return renderLogTitle(log, { language }).replaceAll(/ {2,}/gu, " ").trim();
}
