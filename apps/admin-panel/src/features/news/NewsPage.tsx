import type { ListedNews, NewsState } from "@quorvex/contracts/api/admin/news";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { type Column, Table } from "@quorvex/ui/Table";
import type { Tone } from "@quorvex/ui/tone.ts";
import { Newspaper } from "lucide-react";
import { useState } from "react";
import { viewOf } from "../../shared/api/failure.ts";
import { useConfirm } from "../../shared/components/useConfirm.tsx";
import { useOutcome } from "../../shared/components/useOutcome.tsx";
import { formatDateTime } from "../../shared/formats.ts";
import { useKeptDraft } from "../../shared/state/drafts.ts";
import { useCanChange } from "../../shared/state/hooks.ts";
import { useArchiveNewsMutation, useGetNewsQuery } from "./newsApi.ts";
import { NEWS_DRAFT, NewsComposer } from "./NewsComposer.tsx";

const STATE_TONES = {
  open: "success",
  scheduled: "warning",
  ended: "neutral",
  archived: "neutral",
} satisfies Record<NewsState, Tone>;

const COLUMNS: Column<ListedNews>[] = [
  {
    key: "title",
    header: "Item",
    width: "45%",
    cell: ({ title, summary, body }) => (
      <div className="min-w-44 py-1 wrap-anywhere whitespace-normal">
        <p className="font-semibold">{title}</p>
        <p className="line-clamp-1 text-muted">{summary || body}</p>
      </div>
    ),
  },
  { key: "category", header: "Category", cell: ({ category }) => category },
  {
    key: "dates",
    header: "Publish date",
    className: "whitespace-nowrap",
    cell: ({ publishedAt, expiresAt }) => (
      <>
        <p>{formatDateTime(publishedAt)}</p>
        {expiresAt && <p className="text-xs text-muted">until {formatDateTime(expiresAt)}</p>}
      </>
    ),
  },
  {
    key: "state",
    header: "State",
    cell: ({ state }) => <Badge tone={STATE_TONES[state]}>{state}</Badge>,
  },
];

type Action = (item: ListedNews) => void;

const actionsColumn = (
  editedId: string | undefined,
  edit: Action,
  askToArchive: Action,
): Column<ListedNews> => ({
  key: "actions",
  header: "Actions",
  hideHeader: true,
  align: "right",
  cell: (item) => (
    <div className="flex justify-end gap-2">
      {/* Not while it is being edited: the form would still show it as active. */}
      {item.active && item._id !== editedId && (
        <Button
          size="sm"
          variant="ghost"
          aria-label={`Archive ${item.title}`}
          onClick={() => askToArchive(item)}
        >
          Archive
        </Button>
      )}
      <Button size="sm" aria-label={`Edit ${item.title}`} onClick={() => edit(item)}>
        Edit
      </Button>
    </div>
  ),
});

export default function NewsPage() {
  const news = useGetNewsQuery();
  const [archive] = useArchiveNewsMutation();
  const canChange = useCanChange();
  const outcome = useOutcome();
  const discard = useConfirm();
  const typed = useKeptDraft<{ edited?: ListedNews }>(NEWS_DRAFT);
  // A new `key` starts the form and its editor afresh.
  const [draft, setDraft] = useState<{ key: number; edited?: ListedNews }>(() => ({
    key: 0,
    edited: typed.read()?.edited,
  }));

  function startDraft(edited?: ListedNews) {
    typed.drop();
    setDraft(({ key }) => ({ key: key + 1, edited }));
  }

  function edit(item: ListedNews) {
    outcome.clear();
    if (!typed.read()) return startDraft(item);
    discard.ask({
      title: `Edit “${item.title}” now?`,
      description: "What you typed in the form above will be lost.",
      confirmLabel: "Discard and edit",
      cancelLabel: "Keep my text",
      tone: "danger",
      onConfirm: () => startDraft(item),
    });
  }

  const askToArchive = ({ _id, title }: ListedNews) =>
    outcome.ask({
      title: "Archive this item?",
      description: `“${title}” leaves every dashboard. To bring it back, edit it and tick Active.`,
      confirmLabel: "Archive",
      fallback: "Could not archive.",
      async action() {
        await archive(_id).unwrap();
        return `Archived “${title}”.`;
      },
    });

  return (
    <Page>
      <PageHeader title="News" description="The news card on every account's dashboard." />
      {canChange && (
        <NewsComposer
          key={draft.key}
          edited={draft.edited}
          outcome={outcome}
          onDone={() => startDraft()}
        />
      )}
      {outcome.view}
      {discard.dialog}
      <Card title="Items" flush>
        <DataView
          {...viewOf(news)}
          empty={
            <EmptyState
              compact
              icon={Newspaper}
              title="No news yet"
              description="Published, scheduled and archived items are listed here."
            />
          }
        >
          {(rows) => (
            <Table
              label="News items"
              rows={rows}
              rowKey={({ _id }) => _id}
              rowClassName={({ _id }) => _id === draft.edited?._id && "bg-accent-soft/50"}
              columns={[
                ...COLUMNS,
                canChange && actionsColumn(draft.edited?._id, edit, askToArchive),
              ]}
            />
          )}
        </DataView>
      </Card>
    </Page>
  );
}
