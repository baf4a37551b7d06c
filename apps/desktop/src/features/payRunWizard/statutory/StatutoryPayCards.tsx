import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { SickPayment, SickPayWarning } from "@quorvex/contracts/statutoryPay";
import { earlierDaysIn } from "@quorvex/rules/statutory/lateSickDays";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { sickWarningsOn } from "@quorvex/rules/statutory/sickWarnings";
import { ChevronRight, TriangleAlert } from "lucide-react";
import { type ReactNode, useState } from "react";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatPence } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { sickWarningText } from "../../statutoryForms/sickWarningText.ts";
import type { SectionProps } from "../parts/sectionProps.ts";
import { type LeaveCard, leaveCardsOf } from "../payment/leaveCards.ts";
import { daysText } from "../payment/shortRange.ts";
import { sickDaysOffText } from "../payment/sickDaysOff.ts";
import { type T, texts } from "../texts.ts";
import { SSPCalculationDetailDialog, StatutoryPayDetailDialog } from "./CalculationDialogs.tsx";

interface CardProps {
  title: string;
  pence: number;
  onClick: () => void;
  children: ReactNode;
}

function PayCard({ title, pence, onClick, children }: CardProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex items-center gap-4 rounded-lg border bg-surface px-4 py-2.5 text-left text-sm hover:bg-hover"
    >
      <span className="flex flex-1 flex-col gap-0.5 text-muted">
        <span className="font-semibold text-ink">{title}</span>
        {children}
      </span>
      <span className="font-semibold tabular-nums">{formatPence(pence)}</span>
      <ChevronRight className="text-subtle" />
    </button>
  );
}

function SSPPayrollCard({
  sick,
  daysOff,
  warnings,
  onClick,
}: {
  sick: SickPayment;
  daysOff: string;
  warnings: SickPayWarning[];
  onClick: () => void;
}) {
  const t = useT(texts);
  const { period, deductionPence, grossAdjustPence: effect } = sick;
  const figures = [
    `${t("sspCards.period")}: ${formatDate(period.start)} – ${formatDate(period.end)}`,
    `${t("sspCards.paidDays")}: ${sick.segments.reduce((sum, { days }) => sum + days.length, 0)}`,
    deductionPence > 0 &&
      `${t("sspCards.deduction")}: −${formatPence(deductionPence)} (${daysOff})`,
  ];
  const earlier = earlierDaysIn(sick);
  const amount = (effect < 0 ? "−" : "+") + formatPence(Math.abs(effect));
  return (
    <PayCard
      title={t("createPayrollModal.statMenu.types.statutorySickPay")}
      pence={sick.sspPence}
      onClick={onClick}
    >
      <span>{figures.filter(Boolean).join(" · ")}</span>
      {earlier.length > 0 && <span>{t("sspCards.beforePeriod", { days: daysText(earlier) })}</span>}
      <span>
        {sick.skipped
          ? t("sspCards.notInThisPayment")
          : t(`sspCards.${deductionPence > 0 ? "grossEffectDeduct" : "grossEffect"}`, { amount })}
      </span>
      {warnings
        .filter((code) => code !== "SSP_NOT_IN_THIS_PAYMENT")
        .map((code) => (
          <span key={code} className="flex gap-1.5 text-warning">
            <TriangleAlert className="mt-0.5 shrink-0" />
            {sickWarningText(code, t.language)}
          </span>
        ))}
    </PayCard>
  );
}

function leaveCalculationText(
  { due, first6Pence, weeklyPence, weeksInPeriod }: LeaveCard,
  t: T,
): string {
  if (first6Pence === 0)
    return t("leaveCards.standard", { weekly: formatPence(weeklyPence), weeks: weeksInPeriod });
  return t("leaveCards.split", {
    first: formatPence(first6Pence),
    standard: formatPence(due.pence - first6Pence),
  });
}

/** One card for each statutory payment of the row. A card opens its calculation. */
export function StatutoryPayCards({ run, worked, row, facts }: SectionProps) {
  const t = useT(texts);
  const [open, setOpen] = useState<StatutoryLeaveType | "ssp" | null>(null);
  const sick = worked.payment?.payroll.payment.sickPay;
  const daysOff = sickDaysOffText(worked, t);
  const leaves = leaveCardsOf(worked, run.paymentDate);
  const openLeave = leaves.find(({ key }) => key === open);
  return (
    <>
      {sick && (
        <SSPPayrollCard
          sick={sick}
          daysOff={daysOff}
          warnings={sickWarningsOn(run.today, sick, facts.statutorySickPay)}
          onClick={() => setOpen("ssp")}
        />
      )}
      {leaves.map((card) => (
        <PayCard
          key={card.key}
          title={t(`createPayrollModal.statMenu.types.${STAT_TYPES[card.key].record}`)}
          pence={card.due.pence}
          onClick={() => setOpen(card.key)}
        >
          {leaveCalculationText(card, t)}
        </PayCard>
      ))}
      {open === "ssp" && sick && (
        <SSPCalculationDetailDialog
          name={row.name}
          sick={sick}
          daysOff={daysOff}
          onClose={() => setOpen(null)}
        />
      )}
      {openLeave && (
        <StatutoryPayDetailDialog name={row.name} card={openLeave} onClose={() => setOpen(null)} />
      )}
    </>
  );
}
