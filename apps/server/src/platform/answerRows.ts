/** A long list as the answer, in pieces: as one text it would fill the process and hold up everybody else. */
import { pipeline } from "node:stream/promises";
import type { Response } from "express";

const PIECE_LENGTH = 16_384;

/** `countedAs` names the number of rows, which comes after them. */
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
  // What fails up to here is answered like any error; later, the connection ends within the answer.
  const beginning = await pieces.next();
  res.type("json").write(beginning.value);
  await pipeline(pieces, res);
}
