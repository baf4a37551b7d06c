/*
 * Shows a list of rows as a table, ten to a page, with a pager and a text for an empty list. It
 * keeps the page number itself, so a caller that swaps in another list needs a new key to return
 * to page one.
 */
import { Card } from "@quorvex/ui/Card";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Pagination } from "@quorvex/ui/Pagination";
import { type Column, Table } from "@quorvex/ui/Table";
import { SearchX } from "lucide-react";
import { useState } from "react";

const PAGE_SIZE = 10;

type Props<Row> = { label: string; rows: readonly Row[]; columns: Column<Row>[]; empty: string };

/** Pages before it builds rows: a file can hold millions of them, and they have no ids. */
export function FoundTable<Row>({ label, rows, columns, empty }: Props<Row>) {
  const [page, setPage] = useState(1);
  // Pages count from 1: page 3 takes indexes 20 to 29.
  const shown = rows.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE);
  return (
    <Card flush>
      <Table
        label={label}
        rows={shown}
        rowKey={(row) => String(shown.indexOf(row))}
        columns={columns}
        empty={<EmptyState compact icon={SearchX} title={empty} />}
      />
      <Pagination
        currentPage={page}
        totalItems={rows.length}
        pageSize={PAGE_SIZE}
        onPageChange={setPage}
      />
    </Card>
  );
}
