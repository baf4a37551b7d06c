/** Collection `chat_messages`: the messages of every chat. The phone's processes write it too. */
import { type ChatRef, CHAT_LIMITS, REF_KINDS, type SenderKind } from "@quorvex/contracts/chat";
import mongoose, { type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { noDate, requiredId } from "./workspaceFields.ts";
import { recordSchema } from "../recordSchema.ts";

/** Messages and their change log are removed after two years. */
export const RETENTION_S = 2 * 365 * 24 * 60 * 60;

export interface ChatMessage {
  _id: Types.ObjectId;
  conversationId: Types.ObjectId;
  tenantId: Types.ObjectId;
  /** Numbers have gaps, and a higher one can be stored before a lower one. */
  seq: number;
  /** An account owner, a team member or a phone account. */
  senderId: Types.ObjectId;
  /** Client chats only; absent means "agent". */
  senderKind?: SenderKind;
  /** Plain text, never HTML. Deleting a message empties `text` and `refs`. */
  text: string;
  refs: ChatRef<Types.ObjectId>[];
  /** The sender's own id of one send, which makes a retry idempotent. */
  clientId?: string;
  editedAt: Date | null;
  deletedAt: Date | null;
  createdAt: Date;
}

const schema = recordSchema<ChatMessage>(
  {
    conversationId: requiredId,
    tenantId: requiredId,
    seq: { type: Number, required: true },
    senderId: requiredId,
    senderKind: { type: String, enum: ["agent", "client"] },
    text: { type: String, default: "", maxlength: CHAT_LIMITS.text },
    refs: [subRecord({ kind: { type: String, enum: REF_KINDS, required: true }, id: requiredId })],
    clientId: { type: String, maxlength: 64 },
    editedAt: noDate,
    deletedAt: noDate,
    createdAt: { type: Date, default: Date.now },
  },
  { versionKey: false, collection: "chat_messages" },
);

schema.index({ conversationId: 1, seq: 1 }, { unique: true });
schema.index({ senderId: 1, createdAt: -1 });
schema.index({ conversationId: 1, createdAt: -1 });
// Partial, not sparse: a sparse compound index would still hold every message, by its sender.
schema.index(
  { senderId: 1, clientId: 1 },
  { unique: true, partialFilterExpression: { clientId: { $type: "string" } } },
);
schema.index({ createdAt: 1 }, { expireAfterSeconds: RETENTION_S });

export const ChatMessages = mongoose.model("ChatMessage", schema);
