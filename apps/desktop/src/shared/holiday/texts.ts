import { defineTexts, type Translator } from "../i18n/translate.ts";
import { en } from "./en.ts";
import { tr } from "./tr.ts";

export const texts = defineTexts(en, tr);
export type T = Translator<typeof en>;
