/*
 * Shows one ticket as a conversation, with its badges, downloads, an answer form and a button that
 * closes or reopens it. The ticket comes in as a prop and the draft answer is the only state kept
 * here. Answers and status changes go through the store, and the thread shows their result when
 * the changed ticket comes back as the prop. A closed ticket has a notice in place of the form.
 */
import {
  TICKET_LIMITS,
  type TicketAttachment,
  type TicketView,
} from "@quorvex/contracts/supportTicket";
import { Avatar } from "@quorvex/ui/Avatar";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { Form, FormActions } from "@quorvex/ui/Form";
import { Textarea } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { Paperclip } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { LeaveGuard } from "../../shared/components/LeaveGuard.tsx";
import { downloadFile } from "../../shared/downloadFile.ts";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useSendId } from "../../shared/hooks/useSendId.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { fetchTicket, replyTicket, updateTicketStatus } from "../../shared/state/slices/support.ts";
import { texts } from "./texts.ts";

/**
 * Has to cover each status, since the badge looks its tone up by status without a fallback.
 */
const STATUS_TONES = {
  open: "success",
  pending: "warning",
  answered: "info",
  closed: "neutral",
} as const;
const PRIORITY_TONES = { high: "danger", medium: "warning", low: "info" } as const;

/**
 * Used in the list rows and fed from the ticket alone. A status without a translation is shown as
 * its raw value.
 */
export function TicketBadges({ ticket: { status, priority } }: { ticket: TicketView }) {
  const t = useT(texts);
  return (
    <span className="flex gap-1.5">
      <Badge dot tone={STATUS_TONES[status]}>
        {t.find(`support.status.${status}`) ?? status}
      </Badge>
      <Badge tone={PRIORITY_TONES[priority]}>{t(`support.priority.${priority}`)}</Badge>
    </span>
  );
}

export function TicketThread({ ticket }: { ticket: TicketView }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // Kept here and not in the form, so a draft survives when the ticket is closed and reopened
  // while the thread stays mounted.
  const [answer, setAnswer] = useState("");
  const id = ticket._id;
  const isClosed = ticket.status === "closed";
  // The ticket's own description in the shape of a reply, so that one loop draws the whole
  // conversation with this post first. The ticket's id serves as its key, and isStaff is false
  // because the owner wrote it.
  const opening = {
    _id: id,
    authorName: ticket.ownerName,
    message: ticket.description,
    isStaff: false,
    attachments: ticket.attachments,
    createdAt: ticket.createdAt,
  };

  const clientId = useSendId(answer);
  const reply = useAction(
    async () => {
      // Trimmed as in the button's check, which keeps a blank answer from being sent.
      await dispatch(replyTicket({ id, message: answer.trim(), clientId })).unwrap();
      // Emptied only once the server has accepted the answer; a failed send keeps the text for
      // another try. Emptying it also ends the leave guard's reason to ask.
      setAnswer("");
    },
    {
      onError(failure) {
        toast.error(serverErrorText(failure, t));
        // The ticket was closed elsewhere while this thread still showed it as open. Reading it
        // again brings the new status, which replaces the form with the notice.
        if (failure.code === "SUPPORT_TICKET_CLOSED") void dispatch(fetchTicket(id));
      },
    },
  );
  // Works in both directions from the status of the current render: an open ticket is closed, a
  // closed one is opened.
  const toggle = useAction(
    async () => {
      await dispatch(updateTicketStatus({ id, status: isClosed ? "open" : "closed" })).unwrap();
      // isClosed still holds the value from before the change. After closing an open ticket it is
      // false here, which picks the closed message.
      toast.success(t(isClosed ? "support.toasts.reopened" : "support.toasts.closed"));
    },
    { t },
  );
  // Passes the attachment's id and name on under the field names that downloadFile takes.
  const download = useAction(
    ({ fileId, name }: TicketAttachment) => downloadFile({ _id: fileId, originalName: name }),
    { fallback: t("support.downloadFailed") },
  );

  // Line breaks in a message are kept by whitespace-pre-wrap. The leave guard sits inside the
  // form, so it goes away with it when the ticket is closed, and an answer of spaces alone doesn't
  // count as a change.
  return (
    <Card
      title={ticket.subject}
      description={`${ticket.ticketNo} · ${t(`support.categories.${ticket.category}`)}`}
      actions={
        <Button size="sm" onClick={() => toggle.attempt()}>
          {t(isClosed ? "support.reopen" : "support.close")}
        </Button>
      }
    >
      {[opening, ...ticket.replies].map((post) => (
        <article
          key={post._id}
          className={cn("flex gap-3 rounded-lg p-3", post.isStaff ? "bg-accent-soft" : "bg-sunken")}
        >
          <Avatar name={post.authorName} />
          <div className="flex min-w-0 flex-1 flex-col items-start gap-1">
            <p className="text-sm">
              <span className="font-semibold">{post.authorName}</span>{" "}
              <span className="text-muted">{formatDateTime(post.createdAt)}</span>
            </p>
            <p className="wrap-anywhere whitespace-pre-wrap">{post.message}</p>
            {post.attachments.map((file) => (
              <Button
                key={file.fileId}
                size="sm"
                icon={Paperclip}
                title={t("common.download")}
                onClick={() => download.attempt(file)}
              >
                {file.name}
              </Button>
            ))}
          </div>
        </article>
      ))}
      {isClosed ? (
        <p className="text-center text-sm text-muted">{t("serverErrors.SUPPORT_TICKET_CLOSED")}</p>
      ) : (
        <Form onSubmit={reply.attempt}>
          <Textarea
            label={t("support.answer")}
            rows={3}
            maxLength={TICKET_LIMITS.message}
            value={answer}
            onChange={setAnswer}
          />
          <LeaveGuard isChanged={() => answer.trim() !== ""} />
          <FormActions>
            <Button type="submit" disabled={!answer.trim()}>
              {t("common.send")}
            </Button>
          </FormActions>
        </Form>
      )}
    </Card>
  );
}
