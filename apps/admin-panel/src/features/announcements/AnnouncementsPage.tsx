/*
 * Shows the announcements already sent and, to people who may make changes, a composer above the
 * list and a cancel button on each open row. The list comes from a polled query, whose state
 * viewOf spreads into DataView beside the empty state and the table. One useOutcome object serves
 * both the composer and the cancel flow, so questions and results from either appear in the single
 * outcome.view above the card.
 */
import type {
  AnnouncementState,
  ListedAnnouncement,
} from "@quorvex/contracts/api/admin/announcements";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Progress } from "@quorvex/ui/Progress";
import { type Column, Table } from "@quorvex/ui/Table";
import type { Tone } from "@quorvex/ui/tone.ts";
import { Megaphone } from "lucide-react";
import { SUMMARY_POLLING } from "../../shared/api/baseApi.ts";
import { viewOf } from "../../shared/api/failure.ts";
import { useOutcome } from "../../shared/components/useOutcome.tsx";
import { formatDate, formatDateTime } from "../../shared/formats.ts";
import { useCanChange } from "../../shared/state/hooks.ts";
import { useCancelAnnouncementMutation, useGetAnnouncementsQuery } from "./announcementApi.ts";
import { AnnouncementComposer } from "./AnnouncementComposer.tsx";
import { LEVELS, targetText } from "./announcementForm.ts";

/**
 * A new announcement state is a type error here until it is given a tone. Only open stands out,
 * since the two finished states share the neutral tone.
 */
const STATE_TONES = {
  open: "success",
  ended: "neutral",
  cancelled: "neutral",
} satisfies Record<AnnouncementState, Tone>;

/**
 * These columns hold for every role and stay constant between renders. The actions column is added
 * by the page, because it depends on permission and a callback.
 */
const COLUMNS: Column<ListedAnnouncement>[] = [
  {
    key: "title",
    header: "Announcement",
    width: "40%",
    // Wrapping is switched back on so that a long title or an unbroken word can't stretch the
    // table, and the body is cut to two lines. The end date is added only when there is one.
    cell: ({ title, body, createdAt, expiresAt }) => (
      <div className="min-w-44 py-1 wrap-anywhere whitespace-normal">
        <p className="font-semibold">{title}</p>
        <p className="line-clamp-2 text-muted">{body}</p>
        <p className="text-xs text-muted">
          {formatDateTime(createdAt)}
          {expiresAt && ` · until ${formatDate(expiresAt)}`}
        </p>
      </div>
    ),
  },
  {
    key: "level",
    header: "Level",
    cell: ({ level }) => <Badge tone={LEVELS[level].tone}>{LEVELS[level].label}</Badge>,
  },
  { key: "target", header: "Sent to", cell: (row) => targetText(row.target, row.targetName) },
  {
    key: "read",
    header: "Read",
    // readRate is a fraction, so 0.256 fills the bar to 25.6 while the text is rounded to 26%.
    cell: ({ read, audience, readRate }) => (
      <Progress
        className="min-w-24"
        label={`${read} of ${audience}`}
        detail={`${Math.round(readRate * 100)}%`}
        value={readRate * 100}
      />
    ),
  },
  {
    key: "state",
    header: "State",
    cell: ({ state }) => <Badge tone={STATE_TONES[state]}>{state}</Badge>,
  },
];

const actionsColumn = (
  askToCancel: (row: ListedAnnouncement) => void,
): Column<ListedAnnouncement> => ({
  key: "actions",
  header: "Actions",
  hideHeader: true,
  align: "right",
  // Rows that are no longer open get false, which React draws as an empty cell. The label includes
  // the title because every button otherwise reads the same to a screen reader.
  cell: (row) =>
    row.state === "open" && (
      <Button size="sm" aria-label={`Cancel ${row.title}`} onClick={() => askToCancel(row)}>
        Cancel
      </Button>
    ),
});

export default function AnnouncementsPage() {
  // The query takes no argument, so undefined holds that place before the polling options.
  const announcements = useGetAnnouncementsQuery(undefined, SUMMARY_POLLING);
  const [cancel] = useCancelAnnouncementMutation();
  const canChange = useCanChange();
  const outcome = useOutcome();

  // Only asks the question. The request is sent from action, once the person has confirmed.
  const askToCancel = ({ _id, title }: ListedAnnouncement) =>
    outcome.ask({
      title: "Cancel this announcement?",
      description: `Desktops drop “${title}” on their next refresh. This can't be undone.`,
      confirmLabel: "Cancel announcement",
      cancelLabel: "Keep it",
      tone: "danger",
      fallback: "Could not cancel.",
      // Without unwrap a failed mutation would still resolve, and the success sentence would be
      // returned for it. The list needs no refetch here, as the mutation invalidates its tag.
      async action() {
        await cancel(_id).unwrap();
        return `Cancelled “${title}”.`;
      },
    });

  // Viewers get false in place of the actions column and no composer, so nothing on the page
  // offers them a change.
  return (
    <Page>
      <PageHeader title="Announcements" description="Short messages to the desktop's users." />
      {canChange && <AnnouncementComposer outcome={outcome} />}
      {outcome.view}
      <Card title="Sent" flush>
        <DataView
          {...viewOf(announcements)}
          empty={
            <EmptyState
              compact
              icon={Megaphone}
              title="No announcements yet"
              description="Each one is listed here, with how many people have read it."
            />
          }
        >
          {(rows) => (
            <Table
              label="Sent announcements"
              rows={rows}
              rowKey={({ _id }) => _id}
              columns={[...COLUMNS, canChange && actionsColumn(askToCancel)]}
            />
          )}
        </DataView>
      </Card>
    </Page>
  );
}
