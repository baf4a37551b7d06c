/** The memory that a process has for requests with a body, from their first byte to their answer. */
import { getHeapStatistics } from "node:v8";
import type { Response } from "express";
import { SharedBudget } from "./sharedBudget.ts";

const MB = 1024 * 1024;
/** A body exists as bytes, as text, parsed and cleaned, and often once more in what the handler makes of it. */
const BYTES_PER_BYTE = 6;
const BYTES_PER_VALUE = 300;
/** A larger request has to wait for other large ones, a smaller one never has. */
const MOST_OF_SMALL = 2 * MB;
/** How long a request keeps its memory if its client goes away and its handler never answers. */
const ABANDONED_MS = 60_000;

export interface BodySize {
  bytes: number;
  values: number;
}

const memoryFor = ({ bytes, values }: BodySize): number =>
  bytes * BYTES_PER_BYTE + values * BYTES_PER_VALUE;

/** Also runs `then` if the client has gone: the handler works on, and answers a closed connection. */
function onceAnswered(res: Response, then: () => void): void {
  const end = res.end.bind(res) as (...values: unknown[]) => Response;
  res.end = ((...values: unknown[]) => {
    then();
    return end(...values);
  }) as Response["end"];
  res.once("close", () => {
    if (!res.writableEnded) setTimeout(then, ABANDONED_MS).unref();
  });
}

export class RequestMemory {
  readonly #strangers: SharedBudget;
  readonly #small: SharedBudget;
  readonly #large: SharedBudget;

  constructor(heapBytes = getHeapStatistics().heap_size_limit) {
    const part = (share: number) =>
      new SharedBudget({ total: heapBytes * share, mostWaitingOfOne: 200 });
    this.#strangers = part(0.1);
    this.#small = part(0.1);
    this.#large = part(0.3);
  }

  /** Resolves when the request may be read; with null if its client doesn't wait any longer. */
  async reserve(
    res: Response,
    { account, address }: { account: string | undefined; address: string },
    most: BodySize,
  ): Promise<{ shrinkTo(size: BodySize): void } | null> {
    const memory = memoryFor(most);
    const ofAccounts = memory > MOST_OF_SMALL ? this.#large : this.#small;
    const budget = account === undefined ? this.#strangers : ofAccounts;
    const gone = new AbortController();
    res.once("close", () => gone.abort());
    const reservation = await budget.reserve(account ?? address, memory, gone.signal);
    if (!reservation) return null;
    onceAnswered(res, () => reservation.release());
    return { shrinkTo: (size) => reservation.shrinkTo(memoryFor(size)) };
  }
}
