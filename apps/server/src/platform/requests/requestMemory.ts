/**
 * The memory that a process has for requests: for their bodies, from the first byte to the answer, and for the records
 * that are read for them.
 */
import { AsyncLocalStorage } from "node:async_hooks";
import { getHeapStatistics, setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import type { Response } from "express";
import { AccountTaskLimit } from "../limits/accountTaskLimit.ts";
import { answerRowByRow } from "./rowByRow.ts";
import { BodyFault } from "./bodies/bodyFault.ts";
import { type Reservation, SharedBudget } from "./sharedBudget.ts";

const MB = 1024 * 1024;
/**
 * A body exists as bytes, as text, parsed and cleaned, and often once more in what the handler makes of it. So does a
 * record on its way to the client.
 */
const BYTES_PER_BYTE = 6;
const BYTES_PER_VALUE = 300;
/** A larger request has to wait for other large ones, a smaller one never has. */
const MOST_OF_SMALL = 2 * MB;
/** Records up to this size never wait for memory. */
const MOST_UNCOUNTED = 64 * 1024;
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

/** A process that is started with `--expose-gc` compiles Node.js's own modules again: its start costs 1 to 4% more. */
function garbageCollector(): NodeJS.GCFunction {
  if (!globalThis.gc) {
    setFlagsFromString("--expose-gc");
    globalThis.gc = runInNewContext("gc") as NodeJS.GCFunction;
    setFlagsFromString("--no-expose-gc");
  }
  return globalThis.gc;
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

interface Budgets {
  small: SharedBudget;
  large: SharedBudget;
}

const goneSignals = new WeakMap<Response, AbortSignal>();

/** Aborted when the client goes away. */
function goneSignal(res: Response): AbortSignal {
  const known = goneSignals.get(res);
  if (known) return known;
  const gone = new AbortController();
  res.once("close", () => gone.abort());
  goneSignals.set(res, gone.signal);
  return gone.signal;
}

/** What one request has of the memory: for its body, and also for the records that are read for it. */
class RequestShare {
  /** In bytes, as stored. */
  largestRecord = 0;
  #amount = 0;
  #isOver = false;
  #reservation: Reservation | null = null;
  #last: Promise<unknown> = Promise.resolve();
  readonly account: string;
  readonly #budgets: Budgets;
  readonly #collect: (garbage: number) => void;
  /** Reading stops when the client goes away. What a client has sent is still saved. */
  readonly #signal: AbortSignal | undefined;

  constructor(
    account: string,
    budgets: Budgets,
    collect: (garbage: number) => void,
    signal?: AbortSignal,
  ) {
    this.account = account;
    this.#budgets = budgets;
    this.#collect = collect;
    this.#signal = signal;
  }

  /** Waits for so much more. False if the client has gone meanwhile. */
  grow(by: number, signal = this.#signal): Promise<boolean> {
    const grown = this.#last.then(async () => {
      // While it waits it holds nothing. Otherwise two requests could wait for each other.
      this.#reservation?.release();
      this.#amount += by;
      const budget = this.#budgets[this.#amount > MOST_OF_SMALL ? "large" : "small"];
      this.#reservation = await budget.reserve(this.account, this.#amount, signal);
      if (this.#isOver) this.finish();
      return this.#reservation !== null;
    });
    this.#last = grown.catch(() => {});
    return grown;
  }

  /** Gives back what isn't needed after all. */
  shrink(by: number): void {
    this.#amount = Math.max(0, this.#amount - by);
    this.#reservation?.shrinkTo(this.#amount);
  }

  /** Gives back what was used, and is garbage now. */
  finish(used = this.#amount): void {
    this.shrink(used);
    this.#collect(used);
  }

  /** After its answer, a request holds only what its client hasn't taken yet. */
  endWith(res: Response, abandonedMs: number, then?: () => void): void {
    const end = () => {
      this.#isOver = true;
      this.finish();
      then?.();
    };
    onceAnswered(res, abandonedMs, () => {
      if (res.destroyed) {
        end();
        return;
      }
      res.once("close", end);
      // By then the answer has been written.
      setImmediate(() => this.finish(Math.max(0, this.#amount - res.writableLength)));
    });
  }
}

interface Served {
  share: RequestShare;
  /** An account, or a stranger's network. */
  sender: string;
}

/** The request for which the running code works. */
const currentRequest = new AsyncLocalStorage<Served>();

/** By whom slow work takes turns. Undefined if no request waits for it. */
export const currentSender = (): string | undefined => currentRequest.getStore()?.sender;

/** Runs the rest of the pipeline for somebody whose request another of our processes passes on. */
export function serveFor(sender: string, next: () => void): void {
  const served = currentRequest.getStore();
  if (served) currentRequest.run({ ...served, sender }, next);
  else next();
}

/**
 * Waits until the process has memory for records that have so many bytes in the database. The request keeps it until
 * it is answered, or until the returned function is called. Work that no client waits for has no such limit.
 */
export async function reserveStored(bytes: number): Promise<() => void> {
  const share = currentRequest.getStore()?.share;
  if (!share || bytes <= MOST_UNCOUNTED) return () => {};
  const memory = bytes * BYTES_PER_BYTE;
  // The client has gone, so nobody reads this refusal.
  if (!(await share.grow(memory))) throw new BodyFault("server.busy");
  return () => share.finish(memory);
}

const parts = new AccountTaskLimit({ perAccount: 1, maxWaiting: Infinity });

/**
 * Reads a part of a long list. A person's lists take turns: ten parts at once aren't done sooner, and every small
 * request would wait for all of them at each of its steps. Only the reading counts, so that a slow connection holds up
 * no other list.
 */
export function readPart<Rows>(read: () => Promise<Rows>): Promise<Rows> {
  const sender = currentSender();
  return sender === undefined ? read() : parts.run(sender, read);
}

/** The same for a single record. A request that reads many, one after the other, has memory for the largest. */
export async function reserveRecord(measure: () => Promise<number>): Promise<void> {
  const share = currentRequest.getStore()?.share;
  if (!share) return;
  const more = (await measure()) - share.largestRecord;
  if (more <= 0) return;
  share.largestRecord += more;
  await reserveStored(more);
}

export class RequestMemory {
  readonly #strangers: SharedBudget;
  readonly #small: SharedBudget;
  readonly #large: SharedBudget;
  /** For parts of lists and other records of usual size. */
  readonly #records: SharedBudget;
  readonly #reads = new SharedBudget({
    total: Infinity,
    mostOfOne: READS_AT_ONCE,
    mostWaitingOfOne: 500,
  });

  readonly #shares = new WeakMap<Response, RequestShare>();
  readonly #heapBytes: number;
  #garbage = 0;
  #isCollecting = false;
  #thoroughAt = -Infinity;

  constructor(heapBytes = getHeapStatistics().heap_size_limit) {
    this.#heapBytes = heapBytes;
    const part = (share: number) =>
      new SharedBudget({ total: heapBytes * share, mostWaitingOfOne: 200 });
    this.#strangers = part(0.1);
    this.#small = part(0.1);
    this.#large = part(0.3);
    this.#records = part(0.15);
  }

  /** Resolves when the request may be read; with null if its client doesn't wait any longer. */
  async reserve(
    res: Response,
    { account, address }: { account: string | undefined; address: string },
    most: BodySize,
  ): Promise<{ shrinkTo(size: BodySize): void } | null> {
    const budgets =
      account === undefined
        ? { small: this.#strangers, large: this.#strangers }
        : { small: this.#small, large: this.#large };
    const collect = (garbage: number) => this.#collect(garbage);
    const share = new RequestShare(account ?? address, budgets, collect);
    const memory = memoryFor(most);
    if (!(await share.grow(memory, goneSignal(res)))) return null;
    this.#shares.set(res, share);
    share.endWith(res, ABANDONED_MS);
    return { shrinkTo: (size) => share.shrink(memory - memoryFor(size)) };
  }

  /**
   * A letter of 9 MB leaves 100 MB behind, much of it outside the heap, which the engine alone would collect so late
   * that the process manager restarts the process.
   */
  #collect(garbage: number): void {
    this.#garbage += garbage;
    if (this.#garbage < COLLECT_AFTER || this.#isCollecting) return;
    this.#isCollecting = true;
    // The thorough one also gives back the engine's free pages, up to 120 MB. While memory is in use, it can't.
    const isThorough =
      process.memoryUsage.rss() > this.#heapBytes &&
      Date.now() - this.#thoroughAt >= THOROUGH_EVERY_MS;
    if (isThorough) this.#thoroughAt = Date.now();
    const flavor = isThorough ? "last-resort" : "regular";
    setImmediate(() => {
      garbageCollector()({ type: "major", execution: "sync", flavor });
      this.#garbage = 0;
      this.#isCollecting = false;
    });
  }

  /** For a request without a body. Resolves when it may be answered; with false if its client doesn't wait any longer. */
  async reserveRead(res: Response, account: string): Promise<boolean> {
    const reservation = await this.#reads.reserve(account, 1, goneSignal(res));
    if (!reservation) return false;
    this.#shareForReading(res, account, () => reservation.release());
    return true;
  }

  /** Runs the rest of the request's pipeline: the records that it reads count for the account. */
  serve(res: Response, account: string, next: () => void): void {
    answerRowByRow(res);
    const share = this.#shares.get(res) ?? this.#shareForReading(res, account);
    currentRequest.run({ share, sender: account }, next);
  }

  /** `then` is called when the client has the answer. */
  #shareForReading(res: Response, account: string, then?: () => void): RequestShare {
    const budgets = { small: this.#records, large: this.#large };
    const collect = (garbage: number) => this.#collect(garbage);
    const share = new RequestShare(account, budgets, collect, goneSignal(res));
    share.endWith(res, ABANDONED_READ_MS, then);
    this.#shares.set(res, share);
    return share;
  }
}
