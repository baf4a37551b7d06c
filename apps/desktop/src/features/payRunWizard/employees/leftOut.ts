import type { RunNote } from "../payment/blockingNote.ts";

/** Somebody who isn't in the pay run, and what to do about it. */
export interface LeftOut {
  /** Null for a name in a file that has no employee's record. */
  id: string | null;
  name: string;
  advice: string;
  /** Of the employee's record, if the advice is to correct it. */
  field?: RunNote["field"];
  /** True if nothing but a tick is missing. */
  canAdd?: boolean;
  /** True if they are added with £0.00. */
  isUnpaid?: boolean;
}

/** Each advice once, with the names of all whom it concerns. */
export function namesByAdvice(found: readonly LeftOut[]): ReadonlyMap<string, string[]> {
  const names = new Map<string, string[]>();
  for (const { advice, name } of found) names.set(advice, [...(names.get(advice) ?? []), name]);
  return names;
}
