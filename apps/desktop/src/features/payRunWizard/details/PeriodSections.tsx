/** The questions about which days a payment covers. */
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { formatPeriodLabel, formatPeriodRange } from "@quorvex/rules/calendar/periodLabels";
import { deferLeavingDate } from "@quorvex/rules/employment/leavingDate";
import { isTooFarAhead } from "@quorvex/rules/rti/daysAhead";
import {
  irregularPeriod,
  type IrregularPeriod,
  previousPaymentFor,
} from "@quorvex/rules/pay/irregularPay";
import { Banner } from "@quorvex/ui/Banner";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { cn } from "@quorvex/ui/cn.ts";
import { DateInput } from "@quorvex/ui/DateInput";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { coverageOfRow, withPeriodsCovered } from "../payment/coverage.ts";
import { type T, texts } from "../texts.ts";
import { PanelSection } from "../parts/PanelSection.tsx";
import { upcomingLeavingDay } from "./rowMarks.ts";
import type { SectionProps } from "../parts/sectionProps.ts";

export function CoverageChoice({ run, row, facts, change }: SectionProps) {
  const t = useT(texts);
  const coverage = coverageOfRow(row, facts, run.paymentDate);
  if (!coverage) return null;
  const { current, missed, maxPeriodsCovered: total, priorYearMissed } = coverage;
  const [first, last] = [missed[0], missed.at(-1)];
  const gap = first &&
    last && {
      count: missed.length,
      range: formatPeriodRange({ ...first, end: last.end }, t.language),
      payday: formatDate(coverage.missedPayday),
      next: formatDate(coverage.nextPayday),
    };
  return (
    <>
      {gap && !coverage.allowMulti && (
        <Banner title={t("createPayrollModal.coverage.singleOnlyShort", gap)}>
          {t.find(`createPayrollModal.coverage.why.${coverage.reason}`, gap) ??
            t("createPayrollModal.coverage.why.tooMany", gap)}
        </Banner>
      )}
      {gap && coverage.allowMulti && (
        <RadioGroup
          label={t("createPayrollModal.coverage.title")}
          hint={
            row.periodsCovered > 1
              ? t(
                  `createPayrollModal.coverage.${row.salaryType === "fixed" ? "splitNote" : "splitNoteHourly"}`,
                  { total },
                )
              : undefined
          }
          value={row.periodsCovered > 1 ? "withMissed" : "single"}
          options={[
            {
              value: "single",
              label: t("createPayrollModal.coverage.single", {
                label: formatPeriodLabel(current, t.language),
              }),
            },
            {
              value: "withMissed",
              label: t("createPayrollModal.coverage.withMissed", { ...gap, total }),
            },
          ]}
          onChange={(choice) =>
            change((latest) =>
              withPeriodsCovered(
                latest,
                facts,
                run.paymentDate,
                choice === "withMissed" ? total : 1,
              ),
            )
          }
        />
      )}
      {priorYearMissed > 0 && (
        <Banner title={t("createPayrollModal.coverage.priorYearShort", { count: priorYearMissed })}>
          {t("createPayrollModal.coverage.priorYearWhy")}
        </Banner>
      )}
    </>
  );
}

function earningsPeriodText(
  { earningsPeriod: { defaulted, kind, n, days } }: IrregularPeriod,
  t: T,
): string {
  return defaulted
    ? t("createPayrollModal.irregular.defaultWeek")
    : t(`createPayrollModal.irregular.period.${kind}`, { n, days });
}

export function IrregularDates({ run: { paymentDate: payDay }, row, facts, change }: SectionProps) {
  const t = useT(texts);
  const freq = normaliseFreq(facts.payrollType);
  if (freq !== "IR" && freq !== "IO") return null;
  const entered = row.irregularDates ?? {};
  const period = irregularPeriod({
    freq,
    payDay,
    employee: facts,
    entered,
    ...previousPaymentFor(facts.recentPayrolls, facts, payDay),
  });
  if (!period) return null;
  const heading = freq === "IR" ? "covered" : "employment";
  const workedOut = { from: period.from ?? "", to: period.to ?? (freq === "IO" ? payDay : "") };
  return (
    <PanelSection
      title={t(`createPayrollModal.irregular.${heading}Label`)}
      help={t(`createPayrollModal.irregular.${heading}Why`)}
    >
      <div className="flex flex-wrap items-end gap-3">
        {(["from", "to"] as const).map((side) => (
          <DateInput
            key={side}
            size="sm"
            className="w-36"
            label={t(`createPayrollModal.irregular.${side}`)}
            placeholder={side === "to" ? formatDate(payDay) : undefined}
            value={entered[side] ?? workedOut[side]}
            onChange={(day) => change({ irregularDates: { ...entered, [side]: day } })}
          />
        ))}
        <p className={cn("leading-7", period.problem ? "text-danger" : "text-muted")}>
          {period.problem
            ? t(`createPayrollModal.irregular.problem.${period.problem}`)
            : earningsPeriodText(period, t)}
        </p>
      </div>
    </PanelSection>
  );
}

export function LeavingChoice({ run: { paymentDate, today }, row, facts, change }: SectionProps) {
  const t = useT(texts);
  if (row.pal) {
    return (
      <RadioGroup
        label={t("createPayrollModal.pal.type")}
        value={row.pal.type}
        options={(["irregular", "regular"] as const).map((value) => ({
          value,
          label: t(`createPayrollModal.pal.${value}`),
          description: t(`createPayrollModal.pal.${value}Why`),
        }))}
        onChange={(value) =>
          change({ pal: { type: value === "regular" ? "regular" : "irregular" } })
        }
      />
    );
  }
  const leavingDay = upcomingLeavingDay(row, facts, paymentDate);
  if (leavingDay === null) return null;
  const date = formatDate(leavingDay);
  const isTooFar = isTooFarAhead(leavingDay, today);
  const checked = row.finalPayment === true && !isTooFar;
  const note = isTooFar
    ? "tooFar"
    : checked && deferLeavingDate(leavingDay, paymentDate)
      ? "deferred"
      : "why";
  return (
    <Checkbox
      label={t("createPayrollModal.finalPayment.label", { date })}
      hint={t(`createPayrollModal.finalPayment.${note}`, { date })}
      checked={checked}
      disabled={isTooFar}
      onChange={(finalPayment) => change({ finalPayment })}
    />
  );
}
