/*
 * Lists agent and employer accounts in a table that can be searched, filtered by type and paged.
 * The filters and the page number go from useAddressFilters into the companies query, and the
 * answer comes back through listView to DataView, which is given the empty state and the table. A
 * row click opens that account. The row menus only ask for a change: useAccountActions confirms
 * it, sends it and hands back the outcome shown above the card.
 */
import type { AccountRow } from "@quorvex/contracts/api/admin/companies";
import { Avatar } from "@quorvex/ui/Avatar";
import { Badge } from "@quorvex/ui/Badge";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Menu, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { type Column, Table } from "@quorvex/ui/Table";
import { Ban, Building2, CircleCheck, KeyRound } from "lucide-react";
import { useAddressFilters, useOpenFromList } from "../../shared/address.ts";
import { listView } from "../../shared/api/listView.ts";
import { FilterSearch, FilterSelect } from "../../shared/components/FilterControls.tsx";
import { Pagination } from "../../shared/components/Pagination.tsx";
import { formatDate, NONE } from "../../shared/formats.ts";
import { useGetCompaniesQuery } from "./companyApi.ts";
import { TypeBadge } from "./TypeBadge.tsx";
import { type AccountActions, useAccountActions } from "./useAccountActions.tsx";

const TYPES = [
  { value: "agent", label: "Agents" },
  { value: "employer", label: "Employers" },
];

/**
 * The fallback covers null and undefined only, so an empty companyName is shown as it is.
 */
const nameOf = ({ companyName }: AccountRow) => companyName ?? "Account";

/**
 * The filter drops a missing email or city before the join, so the dot appears only between two
 * values: a row without a city shows just its email.
 */
function accountCell(row: AccountRow) {
  return (
    <div className="flex items-center gap-3">
      <Avatar square name={nameOf(row)} />
      <div className="min-w-36">
        <p className="font-medium">{nameOf(row)}</p>
        <p className="text-xs text-muted">{[row.email, row.city].filter(Boolean).join(" · ")}</p>
      </div>
    </div>
  );
}

/**
 * Shows "inactive" as "disabled", the word the menu uses, and any other status as it comes. Only
 * "active" gets the success tone.
 */
function statusCell({ status }: AccountRow) {
  return (
    <Badge dot tone={status === "active" ? "success" : "neutral"}>
      {status === "inactive" ? "disabled" : status}
    </Badge>
  );
}

const COLUMNS: Column<AccountRow>[] = [
  { key: "account", header: "Account", cell: accountCell },
  { key: "type", header: "Type", cell: (row) => <TypeBadge type={row.registryType} /> },
  {
    key: "clients",
    header: "Clients",
    align: "right",
    // The ?? lets a count of 0 show as 0; NONE stands in only for a null or undefined count.
    cell: (row) => row.managedCompanies ?? NONE,
  },
  { key: "managers", header: "Managers", align: "right", cell: (row) => row.managers ?? NONE },
  { key: "status", header: "Status", cell: statusCell },
  { key: "lastLogin", header: "Last login", cell: (row) => formatDate(row.lastLogin) },
  { key: "created", header: "Created", cell: (row) => formatDate(row.createdAt) },
];

/**
 * Built inside the page and not kept in COLUMNS, because its cells call the actions that the
 * page's own hook returns.
 */
function menuColumn(actions: AccountActions): Column<AccountRow> {
  function cell(row: AccountRow) {
    // The raw status is passed on, not the word "disabled", because askToSwitch compares it with
    // "inactive" to choose the direction of the change.
    const account = { id: row._id, name: nameOf(row), status: row.status };
    const isOff = row.status === "inactive";
    return (
      <Menu label={`Actions for ${account.name}`}>
        <MenuItem icon={KeyRound} onClick={() => actions.askToReset(account)}>
          Reset password
        </MenuItem>
        <MenuSeparator />
        <MenuItem
          danger={!isOff}
          icon={isOff ? CircleCheck : Ban}
          onClick={() => actions.askToSwitch(account)}
        >
          {isOff ? "Enable account" : "Disable account"}
        </MenuItem>
      </Menu>
    );
  }
  return { key: "actions", header: "Actions", hideHeader: true, align: "right", cell };
}

export default function CompaniesPage() {
  // The filters and the page together form the query's argument, so changing either asks the
  // server for another list.
  const { filters, page, isFiltered, set } = useAddressFilters(["search", "registryType"]);
  // Refetches on each mount, even when the cache holds this list, so coming back from an account's
  // page doesn't rely on old rows.
  const accounts = useGetCompaniesQuery({ ...filters, page }, { refetchOnMountOrArgChange: true });
  const actions = useAccountActions();
  const open = useOpenFromList();

  const toolbar = (
    <>
      <FilterSearch
        label="Search by name"
        value={filters.search}
        onChange={(search) => set({ search })}
      />
      <FilterSelect
        label="Type"
        any="All types"
        options={TYPES}
        value={filters.registryType}
        onChange={(registryType) => set({ registryType })}
      />
    </>
  );

  // The outcome stands outside DataView, so the password notice and the error line don't depend on
  // what the list is showing at the time.
  return (
    <Page>
      <PageHeader title="Companies" description="Every agent and employer account." />
      {actions.outcome}
      <Card flush actions={toolbar}>
        <DataView
          {...listView(accounts)}
          isEmpty={({ meta }) => meta.total === 0}
          empty={
            <EmptyState
              icon={Building2}
              title={isFiltered ? "No account matches." : "No accounts yet."}
            />
          }
        >
          {({ items, meta }) => (
            <>
              <Table
                label="Accounts"
                rows={items}
                rowKey={({ _id }) => _id}
                columns={[...COLUMNS, menuColumn(actions)]}
                onRowClick={({ _id }) => open(_id)}
              />
              <Pagination {...meta} onPage={(next) => set({ page: String(next) })} />
            </>
          )}
        </DataView>
      </Card>
    </Page>
  );
}
