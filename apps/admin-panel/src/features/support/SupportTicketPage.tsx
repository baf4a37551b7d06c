/*
 * Shows one support ticket, found by the id in the route: the conversation and answer box in one
 * column, the handling, customer and note cards in the other. A single query supplies the ticket,
 * so a refresh or an invalidated tag updates these parts together. Until that query has data,
 * RecordState stands in for the page; afterwards LoadFailure gets the same query and the content
 * stays below it. The answer box appears, and the ticket is marked as seen, only for somebody who
 * may change things.
 */
import { Card } from "@quorvex/ui/Card";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { useEffect, useRef } from "react";
import { useParams } from "react-router";
import { useBackToList } from "../../shared/address.ts";
import { LoadFailure } from "../../shared/components/LoadFailure.tsx";
import { RecordState } from "../../shared/components/RecordState.tsx";
import { lookOf, StateBadge } from "../../shared/components/StateBadge.tsx";
import { useCanChange } from "../../shared/state/hooks.ts";
import { AnswerBox } from "./AnswerBox.tsx";
import { Conversation } from "./Conversation.tsx";
import { CATEGORY, PRIORITY_BADGE, statusOf } from "./labels.ts";
import { useGetSupportTicketQuery, useMarkSupportSeenMutation } from "./supportApi.ts";
import { Customer, Handling, Notes } from "./TicketPanels.tsx";

/**
 * 30 seconds between refreshes. The second setting fetches again when the page is opened, even if
 * the cache still holds the ticket.
 */
const REFRESH = { pollingInterval: 30_000, refetchOnMountOrArgChange: true };

/** Once a visit: a message that arrives with a later refresh may not have been read by anybody. */
function useSeenOnce(id: string, isShown: boolean): void {
  const [markSeen] = useMarkSupportSeenMutation();
  const isSent = useRef(false);
  useEffect(() => {
    // The ref is set before the request goes out, so neither a refresh nor a failed request leads
    // to a second one while the component stays mounted. While isShown is false nothing is
    // recorded, so the mark can still go out once the ticket has loaded.
    if (!isShown || isSent.current) return;
    isSent.current = true;
    void markSeen(id);
  }, [id, isShown, markSeen]);
}

function Ticket({ id }: { id: string }) {
  const query = useGetSupportTicketQuery(id, REFRESH);
  const canChange = useCanChange();
  const back = { label: "Support", onClick: useBackToList("/support") };
  const detail = query.data;
  // Called before the early return, because hooks must run in the same order on every render. The
  // condition therefore goes in as an argument.
  useSeenOnce(id, canChange && detail !== undefined);
  if (!detail) return <RecordState title="Ticket" query={query} back={back} />;

  const { ticket } = detail;
  const priority = lookOf(PRIORITY_BADGE, ticket.priority);
  const panel = { ...detail, canChange };
  return (
    <Page>
      <PageHeader
        title={ticket.subject}
        description={[ticket.ticketNo, CATEGORY[ticket.category]].filter(Boolean).join(" · ")}
        back={back}
        meta={
          <>
            <StateBadge {...statusOf(ticket.status)} />
            <StateBadge {...priority} label={`${priority.label} priority`} />
          </>
        }
      />
      <LoadFailure query={query} />
      <div className="grid items-start gap-5 @3xl:grid-cols-[minmax(0,1fr)_20rem]">
        <div className="flex min-w-0 flex-col gap-5">
          <Card title="Conversation">
            <Conversation ticket={ticket} />
          </Card>
          {canChange && (
            <AnswerBox
              ticket={ticket}
              readAgain={async () => (await query.refetch().unwrap()).ticket}
            />
          )}
        </div>
        <div className="flex min-w-0 flex-col gap-5">
          <Handling {...panel} />
          <Customer {...panel} />
          <Notes {...panel} />
        </div>
      </div>
    </Page>
  );
}

/** The key gives each ticket its own drafts and its own seen mark. */
export default function SupportTicketPage() {
  const { id = "" } = useParams();
  return <Ticket key={id} id={id} />;
}
