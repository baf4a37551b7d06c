/*
 * Lists an employee's payslips, newest actions at hand: a click on a row opens sharing, and a menu
 * offers sharing and download. The card creates the share and download helpers once and passes
 * them to the column builder, so that rows and menus work on the same state. Rejected payslips
 * stay in the list but cannot be opened from it.
 */
import { Card } from "@quorvex/ui/Card";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Menu } from "@quorvex/ui/Menu";
import { Table, type Column } from "@quorvex/ui/Table";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type T, texts } from "../texts.ts";
import type { Profile } from "../profile.ts";
import { payrollPeriodLabel, payrollPeriodShort } from "@quorvex/rules/calendar/periodLabels";
import { ReceiptText } from "lucide-react";
import { SubmissionStatusBadge } from "../../fpsMessages/SubmissionStatusBadge.tsx";
import { usePayslipDownload } from "../../payslip/usePayslipDownload.ts";
import { PayslipMenuItems } from "../../sharing/PayslipMenuItems.tsx";
import { usePayslipShare } from "../../sharing/usePayslipShare.tsx";

type Payslip = Profile["payrolls"][number];

/**
 * The menu, the row's style and the row's click all ask this one check, so they cannot disagree on
 * which rows are inactive.
 */
const isRejected = ({ submissionStatus }: Payslip) => submissionStatus === "rejected";

/**
 * The helpers come from hooks, which have to run in the component, so they are passed in.
 * `ReturnType` keeps these parameters in step with what the hooks return.
 */
function payslipColumns(
  t: T,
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
      cell: (row) => <SubmissionStatusBadge status={row.submissionStatus} />,
    },
    {
      key: "actions",
      header: t("employeeProfile.actions"),
      hideHeader: true,
      align: "right",
      pinned: true,
      // For a rejected payslip the cell is `false`, which React renders as nothing.
      cell: (row) =>
        !isRejected(row) && (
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
  // Leaver-only payments and year-to-date corrections are taken out before the table sees the
  // list, so they count neither for its pages nor for its empty state. An employee with nothing
  // else gets the empty text.
  const payslips = payrolls.filter(({ payment }) => !payment.leaverOnly && !payment.ytdCorrection);
  // The row click and the menus share this one instance, whose `modals` are rendered below the
  // table. Without them in the output, opening a share would have nothing to show.
  const share = usePayslipShare({ employee, company });
  const download = usePayslipDownload();
  const columns = payslipColumns(t, share, download);

  // The click handler checks for rejection itself, because the muted style alone would not stop a
  // click from reaching `openShare`.
  return (
    <Card flush>
      <Table
        label={t("employeeProfile.tabs.payslips")}
        rows={payslips}
        rowKey={(row) => row._id}
        columns={columns}
        pageSize={12}
        rowClassName={(row) => isRejected(row) && "cursor-default text-muted"}
        onRowClick={(row) => !isRejected(row) && share.openShare(row, "payslip")}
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
