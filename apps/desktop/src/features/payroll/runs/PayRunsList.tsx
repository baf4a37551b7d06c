import type { PayRunTotals } from "@quorvex/contracts/payRunViews";
import { taxMonth } from "@quorvex/rules/calendar/taxCalendar";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { StatGrid, StatTile } from "@quorvex/ui/StatTile";
import { Banknote } from "lucide-react";
import { type ReactNode, useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { formatMoney, NO_VALUE } from "../../../shared/formats/money.ts";
import type { Load } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { TaxYearSelect } from "../TaxYearSelect.tsx";
import { texts } from "../texts.ts";
import { MonthTabs } from "./MonthTabs.tsx";
import { sumOfRuns, type SummedFigure } from "./runSums.ts";
import { type RunActions, RunsTable } from "./RunsTable.tsx";

type Props = RunActions & {
  load: Load<{ runs: PayRunTotals[]; taxYears: number[] }>;
  year: number;
  onYearChange: (startYear: number) => void;
  /** Offered while the company has no run at all. */
  firstRunAction: ReactNode;
  /** Opens what is due, which also counts allowances and recoveries. */
  onHmrcPayments: () => void;
};

export function PayRunsList({
  load,
  year,
  onYearChange,
  firstRunAction,
  onHmrcPayments,
  ...actions
}: Props) {
  const t = useT(texts);
  const [month, setMonth] = useState<number | null>(null);
  const { runs = [], taxYears = [] } = load.data ?? {};
  const shown = runs.filter(({ payDate }) => month === null || taxMonth(payDate) === month);
  const isPartial = shown.some(({ employerMissing }) => employerMissing);
  const total = (figure: SummedFigure) =>
    load.data && (figure === "gross" || !isPartial)
      ? formatMoney(sumOfRuns(shown, figure))
      : NO_VALUE;

  const empty =
    taxYears.length > 0 ? (
      <EmptyState compact icon={Banknote} title={t("payroll.runs.noneHere")} />
    ) : (
      <EmptyState
        icon={Banknote}
        title={t("payroll.runs.empty")}
        description={t("payroll.runs.emptyText")}
        action={firstRunAction}
      />
    );

  return (
    <div className="flex flex-col gap-5">
      <StatGrid>
        <StatTile label={t("payroll.runs.count")} value={load.data ? shown.length : NO_VALUE} />
        <StatTile label={t("payroll.runs.gross")} value={total("gross")} />
        <StatTile label={t("payroll.runs.employerCost")} value={total("cost")} />
        <StatTile
          label={t("payroll.runs.hmrc")}
          value={total("hmrc")}
          hint={<span className="text-accent-ink">{t("payroll.runs.hmrcHint")}</span>}
          onClick={onHmrcPayments}
        />
      </StatGrid>
      <Card
        flush
        actions={
          <>
            <TaxYearSelect
              label={t("payroll.runs.taxYear")}
              years={taxYears}
              value={year}
              onChange={(chosen) => {
                setMonth(null);
                onYearChange(chosen);
              }}
            />
            <MonthTabs
              value={month}
              withRuns={new Set(runs.map(({ payDate }) => taxMonth(payDate)))}
              onChange={setMonth}
            />
          </>
        }
      >
        <DataView
          data={load.data && shown}
          error={serverErrorText(load.error, t)}
          onRetry={load.reload}
          empty={empty}
        >
          {(rows) => <RunsTable key={month} runs={rows} {...actions} />}
        </DataView>
      </Card>
    </div>
  );
}
