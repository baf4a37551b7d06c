import { setImmediate } from "../clock.ts";

/** How long commands may run in one turn of the event loop. */
const MAX_TURN_MS = 5;

/**
 * Runs commands one at a time in arrival order, and yields to the event loop every few milliseconds. This
 * lets the server answer heartbeats between slow searches; a driver that gets no answer drops all its
 * connections.
 */
export class Turns {
  private readonly waiting: (() => void)[] = [];
  private spentMs = 0;
  private isNextPlanned = false;
  private isRunning = false;

  /** Runs the task now if this turn has time left and nothing else waits; urgent ones don't wait. */
  run(task: () => void, isUrgent: boolean): void {
    const hasTime = this.waiting.length === 0 && this.spentMs < MAX_TURN_MS;
    if (!this.isRunning && (isUrgent || hasTime)) this.measure(task);
    else this.waiting.push(task);
    if (this.waiting.length > 0 || this.spentMs >= MAX_TURN_MS) this.planNext();
  }

  private measure(task: () => void): void {
    const start = performance.now();
    this.isRunning = true;
    try {
      task();
    } finally {
      this.isRunning = false;
      this.spentMs += performance.now() - start;
    }
  }

  private planNext(): void {
    if (this.isNextPlanned) return;
    this.isNextPlanned = true;
    setImmediate(() => {
      this.isNextPlanned = false;
      this.spentMs = 0;
      while (this.spentMs < MAX_TURN_MS) {
        const task = this.waiting.shift();
        if (!task) return;
        this.measure(task);
      }
      this.planNext();
    });
  }
}
