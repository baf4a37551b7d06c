/*
 * Lays out the support page: the list of tickets beside the thread of the selected one, and a
 * dialog for a new ticket. The tickets, the selection and their loading come from useTickets; the
 * page itself holds only whether the dialog is open. Both ways of replacing the open thread,
 * choosing another ticket and starting a new one, first ask mayLeave, so that an unsent answer
 * isn't lost without a question.
 */
import type { TicketView } from "@quorvex/contracts/supportTicket";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Scroller } from "@quorvex/ui/Scroller";
import { LifeBuoy, Plus } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useMayLeave } from "../../shared/components/LeaveGuard.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { CreateTicketModal } from "./CreateTicketModal.tsx";
import { texts } from "./texts.ts";
import { TicketBadges, TicketThread } from "./TicketThread.tsx";
import { useTickets } from "./useTickets.ts";

export default function Support() {
  const t = useT(texts);
  const { items, currentTicket, loading, error, load, open } = useTickets();
  // The dialog is mounted only while this is true, so each opening starts with empty fields.
  const [isCreating, setCreating] = useState(false);
  const mayLeave = useMayLeave();

  async function choose(ticket: TicketView) {
    // The ids are compared first, so a click on the ticket that is already open neither asks
    // anything nor reads it again.
    if (ticket._id !== currentTicket?._id && (await mayLeave())) open(ticket);
  }

  /** The new ticket will take the place of the open one. */
  async function startTicket() {
    // Asked before the dialog opens, while the user can still go back to the answer.
    if (await mayLeave()) setCreating(true);
  }

  // A ticket without a reply has no lastReplyAt, so its row shows when it was created.
  const rowOf = (ticket: TicketView) => (
    <li key={ticket._id}>
      <button
        type="button"
        aria-current={ticket._id === currentTicket?._id}
        onClick={() => void choose(ticket)}
        className="flex w-full flex-col gap-1.5 px-4 py-3 text-left -outline-offset-2 hover:bg-hover aria-[current=true]:bg-sunken aria-[current=true]:shadow-[inset_3px_0_var(--accent)]"
      >
        <span className="line-clamp-2 font-semibold wrap-anywhere">{ticket.subject}</span>
        <span className="text-xs text-muted">{`${ticket.ticketNo} · ${formatDateTime(ticket.lastReplyAt ?? ticket.createdAt)}`}</span>
        <TicketBadges ticket={ticket} />
      </button>
    </li>
  );

  // An error is shown only while there are no tickets; when a later refresh fails, the list stays
  // on screen. The key on the thread makes React build it anew for another ticket, so a draft
  // can't move from one ticket to the next, while a refresh of the same ticket keeps the draft.
  return (
    <Page>
      <PageHeader
        title={t("support.title")}
        description={t("support.description")}
        actions={
          <Button variant="primary" icon={Plus} onClick={() => void startTicket()}>
            {t("support.new")}
          </Button>
        }
      />
      <DataView
        data={items}
        loading={loading}
        error={items.length === 0 && serverErrorText(error, t)}
        onRetry={load}
        empty={
          <Card>
            <EmptyState
              icon={LifeBuoy}
              title={t("support.empty")}
              description={t("support.emptyText")}
            />
          </Card>
        }
      >
        {(tickets) => (
          <div className="grid items-start gap-5 @2xl:grid-cols-[20rem_minmax(0,1fr)]">
            <Card flush>
              <Scroller className="max-h-64 @2xl:max-h-[calc(100vh-12rem)]">
                <ul className="divide-y">{tickets.map(rowOf)}</ul>
              </Scroller>
            </Card>
            {currentTicket ? (
              <TicketThread key={currentTicket._id} ticket={currentTicket} />
            ) : (
              <Card>
                <EmptyState icon={LifeBuoy} title={t("support.choose")} />
              </Card>
            )}
          </div>
        )}
      </DataView>
      {isCreating && <CreateTicketModal onClose={() => setCreating(false)} />}
    </Page>
  );
}
