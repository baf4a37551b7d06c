/*
 * Draws one stored pension payment with its title, state, amounts and dates. The state and the
 * delete button both rest on isLockedRecord, while the sent flag only changes which badge is
 * shown. The card holds no state and leaves the deletion to its caller.
 */
import { Badge } from "@quorvex/ui/Badge";
import { IconButton } from "@quorvex/ui/Button";
import { formatDate, formatInstantDate } from "../../../shared/formats/dates.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { FlexiblePensionPayment } from "@quorvex/contracts/employee";
import { isLockedRecord } from "@quorvex/rules/pensions/pensionPayments";
import { Trash2 } from "lucide-react";

interface Props {
  /**
   * Only the fields that the card reads, so different kinds of payment record can be passed.
   */
  record: Pick<FlexiblePensionPayment, "isSended" | "payrollId" | "createdAt" | "reportDate">;
  title: string;
  /**
   * Undefined entries are skipped. The text serves as the React key, so the chips of one card must
   * differ.
   */
  chips?: (string | undefined)[];
  amounts: [label: string, pounds: number | undefined][];
  onDelete: () => unknown;
}

const KEY = "employeeProfile.payeePayments";
/**
 * The keys are the three states and also the ends of their text keys.
 */
const TONES = { sent: "success", linked: "info", pending: "warning" } as const;

/** A stored lump sum or flexible payment. Only one that no payroll has taken can be deleted. */
export function PayeePaymentCard({ record, title, chips = [], amounts, onDelete }: Props) {
  const t = useT(texts);
  // Sent wins over locked: a record that is sent and locked shows "sent", one that is only locked
  // shows "linked", and the rest are "pending".
  const isLocked = isLockedRecord(record);
  const unsent = isLocked ? "linked" : "pending";
  const state = record.isSended ? "sent" : unsent;
  // A missing amount shows as £0.00, but a missing date gives an empty entry that filter(Boolean)
  // removes before the join.
  const facts = [
    ...amounts.map(([label, pounds = 0]) => `${label} £${pounds.toFixed(2)}`),
    record.reportDate && `${t(`${KEY}.report`)} ${formatDate(record.reportDate)}`,
    record.createdAt && `${t(`${KEY}.created`)} ${formatInstantDate(record.createdAt)}`,
  ];
  return (
    <div className="flex items-center gap-3 rounded-lg border px-4 py-3">
      <div className="flex grow flex-col gap-1">
        <p className="flex flex-wrap items-center gap-2 font-medium">
          {title}
          {chips.map((chip) => chip && <Badge key={chip}>{chip}</Badge>)}
          <Badge dot tone={TONES[state]}>
            {t(`${KEY}.${state}`)}
          </Badge>
        </p>
        <p className="text-sm text-muted tabular-nums">{facts.filter(Boolean).join(" · ")}</p>
      </div>
      {!isLocked && (
        <IconButton
          variant="ghost"
          icon={Trash2}
          label={`${t("common.delete")} ${title}`}
          onClick={onDelete}
        />
      )}
    </div>
  );
}
