/*
 * Runs `p32-encrypt-secrets` against a test database and checks what is stored as well as what is
 * printed. The tests seal and open values in their own process with `sealField` and `readField`,
 * while each script run gets its keys through its environment. The settings loaded here therefore
 * have to match the key that a value was sealed under. The cases cover first sealing, rotation, a
 * concurrent change, a value that doesn't open and a mismatched key.
 */
import { Types } from "mongoose";
import { beforeEach, expect } from "vitest";
import { applyOnce, test } from "../../../test/scriptFixture.ts";
import { resultOf } from "../../../test/scripts.ts";
import { loadTestSettings, TEST_VALUES } from "../../../test/settings.ts";
import { readField, sealField } from "../../platform/secretBox.ts";

const SCRIPT = "p32-encrypt-secrets";
const FIELD = "agentGatewayPassword";
const SECRET = "hunter2-gateway";
const NEW_KEY = { SECRETS_ENCRYPTION_KEY: "ab".repeat(32), SECRETS_ENCRYPTION_KEY_ID: "k2" };
/**
 * The new key is active, and the test settings' key stays available under the id `k1` for opening
 * what it sealed.
 */
const BOTH_KEYS = {
  ...NEW_KEY,
  SECRETS_ENCRYPTION_KEYS_OLD: `k1:${TEST_VALUES.SECRETS_ENCRYPTION_KEY}`,
};
/**
 * A sealing is bound to its collection, field and record id, so the tests need an id that they
 * know in advance.
 */
const _id = new Types.ObjectId();

// One test switches this process to the new key, so the settings are loaded afresh each time.
// `void` keeps the hook from returning a value, which Vitest could take for a cleanup function.
beforeEach(() => void loadTestSettings());

test("plain passwords are sealed and audit rows are redacted", async ({ scripts }) => {
  const [users, logs] = [scripts.db.collection("users"), scripts.db.collection("logs")];
  // One value for each outcome: a plain one to seal, an empty one, and a number, which is skipped
  // because only strings are sealed.
  await users.insertMany([{ _id, [FIELD]: SECRET }, { [FIELD]: "" }, { [FIELD]: 7 }]);
  // `after` is written back as a whole, so its date, id and fraction must survive next to the
  // redacted values.
  const kept = { at: new Date(), _id, pay: 1.5 };
  await logs.insertOne({
    after: { ...kept, [FIELD]: SECRET, list: ["v1:k1:x", "text"] },
    diff: { [`company.${FIELD}`]: { from: "", to: SECRET } },
  });

  const run = await applyOnce(scripts, SCRIPT);

  // The two changes are one sealed user and one audit row. That row holds secrets in both `after`
  // and `diff` but counts once.
  const counters = { plain: 1, sealed: 0, empty: 1, rotated: 0, skipped: 1 };
  expect(resultOf(run)).toMatchObject({
    mode: "seal:apply",
    changed: 2,
    users: counters,
    logs: { plain: 1 },
  });
  expect(run.stdout + JSON.stringify(await scripts.dump())).not.toContain(SECRET);
  expect(readField("users", FIELD, _id, (await users.findOne({ _id }))?.[FIELD])).toBe(SECRET);
  expect((await logs.findOne())?.["after"]).toEqual({
    ...kept,
    [FIELD]: "[redacted]",
    list: ["[redacted]", "text"],
  });
});

test("a password changed between the read and the write is kept", async ({ scripts }) => {
  const users = scripts.db.collection("users");
  await users.insertOne({ _id, [FIELD]: SECRET });
  const changed = sealField("users", FIELD, _id, "the new one");
  // The script's first write stores the key's fingerprint.
  const run = await scripts.run(`${SCRIPT} --apply`, {
    nth: 2,
    // The second write is the user's own update. By then the stored value is no longer the one
    // that was read, so the conditional update matches nothing and the record counts as skipped.
    beforeWrite: () => users.updateOne({ _id }, { $set: { [FIELD]: changed } }),
  });
  expect(resultOf(run)).toMatchObject({ changed: 0, users: { skipped: 1 } });
  expect(await users.findOne()).toMatchObject({ [FIELD]: changed });
});

test("after a rotation every kind of secret opens without the old key", async ({ scripts }) => {
  // Named as the servers seal them, not taken from the script's table: a wrong entry there must fail.
  const places = [
    ["users", FIELD],
    ["companies", FIELD],
    ["tenantsmtp", "passwordEnc"],
    ["mobile_devices", "pushTokenSealed"],
    ["mobile_accounts", "totp.secretSealed"],
  ] as const;
  await Promise.all(
    places.map(([name, field]) =>
      scripts.db
        .collection(name)
        .updateOne(
          { _id },
          { $set: { [field]: sealField(name, field, _id, SECRET) } },
          { upsert: true },
        ),
    ),
  );

  await applyOnce(scripts, `${SCRIPT} --rotate`, BOTH_KEYS);

  // From here on this process has only the new key, so a value still sealed under `k1` would not
  // open.
  loadTestSettings(NEW_KEY);
  const opened = places.map(async ([name, field]) => {
    // `distinct` follows dotted paths, so the nested `totp.secretSealed` is read in the same way
    // as the flat fields.
    const [sealed] = await scripts.db.collection(name).distinct(field);
    return readField(name, field, _id, sealed);
  });
  expect(await Promise.all(opened)).toEqual(Array.from({ length: 5 }, () => SECRET));
});

test("a value that doesn't open is reported, and the others are still rotated", async ({
  scripts,
}) => {
  const sealed = sealField("users", FIELD, _id, SECRET);
  // Both records hold the same sealing, made for `_id`. The first gets a generated id, so its
  // value doesn't open there; the second is rotated.
  await scripts.db.collection("users").insertMany([{ [FIELD]: sealed }, { _id, [FIELD]: sealed }]);
  const run = await scripts.run(`${SCRIPT} --rotate --apply`, { env: BOTH_KEYS });
  expect(run).toMatchObject({ exitCode: 1, stderr: expect.stringContaining("does not open") });
  expect(resultOf(run)).toMatchObject({ stopped: 1, users: { rotated: 1 } });
});

test("another key under a known id fails the run", async ({ scripts }) => {
  await scripts.run(`${SCRIPT} --apply`);
  // Only the key differs and its id stays the same, so it contradicts the fingerprint that the
  // first run stored.
  const env = { SECRETS_ENCRYPTION_KEY: NEW_KEY.SECRETS_ENCRYPTION_KEY };
  const run = await scripts.run(`${SCRIPT} --apply`, { env });
  expect([run.exitCode, resultOf(run)]).toMatchObject([2, { error: "SECRETS_KEY_MISMATCH" }]);
});
