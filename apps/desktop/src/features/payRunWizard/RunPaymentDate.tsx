import { daysBetween } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { DateInput } from "@quorvex/ui/DateInput";
import { focusUnreadable } from "@quorvex/ui/formState.ts";
import { Tooltip } from "@quorvex/ui/Tooltip";
import { CalendarClock } from "lucide-react";
import { useMemo } from "react";
import { formatDate } from "../../shared/formats/dates.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { payByBefore } from "./run/closedBanks.ts";
import { betterPayday, farPayday, paydayRange } from "./run/paydays.ts";
import { paydayMoved } from "./run/runState.ts";
import type { PayrollRun } from "./run/usePayrollRun.ts";
import { texts } from "./texts.ts";

export function RunPaymentDate({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const confirm = useConfirm();
  const { paymentDate, today, data, chosen } = run;
  const { start, end } = useMemo(() => paydayRange(data.employees, data.rates), [data]);
  const { better, payBy } = useMemo(() => {
    const people = chosen.map(({ facts }) => facts);
    return {
      better: betterPayday(data.employees, people, paymentDate, today),
      payBy: payByBefore(data.employees, people, paymentDate, today),
    };
  }, [data, chosen, paymentDate, today]);

  async function change(day: string) {
    const far = day === paymentDate ? null : farPayday(day, today);
    const isWanted =
      !far ||
      (await confirm({
        title: t("farDate.title", { date: formatDate(day) }),
        message: t(`farDate.${far}`, {
          days: Math.abs(daysBetween(today, day)),
          taxYear: formatTaxYear(taxYearOf(day).startYear),
        }),
        confirmLabel: t("farDate.confirm"),
      }));
    if (isWanted) run.dispatch(paydayMoved, day);
  }

  return (
    <div className="flex flex-col gap-1.5">
      {/* A message under the date leaves the rest of the line where it is. */}
      <div className="flex flex-wrap items-start gap-2.5">
        {run.isLate && (
          <span
            title={t("createPayrollModal.lateReasonDialog.hint")}
            className="flex h-9 items-center"
          >
            <Badge tone="warning" icon={CalendarClock}>
              {t("late.mark")}
            </Badge>
          </span>
        )}
        <span className="flex h-9 items-center gap-1 text-sm font-medium">
          {t("createPayrollModal.paymentDate")}
          <Tooltip
            content={t("createPayrollModal.paymentDateHint")}
            fieldOf={(trigger) => trigger.parentElement?.nextElementSibling?.querySelector("input")}
          />
        </span>
        <DateInput
          label={t("createPayrollModal.paymentDate")}
          hideLabel
          className="w-36"
          value={paymentDate}
          min={start}
          max={end}
          refuse={(day) =>
            (day < start || day > end) &&
            t("createPayrollModal.paymentDateOutside", {
              start: formatDate(start),
              end: formatDate(end),
            })
          }
          // Until the text is a payday, the run keeps the last one, and the form can't go on.
          onChange={(day) => day && void change(day)}
          onKeyDown={(event) => {
            if (event.key !== "Enter") return;
            event.preventDefault();
            focusUnreadable(event.currentTarget.parentElement);
          }}
        />
        <span className="flex h-9 items-center">
          <Badge>{formatTaxYear(taxYearOf(paymentDate).startYear)}</Badge>
        </span>
      </div>
      {payBy && (
        <p className="text-xs text-muted">
          {t("createPayrollModal.closedBanks", { payBy: formatDate(payBy) })}
        </p>
      )}
      {better && (
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1 text-xs text-muted">
          {t(`createPayrollModal.${better.reason}Payday`, {
            date: formatDate(better.day),
            next: better.reason === "missed" ? formatDate(better.next) : "",
          })}
          {better.day !== paymentDate && (
            <Button size="sm" onClick={() => void change(better.day)}>
              {t("createPayrollModal.usePayday", { date: formatDate(better.day) })}
            </Button>
          )}
        </p>
      )}
    </div>
  );
}
