import { sumPounds } from "@quorvex/rules/money/pounds";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import { cn } from "@quorvex/ui/cn.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type T, texts } from "../texts.ts";
import { type RowSummary, shownOf } from "../payment/rowSummary.ts";

type Line = readonly [label: string, pounds: number | null];

/** Lines of zero are left out; the total always shows. */
function Lines({ title, rows, total }: { title: string; rows: Line[]; total: Line }) {
  const line = ([label, pounds]: Line, className?: string) => (
    <div key={label} className={cn("flex justify-between gap-4 py-0.5", className)}>
      <dt>{label}</dt>
      <dd className="whitespace-nowrap tabular-nums">{formatMoney(pounds)}</dd>
    </div>
  );
  return (
    <div>
      <p className="mb-1 text-xs font-semibold text-muted">{title}</p>
      <dl>
        {rows.filter(([, pounds]) => pounds !== 0).map((row) => line(row))}
        {line(total, "mt-1 border-t pt-1.5 font-semibold")}
      </dl>
    </div>
  );
}

function basicPayLabel({ hours }: RowSummary, t: T): string {
  return hours
    ? t("breakdown.hoursAt", { hours: hours.count, rate: formatMoney(hours.rate) })
    : t("breakdown.basic");
}

function payLines(summary: RowSummary, sickDaysOff: string | undefined, t: T): Line[] {
  const deduction = t("sspCards.deduction");
  return [
    [basicPayLabel(summary, t), summary.basicPay],
    ...ADDITIONAL_FIELD_KEYS.map((key): Line => [t(`fields.${key}`), summary.extras[key] ?? 0]),
    [sickDaysOff ? `${deduction} (${sickDaysOff})` : deduction, -summary.sickDeduction],
    ["SSP", summary.sspPeriod],
    ...summary.statutoryLines.map(({ code, amount }): Line => [code, amount]),
    [t("breakdown.benefits"), summary.benefitsTotalForTaxAndNIC],
    [t("breakdown.otherPay"), sumPounds([summary.grossSalaryForTax, -shownOf(summary)])],
  ];
}

function grossToNetLines(summary: RowSummary, t: T): Line[] {
  const lines: Line[] = [
    [t(summary.incomeTax < 0 ? "breakdown.taxRefund" : "breakdown.incomeTax"), -summary.incomeTax],
    [t("breakdown.ni"), -summary.nino],
    [t("breakdown.pension"), -summary.pension],
    [t("breakdown.studentLoan"), -summary.student],
    [t("breakdown.pgLoan"), -summary.pgLoan],
    [t("breakdown.arrears"), summary.arrears],
    [t("breakdown.arrearsTax"), -summary.arrearsTax],
    [t("createPayrollModal.adjustments.nonTaxOrNIC"), summary.nonTaxOrNIC],
    [t("createPayrollModal.adjustments.fromNetPay"), -summary.fromNetPay],
    [t("createPayrollModal.adjustments.payrollGiving"), -summary.payrollGiving],
  ];
  // Benefits in kind are part of the gross pay, but aren't paid out.
  const notPaidOut = sumPounds([
    summary.grossSalaryForTax,
    ...lines.map(([, pounds]) => pounds ?? 0),
    -summary.netSalary,
  ]);
  return [...lines, [t("breakdown.notPaidOut"), -notPaidOut]];
}

interface Props {
  summary: RowSummary;
  /** Which days the deduction for sick days is for. */
  sickDaysOff?: string | undefined;
  /** Why the tax is higher than the user may expect. */
  taxNote?: string | null | undefined;
}

export function RowBreakdown({ summary, sickDaysOff, taxNote }: Props) {
  const t = useT(texts);
  return (
    <div className="@container">
      <div className="grid gap-x-10 gap-y-4 text-sm @2xl:grid-cols-3">
        <Lines
          title={t("breakdown.pay")}
          rows={payLines(summary, sickDaysOff, t)}
          total={[t("createPayrollPage.kpi.gross"), summary.grossSalaryForTax]}
        />
        <Lines
          title={t("breakdown.deductions")}
          rows={grossToNetLines(summary, t)}
          total={[t("createPayrollPage.kpi.net"), summary.netSalary]}
        />
        <Lines
          title={t("breakdown.employer")}
          rows={[
            [t("createPayrollPage.kpi.gross"), summary.grossSalaryForTax],
            [t("breakdown.arrears"), summary.arrears],
            [t("createPayrollPage.kpi.employerNi"), summary.employerNIC],
            [t("breakdown.employerPension"), summary.employerPension],
          ]}
          total={[t("breakdown.cost"), summary.totalEmployerCost]}
        />
      </div>
      {taxNote && <p className="mt-3 max-w-prose text-sm text-muted">{taxNote}</p>}
    </div>
  );
}
