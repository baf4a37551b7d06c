/**
 * The only place that encrypts and decrypts secrets which the database keeps. A sealed secret is bound to
 * its record and field: copied anywhere else it doesn't open. No key or plain value reaches a log or message.
 */
import { createCipheriv, createDecipheriv, createHash, randomBytes } from "node:crypto";
import type { mongo } from "mongoose";
import { CodedError } from "./codedError.ts";
import { retryDuplicate } from "./database.ts";
import { logFor } from "./log.ts";
import { settings } from "./settings.ts";

const log = logFor("secretBox");
const FORMAT = "v1";
const CIPHER = "aes-256-gcm";
const IV_BYTES = 12;
const TAG_BYTES = 16;
const KEY = /^[\da-f]{64}$/iu;
const KEY_ID = /^[\w-]{1,16}$/u;

/** Public, so only tests may run with it. */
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

/** The active key first; an id that comes again is passed over. */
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

/** Throws unless the configured keys can be used here. Called before a process does anything else. */
export function assertReady(): true {
  const { active } = keyRing();
  if (settings().NODE_ENV !== "test" && active.hex.toLowerCase() === TEST_KEY_HEX) {
    throw fault("SECRETS_KEY_TEST_IN_PRODUCTION");
  }
  return true;
}

/** What ties a sealed secret to its place. */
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

/** Decoders skip characters that don't belong there, so the text must be the bytes' own form. */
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

/** One error for every fault: it never tells what was wrong. */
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

/** The plain value of a stored secret; empty where there is none or where it doesn't open. */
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

/** Another fingerprint under a known id is another key: refused before a secret fails to open. */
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

/** Compares the configured keys with those that this database was sealed with, and remembers a new one. */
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
    // Two processes that start at once with different keys must not both be right.
    await records.updateOne(
      { _id: "secrets-key", [path]: { $in: [null, fingerprint] } },
      { $set: { fingerprint, kid: active.id, [path]: fingerprint, updatedAt: new Date() } },
      { upsert: true },
    );
  });
  return true;
}
