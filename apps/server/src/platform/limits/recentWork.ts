const MINUTE_MS = 60_000;
const MINUTES = 10;

/** How long each account's tasks have run, of those that ended in the last ten minutes. */
export class RecentWork {
  /** One entry a minute; the oldest comes first. */
  #minutes: { startedAt: number; usedMs: Map<string, number> }[] = [];

  add(account: string, ms: number): void {
    const now = performance.now();
    let minute = this.#minutes.at(-1);
    if (!minute || minute.startedAt <= now - MINUTE_MS) {
      minute = { startedAt: now, usedMs: new Map() };
      this.#minutes.push(minute);
    }
    minute.usedMs.set(account, (minute.usedMs.get(account) ?? 0) + ms);
  }

  of(account: string): number {
    const oldest = performance.now() - MINUTES * MINUTE_MS;
    this.#minutes = this.#minutes.filter(({ startedAt }) => startedAt > oldest);
    return this.#minutes.reduce((sum, { usedMs }) => sum + (usedMs.get(account) ?? 0), 0);
  }
}
