/**
 * Who counts towards the sign-in limit of an address. An address can be a whole office, so accounts that have signed in
 * there within 30 days count only for themselves, and a success takes its hit back. What the limit stops are guesses at
 * accounts that don't belong there.
 */
import { createHash } from "node:crypto";
import type { Request, RequestHandler } from "express";
import { databaseIsReady } from "../../platform/database/connection.ts";
import { AccountTaskLimit } from "../../platform/limits/accountTaskLimit.ts";
import { addressOf } from "../../platform/limits/requestLimit.ts";
import { within } from "../../platform/limits/timeLimit.ts";
import { oncePerRequest } from "../../platform/requests/oncePerRequest.ts";
import { settings } from "../../platform/settings.ts";
import { RateLimitHits } from "../../records/core/rateLimitHits.ts";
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
  /** The counts of addresses, in which a sign-in has its hits. */
  hitsOfAddresses: readonly MongoRateStore[];
  addressKeyOf?: (req: Request) => string;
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

  /** The key of an account at an address. Hashed, so that no row tells who works where. */
  readonly keyOf = (req: Request): string => {
    const email = this.#options.emailOf(req).trim().toLowerCase();
    return `${addressOf(req)}:${createHash("sha256").update(email).digest("base64url")}`;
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
    return this.#strangers.run(addressOf(req), answered);
  };

  /** For a right password. Call it before the answer, so that the next sign-in finds the hits taken back. */
  async noteSuccess(req: Request): Promise<void> {
    const { skip, hitsOfAddresses, addressKeyOf = addressOf } = this.#options;
    if (skip(req)) return;
    const hits = (await this.isKnown(req)) ? [] : hitsOfAddresses;
    const row = { hits: 1, resetAt: new Date(Date.now() + REMEMBERED_MS) };
    const changes = [
      RateLimitHits.updateOne({ _id: this.#idOf(req) }, row, { upsert: true }).exec(),
      ...hits.map((store) => store.decrement(addressKeyOf(req))),
    ];
    await within(databaseMs(), "sign-in noted", Promise.all(changes)).catch(() => {});
  }

  #idOf(req: Request): string {
    return `${this.#options.name}:${this.keyOf(req)}`;
  }
}
