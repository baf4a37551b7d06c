import type { NewsListItem } from "@quorvex/contracts/api/dashboard";
import { lazy, Suspense, useState } from "react";
import { useNavigate } from "react-router";
import { dashboardAPI } from "../../shared/api/services/office.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { openAnnouncementLink } from "../../shared/shell/bridge.ts";
import { SideSection } from "./SideSection.tsx";
import { texts } from "./texts.ts";
import { usePart } from "./usePart.ts";
import { formatRelative } from "./wording.ts";

const NewsDetailModal = lazy(() => import("./NewsDetailModal.tsx"));

export function NewsSection({ items }: { items?: NewsListItem[] }) {
  const t = useT(texts);
  const navigate = useNavigate();
  const [opened, setOpened] = useState<NewsListItem>();
  const part = usePart(
    items,
    async (signal) => (await dashboardAPI.news({}, { signal })).data.items,
  );
  const open = (item: NewsListItem) =>
    item.hasBody ? setOpened(item) : openAnnouncementLink(item.link ?? "", navigate);

  return (
    <SideSection title={t("newsUpdates.hmrcNews.title")} part={part}>
      {(news) => (
        <>
          <ul className="flex flex-col gap-3.5">
            {news.map((item) => (
              <li key={item.id} className="text-sm">
                <h3 className="font-semibold">{item.title}</h3>
                <p className="line-clamp-2 text-muted">{item.summary}</p>
                <p className="mt-0.5 flex justify-between gap-2 text-xs text-muted">
                  {formatRelative(item.publishedAt, t)}
                  {(item.hasBody || item.link) && (
                    <button type="button" className="link" onClick={() => open(item)}>
                      {t(
                        item.hasBody ? "newsUpdates.hmrcNews.read" : "newsUpdates.hmrcNews.details",
                      )}
                      <span className="sr-only">: {item.title}</span>
                    </button>
                  )}
                </p>
              </li>
            ))}
          </ul>
          <Suspense>
            {opened && <NewsDetailModal item={opened} onClose={() => setOpened(undefined)} />}
          </Suspense>
        </>
      )}
    </SideSection>
  );
}
