import type { PendingPayroll, PendingPayrolls as Pending } from "@quorvex/contracts/api/dashboard";
import { Avatar } from "@quorvex/ui/Avatar";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { EmptyState, FailedState } from "@quorvex/ui/EmptyState";
import { ArrowRight, Bell, CircleCheck, Users } from "lucide-react";
import { Link, useNavigate } from "react-router";
import { dashboardAPI } from "../../shared/api/services/office.ts";
import { dayLabel } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { combine } from "../../shared/observable.ts";
import { realtime } from "../../shared/realtime/realtime.ts";
import { useAppSelector } from "../../shared/state/hooks.ts";
import { SkeletonShapes } from "./DashboardSkeleton.tsx";
import { DueBadge } from "./DueBadge.tsx";
import { type T, texts } from "./texts.ts";
import { UnsentPayRuns } from "./UnsentPayRuns.tsx";
import { useLiveCard } from "./useLiveCard.ts";
import { usePart } from "./usePart.ts";
import { avatarOf, paydayText } from "./wording.ts";

/** The server sends no more than these. */
const MOST_URGENT = 6;
const CATEGORIES = new Set(["Payroll", "Company", "Employee", "Team"]);
const onPayrollChange = (trigger: () => void) =>
  combine(
    realtime.on("activity:new", ({ category }) => CATEGORIES.has(category) && trigger()),
    realtime.on("submission:update", trigger),
  );
const TYPE_KEY: Partial<Record<string, string>> = {
  private_limited: "privateLimited",
  solo_trader: "soloTrader",
  social_enterprise: "socialEnterprise",
  partnership: "partnership",
  freelancer: "freelancer",
  other: "other",
};

function moreSoonText({ count, until }: NonNullable<Pending["moreSoon"]>, t: T): string {
  return t("pendingPayrolls.moreSoon", { count, date: dayLabel(until, t.language) ?? until });
}

function emptyOf(count: number, lacksStaff: boolean, t: T) {
  if (count > 0) return { icon: Bell, title: t("pendingPayrolls.inBell", { count }) };
  return lacksStaff
    ? { icon: Users, title: t("pendingPayrolls.noStaff") }
    : { icon: CircleCheck, tone: "success" as const, title: t("pendingPayrolls.empty") };
}

type Props = Partial<Pending> & { today: string; lacksStaff: boolean };

export function PendingPayrolls({ today, lacksStaff, ...given }: Props) {
  const t = useT(texts);
  const navigate = useNavigate();
  const counts = useAppSelector((state) => state.notifications.counts);
  const { data, failed, reload } = usePart<Pending>(
    given.items && { ...given, items: given.items },
    async (signal) => (await dashboardAPI.pendingPayrolls({}, { signal })).data,
  );
  const { items, moreSoon, unsent } = data ?? {};
  useLiveCard(reload, onPayrollChange);
  const isDone = items?.length === 0 && !unsent;
  // HMRC's problems and the other deadlines are in the bell.
  const isWaiting = !failed && (!items || (isDone && !counts));

  return (
    <Card
      title={t("pendingPayrolls.title")}
      actions={
        <Button
          variant="ghost"
          size="sm"
          iconEnd={ArrowRight}
          onClick={() => navigate("/companies")}
        >
          {t("pendingPayrolls.viewAll")}
        </Button>
      }
    >
      {failed && <FailedState compact title={t("pendingPayrolls.failed")} onRetry={reload} />}
      {isWaiting && <SkeletonShapes part="pending" />}
      {unsent && <UnsentPayRuns {...unsent} today={today} />}
      {isDone && counts && <EmptyState compact {...emptyOf(counts.open, lacksStaff, t)} />}
      {items && items.length > 0 && (
        <ul className="grid grid-cols-[repeat(auto-fit,minmax(15rem,1fr))] gap-3">
          {items.map((item) => (
            <li key={item.companyId}>
              <PendingCard item={item} today={today} />
            </li>
          ))}
        </ul>
      )}
      {items?.length === MOST_URGENT && (
        <p className="mt-3 text-sm text-muted">
          {t("pendingPayrolls.mostUrgent")}
          {moreSoon && ` ${moreSoonText(moreSoon, t)}`}
        </p>
      )}
    </Card>
  );
}

function PendingCard({ item, today }: { item: PendingPayroll; today: string }) {
  const t = useT(texts);
  const { responsible, teamMembers } = item;
  const days = [item.dueDate, ...(item.alsoDue ?? [])];
  const due = days.map((day) => paydayText(day, today, t).text).join(", ");
  const { daysLeft } = paydayText(item.dueDate, today, t);
  const isLate = today >= (item.lateFrom ?? item.dueDate);
  const type = t.find(`pendingPayrolls.card.companyType.${TYPE_KEY[item.companyType] ?? ""}`);
  const image = avatarOf(responsible.name);
  const others = teamMembers.map(({ name }) => name).filter((name) => name !== responsible.name);

  return (
    <Link
      to={`/payroll/${item.companyId}`}
      state={{ payday: item.dueDate }}
      className="flex h-full flex-col gap-3 rounded-lg border p-3.5 transition-colors hover:border-control hover:bg-hover"
    >
      <span className="flex items-center gap-3">
        <Avatar square name={item.companyName} initials={item.companyCode} className="size-10" />
        <span className="min-w-0">
          <span className="block truncate font-semibold">{item.companyName}</span>
          <span className="block truncate text-xs text-muted">
            {[type, t("pendingPayrolls.card.employees", { count: item.employeeCount })]
              .filter(Boolean)
              .join(" · ")}
          </span>
        </span>
      </span>
      <span className="flex items-center justify-between gap-2 text-sm font-medium">
        {item.isPaydayUnknown
          ? t("pendingPayrolls.card.paydayUnknown")
          : t("pendingPayrolls.card.due", { date: due })}
        {!item.isPaydayUnknown && (daysLeft >= 0 || isLate) && <DueBadge daysLeft={daysLeft} />}
      </span>
      <span className="mt-auto flex items-center gap-2 border-t pt-3 text-xs text-muted">
        {image ? (
          <img src={image} alt="" className="size-6 rounded-full" />
        ) : (
          <Avatar size="sm" name={responsible.name} />
        )}
        <span className="truncate">
          {[responsible.name, t(`pendingPayrolls.card.role.${responsible.title}`), ...others].join(
            " · ",
          )}
        </span>
      </span>
    </Link>
  );
}
