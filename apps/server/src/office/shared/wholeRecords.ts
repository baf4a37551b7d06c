import type { Model, Types } from "mongoose";

/** A record from elsewhere may lack its lists, and the schema adds them. */
export function withDefaults<Row extends { _id: Types.ObjectId }>(
  model: Model<Row>,
  rows: readonly Row[],
): Row[] {
  return rows.map((row) => model.hydrate(row).toObject<Row>());
}
