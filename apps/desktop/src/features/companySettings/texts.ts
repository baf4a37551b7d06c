import { defineTexts } from "../../shared/i18n/translate.ts";
import { en } from "./en.ts";
import { tr } from "./tr.ts";

export const texts = defineTexts(en, tr);
