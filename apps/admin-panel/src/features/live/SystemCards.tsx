/*
 * Polls the system endpoint and shows the state of Redis, the API processes and the job queues.
 * `SystemCards` owns the query and passes its view to `DataView`; `Cards` fetches nothing and
 * works from a complete answer. The Redis part of that answer also decides what an empty process
 * table means.
 */
import type { LiveProcess, LiveSystem, QueueDepth } from "@quorvex/contracts/api/admin/live";
import { Badge } from "@quorvex/ui/Badge";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { type Column, Table } from "@quorvex/ui/Table";
import { viewOf } from "../../shared/api/failure.ts";
import { EmptyRow } from "../../shared/components/EmptyRow.tsx";
import { NONE } from "../../shared/formats.ts";
import { POLL, useGetLiveSystemQuery } from "./liveApi.ts";
import { ago } from "./wording.ts";

/**
 * `ago` measures against the browser's clock at the moment of rendering.
 */
const PROCESS_COLUMNS: Column<LiveProcess>[] = [
  { key: "id", header: "Process", className: "wrap-anywhere", cell: ({ id }) => id },
  { key: "sockets", header: "Connections", align: "right", cell: ({ sockets }) => sockets },
  { key: "at", header: "Reported", align: "right", cell: ({ at }) => ago(at) },
];

const QUEUE_COLUMNS: Column<QueueDepth>[] = [
  { key: "name", header: "Queue", className: "font-medium", cell: ({ name }) => name },
  { key: "waiting", header: "Waiting", align: "right", cell: ({ waiting }) => waiting },
  { key: "active", header: "Active", align: "right", cell: ({ active }) => active },
  { key: "delayed", header: "Delayed", align: "right", cell: ({ delayed }) => delayed },
  {
    key: "failed",
    header: "Failed",
    align: "right",
    // A zero stays plain text, so the red badge marks just the queues that have failed jobs.
    cell: ({ failed }) => (failed > 0 ? <Badge tone="danger">{failed}</Badge> : 0),
  },
];

function RedisBadge({ configured, ok }: LiveSystem["redis"]) {
  // Tested before `ok`, so a Redis that was never set up gets a warning and not the red "Not
  // reachable".
  if (!configured) return <Badge tone="warning">Not configured</Badge>;
  return (
    <Badge dot tone={ok ? "success" : "danger"}>
      {ok ? "Connected" : "Not reachable"}
    </Badge>
  );
}

function Cards({ redis, processes, queues }: LiveSystem) {
  const unread = <EmptyRow>Unknown without Redis.</EmptyRow>;
  // An empty process list means "none has reported" only if Redis answered and the read gave no
  // error; otherwise the list is merely unknown. The queue table makes no such distinction and
  // shows `unread` whenever it has no rows.
  const wasRead = redis.ok && !redis.error;
  // The ping is compared with undefined, so a measured 0 reads "0 ms" and just a missing value
  // becomes `NONE`.
  return (
    <div className="grid gap-5 @3xl:grid-cols-2">
      <div className="flex min-w-0 flex-col gap-5">
        <Card title="Redis" actions={<RedisBadge {...redis} />}>
          <DescriptionList
            columns={2}
            items={[
              { label: "Ping", value: redis.pingMs === undefined ? NONE : `${redis.pingMs} ms` },
              { label: "Memory used", value: redis.usedMemory ?? NONE },
            ]}
          />
          {redis.error && <p className="text-sm text-danger">{redis.error}</p>}
        </Card>
        <Card title="Main API processes" flush className="flex-1">
          <Table
            label="Main API processes"
            rows={processes}
            rowKey={({ id }) => id}
            columns={PROCESS_COLUMNS}
            empty={wasRead ? <EmptyRow>No process has reported recently.</EmptyRow> : unread}
          />
        </Card>
      </div>
      <Card title="Job queues" flush>
        <Table
          label="Job queues"
          rows={queues}
          rowKey={({ name }) => name}
          columns={QUEUE_COLUMNS}
          empty={unread}
        />
      </Card>
    </div>
  );
}

export function SystemCards() {
  const system = useGetLiveSystemQuery(undefined, POLL);
  return <DataView {...viewOf(system)}>{(data) => <Cards {...data} />}</DataView>;
}
