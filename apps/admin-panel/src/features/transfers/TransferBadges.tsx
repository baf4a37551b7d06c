/*
 * Shows a transfer's status with up to one further badge for trouble or a running reversal. A
 * stuck reversal is never shown as "Reversing", since it no longer moves on by itself.
 */
import type { AdminTransfer } from "@quorvex/contracts/companyTransferViews";
import { Badge } from "@quorvex/ui/Badge";
import { lookOf, StateBadge } from "../../shared/components/StateBadge.tsx";
import { STATUS } from "./labels.ts";

export function TransferBadges({ transfer }: { transfer: AdminTransfer }) {
  const { status, stuck, revertStuck, revertApplying } = transfer;
  return (
    <span className="flex flex-wrap gap-1.5">
      <StateBadge {...lookOf(STATUS, status)} />
      {stuck && <Badge tone="danger">{revertStuck ? "Reversal stuck" : "Stuck"}</Badge>}
      {revertApplying && !revertStuck && <Badge tone="warning">Reversing</Badge>}
    </span>
  );
}
