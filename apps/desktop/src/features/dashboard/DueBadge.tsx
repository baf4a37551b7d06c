import { Badge } from "@quorvex/ui/Badge";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";
import { dueText } from "./wording.ts";

const SOON_DAYS = 3;

export function DueBadge({ daysLeft }: { daysLeft: number }) {
  const t = useT(texts);
  const tone = daysLeft <= SOON_DAYS ? "warning" : "neutral";
  return <Badge tone={daysLeft < 0 ? "danger" : tone}>{dueText(daysLeft, t)}</Badge>;
}
