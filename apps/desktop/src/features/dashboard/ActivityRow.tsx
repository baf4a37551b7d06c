import type { ActivityChange, ActivityItem, ActivityMeta } from "@quorvex/contracts/api/dashboard";
import { Avatar } from "@quorvex/ui/Avatar";
import { Badge } from "@quorvex/ui/Badge";
import { cn } from "@quorvex/ui/cn.ts";
import { memo } from "react";
import { Link } from "react-router";
import { formatDate, formatTime } from "../../shared/formats/dates.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { actorOf, headlineOf } from "../activity/logTitle.ts";
import { lookOf, themeOf } from "../activity/look.ts";
import { texts as activityTexts } from "../activity/texts.ts";
import { FilePanel, PayrollPanel } from "./ActivityPanels.tsx";
import { type T, texts } from "./texts.ts";
import { changeBadges, initialsOf } from "./wording.ts";

/** The other steps of a run (submitted, accepted) would only repeat the same figures. */
const WITH_FIGURES = /^payroll\.(?:batch\.)?(?:created|completed|recalculated|finalized)$/u;

function factsOf({ payroll, employee, hmrc, email }: ActivityMeta, t: T): string[] {
  return [
    payroll?.employees !== undefined &&
      t("pendingPayrolls.card.employees", { count: payroll.employees }),
    payroll?.payDate && t("activityFlow.payday", { date: formatDate(payroll.payDate) }),
    employee?.payrollId && t("activityFlow.payrollId", { id: employee.payrollId }),
    employee?.jobTitle,
    hmrc?.taxYear && formatTaxYear(hmrc.taxYear),
    hmrc?.taxMonth && t("activityFlow.taxMonth", { month: hmrc.taxMonth }),
    email?.recipients && t("activityFlow.recipients", { count: email.recipients }),
  ].filter((fact): fact is string => typeof fact === "string" && fact !== "");
}

export const ActivityRow = memo(function ActivityRow({ row }: { row: ActivityItem }) {
  const t = useT(texts);
  const { company, meta } = row;
  const [, Icon] = lookOf(row.category);
  const theme = themeOf(row.category);
  const actorName = row.actor.type === "system" ? null : row.actor.name;
  const actor = actorOf({ action: row.action, actorName }, t) || t("activityFlow.system");
  const isBad = /\.(?:rejected|failed)$/u.test(row.action);
  const { title, name } = headlineOf(row, t);

  return (
    <li className="group relative flex gap-3 pb-4 last:pb-0">
      <span className="absolute top-9 bottom-1 left-4 w-px bg-line group-last:hidden" />
      <span
        className={cn(
          "grid size-8 shrink-0 place-items-center rounded-full",
          isBad ? "bg-danger-soft text-danger" : theme.chip,
        )}
      >
        <Icon />
      </span>
      <div className="flex min-w-0 flex-1 flex-col gap-1.5">
        <div className="flex items-baseline justify-between gap-3">
          <p className="min-w-0 wrap-break-word">
            <span className="font-semibold">{title}</span>
            {name && name !== company.name && <span className="text-muted"> · {name}</span>}
          </p>
          <time dateTime={row.createdAt} className="shrink-0 text-xs text-muted tabular-nums">
            {formatTime(row.createdAt)}
          </time>
        </div>
        <p className="-mt-1 flex flex-wrap items-center gap-x-1.5 text-xs text-muted">
          <Avatar name={actor} initials={initialsOf(actor)} className="size-4.5 text-[8px]" />
          {actor}
          {company.name && (
            <>
              <span aria-hidden>·</span>
              <Link
                to={`/company-details/${company.id}`}
                className="font-medium text-ink hover:underline"
              >
                {company.name}
              </Link>
            </>
          )}
          {factsOf(meta, t).map((fact) => (
            <span key={fact}>· {fact}</span>
          ))}
        </p>
        {meta.changes && <Changes changes={meta.changes} />}
        {meta.payroll && WITH_FIGURES.test(row.action) && (
          <PayrollPanel payroll={meta.payroll} theme={theme} />
        )}
        {meta.file && <FilePanel row={row} file={meta.file} theme={theme} />}
      </div>
    </li>
  );
});

function Changes({ changes }: { changes: ActivityChange[] }) {
  const badges = changeBadges(changes, useT(activityTexts));
  if (badges.length === 0) return null;
  return (
    <div className="flex flex-wrap gap-1.5">
      {badges.map((text) => (
        <Badge key={text} className="max-w-full overflow-hidden font-medium">
          {text}
        </Badge>
      ))}
    </div>
  );
}
