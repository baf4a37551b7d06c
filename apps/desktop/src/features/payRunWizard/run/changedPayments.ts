/** What has changed in the payments of a run since the user saw them. */
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { warningsOf } from "../warnings/warnings.ts";

export interface ChangedPayment {
  before: WorkedRow;
  now: WorkedRow;
}

/**
 * The payments that other records than those of the review have changed: in what is paid and stored, or in what the
 * review says of them. `worked` are the same payments with the records of now.
 */
export function changedPayments(
  reviewed: readonly WorkedRow[],
  worked: readonly WorkedRow[],
  t: T,
): ChangedPayment[] {
  const shown = (one: WorkedRow) =>
    JSON.stringify([one.payment, one.request, one.refusal, warningsOf(one, "review", t)]);
  const byId = new Map(worked.map((one) => [one.row.id, one]));
  return reviewed.flatMap((before) => {
    const now = byId.get(before.row.id);
    return now && now !== before && shown(now) !== shown(before) ? { before, now } : [];
  });
}
