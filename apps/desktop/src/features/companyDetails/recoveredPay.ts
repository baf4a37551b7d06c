import type { LiabilityMonth } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";

type RecoveryRow = Pick<LiabilityMonth, "dueDate" | "isRecoveryOpen"> & {
  breakdown: Pick<LiabilityMonth["breakdown"], "statutoryRecovered">;
};

/**
 * Whether a row says that HMRC needs the EPS in time for its recovered pay: once a payment, until the next one is due, or an EPS has
 * reported it. A late EPS counts with the next payment.
 */
export function needsEpsInTime<Row extends RecoveryRow>(
  row: Row,
  months: readonly Row[],
  today: Day,
): boolean {
  const lastOfPayment = months.findLast(
    ({ dueDate, breakdown }) => dueDate === row.dueDate && breakdown.statutoryRecovered > 0,
  );
  const isOpen = row.isRecoveryOpen || today <= addYearsMonths(row.dueDate, 0, 1);
  return lastOfPayment === row && isOpen;
}
