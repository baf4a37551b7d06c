/*
 * Lists pension contributions with their amounts and payment status, and offers a button to record
 * a payment. The columns are built from the translation function and the callback, then handed to
 * the shared Table. The component keeps no state: the button passes its row to onPay, and the
 * parent decides what opens.
 */
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Table, type Column } from "@quorvex/ui/Table";
import type { Tone } from "@quorvex/ui/tone.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type T, texts } from "../texts.ts";
import type {
  ContributionPaymentStatus,
  ContributionRow,
} from "@quorvex/contracts/pensionContribution";
import { Check, Clock, type LucideIcon, TriangleAlert } from "lucide-react";
import { frequencyText } from "../../employees/payText.ts";

const KEY = "employeeProfile.pension";

/**
 * The Record type makes the compiler ask for an entry for each status, so a new status can't be
 * left without a badge. Each entry is spread straight into Badge.
 */
const BADGES: Record<ContributionPaymentStatus, { tone: Tone; icon: LucideIcon }> = {
  paid: { tone: "success", icon: Check },
  pending: { tone: "warning", icon: Clock },
  partial: { tone: "info", icon: TriangleAlert },
  failed: { tone: "danger", icon: TriangleAlert },
  cancelled: { tone: "neutral", icon: Clock },
};

/**
 * A function rather than a constant because the headers need the current language and the last
 * column needs the callback.
 */
function contributionColumns(
  t: T,
  onPay: (row: ContributionRow) => void,
): Column<ContributionRow>[] {
  return [
    {
      key: "date",
      header: t("employeeProfile.payslips.payDate"),
      // A contribution without a payroll date shows a text instead of being passed to formatDate.
      cell: (row) =>
        row.payrollDate ? formatDate(row.payrollDate) : t(`${KEY}.table.notAvailable`),
    },
    {
      key: "frequency",
      header: t("employeeProfile.profile.fields.payrollType"),
      cell: (row) => frequencyText(row.payrollType, t.language),
    },
    {
      key: "total",
      header: t("common.total"),
      align: "right",
      cell: (row) => formatMoney(row.totalContribution),
    },
    {
      key: "paid",
      header: t(`${KEY}.summary.paid`),
      align: "right",
      cell: (row) => formatMoney(row.paidAmount),
    },
    {
      key: "unpaid",
      header: t(`${KEY}.summary.unpaid`),
      align: "right",
      cell: (row) => formatMoney(row.unpaidAmount),
    },
    {
      key: "status",
      header: t(`${KEY}.filters.status`),
      // Only a partial payment shows its share, in whole percent: 45.6 is shown as "(46%)".
      cell: ({ paymentStatus: status, paymentPercentage }) => (
        <Badge {...BADGES[status]}>
          {t(`${KEY}.status.${status}`) +
            (status === "partial" ? ` (${Math.round(paymentPercentage)}%)` : "")}
        </Badge>
      ),
    },
    {
      key: "pay",
      header: t("employeeProfile.actions"),
      hideHeader: true,
      align: "right",
      // Only contributions with something still to pay get a button. For the others the cell is
      // false, which React draws as nothing.
      cell: (row) =>
        ["pending", "partial"].includes(row.paymentStatus) && (
          <Button size="sm" onClick={() => onPay(row)}>
            {t(`${KEY}.markAsPaidModal.title`)}
          </Button>
        ),
    },
  ];
}

export function PensionContributionTable({
  rows,
  onPay,
}: {
  rows: ContributionRow[];
  onPay: (row: ContributionRow) => void;
}) {
  const t = useT(texts);
  const columns = contributionColumns(t, onPay);
  return <Table label={t(`${KEY}.title`)} rows={rows} rowKey={(row) => row.id} columns={columns} />;
}
