/** Paging through a list ordered by a time and then by id. The id keeps rows of one millisecond apart. */
import type { TimeIdCursor } from "@quorvex/contracts/api/notifications";
import { Types } from "mongoose";
import type { AnyId } from "../platform/database/recordId.ts";

const CURSOR = /^(\d{13})_([\da-f]{24})$/iu;

export interface Position {
  at: Date;
  id: Types.ObjectId;
}

/** Null for anything malformed, such as a repeated query parameter. */
export function parseCursor(text: unknown): Position | null {
  const [, time, id] = (typeof text === "string" && CURSOR.exec(text)) || [];
  return time && id ? { at: new Date(Number(time)), id: new Types.ObjectId(id) } : null;
}

export function cursorOf(at: Date, id: AnyId): TimeIdCursor {
  return `${String(at.getTime()).padStart(13, "0")}_${String(id)}`;
}

/** The filter for the rows on one side of a position. */
export function beyond(timeField: string, side: "$gt" | "$lt" | "$lte", { at, id }: Position) {
  const timeSide = side === "$gt" ? "$gt" : "$lt";
  return { $or: [{ [timeField]: { [timeSide]: at } }, { [timeField]: at, _id: { [side]: id } }] };
}
