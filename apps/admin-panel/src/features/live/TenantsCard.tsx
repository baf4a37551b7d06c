/*
 * Shows recently active accounts in a polled table where at most one row is open. The open
 * account's id is the card's own state and goes into the column and detail builders on each
 * render, so the arrow, `aria-expanded` and the people below agree. Because the id is kept and not
 * the row, an account stays open when a poll brings new row objects. Opening a row mounts
 * `TenantPeople`, which runs its own query.
 */
import type { LiveTenant } from "@quorvex/contracts/api/admin/live";
import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { type Column, Table } from "@quorvex/ui/Table";
import { ChevronRight, Users } from "lucide-react";
import { useState } from "react";
import { viewOf } from "../../shared/api/failure.ts";
import { formatDateTime, NONE } from "../../shared/formats.ts";
import { POLL, useGetLiveTenantsQuery } from "./liveApi.ts";
import { StateDot, TenantPeople } from "./TenantPeople.tsx";
import { ago, STATE_TEXTS } from "./wording.ts";

/**
 * With 2 online and 1 away of 5 this gives "2 of 5 online · 1 away"; the away part is left out at
 * 0. An account without managers shows `NONE` rather than "0 of 0 online".
 */
function managersText({ managersOnline, managersAway, managersTotal }: LiveTenant): string {
  if (managersTotal === 0) return NONE;
  return `${managersOnline} of ${managersTotal} online${managersAway ? ` · ${managersAway} away` : ""}`;
}

const COLUMNS: Column<LiveTenant>[] = [
  { key: "type", header: "Type", className: "capitalize", cell: ({ type }) => type },
  {
    key: "owner",
    header: "Owner",
    cell: ({ ownerName, ownerState }) => (
      <span className="flex items-center gap-2">
        <StateDot state={ownerState} />
        {ownerName}
        <span className="text-muted">{STATE_TEXTS[ownerState]}</span>
      </span>
    ),
  },
  { key: "managers", header: "Managers", cell: managersText },
  {
    key: "activity",
    header: "Last activity",
    align: "right",
    cell: ({ lastActivity }) => (
      <span title={formatDateTime(lastActivity)}>{ago(lastActivity)}</span>
    ),
  },
];

/**
 * Rebuilt on each render because its cells need the current `openId` and `toggle`; the constant
 * `COLUMNS` need neither.
 */
const accountColumn = (
  openId: string | null,
  toggle: (row: LiveTenant) => void,
): Column<LiveTenant> => ({
  key: "account",
  header: "Account",
  cell: (row) => (
    <button
      type="button"
      aria-expanded={row.tenantId === openId}
      className="flex min-h-6 items-center gap-3 rounded-sm text-left font-semibold"
      onClick={() => toggle(row)}
    >
      <ChevronRight className={cn("text-subtle", row.tenantId === openId && "rotate-90")} />
      {row.name || NONE}
    </button>
  ),
});

/**
 * Gives false for closed rows, so their people are neither mounted nor polled.
 */
const peopleUnder = (openId: string | null) => (row: LiveTenant) =>
  row.tenantId === openId && <TenantPeople tenantId={row.tenantId} />;

export function TenantsCard() {
  const tenants = useGetLiveTenantsQuery(undefined, POLL);
  const [openId, setOpenId] = useState<string | null>(null);
  // Compares with the `openId` of this render on purpose: if one click reaches both the account
  // button and `onRowClick`, both calls set the same value. An updater such as `setOpenId((id) =>
  // …)` would open the row and close it again.
  const toggle = ({ tenantId }: LiveTenant) => setOpenId(tenantId === openId ? null : tenantId);

  return (
    <Card title="Accounts" description="Active in the last 24 hours, connected ones first." flush>
      <DataView
        {...viewOf(tenants)}
        // After a failure the earlier rows would show people as online who may have left.
        data={tenants.error ? undefined : tenants.data}
        loading={tenants.isLoading && !tenants.error}
        empty={<EmptyState compact icon={Users} title="Nobody was active in the last 24 hours" />}
      >
        {(rows) => (
          <Table
            label="Accounts"
            rows={rows}
            rowKey={({ tenantId }) => tenantId}
            columns={[accountColumn(openId, toggle), ...COLUMNS]}
            onRowClick={toggle}
            detail={peopleUnder(openId)}
            maxHeight="32rem"
          />
        )}
      </DataView>
    </Card>
  );
}
