import { Card } from "@quorvex/ui/Card";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { PageHeader } from "@quorvex/ui/Page";
import { buttonClass } from "@quorvex/ui/styles.ts";
import { Check, ChevronRight, type LucideIcon, ShieldCheck } from "lucide-react";
import { Link, useNavigate } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { GUIDE_TAGS } from "./catalogue.ts";
import { GoToScreen } from "./GoToScreen.tsx";
import { useLibrary } from "./library.ts";
import { Rich } from "./Rich.tsx";
import { texts } from "./texts.ts";
import type { Topic } from "./topic.ts";
import { TopicRow } from "./TopicRow.tsx";
import { TopicSteps } from "./TopicSteps.tsx";

export function GuideTopic({ topic }: { topic: Topic }) {
  const t = useT(texts);
  const navigate = useNavigate();
  const { localTopic, readyTopic } = useLibrary();
  const content = localTopic(topic, t.language);
  const related = topic.related.flatMap((id) => readyTopic(id) ?? []);

  return (
    <>
      <PageHeader
        title={content.title}
        description={<Rich text={content.summary} />}
        back={{
          label: `${t("guide.title")} · ${t(`guide.sections.${topic.cat}.title`)}`,
          onClick: () => navigate(`/guide?cat=${topic.cat}`),
        }}
      />
      <ol aria-label={t("guide.where")} className="flex flex-wrap items-center gap-1.5 text-sm">
        {content.where.map((label, place) => (
          <li key={label} className="flex items-center gap-1.5">
            {place > 0 && <ChevronRight className="text-subtle" />}
            <span className="rounded-md border bg-surface px-2 py-0.5 font-medium">{label}</span>
          </li>
        ))}
      </ol>
      <div className="grid items-start gap-5 @4xl:grid-cols-[minmax(0,1fr)_17rem]">
        <div className="flex min-w-0 flex-col gap-5">
          {content.before.length > 0 && (
            <Card title={t("guide.before")}>
              <Points icon={Check} points={content.before} />
            </Card>
          )}
          <Card title={t("guide.steps")}>
            <TopicSteps steps={content.steps} />
          </Card>
          <Card
            title={content.checksCaption ?? t("guide.checks")}
            description={<Rich text={content.checksIntro} />}
          >
            <Points icon={ShieldCheck} points={content.checks} />
          </Card>
          <Card title={t("guide.faq")}>
            {content.faq.map(({ q, a }) => (
              <Disclosure key={q} title={q}>
                <p className="-mt-1.5 max-w-prose pl-5.5 text-muted">
                  <Rich text={a} />
                </p>
              </Disclosure>
            ))}
          </Card>
        </div>
        <aside className="flex flex-col gap-5 @4xl:sticky @4xl:top-5">
          <GoToScreen goTo={topic.goTo} />
          {related.length > 0 && (
            <Card flush title={t("guide.related")}>
              <ul className="divide-y">
                {related.map((other) => (
                  <TopicRow key={other.id} topic={other} titleOnly />
                ))}
              </ul>
            </Card>
          )}
          <nav aria-label={t("guide.tags")} className="flex flex-wrap gap-2">
            {topic.tags.map((tag) => (
              <Link key={tag} to={`/guide?tag=${tag}`} className={buttonClass("secondary", "sm")}>
                {GUIDE_TAGS[tag][t.language]}
              </Link>
            ))}
          </nav>
        </aside>
      </div>
    </>
  );
}

function Points({ icon: Icon, points }: { icon: LucideIcon; points: string[] }) {
  return (
    <ul className="flex flex-col gap-2">
      {points.map((point) => (
        <li key={point} className="flex gap-2.5">
          <Icon className="mt-0.5 shrink-0 text-accent-ink" />
          <span>
            <Rich text={point} />
          </span>
        </li>
      ))}
    </ul>
  );
}
