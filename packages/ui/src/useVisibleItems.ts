import { useVirtualizer } from "@tanstack/react-virtual";
import { type CSSProperties, type RefCallback, useLayoutEffect, useState } from "react";

type Options = {
  count: number;
  itemKey: (index: number) => string;
  /** A first guess; each item is measured once it is shown. */
  itemHeightPx: number;
  gapPx?: number;
};

export type VisibleItem = {
  index: number;
  /** For the item's element. */
  props: {
    ref: RefCallback<HTMLElement>;
    "data-index": number;
    "aria-posinset": number;
    "aria-setsize": number;
  };
};

/** How far the list begins below the top of the page's content. Other parts of the page can move it. */
function useOffset(list: HTMLElement | null, page: HTMLElement | null): number {
  const [offset, setOffset] = useState(0);
  useLayoutEffect(() => {
    const content = page?.firstElementChild;
    if (!list || !page || !content) return;
    const measure = () =>
      setOffset(
        list.getBoundingClientRect().top - page.getBoundingClientRect().top + page.scrollTop,
      );
    const observer = new ResizeObserver(measure);
    observer.observe(content);
    measure();
    return () => observer.disconnect();
  }, [list, page]);
  return offset;
}

/**
 * For a long list that scrolls with the page (`main`): the items to render, those in view and a few around
 * them. The list's padding takes the place of the others. For a list with a scroll area of its own, use
 * `VirtualList`.
 */
export function useVisibleItems({ count, itemKey, itemHeightPx, gapPx = 0 }: Options): {
  listProps: { ref: RefCallback<HTMLElement>; style: CSSProperties };
  items: VisibleItem[];
} {
  const [list, setList] = useState<HTMLElement | null>(null);
  const page = list?.closest("main") ?? null;
  const offset = useOffset(list, page);
  // oxlint-disable-next-line react/incompatible-library -- only matters under React Compiler, which we don't use
  const virtualizer = useVirtualizer({
    count,
    getScrollElement: () => page,
    getItemKey: itemKey,
    estimateSize: () => itemHeightPx,
    gap: gapPx,
    scrollMargin: offset,
    overscan: 5,
  });
  const visible = virtualizer.getVirtualItems();
  const [first, last] = [visible[0], visible.at(-1)];
  const paddingTop = first ? first.start - offset : 0;
  const paddingBottom = virtualizer.getTotalSize() - (last ? last.end - offset : 0);
  return {
    listProps: { ref: setList, style: { paddingTop, paddingBottom } },
    items: visible.map(({ index }) => ({
      index,
      props: {
        ref: virtualizer.measureElement,
        "data-index": index,
        "aria-posinset": index + 1,
        "aria-setsize": count,
      },
    })),
  };
}
