/*
 * Shows a submission's status as a coloured badge in the current language, or the placeholder for
 * no value when there is none.
 */
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { Badge } from "@quorvex/ui/Badge";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { SUBMISSION_STATUS_META } from "./submissionStatus.ts";
import { texts } from "./texts.ts";

type Props = { status: SubmissionStatus | null | undefined; size?: "sm" | "md" };

/** The status of an FPS or an EPS at HMRC. */
export function SubmissionStatusBadge({ status, size = "sm" }: Props) {
  const { language } = useT(texts);
  if (!status) return <span>{NO_VALUE}</span>;
  // A status without an entry of its own falls back to "draft"; otherwise `meta` would be
  // undefined and reading its tone would throw.
  const meta =
    SUBMISSION_STATUS_META[Object.hasOwn(SUBMISSION_STATUS_META, status) ? status : "draft"];
  return (
    <Badge tone={meta.tone} dot className={size === "md" ? "h-7 px-2.5 text-sm" : undefined}>
      {meta[language]}
    </Badge>
  );
}
