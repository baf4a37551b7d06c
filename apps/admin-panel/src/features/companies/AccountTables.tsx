/*
 * Shows an account's companies and managers as two tables with the same behaviour. Each exported
 * component supplies its wording, search fields and columns to SearchedTable, which gets the
 * visible rows, the search box state and the paging from one hook. Searching and paging work on
 * rows already passed in, so nothing is fetched here.
 */
import type { ClientCompany, Manager } from "@quorvex/contracts/api/admin/companies";
import { Badge } from "@quorvex/ui/Badge";
import { Card } from "@quorvex/ui/Card";
import { type Column, Table } from "@quorvex/ui/Table";
import { SearchInput } from "@quorvex/ui/TextInput";
import { EmptyRow } from "../../shared/components/EmptyRow.tsx";
import { Pagination } from "../../shared/components/Pagination.tsx";
import { formatDate, inWords, NONE } from "../../shared/formats.ts";
import { useClientPagedSearch } from "./useClientPagedSearch.ts";

interface Props<Row> {
  title: string;
  searchLabel: string;
  /** Shown when there are no rows at all. */
  none: string;
  rows: readonly Row[];
  /**
   * The fields the search looks in. Being keys of Row, a misspelt name is a type error.
   */
  fields: readonly (keyof Row)[];
  columns: Column<Row>[];
}

/**
 * Rows need an _id because it serves as the row key, and the rest of their shape is left to the
 * caller's columns.
 */
function SearchedTable<Row extends { _id: string }>({ title, rows, ...props }: Props<Row>) {
  const shown = useClientPagedSearch(rows, props.fields);
  // Judged by all the rows and not by the matches. The search box therefore stays when a search
  // finds nothing, and the table can say "No matches." instead of claiming there is no data.
  const hasRows = rows.length > 0;
  return (
    <Card
      flush
      title={title}
      actions={hasRows && <SearchInput size="sm" label={props.searchLabel} {...shown.search} />}
    >
      <Table
        label={`${title} table`}
        rows={shown.rows}
        rowKey={({ _id }) => _id}
        columns={props.columns}
        empty={<EmptyRow>{hasRows ? "No matches." : props.none}</EmptyRow>}
      />
      <Pagination {...shown.paging} />
    </Card>
  );
}

/**
 * The caller decides what counts as good, since companies and managers judge their status
 * differently.
 */
const statusBadge = (status: string, isGood: boolean) => (
  <Badge tone={isGood ? "success" : "neutral"}>{status}</Badge>
);

const COMPANY_COLUMNS: Column<ClientCompany>[] = [
  {
    key: "name",
    header: "Company",
    className: "font-medium",
    cell: (row) => row.companyName ?? NONE,
  },
  { key: "number", header: "Company No", cell: (row) => row.companyNo ?? NONE },
  { key: "city", header: "City", cell: (row) => row.city ?? NONE },
  { key: "type", header: "Legal type", cell: (row) => inWords(row.companyType) },
  { key: "employees", header: "Employees", align: "center", cell: (row) => row.employees },
  {
    key: "status",
    header: "Status",
    // A company is shown as good unless it is inactive, so an unfamiliar status also appears in
    // green.
    cell: (row) => statusBadge(row.status, row.status !== "inactive"),
  },
];

/**
 * The isAgent flag changes only the title and the empty text. The rows are shown as given, so the
 * caller must pass the right ones for the account.
 */
export function ClientCompanies({ rows, isAgent }: { rows: ClientCompany[]; isAgent: boolean }) {
  return (
    <SearchedTable
      title={isAgent ? "Client companies" : "Company"}
      searchLabel="Search company…"
      none={
        isAgent ? "No client companies yet." : "Employer account — manages only its own company."
      }
      rows={rows}
      fields={["companyName", "companyNo", "city", "companyType"]}
      columns={COMPANY_COLUMNS}
    />
  );
}

/**
 * Being a director takes precedence over any role, so a director who is also an accountingManager
 * shows only the Director badge.
 */
function roleCell({ isDirector, role }: Manager) {
  if (isDirector) return <Badge tone="info">Director</Badge>;
  // Only accountingManager has a wording of its own. Other roles appear as stored, and a missing
  // one shows the NONE placeholder.
  return role === "accountingManager" ? "Manager" : (role ?? NONE);
}

const MANAGER_COLUMNS: Column<Manager>[] = [
  { key: "name", header: "Name", className: "font-medium", cell: (row) => row.name ?? NONE },
  { key: "email", header: "Email", cell: (row) => row.email ?? NONE },
  { key: "role", header: "Role", cell: roleCell },
  { key: "companies", header: "Companies", align: "center", cell: (row) => row.companies },
  { key: "lastLogin", header: "Last login", cell: (row) => formatDate(row.lastLogin) },
  {
    key: "status",
    header: "Status",
    // Stricter than the company table: only active is good here, and every other status is
    // neutral.
    cell: (row) => statusBadge(row.status, row.status === "active"),
  },
];

/**
 * The search covers name, email and role, while the other columns are only displayed.
 */
export function Managers({ rows }: { rows: Manager[] }) {
  return (
    <SearchedTable
      title="Managers"
      searchLabel="Search manager…"
      none="No managers."
      rows={rows}
      fields={["name", "email", "role"]}
      columns={MANAGER_COLUMNS}
    />
  );
}
