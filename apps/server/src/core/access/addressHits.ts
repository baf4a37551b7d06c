import { RateLimitHits } from "../../records/core/rateLimitHits.ts";
import { MongoRateStore } from "./mongoRateStore.ts";

/** The limits of an address are lower, and from then on nobody gets in there. */
const MOST_REMEMBERED = 20;

/** An address of IPv6 has colons, too; the account has none. */
function partsOf(key: string): { address: string; account: string } {
  const end = key.lastIndexOf(":");
  return { address: key.slice(0, end), account: key.slice(end + 1) };
}

/**
 * Counts the sign-ins of an address, and remembers whose they were: an account takes back its own hits, and nobody else's.
 * A key is the address, ":" and the account.
 */
export class AddressHits extends MongoRateStore {
  /** Takes back one hit of the account. */
  override decrement(key: string): Promise<void> {
    return this.#takeBack(key, (own) => ({ $subtract: [{ $size: own }, 1] }));
  }

  /** Takes back all hits that the account has added to the address's present window. */
  takeBackAll(key: string): Promise<void> {
    return this.#takeBack(key, () => 0);
  }

  /** The same, at every address. */
  forgetAccount(account: string): Promise<void> {
    return this.#change({ $regex: `^${this.prefix}:` }, account, () => 0);
  }

  async #takeBack(key: string, left: (own: object) => unknown): Promise<void> {
    const id = this.idOf(key);
    if (!this.uncountInMemory(id)) await this.#change(id, partsOf(key).account, left);
  }

  async #change(
    _id: string | { $regex: string },
    account: string,
    left: (own: object) => unknown,
  ): Promise<void> {
    const those = (comparison: "$eq" | "$ne") => ({
      $filter: { input: "$accounts", cond: { [comparison]: ["$$this", account] } },
    });
    const own = those("$eq");
    const accounts = { $concatArrays: [those("$ne"), { $slice: [own, left(own)] }] };
    const hits = { $subtract: ["$hits", { $subtract: [{ $size: own }, left(own)] }] };
    await RateLimitHits.updateMany({ _id, accounts: account }, [{ $set: { accounts, hits } }], {
      updatePipeline: true,
    }).catch(() => {});
  }

  protected override idOf(key: string): string {
    return super.idOf(partsOf(key).address);
  }

  protected override storedWith(key: string) {
    return { $push: { accounts: { $each: [partsOf(key).account], $slice: MOST_REMEMBERED } } };
  }
}
