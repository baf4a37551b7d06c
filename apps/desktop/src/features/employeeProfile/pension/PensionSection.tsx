/*
 * Shows an employee's pension contributions with totals, filters, pages and the dialogs that
 * record payments. The view state holds the filters and the page together; it is sent with each
 * load, and the answer feeds the totals, the table and the page control. A separate state says
 * which payment dialog is open, and a successful payment reloads the list. When the opening tax
 * year turns out to have no contributions, the section moves on to the current one.
 */
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Switch } from "@quorvex/ui/Switch";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Pagination } from "@quorvex/ui/Pagination";
import { StatGrid, StatTile } from "@quorvex/ui/StatTile";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { pensionContributionsAPI } from "../../../shared/api/services/benefits.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { SectionProps } from "../profile.ts";
import type { ContributionRow, ContributionSummary } from "@quorvex/contracts/pensionContribution";
import { PiggyBank } from "lucide-react";
import { BatchPaymentModal } from "./BatchPaymentModal.tsx";
import { defaultFilters, type Filters, getTaxYearOptions, isFiltered } from "./contributions.ts";
import { MarkAsPaidModal } from "./MarkAsPaidModal.tsx";
import { PensionContributionTable } from "./PensionContributionTable.tsx";

const KEY = "employeeProfile.pension";
const PAGE_SIZE = 10;
/**
 * The statuses on offer in the filter, which puts "all" before them. The table can show others
 * too, such as failed.
 */
const STATUSES = ["pending", "partial", "paid"] as const;

/**
 * The first three tiles are money. The last is shown as a plain number, so it isn't formatted as
 * pounds.
 */
function PensionSummaryCards({ summary }: Pick<ContributionSummary, "summary">) {
  const t = useT(texts);
  return (
    <StatGrid>
      <StatTile label={t(`${KEY}.summary.totalContributions`)} value={formatMoney(summary.total)} />
      <StatTile label={t(`${KEY}.summary.paid`)} value={formatMoney(summary.paid)} />
      <StatTile label={t(`${KEY}.summary.unpaid`)} value={formatMoney(summary.unpaid)} />
      <StatTile label={t(`${KEY}.summary.partial`)} value={String(summary.partial)} />
    </StatGrid>
  );
}

/**
 * The switch has no state of its own. It shows the employee's value, which changes only when patch
 * passes on the server's answer.
 */
function AutoPaidSwitch({ employee, patch }: SectionProps) {
  const t = useT(texts);
  const change = useAction(
    async (autoPensionPaid: boolean) => {
      // patch runs after the await, so a failed request leaves the employee and the switch as they
      // were.
      patch((await employeesAPI.updateAutoPensionPaid(employee._id, { autoPensionPaid })).data);
      toast.success(t(`${KEY}.autoPaid.${autoPensionPaid ? "enabled" : "disabled"}`));
    },
    { fallback: t(`${KEY}.autoPaid.error`) },
  );
  return (
    <Switch
      label="Auto-Paid"
      help={t(`${KEY}.autoPaid.help`)}
      checked={employee.autoPensionPaid === true}
      onChange={change.attempt}
    />
  );
}

/**
 * Each change hands back a whole new set of filters, with the other values copied from the current
 * one. The select works with text, so the tax year goes in as "2024" and comes back as the number
 * 2024.
 */
function FilterBar({
  filters,
  onChange,
}: {
  filters: Filters;
  onChange: (filters: Filters) => void;
}) {
  const t = useT(texts);
  return (
    <>
      <CustomSelect
        hideLabel
        className="w-48"
        label={t(`${KEY}.filters.taxYear`)}
        options={getTaxYearOptions(ukToday())}
        value={String(filters.taxYear)}
        onChange={(year) => onChange({ ...filters, taxYear: Number(year) })}
      />
      <CustomSelect<Filters["status"]>
        hideLabel
        className="w-36"
        label={t(`${KEY}.filters.status`)}
        options={[
          { value: "all", label: t("common.all") },
          ...STATUSES.map((value) => ({ value, label: t(`${KEY}.status.${value}`) })),
        ]}
        value={filters.status}
        onChange={(status) => onChange({ ...filters, status })}
      />
      <CustomSelect
        hideLabel
        className="w-36"
        label={t(`${KEY}.filters.sort`)}
        options={(["desc", "asc"] as const).map((value) => ({
          value,
          label: t(`${KEY}.filters.${value}`),
        }))}
        value={filters.sort}
        onChange={(sort) => onChange({ ...filters, sort })}
      />
    </>
  );
}

/** How far the employee's contributions have been paid to the provider. It never changes a payroll. */
export function PensionSection(section: SectionProps) {
  const t = useT(texts);
  const { employee } = section;
  const today = ukToday();
  // The filters that count as unfiltered, and the ones that the reset button restores. They are
  // state because the current tax year may replace them below.
  const [opening, setOpening] = useState(() => defaultFilters(today));
  const [view, setView] = useState({ ...opening, page: 1 });
  // Undefined means no dialog, "batch" the batch payment, and a row the payment of that one
  // contribution.
  const [paying, setPaying] = useState<ContributionRow | "batch">();
  const list = useLoad(
    async () =>
      (
        await pensionContributionsAPI.getEmployeeSummary(employee._id, {
          ...view,
          limit: PAGE_SIZE,
        })
      ).data,
    [employee._id],
    { view },
  );
  // Goes back to page 1 because the new filters may give fewer pages: page 4 of the old list might
  // not exist in the new one.
  const setFilters = (filters: Filters) => setView({ ...filters, page: 1 });
  // Shared by both dialogs. onSuccess reloads the list, while onClose only clears the state, so
  // cancelling loads nothing.
  const dialog = { onSuccess: list.reload, onClose: () => setPaying(undefined) };
  const isFilteredView = isFiltered(view, opening);
  // Picks the texts for an empty list: no match for the filters, or no contributions at all.
  const kind = isFilteredView ? "noResults" : "emptyState";
  const thisYear = taxYearOf(today).startYear;
  // Set during render, so React renders again at once with the new values. It can't loop, because
  // opening.taxYear then equals thisYear. Until data has arrived the total is undefined, not 0, so
  // nothing moves too early. If the section opens on 2023, the current year is 2024 and 2023 has a
  // total of 0, both states move to 2024.
  if (opening.taxYear !== thisYear && !isFilteredView && list.data?.summary.total === 0) {
    // The opening filters move together with the view. If only the view moved, it would differ
    // from them, and reset would lead back to the empty year.
    const now = { ...opening, taxYear: thisYear };
    setOpening(now);
    setFilters(now);
  }

  const toolbar = (
    <>
      <FilterBar filters={view} onChange={setFilters} />
      <div className="ml-auto flex items-center gap-4">
        {employee.status === "active" && <AutoPaidSwitch {...section} />}
        <Button onClick={() => setPaying("batch")}>{t(`${KEY}.batchPaymentModal.title`)}</Button>
      </div>
    </>
  );
  // The reset button appears only when filters are set, as there is nothing to reset otherwise.
  const empty = (
    <EmptyState
      icon={PiggyBank}
      title={t(`${KEY}.${kind}.title`)}
      description={t(`${KEY}.${kind}.description`)}
      action={
        kind === "noResults" && (
          <Button onClick={() => setFilters(opening)}>{t(`${KEY}.filters.reset`)}</Button>
        )
      }
    />
  );

  // The totals stand outside DataView, so they also show when the list is empty. The batch dialog
  // pays the tax year chosen in the filter, which needn't be the current one. typeof undefined
  // isn't "object", so the last check passes only for a row.
  return (
    <>
      {list.data && <PensionSummaryCards summary={list.data.summary} />}
      <Card flush actions={toolbar}>
        <DataView
          data={list.data}
          loading={list.isFetching}
          error={serverErrorText(list.error, t)}
          onRetry={list.reload}
          isEmpty={({ contributions }) => contributions.length === 0}
          empty={empty}
        >
          {({ contributions, pagination }) => (
            <>
              <PensionContributionTable rows={contributions} onPay={setPaying} />
              <Pagination
                className="border-t px-5 py-2.5"
                currentPage={view.page}
                totalItems={pagination.totalRecords}
                pageSize={PAGE_SIZE}
                loading={list.isFetching}
                onPageChange={(page) => setView({ ...view, page })}
              />
            </>
          )}
        </DataView>
      </Card>
      {paying === "batch" && (
        <BatchPaymentModal {...dialog} companyId={employee.companyId} taxYear={view.taxYear} />
      )}
      {typeof paying === "object" && <MarkAsPaidModal {...dialog} contribution={paying} />}
    </>
  );
}
