/*
 * Draws the history of connected users as an SVG line chart, with one line per series and a box of
 * exact counts under the pointer. chartOf turns the samples and the live counts into points,
 * segments and a scale; xOf and yOf map those to pixels, and hover maps a pixel back to a time.
 * The measured width feeds both directions, so they must use the same margins and span.
 */
import type { LiveCounts, LiveHistory } from "@quorvex/contracts/api/admin/live";
import { cn } from "@quorvex/ui/cn.ts";
import { POPUP } from "@quorvex/ui/styles.ts";
import { type PointerEvent, useCallback, useState } from "react";
import {
  axisLabel,
  chartOf,
  nearestPoint,
  noteOf,
  type Point,
  pointTitle,
  SERIES,
} from "./chartModel.ts";

const HEIGHT = 220;
/**
 * The left margin leaves room for the value labels, and the bottom one for the two time labels.
 * The plot is 220 - 8 - 24 = 188 pixels high.
 */
const MARGIN = { top: 8, right: 6, bottom: 24, left: 32 };
const PLOT_HEIGHT = HEIGHT - MARGIN.top - MARGIN.bottom;

/** The drawing is as wide as its box in pixels, so that its text keeps its size. */
function useWidth() {
  // A width for the first render, before the box has been measured.
  const [width, setWidth] = useState(600);
  // useCallback keeps the ref function the same between renders. A new one each time would make
  // React disconnect the observer and create another on every render. The returned function is the
  // ref's cleanup.
  const measure = useCallback((box: HTMLDivElement) => {
    const observer = new ResizeObserver(() => setWidth(box.clientWidth));
    observer.observe(box);
    return () => observer.disconnect();
  }, []);
  return [width, measure] as const;
}

/**
 * bg-current takes the text colour, so the same colour class serves the dot here and the line in
 * the chart.
 */
function Swatch({ colour }: { colour: string }) {
  return <span className={cn("mr-1.5 inline-block size-2 rounded-full bg-current", colour)} />;
}

/**
 * x is the point's place in the drawing. isLeft moves the box by its own width, so that it opens
 * to the left of the point and stays clear of the right edge.
 */
function HoverBox({ point, x, isLeft }: { point: Point; x: number; isLeft: boolean }) {
  return (
    <div
      role="tooltip"
      style={{ left: x, translate: isLeft ? "calc(-100% - 12px)" : "12px" }}
      className={cn(POPUP, "pointer-events-none absolute top-2 w-max px-3 py-2 text-xs leading-5")}
    >
      <p className="font-semibold">{pointTitle(point)}</p>
      {SERIES.map(({ key, label, colour }) => (
        <p key={key}>
          <Swatch colour={colour} />
          {label}: {point[key]}
        </p>
      ))}
      <p className="text-muted">Connections: {point.sockets}</p>
    </div>
  );
}

interface Props {
  history: LiveHistory;
  /** Drawn as the last point. */
  live: LiveCounts | undefined;
  nowMs: number;
}

export function Chart({ history, live, nowMs }: Props) {
  const [width, measure] = useWidth();
  // Keeps the time under the pointer and not a point, so that after new samples arrive the nearest
  // point is looked up again among the current ones.
  const [hoverMs, setHoverMs] = useState<number | null>(null);
  const { startMs, spanMs, points, top, segments } = chartOf(history, live, nowMs);
  // Comes after the hooks, which React needs on every render.
  if (points.length === 0) {
    return (
      <p className="py-16 text-center text-muted">
        No samples yet — the worker writes one every 5 minutes.
      </p>
    );
  }

  const right = width - MARGIN.right;
  const plotWidth = right - MARGIN.left;
  // Clamps the share of the span to 0–1, so a sample just outside the time range sits on the edge
  // of the plot. At a width of 600 the plot is 562 wide, and a point halfway through lands at 32 +
  // 281 = 313.
  const xOf = ({ timeMs }: Point) =>
    MARGIN.left + Math.min(Math.max((timeMs - startMs) / spanMs, 0), 1) * plotWidth;
  // SVG counts y downwards, so the share is turned round: a value of top lands at 8, half of it at
  // 102 and zero at 196. It needs a top above zero.
  const yOf = (value: number) => MARGIN.top + (1 - value / top) * PLOT_HEIGHT;
  const hovered = hoverMs === null ? undefined : nearestPoint(points, hoverMs);

  function hover({ currentTarget, clientX, clientY }: PointerEvent<SVGSVGElement>) {
    // The inverse matrix turns screen coordinates into the drawing's own, whatever the page's
    // scroll position or the drawing's scale.
    const toDrawing = currentTarget.getScreenCTM()?.inverse();
    const { x } = new DOMPoint(clientX, clientY).matrixTransform(toDrawing);
    // The reverse of xOf without its clamp: an x of 313 at a width of 600 gives the middle of the
    // span. Over a margin the time falls outside the range, and nearestPoint then chooses among
    // the points there are.
    setHoverMs(startMs + ((x - MARGIN.left) / plotWidth) * spanMs);
  }

  function draw(segment: Point[], key: (typeof SERIES)[number]["key"]) {
    const [first] = segment;
    // A line through one point has no length and wouldn't show, so a lone sample is drawn as a
    // dot.
    if (first && segment.length === 1) {
      return <circle key={first.at} cx={xOf(first)} cy={yOf(first[key])} r={3} />;
    }
    // Each segment is a line of its own, so nothing is drawn across the space between two
    // segments.
    return (
      <polyline
        key={first?.at}
        points={segment.map((point) => `${xOf(point)},${yOf(point[key])}`).join(" ")}
        className="fill-none stroke-current stroke-[1.75] [stroke-linejoin:round]"
      />
    );
  }

  return (
    <div ref={measure} className="relative">
      <svg
        // An inline drawing can't be an img element.
        role="img"
        aria-label="Concurrent users"
        viewBox={`0 0 ${width} ${HEIGHT}`}
        style={{ height: HEIGHT }}
        className="w-full fill-current text-2xs text-muted tabular-nums"
        onPointerMove={hover}
        onPointerLeave={() => setHoverMs(null)}
      >
        {[0, top / 2, top].map((value) => (
          <g key={value} transform={`translate(0 ${yOf(value)})`}>
            <line x1={MARGIN.left} x2={right} className="stroke-line" />
            <text x={MARGIN.left - 8} dy="0.35em" textAnchor="end">
              {Math.round(value)}
            </text>
          </g>
        ))}
        <text x={MARGIN.left} y={HEIGHT - 4}>
          {axisLabel(startMs, history.range)}
        </text>
        <text x={right} y={HEIGHT - 4} textAnchor="end">
          {axisLabel(nowMs, history.range)}
        </text>
        {SERIES.map(({ key, colour }) => (
          <g key={key} className={colour}>
            {segments.map((segment) => draw(segment, key))}
          </g>
        ))}
        {hovered && (
          <path
            d={`M${xOf(hovered)} ${MARGIN.top}v${PLOT_HEIGHT}`}
            strokeDasharray="4 4"
            className="stroke-current"
          />
        )}
      </svg>
      {hovered && <HoverBox point={hovered} x={xOf(hovered)} isLeft={xOf(hovered) > width / 2} />}
      <div className="mt-3 flex flex-wrap gap-x-4 gap-y-1 text-xs">
        {SERIES.map(({ key, label, colour }) => (
          <span key={key} className="font-medium">
            <Swatch colour={colour} />
            {label}
          </span>
        ))}
        <span className="ml-auto text-muted">{noteOf(history.range, live !== undefined)}</span>
      </div>
    </div>
  );
}
