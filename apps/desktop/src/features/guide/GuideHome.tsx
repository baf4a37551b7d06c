import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { IconTile } from "@quorvex/ui/IconTile";
import { buttonClass } from "@quorvex/ui/styles.ts";
import { SearchInput } from "@quorvex/ui/TextInput";
import { Search, X } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import { Link, useSearchParams } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import {
  GUIDE_CATEGORIES,
  GUIDE_MODULES,
  GUIDE_TAGS,
  isTag,
  type Section,
  SECTIONS,
} from "./catalogue.ts";
import { GuideHeader } from "./GuideHeader.tsx";
import { useLibrary } from "./library.ts";
import { normalise } from "./search/words.ts";
import { texts } from "./texts.ts";
import { TopicRow } from "./TopicRow.tsx";

/** The search and its filter are in the address, so that Back from a topic returns to the same list. */
export function GuideHome() {
  const t = useT(texts);
  const { searchGuide } = useLibrary();
  const [address, setAddress] = useSearchParams();
  // The address updates a moment later, which would move the caret of a controlled input.
  const [typed, setTyped] = useState(address.get("q") ?? "");
  const text = useDeferredValue(typed);
  const cat = SECTIONS.find(({ id }) => id === address.get("cat"))?.id;
  const tagKey = address.get("tag");
  const tag = isTag(tagKey) ? tagKey : undefined;
  const { list, query } = useMemo(
    () => searchGuide(text, { cat, tag }),
    [searchGuide, text, cat, tag],
  );
  const filter = cat ? t(`guide.sections.${cat}.title`) : tag && GUIDE_TAGS[tag][t.language];

  function show(q: string, filters: { cat?: string; tag?: string } = {}): void {
    setTyped(q);
    const given = Object.entries({ q, ...filters }).filter(([, value]) => value);
    setAddress(given, { replace: true });
  }

  return (
    <>
      <GuideHeader onHome={() => show("")}>
        <SearchInput
          className="w-full @2xl:w-96"
          label={t("guide.search")}
          value={typed}
          onChange={(q) => show(q, { cat, tag })}
        />
      </GuideHeader>
      {filter || normalise(text) ? (
        <Card
          flush
          title={filter ?? t("guide.results")}
          description={
            <output>
              {t("guide.guideCount", { count: list.length })}
              {query &&
                query.typo.length > 0 &&
                ` · ${t("guide.corrected", { phrase: query.phrase })}`}
            </output>
          }
          actions={
            filter && (
              <Button size="sm" icon={X} onClick={() => show(typed)}>
                {t("guide.allTopics")}
              </Button>
            )
          }
        >
          <ul className="divide-y">
            {list.map(({ topic, why }) => (
              <TopicRow key={topic.id} topic={topic} query={query} why={why} />
            ))}
          </ul>
          {list.length === 0 && (
            <EmptyState
              icon={Search}
              title={query ? t("guide.noResults") : t("guide.comingSoon")}
              description={t("guide.noResultsText")}
              action={
                <Link to="/support" className={buttonClass("secondary")}>
                  {t("guide.askSupport")}
                </Link>
              }
            />
          )}
        </Card>
      ) : (
        <>
          <div className="grid gap-5 @xl:grid-cols-2 @4xl:grid-cols-3">
            {GUIDE_CATEGORIES.map((section) => (
              <SectionCard key={section.id} section={section} opensEmpty />
            ))}
          </div>
          <h2 className="mt-2 font-semibold">{t("guide.modules")}</h2>
          <div className="grid gap-5 @xl:grid-cols-2 @4xl:grid-cols-4">
            {GUIDE_MODULES.map((section) => (
              <SectionCard key={section.id} section={section} />
            ))}
          </div>
        </>
      )}
    </>
  );
}

function SectionCard({ section, opensEmpty }: { section: Section; opensEmpty?: boolean }) {
  const t = useT(texts);
  const { id, icon } = section;
  const count = useLibrary()
    .visibleTopics()
    .filter(({ cat }) => cat === id).length;
  const frame = "flex flex-col gap-3 rounded-xl border p-5";
  const content = (
    <>
      <span className="flex items-center justify-between gap-2">
        <IconTile icon={icon} />
        <Badge>{count > 0 ? t("guide.guideCount", { count }) : t("guide.comingSoon")}</Badge>
      </span>
      <span>
        <span className="block font-semibold">{t(`guide.sections.${id}.title`)}</span>
        <span className="block text-sm text-muted">{t(`guide.sections.${id}.description`)}</span>
      </span>
    </>
  );
  return count > 0 || opensEmpty ? (
    <Link
      to={`?cat=${id}`}
      className={cn(frame, "bg-surface shadow-card hover:border-line-strong")}
    >
      {content}
    </Link>
  ) : (
    <div className={cn(frame, "border-dashed")}>{content}</div>
  );
}
