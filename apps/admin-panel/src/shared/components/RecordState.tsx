import { Card } from "@quorvex/ui/Card";
import { FailedState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { viewOf } from "../api/failure.ts";
import { EmptyRow } from "./EmptyRow.tsx";

interface Props {
  title: string;
  query: Parameters<typeof viewOf>[0];
  back: { label: string; onClick: () => unknown };
}

/** A record's page until the record is there: "Loading…", or why it can't be shown and the way back. */
export function RecordState({ title, query, back }: Props) {
  const { error, onRetry } = viewOf(query);
  if (!error) return <EmptyRow loading>Loading…</EmptyRow>;
  return (
    <Page>
      <PageHeader title={title} back={back} />
      <Card flush>
        <FailedState message={error} onRetry={onRetry} />
      </Card>
    </Page>
  );
}
