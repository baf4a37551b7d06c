/** One-off benefits are switched off once a payroll has taken them. */
import type { BenefitLine, Payroll } from "@quorvex/contracts/payroll";
import { idText } from "../rti/fieldText.ts";
import type { BenefitRecord } from "./benefitsForPayroll.ts";

/** The ids of the one-offs that a payment takes. */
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
 * What a rejected run took never reached HMRC, so the run that replaces it finds it payrolled again. What another
 * run has taken since then is known from that run's lines.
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
