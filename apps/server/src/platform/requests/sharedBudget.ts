/** Divides a fixed amount, such as memory, between accounts that take turns. */
import { BodyFault } from "./bodies/bodyFault.ts";

export interface Reservation {
  /** Gives back what isn't needed after all. */
  shrinkTo(amount: number): void;
  release(): void;
}

interface Waiting {
  amount: number;
  start(reservation: Reservation): void;
}

interface Limits {
  total: number;
  /** By default half, so that one account never blocks another one alone. */
  mostOfOne?: number;
  mostWaitingOfOne: number;
}

export class SharedBudget {
  readonly #mostOfOne: number;
  readonly #mostWaitingOfOne: number;
  #free: number;
  readonly #held = new Map<string, number>();
  /** The account whose turn is next comes first. */
  readonly #queues = new Map<string, Waiting[]>();

  constructor({ total, mostOfOne = total / 2, mostWaitingOfOne }: Limits) {
    this.#free = total;
    this.#mostOfOne = mostOfOne;
    this.#mostWaitingOfOne = mostWaitingOfOne;
  }

  /**
   * Resolves when it is the account's turn; with null if the signal is aborted before. An amount that is larger than
   * an account may have counts as that. Throws if too many requests of the account wait already.
   */
  async reserve(
    account: string,
    amount: number,
    signal?: AbortSignal,
  ): Promise<Reservation | null> {
    if (signal?.aborted) return null;
    const queue = this.#queues.get(account) ?? [];
    if (queue.length >= this.#mostWaitingOfOne) throw new BodyFault("server.busy");
    return new Promise((resolve) => {
      const waiting = { amount: Math.min(amount, this.#mostOfOne), start: resolve };
      queue.push(waiting);
      this.#queues.set(account, queue);
      const giveUp = () => {
        const place = queue.indexOf(waiting);
        if (place === -1) return;
        queue.splice(place, 1);
        if (queue.length === 0) this.#queues.delete(account);
        resolve(null);
        this.#startWaiting();
      };
      signal?.addEventListener("abort", giveUp, { once: true });
      this.#startWaiting();
    });
  }

  #startWaiting(): void {
    // An account that is set again comes last, and the loop reaches it once more.
    for (const [account, queue] of this.#queues) {
      const [next] = queue;
      if (!next) continue;
      const held = this.#held.get(account) ?? 0;
      // This account waits for its own requests. Meanwhile others may pass.
      if (held + next.amount > this.#mostOfOne) continue;
      // Nobody may pass here, or a large request would wait forever.
      if (next.amount > this.#free) return;
      queue.shift();
      this.#queues.delete(account);
      if (queue.length > 0) this.#queues.set(account, queue);
      next.start(this.#take(account, next.amount));
    }
  }

  #take(account: string, amount: number): Reservation {
    let left = amount;
    this.#change(account, amount);
    const shrinkTo = (needed: number): void => {
      if (needed >= left) return;
      this.#change(account, needed - left);
      left = needed;
      this.#startWaiting();
    };
    return { shrinkTo, release: () => shrinkTo(0) };
  }

  #change(account: string, by: number): void {
    const held = (this.#held.get(account) ?? 0) + by;
    this.#free -= by;
    if (held > 0) this.#held.set(account, held);
    else this.#held.delete(account);
  }
}
