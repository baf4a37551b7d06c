/** Like `TaskLimit`, for the tasks of many accounts, which take turns. No account can hold up the others. */
import { CodedError } from "../codedError.ts";
import { codeOf } from "../log.ts";
import type { AnyId } from "../database/recordId.ts";
import { type Settings, settings } from "../settings.ts";

interface Waiting {
  start(): void;
  turnAway(reason: CodedError): void;
}

interface Limits {
  atOnce?: number;
  perAccount?: number;
  maxWaiting: number;
}

export class AccountTaskLimit {
  readonly #atOnce: number;
  readonly #perAccount: number;
  readonly #maxWaiting: number;
  /** How many tasks each account runs. */
  readonly #running = new Map<string, number>();
  /** By account: the one whose turn was longest ago comes first. */
  readonly #waiting = new Map<string, Waiting[]>();

  /** By default one place stays free for the others: a running task can't be interrupted for them. */
  constructor({ atOnce = Infinity, perAccount = Math.max(1, atOnce - 1), maxWaiting }: Limits) {
    this.#atOnce = atOnce;
    this.#perAccount = perAccount;
    this.#maxWaiting = maxWaiting;
  }

  /** Throws `TOO_MANY_TASKS` when the queue is full and this account has the most tasks in it. */
  async run<T>(accountId: AnyId, task: () => Promise<T>): Promise<T> {
    const account = String(accountId);
    if (this.#mayStart(account)) this.#count(account, 1);
    else await this.#turn(account);
    try {
      return await task();
    } finally {
      this.#count(account, -1);
      this.#startAfter(account);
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

  #mayStart(account: string): boolean {
    const running = [...this.#running.values()].reduce((sum, count) => sum + count, 0);
    return running < this.#atOnce && this.#runningOf(account) < this.#perAccount;
  }

  #turn(account: string): Promise<void> {
    return new Promise((start, turnAway) => {
      this.#waiting.set(account, [...(this.#waiting.get(account) ?? []), { start, turnAway }]);
      const waiting = [...this.#waiting.values()].reduce((sum, tasks) => sum + tasks.length, 0);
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

  /** The next task is of the account that had the fewest running ones, `ended` included. */
  #startAfter(ended: string): void {
    const had = (account: string) => this.#runningOf(account) + (account === ended ? 1 : 0);
    const [next] = [...this.#waiting.keys()]
      .filter((account) => this.#mayStart(account))
      .toSorted((one, other) => had(one) - had(other));
    const [task, ...others] = (next !== undefined && this.#waiting.get(next)) || [];
    if (next === undefined || !task) return;
    this.#waiting.delete(next);
    if (others.length > 0) this.#waiting.set(next, others);
    this.#count(next, 1);
    task.start();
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
      if (codeOf(error) !== "TOO_MANY_TASKS") throw error;
      throw new CodedError("HTML_SANITIZE_BUSY", "too many are waiting already", 503);
    }
  };
}
