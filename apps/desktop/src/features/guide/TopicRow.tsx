import { Badge } from "@quorvex/ui/Badge";
import { cn } from "@quorvex/ui/cn.ts";
import { ChevronRight } from "lucide-react";
import { Link } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { useLibrary } from "./library.ts";
import { Marked } from "./Rich.tsx";
import type { Reason } from "./search/score.ts";
import type { Expansion } from "./search/search.ts";
import { texts } from "./texts.ts";
import type { Topic } from "./topic.ts";

const ROW = "flex items-center gap-3 px-5 py-3";

type Props = { topic: Topic; query?: Expansion; why?: Reason[]; titleOnly?: boolean };

export function TopicRow({ topic, query, why = [], titleOnly }: Props) {
  const t = useT(texts);
  const { resolveLabels } = useLibrary();
  const { title, summary } = topic[t.language];
  const marked = (text: string) => (
    <Marked text={resolveLabels(text, t.language, true)} query={query} />
  );
  const content = (
    <span className="min-w-0 flex-1">
      <span className={cn("block", titleOnly ? "text-sm font-medium" : "font-semibold")}>
        {marked(title)}
      </span>
      {!titleOnly && <span className="block text-sm text-muted">{marked(summary)}</span>}
      {why.length > 0 && (
        <span className="mt-1.5 flex flex-wrap gap-1">
          {why.map((reason) => (
            <Badge key={reason}>{t(`guide.why.${reason}`)}</Badge>
          ))}
        </span>
      )}
    </span>
  );

  return topic.status === "ready" ? (
    <li>
      <Link to={`/guide/${topic.id}`} className={cn(ROW, "-outline-offset-2 hover:bg-hover")}>
        {content}
        <ChevronRight className="shrink-0 text-subtle" />
      </Link>
    </li>
  ) : (
    <li className={ROW}>
      {content}
      <Badge>{t("guide.beingWritten")}</Badge>
    </li>
  );
}
