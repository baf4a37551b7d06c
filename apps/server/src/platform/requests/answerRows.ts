/**
 * Streams a long list as JSON in chunks. As one string it would use too much memory and block other
 * requests.
 */
import { pipeline } from "node:stream/promises";
import type { Response } from "express";

const PIECE_LENGTH = 16_384;

/** `countedAs` is the key of the row count, which follows the rows. */
async function* piecesOf(rows: AsyncIterable<unknown>, countedAs?: string): AsyncGenerator<string> {
  let piece = '{"success":true,"data":[';
  let count = 0;
  for await (const row of rows) {
    piece += (count > 0 ? "," : "") + JSON.stringify(row);
    count += 1;
    if (piece.length < PIECE_LENGTH) continue;
    yield piece;
    piece = "";
  }
  yield `${piece}]${countedAs ? `,"${countedAs}":${count}` : ""}}`;
}

export async function answerRows(
  res: Response,
  rows: AsyncIterable<unknown>,
  countedAs?: string,
): Promise<void> {
  const pieces = piecesOf(rows, countedAs);
  // An error up to here gets a normal error response. After the first write it can only abort the
  // connection.
  const beginning = await pieces.next();
  res.type("json").write(beginning.value);
  await pipeline(pieces, res);
}
