import { useVirtualizer } from "@tanstack/react-virtual";
import { type ReactNode, useState } from "react";
import { cn } from "./cn.ts";
import { Scroller } from "./Scroller.tsx";

type Props<Item> = {
  label: string;
  items: readonly Item[];
  itemKey: (item: Item) => string;
  /** A first guess; each item is measured once it is shown. */
  itemHeightPx?: number;
  /** Sets the height; at most 70vh by default. */
  className?: string;
  children: (item: Item, index: number) => ReactNode;
};

/** A long list that renders only its visible items. */
export function VirtualList<Item>({ items, itemKey, itemHeightPx = 48, ...props }: Props<Item>) {
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null);
  // oxlint-disable-next-line react/incompatible-library -- only matters under React Compiler, which we don't use
  const virtualizer = useVirtualizer({
    count: items.length,
    getScrollElement: () => scroller,
    getItemKey: (index) => itemKey(items[index] as Item),
    estimateSize: () => itemHeightPx,
    overscan: 6,
  });

  return (
    <Scroller ref={setScroller} className={cn("max-h-[70vh]", props.className)}>
      <ul
        aria-label={props.label}
        className="relative"
        style={{ height: virtualizer.getTotalSize() }}
      >
        {virtualizer.getVirtualItems().map(({ key, index, start }) => (
          <li
            key={key}
            ref={virtualizer.measureElement}
            data-index={index}
            aria-posinset={index + 1}
            aria-setsize={items.length}
            className="absolute inset-x-0"
            style={{ top: start }}
          >
            {props.children(items[index] as Item, index)}
          </li>
        ))}
      </ul>
    </Scroller>
  );
}
