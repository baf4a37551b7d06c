/*
 * Lets staff answer a ticket and choose the status it gets. The text lives in a draft that belongs
 * to the ticket; submitting it runs the callback given to `useDraft`, which may hold the answer
 * back before sending it. That happens when the answer would close the ticket although the
 * customer has written since it was shown.
 */
import {
  TICKET_LIMITS,
  type SupportTicket,
  type TicketStatus,
} from "@quorvex/contracts/supportTicket";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Form } from "@quorvex/ui/Form";
import { Textarea } from "@quorvex/ui/TextInput";
import { Send } from "lucide-react";
import { useState } from "react";
import { STATUS_OPTIONS } from "./labels.ts";
import { useReplySupportTicketMutation } from "./supportApi.ts";
import { useDraft } from "./useDraft.ts";

interface Props {
  ticket: SupportTicket;
  /** Also shows the ticket as it is now. */
  readAgain: () => Promise<SupportTicket>;
}

/**
 * Counts the customer's replies only, so an answer by a colleague doesn't hold back a closing one.
 */
const messagesOf = ({ replies }: SupportTicket): number =>
  replies.filter(({ isStaff }) => !isStaff).length;

/** It stays on the page for a closed ticket, so that a customer who closes it doesn't wipe a draft. */
export function AnswerBox({ ticket, readAgain }: Props) {
  const [reply] = useReplySupportTicketMutation();
  // Answering normally leaves the ticket "answered"; another status is a choice for one answer.
  const [status, setStatus] = useState<TicketStatus>("answered");
  // The name contains the ticket's id, which keeps the drafts of different tickets apart. A
  // returned string stops the sending: if the ticket on screen has 2 customer replies and
  // `readAgain` finds 3, the warning is returned and `reply` isn't called. For statuses other than
  // "closed", `readAgain` is skipped.
  const draft = useDraft(
    `answer to ${ticket._id}`,
    async (message) => {
      // A closed ticket is out of sight, and with it what the customer has just written.
      if (status === "closed" && messagesOf(await readAgain()) > messagesOf(ticket))
        return "The customer has written meanwhile. Read it above, then send your answer.";
      // `unwrap` throws on failure, so the chosen status isn't reset and the answer can be sent
      // again as intended.
      await reply({ id: ticket._id, message, status }).unwrap();
      // Goes back to the default, so that a closing status doesn't carry over to the next answer.
      setStatus("answered");
      return undefined;
    },
    { required: "Message is required", failed: "The answer could not be sent." },
  );
  // Only disables sending and shows the banner; the text field stays usable.
  const isClosed = ticket.status === "closed";

  return (
    <Card>
      {isClosed && (
        <Banner tone="neutral">The ticket is closed. Change its status to answer.</Banner>
      )}
      <Form onSubmit={draft.submit}>
        <Textarea
          label="Answer"
          hint="The customer gets it from Quorvex Support, in the app and by e-mail."
          rows={5}
          maxLength={TICKET_LIMITS.message}
          {...draft.field}
        />
        <div className="flex flex-wrap items-end justify-between gap-2">
          <CustomSelect
            label="Status after sending"
            className="w-64"
            options={STATUS_OPTIONS}
            value={status}
            onChange={setStatus}
          />
          <Button type="submit" variant="primary" icon={Send} disabled={isClosed}>
            Send answer
          </Button>
        </div>
      </Form>
    </Card>
  );
}
