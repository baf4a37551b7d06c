/** Collection `chat_message_logs`: one record for each edit or deletion of a message. No client shows it. */
import mongoose, { type Types } from "mongoose";
import { RETENTION_S } from "./chatMessages.ts";
import { requiredId } from "./workspaceFields.ts";
import { recordSchema } from "../recordSchema.ts";

export interface ChatMessageLog {
  messageId: Types.ObjectId;
  conversationId: Types.ObjectId;
  tenantId: Types.ObjectId;
  actorId: Types.ObjectId;
  action: "edit" | "delete";
  /** The message's text before and after the change. */
  before: string;
  after: string;
  at: Date;
}

const schema = recordSchema<ChatMessageLog>(
  {
    messageId: requiredId,
    conversationId: requiredId,
    tenantId: requiredId,
    actorId: requiredId,
    action: { type: String, enum: ["edit", "delete"], required: true },
    before: { type: String, default: "" },
    after: { type: String, default: "" },
    at: { type: Date, default: Date.now },
  },
  { versionKey: false, collection: "chat_message_logs" },
);

schema.index({ messageId: 1, at: 1 });
schema.index({ at: 1 }, { expireAfterSeconds: RETENTION_S });

export const ChatMessageLogs = mongoose.model("ChatMessageLog", schema);
