import type { StarterSource } from "@quorvex/contracts/employee";
import type { StarterValue } from "./starterValue.ts";

/** What the starter editor edits. */
export interface StarterChoice {
  starter: StarterValue;
  offPayrollWorker: boolean;
  pensionPayee: boolean;
}

/** A new pensioner is always a pension payee, and a seconded worker never is. */
export function withSource(choice: StarterChoice, source: StarterSource): StarterChoice {
  const starter = { ...choice.starter, source };
  if (source === "pension") return { starter, pensionPayee: true, offPayrollWorker: false };
  const endsPayee = source === "seconded" || choice.starter.source === "pension";
  return { ...choice, starter, pensionPayee: choice.pensionPayee && !endsPayee };
}
