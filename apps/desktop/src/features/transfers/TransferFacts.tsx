import type { OpenItem } from "@quorvex/contracts/companyTransfer";
import type { TransferView } from "@quorvex/contracts/companyTransferViews";
import { Badge } from "@quorvex/ui/Badge";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Check, Clock, Minus, X } from "lucide-react";
import { formatInstantDate } from "../../shared/formats/dates.ts";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { OpenItems } from "./OpenItems.tsx";
import { texts } from "./texts.ts";
import { isOpen, STATUS_TONES } from "./transfers.ts";

const APPROVAL_LOOK = {
  approved: { icon: Check, tone: "success" },
  admin: { icon: Check, tone: "success" },
  rejected: { icon: X, tone: "danger" },
  pending: { icon: Clock, tone: "warning" },
  not_required: { icon: Minus, tone: "neutral" },
} as const;

function ApprovalBox({
  label,
  approval: { state, at },
}: {
  label: string;
  approval: TransferView["approvals"][keyof TransferView["approvals"]];
}) {
  const t = useT(texts);
  return (
    <div className="flex flex-col gap-1.5 rounded-lg border p-3 text-sm">
      <p className="font-medium">{label}</p>
      <Badge {...APPROVAL_LOOK[state]}>{t(`companyTransfer.approval.${state}`)}</Badge>
      {at && <p className="text-xs text-muted">{formatInstantDate(at)}</p>}
    </div>
  );
}

export function StatusBadge({ status }: Pick<TransferView, "status">) {
  const t = useT(texts);
  return (
    <Badge dot tone={STATUS_TONES[status]}>
      {t(`companyTransfer.status.${status}`)}
    </Badge>
  );
}

/** `refused` is what the last step was refused for. Only an approved transfer has it stored. */
export function TransferFacts({ view, refused }: { view: TransferView; refused: OpenItem[] }) {
  const t = useT(texts);
  const { approvals, deadlines, lastPeriod, openItems } = view;
  const isStored = view.status === "approved" || refused.length === 0;
  const dates = [
    ["expires", isOpen(view) && deadlines.expiresAt],
    ["answerBy", isOpen(view) && deadlines.fromAgentAdminAt],
    ["completed", view.completedAt],
    ["revertible", view.canRevert && view.revertibleUntil],
  ] as const;
  return (
    <>
      <DescriptionList
        columns={3}
        items={[
          {
            label: t("companyTransfer.columns.status"),
            value: <StatusBadge status={view.status} />,
          },
          {
            label: t("companyTransfer.columns.counterpart"),
            value: view.counterpart?.officeName || NO_VALUE,
          },
          {
            label: t("companyTransfer.detail.employees"),
            value: view.company?.employeeCount ?? NO_VALUE,
          },
          ...(lastPeriod?.period
            ? [
                {
                  label: t("companyTransfer.detail.lastPeriod"),
                  value: `${lastPeriod.period} · ${lastPeriod.taxYear ?? ""}`,
                },
              ]
            : []),
          ...dates.flatMap(([key, date]) =>
            date
              ? [{ label: t(`companyTransfer.detail.${key}`), value: formatInstantDate(date) }]
              : [],
          ),
          view.directorNote && {
            label: t("companyTransfer.detail.directorNote"),
            value: <span className="whitespace-pre-line">{view.directorNote}</span>,
            wide: true,
          },
        ]}
      />
      <div className="grid grid-cols-3 gap-2">
        <ApprovalBox label={t("companyTransfer.currentAgent")} approval={approvals.fromAgent} />
        <ApprovalBox label={t("companyTransfer.newAgent")} approval={approvals.toAgent} />
        <ApprovalBox label={t("companyTransfer.director")} approval={approvals.director} />
      </div>
      {isOpen(view) && (
        <OpenItems {...openItems} blockers={isStored ? openItems.blockers : refused} />
      )}
    </>
  );
}
