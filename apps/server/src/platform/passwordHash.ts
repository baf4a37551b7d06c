/**
 * Hashes and verifies passwords. bcrypt ignores everything after 72 bytes, so a longer password is
 * hashed with SHA-256 first.
 */
import { createHash } from "node:crypto";
import { compare, hash } from "bcrypt";
import { settings } from "./settings.ts";

const BCRYPT_BYTES = 72;

function bcryptInput(password: string): string {
  return Buffer.byteLength(password) > BCRYPT_BYTES
    ? createHash("sha256").update(password).digest("base64")
    : password;
}

export function hashPassword(password: string, cost = settings().BCRYPT_COST): Promise<string> {
  return hash(bcryptInput(password), cost);
}

/** False for an account without a stored hash. */
export async function passwordMatches(
  password: string,
  stored: string | null | undefined,
): Promise<boolean> {
  return stored ? compare(bcryptInput(password), stored) : false;
}
