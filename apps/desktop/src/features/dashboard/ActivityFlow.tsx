import type { ActivityPage } from "@quorvex/contracts/api/dashboard";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { EmptyState, FailedState } from "@quorvex/ui/EmptyState";
import { ChartColumn } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { dashboardAPI } from "../../shared/api/services/office.ts";
import { byDay, dayHeading } from "../../shared/formats/dayGroups.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { realtime } from "../../shared/realtime/realtime.ts";
import { useUser } from "../../shared/session/useSession.ts";
import { ActivityRow } from "./ActivityRow.tsx";
import { SkeletonShapes } from "./DashboardSkeleton.tsx";
import { cutFlow, type Flow, isNewOffice, mergeActivity } from "./parts.ts";
import { texts } from "./texts.ts";
import { useLiveCard } from "./useLiveCard.ts";
import { usePart } from "./usePart.ts";

const onActivity = (trigger: () => void) => realtime.on("activity:new", trigger);

type Props = Partial<ActivityPage> & { lacksStaff: boolean };

export function ActivityFlow({ items, nextCursor = null, lacksStaff }: Props) {
  const t = useT(texts);
  const [given] = useState(items && { items, nextCursor });
  const first = usePart(
    given,
    async (signal) => (await dashboardAPI.activity({}, { signal })).data,
  );
  const [merged, setMerged] = useState<ActivityPage>();
  const [flow, setFlow] = useState<Flow>({ items: [], cursor: null });
  if (first.data && first.data !== merged) {
    setMerged(first.data);
    setFlow(mergeActivity(flow.items, first.data, { cursor: flow.cursor }));
  }
  useLiveCard(first.reload, onActivity);

  const older = useAction(async (before: NonNullable<Flow["cursor"]>) => {
    const { data } = await dashboardAPI.activity({ before });
    // A live re-read may have replaced the rows meanwhile; this page would then leave a gap.
    setFlow((held) =>
      held.cursor === before ? cutFlow([...held.items, ...data.items], data.nextCursor) : held,
    );
  });
  const { cursor } = flow;

  return (
    <Card title={t("activityFlow.title")}>
      {first.failed && (
        <FailedState compact title={t("activityFlow.failed")} onRetry={first.reload} />
      )}
      {!first.failed && !first.data && <SkeletonShapes part="activity" />}
      {first.data && (lacksStaff || isNewOffice({ items: flow.items, nextCursor: cursor })) && (
        <DashboardEmptyState />
      )}
      {byDay(flow.items).map(([day, rows]) => (
        <section key={day}>
          <h3 className="mb-3 text-xs font-semibold text-muted">
            {dayHeading(rows[0]?.createdAt ?? day, t)}
          </h3>
          <ol>
            {rows.map((row) => (
              <ActivityRow key={row.id} row={row} />
            ))}
          </ol>
        </section>
      ))}
      {cursor && (
        <Button className="self-center" onClick={() => older.attempt(cursor)}>
          {t("activityFlow.older")}
        </Button>
      )}
    </Card>
  );
}

/** Employees are listed by company, so their button leads to the companies, unless there is only the employer's own. */
function DashboardEmptyState() {
  const t = useT(texts);
  const navigate = useNavigate();
  const isEmployer = useUser()?.type === "employer";
  const [company, ...others] = useAllCompanies(isEmployer).companies;
  const isOnlyOne = isEmployer && company && others.length === 0;
  const paths = {
    companies: "/companies",
    employees: isOnlyOne ? `/employees/${company._id}` : "/companies",
    guide: "/guide",
  };
  const [first, ...more] = isEmployer
    ? (["employees", "companies", "guide"] as const)
    : (["companies", "employees", "guide"] as const);
  return (
    <EmptyState
      icon={ChartColumn}
      title={t(isEmployer ? "dashboardEmpty.employer.title" : "dashboardEmpty.title")}
      description={t(isEmployer ? "dashboardEmpty.employer.text" : "dashboardEmpty.text")}
      action={
        <>
          <Button variant="primary" onClick={() => navigate(paths[first])}>
            {t(`dashboardEmpty.${first}`)}
          </Button>
          {more.map((name) => (
            <Button key={name} onClick={() => navigate(paths[name])}>
              {t(`dashboardEmpty.${name}`)}
            </Button>
          ))}
        </>
      }
    />
  );
}
