/**
 * Collection `supporttickets`. It has three writers: `office/support` for the customer, the admin API
 * for staff answers, `staffSeenAt` and `assignedTo`, and the worker for each staff answer's `delivery`.
 */
import {
  TICKET_LIMITS,
  type SupportTicket as TicketFields,
  TICKET_CATEGORIES,
  TICKET_STATUSES,
  type TicketReply as ReplyFields,
} from "@quorvex/contracts/supportTicket";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import {
  noDate,
  PERSON_TYPES,
  personType,
  priority,
  requiredId,
  requiredText,
  WORKSPACE_OPTIONS,
} from "./workspaceFields.ts";
import { recordSchema } from "../recordSchema.ts";

export type SupportTicket = TicketFields<Types.ObjectId, Date>;
/**
 * A reply lives inside its ticket and has no collection of its own.
 */
export type TicketReply = ReplyFields<Types.ObjectId, Date>;

const { ObjectId, Mixed } = Schema.Types;
const emptyText = { type: String, default: "" };

const attachment = subRecord({
  fileId: { type: ObjectId, ref: "File" },
  name: { type: String, required: true },
  size: { type: Number, default: 0 },
  mime: emptyText,
});

/**
 * Each reply has its own `_id` and timestamps, so a single answer can be picked out and updated.
 * `authorType` also accepts "support", which a ticket's `ownerType` does not. `delivery` is
 * `Mixed`: Mongoose does not notice a change made inside it on a loaded document, so such a change
 * needs `markModified` or an update by path.
 */
const reply = new Schema(
  {
    message: requiredText,
    authorId: requiredId,
    authorType: { type: String, enum: [...PERSON_TYPES, "support"], required: true },
    authorName: emptyText,
    isStaff: { type: Boolean, default: false },
    attachments: [attachment],
    adminName: String,
    delivery: Mixed,
  },
  { timestamps: true },
);

/**
 * `category` is both required and defaulted: leaving it out gives "other", while an explicit null
 * is refused.
 */
const schema = recordSchema<SupportTicket>(
  {
    ownerId: requiredId,
    ownerType: personType,
    ownerName: emptyText,
    ownerEmail: emptyText,
    agentId: { ...requiredId, index: true },
    ticketNo: { type: String, index: true },
    subject: { ...requiredText, maxlength: TICKET_LIMITS.subject },
    description: requiredText,
    category: {
      type: String,
      enum: TICKET_CATEGORIES,
      required: true,
      default: "other",
      index: true,
    },
    priority: { ...priority, index: true },
    status: { type: String, enum: TICKET_STATUSES, default: "open", index: true },
    attachments: [attachment],
    replies: [reply],
    lastReplyAt: noDate,
    closedAt: noDate,
    closedBy: ObjectId,
    lastCustomerAt: Date,
    staffSeenAt: Date,
    assignedTo: subRecord({ id: ObjectId, name: String }),
  },
  { ...WORKSPACE_OPTIONS, collection: "supporttickets" },
);

// A ticket number is unique within one tenant, and two tenants may use the same one. The filter
// leaves out tickets without a number; otherwise two of them in one tenant would collide on the
// missing value.
schema.index(
  { agentId: 1, ticketNo: 1 },
  { unique: true, partialFilterExpression: { ticketNo: { $type: "string" } } },
);
// Mongoose moves `updatedAt` on its writes, replies included, so these lists show the ticket
// touched last at the top. The equality fields stand before it to let the index supply the order.
schema.index({ agentId: 1, updatedAt: -1 });
schema.index({ agentId: 1, status: 1, updatedAt: -1 });
schema.index({ agentId: 1, category: 1, updatedAt: -1 });
schema.index({ ownerId: 1, updatedAt: -1 });
schema.index({ updatedAt: -1 });
// Lists across all tenants, with `_id` to settle equal times.
schema.index({ updatedAt: -1, _id: -1 });
// Sparse, so it holds just the tickets in which at least one reply has a delivery state.
schema.index({ "replies.delivery.state": 1 }, { sparse: true });

export const SupportTickets = mongoose.model("SupportTicket", schema);
