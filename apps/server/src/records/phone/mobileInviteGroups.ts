/** Collection `mobile_invite_groups`: one invitation mail or letter, for one or more companies of one agent. */
import { LINK_KINDS, type LinkKind } from "@quorvex/contracts/phoneAccess";
import mongoose, { type Types } from "mongoose";
import { DAY_S, optionalId, requiredId } from "./fields.ts";
import { recordSchema } from "../recordSchema.ts";

/** "owner" is a company's Owner in the phone app; the other two are desktop users. */
export const CREATOR_TYPES = ["agent", "team", "owner"] as const;
/** Groups and their rows are deleted this long after they expire. */
export const KEPT_AFTER_EXPIRY_S = 30 * DAY_S;

export type CreatorType = (typeof CREATOR_TYPES)[number];

export interface MobileInviteGroup {
  _id: Types.ObjectId;
  /** SHA-256 of the token in the invitation's link. */
  tokenHash: string;
  /** Letters only: the code's scrypt hash and its salt. */
  codeHash?: string;
  codeSalt?: string;
  /** Letters only: a short keyed hash of the code, which finds the group without a scrypt run for each letter. */
  codeLookup?: string;
  kind: LinkKind;
  agentId: Types.ObjectId;
  /** A letter may go to a person without an address. */
  email?: string;
  createdBy?: Types.ObjectId;
  createdByType?: CreatorType;
  inviteIds: Types.ObjectId[];
  expiresAt: Date;
  /** Letters only: the short-lived token that the code was last exchanged for. */
  exchangeTokenHash?: string;
  exchangeTokenExpiresAt?: Date;
  exchangeTokenUsedAt?: Date;
  revokedAt?: Date;
  replacedBy?: Types.ObjectId;
  /** The first acceptance of any of the group's rows. */
  openedAt?: Date;
  openedByAccount?: Types.ObjectId;
  createdAt: Date;
  updatedAt: Date;
}

function isSentByMail(this: MobileInviteGroup): boolean {
  return !this.codeHash;
}

const schema = recordSchema<MobileInviteGroup>(
  {
    tokenHash: { type: String, required: true, unique: true },
    codeHash: String,
    codeSalt: String,
    codeLookup: String,
    kind: { type: String, enum: LINK_KINDS, required: true },
    agentId: requiredId,
    email: { type: String, required: isSentByMail },
    createdBy: optionalId,
    createdByType: { type: String, enum: CREATOR_TYPES },
    inviteIds: [optionalId],
    expiresAt: { type: Date, required: true },
    exchangeTokenHash: String,
    exchangeTokenExpiresAt: Date,
    exchangeTokenUsedAt: Date,
    revokedAt: Date,
    replacedBy: optionalId,
    openedAt: Date,
    openedByAccount: optionalId,
  },
  { timestamps: true, collection: "mobile_invite_groups" },
);

schema.index({ agentId: 1, createdAt: -1 });
schema.index({ codeLookup: 1 }, { sparse: true });
schema.index({ exchangeTokenHash: 1 }, { sparse: true });
schema.index({ expiresAt: 1 }, { expireAfterSeconds: KEPT_AFTER_EXPIRY_S });

export const MobileInviteGroups = mongoose.model("MobileInviteGroup", schema);

/** The filter for groups whose token and code still work. */
export function liveGroups() {
  return { revokedAt: null, expiresAt: { $gt: new Date() } };
}
