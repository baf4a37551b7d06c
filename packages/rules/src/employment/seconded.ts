/** Workers seconded to the UK: the answers that the FPS of their start carries (RTI data item 24A). */
import type { SecondedStay, StarterRecord } from "@quorvex/contracts/employee";
import { type Answers, answersIn, isYes } from "./typedAnswers.ts";

export const SECONDED_STAYS = ["183plus", "lt183", "inout"] as const satisfies SecondedStay[];

export type SecondedProblem =
  | "SECONDED_EPM6_UNSUPPORTED"
  | "SECONDED_STAY_ONE_ONLY"
  | "SECONDED_STAY_REQUIRED"
  | "SECONDED_PENSIONER";

/** A form or an import row can send a list of what was ticked. */
function staysOf(answers: Answers): unknown[] {
  const stay = answers["stay"];
  const ticked: unknown[] = Array.isArray(stay) ? stay : [stay];
  return ticked.filter((one) => one !== undefined && one !== null && one !== "");
}

function stayOf(answers: Answers): SecondedStay | undefined {
  const [first] = staysOf(answers);
  return SECONDED_STAYS.find((stay) => stay === first);
}

export function secondedProblem(
  seconded: unknown,
  { pensionPayee = false }: { pensionPayee?: boolean } = {},
): SecondedProblem | null {
  const answers = answersIn(seconded);
  // The modified PAYE scheme for expatriates (EPM6).
  if (isYes(answers["epm6"])) return "SECONDED_EPM6_UNSUPPORTED";
  if (staysOf(answers).length > 1) return "SECONDED_STAY_ONE_ONLY";
  if (stayOf(answers) === undefined) return "SECONDED_STAY_REQUIRED";
  return pensionPayee ? "SECONDED_PENSIONER" : null;
}

/** The answers as the record keeps them. */
export function secondedValue(seconded: unknown): NonNullable<StarterRecord["seconded"]> {
  const answers = answersIn(seconded);
  return { stay: stayOf(answers), eea: isYes(answers["eea"]) };
}
