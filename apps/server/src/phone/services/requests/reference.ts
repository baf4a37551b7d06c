/** A request's reference, such as "RQ-2611-0042". Its number is random, so it doesn't reveal how many there are. */
import { randomInt } from "node:crypto";
import { clock } from "../../../platform/clock.ts";
import { isDuplicateKey } from "../../../platform/database/connection.ts";
import { ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { PhoneError } from "../phoneError.ts";
import { NOT_CREATED } from "./refusals.ts";

/** For all offices together. */
const NUMBERS_A_MONTH = 10_000;
/** Drawn from once the four-digit numbers are used up. */
const FIVE_DIGITS = [10_000, 100_000] as const;
const MAX_ATTEMPTS = 6;

/** `month` is "YYMM". */
function referenceOf(month: string, number: number): string {
  return `RQ-${month}-${String(number).padStart(4, "0")}`;
}

async function freeReference(month: string): Promise<string> {
  const all = Array.from({ length: NUMBERS_A_MONTH }, (_, number) => referenceOf(month, number));
  const taken = new Set(
    await ServiceRequests.distinct("ref", { ref: { $gte: all[0], $lte: all.at(-1) } }),
  );
  const free = all.filter((ref) => !taken.has(ref));
  return free[randomInt(free.length || 1)] ?? referenceOf(month, randomInt(...FIVE_DIGITS));
}

/** The first attempt is a blind draw. After a collision it draws among the month's free numbers. */
export async function withFreshReference<T>(insert: (ref: string) => Promise<T>): Promise<T> {
  const month = clock.today().slice(2, 7).replace("-", "");
  for (let attempt = 1; attempt <= MAX_ATTEMPTS; attempt += 1) {
    const ref =
      attempt === 1 ? referenceOf(month, randomInt(NUMBERS_A_MONTH)) : await freeReference(month);
    try {
      return await insert(ref);
    } catch (error) {
      if (!isDuplicateKey(error)) throw error;
    }
  }
  throw new PhoneError(NOT_CREATED);
}
