import type { RequestStatus } from "@quorvex/contracts/serviceRequest";
import { Badge } from "@quorvex/ui/Badge";
import type { Tone } from "@quorvex/ui/tone.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

const TONES: Record<RequestStatus, Tone> = {
  open: "warning",
  in_progress: "info",
  waiting_client: "neutral",
  resolved: "success",
  rejected: "danger",
  withdrawn: "neutral",
};

export function RequestStatusBadge({ status }: { status: RequestStatus }) {
  const t = useT(texts);
  return (
    <Badge dot tone={TONES[status]}>
      {t(`requests.status.${status}`)}
    </Badge>
  );
}
