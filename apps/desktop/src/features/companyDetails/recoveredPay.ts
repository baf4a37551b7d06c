import type { LiabilityMonth } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";

type RecoveryRow = Pick<LiabilityMonth, "dueDate" | "recoveryReported"> & {
  breakdown: Pick<LiabilityMonth["breakdown"], "statutoryRecovered">;
};

/**
 * Whether a row says that HMRC needs the EPS in time for its recovered pay: once a payment, until an EPS has reported it. A late EPS
 * counts with the next payment, so the row says it until that one is due.
 */
export function needsEpsInTime<Row extends RecoveryRow>(
  row: Row,
  months: readonly Row[],
  today: Day,
): boolean {
  const lastOfPayment = months.findLast(
    ({ dueDate, breakdown }) => dueDate === row.dueDate && breakdown.statutoryRecovered > 0,
  );
  if (lastOfPayment !== row || row.recoveryReported === "inTime") return false;
  return row.recoveryReported === "no" || today <= addYearsMonths(row.dueDate, 0, 1);
}
