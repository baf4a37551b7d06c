import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { dashboardAPI } from "../../shared/api/services/office.ts";
import { formatLongDate } from "../../shared/formats/dates.ts";
import { localDay } from "../../shared/formats/localTime.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useNow } from "../../shared/hooks/useNow.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useUser } from "../../shared/session/useSession.ts";
import { ActivityFlow } from "./ActivityFlow.tsx";
import { DashboardSkeleton } from "./DashboardSkeleton.tsx";
import { NewsUpdates } from "./NewsUpdates.tsx";
import { NotificationCards } from "./NotificationCards.tsx";
import { isNewOffice, partsOf, propsOf } from "./parts.ts";
import { PendingPayrolls } from "./PendingPayrolls.tsx";
import { texts } from "./texts.ts";

function partOfDay(hour: number) {
  if (hour < 12) return "morning";
  return hour < 18 ? "afternoon" : "evening";
}

export default function Dashboard() {
  const t = useT(texts);
  const now = new Date(useNow());
  const today = localDay(now);
  const summary = useLoad(
    async (signal) => partsOf((await dashboardAPI.summary(undefined, { signal })).data),
    [],
  );
  const isWaiting = summary.status === "loading";
  const { cards, activity, pending, side } = propsOf(summary.data);
  const lacksStaff = summary.data?.lacksStaff === true;
  const greeting = [t(`dashboard.${partOfDay(now.getHours())}`), useUser()?.firstName];
  const taxYear = formatTaxYear(taxYearOf(today).startYear);
  const panels = isWaiting
    ? [<DashboardSkeleton key="pending" part="pending" />, <DashboardSkeleton key="activity" />]
    : [
        <PendingPayrolls key="pending" {...pending} today={today} lacksStaff={lacksStaff} />,
        <ActivityFlow key="activity" {...activity} lacksStaff={lacksStaff} />,
      ];

  return (
    <Page>
      <PageHeader
        title={greeting.filter(Boolean).join(", ")}
        description={t("dashboard.context", { date: formatLongDate(today, t.language), taxYear })}
      />
      <div className="grid items-start gap-5 @3xl:grid-cols-[minmax(0,3fr)_minmax(18rem,1fr)]">
        <div className="@container flex min-w-0 flex-col gap-5">
          <NotificationCards {...cards} nextDate={side.hmrcDates?.[0]} />
          {/* A new office's activity says how to start, so it stands first. */}
          {lacksStaff || isNewOffice(activity) ? panels.toReversed() : panels}
        </div>
        {isWaiting ? <DashboardSkeleton part="side" /> : <NewsUpdates {...side} />}
      </div>
    </Page>
  );
}
