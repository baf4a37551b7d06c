/** What the chart draws, in times and values. `Chart.tsx` turns these into pixels. */
import {
  HISTORY_RANGES,
  type HistoryRange,
  type LiveCounts,
  type LiveHistory,
} from "@quorvex/contracts/api/admin/live";

/** One missed sample is bridged; two are a gap. */
const GAP_STEPS = 2.5;

/**
 * `top` is taken over these keys alone, so the `sockets` count never stretches the value axis.
 */
export const SERIES = [
  { key: "agents", label: "Agents", colour: "text-hue-blue" },
  { key: "employers", label: "Employers", colour: "text-hue-pink" },
  { key: "managers", label: "Managers", colour: "text-hue-yellow" },
] as const;

export interface Point extends LiveCounts {
  timeMs: number;
  isLive?: boolean;
}

/**
 * Opens a new segment where the distance to the previous point exceeds `GAP_STEPS` steps, so the
 * points must be in time order. Starting from -Infinity makes the first point open a segment,
 * which is why `at(-1)` finds one; no points give no segments.
 */
function segmentsOf(points: Point[], stepMs: number): Point[][] {
  const segments: Point[][] = [];
  let previousMs = -Infinity;
  for (const point of points) {
    if (point.timeMs - previousMs > GAP_STEPS * stepMs) segments.push([]);
    segments.at(-1)?.push(point);
    previousMs = point.timeMs;
  }
  return segments;
}

/** The time axis spans the whole range, so a stretch without samples stays empty. */
export function chartOf(history: LiveHistory, live: LiveCounts | undefined, nowMs: number) {
  const { spanMs, stepMs } = HISTORY_RANGES[history.range];
  const startMs = nowMs - spanMs;
  const points: Point[] = history.points
    .map((sample) => ({ ...sample, timeMs: Date.parse(sample.at) }))
    // The first bucket of seven days starts before its samples do.
    .filter(({ timeMs }) => timeMs > startMs - stepMs);
  // The live point is added only if it is newer than the last kept sample; with no samples it
  // stands alone. Its time is capped at `nowMs`, since a server clock ahead of the browser's would
  // put it beyond the end of the axis.
  if (live && Date.parse(live.at) > (points.at(-1)?.timeMs ?? -Infinity)) {
    points.push({ ...live, timeMs: Math.min(Date.parse(live.at), nowMs), isLive: true });
  }
  // At least 1, so the scale keeps a height when there are no points or each count is 0.
  const top = Math.max(1, ...points.flatMap((point) => SERIES.map(({ key }) => point[key])));
  return { startMs, spanMs, points, top, segments: segmentsOf(points, stepMs) };
}

/**
 * On a tie `<=` keeps the earlier point: between points at 0 and 10, time 5 picks the one at 0. An
 * empty list gives undefined.
 */
export function nearestPoint(points: Point[], timeMs: number): Point | undefined {
  const distance = (point: Point) => Math.abs(point.timeMs - timeMs);
  return points.reduce<Point | undefined>(
    (best, point) => (best && distance(best) <= distance(point) ? best : point),
    undefined,
  );
}

export function axisLabel(timeMs: number, range: HistoryRange): string {
  return new Date(timeMs).toLocaleString(
    undefined,
    range === "7d" ? { weekday: "short", day: "numeric" } : { hour: "2-digit", minute: "2-digit" },
  );
}

export function pointTitle({ timeMs, isLive }: Point): string {
  const time = new Date(timeMs);
  return isLive ? `Now (live) · ${time.toLocaleTimeString()}` : time.toLocaleString();
}

export function noteOf(range: HistoryRange, hasLivePoint: boolean): string {
  const buckets = range === "7d" ? " (the highest of each 30)" : "";
  const live = hasLivePoint ? "; the last point is now" : "";
  return `Every 5 minutes${buckets}${live}. A pause in the samples shows as a gap.`;
}
