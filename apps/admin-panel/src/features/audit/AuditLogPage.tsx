/*
 * Shows the audit log one server page at a time, with an optional filter by action. The page
 * number and the filter live in one state object that feeds the query, and the answer supplies
 * both the rows and the paging details. A failure is shown above the table, which is then emptied.
 */
import type { AdminAuditAction, AuditEntry } from "@quorvex/contracts/api/admin/auditLogs";
import { Badge } from "@quorvex/ui/Badge";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { type Column, Table } from "@quorvex/ui/Table";
import { useState } from "react";
import { EmptyRow } from "../../shared/components/EmptyRow.tsx";
import { LoadFailure } from "../../shared/components/LoadFailure.tsx";
import { Pagination } from "../../shared/components/Pagination.tsx";
import { formatTimestamp, NONE } from "../../shared/formats.ts";
import { useGetAuditLogsQuery } from "./auditApi.ts";

const PAGE_SIZE = 25;
/**
 * Stands for no filter in the select. It is never sent, as the query leaves action out when this
 * is chosen.
 */
const ALL = "all";

/**
 * The satisfies check rejects a misspelt action but doesn't require every action to be listed, so
 * a new one must be added here by hand to become selectable.
 */
const FILTERS = [
  "login",
  "logout",
  "create",
  "update",
  "delete",
  "publish",
  "clone",
  "cancel",
  "reply",
  "assign",
  "note",
] satisfies AdminAuditAction[];

const OPTIONS = [
  { value: ALL, label: "All actions" },
  ...FILTERS.map((action) => ({ value: action, label: action })),
];

const COLUMNS: Column<AuditEntry>[] = [
  {
    key: "time",
    header: "Time",
    className: "tabular-nums",
    cell: (row) => formatTimestamp(row.createdAt),
  },
  { key: "actor", header: "Actor", cell: ({ actorEmail }) => actorEmail ?? NONE },
  {
    key: "action",
    header: "Action",
    cell: ({ action }) => <Badge className="border bg-transparent">{action}</Badge>,
  },
  {
    key: "entity",
    header: "Entity",
    // Only the last six characters of the id are shown, enough to tell entries apart at a glance,
    // and an entry without an id shows the entity alone.
    cell: ({ entity, entityId }) => (
      <>
        {entity}
        {entityId && <span className="text-muted">{` · ${entityId.slice(-6)}`}</span>}
      </>
    ),
  },
  { key: "ip", header: "IP", className: "text-muted tabular-nums", cell: ({ ip }) => ip ?? NONE },
];

export default function AuditLogPage() {
  // Both values change in one update because a new filter must also return to page 1. Keeping page
  // 7 under a filter that has two pages would ask for a page that doesn't exist.
  const [{ page, action }, setView] = useState({ page: 1, action: ALL });
  // No mutation invalidates the log, so a cached page would miss the latest changes.
  const log = useGetAuditLogsQuery(
    { page, limit: PAGE_SIZE, ...(action !== ALL && { action }) },
    { refetchOnMountOrArgChange: true },
  );
  // RTK Query keeps the last data after a failed request, so it is dropped on error to avoid
  // showing old rows under the failure message. The empty object lets the destructuring work
  // before the first answer, with no entries and no meta.
  const { data: entries = [], meta } = (log.isError ? undefined : log.data) ?? {};

  // The pager appears only when there is more than one page: at 25 a page, 26 entries bring it up
  // and 25 don't. Its position follows the requested page at once, while the caption follows the
  // last answer.
  return (
    <Page>
      <PageHeader
        title="Audit Log"
        actions={
          <CustomSelect
            label="Action"
            hideLabel
            className="w-44"
            options={OPTIONS}
            value={action}
            onChange={(chosen) => setView({ page: 1, action: chosen })}
          />
        }
      />
      <LoadFailure query={log} />
      <Card flush>
        <Table
          label="Audit log"
          rows={entries}
          rowKey={({ _id }) => _id}
          columns={COLUMNS}
          empty={<EmptyRow loading={log.isFetching}>No entries.</EmptyRow>}
        />
        {meta && meta.pages > 1 && (
          <Pagination
            page={page}
            pages={meta.pages}
            caption={`Page ${meta.page} / ${meta.pages} (${meta.total} entries)`}
            onPage={(next) => setView({ page: next, action })}
          />
        )}
      </Card>
    </Page>
  );
}
