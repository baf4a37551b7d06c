import { Card } from "@quorvex/ui/Card";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Menu } from "@quorvex/ui/Menu";
import { Table, type Column } from "@quorvex/ui/Table";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../../shared/formats/money.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type T, texts } from "../texts.ts";
import type { Profile } from "../profile.ts";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { payrollPeriodLabel, payrollPeriodShort } from "@quorvex/rules/calendar/periodLabels";
import { ReceiptText } from "lucide-react";
import { runStatuses } from "../../fpsMessages/runStatuses.ts";
import { SubmissionStatusBadge } from "../../fpsMessages/SubmissionStatusBadge.tsx";
import { usePayslipDownload } from "../../payslip/usePayslipDownload.ts";
import { PayslipMenuItems } from "../../sharing/PayslipMenuItems.tsx";
import { usePayslipShare } from "../../sharing/usePayslipShare.tsx";

type Payslip = Profile["payrolls"][number];

function payslipColumns(
  t: T,
  statusOf: (payslip: Payslip) => SubmissionStatus | undefined,
  share: ReturnType<typeof usePayslipShare>,
  download: ReturnType<typeof usePayslipDownload>,
): Column<Payslip>[] {
  return [
    {
      key: "paid",
      header: t("employeeProfile.payslips.payDate"),
      cell: (row) => formatDate(row.payment.paymentDate),
    },
    {
      key: "period",
      header: t("employeeProfile.payslips.period"),
      className: "whitespace-nowrap",
      cell: (row) => payrollPeriodLabel(row, t.language),
    },
    {
      key: "gross",
      header: t("employeeProfile.payslips.gross"),
      align: "right",
      cell: (row) => formatMoney(row.grossSalary),
    },
    {
      key: "net",
      header: t("employeeProfile.payslips.net"),
      align: "right",
      cell: (row) => formatMoney(row.netSalary),
    },
    {
      key: "status",
      header: "HMRC",
      cell: (row) => {
        const status = statusOf(row);
        return status ? <SubmissionStatusBadge status={status} /> : NO_VALUE;
      },
    },
    {
      key: "actions",
      header: t("employeeProfile.actions"),
      hideHeader: true,
      align: "right",
      cell: (row) =>
        statusOf(row) !== "rejected" && (
          <Menu
            label={t("employeeProfile.payslips.actionsOf", {
              period: payrollPeriodShort(row, t.language),
            })}
          >
            <PayslipMenuItems payroll={row} share={share} download={download} />
          </Menu>
        ),
    },
  ];
}

export function PayslipsCard({ profile: { employee, company, payrolls } }: { profile: Profile }) {
  const t = useT(texts);
  const payslips = payrolls.filter(({ payment }) => !payment.leaverOnly && !payment.ytdCorrection);
  const statuses = useLoad(
    () => runStatuses(company._id, payslips),
    [employee._id, payslips.length],
  );
  const share = usePayslipShare({ employee, company });
  const download = usePayslipDownload();
  const statusOf = ({ batchId = "" }: Payslip) => statuses.data?.get(batchId);

  const columns = payslipColumns(t, statusOf, share, download);

  return (
    <Card flush>
      <Table
        label={t("employeeProfile.tabs.payslips")}
        rows={payslips}
        rowKey={(row) => row._id}
        columns={columns}
        pageSize={12}
        rowClassName={(row) => statusOf(row) === "rejected" && "cursor-default text-muted"}
        onRowClick={(row) => statusOf(row) !== "rejected" && share.openShare(row, "payslip")}
        empty={
          <EmptyState
            icon={ReceiptText}
            title={t("employeeProfile.payslips.empty")}
            description={t("employeeProfile.payslips.emptyText")}
          />
        }
      />
      {share.modals}
    </Card>
  );
}
