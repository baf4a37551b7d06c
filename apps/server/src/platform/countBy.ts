import type { Model } from "mongoose";

/**
 * Counts the matching records for each value of `field` in one read, and returns a look-up that gives 0
 * for any other value. An aggregation doesn't cast, so ids in `filter` must be ObjectIds.
 */
export async function countBy<Row>(
  model: Model<Row>,
  filter: object,
  field: string,
): Promise<(value: unknown) => number> {
  const groups = await model.aggregate<{ _id: unknown; count: number }>([
    { $match: filter },
    { $group: { _id: `$${field}`, count: { $sum: 1 } } },
  ]);
  const counts = new Map(groups.map(({ _id, count }) => [String(_id), count]));
  return (value) => counts.get(String(value)) ?? 0;
}
