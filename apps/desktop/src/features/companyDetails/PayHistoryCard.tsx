import { toYmd } from "@quorvex/rules/calendar/days";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { type Column, Table } from "@quorvex/ui/Table";
import { Receipt } from "lucide-react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { payrollAPI } from "../../shared/api/services/payroll.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../shared/formats/money.ts";
import { fullName } from "../../shared/formats/names.ts";
import { formatNumber } from "../../shared/formats/numbers.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { SubmissionStatusBadge } from "../fpsMessages/SubmissionStatusBadge.tsx";
import { type T, texts } from "./texts.ts";

const MOST_PAYROLLS = 1000;
const AMOUNTS = ["gross", "tax", "ni", "pension", "studentLoan", "deductions", "net"] as const;

async function loadHistory(companyId: string) {
  const { data, pagination } = await payrollAPI.getByCompany(companyId, {
    page: 1,
    limit: MOST_PAYROLLS,
  });
  const rows = data.payrolls.flatMap(({ employee, payrolls }) =>
    payrolls.map((payroll) => ({
      id: payroll._id,
      name: fullName(employee) || NO_VALUE,
      date: toYmd(payroll.payment?.paymentDate ?? payroll.createdAt) ?? "",
      isRejected: payroll.submissionStatus === "rejected",
      frequency: payroll.payment?.payFreq,
      gross: payroll.grossSalary,
      tax: payroll.payment?.taxDeducted,
      ni: payroll.NIlettersAndValues?.empeeContribnsInPd,
      pension: payroll.deductions?.pension,
      studentLoan: payroll.deductions?.studentLoan,
      deductions: payroll.totalDeductions,
      net: payroll.netSalary,
    })),
  );
  return {
    rows: rows.toSorted((a, b) => b.date.localeCompare(a.date) || a.name.localeCompare(b.name)),
    total: pagination.totalPayrolls,
  };
}

type Row = Awaited<ReturnType<typeof loadHistory>>["rows"][number];

function columnsOf(t: T): Column<Row>[] {
  return [
    {
      key: "name",
      header: t("companyDetails.payHistory.employee"),
      cell: (row) => row.name,
      className: "font-medium whitespace-nowrap",
    },
    {
      key: "date",
      header: t("companyDetails.payHistory.date"),
      cell: (row) => (
        <div className="flex flex-col items-start gap-0.5">
          {formatDate(row.date)}
          {row.isRejected && <SubmissionStatusBadge status="rejected" />}
        </div>
      ),
    },
    {
      key: "period",
      header: t("companyDetails.payHistory.period"),
      cell: (row) => t.find(`frequency.${row.frequency}`) ?? NO_VALUE,
    },
    ...AMOUNTS.map((key): Column<Row> => ({
      key,
      align: "right",
      header: t(`companyDetails.payHistory.${key}`),
      cell: (row) => formatMoney(row[key] ?? 0),
    })),
  ];
}

export function PayHistoryCard({ companyId }: { companyId: string }) {
  const t = useT(texts);
  const history = useLoad(() => loadHistory(companyId), [companyId]);
  const total = history.data?.total ?? 0;
  const title = t("companyDetails.tabs.payHistory");
  const description =
    total > MOST_PAYROLLS
      ? t("companyDetails.payHistory.newest", {
          shown: formatNumber(MOST_PAYROLLS),
          total: formatNumber(total),
        })
      : t("companyDetails.payHistory.description");
  return (
    <Card flush title={title} description={description}>
      <DataView
        data={history.data?.rows}
        error={serverErrorText(history.error, t)}
        onRetry={history.reload}
        empty={<EmptyState icon={Receipt} title={t("companyDetails.payHistory.none")} />}
      >
        {(rows) => (
          <Table
            label={title}
            rows={rows}
            rowKey={(row) => row.id}
            columns={columnsOf(t)}
            rowClassName={(row) => row.isRejected && "text-muted"}
            pageSize={20}
          />
        )}
      </DataView>
    </Card>
  );
}
