import type { HolidayFacts, PlannedHoliday } from "@quorvex/contracts/holiday";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { planWithoutSickDays } from "@quorvex/rules/holiday/holidayPlans";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { DateInput } from "@quorvex/ui/DateInput";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Dialog } from "@quorvex/ui/Dialog";
import { FailedState } from "@quorvex/ui/EmptyState";
import { FormError, FormGrid } from "@quorvex/ui/Form";
import { NumberInput } from "@quorvex/ui/NumberInput";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { holidayAPI } from "../../../shared/api/services/hours.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../../shared/formats/money.ts";
import { daysDue, takenElsewhereText, withoutDaysText } from "../../../shared/holiday/daysDue.ts";
import { texts as holidayTexts } from "../../../shared/holiday/texts.ts";
import { fewerDaysText, firstWeekdays } from "../../../shared/holiday/workingWeek.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { dataOf } from "../../../shared/state/lists.ts";
import { useHealthEdit } from "../../employeeForms/useHealthEdit.tsx";
import { Weekdays } from "../../statutoryForms/AbsenceCard.tsx";
import { texts as statutoryTexts } from "../../statutoryForms/texts.ts";
import type { SectionProps } from "../parts/sectionProps.ts";
import type { Facts } from "../payment/runRow.ts";
import { texts } from "../texts.ts";
import { holidayLengthText } from "./HolidayCards.tsx";
import {
  applyHoliday,
  asksForKind,
  bothLengths,
  type HolidayDraft,
  holidayPeriod,
  initialDraft,
  leftOutHoliday,
  losesPlan,
  mayLackExtras,
  type PricedHoliday,
  priceHoliday,
  sickDaysIn,
  withKind,
} from "./holidayDraft.ts";
import { tooManyTaken } from "./tooManyTaken.ts";
import { longerDayOf, uncountedWeekday, withWeekdays } from "./workingWeek.ts";

const MODES = ["dates", "days", "hours"] as const;

function HolidayFactsList({ info, facts }: { info: HolidayFacts; facts: Facts }) {
  const t = useT(texts);
  const { start, end } = info.leaveYear;
  return (
    <DescriptionList
      columns={3}
      items={[
        {
          label: t("createPayrollModal.holiday.leaveYear"),
          value: start ? (
            <span className="text-sm whitespace-nowrap">
              {formatDate(start)} – {formatDate(end)}
            </span>
          ) : (
            NO_VALUE
          ),
        },
        {
          label: t("createPayrollModal.holiday.taken"),
          value: t("createPayrollModal.holiday.takenOf", {
            taken: info.taken.days,
            all: daysDue(info, facts),
          }),
        },
        {
          label: t("createPayrollModal.holiday.avgWeek"),
          value: info.avgWeekHours ? info.avgWeekHours.toFixed(2) : NO_VALUE,
        },
      ]}
    />
  );
}

function Suggestion({
  priced: { holiday, price, earlierDays, laterDays },
  lacksExtras,
  payBefore,
  tooMany,
}: {
  priced: PricedHoliday;
  lacksExtras: boolean;
  /** The holiday pay that the payment has now. */
  payBefore: number | null;
  tooMany: ReturnType<typeof tooManyTaken>;
}) {
  const t = useT(texts);
  const { hourly, floor, salaryShare } = holiday;
  return (
    <div className="flex flex-col gap-2 rounded-lg bg-sunken px-4 py-3">
      <DescriptionList
        items={[
          {
            label: t("createPayrollModal.holiday.inThisPayment"),
            value: holidayLengthText(holiday, t),
          },
          laterDays > 0 && {
            label: t("createPayrollModal.holiday.later"),
            value: t("createPayrollModal.holiday.dayCount", { count: laterDays }),
          },
          typeof hourly === "number" && {
            label: t(`createPayrollModal.holiday.rate.${floor ?? "plain"}`),
            value: formatMoney(hourly),
          },
          price.split !== undefined && {
            label: t("createPayrollModal.holiday.withoutExtras"),
            value: t("createPayrollModal.holiday.dayCount", { count: price.split.daysWithout }),
          },
          salaryShare !== undefined && {
            label: t("createPayrollModal.holiday.salaryShare"),
            value: formatMoney(salaryShare),
          },
          {
            label:
              payBefore && holiday.calculated
                ? t("createPayrollModal.holiday.newAmount", { before: formatMoney(payBefore) })
                : t("createPayrollModal.holiday.amount"),
            value: formatMoney(holiday.calculated),
            strong: true,
          },
        ]}
      />
      {earlierDays > 0 && (
        <p className="text-sm text-warning">
          {t("createPayrollModal.holiday.earlier", { count: earlierDays })}
        </p>
      )}
      {tooMany && (
        <p className="text-sm text-warning">{t("createPayrollModal.holiday.tooMany", tooMany)}</p>
      )}
      {lacksExtras && (
        <p className="text-sm text-warning">{t("createPayrollModal.holiday.regularExtras")}</p>
      )}
    </div>
  );
}

type Props = SectionProps & { onClose: () => void };

function HolidayForm({
  run,
  worked,
  row,
  facts,
  change,
  onClose,
  info,
  reload,
}: Props & { info: HolidayFacts & { planned: PlannedHoliday | null }; reload: () => void }) {
  const t = useT(texts);
  const tHoliday = useT(holidayTexts);
  const dayNames = useT(statutoryTexts)("weekdays");
  const period = holidayPeriod(row, facts, periodRange(run.paymentDate, info.freq));
  const range = `${formatDate(period.start)} – ${formatDate(period.end)}`;
  const [isKindAsked] = useState(() => asksForKind(info, worked));
  const [tickedAtFirst] = useState(() => firstWeekdays(info, facts));
  // Hours at an hourly rate need no weekdays.
  const needsWeekdays = ({ mode }: HolidayDraft) => mode !== "hours" || !info.hourly;
  const infoFor = (draft: HolidayDraft) =>
    draft.weekdays.length > 0 || needsWeekdays(draft)
      ? withWeekdays(info, draft.weekdays, facts)
      : info;
  const priceOf = (draft: HolidayDraft) => priceHoliday(draft, infoFor(draft), facts, row, period);
  const sickDaysOf = (draft: HolidayDraft) =>
    sickDaysIn(draft, infoFor(draft), facts, period).length;
  const form = useForm(
    () => ({ ...initialDraft(row, info.planned, info, isKindAsked), weekdays: tickedAtFirst }),
    (draft) => {
      if (draft.kind === null) return { kind: t("createPayrollModal.holiday.missing.kind") };
      if (draft.weekdays.length === 0 && needsWeekdays(draft)) {
        return { weekdays: t("createPayrollModal.holiday.missing.weekdays") };
      }
      const result = priceOf(draft);
      const reason = sickDaysOf(draft) > 0 ? "sick" : draft.mode;
      const missing = result
        ? draft.kind === "owed" &&
          !info.annualSalary &&
          t("createPayrollModal.holiday.missing.salary", {
            add: t("details.addField"),
            item: t("fields.holidayPay"),
          })
        : t(`createPayrollModal.holiday.missing.${reason}`, { range });
      return {
        [draft.mode === "dates" ? "to" : draft.mode]: missing,
        dayHours:
          result?.price.needHours === true && t("createPayrollModal.holiday.missing.dayHours"),
      };
    },
  );
  const { mode, weekdays, kind } = form.values;
  const shownInfo = infoFor(form.values);
  const longerDay =
    mode === "hours" || form.values.dayHours !== null
      ? null
      : longerDayOf(shownInfo, weekdays, facts);
  const withoutDays = withoutDaysText(info, facts, tHoliday);
  const paydays = [...facts.recentPayrolls.map(({ paymentDate }) => paymentDate), run.paymentDate];
  const takenElsewhere = takenElsewhereText(info, facts, paydays, tHoliday);
  const isOwed = kind === "owed";
  const priced = priceOf(form.values);
  const sickDays = sickDaysOf(form.values);
  const plan = info.planned && planWithoutSickDays(info.planned, facts);
  const leftOut = priced && leftOutHoliday(form.values, priced, row, plan);
  const both = leftOut && bothLengths(priced, leftOut);
  const fewerDays = fewerDaysText(info, weekdays, tHoliday);
  const { error: weekdaysError, ...weekdaysField } = form.field("weekdays");
  const uncounted = uncountedWeekday(form.values, info, facts);
  const recordEdit = useHealthEdit({
    companyId: run.companyId,
    payday: run.paymentDate,
    onDone(_id, saved) {
      if (saved === false) return;
      reload();
      void run.refresh();
    },
  });
  const methodText = t.find(`createPayrollModal.holiday.methods.${info.method}`);
  const apply = useAction(
    async () => {
      // Whoever leaves the day unticked has answered, and isn't asked again.
      if (uncounted !== null || weekdays.join() !== tickedAtFirst.join()) {
        const statutorySickPay = { qualifyingDays: weekdays };
        await employeesAPI.updateStatutorySickPay(row.id, { statutorySickPay });
        await run.refresh();
      }
      if (priced) change((latest) => applyHoliday(latest, priced.holiday));
      onClose();
    },
    { onError: "inline" },
  );

  return (
    <>
      <Dialog
        title={`${t(`createPayrollModal.holiday.${row.holiday ? "change" : "title"}`)}: ${row.name}`}
        description={isKindAsked ? undefined : methodText}
        onClose={onClose}
        isChanged={form.isChanged}
        onSubmit={form.submit(() => apply.attempt())}
        submitLabel={t(`createPayrollModal.holiday.${row.holiday ? "change" : "apply"}`)}
      >
        <FormError>{weekdaysError ?? (apply.error && serverErrorText(apply.error, t))}</FormError>
        <HolidayFactsList info={info} facts={facts} />
        {takenElsewhere && <p className="text-sm text-muted">{takenElsewhere}</p>}
        {withoutDays && <p className="text-sm text-muted">{withoutDays}</p>}
        {isKindAsked && (
          <RadioGroup
            {...form.field("kind")}
            label={t("createPayrollModal.holiday.kind.title")}
            options={[
              {
                value: "taken",
                label: t("createPayrollModal.holiday.kind.taken"),
                description: methodText,
              },
              {
                value: "owed",
                label: t("createPayrollModal.holiday.kind.owed"),
                description: t("createPayrollModal.holiday.kind.owedWhy"),
              },
            ]}
            onChange={(chosen) => form.reset(withKind(form.values, chosen, row))}
          />
        )}
        <SegmentedControl
          label={t("createPayrollModal.holiday.mode")}
          value={mode}
          options={MODES.filter((value) => !isOwed || value !== "dates").map((value) => ({
            value,
            label: t(`createPayrollModal.holiday.modes.${value}`),
          }))}
          onChange={(value) => form.set("mode", value)}
        />
        <FormGrid columns={3}>
          {mode === "dates" && (
            <DateInput label={t("createPayrollModal.holiday.from")} {...form.field("from")} />
          )}
          {mode === "dates" && (
            <DateInput label={t("createPayrollModal.holiday.to")} {...form.field("to")} />
          )}
          {mode !== "dates" && (
            <NumberInput
              key={mode}
              label={t(`createPayrollModal.holiday.modes.${mode}`)}
              {...form.field(mode)}
            />
          )}
          <NumberInput
            label={t("createPayrollModal.holiday.dayHours")}
            placeholder={shownInfo.dayHours?.toString()}
            {...form.field("dayHours")}
          />
        </FormGrid>
        {longerDay !== null && (
          <Banner
            tone="warning"
            actions={
              <Button size="sm" onClick={() => form.set("dayHours", longerDay)}>
                {t("createPayrollModal.holiday.useDay", { hours: longerDay })}
              </Button>
            }
          >
            {t("createPayrollModal.holiday.shortDay", {
              average: shownInfo.dayHours ?? 0,
              usual: longerDay,
            })}
          </Banner>
        )}
        {!facts.offPayrollWorker && (
          <div>
            <Weekdays label={t("createPayrollModal.holiday.weekdays")} {...weekdaysField} />
            {uncounted === null ? (
              <p className="mt-1.5 text-xs text-muted">
                {t("createPayrollModal.holiday.weekdaysHint")}
              </p>
            ) : (
              <p className="mt-1.5 text-sm text-warning">
                {t("createPayrollModal.holiday.uncounted", {
                  day: dayNames[uncounted] ?? "",
                })}
              </p>
            )}
          </div>
        )}
        {fewerDays && (
          <Banner
            tone="warning"
            actions={
              <Button
                size="sm"
                onClick={() => void recordEdit.openEdit({ _id: row.id }, { field: "holidayDays" })}
              >
                {t("common.edit")}
              </Button>
            }
          >
            {fewerDays}
          </Banner>
        )}
        {sickDays > 0 && (
          <p className="text-sm text-warning">
            {t("createPayrollModal.holiday.sickDays", { count: sickDays })}
          </p>
        )}
        {losesPlan(form.values, row, period) && (
          <p className="text-sm text-warning">
            {t("createPayrollModal.holiday.losesPlan", { end: formatDate(period.end) })}
          </p>
        )}
        {leftOut && (
          <Banner
            tone="warning"
            actions={
              both && (
                <Button size="sm" onClick={() => form.reset({ ...form.values, ...both })}>
                  {t("createPayrollModal.holiday.payBoth", { length: holidayLengthText(both, t) })}
                </Button>
              )
            }
          >
            {t("createPayrollModal.holiday.leftOut", { holiday: holidayLengthText(leftOut, t) })}
          </Banner>
        )}
        {priced ? (
          <Suggestion
            priced={priced}
            lacksExtras={mayLackExtras(info, facts)}
            payBefore={row.holidayPay}
            tooMany={tooManyTaken(priced, shownInfo, facts)}
          />
        ) : (
          <p className="text-sm text-muted">{t("createPayrollModal.holiday.period", { range })}</p>
        )}
      </Dialog>
      {recordEdit.dialogs}
    </>
  );
}

export function AddHolidayPanel(props: Props) {
  const t = useT(texts);
  const {
    run: { companyId, paymentDate: payDate },
    row,
    onClose,
  } = props;
  const info = useLoad(
    () => dataOf(holidayAPI.employeeInfo(companyId, row.id, { payDate })),
    [companyId, row.id, payDate],
  );
  if (info.data) return <HolidayForm {...props} info={info.data} reload={info.reload} />;
  const problem =
    info.status === "empty"
      ? t("createPayrollModal.payFrequencyMissingWhy")
      : serverErrorText(info.error, t);
  return (
    <Dialog title={`${t("createPayrollModal.holiday.title")}: ${row.name}`} onClose={onClose}>
      {info.status === "loading" ? (
        <SkeletonRows rows={4} />
      ) : (
        <FailedState compact message={problem} onRetry={info.reload} />
      )}
    </Dialog>
  );
}
