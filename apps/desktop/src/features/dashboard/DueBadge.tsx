import { SOON_DAYS } from "@quorvex/rules/notifications/payRunRules";
import { Badge } from "@quorvex/ui/Badge";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";
import { dueText } from "./wording.ts";

export function DueBadge({ daysLeft }: { daysLeft: number }) {
  const t = useT(texts);
  const tone = daysLeft <= SOON_DAYS ? "warning" : "neutral";
  return <Badge tone={daysLeft < 0 ? "danger" : tone}>{dueText(daysLeft, t)}</Badge>;
}
