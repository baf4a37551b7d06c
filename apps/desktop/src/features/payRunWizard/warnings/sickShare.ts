import { penceOf, toPenny } from "@quorvex/rules/money/pounds";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import { hasUsualPay } from "./overpay.ts";
import type { T } from "../texts.ts";

/**
 * Completes an advice to add pay for other days. Sick days take their share off the whole salary, so more than `pounds` has
 * to be added to it.
 */
export function withSickShare(text: string, pounds: number, worked: WorkedRow, t: T): string {
  const { row, facts, payment, summary } = worked;
  if (facts && summary?.isBesideLeave && hasUsualPay(row, facts)) {
    const total = summary.basicPay + pounds;
    const hours = toPenny(total / (row.hourlyPrice ?? 1));
    const advice =
      row.salaryType === "hourly"
        ? t("unpaid.hoursBesideLeave", { hours })
        : t("unpaid.salaryBesideLeave", { amount: formatMoney(total) });
    return `${text} ${advice}`;
  }
  const { sickDays = [], period } = payment?.payroll.payment ?? {};
  const salary = penceOf(row.salary);
  const taken = sickDays
    .filter(({ day }) => day >= (period?.start ?? ""))
    .reduce((sum, { takenPence = 0 }) => sum + takenPence, 0);
  if (row.salaryType !== "fixed" || taken === 0 || taken >= salary) return text;
  const amount = formatMoney((pounds * salary) / (salary - taken));
  return `${text} ${t("unpaid.sickShare", { amount })}`;
}
