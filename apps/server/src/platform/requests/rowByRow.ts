/**
 * Writes every JSON answer, and other long texts. A long list is written row by row, and a letter piece by piece: as a
 * whole they would use too much memory and block other requests. `readRows` also reads a list only while it is written.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { Response } from "express";
import { settings } from "../settings.ts";
import { sendServerError } from "./answers.ts";

const PIECE_LENGTH = 16_384;
/** A shorter list is written as a whole, and so is a shorter text. */
const MANY_ROWS = 100;
const LONG_TEXT = 100_000;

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

const isLongText = (value: unknown): value is string =>
  typeof value === "string" && value.length > LONG_TEXT;

const isLongList = (value: unknown): value is Rows<unknown> | unknown[] =>
  value instanceof Rows || (Array.isArray(value) && value.length > MANY_ROWS);

/** Long lists and texts are in the answer itself, in its `data`, or one level below. */
function hasLongPart(value: unknown, levels = 3): boolean {
  if (isLongText(value) || isLongList(value)) return true;
  return (
    levels > 0 &&
    isEnvelope(value) &&
    Object.values(value).some((part) => hasLongPart(part, levels - 1))
  );
}

export type Write = (text: string) => Promise<void>;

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

/** Half of an emoji at the end of a piece becomes "\ud83d", which clients read as the same. */
async function writeText(text: string, write: Write): Promise<void> {
  await write('"');
  for (let from = 0; from < text.length; from += PIECE_LENGTH) {
    await write(JSON.stringify(text.slice(from, from + PIECE_LENGTH)).slice(1, -1));
  }
  await write('"');
}

/** Writes what `JSON.stringify` gives. */
async function writeJson(value: unknown, write: Write): Promise<void> {
  if (isLongText(value)) return writeText(value, write);
  if (isLongList(value)) return writeList(value, write);
  if (!isEnvelope(value) || !hasLongPart(value)) return write(JSON.stringify(value));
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

/** The engine sometimes leaves the event "drain" out, so the response's buffer is looked at, too. */
const LOOK_EVERY_MS = 50;

/** Returns what waits until the client has taken everything that was written. */
function takenBy(res: Response): () => Promise<void> {
  let goOn = (): void => {};
  // Once for all pieces: a compressed response doesn't forget listeners.
  res.on("drain", () => goOn()).once("close", () => goOn());
  return async () => {
    const look = setInterval(() => res.writableLength === 0 && goOn(), LOOK_EVERY_MS);
    if (!res.destroyed) {
      await new Promise<void>((resolve) => {
        goOn = resolve;
      });
    }
    clearInterval(look);
    if (res.destroyed) throw new ClientGone();
  };
}

/** `setHeaders` is called once there is something to write. */
export async function answerInPieces(
  res: Response,
  setHeaders: () => unknown,
  writeAll: (write: Write) => Promise<void>,
): Promise<void> {
  const untilTaken = takenBy(res);
  let piece = "";
  try {
    await writeAll(async (text) => {
      piece += text;
      if (piece.length < PIECE_LENGTH) return;
      if (!res.headersSent) setHeaders();
      const isTaken = res.write(piece);
      piece = "";
      if (!isTaken) await untilTaken();
      // A fast connection takes each piece at once, and other requests would wait for the whole answer.
      await nextTurn();
    });
    if (res.headersSent) {
      res.end(piece);
    } else {
      setHeaders();
      res.send(piece);
    }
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
  const cutOff = (): void => {
    timer = undefined;
    if (res.writableLength > 0) res.destroy();
  };
  const wait = (): void => {
    if (res.destroyed) return;
    timer ??= setTimeout(cutOff, settings().ANSWER_TIMEOUT_MS);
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
    if (!hasLongPart(body)) return json(body);
    void answerInPieces(
      res,
      () => res.type("json"),
      (write) => writeJson(body, write),
    );
    return res;
  };
  cutOffIfSlow(res);
}
