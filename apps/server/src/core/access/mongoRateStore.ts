/** Keeps rate-limit counters in the database, so that all processes share one limit. */
import type { ClientRateLimitInfo, Options, Store } from "express-rate-limit";
import type { UpdateQuery } from "mongoose";
import { databaseIsReady, retryDuplicate } from "../../platform/database/connection.ts";
import { within } from "../../platform/limits/timeLimit.ts";
import { settings } from "../../platform/settings.ts";
import { type RateLimitHit, RateLimitHits } from "../../records/core/rateLimitHits.ts";

/**
 * One key more than this empties the whole map, which bounds the memory; all fallback counts then
 * start again.
 */
const MOST_IN_MEMORY = 10_000;
/** Short, because a sign-in passes several limiters and a slow database must not block it. */
const countMs = (): number => settings().DATABASE_TIMEOUT_MS / 3;

export class MongoRateStore implements Store {
  readonly prefix: string;
  /**
   * Applies until `init` sets the limiter's own window.
   */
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
      // A count that fails or takes longer than `countMs` is made in memory, so the limit goes on
      // working for this process.
      return await within(countMs(), "count", this.countInDatabase(id, this.storedWith(key)));
    } catch {
      return this.countInMemory(id);
    }
  }

  async decrement(key: string): Promise<void> {
    const _id = this.idOf(key);
    // A running count in memory is lowered first. Only without one is the row changed, and `$gt:
    // 0` keeps it from going below zero.
    if (this.uncountInMemory(_id)) return;
    await RateLimitHits.updateOne({ _id, hits: { $gt: 0 } }, { $inc: { hits: -1 } }).catch(
      () => {},
    );
  }

  async resetKey(key: string): Promise<void> {
    const id = this.idOf(key);
    // Hits may have been counted in either place, so both are cleared.
    this.inMemory.delete(id);
    await RateLimitHits.deleteOne({ _id: id }).catch(() => {});
  }

  protected idOf(key: string): string {
    return `${this.prefix}:${key}`;
  }

  /** What else a hit changes in its row. */
  protected storedWith(_key: string): UpdateQuery<RateLimitHit> {
    return {};
  }

  /** False if the count isn't kept in memory now. */
  protected uncountInMemory(id: string): boolean {
    const entry = this.inMemory.get(id);
    if (!entry || entry.hits === 0 || entry.resetAt <= Date.now()) return false;
    entry.hits -= 1;
    return true;
  }

  private async countInDatabase(
    id: string,
    change: UpdateQuery<RateLimitHit>,
  ): Promise<ClientRateLimitInfo> {
    // Removes the row only if its window has ended. The upsert then inserts a new one with a new
    // end.
    await RateLimitHits.deleteOne({ _id: id, resetAt: { $lte: new Date() } });
    // Two first hits at once can both try to insert the row. The one that fails as a duplicate
    // runs again and finds the row to increment.
    return retryDuplicate(() => this.countOne(id, change));
  }

  private async countOne(
    id: string,
    change: UpdateQuery<RateLimitHit>,
  ): Promise<ClientRateLimitInfo> {
    // Stored only on insert, so later hits don't extend the window: with 60 seconds, hits at 0 and
    // 50 both count until 60.
    const resetAt = new Date(Date.now() + this.windowMs);
    // `change` is spread last, so a `$inc` or `$setOnInsert` from `storedWith` would replace the
    // one here.
    const row = await RateLimitHits.findOneAndUpdate(
      { _id: id },
      { $inc: { hits: 1 }, $setOnInsert: { resetAt }, ...change },
      { upsert: true, returnDocument: "after" },
    ).lean();
    return { totalHits: row.hits, resetTime: row.resetAt };
  }

  private countInMemory(id: string): ClientRateLimitInfo {
    const now = Date.now();
    const known = this.inMemory.get(id);
    // An ended entry is replaced by a fresh one, as the row is in the database.
    const entry = known && known.resetAt > now ? known : { hits: 0, resetAt: now + this.windowMs };
    entry.hits += 1;
    this.inMemory.set(id, entry);
    if (this.inMemory.size > MOST_IN_MEMORY) this.inMemory.clear();
    return { totalHits: entry.hits, resetTime: new Date(entry.resetAt) };
  }
}
