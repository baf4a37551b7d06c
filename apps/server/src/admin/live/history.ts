/** The chart's points, from the samples that the worker writes. */
import {
  HISTORY_RANGES,
  type HistoryRange,
  type LiveCounts,
  type LiveHistory,
} from "@quorvex/contracts/api/admin/live";
import { groupBy } from "../../platform/groupBy.ts";
import { AdminPresenceStats, type PresenceStat } from "../../records/office/presenceStats.ts";
import { requireDatabase } from "../pipeline/database.ts";

/** Seven days are 2,016 samples. */
const MAX_SAMPLES = 3_000;

type Figure = Exclude<keyof LiveCounts, "at">;

/** The highest value and not the mean, so that a short peak stays visible. */
function pointOf(at: string, samples: Partial<PresenceStat>[]): LiveCounts {
  // A figure that a sample lacks counts as 0. The maximum of no samples would be -Infinity, so a
  // bucket must hold at least one.
  const highest = (figure: Figure) => Math.max(...samples.map((sample) => sample[figure] ?? 0));
  return {
    at,
    agents: highest("agents"),
    employers: highest("employers"),
    managers: highest("managers"),
    sockets: highest("sockets"),
  };
}

export async function history(range: HistoryRange): Promise<LiveHistory> {
  requireDatabase();
  const { spanMs, stepMs } = HISTORY_RANGES[range];
  const samples = await AdminPresenceStats.find({ at: { $gte: new Date(Date.now() - spanMs) } })
    .select("-_id at agents employers managers sockets")
    .sort({ at: 1 })
    .limit(MAX_SAMPLES)
    .lean();
  // Rounds down to a multiple of the step since the epoch: with half-hour steps, 10:25 falls to
  // 10:00 and 10:30 stays.
  const bucketStart = (at: Date) => new Date(at.getTime() - (at.getTime() % stepMs));
  // Outside the seven-day range the key is the sample's own time, so samples are not merged.
  const buckets = groupBy(samples, ({ at }) =>
    (range === "7d" ? bucketStart(at) : at).toISOString(),
  );
  // The samples were sorted by time, so the points run from oldest to newest. A step without
  // samples has no point.
  return { range, points: [...buckets].map(([at, bucket]) => pointOf(at, bucket)) };
}
