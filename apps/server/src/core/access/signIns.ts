/**
 * Who counts towards the sign-in limit of an address. An address can be a whole office, so accounts that have signed in
 * there within 30 days count only for themselves, and an account's first success takes back its own hits. What the limit
 * stops are guesses at accounts that don't belong there.
 */
import { createHash } from "node:crypto";
import type { Request, RequestHandler } from "express";
import { databaseIsReady } from "../../platform/database/connection.ts";
import {
  AccountTaskLimit,
  keepingTry,
  wasTurnedAway,
} from "../../platform/limits/accountTaskLimit.ts";
import { addressOf } from "../../platform/limits/requestLimit.ts";
import { within } from "../../platform/limits/timeLimit.ts";
import { oncePerRequest } from "../../platform/requests/oncePerRequest.ts";
import { settings } from "../../platform/settings.ts";
import { RateLimitHits } from "../../records/core/rateLimitHits.ts";
import type { AddressHits } from "./addressHits.ts";
import type { MongoRateStore } from "./mongoRateStore.ts";

const REMEMBERED_MS = 30 * 24 * 60 * 60_000;
/** If the database is slower, the sign-in itself fails. */
const databaseMs = (): number => settings().DATABASE_TIMEOUT_MS;

interface Options {
  /** Starts the ids of the rows that remember where an account has signed in. */
  name: string;
  emailOf: (req: Request) => string;
  /** How many strangers of an address this process lets in at once. All processes together stay below the limit. */
  strangersAtOnce: number;
  /** Sign-ins that have no limit. */
  skip: (req: Request) => boolean;
  /** The count of each account at an address, by `keyOf`. */
  hitsOfAccounts: MongoRateStore;
  /** The counts of addresses, by `strangerKeyOf`. */
  hitsOfAddresses: readonly AddressHits[];
  addressKeyOf?: (req: Request) => string;
}

/** Its form was refused with 400, or the server was too busy to check it. */
export const wasNoTry = (error: unknown): boolean =>
  wasTurnedAway(error) || (error as { status?: unknown } | null)?.status === 400;

/** Hashed, so that no row tells who works where. */
function accountOf(email: string): string {
  return createHash("sha256").update(email.trim().toLowerCase()).digest("base64url");
}

export class SignIns {
  readonly #options: Options;
  readonly #strangers: AccountTaskLimit;

  constructor(options: Options) {
    this.#options = options;
    this.#strangers = new AccountTaskLimit({
      perAccount: options.strangersAtOnce,
      maxWaiting: 500,
    });
  }

  /** The key of an account at an address. */
  readonly keyOf = (req: Request): string => `${addressOf(req)}:${this.#accountOf(req)}`;

  /** The same, for the count of the address. */
  readonly strangerKeyOf = (req: Request): string => {
    const { addressKeyOf = addressOf } = this.#options;
    return `${addressKeyOf(req)}:${this.#accountOf(req)}`;
  };

  /** Whether a sign-in doesn't count for its address. */
  readonly isKnown = oncePerRequest(async (req): Promise<boolean> => {
    if (this.#options.skip(req)) return true;
    if (!databaseIsReady()) return false;
    const row = RateLimitHits.exists({ _id: this.#idOf(req), resetAt: { $gt: new Date() } });
    return within(databaseMs(), "known account", row.exec()).then(Boolean, () => false);
  });

  /**
   * Strangers of one address wait for each other. Otherwise an office that signs in at the same moment is refused before
   * the first successes have taken their hits back.
   */
  readonly inTurn: RequestHandler = async (req, res, next) => {
    if (await this.isKnown(req)) return next();
    const answered = () =>
      new Promise<void>((resolve) => {
        res.once("close", resolve);
        if (res.closed) resolve();
        else next();
      });
    // At this point only the account has been counted.
    const takeBack = () => this.#options.hitsOfAccounts.decrement(this.keyOf(req));
    return keepingTry(() => this.#strangers.run(addressOf(req), answered), takeBack);
  };

  /** Runs a sign-in or a registration that the limits have counted. One that was no try is taken back. */
  async attempt<Result>(req: Request, signIn: () => Promise<Result>): Promise<Result> {
    try {
      return await signIn();
    } catch (error) {
      if (wasNoTry(error)) await this.#uncount(req);
      throw error;
    }
  }

  /** For a right password. Call it before the answer, so that the next sign-in finds the hits taken back. */
  async noteSuccess(req: Request): Promise<void> {
    if (this.#options.skip(req)) return;
    const row = { hits: 1, resetAt: new Date(Date.now() + REMEMBERED_MS) };
    await this.#change([
      RateLimitHits.updateOne({ _id: this.#idOf(req) }, row, { upsert: true }).exec(),
      ...(await this.#addressesOf(req)).map((hits) => hits.takeBackAll(this.strangerKeyOf(req))),
    ]);
  }

  /** For a new password: whoever has forgotten the old one has used up the tries. Where the account is known stays. */
  async forgetTries(email: string): Promise<void> {
    const { hitsOfAccounts, hitsOfAddresses } = this.#options;
    const account = accountOf(email);
    const _id = { $regex: `^${hitsOfAccounts.prefix}:.*:${account}$` };
    await this.#change([
      RateLimitHits.deleteMany({ _id }).exec(),
      ...hitsOfAddresses.map((hits) => hits.forgetAccount(account)),
    ]);
  }

  async #uncount(req: Request): Promise<void> {
    if (this.#options.skip(req)) return;
    await this.#change([
      this.#options.hitsOfAccounts.decrement(this.keyOf(req)),
      ...(await this.#addressesOf(req)).map((hits) => hits.decrement(this.strangerKeyOf(req))),
    ]);
  }

  /** The counts that include this sign-in. */
  async #addressesOf(req: Request): Promise<readonly AddressHits[]> {
    return (await this.isKnown(req)) ? [] : this.#options.hitsOfAddresses;
  }

  async #change(changes: readonly Promise<unknown>[]): Promise<void> {
    await within(databaseMs(), "sign-in noted", Promise.all(changes)).catch(() => {});
  }

  #accountOf(req: Request): string {
    return accountOf(this.#options.emailOf(req));
  }

  #idOf(req: Request): string {
    return `${this.#options.name}:${this.keyOf(req)}`;
  }
}
