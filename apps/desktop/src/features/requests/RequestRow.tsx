import type { StaffRequestRow } from "@quorvex/contracts/serviceRequest";
import { Badge } from "@quorvex/ui/Badge";
import { cn } from "@quorvex/ui/cn.ts";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { RequestStatusBadge } from "./RequestStatusBadge.tsx";
import { texts } from "./texts.ts";
import type { Directory } from "./useDirectory.ts";

type Props = { row: StaffRequestRow; directory: Directory; isOpen: boolean; onOpen: () => void };

export function RequestRow({ row, directory, isOpen, onOpen }: Props) {
  const t = useT(texts);
  const kind = t(`requests.kind.${row.kind}`);
  return (
    <li>
      <button
        type="button"
        aria-current={isOpen}
        onClick={onOpen}
        className={cn(
          "flex w-full flex-col gap-1 px-4 py-3 text-left -outline-offset-2",
          isOpen ? "bg-accent-soft" : "hover:bg-hover",
        )}
      >
        <span className="flex items-center gap-2">
          <span className="flex-1 truncate font-semibold">{row.subject ?? kind}</span>
          {row.unread && !isOpen && <Badge tone="info">{t("requests.unread")}</Badge>}
          <RequestStatusBadge status={row.status} />
        </span>
        <span className="truncate text-sm text-muted">
          {[
            row.employeeName !== row.subject && row.employeeName,
            row.companyName,
            row.subject && kind,
          ]
            .filter(Boolean)
            .join(" · ")}
        </span>
        <span className="flex justify-between gap-2 text-xs text-muted">
          <span className="truncate">
            {[row.ref, directory.personName(row.assignedTo)].filter(Boolean).join(" · ")}
          </span>
          <span className="shrink-0 tabular-nums">{formatDateTime(row.updatedAt)}</span>
        </span>
      </button>
    </li>
  );
}
