/** Collection `service_requests`: cases opened in the phone app. A request never writes to payroll records. */
import { LINK_KINDS, type LinkKind } from "@quorvex/contracts/phoneAccess";
import {
  QUERY_CATEGORIES,
  type QueryCategory,
  type RequestPayload,
} from "@quorvex/contracts/requestPayloads";
import {
  type AuthorKind,
  REQUEST_LIMITS,
  REQUEST_KINDS,
  REQUEST_STATUSES,
  type RequestAttachment,
  type RequestKind,
  type RequestResolution,
  type RequestStatus,
  RESOLUTION_TYPES,
} from "@quorvex/contracts/serviceRequest";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { DAY_S, optionalId, requiredId } from "./fields.ts";
import { recordSchema } from "../recordSchema.ts";

export type StoredAttachment = RequestAttachment<Types.ObjectId>;

export interface ThreadEntry {
  _id: Types.ObjectId;
  authorKind: AuthorKind;
  /** Staff entries only. */
  authorId?: Types.ObjectId;
  authorName?: string;
  text: string;
  attachments?: StoredAttachment[];
  at: Date;
  /** Written under the company's previous agent. */
  prevTeam?: boolean;
  /** The phone's own id of this send, which makes a retry idempotent. */
  clientId?: string;
}

export interface ServiceRequest {
  _id: Types.ObjectId;
  ref: string;
  source: LinkKind;
  kind: RequestKind;
  companyId: Types.ObjectId;
  /** The company's current agent: a transfer moves it. */
  agentId: Types.ObjectId;
  employeeId?: Types.ObjectId;
  publicationId?: Types.ObjectId;
  payrollId?: Types.ObjectId;
  batchId?: Types.ObjectId;
  /** The phone account that opened the request, and the link that it used. */
  accountId?: Types.ObjectId;
  linkId?: Types.ObjectId;
  /** The phone's own id of this send, which makes a retry idempotent. */
  clientId?: string;
  subject?: string;
  category?: QueryCategory;
  payload?: RequestPayload;
  attachments?: StoredAttachment[];
  status: RequestStatus;
  assignedTo?: Types.ObjectId;
  assignedType?: "agent" | "team";
  thread: ThreadEntry[];
  resolution?: RequestResolution<Types.ObjectId, Date>;
  /** The first staff message or closing. It stops the reminder. */
  firstResponseAt?: Date;
  remindAt?: Date;
  remindedAt?: Date;
  /** A client can reopen a request only once. */
  reopenedAt?: Date;
  closedAt?: Date;
  clientReadAt?: Date;
  staffReadAt?: Date;
  createdAt: Date;
  /** Lists sort by this field, so read marks, reminders and transfers don't update it. */
  updatedAt: Date;
}

const attachments = {
  type: [subRecord({ fileId: optionalId, name: String, size: Number, mime: String })],
  default: undefined,
};

const threadEntry = recordSchema<ThreadEntry>({
  authorKind: { type: String, enum: ["client", "staff", "system"], required: true },
  authorId: optionalId,
  authorName: String,
  text: { type: String, maxlength: REQUEST_LIMITS.message },
  attachments,
  at: { type: Date, default: Date.now },
  prevTeam: Boolean,
  clientId: String,
});

const schema = recordSchema<ServiceRequest>(
  {
    ref: { type: String, required: true, unique: true },
    source: { type: String, enum: LINK_KINDS, required: true },
    kind: { type: String, enum: REQUEST_KINDS, required: true },
    companyId: requiredId,
    agentId: requiredId,
    employeeId: optionalId,
    publicationId: optionalId,
    payrollId: optionalId,
    batchId: optionalId,
    accountId: optionalId,
    linkId: optionalId,
    clientId: String,
    subject: { type: String, maxlength: REQUEST_LIMITS.subject },
    category: { type: String, enum: QUERY_CATEGORIES },
    payload: Schema.Types.Mixed,
    attachments,
    status: { type: String, enum: REQUEST_STATUSES, default: "open" },
    assignedTo: optionalId,
    assignedType: { type: String, enum: ["agent", "team"] },
    thread: [threadEntry],
    resolution: subRecord({
      type: { type: String, enum: RESOLUTION_TYPES },
      note: String,
      employeeId: optionalId,
      payrollId: optionalId,
      at: Date,
      by: optionalId,
    }),
    firstResponseAt: Date,
    remindAt: Date,
    remindedAt: Date,
    reopenedAt: Date,
    closedAt: Date,
    clientReadAt: Date,
    staffReadAt: Date,
  },
  { timestamps: true, collection: "service_requests" },
);

schema.index({ agentId: 1, status: 1, updatedAt: -1 });
schema.index({ companyId: 1, status: 1, updatedAt: -1 });
schema.index({ accountId: 1, updatedAt: -1 });
schema.index({ employeeId: 1, updatedAt: -1 });
schema.index({ linkId: 1, status: 1 });
schema.index(
  { linkId: 1, clientId: 1 },
  { unique: true, partialFilterExpression: { clientId: { $type: "string" } } },
);
schema.index({ publicationId: 1 }, { sparse: true });
schema.index({ remindAt: 1, firstResponseAt: 1, remindedAt: 1 });
schema.index({ createdAt: 1 }, { expireAfterSeconds: 6 * 365 * DAY_S });

export const ServiceRequests = mongoose.model("ServiceRequest", schema);
