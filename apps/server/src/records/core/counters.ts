/** Collection `counters`: named sequences, each raised by one atomic update. */
import mongoose, { Schema } from "mongoose";

export interface Counter {
  _id: string;
  seq: number;
}

const schema = new Schema<Counter>(
  { _id: String, seq: Number },
  { collection: "counters", versionKey: false },
);

export const Counters = mongoose.model("Counter", schema);
