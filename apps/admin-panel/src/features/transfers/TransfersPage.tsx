/*
 * Lists the transfers under a row of tiles that both count and filter. The filters live in the
 * address: they are read from there as the argument of the list query, and the tiles, the toolbar
 * and the pagination write back to it, which leads to a new request. The counts come from a second
 * query that takes no filters, so they stay the same whatever the table shows. Clicking a row
 * opens that transfer.
 */
import type { AdminTransfer } from "@quorvex/contracts/companyTransferViews";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { StatGrid } from "@quorvex/ui/StatTile";
import { type Column, Table } from "@quorvex/ui/Table";
import { ArrowLeftRight } from "lucide-react";
import { useAddressFilters, useOpenFromList } from "../../shared/address.ts";
import { SUMMARY_POLLING } from "../../shared/api/baseApi.ts";
import { listView } from "../../shared/api/listView.ts";
import { Count, FilterSearch, FilterSelect } from "../../shared/components/FilterControls.tsx";
import { Pagination } from "../../shared/components/Pagination.tsx";
import { ageOf, formatDateTime, NONE } from "../../shared/formats.ts";
import { FLOW, REASON, STATUS } from "./labels.ts";
import { TransferBadges } from "./TransferBadges.tsx";
import { useGetTransfersQuery, useGetTransferStatsQuery } from "./transfersApi.ts";

/**
 * The filters that this page keeps in the address. The `key` of each tile below has to be one of
 * them.
 */
const KEYS = ["status", "flow", "adminQueue", "stuck", "q"] as const;

/**
 * `count` names the figure in the statistics, `key` and `value` the filter that the tile sets.
 * They can differ: "Under review" shows the count `disputed` but filters by `status`. The values
 * are text, "true" included, because they are compared with the filters from the address.
 */
const TILES = [
  {
    label: "Need a decision",
    count: "adminQueue",
    key: "adminQueue",
    value: "true",
    tone: "warning",
  },
  { label: "Under review", count: "disputed", key: "status", value: "disputed", tone: "warning" },
  { label: "Stuck", count: "stuck", key: "stuck", value: "true", tone: "danger" },
  { label: "Moving", count: "completing", key: "status", value: "completing", tone: undefined },
] as const;

/**
 * Taken from the label tables, so a status or flow added there is offered here as well.
 */
const STATUSES = Object.entries(STATUS).map(([value, { label }]) => ({ value, label }));
const FLOWS = Object.entries(FLOW).map(([value, label]) => ({ value, label }));

const twoLines = (first: string, second: string) => (
  <>
    <p className="font-medium">{first}</p>
    <p className="text-xs text-muted">{second}</p>
  </>
);

/**
 * The reason appears only while the transfer waits in the queue, even if one is still recorded
 * later.
 */
function statusCell(transfer: AdminTransfer) {
  const { adminQueue, adminReason } = transfer;
  return (
    <>
      <TransferBadges transfer={transfer} />
      {adminQueue && adminReason && (
        <p className="mt-1 text-xs text-warning">{REASON[adminReason]}</p>
      )}
    </>
  );
}

/**
 * The age is quick to scan; the exact time is in the tooltip.
 */
const ageCell = (instant: string) => <span title={formatDateTime(instant)}>{ageOf(instant)}</span>;

const COLUMNS: Column<AdminTransfer>[] = [
  {
    key: "ref",
    header: "Reference",
    className: "whitespace-nowrap",
    cell: (row) => twoLines(row.ref, FLOW[row.flow]),
  },
  {
    key: "company",
    header: "Company",
    // `||` and not `??`, so that an empty name gets the placeholder too.
    cell: (row) =>
      twoLines(row.companyName || NONE, `${row.fromOffice || NONE} → ${row.toOffice || NONE}`),
  },
  { key: "status", header: "Status", cell: statusCell },
  { key: "age", header: "Age", align: "right", cell: (row) => ageCell(row.createdAt) },
  { key: "changed", header: "Last change", align: "right", cell: (row) => ageCell(row.updatedAt) },
];

export default function TransfersPage() {
  // `set` changes the filters it is given, while `replace` puts its argument in place of them all,
  // so `replace({})` clears them.
  const { filters, isFiltered, set, replace } = useAddressFilters(KEYS);
  // Shared by both queries, so that the counts and the table are refreshed alike, also on
  // returning to the page.
  const fresh = { ...SUMMARY_POLLING, refetchOnMountOrArgChange: true };
  const stats = useGetTransferStatsQuery(undefined, fresh);
  const transfers = useGetTransfersQuery(filters, fresh);
  const open = useOpenFromList();
  // After a failed refresh RTK Query still holds the last data beside the error. It is dropped
  // here, so that the tiles report the failure instead of old figures and the header falls back to
  // its general sentence.
  const counts = stats.error ? undefined : stats.data;

  const toolbar = (
    <>
      <FilterSearch
        label="Reference, such as TR-2026"
        value={filters.q}
        onChange={(q) => set({ q })}
      />
      <FilterSelect
        label="Status"
        any="All statuses"
        className="w-52"
        options={STATUSES}
        value={filters.status}
        onChange={(status) => set({ status })}
      />
      <FilterSelect
        label="Flow"
        any="All flows"
        className="w-52"
        options={FLOWS}
        value={filters.flow}
        onChange={(flow) => set({ flow })}
      />
      {isFiltered && (
        <Button variant="ghost" onClick={() => replace({})}>
          Clear filters
        </Button>
      )}
    </>
  );

  // A tile replaces all the filters with its own, because its count ignores them and the table
  // should match it; a click on the selected tile clears them. The list counts as empty by `total`
  // and not by the rows of the page, so a page past the end isn't reported as having no transfers.
  // Pages are rounded up: 41 transfers at 20 a page make 3.
  return (
    <Page>
      <PageHeader
        title="Transfers"
        description={
          counts
            ? `${counts.open} open. In the last 30 days: ${counts.last30.completed} completed, ${counts.last30.rejected} declined, ${counts.last30.expired} expired.`
            : "Companies that move from one agent to another."
        }
      />
      <StatGrid>
        {TILES.map(({ label, count, key, value, tone }) => (
          <Count
            key={label}
            label={label}
            value={counts?.[count]}
            failed={Boolean(stats.error)}
            tone={tone}
            selected={filters[key] === value}
            onClick={() => replace(filters[key] === value ? {} : { [key]: value })}
          />
        ))}
      </StatGrid>
      <Card flush actions={toolbar}>
        <DataView
          {...listView(transfers)}
          isEmpty={({ total }) => total === 0}
          empty={
            <EmptyState
              icon={ArrowLeftRight}
              title={isFiltered ? "No transfer matches." : "No transfers yet."}
            />
          }
        >
          {({ items, total, page, pageSize }) => (
            <>
              <Table
                label="Transfers"
                rows={items}
                rowKey={({ id }) => id}
                columns={COLUMNS}
                onRowClick={({ id }) => open(id)}
              />
              <Pagination
                page={page}
                pages={Math.ceil(total / pageSize)}
                total={total}
                onPage={(next) => set({ page: String(next) })}
              />
            </>
          )}
        </DataView>
      </Card>
    </Page>
  );
}
