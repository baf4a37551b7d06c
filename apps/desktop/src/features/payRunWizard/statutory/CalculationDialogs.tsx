import type { SickPayment } from "@quorvex/contracts/statutoryPay";
import { addDays } from "@quorvex/rules/calendar/days";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Table } from "@quorvex/ui/Table";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, formatPence, NO_VALUE } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import {
  StatutoryInfoButton,
  type StatutoryKind,
} from "../../statutoryForms/StatutoryPayInfoDialog.tsx";
import { fullWeekPence, type LeaveCard } from "../payment/leaveCards.ts";
import { texts } from "../texts.ts";

interface DialogProps {
  /** The employee's name. */
  name: string;
  onClose: () => void;
}

function Footer({ kind }: { kind: StatutoryKind }) {
  const t = useT(texts);
  return (
    <>
      <StatutoryInfoButton kind={kind} />
      <DialogCancel>{t("common.close")}</DialogCancel>
    </>
  );
}

export function StatutoryPayDetailDialog({
  name,
  card,
  onClose,
}: DialogProps & { card: LeaveCard }) {
  const t = useT(texts);
  const { key, due } = card;
  const title = t(`createPayrollModal.statMenu.types.${STAT_TYPES[key].record}`);
  return (
    <Dialog
      size="lg"
      flush
      title={title}
      description={name}
      onClose={onClose}
      footer={<Footer kind={key} />}
    >
      <div className="border-b p-5">
        <DescriptionList
          columns={4}
          items={[
            {
              label: t("leaveCards.paidDays"),
              value: (
                <span className="text-sm whitespace-nowrap">
                  {formatDate(due.from)} – {formatDate(due.to)}
                </span>
              ),
            },
            { label: t("leaveCards.awe"), value: formatMoney(card.awePounds) },
            { label: t("leaveCards.used"), value: `${card.usedWeeks} / ${card.totalWeeks}` },
            { label: t("leaveCards.remaining"), value: card.remainingWeeks },
          ]}
        />
      </div>
      <Table
        label={title}
        rows={due.weeks}
        rowKey={({ start }) => start}
        columns={[
          {
            key: "index",
            header: t("leaveCards.week"),
            cell: ({ index }) => index + 1,
            footer: t("common.total"),
          },
          {
            key: "dates",
            header: t("leaveCards.dates"),
            cell: ({ start }) => `${formatDate(start)} – ${formatDate(addDays(start, 6))}`,
          },
          {
            key: "days",
            header: t("sspCards.paidDays"),
            align: "right",
            cell: ({ days }) => days,
            footer: due.days,
          },
          {
            key: "rate",
            header: t("leaveCards.weeklyRate"),
            align: "right",
            cell: ({ weeklyPence }) => formatPence(fullWeekPence(weeklyPence)),
          },
          {
            key: "amount",
            header: t("leaveCards.amount"),
            align: "right",
            cell: ({ pence }) => formatPence(pence),
            footer: formatPence(due.pence),
          },
        ]}
      />
    </Dialog>
  );
}

export function SSPCalculationDetailDialog({
  name,
  sick,
  daysOff,
  onClose,
}: DialogProps & { sick: SickPayment; daysOff: string }) {
  const t = useT(texts);
  const title = t("createPayrollModal.statMenu.types.statutorySickPay");
  return (
    <Dialog
      size="lg"
      flush
      title={title}
      description={name}
      onClose={onClose}
      footer={<Footer kind="ssp" />}
    >
      <div className="border-b p-5">
        <DescriptionList
          columns={3}
          items={[
            {
              label: t("sspCards.period"),
              value: `${formatDate(sick.period.start)} – ${formatDate(sick.period.end)}`,
            },
            {
              label: t("sspCards.deductedDays"),
              value: daysOff || NO_VALUE,
            },
            { label: t("sspCards.deduction"), value: formatPence(sick.deductionPence) },
          ]}
        />
      </div>
      <Table
        label={title}
        rows={sick.segments}
        rowKey={({ days }) => days.join()}
        columns={[
          {
            key: "dates",
            header: t("leaveCards.dates"),
            cell: ({ days }) => `${formatDate(days[0])} – ${formatDate(days.at(-1))}`,
            footer: t("common.total"),
          },
          {
            key: "days",
            header: t("sspCards.paidDays"),
            align: "right",
            cell: ({ days, qdsInWeek }) => `${days.length} / ${qdsInWeek}`,
          },
          {
            key: "rate",
            header: t("leaveCards.weeklyRate"),
            align: "right",
            cell: ({ weeklyRate }) => formatMoney(weeklyRate),
          },
          {
            key: "amount",
            header: t("leaveCards.amount"),
            align: "right",
            cell: ({ amountPence }) => formatPence(amountPence),
            footer: formatPence(sick.sspPence),
          },
        ]}
      />
    </Dialog>
  );
}
