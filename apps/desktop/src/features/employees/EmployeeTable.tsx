/*
 * Shows a company's employees as a table with search, status, pay frequency and page size
 * controls. Rows are narrowed by search and frequency first and by status last, and the middle
 * result also feeds the counts on the status control. Search, frequency, sorting and page come
 * from a view kept under the company's id, while status and page size are persisted under keys
 * that name no company and so carry over from one company to the next.
 */
import type { Company } from "@quorvex/contracts/company";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { Table } from "@quorvex/ui/Table";
import { SearchInput } from "@quorvex/ui/TextInput";
import { SearchX } from "lucide-react";
import { usePersistedState } from "../../shared/hooks/usePersistedState.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { employeeColumns, type OnRowAction } from "./employeeColumns.tsx";
import {
  type EmployeeRow,
  hasStatus,
  matchesSearch,
  STATUS_FILTERS,
  type StatusFilter,
} from "./employeeList.ts";
import { frequencyText } from "./payText.ts";
import { texts } from "./texts.ts";
import { useListView } from "./useListView.ts";

interface Props {
  employees: EmployeeRow[];
  company: Company;
  onAction: OnRowAction;
}

const PAGE_SIZES = [25, 50, 100];

export function EmployeeTable({ employees, company, onAction }: Props) {
  const t = useT(texts);
  const [{ search, frequency, sort, page }, changeView] = useListView(idText(company._id));
  const [storedStatus, setStatus] = usePersistedState<StatusFilter>("employees.status", "all");
  const [storedSize, setPageSize] = usePersistedState("employees.pageSize", 25);
  // The stored value may be one that this code no longer knows, so it is looked up in the list of
  // filters and falls back to "all".
  const status = STATUS_FILTERS.find((known) => known === storedStatus) ?? "all";
  // The same check for the page size: a stored 30 isn't among the sizes, so 25 is used.
  const pageSize = PAGE_SIZES.find((known) => known === storedSize) ?? 25;

  // `flatMap` drops rows without a pay frequency, because an empty array adds nothing, and the set
  // drops repeats. Two rows with the same frequency and a third with none give one entry, and the
  // select is then left out, as it needs at least two.
  const frequencies = [...new Set(employees.flatMap(({ payrollType }) => payrollType ?? []))];
  // Status is left out here on purpose of the counts: each status option has to show how many rows
  // it would give under the current search and frequency, not under the status now chosen.
  const found = employees.filter(
    (row) => (frequency === "any" || row.payrollType === frequency) && matchesSearch(row, search),
  );
  const withStatus = (filter: StatusFilter) => found.filter((row) => hasStatus(row, filter));

  // Offered when no row matches. The filters live in two stores, so both have to be reset; sorting
  // and page size stay as they are.
  function showAll() {
    changeView({ search: "", frequency: "any" });
    setStatus("all");
  }

  // The page size select appears from 26 employees on, since 25 rows fit on one page at the
  // smallest size. It works with strings, hence the conversions in both directions. The limit
  // looks at the whole staff, so the select doesn't come and go with the search.
  const toolbar = (
    <>
      <SearchInput
        label={t("employees.search")}
        className="w-80 max-w-full"
        value={search}
        onChange={(text) => changeView({ search: text })}
      />
      <SegmentedControl
        label={t("employees.filter.label")}
        value={status}
        onChange={setStatus}
        options={STATUS_FILTERS.map((value) => ({
          value,
          label: t(`employees.filter.${value}`),
          count: withStatus(value).length,
        }))}
      />
      {frequencies.length > 1 && (
        <CustomSelect
          hideLabel
          label={t("employees.frequencyFilter")}
          className="w-40"
          value={frequency}
          onChange={(chosen) => changeView({ frequency: chosen })}
          options={[
            { value: "any", label: t("employees.anyFrequency") },
            ...frequencies.map((value) => ({ value, label: frequencyText(value, t.language) })),
          ]}
        />
      )}
      {employees.length > 25 && (
        <CustomSelect
          hideLabel
          label={t("employees.pageSize")}
          className="ml-auto w-36"
          value={String(pageSize)}
          onChange={(size) => setPageSize(Number(size))}
          options={PAGE_SIZES.map((count) => ({
            value: String(count),
            label: t("employees.perPage", { count }),
          }))}
        />
      )}
    </>
  );

  return (
    <Card flush actions={toolbar}>
      <Table
        label={t("employees.title")}
        rows={withStatus(status)}
        rowKey={(row) => row._id}
        columns={employeeColumns(t, company, onAction)}
        sort={sort}
        onSortChange={(next) => changeView({ sort: next })}
        pageSize={pageSize}
        startPage={page}
        onPageChange={(next) => changeView({ page: next })}
        numbered
        rowClassName={(row) => row.status === "inactive" && "text-muted"}
        onRowClick={(row) => onAction(row, { kind: "view" })}
        empty={
          <EmptyState
            compact
            icon={SearchX}
            title={t("employees.noMatchTitle")}
            description={t("employees.noMatchText")}
            action={<Button onClick={showAll}>{t("employees.showAll")}</Button>}
          />
        }
      />
    </Card>
  );
}
