import type { NewsListItem } from "@quorvex/contracts/api/dashboard";
import { Button } from "@quorvex/ui/Button";
import { Dialog } from "@quorvex/ui/Dialog";
import { FailedState } from "@quorvex/ui/EmptyState";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import createPurifier from "dompurify";
import { type MouseEvent, useState } from "react";
import { useNavigate } from "react-router";
import { dashboardAPI } from "../../shared/api/services/office.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { openAnnouncementLink } from "../../shared/shell/bridge.ts";
import { makeSanitizers } from "./sanitizers.ts";
import { texts } from "./texts.ts";
import { formatRelative } from "./wording.ts";

const { safeRichHtml } = makeSanitizers(createPurifier(window));
const RICH_TEXT =
  "space-y-3 wrap-break-word [&_:is(h1,h2,h3)]:font-semibold [&_:is(ol,ul)]:pl-5 [&_a]:text-accent-ink [&_a]:underline [&_ol]:list-decimal [&_ul]:list-disc";

export default function NewsDetailModal({
  item,
  onClose,
}: {
  item: NewsListItem;
  onClose: () => void;
}) {
  const t = useT(texts);
  const navigate = useNavigate();
  const [isCoverBroken, setCoverBroken] = useState(false);
  const { data, status, reload } = useLoad(
    async (signal) => (await dashboardAPI.newsItem(item.id, undefined, { signal })).data.item,
    [item.id],
  );
  const { title, coverImageUrl, link, publishedAt } = data ?? item;

  function follow(address: string): void {
    onClose();
    openAnnouncementLink(address, navigate);
  }

  /** A link in the text must not navigate the client's own window. */
  function openLinkOutside(event: MouseEvent): void {
    const address =
      event.target instanceof Element && event.target.closest("a")?.getAttribute("href");
    if (!address) return;
    event.preventDefault();
    openAnnouncementLink(address, navigate);
  }

  return (
    <Dialog
      title={title}
      description={formatRelative(publishedAt, t)}
      onClose={onClose}
      footer={
        link && (
          <Button variant="primary" onClick={() => follow(link)}>
            {t("newsUpdates.hmrcNews.details")}
          </Button>
        )
      }
    >
      {coverImageUrl && !isCoverBroken && (
        <img
          src={coverImageUrl}
          alt=""
          className="max-h-56 w-full rounded-lg object-cover"
          onError={() => setCoverBroken(true)}
        />
      )}
      {status === "loading" && <SkeletonRows rows={3} />}
      {status === "failed" && (
        <FailedState compact title={t("newsUpdates.hmrcNews.failed")} onRetry={reload} />
      )}
      {data?.bodyHtml ? (
        <div
          role="presentation"
          className={RICH_TEXT}
          onClick={openLinkOutside}
          dangerouslySetInnerHTML={{ __html: safeRichHtml(data.bodyHtml) }}
        />
      ) : (
        data && <p className="whitespace-pre-line">{data.body || data.summary}</p>
      )}
    </Dialog>
  );
}
