/** Collection `counters`: named sequences, each raised by one atomic update. */
import mongoose from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface Counter {
  _id: string;
  seq: number;
}

const schema = recordSchema<Counter>(
  { _id: String, seq: Number },
  { collection: "counters", versionKey: false },
);

export const Counters = mongoose.model("Counter", schema);
