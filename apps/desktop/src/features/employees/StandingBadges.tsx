/*
 * Shows where an employee stands in their employment as a coloured badge, with a second one while
 * a removal awaits its decision.
 */
import { Badge } from "@quorvex/ui/Badge";
import type { Tone } from "@quorvex/ui/tone.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { type EmploymentState, type Standing, standingOf } from "./employeeList.ts";
import { texts } from "./texts.ts";

/**
 * Typed as a full record, so a new standing won't compile until it has a tone.
 */
const TONES: Record<Standing, Tone> = {
  active: "success",
  leaving: "warning",
  left: "neutral",
  removed: "neutral",
};

export function StandingBadges({ employee }: { employee: EmploymentState }) {
  const t = useT(texts);
  const standing = standingOf(employee);
  const date = formatDate(employee.leavingDetails?.dateOfLeaving);
  // The date is passed for any standing, and the text decides whether to use it. The removal badge
  // needs an active employee as well as a pending request.
  return (
    <span className="inline-flex flex-wrap gap-1.5">
      <Badge dot tone={TONES[standing]}>
        {t(`employees.standing.${standing}`, { date })}
      </Badge>
      {employee.status === "active" && employee.deletionRequest?.status === "pending" && (
        <Badge tone="danger">{t("employees.standing.removalPending")}</Badge>
      )}
    </span>
  );
}
