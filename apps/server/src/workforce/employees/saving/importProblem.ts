import type { ImportProblem } from "@quorvex/contracts/api/employees";
import { bothLanguages } from "../../../platform/requests/answers.ts";
import type { RefusalAnswer } from "../refusalAnswer.ts";

/** A refusal as an import gives it. Its text is in both languages, though some refusals keep them apart. */
export function importProblem({ body }: RefusalAnswer): ImportProblem {
  const { code, field, message: tr, messageEn: en } = body;
  return { code, field, message: typeof en === "string" ? bothLanguages({ tr, en }) : tr };
}
