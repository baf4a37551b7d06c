/** Collection `chat_conversations`: team, direct and client chats. The phone's processes write it too. */
import {
  type ChatArchiveReason,
  CLIENT_CHAT_KINDS,
  type ClientChatKind,
  TEAM_CHAT_KINDS,
  type TeamChatKind,
} from "@quorvex/contracts/chat";
import mongoose, { Schema, type Types } from "mongoose";
import { noDate, requiredId } from "./workspaceFields.ts";
import { recordSchema } from "../recordSchema.ts";

export interface ChatConversation<Kind = TeamChatKind | ClientChatKind> {
  _id: Types.ObjectId;
  /** The agent's account. */
  tenantId: Types.ObjectId;
  kind: Kind;
  /** The conversation's identity: "team:…", "dm:…", "client-emp:…" or "client-co:…". */
  key: string;
  /** The two people of a direct conversation; empty for every other kind. */
  members: Types.ObjectId[];
  /** Client chats only. */
  companyId?: Types.ObjectId;
  employeeId?: Types.ObjectId;
  /** Client chats only: read-only since this time. */
  archivedAt: Date | null;
  archivedReason?: ChatArchiveReason;
  /** Client chats only: a client has written, and nobody in the office has read it yet. */
  awaitsOffice?: true;
  /** The last number handed out. No message has it when that send was refused or is still running. */
  lastSeq: number;
  lastMessageAt: Date | null;
  createdAt: Date;
  updatedAt: Date;
}

const { ObjectId } = Schema.Types;

const schema = recordSchema<ChatConversation>(
  {
    tenantId: requiredId,
    kind: { type: String, enum: [...TEAM_CHAT_KINDS, ...CLIENT_CHAT_KINDS], required: true },
    key: { type: String, required: true, unique: true },
    members: [ObjectId],
    companyId: ObjectId,
    employeeId: ObjectId,
    archivedAt: noDate,
    archivedReason: { type: String, enum: ["transfer", "left"] },
    awaitsOffice: Boolean,
    lastSeq: { type: Number, default: 0 },
    lastMessageAt: noDate,
  },
  { timestamps: true, versionKey: false, collection: "chat_conversations" },
);

schema.index({ tenantId: 1, members: 1 });
schema.index({ tenantId: 1, companyId: 1, kind: 1 });
schema.index({ tenantId: 1, awaitsOffice: 1 }, { partialFilterExpression: { awaitsOffice: true } });

export const ChatConversations = mongoose.model("ChatConversation", schema);
