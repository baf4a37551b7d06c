/*
 * Lists an office's company transfers in three tabs and opens the dialogs that start, claim or
 * inspect one. The tab and page number live in component state and shape the list request, while
 * the open transfer's id lives in the address, so a path with `?id=` opens its dialog directly.
 * The list is fetched again after a live `transfer:update` event, a change made in the detail
 * dialog or a sent claim. What a row says about its next step, its openness and its label is
 * derived by the helpers in `transfers.ts`.
 */
import type { TransferBox } from "@quorvex/contracts/api/companyTransfers";
import type { TransferView } from "@quorvex/contracts/companyTransferViews";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Pagination } from "@quorvex/ui/Pagination";
import { type Column, Table } from "@quorvex/ui/Table";
import { Tabs } from "@quorvex/ui/Tabs";
import { ArrowLeftRight, KeyRound } from "lucide-react";
import { useState } from "react";
import { useSearchParams } from "react-router";
import { companyTransfersAPI } from "../../shared/api/services/office.ts";
import { formatInstantDate } from "../../shared/formats/dates.ts";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useNow } from "../../shared/hooks/useNow.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useLiveReload } from "../../shared/realtime/useLive.ts";
import { ClaimTransferModal } from "./ClaimTransferModal.tsx";
import { AgentCodeModal } from "./CodeDialogs.tsx";
import { type T, texts } from "./texts.ts";
import { TransferDetailModal } from "./TransferDetailModal.tsx";
import { StatusBadge } from "./TransferFacts.tsx";
import { companyLabel, isOpen, nextStep, transferError } from "./transfers.ts";

/**
 * The order here is the order of the tabs, and each value also picks the tab's label and the text
 * of its empty list.
 */
const BOXES = ["incoming", "outgoing", "history"] as const;
/**
 * Three days in milliseconds: 3 × 86,400,000 = 259,200,000.
 */
const NEAR_MS = 3 * 86_400_000;
/**
 * Sent with the request and also used as the pager's page size, so the two can't drift apart. With
 * 20 transfers there is no pager; the 21st brings it in with a second page.
 */
const limit = 20;

/**
 * Depends on the language and the current time, so the columns are built again on each render of
 * the rows.
 */
function columnsOf(t: T, now: number): Column<TransferView>[] {
  // With two days left the difference is 172,800,000, which is near; exactly three days is not. A
  // deadline already past gives a negative difference and stays near for as long as the status is
  // open.
  const isNear = (row: TransferView) =>
    isOpen(row) && Date.parse(row.deadlines.expiresAt ?? "") - now < NEAR_MS;
  return [
    {
      key: "ref",
      header: t("companyTransfer.columns.ref"),
      cell: ({ ref }) => <span className="font-mono text-sm whitespace-nowrap">{ref}</span>,
    },
    { key: "company", header: t("companyTransfer.columns.company"), cell: companyLabel },
    {
      key: "counterpart",
      header: t("companyTransfer.columns.counterpart"),
      // `||` makes an empty office name show the placeholder too, as a missing counterpart does.
      cell: (row) => row.counterpart?.officeName || NO_VALUE,
    },
    {
      key: "status",
      header: t("companyTransfer.columns.status"),
      cell: ({ status }) => <StatusBadge status={status} />,
    },
    {
      key: "next",
      header: t("companyTransfer.columns.next"),
      cell: (row) => {
        const step = nextStep(row);
        // Only these two steps ask nothing of the reader. The steps that `nextStep` adds itself,
        // `seeOpen` and `answerReversal`, are therefore highlighted.
        const isIdle = step === "wait" || step === "none";
        return (
          <span className={isIdle ? "text-muted" : "font-semibold text-accent-ink"}>
            {t(`companyTransfer.next.${step}`)}
          </span>
        );
      },
    },
    {
      key: "date",
      header: t("companyTransfer.columns.date"),
      // An open transfer shows when it expires, any other when it completed. `isNear` tests for
      // openness as well, so a completion date is never marked as urgent.
      cell: (row) => (
        <span className={cn(isNear(row) && "font-semibold text-danger")}>
          {formatInstantDate(isOpen(row) ? row.deadlines.expiresAt : row.completedAt)}
        </span>
      ),
    },
  ];
}

export default function Transfers() {
  const t = useT(texts);
  const now = useNow();
  const [query, setQuery] = useSearchParams();
  // Tab and page change together in one update. Kept apart, a switch from page 4 of one box could
  // ask for page 4 of a box that has only one.
  const [{ box, page }, setPlace] = useState<{ box: TransferBox; page: number }>({
    box: "incoming",
    page: 1,
  });
  const [dialog, setDialog] = useState<"claim" | "code">();
  const { data, error, reload } = useLoad(
    async (signal) => (await companyTransfersAPI.list({ box, page, limit }, { signal })).data,
    [box],
    { view: page },
  );
  useLiveReload("transfer:update", reload);
  const openId = query.get("id");
  // Counts as zero until the first answer arrives, which keeps the pager hidden.
  const total = data?.total ?? 0;

  function showOwnRequests(): void {
    setPlace({ box: "outgoing", page: 1 });
    // Needed when the first page of the outgoing box is already showing: box and page then keep
    // their values, so setting them gives the load no reason to run.
    reload();
  }

  // Opening and closing a transfer replaces the current history entry, so the back button doesn't
  // step through dialogs. The `key` on the detail dialog gives each transfer a fresh one, with no
  // state left from the transfer shown before.
  return (
    <Page>
      <PageHeader
        title={t("companyTransfer.title")}
        description={t("companyTransfer.description")}
        actions={
          <>
            <Button icon={KeyRound} onClick={() => setDialog("code")}>
              {t("companyTransfer.agentCode.title")}
            </Button>
            <Button variant="primary" onClick={() => setDialog("claim")}>
              {t("companyTransfer.claim.title")}
            </Button>
          </>
        }
      />
      <Tabs
        label={t("companyTransfer.title")}
        value={box}
        onChange={(next) => setPlace({ box: next, page: 1 })}
        tabs={BOXES.map((value) => ({ value, label: t(`companyTransfer.box.${value}`) }))}
      >
        <Card
          flush
          footer={
            total > limit && (
              <Pagination
                currentPage={page}
                pageSize={limit}
                totalItems={total}
                onPageChange={(next) => setPlace({ box, page: next })}
              />
            )
          }
        >
          <DataView
            data={data?.items}
            error={transferError(error, t)}
            onRetry={reload}
            empty={
              <EmptyState
                icon={ArrowLeftRight}
                title={t("companyTransfer.empty.title")}
                description={t(`companyTransfer.empty.${box}`)}
              />
            }
          >
            {(rows) => (
              <Table
                label={t("companyTransfer.title")}
                rows={rows}
                rowKey={({ id }) => id}
                columns={columnsOf(t, now)}
                onRowClick={({ id }) => setQuery({ id }, { replace: true })}
              />
            )}
          </DataView>
        </Card>
      </Tabs>
      {openId && (
        <TransferDetailModal
          key={openId}
          id={openId}
          onChanged={reload}
          onClose={() => setQuery({}, { replace: true })}
        />
      )}
      {dialog === "claim" && (
        <ClaimTransferModal onSent={showOwnRequests} onClose={() => setDialog(undefined)} />
      )}
      {dialog === "code" && <AgentCodeModal onClose={() => setDialog(undefined)} />}
    </Page>
  );
}
