/*
 * Renders a ticket as one ordered list of messages. The ticket's own description comes first, as
 * it isn't among the replies, and the replies follow in the order they are given. Both go through
 * `Message`, which places staff on the right and customers on the left, and adds files and the
 * delivery state where there are any.
 */
import type {
  ReplyDelivery,
  SupportTicket,
  TicketAttachment,
} from "@quorvex/contracts/supportTicket";
import { cn } from "@quorvex/ui/cn.ts";
import { TONE_TEXT } from "@quorvex/ui/tone.ts";
import { Paperclip } from "lucide-react";
import { formatDateTime } from "../../shared/formats.ts";
import { deliveryOf, fileSize, ROLE_LABEL } from "./labels.ts";

/**
 * Accepts `undefined` as well as an empty list, and renders nothing for either, so callers needn't
 * check.
 */
function Files({ files = [] }: { files: TicketAttachment[] | undefined }) {
  if (files.length === 0) return null;
  return (
    <ul className="mt-2 flex flex-wrap gap-1.5">
      {files.map(({ fileId, name, size }) => (
        <li
          key={fileId ?? name}
          title="Stored in the customer's files (support)"
          className="flex items-center gap-1.5 rounded-md border bg-surface px-2 py-1 text-xs wrap-anywhere"
        >
          <Paperclip className="size-3.5 text-subtle" />
          {`${name} · ${fileSize(size)}`}
        </li>
      ))}
    </ul>
  );
}

/**
 * Wording and tone both come from `deliveryOf`, so the text and its colour can't drift apart here.
 */
function Delivery({ delivery }: { delivery: ReplyDelivery }) {
  const { text, tone } = deliveryOf(delivery);
  return <p className={cn("mt-2 text-xs", TONE_TEXT[tone])}>{text}</p>;
}

interface MessageProps {
  author: string;
  /** Follows the author: the customer's role, or the administrator behind a staff answer. */
  aside: string | undefined;
  /**
   * The raw timestamp goes into `dateTime` for machines and is formatted for readers; without one,
   * no time is shown.
   */
  at: string | undefined;
  text: string;
  files: TicketAttachment[];
  /**
   * Left out for the opening message, which therefore looks like a customer's.
   */
  isStaff?: boolean;
  /**
   * Passed for replies only; a message without it shows no delivery line.
   */
  delivery?: ReplyDelivery;
}

/**
 * The text is rendered as plain text, so any markup in it shows literally, while
 * `whitespace-pre-wrap` preserves its line breaks.
 */
function Message({ author, aside, at, text, files, isStaff, delivery }: MessageProps) {
  return (
    <li
      className={cn(
        "max-w-[85%] rounded-xl px-4 py-3",
        isStaff ? "self-end bg-accent-soft" : "self-start border bg-sunken",
      )}
    >
      <p className="mb-1 flex flex-wrap gap-x-2 text-xs text-muted">
        <span className="font-bold text-ink">{author}</span>
        {aside && <span>{aside}</span>}
        {at && <time dateTime={at}>{formatDateTime(at)}</time>}
      </p>
      <p className="wrap-anywhere whitespace-pre-wrap">{text}</p>
      <Files files={files} />
      {delivery && <Delivery delivery={delivery} />}
    </li>
  );
}

/**
 * An empty name falls back to "Customer", because `||` replaces empty strings as well as missing
 * ones. For a reply of type "support" the aside names the administrator; for other types it gives
 * the role's label.
 */
export function Conversation({ ticket }: { ticket: SupportTicket }) {
  return (
    <ol aria-label="Messages" className="flex flex-col gap-3">
      <Message
        author={ticket.ownerName || "Customer"}
        aside={ROLE_LABEL[ticket.ownerType]}
        at={ticket.createdAt}
        text={ticket.description}
        files={ticket.attachments}
      />
      {ticket.replies.map((reply) => (
        <Message
          key={reply._id}
          author={reply.authorName || "Customer"}
          aside={reply.authorType === "support" ? reply.adminName : ROLE_LABEL[reply.authorType]}
          at={reply.createdAt}
          text={reply.message}
          files={reply.attachments}
          isStaff={reply.isStaff}
          delivery={reply.delivery}
        />
      ))}
    </ol>
  );
}
