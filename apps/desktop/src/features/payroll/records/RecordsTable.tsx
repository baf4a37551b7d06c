import { payrollPeriodShort } from "@quorvex/rules/calendar/periodLabels";
import { idText } from "@quorvex/rules/rti/fieldText";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Menu } from "@quorvex/ui/Menu";
import { Pagination } from "@quorvex/ui/Pagination";
import { type Column, Table } from "@quorvex/ui/Table";
import { ReceiptText } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { SubmissionStatusBadge } from "../../fpsMessages/SubmissionStatusBadge.tsx";
import { PayslipModal } from "../../payslip/PayslipModal.tsx";
import { usePayslipDownload } from "../../payslip/usePayslipDownload.ts";
import { PayslipMenuItems } from "../../sharing/PayslipMenuItems.tsx";
import type { ShareInput } from "../../sharing/shareTarget.ts";
import { type PayslipShare, usePayslipShare } from "../../sharing/usePayslipShare.tsx";
import { type T, texts } from "../texts.ts";
import { EmployeeCard } from "./EmployeeCard.tsx";
import { employeeName, type PayrollRecord } from "./payrollRecords.ts";

const PAGE_SIZE = 25;

export interface RecordPage {
  records: PayrollRecord[];
  total: number;
  company: ShareInput["company"];
}

type Props = {
  /** Give the table a new `key` when the function is about other payrolls. */
  loadPage: (query: { page: number; limit: number }) => Promise<RecordPage>;
  /** The current page is loaded again when this changes. */
  version?: unknown;
  /** Set if all payrolls are one employee's. */
  employee?: ShareInput["employee"];
};

const isRejected = ({ submissionStatus }: PayrollRecord) => submissionStatus === "rejected";

function columnsOf(
  t: T,
  share: PayslipShare,
  download: ReturnType<typeof usePayslipDownload>,
): (Column<PayrollRecord> | false)[] {
  const { employee } = share;
  const money = (
    key: "gross" | "tax" | "ni" | "pension" | "net",
    amountOf: (record: PayrollRecord) => number | undefined,
  ): Column<PayrollRecord> => ({
    key,
    header: t(`payroll.records.${key}`),
    align: "right",
    className: key === "net" ? "font-semibold" : undefined,
    cell: (record) => formatMoney(amountOf(record) ?? 0),
  });
  const dateOf = (record: PayrollRecord) => formatDate(record.payment.paymentDate);
  const nameOf = (record: PayrollRecord) =>
    employee ? dateOf(record) : (record.listedName ?? employeeName(record._employee));

  return [
    !employee && {
      key: "employee",
      header: t("payroll.records.employee"),
      className: "font-medium whitespace-nowrap",
      cell: nameOf,
    },
    {
      key: "date",
      header: t("payroll.runs.payDate"),
      className: "tabular-nums",
      cell: (record) => (
        <div className="flex flex-col items-start gap-0.5">
          {dateOf(record)}
          {isRejected(record) && <SubmissionStatusBadge status="rejected" />}
        </div>
      ),
    },
    {
      key: "period",
      header: t("payRun.pdf.period"),
      className: "text-muted",
      cell: (record) => payrollPeriodShort(record, t.language) || record.year,
    },
    money("gross", ({ grossSalary }) => grossSalary),
    money("tax", ({ deductions, payment }) => deductions?.incomeTax ?? payment.taxDeducted),
    money(
      "ni",
      ({ deductions, NIlettersAndValues: ni }) => deductions?.nino ?? ni?.empeeContribnsInPd,
    ),
    money("pension", ({ deductions }) => deductions?.pension),
    money("net", ({ netSalary }) => netSalary),
    {
      key: "actions",
      header: t("payroll.actions"),
      hideHeader: true,
      align: "right",
      pinned: true,
      cell: (record) => (
        <Menu label={t("payroll.records.actionsOf", { name: nameOf(record) })}>
          <PayslipMenuItems payroll={record} share={share} download={download} />
        </Menu>
      ),
    },
  ];
}

/** Payrolls, a page at a time from the server, each with its payslip. */
export function RecordsTable({ loadPage, version, employee }: Props) {
  const t = useT(texts);
  const [page, setPage] = useState(1);
  const [detail, setDetail] = useState<PayrollRecord>();
  const load = useLoad(() => loadPage({ page, limit: PAGE_SIZE }), [], { view: { page, version } });
  const { company, total = 0 } = load.data ?? {};
  const share = usePayslipShare({ employee, company });
  const download = usePayslipDownload();

  const columns = columnsOf(t, share, download);
  return (
    <>
      <DataView
        data={load.data?.records}
        error={serverErrorText(load.error, t)}
        onRetry={load.reload}
        empty={
          <EmptyState
            icon={ReceiptText}
            title={t("payroll.records.empty")}
            description={t("payroll.records.emptyText")}
          />
        }
      >
        {(records) => (
          <Table
            label={t("payroll.payslips")}
            rows={records}
            rowKey={(record) => idText(record._id)}
            columns={columns}
            rowClassName={(record) => isRejected(record) && "text-muted"}
            onRowClick={setDetail}
          />
        )}
      </DataView>
      <Pagination
        className="border-t px-5 py-2.5"
        currentPage={page}
        totalItems={total}
        pageSize={PAGE_SIZE}
        totalPages={Math.ceil(total / PAGE_SIZE)}
        onPageChange={setPage}
        loading={load.isFetching}
      />
      {detail && (
        <PayslipModal
          payroll={detail}
          employee={employee}
          company={company}
          onClose={() => setDetail(undefined)}
        >
          {detail._employee && <EmployeeCard employee={detail._employee} payroll={detail} />}
        </PayslipModal>
      )}
      {share.modals}
    </>
  );
}
