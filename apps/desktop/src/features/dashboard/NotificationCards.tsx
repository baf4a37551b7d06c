import type { CompanyCounts, HmrcDate } from "@quorvex/contracts/api/dashboard";
import { StatGrid, StatTile } from "@quorvex/ui/StatTile";
import { Bell, Building2, CalendarClock } from "lucide-react";
import { useNavigate } from "react-router";
import { dayLabel } from "../../shared/formats/dates.ts";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useUnreadCount } from "../../shared/notices/useUnreadCount.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { setDrawerOpen } from "../../shared/state/slices/notifications.ts";
import { deadlineLabel } from "./HmrcDatesSection.tsx";
import { texts } from "./texts.ts";

export function NotificationCards({
  companyStatus,
  nextDate,
}: {
  companyStatus?: CompanyCounts;
  nextDate?: HmrcDate;
}) {
  const t = useT(texts);
  const navigate = useNavigate();
  const dispatch = useAppDispatch();
  const unread = useUnreadCount();
  const counts = useAppSelector((state) => state.notifications.counts);
  return (
    <StatGrid>
      <StatTile
        label={t("cards.companies")}
        icon={Building2}
        value={companyStatus?.active ?? NO_VALUE}
        hint={t("cards.inactive", { number: companyStatus?.inactive ?? NO_VALUE })}
        onClick={() => navigate("/companies")}
      />
      <StatTile
        label={t("cards.nextDeadline")}
        icon={CalendarClock}
        value={(nextDate && dayLabel(nextDate.date, t.language)) ?? NO_VALUE}
        hint={nextDate && deadlineLabel(nextDate, t)}
      />
      <StatTile
        label={t("cards.unread")}
        icon={Bell}
        tone={counts?.urgent ? "danger" : undefined}
        value={counts ? unread : NO_VALUE}
        onClick={() => dispatch(setDrawerOpen(true))}
        hint={
          counts &&
          (counts.open > 0
            ? t(counts.urgent > 0 ? "cards.openAndUrgent" : "cards.openItems", { ...counts })
            : t(unread > 0 ? "cards.seeBell" : "cards.allRead"))
        }
      />
    </StatGrid>
  );
}
