/** Keeps rate-limit counters in the database, so that all processes share one limit. */
import type { ClientRateLimitInfo, Options, Store } from "express-rate-limit";
import { databaseIsReady, retryDuplicate } from "../../platform/database/connection.ts";
import { within } from "../../platform/limits/timeLimit.ts";
import { settings } from "../../platform/settings.ts";
import { RateLimitHits } from "../../records/core/rateLimitHits.ts";

const MOST_IN_MEMORY = 10_000;
/** Short, because a sign-in passes several limiters and a slow database must not block it. */
const countMs = (): number => settings().DATABASE_TIMEOUT_MS / 3;

export class MongoRateStore implements Store {
  readonly prefix: string;
  private windowMs = 60_000;
  /** Fallback counters of this process, used while the database is unavailable. */
  private readonly inMemory = new Map<string, { hits: number; resetAt: number }>();

  constructor(prefix: string) {
    this.prefix = prefix;
  }

  init({ windowMs }: Pick<Options, "windowMs">): void {
    this.windowMs = windowMs;
  }

  async increment(key: string): Promise<ClientRateLimitInfo> {
    const id = this.idOf(key);
    if (!databaseIsReady()) return this.countInMemory(id);
    try {
      return await within(countMs(), "count", this.countInDatabase(id));
    } catch {
      return this.countInMemory(id);
    }
  }

  async decrement(key: string): Promise<void> {
    const id = this.idOf(key);
    const inMemory = this.inMemory.get(id);
    if (inMemory && inMemory.hits > 0 && inMemory.resetAt > Date.now()) inMemory.hits -= 1;
    else
      await RateLimitHits.updateOne({ _id: id, hits: { $gt: 0 } }, { $inc: { hits: -1 } }).catch(
        () => {},
      );
  }

  async resetKey(key: string): Promise<void> {
    const id = this.idOf(key);
    this.inMemory.delete(id);
    await RateLimitHits.deleteOne({ _id: id }).catch(() => {});
  }

  private idOf(key: string): string {
    return `${this.prefix}:${key}`;
  }

  private async countInDatabase(id: string): Promise<ClientRateLimitInfo> {
    await RateLimitHits.deleteOne({ _id: id, resetAt: { $lte: new Date() } });
    return retryDuplicate(() => this.countOne(id));
  }

  private async countOne(id: string): Promise<ClientRateLimitInfo> {
    const row = await RateLimitHits.findOneAndUpdate(
      { _id: id },
      { $inc: { hits: 1 }, $setOnInsert: { resetAt: new Date(Date.now() + this.windowMs) } },
      { upsert: true, returnDocument: "after" },
    ).lean();
    return { totalHits: row.hits, resetTime: row.resetAt };
  }

  private countInMemory(id: string): ClientRateLimitInfo {
    const now = Date.now();
    const known = this.inMemory.get(id);
    const entry = known && known.resetAt > now ? known : { hits: 0, resetAt: now + this.windowMs };
    entry.hits += 1;
    this.inMemory.set(id, entry);
    if (this.inMemory.size > MOST_IN_MEMORY) this.inMemory.clear();
    return { totalHits: entry.hits, resetTime: new Date(entry.resetAt) };
  }
}
