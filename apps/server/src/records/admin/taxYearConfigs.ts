/** Collection `admin_tax_year_configs`: the versions of each tax year's rates. At most one a year is active. */
import {
  CONFIG_STATUS,
  type ConfigStatus,
  type RateBlock,
  type RateBlockName,
} from "@quorvex/contracts/api/admin/taxYears";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

/**
 * Takes its rate blocks from the contract's list of names. A block added there needs a field in
 * the schema below as well, or Mongoose drops it on save.
 */
export interface TaxYearDocument extends Record<RateBlockName, RateBlock> {
  _id: Types.ObjectId;
  taxYear: string;
  status: ConfigStatus;
  effectiveFrom: Date | null;
  effectiveTo: Date | null;
  rtiNamespaceVersion: number;
  fpsSchemaVersion: string;
  note: string;
  /**
   * An ordinary field, not Mongoose's own version key, which is switched off below. Code that
   * changes the document must raise it itself.
   */
  version: number;
  /** All three are null on a document that only the seed has written. */
  createdBy: Types.ObjectId | null;
  updatedBy: Types.ObjectId | null;
  publishedBy: Types.ObjectId | null;
  publishedAt: Date | null;
  createdAt: Date;
  updatedAt: Date;
}

/**
 * The function gives each document a fresh object. Mongoose doesn't see changes made inside a
 * Mixed value, so replace the whole block or call `markModified`.
 */
const block = { type: Schema.Types.Mixed, default: () => ({}) };
const administrator = { type: Schema.Types.ObjectId, ref: "AdminUser", default: null };

const schema = recordSchema<TaxYearDocument>(
  {
    taxYear: { type: String, required: true, trim: true, index: true },
    status: { type: String, enum: Object.values(CONFIG_STATUS), default: "draft", index: true },
    effectiveFrom: { type: Date, default: null },
    effectiveTo: { type: Date, default: null },
    constants: block,
    nic: block,
    taxBands: block,
    statutory: block,
    studentLoan: block,
    pensionLimits: block,
    rtiNamespaceVersion: { type: Number, default: 1 },
    fpsSchemaVersion: { type: String, default: "v1" },
    note: { type: String, default: "" },
    version: { type: Number, default: 1 },
    createdBy: administrator,
    updatedBy: administrator,
    publishedBy: administrator,
    publishedAt: { type: Date, default: null },
  },
  // Empty blocks must be stored: the publish preview reports them.
  { timestamps: true, minimize: false, versionKey: false, collection: "admin_tax_year_configs" },
);
// Covers active documents alone: a year can have three drafts beside its active version, but a
// second active one fails with a duplicate key error. To switch versions, the old one must lose
// the active status before the new one gets it.
schema.index(
  { taxYear: 1, status: 1 },
  { unique: true, partialFilterExpression: { status: CONFIG_STATUS.ACTIVE } },
);

export const TaxYearConfigs = mongoose.model("TaxYearConfig", schema);
