/*
 * Exercises access control through the MongoDB driver: what views expose, what roles permit, how
 * passwords are checked, and how a server that requires authentication gets its first user. The
 * first two groups share one test database, opened when the module loads and administered through
 * `db`; the last starts its own servers. Refusals are compared by error code, so a test shows why
 * an operation failed and not merely that it did. The two role tests use the same user name, so
 * the first has to drop its user before the second creates it.
 */
import { afterAll, describe, expect, test } from "vitest";
import { start } from "./index.ts";
import {
  errorCode,
  givenUri,
  MongoClient,
  openTestDatabase,
  type StoredDocument,
} from "./testing/database.ts";

const { db, uri } = await openTestDatabase();
const role = "phone_test";
const user = "phone_test_user";
const password = "p@ss/1";

afterAll(async () => {
  // This server keeps accounts in the admin database, outside the test database's own collections,
  // so they need a cleanup of their own.
  await db.command({ dropAllUsersFromDatabase: 1 });
  await db.command({ dropAllRolesFromDatabase: 1 });
});

/**
 * Returns a client that isn't connected yet; the caller connects and closes it. `authSource` is
 * the database that the user belongs to, because the same name in another database is a different
 * account.
 */
function signIn(name: string, secret: string, to = uri, authSource = db.databaseName) {
  return new MongoClient(to, {
    auth: { username: name, password: secret },
    authSource,
    serverSelectionTimeoutMS: 2000,
  });
}

describe("a view", () => {
  test("returns only its pipeline's output, and is read-only", async () => {
    await db.collection("people").insertMany([
      { firstName: "Ann", secret: 1, team: "a" },
      { firstName: "Bob", secret: 2, team: "b" },
    ]);
    const pipeline = [{ $project: { _id: 0, firstName: 1 } }];
    await db.createCollection("people_view", { viewOn: "people", pipeline });
    const view = db.collection("people_view");
    expect(await view.find({ firstName: "Ann" }).toArray()).toEqual([{ firstName: "Ann" }]);
    // The filter sees the pipeline's output, where `secret` is gone, so it matches nothing
    // although Ann's stored document has `secret: 1`.
    expect(await view.find({ secret: 1 }).toArray()).toEqual([]);
    expect(await view.countDocuments()).toBe(2);
    expect(await errorCode(view.insertOne({}))).toBe(166);
    // The name is taken, so creation fails with 48 (namespace exists) although the definition
    // differs.
    expect(await errorCode(db.createCollection("people_view", { viewOn: "x", pipeline }))).toBe(48);

    const wider = [{ $project: { _id: 0, firstName: 1, team: 1 } }];
    await db.command({ collMod: "people_view", viewOn: "people", pipeline: wider });
    // The handle made before `collMod` still works, since it holds only the name and the server
    // applies the current pipeline.
    const last = view.find({}, { sort: { firstName: -1 }, limit: 1 });
    expect(await last.toArray()).toEqual([{ firstName: "Bob", team: "b" }]);
    // Expects `people` alone, so this has to run before the later tests add their collections.
    const lists = await db.listCollections({ type: "collection" }).toArray();
    expect(lists.map(({ name }) => name)).toEqual(["people"]);
  });

  test("can join, and can be filtered by its output fields", async () => {
    // The first row has no name and takes "Ann" from the join, the second keeps "Own", and the
    // third is dropped by the filter on `employee`.
    await db
      .collection("staff")
      .insertMany([
        { employee: 1, status: "a" },
        { employee: 1, firstName: "Own" },
        { employee: 2 },
      ]);
    await db.collection<StoredDocument>("employees").insertOne({ _id: 1, firstName: "Ann" });
    // `$lookup` yields an array, so the name is taken from its first element.
    const joined = { $arrayElemAt: ["$found.firstName", 0] };
    const pipeline = [
      { $lookup: { from: "employees", localField: "employee", foreignField: "_id", as: "found" } },
      { $project: { _id: 0, employee: 1, firstName: { $ifNull: ["$firstName", joined] } } },
    ];
    await db.createCollection("staff_view", { viewOn: "staff", pipeline });
    const found = await db.collection("staff_view").find({ employee: 1 }).toArray();
    expect(found.map(({ firstName }) => firstName as string)).toEqual(["Ann", "Own"]);
  });

  test("that is defined on itself is refused when it is read", async () => {
    // `loop_b` doesn't exist yet, so a view on a missing source has to be accepted for the cycle
    // to be built.
    await db.createCollection("loop_a", { viewOn: "loop_b", pipeline: [] });
    const made = await errorCode(db.createCollection("loop_b", { viewOn: "loop_a", pipeline: [] }));
    const read = await errorCode(db.collection("loop_a").findOne());
    // Passes whether the cycle is refused when it is closed or only when it is read.
    expect(made ?? read).toBeDefined();
  });
});

describe.skipIf(givenUri)("a user with a role", () => {
  const privilege = (collection: string, ...actions: string[]) => ({
    resource: { db: db.databaseName, collection },
    actions,
  });

  test("can do what the role allows and nothing else", async () => {
    // The role gets `find` on this view but nothing on `closed`, so reading a view must not
    // require a right on its source.
    await db.createCollection("open_view", { viewOn: "closed", pipeline: [] });
    await db.collection("closed").insertMany(Array.from({ length: 200 }, () => ({})));
    const privileges = [privilege("open_view", "find"), privilege("outbox", "insert", "update")];
    await db.command({ createRole: role, privileges, roles: [] });
    expect(await errorCode(db.command({ createRole: role, privileges, roles: [] }))).toBe(51002);
    const roles = [{ role, db: db.databaseName }];
    await db.command({ createUser: user, pwd: password, roles });
    expect(await errorCode(db.command({ createUser: user, pwd: "x", roles }))).toBe(51003);

    const client = await signIn(user, password).connect();
    const own = client.db(db.databaseName);
    expect(await own.collection("open_view").find().toArray()).toHaveLength(200);
    // Nothing above creates `outbox` and the role lacks `createCollection`, so creating a
    // collection implicitly by a write must need only the write's own rights.
    await own.collection("outbox").updateOne({ to: "x" }, { $set: { sent: 1 } }, { upsert: true });
    // Each operation lacks some right. `findOneAndUpdate` is refused despite the `update` right
    // because it also returns a document, and the two aggregations start from a permitted view but
    // name `closed` themselves.
    const refused = [
      own.collection("closed").findOne(),
      own.collection("outbox").findOne(),
      own.collection("outbox").deleteOne({}),
      own.collection("outbox").findOneAndUpdate({}, { $set: { sent: 2 } }),
      own
        .collection("open_view")
        .aggregate([{ $lookup: { from: "closed", as: "x" } }])
        .toArray(),
      own
        .collection("open_view")
        .aggregate([{ $unionWith: { coll: "closed" } }])
        .toArray(),
      own.createCollection("new"),
      own.command({ createUser: "other", pwd: "x", roles: ["root"] }),
      client.db("admin").collection("system.users").findOne(),
    ];
    // 13 is the code for "unauthorized", expected once per operation.
    expect(await Promise.all(refused.map(errorCode))).toEqual(refused.map(() => 13));

    const wider = [...privileges, privilege("closed", "find")];
    // `own` stays connected throughout, so this shows that a changed role reaches a connection
    // without a new sign-in.
    await db.command({ updateRole: role, privileges: wider, roles: [] });
    expect(await own.collection("closed").findOne()).toBeDefined();
    await db.command({ dropUser: user });
    // The connection is still signed in under the dropped name, but its reloaded privileges are
    // empty.
    expect(await errorCode(own.collection("closed").findOne())).toBe(13);
    await client.close();
  });

  test("needs the right password", async () => {
    await db.command({ createUser: user, pwd: password, roles: ["read"] });
    const attempt = async (name: string, secret: string) => {
      const client = signIn(name, secret);
      const code = await errorCode(client.connect());
      await client.close();
      return code;
    };
    expect(await attempt(user, "wrong")).toBe(18);
    // An unknown name gives the same code as a wrong password, so the answer doesn't reveal which
    // users exist.
    expect(await attempt("nobody", password)).toBe(18);
    expect(await attempt(user, password)).toBeUndefined();
    await db.command({ updateUser: user, pwd: "new" });
    expect(await attempt(user, password)).toBe(18);
    expect(await attempt(user, "new")).toBeUndefined();
    const { users } = await db.command({ usersInfo: user });
    // Both `storedKey` and `serverKey` contain "Key", so leaked credentials would show up here.
    expect(JSON.stringify(users)).not.toContain("Key");
    expect(await db.command({ dropAllUsersFromDatabase: 1 })).toMatchObject({ n: 1 });
    expect(await attempt(user, "new")).toBe(18);
  });
});

describe.skipIf(givenUri)("a server that requires authentication", () => {
  test("lets a local client create the first user, then refuses unauthenticated clients", async () => {
    const server = await start({ auth: true });
    const nobody = await new MongoClient(server.uri).connect();
    const admin = nobody.db("admin");
    // Connecting without signing in works; it is the read that is refused.
    expect(await errorCode(nobody.db("x").collection("a").findOne())).toBe(13);
    await admin.command({ createUser: "root", pwd: "secret", roles: ["root"] });
    // The same connection has just created a user, but the exception ends as soon as one exists.
    expect(await errorCode(admin.command({ createUser: "b", pwd: "x", roles: [] }))).toBe(13);
    const client = await signIn("root", "secret", server.uri, "admin").connect();
    await client.db("x").collection("a").insertOne({});
    await Promise.all([nobody.close(), client.close()]);
    await server.close();
  });

  test("is the only kind that may listen on a non-local address", async () => {
    await expect(start({ host: "0.0.0.0" })).rejects.toThrow('needs "auth"');
    const server = await start({ host: "0.0.0.0", auth: true });
    await server.close();
  });
});
