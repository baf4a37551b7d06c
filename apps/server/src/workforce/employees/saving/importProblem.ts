import type { ImportProblem } from "@quorvex/contracts/api/employees";
import { bothLanguages, type Refused } from "../../../platform/requests/refused.ts";

/** The form's text asks for the date as a request has it. In a file, and beside it, dates are written as people do. */
const BIRTHDAY_INVALID = {
  tr: "Bu, geçmişte gerçek bir tarih değil. Örneğin 07/03/1979 yazın.",
  en: "This isn't a real date in the past. Write it like 07/03/1979.",
};

/** A refusal as an import gives it. Its text is in both languages, though some refusals keep them apart. */
export function importProblem({ body }: Refused): ImportProblem {
  const { code = "", field, message: tr = "", messageEn: en } = body;
  if (code === "DOB_INVALID") return { code, field, message: bothLanguages(BIRTHDAY_INVALID) };
  return { code, field, message: typeof en === "string" ? bothLanguages({ tr, en }) : tr };
}
