/*
 * Looks up the label of a final-submission choice; each choice must have a text under
 * `finalChoice`.
 */
import type { FinalChoice } from "@quorvex/contracts/finalSubmission";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts } from "./texts.ts";

export function finalChoiceLabel(choice: FinalChoice | "title", language: Language): string {
  return texts[language](`finalChoice.${choice}`);
}
