/**
 * Writes every JSON answer. A long list is written row by row: as one text it would use too much memory and block other
 * requests. `readRows` also reads it only while it is written.
 */
import type { Response } from "express";
import { settings } from "../settings.ts";
import { sendServerError } from "./answers.ts";

const PIECE_LENGTH = 16_384;
/** A shorter list is written as a whole. */
const MANY_ROWS = 100;

/** Resolves when the client has taken the row. */
type WriteRow<Row> = (row: Row) => Promise<void>;

/**
 * A list of an answer whose rows are made while they are written. Not a generator: while that waits, it keeps the
 * last row in memory, which can be a letter of 16 MB.
 */
export class Rows<Row> {
  readonly writeAll: (write: WriteRow<Row>) => Promise<void>;

  constructor(writeAll: (write: WriteRow<Row>) => Promise<void>) {
    this.writeAll = writeAll;
  }

  /** Inside a row it would become `{}`. */
  toJSON(): never {
    throw new Error("rows can only be in the envelope of an answer");
  }
}

type Fields = Readonly<Record<string, unknown>>;

const isEnvelope = (value: unknown): value is Fields =>
  typeof value === "object" &&
  value !== null &&
  Object.getPrototypeOf(value) === Object.prototype &&
  !("toJSON" in value);

const isLong = (value: unknown): value is Rows<unknown> | unknown[] =>
  value instanceof Rows || (Array.isArray(value) && value.length > MANY_ROWS);

/** Lists are in the answer itself, in its `data`, or one level below. */
function hasLongList(value: unknown, levels = 3): boolean {
  if (isLong(value)) return true;
  return (
    levels > 0 &&
    isEnvelope(value) &&
    Object.values(value).some((part) => hasLongList(part, levels - 1))
  );
}

type Write = (text: string) => Promise<void>;

async function writeList(list: Rows<unknown> | unknown[], write: Write): Promise<void> {
  let separator = "[";
  const writeRow = (row: unknown) => {
    const text = separator + (JSON.stringify(row) ?? "null");
    separator = ",";
    return write(text);
  };
  if (list instanceof Rows) await list.writeAll(writeRow);
  else for (const row of list) await writeRow(row);
  await write(separator === "[" ? "[]" : "]");
}

/** Writes the same text as `JSON.stringify` gives. */
async function writeJson(value: unknown, write: Write): Promise<void> {
  if (isLong(value)) return writeList(value, write);
  if (!isEnvelope(value) || !hasLongList(value)) return write(JSON.stringify(value));
  let separator = "{";
  for (const [name, part] of Object.entries(value)) {
    if (part === undefined) continue;
    await write(`${separator}${JSON.stringify(name)}:`);
    await writeJson(part, write);
    separator = ",";
  }
  return write("}");
}

class ClientGone extends Error {}

function untilTaken(res: Response): Promise<void> {
  return new Promise((resolve, reject) => {
    const settle = (): void => {
      res.off("drain", settle).off("close", settle);
      if (res.destroyed) reject(new ClientGone());
      else resolve();
    };
    if (res.destroyed) settle();
    else res.once("drain", settle).once("close", settle);
  });
}

async function answer(res: Response, body: unknown): Promise<void> {
  let piece = "";
  try {
    await writeJson(body, async (text) => {
      piece += text;
      if (piece.length < PIECE_LENGTH) return;
      if (!res.headersSent) res.type("json");
      const isTaken = res.write(piece);
      piece = "";
      if (!isTaken) await untilTaken(res);
    });
    if (res.headersSent) res.end(piece);
    else res.type("json").send(piece);
  } catch (error) {
    if (error instanceof ClientGone) return;
    // After the first piece, the client can only learn of an error by the end of its connection.
    if (res.headersSent) res.destroy();
    sendServerError(res, error, "answer");
  }
}

type Send = (...values: unknown[]) => boolean;

/** Ends the connection if the client doesn't take what was written: it holds memory that others wait for. */
function cutOffIfSlow(res: Response): void {
  let timer: NodeJS.Timeout | undefined;
  const wait = (): void => {
    timer ??= setTimeout(() => res.destroy(), settings().ANSWER_TIMEOUT_MS);
  };
  const taken = (): void => {
    clearTimeout(timer);
    timer = undefined;
  };
  const write = res.write.bind(res) as Send;
  res.write = ((...values: unknown[]) => {
    const isTaken = write(...values);
    if (!isTaken) wait();
    return isTaken;
  }) as Response["write"];
  const end = res.end.bind(res) as (...values: unknown[]) => Response;
  res.end = ((...values: unknown[]) => {
    wait();
    return end(...values);
  }) as Response["end"];
  res.on("drain", taken).once("close", taken);
}

/** Called for every request before its handler runs. */
export function answerRowByRow(res: Response): void {
  const json = res.json.bind(res);
  res.json = (body: unknown) => {
    if (!hasLongList(body)) return json(body);
    void answer(res, body);
    return res;
  };
  cutOffIfSlow(res);
}
