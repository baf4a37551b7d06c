import type { SickPayWarning } from "@quorvex/contracts/statutoryPay";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts } from "./texts.ts";

export function sickWarningText(code: SickPayWarning, language: Language): string {
  return texts[language](`sspWarnings.${code}`);
}
