/**
 * Runs slow tasks a few at a time. Accounts take turns by the time that they have used in the last ten minutes, and those
 * that used more than a minute always leave one place to the others. So none can hold up the rest.
 */
import { CodedError } from "../codedError.ts";
import { codeOf } from "../log.ts";
import type { AnyId } from "../database/recordId.ts";
import { type Settings, settings } from "../settings.ts";
import { RecentWork } from "./recentWork.ts";

const MUCH_MS = 60_000;

interface Waiting {
  start(): void;
  turnAway(reason: CodedError): void;
}

interface Limits {
  atOnce?: number;
  perAccount?: number;
  maxWaiting: number;
}

const sumOf = (counts: Iterable<number>): number => [...counts].reduce((sum, one) => sum + one, 0);

export class AccountTaskLimit {
  readonly #atOnce: number;
  readonly #perAccount: number;
  /** For all accounts together that have used much time. */
  readonly #placesOfBusy: number;
  readonly #maxWaiting: number;
  /** How many tasks each account runs. */
  readonly #running = new Map<string, number>();
  /** By account: the one whose turn was longest ago comes first. */
  readonly #waiting = new Map<string, Waiting[]>();
  readonly #recentWork = new RecentWork();

  /** By default one place stays free for the others: a running task can't be interrupted for them. */
  constructor({ atOnce = Infinity, perAccount = Math.max(1, atOnce - 1), maxWaiting }: Limits) {
    this.#atOnce = atOnce;
    this.#perAccount = perAccount;
    this.#placesOfBusy = perAccount < atOnce ? atOnce - 1 : atOnce;
    this.#maxWaiting = maxWaiting;
  }

  /** Throws `TOO_MANY_TASKS` when the queue is full and this account has the most tasks in it. */
  async run<T>(accountId: AnyId, task: () => Promise<T>): Promise<T> {
    const account = String(accountId);
    await this.#turn(account);
    const startedAt = performance.now();
    try {
      return await task();
    } finally {
      this.#recentWork.add(account, performance.now() - startedAt);
      this.#count(account, -1);
      this.#startWaiting(account);
    }
  }

  #runningOf(account: string): number {
    return this.#running.get(account) ?? 0;
  }

  #count(account: string, change: 1 | -1): void {
    const running = this.#runningOf(account) + change;
    if (running > 0) this.#running.set(account, running);
    else this.#running.delete(account);
  }

  #isBusy(account: string): boolean {
    return this.#recentWork.of(account) > MUCH_MS;
  }

  #mayStart(account: string): boolean {
    if (sumOf(this.#running.values()) >= this.#atOnce) return false;
    if (this.#runningOf(account) >= this.#perAccount) return false;
    if (!this.#isBusy(account)) return true;
    const busy = [...this.#running].filter(([other]) => this.#isBusy(other));
    return sumOf(busy.map(([, count]) => count)) < this.#placesOfBusy;
  }

  #turn(account: string): Promise<void> {
    return new Promise((start, turnAway) => {
      const tasks = this.#waiting.get(account) ?? [];
      tasks.push({ start, turnAway });
      this.#waiting.set(account, tasks);
      this.#startWaiting();
      const waiting = sumOf([...this.#waiting.values()].map(({ length }) => length));
      if (waiting > this.#maxWaiting) this.#turnOneAway(account);
    });
  }

  /** The newest task of the account that has the most; of several such accounts, `newcomer`'s. */
  #turnOneAway(newcomer: string): void {
    const lengthOf = (account: string) => this.#waiting.get(account)?.length ?? 0;
    const longest = [...this.#waiting.keys()].reduce(
      (found, account) => (lengthOf(account) > lengthOf(found) ? account : found),
      newcomer,
    );
    const task = this.#waiting.get(longest)?.pop();
    if (lengthOf(longest) === 0) this.#waiting.delete(longest);
    task?.turnAway(new CodedError("TOO_MANY_TASKS", "too many are waiting already", 503));
  }

  /** The next turn is of the account that has used the least time; of several, that runs the fewest, `ended` included. */
  #next(ended?: string): string | undefined {
    const had = (account: string) => this.#runningOf(account) + (account === ended ? 1 : 0);
    // In whole seconds, so that accounts with quick tasks take turns.
    const used = (account: string) => Math.floor(this.#recentWork.of(account) / 1_000);
    const [next] = [...this.#waiting.keys()]
      .filter((account) => this.#mayStart(account))
      .toSorted((one, other) => used(one) - used(other) || had(one) - had(other));
    return next;
  }

  #startWaiting(ended?: string): void {
    for (let next = this.#next(ended); next !== undefined; next = this.#next(ended)) {
      const tasks = this.#waiting.get(next) ?? [];
      const task = tasks.shift();
      this.#waiting.delete(next);
      if (tasks.length > 0) this.#waiting.set(next, tasks);
      this.#count(next, 1);
      task?.start();
    }
  }
}

/** Whether a task was turned away from a full queue. */
export const wasTurnedAway = (error: unknown): boolean => codeOf(error) === "TOO_MANY_TASKS";

/**
 * Checks the answer of a try that has been counted already. If the check is turned away from a full queue, `takeBack`
 * uncounts the try.
 */
export async function keepingTry<Result>(
  check: () => Promise<Result>,
  takeBack: () => Promise<unknown>,
): Promise<Result> {
  try {
    return await check();
  } catch (error) {
    if (wasTurnedAway(error)) await takeBack();
    throw error;
  }
}

/** For tasks that belong to no account, or all to the same: they run in the order in which they came. */
export class TaskLimit {
  readonly #limit: AccountTaskLimit;

  constructor({ atOnce, maxWaiting }: { atOnce: number; maxWaiting: number }) {
    this.#limit = new AccountTaskLimit({ atOnce, perAccount: atOnce, maxWaiting });
  }

  run<T>(task: () => Promise<T>): Promise<T> {
    return this.#limit.run("all", task);
  }
}

/**
 * Runs tasks with limits that are settings. Throws `HTML_SANITIZE_BUSY` in place of `TOO_MANY_TASKS`: every caller
 * answers that code as "busy, try again".
 */
export function limitFromSettings(limitsOf: (current: Settings) => Limits) {
  const limits = new WeakMap<Settings, AccountTaskLimit>();
  return async <T>(accountId: AnyId, task: () => Promise<T>): Promise<T> => {
    const current = settings();
    const limit = limits.get(current) ?? new AccountTaskLimit(limitsOf(current));
    limits.set(current, limit);
    try {
      return await limit.run(accountId, task);
    } catch (error) {
      if (!wasTurnedAway(error)) throw error;
      throw new CodedError("HTML_SANITIZE_BUSY", "too many are waiting already", 503);
    }
  };
}
