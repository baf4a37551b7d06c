import type { PendingContribution } from "@quorvex/contracts/api/pensionContributions";
import type { ContributionPaymentStatus } from "@quorvex/contracts/pensionContribution";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { type Column, Table } from "@quorvex/ui/Table";
import type { Tone } from "@quorvex/ui/tone.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { nameOf, paidOf, periodLabel, unpaidOf } from "./contributionRows.ts";
import { type T, texts } from "./texts.ts";

const STATUS_TONES: Partial<Record<ContributionPaymentStatus, Tone>> = {
  paid: "success",
  partial: "warning",
  failed: "danger",
};

const AMOUNTS: [
  "employeeShare" | "employerShare" | "total" | "paid" | "unpaid",
  (row: PendingContribution) => number,
][] = [
  ["employeeShare", (row) => row.employeeContribution],
  ["employerShare", (row) => row.employerContribution],
  ["total", (row) => row.totalContribution],
  ["paid", paidOf],
  ["unpaid", unpaidOf],
];

type Props = {
  rows: readonly PendingContribution[];
  selected: ReadonlySet<string>;
  onSelect: (ids: Set<string>) => void;
  isPaying: boolean;
  onMarkPaid: (row: PendingContribution) => void;
};

function columnsOf(t: T, { rows, isPaying, onMarkPaid }: Props): Column<PendingContribution>[] {
  return [
    {
      key: "employee",
      header: t("pensionContributions.table.employee"),
      sortBy: nameOf,
      footer: t("common.total"),
      cell: (row) => (
        <>
          <p className="font-medium whitespace-nowrap">{nameOf(row)}</p>
          {row.employee?.payrollId && (
            <p className="text-xs text-muted">#{row.employee.payrollId}</p>
          )}
        </>
      ),
    },
    {
      key: "date",
      header: t("pensionContributions.table.date"),
      sortBy: (row) => String(row.payrollDate),
      cell: (row) => (
        <>
          <p className="tabular-nums">{formatDate(row.payrollDate)}</p>
          <p className="text-xs text-muted">{periodLabel(row)}</p>
        </>
      ),
    },
    ...AMOUNTS.map(([key, amountOf]): Column<PendingContribution> => ({
      key,
      header: t(`pensionContributions.table.${key}`),
      align: "right",
      className: key === "unpaid" ? "font-semibold" : undefined,
      cell: (row) => formatMoney(amountOf(row)),
      footer: formatMoney(sumPounds(rows.map(amountOf))),
    })),
    {
      key: "status",
      header: t("pensionContributions.table.status"),
      cell: ({ paymentStatus: status }) => (
        <Badge tone={STATUS_TONES[status]}>
          {t.find(`pensionContributions.status.${status}`) ?? (status || NO_VALUE)}
        </Badge>
      ),
    },
    {
      key: "pay",
      header: t("pensionContributions.table.markPaid"),
      hideHeader: true,
      align: "right",
      pinned: true,
      cell: (row) => (
        <Button size="sm" disabled={isPaying || unpaidOf(row) <= 0} onClick={() => onMarkPaid(row)}>
          {t("pensionContributions.table.markPaid")}
        </Button>
      ),
    },
  ];
}

export function ContributionsTable(props: Props) {
  const { rows, selected, onSelect } = props;
  const t = useT(texts);
  const columns = columnsOf(t, props);
  return (
    <Table
      label={t("pensionContributions.unpaidTitle")}
      rows={rows}
      rowKey={(row) => idText(row._id)}
      columns={columns}
      pageSize={25}
      selection={{
        keys: selected,
        onChange: onSelect,
        nameOf: (row) => `${nameOf(row)} ${periodLabel(row)}`,
      }}
    />
  );
}
