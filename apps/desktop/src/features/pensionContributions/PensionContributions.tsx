import type {
  PendingContribution,
  ProviderPayment,
} from "@quorvex/contracts/api/pensionContributions";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { yearPaidNext } from "@quorvex/rules/rti/epsCalendar";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page } from "@quorvex/ui/Page";
import { StatGrid, StatTile } from "@quorvex/ui/StatTile";
import { CircleCheck, Hourglass, PiggyBank, Users } from "lucide-react";
import { useState } from "react";
import { useParams } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { formatMoney } from "../../shared/formats/money.ts";
import { formatNumber } from "../../shared/formats/numbers.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { CompanyYearHeader } from "../payroll/CompanyYearHeader.tsx";
import { BatchPaymentDialog } from "./BatchPaymentDialog.tsx";
import { nameOf, unpaidOf } from "./contributionRows.ts";
import { ContributionsTable } from "./ContributionsTable.tsx";
import { texts } from "./texts.ts";
import { useContributions } from "./useContributions.ts";

export default function PensionContributions() {
  const t = useT(texts);
  const { companyId = "" } = useParams();
  const today = ukToday();
  const [chosenYear, setYear] = useState<number>();
  const year = chosenYear ?? yearPaidNext(today);
  const [ticked, setTicked] = useState<ReadonlySet<string>>(new Set());
  const [paying, setPaying] = useState<PendingContribution | "selected">();
  const { totals, rows, error, isPaying, reload, markPaid, paySelected } = useContributions(
    companyId,
    year,
  );
  // In April last year's contributions are due next, unless there were none.
  const isYearBefore = chosenYear === undefined && year !== taxYearOf(today).startYear;
  if (isYearBefore && totals?.totalContributions === 0) setYear(taxYearOf(today).startYear);
  const selected = rows?.filter(({ _id }) => ticked.has(idText(_id))) ?? [];
  const close = () => setPaying(undefined);

  async function pay(payment: ProviderPayment) {
    if (
      !(await paySelected.attempt(
        selected.map(({ _id }) => idText(_id)),
        payment,
      ))
    )
      return;
    setTicked(new Set());
    close();
  }

  return (
    <Page>
      <CompanyYearHeader
        title={t("pensionContributions.title")}
        companyId={companyId}
        year={year}
        onYearChange={setYear}
      />
      <StatGrid>
        <StatTile
          icon={PiggyBank}
          label={t("pensionContributions.stats.total")}
          value={formatMoney(totals?.totalContributions)}
        />
        <StatTile
          icon={CircleCheck}
          tone="success"
          label={t("pensionContributions.stats.paid")}
          value={formatMoney(totals?.totalPaid)}
        />
        <StatTile
          icon={Hourglass}
          tone="warning"
          label={t("pensionContributions.stats.unpaid")}
          value={formatMoney(totals?.totalUnpaid)}
        />
        <StatTile
          icon={Users}
          label={t("pensionContributions.stats.employees")}
          value={formatNumber(totals?.employeeCount.length, 0)}
        />
      </StatGrid>
      <Card
        flush
        title={t("pensionContributions.unpaidTitle")}
        description={t("pensionContributions.unpaidText")}
        actions={
          <Button
            variant="primary"
            disabled={selected.length === 0 || isPaying}
            onClick={() => setPaying("selected")}
          >
            {t("pensionContributions.batch.open", { count: selected.length })}
          </Button>
        }
      >
        <DataView
          data={isYearBefore && !totals ? undefined : rows}
          error={serverErrorText(error, t)}
          onRetry={reload}
          empty={
            <EmptyState
              icon={PiggyBank}
              title={t("pensionContributions.empty", { taxYear: formatTaxYear(year) })}
              description={t("pensionContributions.emptyText")}
            />
          }
        >
          {(loaded) => (
            <ContributionsTable
              rows={loaded}
              selected={ticked}
              onSelect={setTicked}
              isPaying={isPaying}
              onMarkPaid={setPaying}
            />
          )}
        </DataView>
      </Card>
      {paying === "selected" && (
        <BatchPaymentDialog
          count={selected.length}
          amount={sumPounds(selected.map(unpaidOf))}
          onPay={pay}
          onClose={close}
        />
      )}
      {paying && paying !== "selected" && (
        <ConfirmDialog
          title={t("pensionContributions.confirmMarkPaid.title")}
          message={t("pensionContributions.confirmMarkPaid.message", {
            name: nameOf(paying),
            amount: formatMoney(unpaidOf(paying)),
          })}
          cancelLabel={t("pensionContributions.confirmMarkPaid.cancel")}
          confirmLabel={t("pensionContributions.confirmMarkPaid.confirm")}
          onConfirm={() => markPaid.attempt(paying).then(close)}
          onClose={close}
        />
      )}
    </Page>
  );
}
