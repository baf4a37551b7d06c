/** Lets only so many heavy tasks run at once; the others wait in line, as far as there is room. */
import { CodedError } from "./codedError.ts";

export class TaskLimit {
  readonly #atOnce: number;
  readonly #maxWaiting: number;
  readonly #waiting: (() => void)[] = [];
  #running = 0;

  constructor({ atOnce, maxWaiting }: { atOnce: number; maxWaiting: number }) {
    this.#atOnce = atOnce;
    this.#maxWaiting = maxWaiting;
  }

  /** Fails with `TOO_MANY_TASKS` when the line is full. */
  async run<T>(task: () => Promise<T>): Promise<T> {
    if (this.#running < this.#atOnce) this.#running += 1;
    else await this.#turn();
    try {
      return await task();
    } finally {
      const next = this.#waiting.shift();
      // Whoever is next takes over the place.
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
