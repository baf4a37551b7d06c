import type { PayRunTotals } from "@quorvex/contracts/payRunViews";
import { formatPeriodLabel } from "@quorvex/rules/calendar/periodLabels";
import { Menu, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { type Column, Table } from "@quorvex/ui/Table";
import { Download, Eye, ReceiptText } from "lucide-react";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { SubmissionStatusBadge } from "../../fpsMessages/SubmissionStatusBadge.tsx";
import { type ShareAction, ShareMenuItems } from "../../sharing/ShareMenuItems.tsx";
import { RunPeople } from "../RunPeople.tsx";
import { type T, texts } from "../texts.ts";

export interface RunActions {
  onOpen: (run: PayRunTotals) => void;
  onPdf: (run: PayRunTotals) => void;
  onPayslips: (run: PayRunTotals) => void;
  onShare: (run: PayRunTotals, action: ShareAction) => void;
}

/** In a narrow column, "6 Oct – 5 Nov 2026" breaks after the dash and not within a date. */
const withWholeDates = (label: string) => label.replaceAll(/(?<![·–]) /gu, "\u00A0");

function columnsOf(
  t: T,
  { onOpen, onPdf, onPayslips, onShare }: RunActions,
): Column<PayRunTotals>[] {
  const withEmployer = (run: PayRunTotals, amount: number) =>
    run.employerMissing ? (
      <span title={t("payRun.pdf.employerMissing")}>{NO_VALUE}</span>
    ) : (
      formatMoney(amount)
    );

  return [
    {
      key: "payDate",
      header: t("payroll.runs.payDate"),
      cell: (run) => (
        <>
          <p className="font-semibold tabular-nums">{formatDate(run.payDate)}</p>
          {run.periods
            .map((period) => formatPeriodLabel(period, t.language))
            .map((label) => (
              <p key={label} className="text-xs text-muted">
                {withWholeDates(label)}
              </p>
            ))}
        </>
      ),
    },
    {
      key: "employees",
      header: t("payroll.runs.employees"),
      cell: (run) => <RunPeople names={run.names} count={run.count} hasHeading />,
    },
    {
      key: "gross",
      header: t("payroll.runs.gross"),
      align: "right",
      cell: (run) => formatMoney(run.gross),
    },
    {
      key: "net",
      header: t("payroll.runs.net"),
      align: "right",
      cell: (run) => formatMoney(run.net),
    },
    {
      key: "cost",
      header: t("payroll.runs.employerCost"),
      align: "right",
      cell: (run) => withEmployer(run, run.cost),
    },
    {
      key: "hmrc",
      header: t("payroll.runs.hmrc"),
      align: "right",
      cell: (run) => withEmployer(run, run.hmrc),
    },
    {
      key: "fps",
      header: t("payroll.runs.fps"),
      cell: (run) => (
        <>
          <SubmissionStatusBadge status={run.status} />
          {run.replaced && (
            <p className="mt-0.5 text-xs text-muted">
              {run.replaced.count < run.count
                ? t("payroll.runs.partlyReplaced", { count: run.replaced.count, total: run.count })
                : t("payroll.runs.replaced")}
            </p>
          )}
        </>
      ),
    },
    {
      key: "actions",
      header: t("payroll.actions"),
      hideHeader: true,
      align: "right",
      pinned: true,
      cell: (run) => (
        <Menu label={t("payroll.runs.actionsOf", { date: formatDate(run.payDate) })}>
          <MenuItem icon={Eye} onClick={() => onOpen(run)}>
            {t("payroll.runs.open")}
          </MenuItem>
          <MenuItem icon={ReceiptText} onClick={() => onPayslips(run)}>
            {t("payroll.payslips")}
          </MenuItem>
          <MenuItem icon={Download} onClick={() => onPdf(run)}>
            {t("payRun.downloadPdf")}
          </MenuItem>
          <MenuSeparator />
          <ShareMenuItems
            emailLabel={t("payRun.share.email")}
            onChoose={(action) => onShare(run, action)}
          />
        </Menu>
      ),
    },
  ];
}

export function RunsTable({ runs, ...actions }: RunActions & { runs: readonly PayRunTotals[] }) {
  const t = useT(texts);
  const columns = columnsOf(t, actions);
  return (
    <Table
      label={t("payroll.runs.title")}
      rows={runs}
      rowKey={(run) => run._id}
      columns={columns}
      pageSize={25}
      onRowClick={actions.onOpen}
    />
  );
}
