/**
 * The one way in which a password becomes a stored hash and is checked against it.
 * bcrypt reads no more than 72 bytes, so a longer password goes in as its digest: every character counts.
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

export function hashPassword(password: string): Promise<string> {
  return hash(bcryptInput(password), settings().BCRYPT_COST);
}

/** False for an account without a stored hash. */
export async function passwordMatches(
  password: string,
  stored: string | null | undefined,
): Promise<boolean> {
  return stored ? compare(bcryptInput(password), stored) : false;
}
