/**
 * Stops work at a chosen database write or mail, by losing it on the line. The work then waits for an answer
 * until its process is killed or its connection is cut, so one fault can hit many pieces of work at known points.
 */
import type { Types } from "mongoose";
import type { Line } from "../line.ts";

/** In the wire protocol, a command's name and its collection follow 26 bytes of headers. */
const WRITE = /^.{26}(?:insert|update|findAndModify|delete)\0.{4}(\w+)\0/su;

export type Matcher = (data: Buffer) => boolean;

/** Matches a write to one of the collections that contains one of the ids or texts. */
export function writeTo(
  collections: readonly string[],
  marks: readonly (Types.ObjectId | string)[],
): Matcher {
  return (data) =>
    collections.includes(WRITE.exec(data.toString("latin1", 0, 100))?.[1] ?? "") &&
    marks.some((mark) => data.includes(typeof mark === "string" ? mark : Buffer.from(mark.id)));
}

export class CrashPoint {
  /** How many messages have matched so far. */
  seen = 0;
  readonly #matches: Matcher;
  readonly #passing: number;

  /** Lets the first `passing` matches through, and loses all later ones. */
  constructor(matches: Matcher, passing = 0) {
    this.#matches = matches;
    this.#passing = passing;
  }

  get isReached(): boolean {
    return this.seen > this.#passing;
  }

  loses(data: Buffer): boolean {
    if (!this.#matches(data)) return false;
    this.seen += 1;
    return this.isReached;
  }
}

/** The points hold until the lines are mended. */
export function setCrashPoints(lines: readonly Line[], points: readonly CrashPoint[]): void {
  for (const line of lines) line.lose((data) => points.some((point) => point.loses(data)));
}
