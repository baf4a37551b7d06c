import { expect } from "vitest";
import { test } from "../../test/scriptFixture.ts";
import { isLocalDatabase, maskCredentials } from "./connectionString.ts";

test.for([
  ["mongodb://localhost/db", true],
  ["mongodb://[::1]:27017,127.0.0.2:1/db", true],
  ["mongodb://user:p@ss@127.0.0.1:27017/db", true],
  ["mongodb://127.0.0.1,db.example/db", false],
  ["mongodb+srv://localhost:pw@db.example/db", false],
  ["mongodb://127.0.0.1.example/db", false],
  ["mongodb://db.example?appName=@localhost", false],
] as const)("%s is local: %s", ([uri, isLocal]) => {
  expect(isLocalDatabase(uri)).toBe(isLocal);
});

test("a password that contains an at sign is masked whole", () => {
  expect(maskCredentials("mongodb://user:p@ss@db/x")).toBe("mongodb://***:***@db/x");
});

test.for([
  ["p21-email-index", {}, 2, "Give exactly one of --dry-run / --apply."],
  ["p49-mark-existing-verified --apply --dry-run", {}, 2, "Usage: p49"],
  ["p32-encrypt-secrets", {}, 2, "Usage: p32"],
  ["p37-modules-english", { MONGODB_URI: "" }, 2, "No database URI in the environment."],
  ["p47-employee-nino-hmac --apply", { MOBILE_HMAC_KEY: "" }, 2, "MOBILE_HMAC_KEY is not set"],
  ["backfill-batch-log-company --out --apply", {}, 1, "--apply needs --out"],
  ["backfill-batch-log-company", { MONGO_URI: "mongodb://db.invalid/x" }, 1, "--allow-remote"],
] as const)(
  "%s is refused before it connects",
  async ([command, env, exitCode, text], { scripts }) => {
    const run = await scripts.run(command, { env });
    expect(run).toEqual({ exitCode, stdout: "", stderr: expect.stringContaining(text) });
  },
);
