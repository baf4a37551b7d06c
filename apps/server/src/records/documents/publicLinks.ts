/** Collection `publiclinks`: protected links. A link never expires; it is open until it is revoked. */
import {
  COMPANY_FACTORS,
  type FactorType,
  LINK_KINDS,
  type LinkChannel,
  type PublicLinkKind,
  type ViewType,
} from "@quorvex/contracts/publicLink";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface LinkFactor {
  type: FactorType;
  /** The scrypt hash of the access code and its salt, in hexadecimal; null for the other factors. */
  codeHash: string | null;
  codeSalt: string | null;
}

export interface PublicLink {
  _id: Types.ObjectId;
  /** SHA-256 of the token. The token itself is never stored. */
  tokenHash: string;
  kind: PublicLinkKind;
  viewType: ViewType;
  resourceId: Types.ObjectId;
  agentId: Types.ObjectId;
  companyId: Types.ObjectId | null;
  /** The employee whose details open the link. */
  employeeId: Types.ObjectId | null;
  factor: LinkFactor;
  channel: LinkChannel | null;
  createdBy: Types.ObjectId | null;
  revokedAt: Date | null;
  revokedReason: "company_transfer" | null;
  attempts: {
    /** Wrong answers since `windowStart`. */
    failCount: number;
    windowStart: Date | null;
    lockedUntil: Date | null;
    /** Locks since the last right answer. */
    lockCount: number;
  };
  viewCount: number;
  lastViewedAt: Date | null;
  createdAt: Date;
  updatedAt: Date;
}

const { ObjectId } = Schema.Types;
const noId = { type: ObjectId, default: null };
const noText = { type: String, default: null };
const noDate = { type: Date, default: null };
const zero = { type: Number, default: 0 };

const schema = recordSchema<PublicLink>(
  {
    tokenHash: { type: String, required: true, unique: true },
    kind: { type: String, enum: LINK_KINDS, required: true },
    viewType: { type: String, required: true },
    resourceId: { type: ObjectId, required: true },
    agentId: { type: ObjectId, required: true },
    companyId: noId,
    employeeId: noId,
    factor: {
      type: { type: String, enum: ["employee", ...COMPANY_FACTORS], required: true },
      codeHash: noText,
      codeSalt: noText,
    },
    channel: noText,
    createdBy: noId,
    revokedAt: noDate,
    revokedReason: noText,
    attempts: { failCount: zero, windowStart: noDate, lockedUntil: noDate, lockCount: zero },
    viewCount: zero,
    lastViewedAt: noDate,
  },
  { timestamps: true, collection: "publiclinks" },
);

schema.index({ kind: 1, resourceId: 1 });

export const PublicLinks = mongoose.model("PublicLink", schema);
