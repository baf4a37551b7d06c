/*
 * Shows what is known about holiday for one row of a pay run as banners, and offers the actions
 * that fit. Nothing is stored here: the banners are drawn from the worked figures and the row, and
 * a button either calls onAdd or passes its edit of the row to change. The length text is kept
 * apart from the banners, so it can describe a holiday with dates, days or hours alone.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { CalendarDays } from "lucide-react";
import { useT } from "../../../shared/i18n/language.tsx";
import type { SectionProps } from "../parts/sectionProps.ts";
import { shortRange } from "../payment/shortRange.ts";
import { paysHoliday, removeHoliday, type RowHolidayRecord } from "../payment/runRow.ts";
import { type T, texts } from "../texts.ts";
import {
  acceptNotice,
  hoursNoticeOf,
  hoursNoticeText,
  keepHours,
} from "../warnings/hoursNotice.ts";

export function PlannedHolidayCard({ worked, row, onAdd }: SectionProps & { onAdd: () => void }) {
  // The hook has to stay above the early return, because React needs the same hooks in the same
  // order on each render.
  const t = useT(texts);
  const { plannedHoliday: plan } = worked;
  // A missing plan and a plan without days in this period both end here. So does a row for which
  // paysHoliday already holds, so the plan isn't offered a second time.
  if (!plan?.inPeriod || paysHoliday(row)) return null;
  const { from, to, days: n } = plan.inPeriod;
  return (
    <Banner
      icon={CalendarDays}
      actions={
        <Button size="sm" onClick={onAdd}>
          {t("createPayrollModal.holiday.plannedCardAdd")}
        </Button>
      }
    >
      {t(`createPayrollModal.holiday.${n === 1 ? "plannedCardOne" : "plannedCard"}`, {
        range: shortRange(from, to, " – "),
        n,
      })}
      {plan.later > 0 &&
        ` · ${t("createPayrollModal.holiday.plannedCardLater", { n: plan.later })}`}
    </Banner>
  );
}

export function holidayLengthText(
  { from, to, days, hours }: Partial<Pick<RowHolidayRecord, "from" | "to" | "days" | "hours">>,
  t: T,
): string {
  // Parts that are missing, null or 0 are dropped before joining, so no stray separator appears. A
  // holiday of 3 days and 22.5 hours without dates gives two parts with one dot between them.
  return [
    from && to && shortRange(from, to, " – "),
    days && t("createPayrollModal.holiday.dayCount", { count: days }),
    hours && t("createPayrollModal.holiday.hourCount", { count: hours }),
  ]
    .filter(Boolean)
    .join(" · ");
}

/** The row's holiday, and what it means for the hours worked. */
export function HolidayNotices({ worked, row, change }: SectionProps) {
  const t = useT(texts);
  // The notice comes from the worked figures and not from row.holiday, so either banner can appear
  // without the other.
  const notice = hoursNoticeOf(worked);
  return (
    <>
      {row.holiday && (
        <Banner
          tone="neutral"
          icon={CalendarDays}
          title={`${t("createPayrollModal.holiday.title")}: ${holidayLengthText(row.holiday, t)}`}
          actions={
            <Button size="sm" onClick={() => change(removeHoliday)}>
              {t("createPayrollModal.holiday.remove")}
            </Button>
          }
        >
          {t.find(`createPayrollModal.holiday.methods.${row.holiday.method}`)}
        </Banner>
      )}
      {notice && (
        <Banner
          tone="warning"
          actions={
            <>
              <Button size="sm" onClick={() => change(acceptNotice(row, notice))}>
                {t(
                  `createPayrollModal.holiday.${notice.kind === "over" ? "reduceTo" : "setWorkedTo"}`,
                  { h: notice.target },
                )}
              </Button>
              <Button size="sm" onClick={() => change(keepHours(row, notice))}>
                {t("createPayrollModal.holiday.keepHours")}
              </Button>
            </>
          }
        >
          {hoursNoticeText(notice, t)}
        </Banner>
      )}
    </>
  );
}
