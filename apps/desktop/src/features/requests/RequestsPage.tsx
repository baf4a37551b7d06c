import type { RequestListQuery } from "@quorvex/contracts/api/requests";
import type { StaffRequestRow } from "@quorvex/contracts/serviceRequest";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Scroller } from "@quorvex/ui/Scroller";
import { ArrowLeft, Inbox, MessagesSquare } from "lucide-react";
import { useEffect, useState } from "react";
import { useSearchParams } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { requestsAPI } from "../../shared/api/services/phone.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { REQUESTS_CHANGED_EVENT } from "../../shared/realtime/counters.ts";
import { realtime } from "../../shared/realtime/realtime.ts";
import { afterEachBurst } from "../../shared/realtime/useLive.ts";
import { RequestFilters } from "./RequestFilters.tsx";
import { RequestPanel } from "./RequestPanel.tsx";
import { RequestRow } from "./RequestRow.tsx";
import { texts } from "./texts.ts";
import { useDirectory } from "./useDirectory.ts";

/** Reads from the top each time, because a change moves a request to the first page. */
async function firstPages(
  query: RequestListQuery,
  pages: number,
): Promise<{ items: StaffRequestRow[]; hasMore: boolean }> {
  const { items, cursor } = (await requestsAPI.list(query)).data;
  if (cursor === null || pages === 1) return { items, hasMore: cursor !== null };
  const rest = await firstPages({ ...query, cursor }, pages - 1);
  return { ...rest, items: [...items, ...rest.items] };
}

export default function RequestsPage() {
  const t = useT(texts);
  const directory = useDirectory();
  const [search, setSearch] = useSearchParams();
  const openId = search.get("id");
  const [{ filters, pages }, setView] = useState<{ filters: RequestListQuery; pages: number }>({
    filters: { status: "open" },
    pages: 1,
  });
  const list = useLoad(() => firstPages(filters, pages), [filters], { view: pages });
  const { reload } = list;
  useEffect(() => afterEachBurst(reload, (trigger) => realtime.onNotification(trigger)), [reload]);

  function open(id: string) {
    setSearch({ id }, { replace: true });
    list.setData((data) => ({
      ...data,
      items: data.items.map((row) =>
        row.id === id || row.id === openId ? { ...row, unread: false } : row,
      ),
    }));
  }
  function changed() {
    reload();
    window.dispatchEvent(new Event(REQUESTS_CHANGED_EVENT));
  }
  const isEmpty = list.data?.items.length === 0;

  return (
    <Page>
      <PageHeader title={t("requests.title")} description={t("requests.description")} />
      <div className={cn(openId && "hidden @3xl:block")}>
        <RequestFilters
          filters={filters}
          companies={directory.companies}
          onChange={(chosen) => setView({ filters: chosen, pages: 1 })}
        />
      </div>
      {directory.notice}
      <div
        className={cn(
          "grid items-start gap-5",
          (openId ?? !isEmpty) && "@3xl:grid-cols-[minmax(0,2fr)_minmax(0,3fr)]",
        )}
      >
        <Card flush className={cn(openId && "hidden @3xl:flex")}>
          <DataView
            data={list.data}
            error={serverErrorText(list.error, t)}
            onRetry={reload}
            isEmpty={() => isEmpty}
            empty={
              <EmptyState
                icon={Inbox}
                title={t("requests.emptyTitle")}
                description={t("requests.emptyText")}
              />
            }
          >
            {({ items, hasMore }) => (
              <Scroller className="max-h-[calc(100vh-17rem)] min-h-40">
                <ul aria-label={t("requests.title")} className="divide-y">
                  {items.map((row) => (
                    <RequestRow
                      key={row.id}
                      row={row}
                      directory={directory}
                      isOpen={row.id === openId}
                      onOpen={() => open(row.id)}
                    />
                  ))}
                </ul>
                {hasMore && (
                  <div className="flex justify-center border-t p-3">
                    <Button
                      size="sm"
                      busy={list.isFetching}
                      onClick={() => setView({ filters, pages: pages + 1 })}
                    >
                      {t("requests.more")}
                    </Button>
                  </div>
                )}
              </Scroller>
            )}
          </DataView>
        </Card>
        {openId && (
          <div className="flex min-w-0 flex-col gap-3">
            <Button
              size="sm"
              variant="ghost"
              icon={ArrowLeft}
              className="self-start @3xl:hidden"
              onClick={() => setSearch({}, { replace: true })}
            >
              {t("requests.backToList")}
            </Button>
            <RequestPanel
              key={openId}
              requestId={openId}
              directory={directory}
              onChanged={changed}
            />
          </div>
        )}
        {!openId && !isEmpty && (
          <Card className="hidden @3xl:flex">
            <EmptyState icon={MessagesSquare} title={t("requests.choose")} />
          </Card>
        )}
      </div>
    </Page>
  );
}
