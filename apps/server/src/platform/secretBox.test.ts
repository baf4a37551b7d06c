/*
 * Checks how secrets are sealed and opened, which key settings are accepted, how a database
 * remembers its keys, and how National Insurance numbers are hashed. The settings are shared by
 * the whole process: they are loaded afresh before each test, and a test switches keys by loading
 * others midway. Only the fingerprint tests need a database, which is started once and cleared
 * before each of them.
 */
import { createCipheriv } from "node:crypto";
import mongoose, { type mongo } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { hasKey, ninoHmac } from "./mobileNino.ts";
import {
  aadFor,
  assertReady,
  needsRotation,
  open,
  readField,
  seal,
  sealField,
  TEST_KEY_HEX,
  verifyFingerprint,
} from "./secretBox.ts";

const OTHER_KEY = "ab".repeat(32);
const FAILED = expect.objectContaining({ code: "SECRET_DECRYPT_FAILED" }) as Error;
/**
 * Gives the result or the code of the error, so that one table can expect both.
 */
const codeOf = (action: () => unknown): unknown => {
  try {
    return action();
  } catch (error) {
    return (error as { code?: string }).code;
  }
};

beforeEach(() => {
  loadTestSettings();
});

describe("sealed secrets", () => {
  test("open only in their own record and field", () => {
    const sealed = sealField("companies", "agentGatewayPassword", "A", "şifre £1");
    expect(sealed).not.toBe(sealField("companies", "agentGatewayPassword", "A", "şifre £1"));
    // Written out rather than built with `aadFor`: if that format changed, values already stored
    // would no longer open.
    expect(open(sealed, "companies.agentGatewayPassword:A")).toBe("şifre £1");
    expect(() => open(sealed, aadFor("companies", "agentGatewayPassword", "B"))).toThrow(FAILED);
    expect(() => open(sealed, aadFor("users", "agentGatewayPassword", "A"))).toThrow(FAILED);
    expect(open(seal(""))).toBe("");
    expect(codeOf(() => seal(5))).toBe("SECRET_SEAL_FAILED");
  });

  test("a value changed anywhere doesn't open, and nothing tells where", () => {
    const [format, id, iv = "", tag = "", secret = ""] = seal("secret").split(":");
    const shortTag = Buffer.from(tag, "base64url").subarray(0, 4).toString("base64url");
    // The rows have four parts or six instead of five, an unknown format or key id, an IV of 9
    // bytes instead of 12, a short tag, or text that isn't the canonical encoding of its bytes.
    const changed = [
      [format, id, iv, tag],
      [format, id, iv, tag, secret, ""],
      ["v2", id, iv, tag, secret],
      [format, "k9", iv, tag, secret],
      [format, id, iv.slice(4), tag, secret],
      [format, id, iv, shortTag, secret],
      // Decodes to the same bytes.
      [format, id, iv, `${tag}!`, secret],
      [format, id, iv, tag, `A${secret.slice(1)}B`],
    ];
    for (const parts of changed) expect(() => open(parts.join(":"))).toThrow(FAILED);
    // Sealed empty text ends with a colon. Without it the value has four parts, so the secret is
    // absent rather than empty.
    expect(() => open(seal("").slice(0, -1))).toThrow(FAILED);
  });

  test("a tag that was made short doesn't verify", () => {
    const iv = Buffer.alloc(12);
    const key = Buffer.from(TEST_KEY_HEX, "hex");
    // Same key, and no associated data, as `open` assumes by default. The four-byte tag is
    // genuine, so only the required length of 16 bytes makes this fail.
    const cipher = createCipheriv("aes-256-gcm", key, iv, { authTagLength: 4 });
    const secret = Buffer.concat([cipher.update("x"), cipher.final()]);
    const parts = [iv, cipher.getAuthTag(), secret].map((bytes) => bytes.toString("base64url"));
    expect(() => open(["v1", "k1", ...parts].join(":"))).toThrow(FAILED);
  });

  test("after a key change the old values open as long as their key is listed", () => {
    const sealed = seal("secret");
    const changed = { SECRETS_ENCRYPTION_KEY: OTHER_KEY, SECRETS_ENCRYPTION_KEY_ID: "k2" };
    loadTestSettings({ ...changed, SECRETS_ENCRYPTION_KEYS_OLD: ` k1:${TEST_KEY_HEX} , ,` });
    expect(open(sealed)).toBe("secret");
    // The old value names k1 while k2 is active; text that was never sealed has no key to replace.
    expect([sealed, seal("new"), "plain"].map(needsRotation)).toEqual([true, false, false]);
    loadTestSettings(changed);
    expect(() => open(sealed)).toThrow(FAILED);
  });

  test("a stored field reads as empty when it doesn't open, and as it is when it was never sealed", () => {
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    const error = vi.spyOn(console, "error").mockImplementation(() => {});
    expect(readField("users", "x", "1", null)).toBe("");
    expect(warn.mock.calls.length + error.mock.calls.length).toBe(0);
    expect(readField("users", "x", "1", "typed long ago")).toBe("typed long ago");
    // The prefix makes it count as sealed, and with two parts it can't open, so this logs an error
    // instead of the warning.
    expect(readField("users", "x", "1", "v1:not really sealed")).toBe("");
    expect(String(warn.mock.lastCall)).toMatch(/^\[secretBox\] plain value read: users\.x:1/u);
    expect(String(error.mock.lastCall)).toBe("[secretBox] SECRET_DECRYPT_FAILED users.x:1");
    vi.restoreAllMocks();
  });

  // A row expects an error code, or true, which `assertReady` returns. The key isn't trimmed, so a
  // leading space makes it invalid, and an old key needs an id before its colon.
  test.each([
    [{ SECRETS_ENCRYPTION_KEY: "" }, "SECRETS_KEY_MISSING"],
    [{ SECRETS_ENCRYPTION_KEY: ` ${OTHER_KEY}` }, "SECRETS_KEY_INVALID"],
    [{ SECRETS_ENCRYPTION_KEY_ID: "a:b" }, "SECRETS_KEY_INVALID"],
    [{ SECRETS_ENCRYPTION_KEYS_OLD: `:${OTHER_KEY}` }, "SECRETS_KEY_INVALID"],
    [{ SECRETS_ENCRYPTION_KEYS_OLD: "k0:short" }, "SECRETS_KEY_INVALID"],
    [
      { NODE_ENV: "production", SECRETS_ENCRYPTION_KEY: TEST_KEY_HEX.toUpperCase() },
      "SECRETS_KEY_TEST_IN_PRODUCTION",
    ],
    [{ NODE_ENV: "production", SECRETS_ENCRYPTION_KEY: OTHER_KEY }, true],
    [{}, true],
  ])("a process starts with the settings %o: %s", (settings, result) => {
    loadTestSettings(settings);
    expect(codeOf(assertReady)).toBe(result);
  });
});

describe("the key of a database", () => {
  let database: TestDatabase;
  let db: mongo.Db;
  beforeAll(async () => {
    database = await startTestDatabase();
    db = mongoose.connection.db as mongo.Db;
  });
  afterAll(() => database.stop());
  beforeEach(() => database.clear());

  const record = () => db.collection("appsettings").findOne();

  test("is remembered, and another key under the same id is refused", async () => {
    await verifyFingerprint(db, { write: false });
    expect(await record()).toBeNull();
    await verifyFingerprint(db);
    await verifyFingerprint(db);

    loadTestSettings({ SECRETS_ENCRYPTION_KEY: OTHER_KEY });
    await expect(verifyFingerprint(db)).rejects.toMatchObject({
      code: "SECRETS_KEY_MISMATCH",
      message: "The encryption key k1 does not match the one this database was sealed with",
    });
    // A new id is added beside k1, whose fingerprint stays.
    loadTestSettings({ SECRETS_ENCRYPTION_KEY: OTHER_KEY, SECRETS_ENCRYPTION_KEY_ID: "k2" });
    await verifyFingerprint(db);
    expect(await record()).toMatchObject({
      kid: "k2",
      keys: { k1: expect.stringMatching(/^[\da-f]{8}$/u), k2: expect.any(String) },
    });
    // The fingerprint is taken from the key's text, so the same bytes in capitals count as a
    // different key.
    loadTestSettings({
      SECRETS_ENCRYPTION_KEY: OTHER_KEY.toUpperCase(),
      SECRETS_ENCRYPTION_KEY_ID: "k2",
    });
    await expect(verifyFingerprint(db)).rejects.toThrow("key k2 does not match");
  });

  test("of several processes that start at once, only those with one key go on", async () => {
    // The keys are read before the first `await` in `verifyFingerprint`, so each call keeps its
    // own although the next one replaces the shared settings.
    const starts = [TEST_KEY_HEX, OTHER_KEY, TEST_KEY_HEX].map((key) => {
      loadTestSettings({ SECRETS_ENCRYPTION_KEY: key });
      return verifyFingerprint(db);
    });
    const ends = await Promise.allSettled(starts);
    const [first, second, third] = ends.map(({ status }) => status);
    // Either key may win the race; the test only demands that equal keys share a fate and the
    // other key doesn't.
    expect(first).toBe(third);
    expect(second).not.toBe(first);
  });
});

test("one person's National Insurance number has one hash, and none without a key", () => {
  expect(ninoHmac("ab 12 34 56 c")).toBe(ninoHmac("AB123456C"));
  expect(ninoHmac("AB123456C")).toMatch(/^[\da-f]{64}$/u);
  expect(ninoHmac("AB123456")).not.toBe(ninoHmac("AB123456C"));
  expect(["", null, "Unknown"].map(ninoHmac)).toEqual([null, null, null]);
  // A blank key counts as none, and then even a valid number has no hash.
  loadTestSettings({ MOBILE_HMAC_KEY: " " });
  expect([hasKey(), ninoHmac("AB123456C")]).toEqual([false, null]);
});
