export const texts = defineTexts(en, tr);
export type T = Translator<typeof en>;
import { en } from "./en.ts";
import { tr } from "./tr.ts";
