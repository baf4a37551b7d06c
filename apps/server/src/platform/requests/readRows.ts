/**
 * Reads a list for an answer part by part, while it is written. No size can fill the process's memory:
 *
 *     const notes = Notes.find({ agentId }).sort({ createdAt: -1 });
 *     return res.json({ success: true, data: await readRows(notes, { show: (rows: Note[]) => rows.map(noteView) }) });
 */
import type { Query, Types } from "mongoose";
import { chunksOf } from "../chunks.ts";
import { readPart, reserveStored } from "./requestMemory.ts";
import { Rows } from "./rowByRow.ts";

/** What is read at once, by its size in the database. A larger record is read alone. */
const PART_BYTES = 256 * 1024;
const MEASURED_AT_ONCE = 500;

type Id = Types.ObjectId;

interface Options<Row, Shown> {
  /** A projection. Without one, whole records are read. */
  fields?: Readonly<Record<string, number | object>>;
  /** Turns the rows of a part into what the client gets. */
  show: (rows: Row[]) => readonly Shown[] | Promise<readonly Shown[]>;
}

interface Measured {
  _id: Id;
  bytes: number;
}

function* partsOf(records: readonly Measured[]): Generator<Measured[]> {
  let part: Measured[] = [];
  let bytes = 0;
  for (const record of records) {
    if (part.length > 0 && bytes + record.bytes > PART_BYTES) {
      yield part;
      part = [];
      bytes = 0;
    }
    part.push(record);
    bytes += record.bytes;
  }
  if (part.length > 0) yield part;
}

function inOrder<Row extends { _id: Id }>(rows: readonly Row[], ids: readonly Id[]): Row[] {
  const byId = new Map(rows.map((row) => [String(row._id), row]));
  return ids.flatMap((id) => byId.get(String(id)) ?? []);
}

/** Reads the ids at once, so that errors in the query get a normal answer, and everything else later. */
export async function readRows<Row extends { _id: Id }, Shown>(
  query: Query<unknown, unknown>,
  { fields, show }: Options<Row, Shown>,
): Promise<Rows<Shown> & { length: number }> {
  const { model } = query;
  const found = (await query.select({ _id: 1 }).lean()) as { _id: Id }[];
  const ids = found.map(({ _id }) => _id);

  async function measured(some: readonly Id[]): Promise<Measured[]> {
    const rows = await model.aggregate<Measured>([
      { $match: { _id: { $in: some } } },
      ...(fields ? [{ $project: fields }] : []),
      { $project: { bytes: { $bsonSize: "$$ROOT" } } },
    ]);
    const bytesOf = new Map(rows.map(({ _id, bytes }) => [String(_id), bytes]));
    return some.flatMap((_id) => {
      const bytes = bytesOf.get(String(_id));
      return bytes === undefined ? [] : { _id, bytes };
    });
  }

  async function shown(part: readonly Measured[]): Promise<readonly Shown[]> {
    const wanted = part.map(({ _id }) => _id);
    const rows = await model
      .find({ _id: { $in: wanted } })
      .select({ ...fields })
      .lean();
    return show(inOrder(rows as unknown as Row[], wanted));
  }

  const inTurn = ids.length > MEASURED_AT_ONCE ? readPart : <Read>(read: () => Read) => read();
  const rows = new Rows<Shown>(async (write) => {
    const writePart = async (part: readonly Measured[]): Promise<void> => {
      for (const row of await inTurn(() => shown(part))) await write(row);
    };
    for (const some of chunksOf(ids, MEASURED_AT_ONCE)) {
      for (const part of partsOf(await inTurn(() => measured(some)))) {
        const release = await reserveStored(part.reduce((sum, { bytes }) => sum + bytes, 0));
        await writePart(part);
        release();
      }
    }
  });
  return Object.assign(rows, { length: ids.length });
}
