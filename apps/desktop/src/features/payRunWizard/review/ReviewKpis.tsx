import { ukToday } from "@quorvex/rules/calendar/days";
import { payeDueDate, taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { cn } from "@quorvex/ui/cn.ts";
import { formatLongDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { RunTotals } from "../run/runTotals.ts";
import type { ReviewRun } from "./reviewRun.ts";

export function ReviewKpis({ run, totals }: { run: ReviewRun; totals: RunTotals }) {
  const t = useT(texts);
  const closedYear = run.paymentDate && taxYearStartOf(run.paymentDate) - 1;
  const arrearsDue = closedYear && payeDueDate(closedYear, 12);
  const ofEmployer = (pounds: number) => formatMoney(totals.employerMissing ? null : pounds);
  const figures = [
    ["employees", String(run.payrollDetails.length)],
    ["gross", formatMoney(totals.gross)],
    ["tax", formatMoney(totals.tax)],
    ["ni", formatMoney(totals.niAmount)],
    ["employerNi", ofEmployer(totals.employerNi)],
    ["pension", formatMoney(totals.pension)],
    ["net", formatMoney(totals.net)],
    ["hmrc", ofEmployer(totals.hmrc)],
  ] as const;
  return (
    <div>
      <dl className="grid grid-cols-2 gap-px overflow-hidden rounded-xl border bg-line shadow-card @2xl:grid-cols-4">
        {figures.map(([name, value]) => (
          <div key={name} className="bg-surface px-5 py-3">
            <dt className="text-xs font-medium text-muted">{t(`createPayrollPage.kpi.${name}`)}</dt>
            <dd
              className={cn(
                "text-lg font-bold tabular-nums",
                (name === "net" || name === "hmrc") && "text-accent-ink",
              )}
            >
              {value}
            </dd>
          </div>
        ))}
      </dl>
      <p className="mt-1.5 px-1 text-xs text-muted">
        {totals.class1A !== 0 &&
          `${t("createPayrollPage.kpi.class1A", { class1A: formatMoney(totals.class1A) })} `}
        {t("createPayrollPage.kpi.hmrcNote")}
      </p>
      {arrearsDue && totals.arrearsTax > 0 && (
        <p className="mt-1.5 px-1 text-sm">
          {t(`createPayrollPage.kpi.${ukToday() > arrearsDue ? "arrearsTaxLate" : "arrearsTax"}`, {
            year: formatTaxYear(closedYear),
            due: formatLongDate(arrearsDue, t.language),
          })}
        </p>
      )}
    </div>
  );
}
