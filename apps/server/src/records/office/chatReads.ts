/** Collection `chat_reads`: how far each person has read each conversation. */
import mongoose, { type Types } from "mongoose";
import { requiredId } from "./workspaceFields.ts";
import { recordSchema } from "../recordSchema.ts";

export interface ChatRead {
  conversationId: Types.ObjectId;
  /** An account owner, a team member or a phone account. */
  userId: Types.ObjectId;
  /** The number of the last message read. It only rises. */
  seq: number;
  at: Date;
}

const schema = recordSchema<ChatRead>(
  {
    conversationId: requiredId,
    userId: { ...requiredId, index: true },
    seq: { type: Number, default: 0 },
    at: { type: Date, default: Date.now },
  },
  { versionKey: false, collection: "chat_reads" },
);

schema.index({ conversationId: 1, userId: 1 }, { unique: true });

export const ChatReads = mongoose.model("ChatRead", schema);
