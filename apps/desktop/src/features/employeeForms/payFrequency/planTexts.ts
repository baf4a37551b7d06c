import type {
  PayFrequencyPlan,
  PayFrequencyWarning,
  SwitchPoint,
} from "@quorvex/contracts/payFrequencyPlan";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { IRREGULAR } from "@quorvex/rules/calendar/payPeriods";
import { formatPeriodLabel } from "@quorvex/rules/calendar/periodLabels";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { T } from "../texts.ts";

function lowerNameOf(frequency: PayFrequency | null, t: T): string {
  return frequency ? t(`frequency.${frequency}`).toLocaleLowerCase(t.language) : "";
}

function figuresOf(warning: PayFrequencyWarning) {
  if (warning.code === "ANNUAL_SALARY") {
    return { annual: formatMoney(warning.annual), perPeriod: formatMoney(warning.perPeriod) };
  }
  if (warning.code === "HOURS_RESCALED") return { before: warning.before, after: warning.after };
  return "count" in warning ? { count: warning.count } : {};
}

/**
 * A code from a newer server is shown as it is. The days of "GAP" lie between HMRC's periods, and aren't those that nobody has paid:
 * the first pay run asks about these.
 */
export function warningText(warning: PayFrequencyWarning, plan: PayFrequencyPlan, t: T): string {
  const text = t.find(`payFrequency.warnings.${warning.code}`, {
    ...figuresOf(warning),
    newLower: lowerNameOf(plan.to, t),
    firstStart: formatDate(plan.firstPeriod.start),
  });
  if (!text) return warning.code;
  const { freq: lastFreq = plan.to } = plan.lastPaid ?? {};
  const canPayFirst = warning.code === "GAP" && IRREGULAR.includes(lastFreq);
  return canPayFirst ? `${text} ${t("payFrequency.payGapFirst")}` : text;
}

export function alternativeText(point: SwitchPoint, plan: PayFrequencyPlan, t: T): string {
  const { oldPayments, oldFrom, oldTo } = point;
  const oldPeriods = oldPayments === 1 ? [oldFrom] : [oldFrom, oldTo];
  return t("payFrequency.alternative", {
    count: oldPayments,
    oldLower: lowerNameOf(plan.from, t),
    newLower: lowerNameOf(plan.to, t),
    span: oldPeriods.map((period) => formatPeriodLabel(period, t.language)).join(" … "),
    first: formatPeriodLabel(point.firstPeriod, t.language),
  });
}
