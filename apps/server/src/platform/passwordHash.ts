/**
 * Hashes and verifies passwords and codes. bcrypt and scrypt run on the process's four background threads, on which every
 * request's token is checked too. So only two hashes run at a time, and who waits takes turns by account or network.
 */
import { createHash, scrypt } from "node:crypto";
import { promisify } from "node:util";
import { compare, genSaltSync, hash } from "bcrypt";
import { AccountTaskLimit } from "./limits/accountTaskLimit.ts";
import { currentSender } from "./requests/requestMemory.ts";
import { settings } from "./settings.ts";

/** bcrypt ignores everything after them, so a longer password is hashed with SHA-256 first. */
const BCRYPT_BYTES = 72;
const DIGEST_LENGTH = 31;
const runScrypt = promisify<string, string, number, Buffer>(scrypt);

/** Whoever waits alone may use both places: a hash takes a quarter of a second, and nobody waits longer for theirs. */
const hashes = new AccountTaskLimit({ atOnce: 2, perAccount: 2, maxWaiting: 500 });

/** Work that no request waits for takes turns as one account. */
const inTurn = <Result>(task: () => Promise<Result>): Promise<Result> =>
  hashes.run(currentSender() ?? "server", task);

function bcryptInput(password: string): string {
  return Buffer.byteLength(password) > BCRYPT_BYTES
    ? createHash("sha256").update(password).digest("base64")
    : password;
}

export function hashPassword(password: string, cost = settings().BCRYPT_COST): Promise<string> {
  return inTurn(() => hash(bcryptInput(password), cost));
}

/** False for an account without a stored hash. */
export async function passwordMatches(
  password: string,
  stored: string | null | undefined,
): Promise<boolean> {
  return stored ? inTurn(() => compare(bcryptInput(password), stored)) : false;
}

/** No password has it. Compared for an unknown address, so that the time doesn't tell which addresses exist. */
export function nobodysHash(cost = settings().BCRYPT_COST): string {
  return genSaltSync(cost) + ".".repeat(DIGEST_LENGTH);
}

/** For codes, which are shorter than passwords. */
export function hashCode(code: string, salt: string, bytes: number): Promise<Buffer> {
  return inTurn(() => runScrypt(code, salt, bytes));
}
