import type { ComponentProps, ReactNode, Ref } from "react";
import { cn } from "./cn.ts";
import { Scroller } from "./Scroller.tsx";

export type Align = "left" | "right" | "center";

const ALIGN = {
  left: "text-left",
  right: "text-right whitespace-nowrap tabular-nums",
  center: "text-center",
};

type FrameProps = {
  label: string;
  /** The table scrolls inside this height, under its header and above its totals. */
  maxHeight?: number | string;
  rowCount?: number;
  scrollerRef?: Ref<HTMLDivElement>;
  children: ReactNode;
};

/** The frame of a hand-built table. Fill it with thead, tbody and tfoot, using `Th` and `Td`. */
export function TableFrame({ label, maxHeight, rowCount, scrollerRef, children }: FrameProps) {
  return (
    <Scroller ref={scrollerRef} style={{ maxHeight }}>
      <table
        aria-label={label}
        aria-rowcount={rowCount}
        className="w-full border-separate border-spacing-0 text-sm [&>tbody:last-of-type>tr:last-child>*]:border-b-0 [&>tfoot]:sticky [&>tfoot]:bottom-0 [&>tfoot]:bg-sunken [&>tfoot]:font-semibold [&>tfoot>tr>*]:border-t [&>tfoot>tr>*]:border-b-0 [&>thead]:sticky [&>thead]:top-0 [&>thead]:z-1"
      >
        {children}
      </table>
    </Scroller>
  );
}

type CellProps<Tag extends "th" | "td"> = Omit<ComponentProps<Tag>, "align"> & { align?: Align };

export function Th({ align = "left", className, ...rest }: CellProps<"th">) {
  return (
    <th
      scope="col"
      className={cn(
        "h-9 border-b bg-sunken px-3 text-xs font-semibold whitespace-nowrap text-muted first:pl-5 last:pr-5",
        ALIGN[align],
        className,
      )}
      {...rest}
    />
  );
}

/** `rowHeader` marks the cell that names its row: screen readers say it with each of the row's cells. */
export function Td({
  align = "left",
  rowHeader,
  className,
  ...rest
}: CellProps<"td"> & { rowHeader?: boolean }) {
  const Cell = rowHeader ? "th" : "td";
  return (
    <Cell
      scope={rowHeader ? "row" : undefined}
      className={cn("h-11 border-b px-3 py-1.5 first:pl-5 last:pr-5", ALIGN[align], className)}
      {...rest}
    />
  );
}
