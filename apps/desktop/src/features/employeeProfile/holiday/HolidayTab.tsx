import type { HolidayFacts, HolidaySummary } from "@quorvex/contracts/holiday";
import { ukToday } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { hoursBandFor } from "@quorvex/rules/rti/hoursBand";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { type Column, Table } from "@quorvex/ui/Table";
import { CalendarDays } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { holidayAPI } from "../../../shared/api/services/hours.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../../shared/formats/money.ts";
import { takenElsewhereText, withoutDaysText } from "../../../shared/holiday/daysDue.ts";
import { texts as holidayTexts } from "../../../shared/holiday/texts.ts";
import { fewerDaysText, firstWeekdays } from "../../../shared/holiday/workingWeek.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { dataOf } from "../../../shared/state/lists.ts";
import { texts as statutoryTexts } from "../../statutoryForms/texts.ts";
import type { Profile, SectionProps } from "../profile.ts";
import { type T, texts } from "../texts.ts";
import { type HolidayPlan, holidayYearOf, type PaidHoliday } from "./holidayYear.ts";
import { PlanDialog } from "./PlanDialog.tsx";
import { WeekdaysDialog } from "./WeekdaysDialog.tsx";

const KEY = "employeeProfile.holiday";

function datesText({ from, to }: PaidHoliday, t: T): string {
  if (!from || !to) return t(`${KEY}.noDates`);
  return [...new Set([from, to])].map((day) => formatDate(day)).join(" – ");
}

function columnsOf(t: T, onChange: ((plan: HolidayPlan) => void) | null): Column<PaidHoliday>[] {
  return [
    {
      key: "dates",
      header: t(`${KEY}.dates`),
      className: "whitespace-nowrap",
      cell: (row) => datesText(row, t),
    },
    { key: "days", header: t(`${KEY}.days`), align: "right", cell: ({ days }) => days },
    { key: "hours", header: t(`${KEY}.hours`), align: "right", cell: ({ hours }) => hours },
    { key: "paid", header: t(`${KEY}.paidOn`), cell: ({ payDate }) => formatDate(payDate) },
    {
      key: "amount",
      header: t(`${KEY}.amount`),
      align: "right",
      cell: ({ amount }) => formatMoney(amount),
    },
    {
      key: "share",
      header: t(`${KEY}.salaryShare`),
      align: "right",
      cell: ({ salaryShare }) => (salaryShare ? formatMoney(salaryShare) : NO_VALUE),
    },
    {
      key: "plan",
      header: t(`${KEY}.plan.column`),
      cell: ({ plan }) =>
        plan && (
          <span className="flex items-center gap-3">
            {t(`${KEY}.plan.days`, { count: plan.days, date: formatDate(plan.plannedTo) })}
            {onChange && (
              <Button size="sm" onClick={() => onChange(plan)}>
                {t(`${KEY}.plan.change`)}
              </Button>
            )}
          </span>
        ),
    },
  ];
}

interface Props extends SectionProps {
  payrolls: Profile["payrolls"];
}

interface ContentProps extends Props {
  info: HolidayFacts;
  summary: HolidaySummary;
  reload: () => void;
}

function HolidayYear({ info, summary, reload, payrolls, ...section }: ContentProps) {
  const t = useT(texts);
  const tHoliday = useT(holidayTexts);
  const names = useT(statutoryTexts)("weekdays");
  const { employee } = section;
  const [dialog, setDialog] = useState<HolidayPlan | "weekdays">();
  const close = () => setDialog(undefined);
  const canEdit = employee.status === "active";
  const { due, taken, planned, left, holidays } = holidayYearOf(info, summary, employee);
  const { start, end } = info.leaveYear;
  const hoursBandEffective = hoursBandFor(employee)?.band ?? null;
  const weekdays = firstWeekdays(info, { ...employee, hoursBandEffective });
  const fewerDays = fewerDaysText(info, weekdays, tHoliday);
  const withoutDays = withoutDaysText(info, employee, tHoliday);
  const paydays = [...payrolls.map(({ payment }) => payment.paymentDate), ukToday()];
  const takenElsewhere = takenElsewhereText(info, employee, paydays, tHoliday);
  const dayCount = (count: number) => t(`${KEY}.dayCount`, { count });
  const mondayFirst = weekdays.toSorted((a, b) => ((a + 6) % 7) - ((b + 6) % 7));

  return (
    <div className="flex flex-col gap-5">
      <Card
        title={t(`${KEY}.year`)}
        description={start ? `${formatDate(start)} – ${formatDate(end)}` : t(`${KEY}.noYear`)}
        actions={
          canEdit && (
            <Button size="sm" icon={CalendarDays} onClick={() => setDialog("weekdays")}>
              {t(`${KEY}.weekdays.title`)}
            </Button>
          )
        }
      >
        <DescriptionList
          columns={4}
          items={[
            { label: t(`${KEY}.due`), value: dayCount(due) },
            { label: t(`${KEY}.taken`), value: dayCount(taken) },
            { label: t(`${KEY}.planned`), value: dayCount(planned) },
            { label: t(`${KEY}.left`), value: dayCount(left), strong: true },
            {
              label: t(`${KEY}.weekdays.title`),
              value: mondayFirst.map((day) => names[day]).join(", "),
              wide: true,
            },
          ]}
        />
        {fewerDays && <Banner tone="warning">{fewerDays}</Banner>}
        {takenElsewhere && <p className="text-sm text-muted">{takenElsewhere}</p>}
        {withoutDays && <p className="text-sm text-muted">{withoutDays}</p>}
      </Card>
      <Card flush title={t(`${KEY}.list`)}>
        <Table
          label={t(`${KEY}.list`)}
          rows={holidays}
          rowKey={({ key }) => key}
          columns={columnsOf(t, canEdit ? setDialog : null)}
          pageSize={12}
          empty={
            <EmptyState
              compact
              icon={CalendarDays}
              title={t(`${KEY}.empty`)}
              description={t(`${KEY}.emptyText`)}
            />
          }
        />
      </Card>
      {dialog === "weekdays" && (
        <WeekdaysDialog {...section} ticked={weekdays} onSaved={reload} onClose={close} />
      )}
      {dialog && dialog !== "weekdays" && (
        <PlanDialog companyId={employee.companyId} plan={dialog} onSaved={reload} onClose={close} />
      )}
    </div>
  );
}

export function HolidayTab(profile: Props) {
  const t = useT(texts);
  const { _id: id, companyId, updatedAt } = profile.employee;
  const today = ukToday();
  const leavingDay = leavingDayOf(profile.employee);
  const onDay = leavingDay !== null && leavingDay < today ? leavingDay : today;
  const { data, error, reload } = useLoad(
    async () => {
      const [info, summary] = await Promise.all([
        dataOf(holidayAPI.employeeInfo(companyId, id, { payDate: today })),
        dataOf(holidayAPI.employeeSummary(companyId, id, { onDay })),
      ]);
      return { info, summary };
    },
    [companyId, id, onDay],
    // The record can be edited while this tab is open.
    { view: updatedAt },
  );

  return (
    <DataView data={data} error={error && serverErrorText(error, t)} onRetry={reload}>
      {({ info, summary }) =>
        info ? (
          <HolidayYear {...profile} info={info} summary={summary} reload={reload} />
        ) : (
          <EmptyState icon={CalendarDays} title={t(`${KEY}.noFrequency`)} />
        )
      }
    </DataView>
  );
}
