/**
 * Encrypts and decrypts the secrets stored in the database. A sealed secret is bound to its record and
 * field, so a copy elsewhere doesn't decrypt. Keys and plain values never reach a log or an error.
 */
import { createCipheriv, createDecipheriv, createHash, randomBytes } from "node:crypto";
import type { mongo } from "mongoose";
import { CodedError } from "./codedError.ts";
import { retryDuplicate } from "./database/connection.ts";
import { logFor } from "./log.ts";
import { settings } from "./settings.ts";

const log = logFor("secretBox");
const FORMAT = "v1";
const CIPHER = "aes-256-gcm";
const IV_BYTES = 12;
const TAG_BYTES = 16;
const KEY = /^[\da-f]{64}$/iu;
const KEY_ID = /^[\w-]{1,16}$/u;

/** A publicly known key, accepted only when NODE_ENV is "test". */
export const TEST_KEY_HEX = "0123".repeat(16);

const MESSAGES = {
  SECRETS_KEY_MISSING: "SECRETS_ENCRYPTION_KEY is not set",
  SECRETS_KEY_TEST_IN_PRODUCTION: "The test encryption key cannot be used in production",
  SECRET_SEAL_FAILED: "Only strings can be sealed",
  SECRET_DECRYPT_FAILED: "A stored secret could not be decrypted",
} as const;

function fault(code: keyof typeof MESSAGES): CodedError {
  return new CodedError(code, MESSAGES[code]);
}

function invalidKey(message: string): CodedError {
  return new CodedError("SECRETS_KEY_INVALID", message);
}

interface Key {
  id: string;
  hex: string;
}

function activeKey(): Key {
  const { SECRETS_ENCRYPTION_KEY: hex, SECRETS_ENCRYPTION_KEY_ID: id } = settings();
  if (!hex) throw fault("SECRETS_KEY_MISSING");
  if (!KEY.test(hex)) {
    throw invalidKey("SECRETS_ENCRYPTION_KEY must be 64 hex characters (32 bytes)");
  }
  if (id && !KEY_ID.test(id)) {
    throw invalidKey("SECRETS_ENCRYPTION_KEY_ID must be 1-16 letters, digits, _ or -");
  }
  return { id: id || "k1", hex };
}

function oldKey(entry: string): Key {
  const colon = entry.indexOf(":");
  const hex = entry.slice(colon + 1);
  if (colon < 1 || !KEY.test(hex)) {
    throw invalidKey("SECRETS_ENCRYPTION_KEYS_OLD must be kid:<64 hex>[,…]");
  }
  return { id: entry.slice(0, colon), hex };
}

/** The active key, then the old ones. When an id repeats, the first key with that id wins. */
function keyRing(): { active: Key; keys: Map<string, string> } {
  const active = activeKey();
  const keys = new Map([[active.id, active.hex]]);
  for (const entry of settings().SECRETS_ENCRYPTION_KEYS_OLD.split(",")) {
    if (!entry.trim()) continue;
    const { id, hex } = oldKey(entry.trim());
    if (!keys.has(id)) keys.set(id, hex);
  }
  return { active, keys };
}

/** Throws unless the configured keys are usable. Every process calls this first. */
export function assertReady(): true {
  const { active } = keyRing();
  if (settings().NODE_ENV !== "test" && active.hex.toLowerCase() === TEST_KEY_HEX) {
    throw fault("SECRETS_KEY_TEST_IN_PRODUCTION");
  }
  return true;
}

/** The AES-GCM associated data that binds a sealed secret to its record and field. */
export function aadFor(collection: string, field: string, id: unknown): string {
  return `${collection}.${field}:${String(id)}`;
}

export function seal(plain: unknown, aad = ""): string {
  if (typeof plain !== "string") throw fault("SECRET_SEAL_FAILED");
  const { active } = keyRing();
  const iv = randomBytes(IV_BYTES);
  const cipher = createCipheriv(CIPHER, Buffer.from(active.hex, "hex"), iv, {
    authTagLength: TAG_BYTES,
  });
  cipher.setAAD(Buffer.from(aad));
  const sealed = Buffer.concat([cipher.update(plain, "utf8"), cipher.final()]);
  const parts = [iv, cipher.getAuthTag(), sealed].map((bytes) => bytes.toString("base64url"));
  return [FORMAT, active.id, ...parts].join(":");
}

/** Node's base64 decoder skips invalid characters, so the text must be the bytes' canonical encoding. */
function decoded(text: string, length?: number): Buffer {
  const bytes = Buffer.from(text, "base64url");
  if (bytes.toString("base64url") !== text || (length ?? bytes.length) !== bytes.length) {
    throw fault("SECRET_DECRYPT_FAILED");
  }
  return bytes;
}

function openUnchecked(sealed: string, aad: string): string {
  const [format, keyId = "", iv = "", tag = "", secret, ...more] = sealed.split(":");
  const key = keyRing().keys.get(keyId);
  if (format !== FORMAT || !key || secret === undefined || more.length > 0) {
    throw fault("SECRET_DECRYPT_FAILED");
  }
  const decipher = createDecipheriv(CIPHER, Buffer.from(key, "hex"), decoded(iv, IV_BYTES), {
    authTagLength: TAG_BYTES,
  });
  decipher.setAAD(Buffer.from(aad));
  decipher.setAuthTag(decoded(tag, TAG_BYTES));
  return decipher.update(decoded(secret), undefined, "utf8") + decipher.final("utf8");
}

/** Every failure throws the same error, which doesn't reveal the cause. */
export function open(sealed: string, aad = ""): string {
  try {
    return openUnchecked(sealed, aad);
  } catch {
    throw fault("SECRET_DECRYPT_FAILED");
  }
}

export function isSealed(value: unknown): value is string {
  return typeof value === "string" && value.startsWith(`${FORMAT}:`);
}

/** Sealed with a key that is no longer the active one. */
export function needsRotation(value: unknown): boolean {
  return isSealed(value) && value.split(":")[1] !== keyRing().active.id;
}

export function sealField(collection: string, field: string, id: unknown, plain: string): string {
  return seal(plain, aadFor(collection, field, id));
}

/** The plain value of a stored secret; empty when there is none or it can't be decrypted. */
export function readField(
  collection: string,
  field: string,
  id: unknown,
  value: string | null | undefined,
): string {
  if (!value) return "";
  const aad = aadFor(collection, field, id);
  if (!isSealed(value)) {
    log.warn(`plain value read: ${aad}; run the sealing maintenance command`);
    return value;
  }
  try {
    return open(value, aad);
  } catch {
    log.error(`SECRET_DECRYPT_FAILED ${aad}`);
    return "";
  }
}

interface KeyRecord {
  _id: string;
  fingerprint: string;
  kid: string;
  keys: Record<string, string>;
  updatedAt: Date;
}

function fingerprintOf(keyText: string): string {
  return createHash("sha256").update(keyText).digest("hex").slice(0, 8);
}

/** A known key id with a different fingerprint is a wrong key: fail at start, not at the first decryption. */
function checkKeys(keys: ReadonlyMap<string, string>, known: ReadonlyMap<string, string>): void {
  for (const [id, hex] of keys) {
    if (known.has(id) && known.get(id) !== fingerprintOf(hex)) {
      throw new CodedError(
        "SECRETS_KEY_MISMATCH",
        `The encryption key ${id} does not match the one this database was sealed with`,
      );
    }
  }
}

/** Checks the configured keys against the fingerprints in the database, and records a new key's. */
export async function verifyFingerprint(db: mongo.Db, { write = true } = {}): Promise<true> {
  const { active, keys } = keyRing();
  const fingerprint = fingerprintOf(active.hex);
  const records = db.collection<KeyRecord>("appsettings");
  await retryDuplicate(async () => {
    const record = await records.findOne({ _id: "secrets-key" });
    const known = new Map(Object.entries(record?.keys ?? {}));
    checkKeys(keys, known);
    if (!write || (known.has(active.id) && record?.fingerprint === fingerprint)) return;
    const path = `keys.${active.id}`;
    // Compare-and-set: of two processes that start together with different keys, only one may succeed.
    await records.updateOne(
      { _id: "secrets-key", [path]: { $in: [null, fingerprint] } },
      { $set: { fingerprint, kid: active.id, [path]: fingerprint, updatedAt: new Date() } },
      { upsert: true },
    );
  });
  return true;
}
