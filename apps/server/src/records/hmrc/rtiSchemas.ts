/**
 * Collections `admin_fps_schemas` and `admin_eps_schemas`: HMRC's releases of the RTI schemas and business
 * rules, one per tax year. Written by operators through `upsertSchema` in `hmrc/govtalk`.
 */
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import mongoose, { type Model, Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface RtiSchema {
  taxYear: TaxYearLabel;
  /** HMRC's name of the release. */
  rim: string;
  xsd: string;
  /** The business rules, compiled to a stylesheet. */
  xslt: string;
  /** The administrator who stored it; none for a script. */
  updatedBy: Types.ObjectId | null;
  createdAt: Date;
  updatedAt: Date;
}

function schemaModel(name: string, collection: string): Model<RtiSchema> {
  const schema = recordSchema<RtiSchema>(
    {
      taxYear: { type: String, required: true, unique: true, trim: true },
      rim: { type: String, default: "", trim: true },
      xsd: { type: String, required: true },
      xslt: { type: String, required: true },
      updatedBy: { type: Schema.Types.ObjectId, ref: "AdminUser", default: null },
    },
    { timestamps: true, collection },
  );
  return mongoose.model<RtiSchema>(name, schema);
}

export const FpsSchema = schemaModel("FpsSchema", "admin_fps_schemas");
export const EpsSchema = schemaModel("EpsSchema", "admin_eps_schemas");
