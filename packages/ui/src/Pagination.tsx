import { ChevronLeft, ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { Button, IconButton } from "./Button.tsx";
import { cn } from "./cn.ts";
import { fivePages, getPageWindow, itemRange, pageCount } from "./paging.ts";
import { useWords } from "./words.ts";

type Props = {
  /** Counted from 1. */
  currentPage: number;
  onPageChange: (page: number) => void;
  totalItems?: number;
  pageSize?: number;
  totalPages?: number;
  loading?: boolean;
  alwaysShow?: boolean;
  /** Page buttons in place of "2 / 9": the first, the last and those around the current one, or five in a row. */
  numbered?: boolean | "five";
  className?: string;
  /** A page-size select. */
  children?: ReactNode;
};

export function Pagination({ currentPage, onPageChange, loading, ...props }: Props) {
  const words = useWords().pagination;
  const { totalItems = 0, pageSize = 10 } = props;
  const pages = props.totalPages ?? pageCount(totalItems, pageSize);
  if (pages <= 1 && !props.alwaysShow) return null;

  const pagesOf = props.numbered === "five" ? fivePages : getPageWindow;
  const pageButtons = pagesOf(pages, currentPage).map((page, index, all) =>
    page === "..." ? (
      <span key={`after-${all[index - 1]}`} className="px-1">
        {page}
      </span>
    ) : (
      <Button
        key={page}
        variant="ghost"
        size="sm"
        aria-label={words.page(page)}
        aria-current={page === currentPage ? "page" : undefined}
        disabled={loading}
        onClick={() => onPageChange(page)}
        className="min-w-7 px-1.5 aria-[current]:bg-accent-soft aria-[current]:text-accent-ink"
      >
        {page}
      </Button>
    ),
  );

  return (
    <nav
      aria-label={words.label}
      className={cn(
        "flex w-full flex-wrap items-center gap-x-4 gap-y-2 text-sm text-muted tabular-nums",
        props.className,
      )}
    >
      <p>{`${words.showing} ${itemRange(totalItems, pageSize, currentPage)} ${words.of} ${totalItems}`}</p>
      {props.children}
      <div className="ml-auto flex items-center gap-1">
        <IconButton
          label={words.previous}
          icon={ChevronLeft}
          variant="secondary"
          size="sm"
          disabled={loading || currentPage <= 1}
          onClick={() => onPageChange(currentPage - 1)}
        />
        {props.numbered ? pageButtons : <span className="px-2">{`${currentPage} / ${pages}`}</span>}
        <IconButton
          label={words.next}
          icon={ChevronRight}
          variant="secondary"
          size="sm"
          disabled={loading || currentPage >= pages}
          onClick={() => onPageChange(currentPage + 1)}
        />
      </div>
    </nav>
  );
}
