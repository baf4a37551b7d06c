/*
 * Runs the mobile user script against a real database and checks its output, its exit codes, the
 * environment file and the rights that result. The first test is one long sequence: apply creates
 * the role and user, a second apply updates them, and the stored address is then used to sign in
 * as the restricted user. It needs a server that enforces roles, while the later tests cover
 * refused option combinations and the choice of database.
 */
import { mkdtemp, readFile, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { mongo } from "mongoose";
import { expect } from "vitest";
import { enforcesRoles } from "../../../test/database.ts";
import { test } from "../../../test/scriptFixture.ts";
import { resultOf } from "../../../test/scripts.ts";
import { TenantSmtp } from "../../records/core/tenantSmtp.ts";
import { ROLE, rolePrivileges } from "./rights.ts";

const SCRIPT = "p47-mongo-mobile-user";

test("applies twice, writes the connection string, and verifies the rights", async ({
  scripts,
  onTestFinished,
  skip,
}) => {
  skip(!enforcesRoles, "the server has no authorization");
  const dir = await mkdtemp(join(tmpdir(), "quorvex-env-"));
  onTestFinished(() => rm(dir, { recursive: true }));
  const file = join(dir, ".env");
  // The variable sits between two others and the file starts out readable by all, so the later
  // checks can show that the line is replaced in place and the mode narrowed.
  await writeFile(file, "A=1\nMOBILE_MONGODB_URI=old\nB=2\n", { mode: 0o644 });
  // `gatewayPassword` and `bankAccount` are the bait: the view must drop the first at the top
  // level and the second inside `rtiSettings`, while keeping its neighbour `levy`.
  await scripts.db.collection("companies").insertOne({
    companyName: "Acme",
    gatewayPassword: "x",
    rtiSettings: { levy: { liable: true }, bankAccount: { sortCode: "1" } },
  });
  const { host } = new URL(scripts.uri);
  const { databaseName } = scripts.db;
  // The password is made of characters that would break an address if left unencoded: `@`, `:` and
  // `/` are separators there. `$&` would also be expanded if it were passed as the replacement
  // text of `String.replace`.
  const apply = `${SCRIPT} --apply --password p@ss:/$& --write-env ${file} --mobile-host ${host}`;

  expect(resultOf(await scripts.run(apply))).toMatchObject({
    role_action: "created",
    user_action: "created",
  });
  const again = await scripts.run(apply);
  // The array pattern also fixes the number of views at three, though only the first one's action
  // is compared.
  expect(resultOf(again)).toMatchObject({
    role_action: "updated",
    user_action: "updated",
    views: [{ action: "updated" }, {}, {}],
  });
  expect(again.stdout + again.stderr).not.toContain("p%40ss");
  const uri = `mongodb://quorvex_mobile:p%40ss%3A%2F%24%26@${host}/${databaseName}?authSource=${databaseName}`;
  expect(await readFile(file, "utf8")).toBe(`A=1\nMOBILE_MONGODB_URI=${uri}\nB=2\n`);
  expect((await stat(file)).mode & 0o777).toBe(0o600);

  const restricted = await mongo.MongoClient.connect(uri);
  onTestFinished(() => restricted.close());
  expect(
    await restricted
      .db()
      .collection("mobile_v_companies")
      .findOne({}, { projection: { _id: 0 } }),
  ).toEqual({ companyName: "Acme", rtiSettings: { levy: { liable: true } } });
  // 13 is MongoDB's Unauthorized code. The role may find and update in `payrolls` but not remove,
  // and the empty filter shows that the command itself is refused.
  await expect(restricted.db().collection("payrolls").deleteMany({})).rejects.toMatchObject({
    code: 13,
  });
  const verify = (MOBILE_MONGODB_URI: string) =>
    scripts.run(`${SCRIPT} --verify`, { env: { MOBILE_MONGODB_URI } });
  // The 12 checks are five forbidden reads, two field comparisons, four allowed operations and one
  // denied update.
  expect(resultOf(await verify(uri))).toMatchObject({ total: 12, failed: 0 });
  // Verifying with the administrator's address must fail, because that user can read `users`. It
  // shows that the checks notice excess rights.
  expect(await verify(scripts.uri)).toMatchObject({
    exitCode: 1,
    stdout: expect.stringContaining("FAIL  deny find users") as string,
  });

  // The name comes from the model and not from a literal: if the forbidden list held another
  // spelling, its check would still be denied and `failed` would stay 0. updateRole replaces the
  // whole privilege list, so the regular ones are passed again.
  const resource = { db: databaseName, collection: TenantSmtp.collection.name };
  await scripts.db.command({
    updateRole: ROLE,
    privileges: [...rolePrivileges(databaseName), { resource, actions: ["find"] }],
  });
  expect(resultOf(await verify(uri)), "a role that can read mail passwords").toMatchObject({
    failed: 1,
  });
});

// Each row gives the arguments and the exit code. Only --print succeeds by itself; the dumps
// before and after must match in all five cases, including the one with an unwritable file.
test.for([
  ["--print", 0],
  ["--apply", 2],
  ["--verify", 2],
  ["--print --apply", 2],
  // Otherwise the phones would be locked out: the password is changed, and its only copy lost.
  ["--apply --db quorvex --write-env /nowhere/.env", 2],
] as const)("%s alone exits with %i and changes nothing", async ([args, exitCode], { scripts }) => {
  const before = await scripts.dump();
  expect(await scripts.run(`${SCRIPT} ${args}`)).toMatchObject({ exitCode });
  expect(await scripts.dump()).toEqual(before);
});

test("an administrator's address that ends in /admin needs --db", async ({ scripts }) => {
  const admin = new URL(scripts.uri);
  admin.pathname = "admin";
  const env = { MONGO_ADMIN_URI: admin.href };
  const { databaseName } = scripts.db;
  const apply = `${SCRIPT} --apply --password secret`;
  expect(await scripts.run(apply, { env })).toMatchObject({
    exitCode: 2,
    stderr: expect.stringContaining("--db") as string,
  });
  expect(resultOf(await scripts.run(`${apply} --db ${databaseName}`, { env }))).toMatchObject({
    db: databaseName,
    user_action: "created",
  });
});
