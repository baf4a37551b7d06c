/*
 * Shows the connection history for a chosen range as a chart. The range is local state and the
 * query's argument, so switching it fetches the other history, while the live counts come from the
 * page and go straight to the chart.
 */
import type { HistoryRange, LiveCounts } from "@quorvex/contracts/api/admin/live";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { Skeleton } from "@quorvex/ui/Skeleton";
import { useState } from "react";
import { viewOf } from "../../shared/api/failure.ts";
import { Chart } from "./Chart.tsx";
import { POLL, useGetLiveHistoryQuery } from "./liveApi.ts";

/** The worker writes a sample only every five minutes. */
const HISTORY_POLL = { ...POLL, pollingInterval: 150_000 };

const RANGES = [
  { value: "24h", label: "24 hours" },
  { value: "7d", label: "7 days" },
] as const;

interface Props {
  live: LiveCounts | undefined;
  /** When the page last heard from the API; the time axis ends there. */
  readAtMs: number | undefined;
}

export function HistoryCard({ live, readAtMs = 0 }: Props) {
  const [range, setRange] = useState<HistoryRange>("24h");
  // Polls every two and a half minutes, half the time between samples, so a new one isn't missed
  // for long.
  const history = useGetLiveHistoryQuery(range, HISTORY_POLL);
  // Takes the later of the two read times, so the axis reaches the newest data from either source.
  // Before any answer both count as 0.
  const nowMs = Math.max(readAtMs, history.fulfilledTimeStamp ?? 0);

  // currentData is empty while a new range loads, whereas data would still hold the old range's
  // samples and draw them under the new choice.
  return (
    <Card
      title="People connected"
      actions={
        <SegmentedControl
          label="Range"
          size="sm"
          options={RANGES}
          value={range}
          onChange={setRange}
        />
      }
    >
      <DataView
        {...viewOf({ ...history, data: history.currentData })}
        skeleton={<Skeleton className="h-62" />}
      >
        {(data) => <Chart history={data} live={live} nowMs={nowMs} />}
      </DataView>
    </Card>
  );
}
