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
/** What finished requests have held when their garbage is collected. */
const COLLECT_AFTER = 50 * MB;
/** It holds up the other requests for a quarter of a second, a regular collection for 50 ms. */
const THOROUGH_EVERY_MS = 10_000;
/** How long a request keeps its memory if its client goes away and its handler never answers. */
const ABANDONED_MS = 60_000;
/** The same for a request without a body, of which a client gives up many when somebody leaves a page. */
const ABANDONED_READ_MS = 5_000;
/** A browser has six connections to a server. */
const READS_AT_ONCE = 10;

export interface BodySize {
  bytes: number;
  values: number;
}

const memoryFor = ({ bytes, values }: BodySize): number =>
  bytes * BYTES_PER_BYTE + values * BYTES_PER_VALUE;

/** Also runs `then` if the client has gone: the handler works on, and answers a closed connection. */
function onceAnswered(res: Response, abandonedMs: number, then: () => void): void {
  const end = res.end.bind(res) as (...values: unknown[]) => Response;
  res.end = ((...values: unknown[]) => {
    then();
    return end(...values);
  }) as Response["end"];
  res.once("close", () => {
    if (!res.writableEnded) setTimeout(then, abandonedMs).unref();
  });
}

export class RequestMemory {
  readonly #strangers: SharedBudget;
  readonly #small: SharedBudget;
  readonly #large: SharedBudget;
  /** Nobody knows how large an answer will be, so only the number for each account is limited. */
  readonly #reads = new SharedBudget({
    total: Infinity,
    mostOfOne: READS_AT_ONCE,
    mostWaitingOfOne: 500,
  });

  readonly #heapBytes: number;
  #garbage = 0;
  #thoroughAt = -Infinity;

  constructor(heapBytes = getHeapStatistics().heap_size_limit) {
    this.#heapBytes = heapBytes;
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
    onceAnswered(res, ABANDONED_MS, () => reservation.release());
    let held = memory;
    res.once("close", () => this.#collect(held));
    return {
      shrinkTo(size) {
        held = memoryFor(size);
        reservation.shrinkTo(held);
      },
    };
  }

  /**
   * A letter of 9 MB leaves 100 MB behind, much of it outside the heap, which the engine alone would collect so late
   * that the process manager restarts the process.
   */
  #collect(garbage: number): void {
    this.#garbage += garbage;
    if (this.#garbage < COLLECT_AFTER) return;
    this.#garbage = 0;
    // The thorough one also gives back the engine's free pages, up to 120 MB. While memory is in use, it can't.
    const isThorough =
      process.memoryUsage.rss() > this.#heapBytes &&
      Date.now() - this.#thoroughAt >= THOROUGH_EVERY_MS;
    if (isThorough) this.#thoroughAt = Date.now();
    const flavor = isThorough ? "last-resort" : "regular";
    setImmediate(() => globalThis.gc?.({ type: "major", execution: "sync", flavor }));
  }

  /** For a request without a body. Resolves when it may be answered; with false if its client doesn't wait any longer. */
  async reserveRead(res: Response, account: string): Promise<boolean> {
    const gone = new AbortController();
    res.once("close", () => gone.abort());
    const reservation = await this.#reads.reserve(account, 1, gone.signal);
    if (!reservation) return false;
    onceAnswered(res, ABANDONED_READ_MS, () => {
      // An answer stays in memory until its client has read it.
      if (res.destroyed) reservation.release();
      else res.once("close", () => reservation.release());
    });
    return true;
  }
}
