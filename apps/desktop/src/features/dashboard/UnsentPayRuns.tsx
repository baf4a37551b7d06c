import type { PendingPayrolls } from "@quorvex/contracts/api/dashboard";
import { Link } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { SubmissionStatusBadge } from "../fpsMessages/SubmissionStatusBadge.tsx";
import { DueBadge } from "./DueBadge.tsx";
import { texts } from "./texts.ts";
import { paydayText } from "./wording.ts";

type Props = NonNullable<PendingPayrolls["unsent"]> & { today: string };

export function UnsentPayRuns({ items, more, today }: Props) {
  const t = useT(texts);
  return (
    <section aria-label={t("pendingPayrolls.unsent")} className="not-last:mb-4">
      <h3 className="mb-1 text-sm font-semibold">{t("pendingPayrolls.unsent")}</h3>
      <ul className="divide-y">
        {items.map(({ id, companyId, companyName, payDate, status }) => {
          const { text, daysLeft } = paydayText(payDate, today, t);
          // HMRC answers within minutes. After payday, nobody knows whether it has come.
          const isSent = status === "pending" || (status === "submitting" && daysLeft >= 0);
          return (
            <li key={id}>
              <Link
                to={`/payroll/${companyId}`}
                className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2 text-sm hover:bg-hover"
              >
                <span className="min-w-0 truncate font-medium">{companyName}</span>
                <SubmissionStatusBadge status={status} />
                <span className="ml-auto flex items-center gap-3">
                  {t("activityFlow.payday", { date: text })}
                  {!isSent && <DueBadge daysLeft={daysLeft} />}
                </span>
              </Link>
            </li>
          );
        })}
      </ul>
      {more > 0 && (
        <p className="text-sm text-muted">{t("pendingPayrolls.moreUnsent", { count: more })}</p>
      )}
    </section>
  );
}
