/** Limits how many tasks run concurrently. Further tasks wait in a bounded queue. */
import { CodedError } from "../codedError.ts";

export class TaskLimit {
  readonly #atOnce: number;
  readonly #maxWaiting: number;
  readonly #waiting: (() => void)[] = [];
  #running = 0;

  constructor({ atOnce, maxWaiting }: { atOnce: number; maxWaiting: number }) {
    this.#atOnce = atOnce;
    this.#maxWaiting = maxWaiting;
  }

  /** Throws `TOO_MANY_TASKS` when the queue is full. */
  async run<T>(task: () => Promise<T>): Promise<T> {
    if (this.#running < this.#atOnce) this.#running += 1;
    else await this.#turn();
    try {
      return await task();
    } finally {
      const next = this.#waiting.shift();
      // Hand the slot directly to the next waiting task.
      if (next) next();
      else this.#running -= 1;
    }
  }

  async #turn(): Promise<void> {
    if (this.#waiting.length >= this.#maxWaiting) {
      throw new CodedError("TOO_MANY_TASKS", "too many are waiting already", 503);
    }
    await new Promise<void>((resolve) => {
      this.#waiting.push(resolve);
    });
  }
}
