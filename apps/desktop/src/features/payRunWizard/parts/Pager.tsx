import { Pagination } from "@quorvex/ui/Pagination";
import type { ReactNode } from "react";

export const PAGE_SIZE = 25;

/** The items of a page. A page beyond the last gives the last. */
export function pageOf<Item>(items: readonly Item[], wanted: number, size = PAGE_SIZE) {
  const page = Math.min(wanted, Math.max(1, Math.ceil(items.length / size)));
  return { page, items: items.slice((page - 1) * size, page * size) };
}

interface Props {
  total: number;
  page: number;
  onPage: (page: number) => void;
  size?: number;
  /** A page-size select. */
  children?: ReactNode;
}

/** Shows nothing while one page holds every row. */
export function Pager({ total, page, onPage, size = PAGE_SIZE, children }: Props) {
  return (
    <Pagination
      numbered="five"
      totalItems={total}
      pageSize={size}
      currentPage={page}
      onPageChange={onPage}
      alwaysShow={Boolean(children)}
      className="border-t px-5 py-2.5"
    >
      {children}
    </Pagination>
  );
}
