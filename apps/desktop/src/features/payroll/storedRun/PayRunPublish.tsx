import type { PublishState } from "@quorvex/contracts/payRunViews";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Check, Clock, Eye, Smartphone } from "lucide-react";
import { LOCALES } from "../../../shared/formats/dates.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { firstPublishedAt, offeredActions, type PublishAction } from "./publication.ts";

type Props = {
  pub: PublishState | undefined;
  busy: boolean;
  onAction: (action: PublishAction) => unknown;
};

/** Whether the run's payslips are in the employees' phone app. */
export function PayRunPublish({ pub, busy, onAction }: Props) {
  const t = useT(texts);
  if (!pub?.employeeApp) return null;
  const { seen, total, published } = pub.counts;
  return (
    <section
      aria-label={t("payRun.publish.title")}
      className="flex flex-wrap items-center gap-3 rounded-xl border bg-surface px-5 py-3 shadow-card"
    >
      <h2 className="flex items-center gap-2 font-semibold">
        <Smartphone className="text-muted" />
        {t("payRun.publish.title")}
      </h2>
      <StateBadge pub={pub} />
      {published > 0 && <Badge icon={Eye}>{t("payRun.publish.seenCount", { seen, total })}</Badge>}
      <div className="ml-auto flex gap-2">
        {offeredActions(pub).map((action) => {
          const isBlocked = action === "publish" && !pub.canPublish;
          return (
            <span key={action} title={isBlocked ? t("payRun.publish.notAcceptedHint") : undefined}>
              <Button size="sm" disabled={busy || isBlocked} onClick={() => onAction(action)}>
                {t(`payRun.publish.${action}`)}
              </Button>
            </span>
          );
        })}
      </div>
    </section>
  );
}

function StateBadge({ pub }: { pub: PublishState }) {
  const t = useT(texts);
  const dateOf = (when: string | Date) =>
    new Date(when).toLocaleDateString(LOCALES[t.language], {
      day: "2-digit",
      month: "short",
      year: "numeric",
      timeZone: "Europe/London",
    });
  if (pub.state === "published") {
    const at = firstPublishedAt(pub);
    return (
      <Badge tone="success" icon={Check}>
        {at ? t("payRun.publish.publishedOn", { date: dateOf(at) }) : t("payRun.publish.published")}
      </Badge>
    );
  }
  if (pub.state !== "held") return <Badge>{t("payRun.publish.notPublished")}</Badge>;
  return (
    <Badge tone="warning" icon={Clock}>
      {pub.payDate
        ? t("payRun.publish.onHoldUntil", { date: dateOf(pub.payDate) })
        : t("payRun.publish.onHold")}
    </Badge>
  );
}
