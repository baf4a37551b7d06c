import type { ImportProblem } from "@quorvex/contracts/api/employees";
import { EMAIL_ELSEWHERE, NINO_ELSEWHERE } from "@quorvex/rules/employment/recordClashes";
import { bothLanguages, type Refused } from "../../../platform/requests/refused.ts";
import { IN_SCHEME } from "../input/ninoClash.ts";
import { EMAIL_IN_USE } from "../input/storeErrors.ts";

/** The form's text asks for the date as a request has it. In a file, and beside it, dates are written as people do. */
const BIRTHDAY_INVALID = {
  tr: "Bu, geçmişte gerçek bir tarih değil. Örneğin 07/03/1979 yazın.",
  en: "This isn't a real date in the past. Write it like 07/03/1979.",
};

/** The desktop has texts of its own for these refusals of a form, but shows the server's for a file. */
function textForFile(refusal: Refused) {
  if (refusal === IN_SCHEME) return NINO_ELSEWHERE;
  if (refusal === EMAIL_IN_USE) return EMAIL_ELSEWHERE;
  return refusal.body.code === "DOB_INVALID" ? BIRTHDAY_INVALID : null;
}

/** A refusal as an import gives it. Its text is in both languages, though some refusals keep them apart. */
export function importProblem(refusal: Refused): ImportProblem {
  const { code = "", field, message: tr = "", messageEn: en } = refusal.body;
  const text = textForFile(refusal);
  if (text) return { code, field, message: bothLanguages(text) };
  return { code, field, message: typeof en === "string" ? bothLanguages({ tr, en }) : tr };
}
