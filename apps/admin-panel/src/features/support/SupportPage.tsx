/*
 * Shows the support inbox: tiles with counts, filters, and a paged table of tickets. The tiles,
 * the filter controls and the table all work from `useTicketFilters`, so a click on a tile changes
 * the query of the table without passing through the page. Counts and tickets are two separate
 * queries with the same refresh options. A click on a row opens the ticket.
 */
import type { TicketItem } from "@quorvex/contracts/api/admin/support";
import { Badge } from "@quorvex/ui/Badge";
import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { StatGrid } from "@quorvex/ui/StatTile";
import { type Column, Table } from "@quorvex/ui/Table";
import { LifeBuoy } from "lucide-react";
import { useOpenFromList } from "../../shared/address.ts";
import { SUMMARY_POLLING } from "../../shared/api/baseApi.ts";
import { listView } from "../../shared/api/listView.ts";
import { Count } from "../../shared/components/FilterControls.tsx";
import { Pagination } from "../../shared/components/Pagination.tsx";
import { lookOf, StateBadge } from "../../shared/components/StateBadge.tsx";
import { ago, formatDateTime, NONE } from "../../shared/formats.ts";
import { CATEGORY, PRIORITY_BADGE, ROLE_LABEL, statusOf } from "./labels.ts";
import { useGetSupportSummaryQuery, useGetSupportTicketsQuery } from "./supportApi.ts";
import { TicketFilters, useTicketFilters } from "./TicketFilters.tsx";

/**
 * Adds to the shared polling a refetch on mounting and on changed arguments, so returning to the
 * list or to an earlier filter doesn't rely on the cached result alone.
 */
const FRESH = { ...SUMMARY_POLLING, refetchOnMountOrArgChange: true };

/**
 * Gives `false` for zero, which `subline` leaves out: 0 shows nothing, 1 gives "1 reply", 3 gives
 * "3 replies".
 */
const counted = (count: number, one: string, many: string) =>
  count > 0 && `${count} ${count === 1 ? one : many}`;

/**
 * Filters before joining, so a missing part leaves no stray separator. Empty strings are dropped
 * as well as `false`.
 */
const subline = (...parts: (string | false)[]) => (
  <p className="text-xs text-muted">{parts.filter(Boolean).join(" · ")}</p>
);

/**
 * Unread tickets are marked by weight and by a badge, so the difference isn't carried by bold type
 * alone.
 */
function ticketCell(row: TicketItem) {
  return (
    <div className="min-w-56">
      <p className={cn("wrap-anywhere", row.unread ? "font-bold" : "font-medium")}>
        {row.subject}{" "}
        {row.unread && (
          <Badge tone="info" dot>
            Unread
          </Badge>
        )}
      </p>
      {subline(
        row.ticketNo,
        CATEGORY[row.category],
        counted(row.replyCount, "reply", "replies"),
        counted(row.attachmentCount, "file", "files"),
      )}
    </div>
  );
}

/**
 * The email stands in when the owner has no name; a missing account shows the common placeholder.
 */
const customerCell = (row: TicketItem) => (
  <>
    <p className="min-w-36">{row.accountName ?? NONE}</p>
    {subline(row.ownerName || row.ownerEmail, ROLE_LABEL[row.ownerType])}
  </>
);

/**
 * Shows the relative time, with the exact one in the tooltip.
 */
const updatedCell = (row: TicketItem) => (
  <div className="whitespace-nowrap">
    <p title={formatDateTime(row.updatedAt)}>{ago(row.updatedAt)}</p>
    {subline(row.lastFrom === "staff" ? "we wrote last" : "they wrote last")}
  </div>
);

/**
 * Kept outside the component: the cells depend on nothing but their row, so the same array serves
 * every render.
 */
const COLUMNS: Column<TicketItem>[] = [
  { key: "ticket", header: "Ticket", cell: ticketCell },
  { key: "customer", header: "Customer", cell: customerCell },
  {
    key: "priority",
    header: "Priority",
    cell: (row) => <StateBadge {...lookOf(PRIORITY_BADGE, row.priority)} />,
  },
  { key: "status", header: "Status", cell: (row) => <StateBadge {...statusOf(row.status)} /> },
  { key: "assignee", header: "Assignee", cell: (row) => row.assignedTo?.name ?? NONE },
  { key: "updated", header: "Updated", cell: updatedCell },
];

/** Each tile lists exactly the tickets that it counts, so it drops the other filters. */
function Tiles() {
  // `replace` sets the whole filter, unlike the `set` that the page uses for turning pages.
  const { filters, isFiltered, replace } = useTicketFilters();
  // Until the first answer arrives `counts` is `undefined`, and the tiles receive `undefined`
  // instead of a misleading 0.
  const { data: counts, error } = useGetSupportSummaryQuery(undefined, FRESH);
  const failed = Boolean(error);
  // Builds the props that the three filtering tiles share. `key` names the filter and `value` its
  // setting, so `tile("view", "unread")` is selected while the view is "unread".
  const tile = (key: "view" | "status", value: string) => ({
    failed,
    selected: filters[key] === value,
    // A second click on the selected tile clears the filters, which leads back to all tickets.
    onClick: () => replace(filters[key] === value ? {} : { [key]: value }),
  });
  // The customer's share is computed: 7 open tickets with 3 awaiting us gives 4. The check on
  // `counts` avoids NaN while loading. The last tile doesn't use `tile`, because it stands for no
  // filter and is selected when none is set.
  return (
    <StatGrid>
      <Count label="Unread" value={counts?.unread} tone="info" {...tile("view", "unread")} />
      <Count
        label="Waiting for us"
        value={counts?.awaiting}
        tone="warning"
        {...tile("view", "waiting")}
      />
      <Count
        label="Waiting on customer"
        value={counts && counts.open - counts.awaiting}
        {...tile("status", "answered")}
      />
      <Count
        label="All tickets"
        value={counts?.total}
        failed={failed}
        selected={!isFiltered}
        onClick={() => replace({})}
      />
    </StatGrid>
  );
}

export default function SupportPage() {
  const { filters, page, isFiltered, set } = useTicketFilters();
  // `view` is taken out because it isn't sent under that name, and `account` because it isn't sent
  // at all; the other filters pass through unchanged.
  const { view, account: _account, ...query } = filters;
  // Only these two views become request parameters; any other value adds nothing to the query.
  const isView = view === "unread" || view === "waiting";
  // The view's name becomes the parameter: "waiting" sends `waiting: "1"`. Spreading `false` adds
  // no property, so without a view just the filters and the page are sent. A change in any of them
  // makes a new query.
  const tickets = useGetSupportTicketsQuery(
    { ...query, page, ...(isView && { [view]: "1" }) },
    FRESH,
  );
  const open = useOpenFromList();

  // An empty result is judged by `total`, not by the rows on the page, so a page without rows
  // isn't mistaken for an empty inbox. The empty text depends on `isFiltered`, to tell "nothing
  // matches" from "nothing yet".
  return (
    <Page>
      <PageHeader
        title="Support"
        description="Every customer's tickets, the latest change first."
      />
      <Tiles />
      <Card flush actions={<TicketFilters />}>
        <DataView
          {...listView(tickets)}
          isEmpty={({ total }) => total === 0}
          empty={
            <EmptyState
              icon={LifeBuoy}
              title={isFiltered ? "No ticket matches." : "No tickets yet."}
            />
          }
        >
          {({ items, ...paging }) => (
            <>
              <Table
                label="Tickets"
                rows={items}
                rowKey={({ _id }) => _id}
                columns={COLUMNS}
                onRowClick={({ _id }) => open(_id)}
              />
              <Pagination {...paging} onPage={(next) => set({ page: String(next) })} />
            </>
          )}
        </DataView>
      </Card>
    </Page>
  );
}
