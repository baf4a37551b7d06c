/** Collection `companytransfers`: moves of companies between agents. Only the transfer service writes it. */
import {
  type CompanyTransfer as TransferFields,
  TRANSFER_ADMIN_REASONS,
  TRANSFER_FLOWS,
  TRANSFER_STATUSES,
} from "@quorvex/contracts/companyTransfer";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";

export type CompanyTransfer = TransferFields<Types.ObjectId, Date>;

const { ObjectId } = Schema.Types;
const noId = { type: ObjectId, default: null };
const noDate = { type: Date, default: null };
const noText = { type: String, default: null };
const emptyText = { type: String, default: "" };
const no = { type: Boolean, default: false };
const zero = { type: Number, default: 0 };
const signed = { by: noId, at: noDate };

/** A text field whose default is the first of its values. */
const choice = <const Value extends string | null>(...values: [Value, ...Value[]]) => ({
  type: String,
  enum: values,
  default: values[0],
});

const openItem = subRecord({ code: String, ref: noText });

const Approval = subRecord({
  state: choice("pending", "approved", "rejected", "admin", "not_required"),
  ...signed,
  note: emptyText,
});

const historyEntry = subRecord({
  at: Date,
  actorType: String,
  actorId: ObjectId,
  from: String,
  to: String,
  event: String,
  note: String,
  ip: String,
});

const schema = recordSchema<CompanyTransfer>(
  {
    ref: { type: String, required: true, unique: true },
    companyId: { ...noId, ref: "Companies" },
    fromAgentId: { ...noId, ref: "Users" },
    toAgentId: { type: ObjectId, ref: "Users", required: true },
    flow: { type: String, enum: TRANSFER_FLOWS, required: true },
    status: { type: String, enum: TRANSFER_STATUSES, required: true },
    open: { type: Boolean, default: true },
    adminQueue: no,
    adminReason: choice(null, ...TRANSFER_ADMIN_REASONS),
    initiatedBy: subRecord({
      type: { type: String, enum: ["agent", "team", "director", "admin"] },
      id: ObjectId,
      at: Date,
      startNo: Number,
    }),
    approvals: {
      fromAgent: { type: Approval, default: () => ({}) },
      toAgent: {
        state: choice("pending", "approved", "rejected"),
        ...signed,
        note: emptyText,
        hmrcAuthorisedDeclared: no,
        teamIdAtY: noId,
      },
      director: {
        required: no,
        state: choice("not_required", "pending", "approved", "rejected"),
        linkId: noId,
        accountId: noId,
        at: noDate,
        note: emptyText,
        stepUp: noText,
        ip: noText,
        device: noText,
      },
    },
    attestation: { clientInstruction: no, ...signed },
    lookup: { method: choice("direct", "code", "refs"), maskedRef: emptyText },
    options: {
      copyFileIds: [ObjectId],
      copyDocumentIds: [ObjectId],
      yearEndHandedOver: no,
      archiveUntil: noText,
    },
    openItems: { checkedAt: noDate, blockers: [openItem], warnings: [openItem] },
    carry: {
      files: zero,
      documents: zero,
      linksMoving: zero,
      linksClosing: zero,
      filesCopied: zero,
      documentsCopied: zero,
      copyFailed: zero,
      copyAttempts: zero,
      copyingAt: noDate,
    },
    deadlines: { expiresAt: noDate, fromAgentAdminAt: noDate },
    dispute: {
      ...signed,
      byType: noText,
      reason: emptyText,
      resolvedBy: noId,
      resolvedAt: noDate,
      outcome: choice(null, "continue", "close"),
      fromStatus: noText,
      clearedFrom: no,
      clearedDirector: no,
    },
    candidates: { type: [ObjectId], default: undefined, select: false },
    before: { teamID: noId, payrollIdFrozen: no },
    journal: [subRecord({ step: String, at: Date, n: Number })],
    lastPeriod: { taxYear: noText, period: noText },
    completedAt: noDate,
    revertibleUntil: noDate,
    revertRequest: { ...signed, byType: noText, reason: emptyText },
    revertedAt: noDate,
    revertApplyingAt: noDate,
    revertAttempts: zero,
    revertBy: choice(null, "agents", "admin"),
    phoneHookDue: no,
    todoDone: [String],
    closedReason: emptyText,
    history: [historyEntry],
  },
  { timestamps: true, collection: "companytransfers" },
);

schema.index(
  { companyId: 1 },
  { name: "one_open_per_company", unique: true, partialFilterExpression: { open: true } },
);
schema.index({ fromAgentId: 1, status: 1, updatedAt: -1 });
schema.index({ toAgentId: 1, status: 1, updatedAt: -1 });
schema.index({ updatedAt: -1, _id: -1 });
schema.index({ open: 1, "deadlines.expiresAt": 1 });
schema.index({ adminQueue: 1, status: 1 });
schema.index({ companyId: 1, status: 1 });
schema.index({ "initiatedBy.id": 1, createdAt: -1 });
// Of several that one person starts at the same moment, each is counted before the next is stored.
schema.index(
  { "initiatedBy.id": 1, "initiatedBy.startNo": 1 },
  { unique: true, partialFilterExpression: { "initiatedBy.startNo": { $exists: true } } },
);
// For the sweep, so that it doesn't read transfers that need no more work.
schema.index({ status: 1, completedAt: -1 });
schema.index({ status: 1, revertApplyingAt: 1 });
schema.index({ status: 1, "carry.copyFailed": 1 });
schema.index({ phoneHookDue: 1 });

export const CompanyTransfers = mongoose.model("CompanyTransfer", schema);
