/** A director's NI that is more or less than usual, because it settles the tax year, or that doesn't settle it. */
import { type DirectorSettlement, directorSettlement } from "@quorvex/rules/pay/directorSettlement";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { T } from "../texts.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings, type WarningText } from "./warning.ts";

function settlementOf({ facts, payment, basis }: CalculatedRow): DirectorSettlement | null {
  return directorSettlement(facts, payment, basis.rates);
}

function directorNicWarning(worked: CalculatedRow, t: T): string | WarningText | null {
  const found = settlementOf(worked);
  if (!found) return null;
  if (found.isSettled) {
    const sums = { nic: formatMoney(found.nic), alone: formatMoney(found.alone) };
    return {
      text: t("warnings.directorSettled", sums),
      parts: {
        detail: t("warnings.directorSettledOf", sums),
        advice: t("warnings.directorSettledOfMany"),
      },
    };
  }
  const date = formatDate(found.knownFrom);
  return found.startedBefore ? null : t("warnings.directorOpen", { date });
}

/** Of a job that began in an earlier tax year, the clerk can say that it paid nothing. */
function unpaidBeforeWarning(worked: CalculatedRow, t: T): string | null {
  const found = settlementOf(worked);
  if (!found || found.isSettled || !found.startedBefore) return null;
  const open = t("warnings.directorOpen", { date: formatDate(found.knownFrom) });
  return `${open} ${t("warnings.directorOpenTick")}`;
}

export const directorNicWarnings = {
  directorNic: { steps: EVERYWHERE, textOf: directorNicWarning },
  directorUnpaidBefore: { steps: EVERYWHERE, isAboutStarter: true, textOf: unpaidBeforeWarning },
} satisfies Warnings;
