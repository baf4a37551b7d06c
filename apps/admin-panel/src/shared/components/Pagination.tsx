import { Button } from "@quorvex/ui/Button";

interface Props {
  /** Counted from 1. */
  page: number;
  pages: number;
  total?: number;
  /** Replaces the usual "30 total · page 1 of 3". */
  caption?: string;
  onPage: (page: number) => void;
}

/** The bar under a table, as the last child of a `flush` card. */
export function Pagination({ page, pages, total, caption, onPage }: Props) {
  if (!total && pages <= 1) return null;
  const count = total === undefined ? "" : `${total} total`;
  const position = pages > 1 ? ` · page ${page} of ${pages}` : "";
  return (
    <nav
      aria-label="Pages"
      className="flex min-h-12 items-center gap-2 border-t px-5 py-2 text-sm text-muted tabular-nums"
    >
      <p className="mr-auto">{caption ?? count + position}</p>
      {pages > 1 && (
        <>
          <Button size="sm" disabled={page <= 1} onClick={() => onPage(page - 1)}>
            Prev
          </Button>
          <Button size="sm" disabled={page >= pages} onClick={() => onPage(page + 1)}>
            Next
          </Button>
        </>
      )}
    </nav>
  );
}
