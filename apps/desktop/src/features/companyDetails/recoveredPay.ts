import type { LiabilityMonth } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";

type RecoveryRow = Pick<LiabilityMonth, "dueDate"> & {
  breakdown: Pick<LiabilityMonth["breakdown"], "statutoryRecovered">;
};

/**
 * Whether a row says that HMRC needs the EPS in time for its recovered pay: once a payment, until the next one is due. A late
 * EPS counts with that one.
 */
export function needsEpsInTime<Row extends RecoveryRow>(
  row: Row,
  months: readonly Row[],
  today: Day,
): boolean {
  const lastOfPayment = months.findLast(
    ({ dueDate, breakdown }) => dueDate === row.dueDate && breakdown.statutoryRecovered > 0,
  );
  return lastOfPayment === row && today <= addYearsMonths(row.dueDate, 0, 1);
}
