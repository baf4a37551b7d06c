/** Tickets as the administrators see them: the list, the counts and one ticket. */
import type { SupportSummary, TicketItem, TicketQuery } from "@quorvex/contracts/api/admin/support";
import type { Types } from "mongoose";
import { readPaging } from "../../platform/requests/paging.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { AdminSupportNotes } from "../../records/admin/adminSupportNotes.ts";
import { type SupportTicket, SupportTickets } from "../../records/office/supportTickets.ts";
import { pageMeta } from "../pipeline/apiResponse.ts";
import { accountsOf } from "./ticketAccounts.ts";
import {
  filterOf,
  IS_UNREAD,
  NOT_CLOSED,
  REPLIES,
  type TicketFilter,
  UNREAD,
  WAITING,
} from "./ticketFilter.ts";

const MAX_NOTES = 500;

/**
 * The two account fields are left out because listTickets adds them after the aggregation.
 */
type Row = Omit<TicketItem<Types.ObjectId, Date>, "accountName" | "accountType">;

/**
 * Without replies there is no last element, which `$cond` takes as false, so lastFrom is
 * "customer": the ticket's opening message is then the latest.
 */
const LAST_IS_STAFF = { $arrayElemAt: [{ $map: { input: REPLIES, in: "$$this.isStaff" } }, -1] };

/** The database computes what the list needs of the messages, so that their texts never leave it. */
const ROW = {
  _id: 1,
  ticketNo: 1,
  subject: 1,
  category: 1,
  priority: 1,
  status: 1,
  agentId: 1,
  ownerId: 1,
  ownerType: 1,
  ownerName: 1,
  ownerEmail: 1,
  assignedTo: 1,
  createdAt: 1,
  updatedAt: 1,
  lastReplyAt: 1,
  lastCustomerAt: 1,
  staffSeenAt: 1,
  replyCount: { $size: REPLIES },
  attachmentCount: { $size: { $ifNull: ["$attachments", []] } },
  lastFrom: { $cond: [LAST_IS_STAFF, "staff", "customer"] },
  unread: IS_UNREAD,
} satisfies Record<keyof Row, unknown>;

/** Not `countDocuments`: Mongoose would try to cast the unread expression. */
async function count(filter: TicketFilter): Promise<number> {
  // `$count` emits no document at all when nothing matches, hence the fallback to 0.
  const [result] = await SupportTickets.aggregate<{ count: number }>([
    { $match: filter },
    { $count: "count" },
  ]);
  return result?.count ?? 0;
}

export async function listTickets(query: Untrusted<TicketQuery>, adminId: Types.ObjectId) {
  const paging = readPaging(query, 25, 100);
  // Built once and before the queries, so that the page and its total rest on the same conditions.
  const filter = await filterOf(query, adminId);
  // The _id breaks ties between equal update times; without it a ticket could show on two pages or
  // on none. The projection comes after the limit, so the reply expressions are worked out only
  // for the rows of the page.
  const [rows, total] = await Promise.all([
    SupportTickets.aggregate<Row>([
      { $match: filter },
      { $sort: { updatedAt: -1, _id: -1 } },
      { $skip: paging.skip },
      { $limit: paging.limit },
      { $project: ROW },
    ]),
    count(filter),
  ]);
  // One call covers the accounts of the whole page, and the function it returns then picks the
  // account for each row.
  const accountOf = await accountsOf(rows.map(({ agentId }) => agentId));
  const items = rows.map((row) => {
    const { name, user } = accountOf(row.agentId);
    return { ...row, accountName: name, accountType: user?.type ?? null };
  });
  return { items, ...pageMeta(paging, total) };
}

/**
 * The counts overlap and don't add up to the total. `open` means every ticket that isn't closed,
 * answered ones included, while `awaiting` covers just the open and pending statuses. The total is
 * MongoDB's estimate from collection metadata, which avoids a scan but may differ slightly from an
 * exact count.
 */
export async function ticketSummary(): Promise<SupportSummary> {
  const [unread, awaiting, open, total] = await Promise.all([
    count(UNREAD),
    count(WAITING),
    count(NOT_CLOSED),
    SupportTickets.estimatedDocumentCount(),
  ]);
  return { unread, awaiting, open, total };
}

async function accountPanel({ agentId }: SupportTicket) {
  // The count takes in all tickets of the account, closed ones and this one included.
  const [accountOf, ticketCount] = await Promise.all([accountsOf([agentId]), count({ agentId })]);
  const { user, company, name } = accountOf(agentId);
  // Without a user there is no panel, and the count is dropped. ticketDetail then returns a null
  // account beside the ticket.
  if (!user) return null;
  return {
    id: user._id,
    type: user.type ?? null,
    name,
    email: user.email || null,
    phone: user.phone || user.companyTelephone || null,
    status: user.status ?? "active",
    companyId: company?._id ?? null,
    ticketCount,
  };
}

async function ownerPanel({ ownerId, ownerType, ownerName, ownerEmail }: SupportTicket) {
  // Any owner type other than "team" is looked up among the users.
  const person =
    ownerType === "team"
      ? await Teams.findById(ownerId).select("email status").lean()
      : await Users.findById(ownerId).select("email status").lean();
  // The current email of the record wins, and the one kept on the ticket is the fallback, so a
  // deleted owner can still be shown with an address. "deleted" means that no record was found; a
  // record without a status counts as active.
  return {
    id: ownerId,
    type: ownerType,
    name: ownerName || null,
    email: person?.email || ownerEmail || null,
    status: person ? (person.status ?? "active") : "deleted",
  };
}

export async function ticketDetail(ticket: SupportTicket) {
  // The three reads don't depend on each other, so they run side by side. If one fails, the whole
  // detail fails. The caller passes a ticket that it has already loaded.
  const [account, owner, notes] = await Promise.all([
    accountPanel(ticket),
    ownerPanel(ticket),
    AdminSupportNotes.find({ ticketId: ticket._id })
      .sort({ createdAt: 1, _id: 1 })
      .limit(MAX_NOTES)
      .lean(),
  ]);
  return { ticket, account, owner, notes };
}
