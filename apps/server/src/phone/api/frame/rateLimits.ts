/**
 * The mobile API's rate limits. The counters are in the database, so that all instances count together. An address
 * can be a whole team, or thousands of phones of a mobile operator: only what strangers do counts by address.
 */
import type { Request, RequestHandler } from "express";
import { AddressHits } from "../../../core/access/addressHits.ts";
import { MongoRateStore } from "../../../core/access/mongoRateStore.ts";
import { SignIns, wasNoTry } from "../../../core/access/signIns.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { keepingTry } from "../../../platform/limits/accountTaskLimit.ts";
import { addressOf, requestLimiter } from "../../../platform/limits/requestLimit.ts";
import { settings } from "../../../platform/settings.ts";
import { findSession } from "../access/session.ts";
import { sha256, tokenAccount } from "../access/tokens.ts";
import { fail } from "./errors.ts";
import { fieldsIn } from "./input.ts";
import { refusal } from "./refusals.ts";
import { textIn } from "../../../platform/requests/texts.ts";

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

interface Limit {
  windowMs: number;
  max: number;
}

interface RequestLimit extends Limit {
  /** Whose request it is. Without an answer it counts by address. */
  keyOf?: (req: Request) => string | undefined | Promise<string | undefined>;
  /** The limit of an address, if it differs. */
  maxOfAddress?: number;
  /** Defaults to a store of its own. */
  store?: MongoRateStore;
  /** Requests that don't count, if the limits are on. */
  skip?: (req: Request) => Promise<boolean>;
}

export function limitsAreOff(): boolean {
  return settings().NODE_ENV === "test" && settings().MOBILE_RATE_DISABLE === "1";
}

/** For a route whose guards have checked the session. */
function byAccount(req: Request): string | undefined {
  const session = findSession(req);
  return session && `acc:${session.accountId}`;
}

/** Before the guards have run. */
async function byToken(req: Request): Promise<string | undefined> {
  const account = await tokenAccount(req);
  return account && `acc:${account}`;
}

/**
 * Only for renewals. Anybody can invent an installation, but nobody can guess a refresh token, however often they
 * try.
 */
function byInstallation({ body }: Request): string | undefined {
  const { installId } = fieldsIn(body);
  return textIn(installId) && `install:${sha256(textIn(installId))}`;
}

const keyOfAddress = (req: Request): string => `ip:${addressOf(req)}`;

function make(name: string, limit: RequestLimit): RequestHandler {
  const { windowMs, max, keyOf, maxOfAddress = max, skip } = limit;
  const { store = new MongoRateStore(`mob:${name}`) } = limit;
  return requestLimiter({
    windowMs,
    max: async (req) => ((await keyOf?.(req)) ? max : maxOfAddress),
    store,
    skip: async (req) => limitsAreOff() || (await skip?.(req)) === true,
    keyOf: async (req) => (await keyOf?.(req)) || keyOfAddress(req),
    refuse: (_req, res) =>
      fail(res, refusal("rateLimited", { retryAfter: Math.ceil(windowMs / 1000) })),
  });
}

const WRONG_PASSWORDS = 10;
const wrongPasswords = new MongoRateStore("mob:wrongpw");
wrongPasswords.init({ windowMs: 15 * MINUTE_MS });

/**
 * Checks a signed-in person's current password. Counted before the check, so that guesses at the same moment
 * count too. Signing in has its own limit.
 */
export async function limitGuesses(
  accountId: string,
  check: () => Promise<boolean>,
): Promise<boolean> {
  if (limitsAreOff()) return check();
  const { totalHits, resetTime } = await wrongPasswords.increment(accountId);
  if (totalHits > WRONG_PASSWORDS) {
    const waitMs = (resetTime?.getTime() ?? Date.now()) - Date.now();
    throw refusal("rateLimited", { retryAfter: Math.max(1, Math.ceil(waitMs / 1000)) });
  }
  const isRight = await keepingTry(check, () => wrongPasswords.decrement(accountId));
  if (isRight) await wrongPasswords.resetKey(accountId);
  return isRight;
}

/** Runs a task if its key has any left. What was no try doesn't count. */
function limitedTask(name: string, { windowMs, max }: Limit) {
  const store = new MongoRateStore(`mob:${name}`);
  store.init({ windowMs });
  return async <Result>(key: string, task: () => Promise<Result>): Promise<Result> => {
    if (limitsAreOff()) return task();
    const { totalHits } = await store.increment(key);
    if (totalHits > max) throw refusal("rateLimited", { retryAfter: windowMs / 1000 });
    try {
      return await task();
    } catch (error) {
      if (wasNoTry(error)) await store.decrement(key);
      throw error;
    }
  };
}

/** The key is the account's id. */
export const limitRequests = limitedTask("requests", { windowMs: HOUR_MS, max: 10 });
/** An employer's starters, leavers and changes of staff. The key is the account's id. */
export const limitStaffChanges = limitedTask("staffchanges", { windowMs: HOUR_MS, max: 60 });

/**
 * The key for what an employer does for each employee. Take the employee from a record that the account may see:
 * otherwise each invented id would have a count of its own.
 */
export const employeeKey = (accountId: AnyId, employeeId: AnyId | undefined): string =>
  [accountId, employeeId].filter(Boolean).join(":");

/** The key is `employeeKey`. */
export const limitHours = limitedTask("hours", { windowMs: HOUR_MS, max: 60 });
/** The key is `employeeKey`. A pay run's summary belongs to no employee, and counts for the account. */
export const limitPdfs = limitedTask("download", { windowMs: HOUR_MS, max: 30 });
/** The key is the hash of an invitation's token. Each sign-up sends a mail to any address. */
export const limitSignUps = limitedTask("signups", { windowMs: 15 * MINUTE_MS, max: 10 });

const LOGIN = { windowMs: 15 * MINUTE_MS, max: 10 };

const accountHits = new MongoRateStore("mob:login");
const addressHits = new AddressHits("mob:login");

/** Sign-ins and registrations. */
export const signIns = new SignIns({
  name: "mob:signed-in",
  emailOf: ({ body }) => textIn(fieldsIn(body).email),
  // A sign-in waits for its mail.
  strangersAtOnce: 4,
  skip: limitsAreOff,
  hitsOfAccounts: accountHits,
  hitsOfAddresses: [addressHits],
  addressKeyOf: keyOfAddress,
});

/** For a new password. */
export async function forgetTries({ _id, email }: { _id: AnyId; email: string }): Promise<void> {
  await Promise.all([signIns.forgetTries(email), wrongPasswords.resetKey(String(_id))]);
}

export const signInLimiters: readonly RequestHandler[] = [
  make("login", { ...LOGIN, keyOf: signIns.keyOf, store: accountHits }),
  signIns.inTurn,
  make("login", {
    ...LOGIN,
    keyOf: signIns.strangerKeyOf,
    store: addressHits,
    skip: signIns.isKnown,
  }),
];

/** Routes that use the same limiter share its count. */
export const limiters = {
  general: make("general", {
    windowMs: 5 * MINUTE_MS,
    max: 300,
    keyOf: byToken,
    maxOfAddress: 3_000,
  }),
  refresh: make("refresh", { windowMs: HOUR_MS, max: 60, keyOf: byInstallation }),
  /** Of an address. An account gets three mails an hour. */
  passwordForgot: make("pwforgot", { windowMs: HOUR_MS, max: 100 }),
  requestReplies: make("requestReplies", { windowMs: 10 * MINUTE_MS, max: 20, keyOf: byAccount }),
  chat: make("chat", { windowMs: 10_000, max: 8, keyOf: byAccount }),
  uploadPresign: make("presign", { windowMs: HOUR_MS, max: 30, keyOf: byAccount }),
  download: make("pdfs", { windowMs: MINUTE_MS, max: 20, keyOf: byAccount }),
  /** The main API grants a company's phones 120 calls a minute for files, and all phones 120 for transfers. */
  mainApi: make("mainapi", { windowMs: MINUTE_MS, max: 20, keyOf: byAccount }),
  /** Not `mainApi`: whoever has just uploaded 20 photos can still open one. */
  fileUrl: make("fileurl", { windowMs: MINUTE_MS, max: 20, keyOf: byAccount }),
  stepUp: make("stepup", { windowMs: 15 * MINUTE_MS, max: 10, keyOf: byAccount }),
};
