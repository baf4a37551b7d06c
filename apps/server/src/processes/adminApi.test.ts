/*
 * Checks the admin API from its settings to its shutdown. The first tests load settings and use
 * the Redis client inside the test process, without a database. The last one runs the seed and
 * then the server as processes of their own, against a shared test database and mail server. Its
 * steps build on each other: the seeded admin signs in, and that token authorises the password
 * reset whose mail must arrive before the server exits.
 */
import { afterAll, beforeAll, expect, onTestFailed, test } from "vitest";
import {
  ADMIN_PASSWORD,
  ADMIN_TEST_VALUES,
  runAdminSeed,
  startAdminProcess,
} from "../../test/adminProcess.ts";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { callerAt } from "../../test/httpCaller.ts";
import { startTestMail, type TestMail } from "../../test/mail.ts";
import { makeCompany, makeUser } from "../../test/people.ts";
import { freePort } from "../../test/redis.ts";
import { loadAdminSettings } from "../admin/config.ts";
import * as redis from "../admin/pipeline/redis.ts";
import { TaxYearConfigs } from "../records/admin/taxYearConfigs.ts";

/**
 * Complete settings that each case overrides in part. Nothing connects to this database address.
 */
const SOUND = { ...ADMIN_TEST_VALUES, MONGODB_URI: "mongodb://unused" };

let database: TestDatabase;
let mail: TestMail;
beforeAll(async () => {
  [database, mail] = await Promise.all([startTestDatabase(), startTestMail()]);
});
afterAll(() => Promise.all([database.stop(), mail.stop()]));

// The first case lacks two variables, and the error must name MONGODB_URI.
test.each([
  [
    { MONGODB_URI: "", JWT_ACCESS_SECRET: "" },
    "Missing required environment variable: MONGODB_URI",
  ],
  [{ JWT_REFRESH_SECRET: "" }, "Missing required environment variable: JWT_REFRESH_SECRET"],
  [{ JWT_REFRESH_SECRET: SOUND.JWT_ACCESS_SECRET }, "must be different"],
])("%j stops the start", (change, message) => {
  expect(() => loadAdminSettings({ ...SOUND, ...change })).toThrow(message);
});

// A number is read from the leading digits, so "5002abc" gives 5002, while "abc" has none and
// falls back to 5001.
test.each([
  [
    { PORT: "abc", RATE_LIMIT_MAX: "", JWT_ACCESS_TTL: "" },
    { PORT: 5001, RATE_LIMIT_MAX: 300, JWT_ACCESS_TTL: "15m" },
  ],
  [{ PORT: "5002abc" }, { PORT: 5002, REDIS_URL: "" }],
])("%j is read leniently", (change, expected) => {
  expect(loadAdminSettings({ ...SOUND, ...change })).toMatchObject(expected);
});

test("there is no Redis client without an address, and commands fail while the server is down", async () => {
  loadAdminSettings(SOUND);
  expect(await redis.ready()).toBeNull();
  // Loading again replaces the settings that the Redis module goes by. Nothing listens on the free
  // port, so the ping must fail at once instead of queueing until a connection comes.
  loadAdminSettings({ ...SOUND, REDIS_URL: `redis://127.0.0.1:${await freePort()}` });
  await expect((await redis.ready())?.ping()).rejects.toThrow("enableOfflineQueue");
  await redis.close();
});

test("the seed needs a strong password once; its admin signs in to a production process, which sends its last mail before it stops", async () => {
  const email = "First.Admin@gmail.com";
  const settings = { MONGODB_URI: database.uri, SEED_ADMIN_EMAIL: ` ${email} ` };
  expect(await runAdminSeed({ ...settings, SEED_ADMIN_PASSWORD: "ChangeMe123!" })).toEqual({
    exitCode: 1,
    printed: expect.stringContaining("[seed] failed: [seed] SEED_ADMIN_PASSWORD must be set"),
  });
  // The refused password stopped the seed before it reached the tax years.
  expect(await TaxYearConfigs.countDocuments()).toBe(0);
  expect(await runAdminSeed(settings)).toEqual({ exitCode: 0, printed: expect.any(String) });
  // An empty password is accepted now, because the admin exists already.
  expect(await runAdminSeed({ ...settings, SEED_ADMIN_PASSWORD: "" })).toEqual({
    exitCode: 0,
    printed: expect.stringContaining("already exists: firstadmin@gmail.com"),
  });
  // Two completed runs still leave three documents, so seeding again adds no duplicates.
  expect(await TaxYearConfigs.countDocuments()).toBe(3);

  const server = await startAdminProcess({
    ...settings,
    ...mail.settings,
    NODE_ENV: "production",
  });
  onTestFailed(() => console.warn(`It printed: ${server.printed()}`));
  const call = callerAt(server.url);
  const signedIn = await call("POST", "/auth/login", { body: { email, password: ADMIN_PASSWORD } });
  // Malformed JSON makes the request fail, to show that a production answer hides the cause.
  const failed = await call("POST", "/auth/login", { body: "{" });
  const owner = await makeUser();
  const { id } = await makeCompany({ agentId: owner._id });
  const { accessToken: token } = signedIn.body.data;
  expect((await call("POST", `/companies/${id}/reset-password`, { token })).status).toBe(200);
  // The owner's mail is still on its way.
  expect(await server.stop("SIGTERM")).toBe(0);
  expect(mail.messages().map(({ to, subject }) => [to, subject])).toEqual([
    [[owner.email], "Your Quorvex password was changed"],
  ]);
  expect(signedIn.headers.get("set-cookie")).toContain("Secure");
  expect(failed.body.error.message).toBe("Internal server error");
  // Every printed line must be JSON, or parsing throws here.
  const lines = server.printed().trim().split("\n");
  expect(lines.map((line) => JSON.parse(line))).toContainEqual({
    level: "info",
    timestamp: expect.any(String),
    message: "[admin-api] SIGTERM received, shutting down",
  });
});
