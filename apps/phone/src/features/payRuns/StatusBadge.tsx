/*
 * Shows the HMRC state of a pay run as a coloured badge.
 */
import type { HmrcState } from "@quorvex/contracts/api/mobile/employerViews";
import { Badge } from "../../components/Badge";
import { useT } from "../../i18n/language";

const STATUS = {
  draft: ["neutral", "employer.statusDraft"],
  sent: ["blue", "employer.statusSent"],
  accepted: ["green", "employer.statusAccepted"],
  rejected: ["red", "employer.statusRejected"],
} as const;

export function StatusBadge({ hmrc }: { hmrc: HmrcState }) {
  const t = useT();
  // Only the table's own keys count, so a state outside it falls back to the accepted entry.
  const [tone, label] = Object.hasOwn(STATUS, hmrc) ? STATUS[hmrc] : STATUS.accepted;
  return <Badge tone={tone} label={t(label)} />;
}
