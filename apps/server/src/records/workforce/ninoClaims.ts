/**
 * Collection `ninoclaims`: short-lived locks on NI numbers, and on names with a birthday, so that two concurrent
 * saves can't both find that the person isn't stored. Written by `workforce/employees`; a row exists only during
 * the save.
 */
import mongoose from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface NinoClaim {
  /**
   * The PAYE scheme, the number, and whether it is a worker's or a pensioner's; or the company and the person's key.
   */
  _id: string;
  token: string;
  at: Date;
}

const schema = recordSchema<NinoClaim>(
  {
    _id: String,
    token: { type: String, required: true },
    at: { type: Date, required: true },
  },
  { collection: "ninoclaims", versionKey: false },
);

schema.index({ at: 1 }, { expireAfterSeconds: 60 });

export const NinoClaims = mongoose.model("NinoClaim", schema);
