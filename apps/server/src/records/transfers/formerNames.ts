/**
 * Collection `formernames`: what a company and its employees were called when the company left an office. One record a
 * name, written again at the next departure.
 */
import mongoose, { type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface FormerName {
  _id: Types.ObjectId;
  /** The office that lost the company. */
  agentId: Types.ObjectId;
  /** The company or the employee. */
  subjectId: Types.ObjectId;
  companyName?: string;
  firstName?: string;
  lastName?: string;
}

const requiredId = { type: mongoose.Schema.Types.ObjectId, required: true };

const schema = recordSchema<FormerName>(
  {
    agentId: requiredId,
    subjectId: requiredId,
    companyName: String,
    firstName: String,
    lastName: String,
  },
  { collection: "formernames" },
);

schema.index({ subjectId: 1, agentId: 1 }, { unique: true });

export const FormerNames = mongoose.model("FormerName", schema);
