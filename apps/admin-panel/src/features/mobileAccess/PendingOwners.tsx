/*
 * Shows the queue of company owners who wait for verification, with a decision on each row. Search
 * text and page come from `useAddressFilters` and go into the query, so changing either asks for
 * another list. `useDecisions` holds both mutations and returns the actions column, which joins
 * the constant columns, and a `line` that stands above the card.
 */
import type { PendingOwnerView } from "@quorvex/contracts/phoneAccess";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { type Column, Table } from "@quorvex/ui/Table";
import { useAddressFilters } from "../../shared/address.ts";
import { listView } from "../../shared/api/listView.ts";
import { EmptyRow } from "../../shared/components/EmptyRow.tsx";
import { FilterSearch } from "../../shared/components/FilterControls.tsx";
import { Pagination } from "../../shared/components/Pagination.tsx";
import { ageOf, formatDateTime, NONE } from "../../shared/formats.ts";
import { useCanChange } from "../../shared/state/hooks.ts";
import {
  failureText,
  useApproveOwnerMutation,
  useGetPendingOwnersQuery,
  useRejectOwnerMutation,
} from "./mobileAccessApi.ts";
import { type Ask, useAskAndRun } from "./useAskAndRun.ts";

/**
 * Polling brings in new owners, and removes those decided elsewhere, without a reload.
 */
const REFRESH = { pollingInterval: 30_000, refetchOnMountOrArgChange: true };

const COLUMNS: Column<PendingOwnerView>[] = [
  {
    key: "company",
    header: "Company",
    className: "font-medium",
    // `||` treats an empty name like a missing one.
    cell: (row) => row.companyName || NONE,
  },
  { key: "office", header: "Payroll office", cell: (row) => row.agentOffice || NONE },
  {
    key: "invited",
    header: "Invited email",
    cell: (row) => <span className="font-mono text-xs">{row.invitedEmail || NONE}</span>,
  },
  {
    key: "known",
    header: "Company emails",
    // An empty list joins to an empty string, which is falsy and so gives way to "none on record".
    cell: (row) => row.companyEmails.join(", ") || <i className="text-muted">none on record</i>,
  },
  {
    key: "age",
    header: "Age",
    className: "whitespace-nowrap",
    cell: (row) => <span title={formatDateTime(row.createdAt)}>{ageOf(row.createdAt)}</span>,
  },
];

/**
 * Called once for the whole table and not per row, so the rows share the state of both mutations.
 */
function useDecisions(ask: Ask) {
  const [approve, approval] = useApproveOwnerMutation();
  const [reject, rejection] = useRejectOwnerMutation();
  const { line, askAndRun } = useAskAndRun(ask);
  const canChange = useCanChange();
  // While one decision is being sent, the buttons of each row are disabled, so a second one cannot
  // start beside it.
  const isDeciding = approval.isLoading || rejection.isLoading;

  function cell({ linkId, companyName, invitedEmail }: PendingOwnerView) {
    // Users without the right to change see this text instead of buttons, so the column is never
    // blank.
    if (!canChange) return <span className="text-muted">view only</span>;
    const toApprove = {
      title: "Approve this owner?",
      description: `${companyName} — the person at ${invitedEmail} will get access and an email.`,
      confirmLabel: "Approve",
    };
    // `tone` needs `as const` to remain the literal "danger"; in a plain object it would widen to
    // `string`.
    const toReject = {
      title: "Reject this owner?",
      description: `${companyName} — access is declined and the person is told by email.`,
      confirmLabel: "Reject",
      tone: "danger" as const,
    };
    // Each button hands over its question together with a function, so the click itself sends no
    // mutation. The `linkId` identifies the decision; company and email serve just the wording.
    return (
      <div className="flex justify-end gap-2">
        <Button
          size="sm"
          disabled={isDeciding}
          onClick={() => askAndRun(toApprove, () => approve(linkId))}
        >
          Approve
        </Button>
        <Button
          size="sm"
          className="text-danger"
          disabled={isDeciding}
          onClick={() => askAndRun(toReject, () => reject(linkId))}
        >
          Reject
        </Button>
      </div>
    );
  }

  // `as const` likewise keeps `align` the literal "right".
  const column = {
    key: "actions",
    header: "Actions",
    hideHeader: true,
    align: "right",
    cell,
  } as const;
  return { line, column };
}

export function PendingOwners({ ask }: { ask: Ask }) {
  const { filters, page, set } = useAddressFilters(["q"]);
  const query = useGetPendingOwnersQuery({ ...filters, page }, REFRESH);
  const { data: queue, loading } = listView(query);
  const decisions = useDecisions(ask);
  // At 20 rows a page, 41 owners make 3 pages. If the last row of page 3 is decided, 40 are left
  // and this becomes 2 while `page` is still 3; the pagination then takes the larger number, so
  // the current page stays within its range. It is 0 until a queue is known.
  const pages = queue ? Math.ceil(queue.total / queue.pageSize) : 0;

  // After an error the empty text is withheld, since a failed read does not prove that nobody is
  // waiting. Rows turn grey during each fetch, polls included, but stay in place.
  return (
    <>
      {decisions.line}
      <Card
        flush
        title="Owner verification queue"
        description="Owners whose email is not the company's own email wait here."
        actions={
          <FilterSearch
            label="Company, email or office"
            value={filters.q}
            onChange={(q) => set({ q })}
          />
        }
      >
        {query.error && (
          <Banner tone="danger" className="m-4">
            {failureText(query.error)}
          </Banner>
        )}
        <Table
          label="Owners who wait"
          rows={queue?.items ?? []}
          rowKey={({ linkId }) => linkId}
          columns={[...COLUMNS, decisions.column]}
          rowClassName={() => query.isFetching && "text-muted"}
          empty={
            !query.error && <EmptyRow loading={loading}>Nothing waiting for verification.</EmptyRow>
          }
        />
        {/* Deciding the last row of a later page must leave a way back. */}
        {queue && (pages > 1 || page > 1) && (
          <Pagination
            page={page}
            pages={Math.max(pages, page)}
            total={queue.total}
            onPage={(next) => set({ page: String(next) })}
          />
        )}
      </Card>
    </>
  );
}
