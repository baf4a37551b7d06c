import { type NumberValue, toDouble } from "../values/numbers.ts";
import type { Plan } from "./plan.ts";

/** What the searches of one command have read. */
export interface WorkDone {
  documentsExamined: number;
  /** What the best index would have read. */
  fewestExamined: number;
  /** Such as "IXSCAN { company: 1 }". */
  plans: Set<string>;
}

/** Commands run one at a time and to completion, so there is only one to measure. */
let measured: WorkDone | undefined;

export function measure<Outcome>(run: () => Outcome): { outcome: Outcome; work: WorkDone } {
  const work: WorkDone = { documentsExamined: 0, fewestExamined: 0, plans: new Set() };
  measured = work;
  try {
    return { outcome: run(), work };
  } finally {
    measured = undefined;
  }
}

export function isMeasured(): boolean {
  return measured !== undefined;
}

export function noteSearch(plan: Plan, examined: number, fewestExamined: number): void {
  if (!measured) return;
  measured.documentsExamined += examined;
  measured.fewestExamined += fewestExamined;
  for (const { stage, index } of plan.branches ?? [plan]) {
    const key = Object.entries(index?.definition.key ?? {});
    const shown = key
      .map(([name, direction]) => `${name}: ${toDouble(direction as NumberValue)}`)
      .join(", ");
    measured.plans.add(stage === "IXSCAN" ? `${stage} { ${shown} }` : stage);
  }
}
