/** One-off benefits are deactivated once a payroll has included them. */
import type { RecordId } from "@quorvex/contracts/employee";
import type { BenefitLine, Payroll } from "@quorvex/contracts/payroll";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { idText } from "../rti/fieldText.ts";
import type { BenefitRecord } from "./benefitsForPayroll.ts";
import { isPayrolledBenefitRecord } from "./recordValue.ts";

/**
 * The ids of the one-off benefits that a payment settles: those that it includes, and those that earlier payments have included
 * in full. Somebody has ticked these again.
 */
export function oneOffsTaken(
  records: readonly BenefitRecord[],
  lines: readonly BenefitLine[],
  payrolledById: Readonly<Record<string, number>> = {},
): string[] {
  const included = Object.keys(payrolledById).filter((id) => payrolledById[id] !== 0);
  const taken = new Set([...lines.map(({ id }) => id), ...included]);
  return records
    .filter((record) => record.paymentFrequency === "one-time" && isPayrolledBenefitRecord(record))
    .map(({ _id, id }) => idText(_id, id))
    .filter((id) => taken.has(id));
}

type Taken = Pick<RecentPayroll, "_id" | "benefitLines">;

/**
 * Reactivates the one-offs of rejected runs, which HMRC never recorded, so that the replacement run includes
 * them. One that a later payroll of the employee has included stays as it is.
 */
export function withRejectedOneOffs<T extends BenefitRecord>(
  records: readonly T[],
  rejected: readonly (Pick<Payroll, "undo"> & { _id?: RecordId })[],
  payrolls: readonly Taken[] = [],
): T[] {
  const freed = new Set(
    rejected.flatMap(({ _id, undo }) => {
      // Ids increase.
      const later = payrolls.filter((payroll) => idText(payroll._id) > idText(_id));
      const taken = new Set(
        later.flatMap(({ benefitLines }) => benefitLines ?? []).map(({ id }) => id),
      );
      return (undo?.oneTimeBenefitIds ?? []).map((id) => idText(id)).filter((id) => !taken.has(id));
    }),
  );
  return records.map((record) =>
    freed.has(idText(record._id, record.id)) ? { ...record, includeInPayroll: true } : record,
  );
}
