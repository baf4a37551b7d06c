/*
 * Shows a document's status as a coloured badge, with a tone that the compiler requires for each
 * possible status.
 */
import type { ConfigStatus } from "@quorvex/contracts/api/admin/taxYears";
import { Badge } from "@quorvex/ui/Badge";
import type { Tone } from "@quorvex/ui/tone.ts";

const STATUS_VARIANT = {
  active: "success",
  draft: "warning",
  archived: "neutral",
} satisfies Record<ConfigStatus, Tone>;

export function StatusBadge({ status }: { status: ConfigStatus }) {
  return (
    <Badge dot tone={STATUS_VARIANT[status]}>
      {status}
    </Badge>
  );
}
