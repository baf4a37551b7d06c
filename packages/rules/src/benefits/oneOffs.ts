/** One-off benefits are deactivated once a payroll has included them. */
import type { BenefitLine, Payroll } from "@quorvex/contracts/payroll";
import { idText } from "../rti/fieldText.ts";
import type { BenefitRecord } from "./benefitsForPayroll.ts";

/** The ids of the one-off benefits included in a payment. */
export function oneOffsTaken(
  records: readonly BenefitRecord[],
  lines: readonly BenefitLine[],
): string[] {
  const taken = new Set(lines.map(({ id }) => id));
  return records
    .filter(({ paymentFrequency }) => paymentFrequency === "one-time")
    .map(({ _id, id }) => idText(_id, id))
    .filter((id) => taken.has(id));
}

/**
 * Reactivates the one-offs of rejected runs, which HMRC never recorded, so that the replacement run includes
 * them. If another run has included one since, that run's benefit lines show it.
 */
export function withRejectedOneOffs<T extends BenefitRecord>(
  records: readonly T[],
  rejected: readonly Pick<Payroll, "undo">[],
): T[] {
  const freed = new Set(
    rejected.flatMap(({ undo }) => undo?.oneTimeBenefitIds ?? []).map((id) => idText(id)),
  );
  return records.map((record) =>
    freed.has(idText(record._id, record.id)) ? { ...record, includeInPayroll: true } : record,
  );
}
