import type { HolidayFacts, HolidayMethod, PlannedHoliday } from "@quorvex/contracts/holiday";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { Banner } from "@quorvex/ui/Banner";
import { DateInput } from "@quorvex/ui/DateInput";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Dialog } from "@quorvex/ui/Dialog";
import { FailedState } from "@quorvex/ui/EmptyState";
import { FormGrid } from "@quorvex/ui/Form";
import { NumberInput } from "@quorvex/ui/NumberInput";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { useForm } from "@quorvex/ui/useForm.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { holidayAPI } from "../../../shared/api/services/hours.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../../shared/formats/money.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { dataOf } from "../../../shared/state/lists.ts";
import type { SectionProps } from "../parts/sectionProps.ts";
import { texts } from "../texts.ts";
import { holidayLengthText } from "./HolidayCards.tsx";
import { applyHoliday, initialDraft, type PricedHoliday, priceHoliday } from "./holidayDraft.ts";

const PAID_IN_SALARY: readonly (HolidayMethod | null)[] = ["salaryContinues", "fixedAddOn"];
const MODES = ["dates", "days", "hours"] as const;

function HolidayFactsList({ info }: { info: HolidayFacts }) {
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
            all: info.entitlementDays,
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

function Suggestion({ priced: { holiday, price, laterDays } }: { priced: PricedHoliday }) {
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
            label: t("createPayrollModal.holiday.amount"),
            value: formatMoney(holiday.calculated),
            strong: true,
          },
        ]}
      />
    </div>
  );
}

type Props = SectionProps & { onClose: () => void };

function HolidayForm({
  run,
  row,
  facts,
  change,
  onClose,
  info,
}: Props & { info: HolidayFacts & { planned: PlannedHoliday | null } }) {
  const t = useT(texts);
  const period = periodRange(run.paymentDate, info.freq);
  const range = `${formatDate(period.start)} – ${formatDate(period.end)}`;
  const form = useForm(
    () => initialDraft(row, info.planned),
    (draft) => {
      const result = priceHoliday(draft, info, row, period);
      const missing = !result && t(`createPayrollModal.holiday.missing.${draft.mode}`, { range });
      return {
        [draft.mode === "dates" ? "to" : draft.mode]: missing,
        dayHours:
          result?.price.needHours === true && t("createPayrollModal.holiday.missing.dayHours"),
      };
    },
  );
  const { mode } = form.values;
  const priced = priceHoliday(form.values, info, row, period);

  function apply() {
    if (priced) change((latest) => applyHoliday(latest, priced.holiday));
    onClose();
  }

  return (
    <Dialog
      title={`${t("createPayrollModal.holiday.title")}: ${row.name}`}
      description={t.find(`createPayrollModal.holiday.methods.${info.method}`)}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(apply)}
      submitLabel={t("createPayrollModal.holiday.apply")}
    >
      {PAID_IN_SALARY.includes(info.method) && leavingDayOf(facts) && (
        <Banner>
          {t("createPayrollModal.holiday.leaver", {
            add: t("details.addField"),
            item: t("fields.holidayPay"),
          })}
        </Banner>
      )}
      <HolidayFactsList info={info} />
      <SegmentedControl
        label={t("createPayrollModal.holiday.mode")}
        value={mode}
        options={MODES.map((value) => ({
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
          placeholder={info.dayHours?.toString()}
          {...form.field("dayHours")}
        />
      </FormGrid>
      {priced ? (
        <Suggestion priced={priced} />
      ) : (
        <p className="text-sm text-muted">{t("createPayrollModal.holiday.period", { range })}</p>
      )}
    </Dialog>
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
  if (info.data) return <HolidayForm {...props} info={info.data} />;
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
