/** Tickets as a list shows them. */
import type { Query } from "mongoose";
import { type Desktop, getsWholeRecords } from "../../core/access/clientRevision.ts";
import { readRows } from "../../platform/requests/readRows.ts";
import { type SupportTicket, SupportTickets } from "../../records/office/supportTickets.ts";
import { cutAt, latest, startOf } from "../shared/cutTexts.ts";
import { withDefaults } from "../shared/wholeRecords.ts";
import { publicView } from "./tickets.ts";

const DESCRIPTION_LENGTH = 1_000;
const REPLY_LENGTH = 500;
const LATEST_REPLIES = 10;

const REPLY_FIELDS = [
  "_id",
  "authorId",
  "authorType",
  "authorName",
  "isStaff",
  "attachments",
  "createdAt",
  "updatedAt",
];

const LISTED_FIELDS = {
  ...Object.fromEntries(Object.keys(SupportTickets.schema.paths).map((path) => [path, 1])),
  description: startOf("$description", DESCRIPTION_LENGTH),
  attachments: { $ifNull: ["$attachments", []] },
  replies: {
    $map: {
      input: latest("$replies", LATEST_REPLIES),
      in: {
        ...Object.fromEntries(REPLY_FIELDS.map((field) => [field, `$$this.${field}`])),
        message: startOf("$$this.message", REPLY_LENGTH),
      },
    },
  },
};

/** What a customer sees of the ticket in the list. The desktop reads a ticket by its id when it opens one. */
function listedTicket(row: SupportTicket) {
  const ticket = publicView(row);
  return {
    ...ticket,
    description: cutAt(DESCRIPTION_LENGTH, row.description),
    replies: ticket.replies.map((reply) => ({
      ...reply,
      message: cutAt(REPLY_LENGTH, reply.message),
    })),
  };
}

export function readTickets(desktop: Desktop, found: Query<unknown, unknown>) {
  if (getsWholeRecords(desktop)) {
    const show = (tickets: SupportTicket[]) =>
      withDefaults(SupportTickets, tickets).map(publicView);
    return readRows(found, { show });
  }
  return readRows(found, {
    fields: LISTED_FIELDS,
    show: (tickets: SupportTicket[]) => tickets.map(listedTicket),
  });
}
