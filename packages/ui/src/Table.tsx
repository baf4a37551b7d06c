import { useVirtualizer } from "@tanstack/react-virtual";
import { ArrowDown, ArrowUp, ChevronsUpDown } from "lucide-react";
import { type MouseEvent, type ReactNode, useMemo, useState } from "react";
import { Checkbox } from "./Checkbox.tsx";
import { cn } from "./cn.ts";
import { Pagination } from "./Pagination.tsx";
import { pageCount } from "./paging.ts";
import { type Sort, sortRows, type SortValue } from "./sorting.ts";
import { type Align, TableFrame, Td, Th } from "./TableParts.tsx";
import { useWords, type Words } from "./words.ts";

export type Column<Row> = {
  key: string;
  header: ReactNode;
  cell: (row: Row) => ReactNode;
  /** "right" for money and counts: it also sets tabular figures. */
  align?: Align;
  width?: number | string;
  /** Keeps the header for screen readers only: a column of buttons. */
  hideHeader?: boolean;
  /** Makes the column sortable. `true` when the owner sorts the rows (see `onSortChange`). */
  sortBy?: ((row: Row) => SortValue) | true;
  /** The total under the column. */
  footer?: ReactNode;
  /** Keeps the last column in view while the table scrolls sideways. */
  pinned?: boolean;
  className?: string;
};

type Selection<Row> = {
  keys: ReadonlySet<string>;
  onChange: (keys: Set<string>) => void;
  /** Names the row's checkbox. */
  nameOf: (row: Row) => string;
  canSelect?: (row: Row) => boolean;
};

type Props<Row> = {
  label: string;
  rows: readonly Row[];
  rowKey: (row: Row) => string;
  columns: readonly (Column<Row> | false)[];
  /** A click on a row, or Enter on it. Clicks on the row's own controls don't count. */
  onRowClick?: (row: Row) => unknown;
  rowClassName?: (row: Row) => string | false | undefined;
  /** Content across the whole width under a row; return nothing for a closed row. */
  detail?: (row: Row) => ReactNode;
  selection?: Selection<Row>;
  /** The first sort, or with `onSortChange` the current one. */
  sort?: Sort;
  onSortChange?: (sort: Sort) => void;
  /** Pages the rows here, with a pager under them. */
  pageSize?: number;
  /** The first page to show; `onPageChange` tells which one is shown later. */
  startPage?: number;
  onPageChange?: (page: number) => void;
  /** The pager has a button for each page. */
  numbered?: boolean;
  maxHeight?: number | string;
  /** Renders only the visible rows, inside `maxHeight` (70vh by default). */
  virtual?: boolean;
  /** Shown under the header when there are no rows. */
  empty?: ReactNode;
};

const ROW_HEIGHT_PX = 44;
/** In a narrow window the line shows that something may lie under the column. */
const PINNED_HEADER = "sticky right-0 max-xl:border-l";
const PINNED = `${PINNED_HEADER} bg-surface`;
/** The row's hover colour, without what lies under the cell. */
const PINNED_HOVER = "in-[tr:hover]:bg-[color-mix(in_srgb,var(--hover)_60%,var(--surface))]";
const CONTROLS = "a, button, input, label, textarea, [role=combobox]";

export function Table<Row>(props: Props<Row>) {
  const { rowKey, selection, pageSize, virtual = false } = props;
  const words = useWords();
  const [ownSort, setOwnSort] = useState(props.sort);
  const [wantedPage, setWantedPage] = useState(props.startPage ?? 1);
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null);

  const columns = props.columns.filter((column) => !!column);
  if (selection) columns.unshift(selectionColumn(props.rows, rowKey, selection, words));
  const sort = props.onSortChange ? props.sort : ownSort;
  const sortBy = columns.find((column) => column.key === sort?.key)?.sortBy;
  const sorted = useMemo(
    () =>
      sort && typeof sortBy === "function"
        ? sortRows(props.rows, sortBy, sort.direction)
        : props.rows,
    [props.rows, sortBy, sort],
  );

  const page = Math.min(wantedPage, pageCount(sorted.length, pageSize ?? Infinity));
  const rows = pageSize ? sorted.slice((page - 1) * pageSize, page * pageSize) : sorted;
  // oxlint-disable-next-line react/incompatible-library -- only matters under React Compiler, which we don't use
  const virtualizer = useVirtualizer({
    enabled: virtual,
    count: rows.length,
    getScrollElement: () => scroller,
    estimateSize: () => ROW_HEIGHT_PX,
    overscan: 10,
  });
  const visible = virtualizer.getVirtualItems();
  const firstIndex = visible[0]?.index ?? 0;
  const shown = virtual ? rows.slice(firstIndex, firstIndex + visible.length) : rows;

  function setPage(next: number) {
    setWantedPage(next);
    props.onPageChange?.(next);
  }

  function changeSort(key: string) {
    const flip = sort?.key === key && sort.direction === "asc";
    (props.onSortChange ?? setOwnSort)({ key, direction: flip ? "desc" : "asc" });
    setPage(1);
  }

  return (
    <>
      <TableFrame
        label={props.label}
        maxHeight={props.maxHeight ?? (virtual ? "70vh" : undefined)}
        rowCount={virtual ? rows.length + 1 : undefined}
        scrollerRef={setScroller}
      >
        <thead>
          <tr>
            {columns.map((column) => (
              <HeaderCell key={column.key} column={column} sort={sort} onSort={changeSort} />
            ))}
          </tr>
        </thead>
        {virtual && (
          <tbody aria-hidden>
            <tr style={{ height: visible[0]?.start ?? 0 }} />
          </tbody>
        )}
        {shown.map((row, offset) => (
          // One tbody a row, so that a row and its detail are measured together.
          <tbody
            key={rowKey(row)}
            data-index={firstIndex + offset}
            ref={virtual ? virtualizer.measureElement : undefined}
          >
            <BodyRow row={row} columns={columns} table={props} />
          </tbody>
        ))}
        {virtual && (
          <tbody aria-hidden>
            <tr style={{ height: virtualizer.getTotalSize() - (visible.at(-1)?.end ?? 0) }} />
          </tbody>
        )}
        {rows.length > 0 && columns.some((column) => column.footer !== undefined) && (
          <tfoot>
            <tr>
              {columns.map((column) => (
                <Td key={column.key} align={column.align}>
                  {column.footer}
                </Td>
              ))}
            </tr>
          </tfoot>
        )}
      </TableFrame>
      {rows.length === 0 && props.empty}
      {pageSize && (
        <Pagination
          currentPage={page}
          onPageChange={setPage}
          totalItems={sorted.length}
          pageSize={pageSize}
          numbered={props.numbered}
          className="border-t px-5 py-2.5"
        />
      )}
    </>
  );
}

type HeaderProps<Row> = { column: Column<Row>; sort?: Sort; onSort: (key: string) => void };

const SORTED = {
  asc: { icon: ArrowUp, name: "ascending" },
  desc: { icon: ArrowDown, name: "descending" },
} as const;

function HeaderCell<Row>({ column, sort, onSort }: HeaderProps<Row>) {
  const sorted = sort?.key === column.key ? SORTED[sort.direction] : undefined;
  const Icon = sorted?.icon ?? ChevronsUpDown;
  return (
    <Th
      align={column.align}
      style={{ width: column.width }}
      aria-sort={sorted?.name}
      className={cn(column.pinned && PINNED_HEADER)}
    >
      {column.sortBy ? (
        <button
          type="button"
          onClick={() => onSort(column.key)}
          className={cn(
            "inline-flex h-6 items-center gap-1 rounded-sm hover:text-ink",
            column.align === "right" && "flex-row-reverse",
            sorted && "text-ink",
          )}
        >
          {column.header}
          <Icon className={cn("size-3", !sorted && "opacity-60")} />
        </button>
      ) : (
        <div className={cn(column.hideHeader && "sr-only")}>{column.header}</div>
      )}
    </Th>
  );
}

type RowProps<Row> = { row: Row; columns: Column<Row>[]; table: Props<Row> };

function BodyRow<Row>({ row, columns, table }: RowProps<Row>) {
  const { onRowClick } = table;
  const detail = table.detail?.(row);

  function click(event: MouseEvent<HTMLElement>) {
    const target = event.target as Element;
    // A popup opened from the row is outside it in the DOM, but its events still arrive here.
    if (event.currentTarget.contains(target) && !target.closest(CONTROLS)) void onRowClick?.(row);
  }

  return (
    <>
      <tr
        tabIndex={onRowClick && 0}
        onClick={onRowClick && click}
        onKeyDown={(event) => {
          if (event.key === "Enter" && event.target === event.currentTarget) void onRowClick?.(row);
        }}
        className={cn(
          "-outline-offset-2",
          onRowClick && "cursor-pointer hover:bg-hover/60",
          table.selection?.keys.has(table.rowKey(row)) && "bg-accent-soft/50",
          table.rowClassName?.(row),
        )}
      >
        {columns.map((column, index) => (
          <Td
            key={column.key}
            rowHeader={index === (table.selection ? 1 : 0)}
            align={column.align}
            className={cn(
              column.className,
              column.pinned && PINNED,
              column.pinned && onRowClick && PINNED_HOVER,
            )}
          >
            {column.cell(row)}
          </Td>
        ))}
      </tr>
      {detail && (
        <tr>
          <Td colSpan={columns.length} className="bg-sunken py-4">
            {detail}
          </Td>
        </tr>
      )}
    </>
  );
}

/** The header's checkbox covers the selectable rows of every page, and leaves other keys alone. */
function selectionColumn<Row>(
  rows: readonly Row[],
  rowKey: (row: Row) => string,
  { keys, onChange, nameOf, canSelect = () => true }: Selection<Row>,
  words: Words,
): Column<Row> {
  const selectable = rows.filter(canSelect).map(rowKey);
  const selectedCount = selectable.filter((key) => keys.has(key)).length;

  function change(changed: string[], checked: boolean) {
    const next = new Set(keys);
    for (const key of changed) {
      if (checked) next.add(key);
      else next.delete(key);
    }
    onChange(next);
  }

  return {
    key: "selection",
    width: 48,
    header: (
      <Checkbox
        label={words.selectAll}
        hideLabel
        checked={selectedCount > 0 && selectedCount === selectable.length}
        indeterminate={selectedCount > 0 && selectedCount < selectable.length}
        disabled={selectable.length === 0}
        onChange={(checked) => change(selectable, checked)}
      />
    ),
    cell: (row) => (
      <Checkbox
        label={words.selectRow(nameOf(row))}
        hideLabel
        checked={keys.has(rowKey(row))}
        disabled={!canSelect(row)}
        onChange={(checked) => change([rowKey(row)], checked)}
      />
    ),
  };
}
