/*
 * Tests signing in, the lock-out, token renewal, signing out and password changes by sending
 * requests to a test admin API and comparing the answers and the stored rows. One API serves the
 * whole file, so each test adds accounts of its own. Races are staged with `beforeNext`, which
 * lets a rival action run just before a chosen database call, so they do not depend on timing.
 */
import { beforeAll, expect, test } from "vitest";
import {
  ADMIN_PASSWORD,
  outcomeOf,
  startTestAdminApi,
  type TestAdminApi,
} from "../../../test/adminApi.ts";
import type { Answer } from "../../../test/httpCaller.ts";
import { beforeNext } from "../../../test/races.ts";
import { AdminAuditLogs } from "../../records/admin/adminAuditLogs.ts";
import { AdminRefreshTokens } from "../../records/admin/adminRefreshTokens.ts";
import { AdminUsers } from "../../records/admin/adminUsers.ts";

let api: TestAdminApi;
// Vitest calls the returned function once the tests of the file are done.
beforeAll(async () => {
  api = await startTestAdminApi();
  return () => api.stop();
});

const login = (email: string, password = ADMIN_PASSWORD) =>
  api.call("POST", "/auth/login", { body: { email, password } });
/**
 * Keeps only `name=value` from the first part of the header, or gives an empty string if the
 * answer sets no cookie.
 */
const cookieOf = ({ headers }: Answer) => headers.get("set-cookie")?.split(";")[0] ?? "";
/**
 * The extra cookie in front makes sure that the right one is picked out of several.
 */
const withCookie = (path: string, cookie: string) =>
  api.call("POST", path, { headers: { cookie: `other=1; ${cookie}` } });
const refresh = (cookie: string) => withCookie("/auth/refresh", cookie);

test("a sign-in sets the cookie, hides the secrets and is audited", async () => {
  const { id, email } = await api.addAdmin();
  // Leaves a `login_failed` row and a count of 1, which the successful sign-in below must set back
  // to 0.
  await login(email, "a wrong password");
  // The upper-case address must find the same account, and the right-hand entry of the forwarded
  // list must end up in the audit row.
  const answer = await api.call("POST", "/auth/login", {
    body: { email: email.toUpperCase(), password: ADMIN_PASSWORD },
    headers: { "x-forwarded-for": "10.0.0.1, 203.0.113.9" },
  });
  // `Max-Age` is in seconds: 604800 is 7 × 86400, so seven days.
  expect(answer.headers.get("set-cookie")).toMatch(
    /^adminRefreshToken=[^;]+; Max-Age=604800; Path=\/; Expires=[^;]+; HttpOnly; SameSite=Lax$/u,
  );
  expect(answer.body.data.user).toMatchObject({
    _id: id,
    id,
    email,
    failedLoginCount: 0,
    lastLoginAt: expect.any(String),
  });
  expect(JSON.stringify(answer.body)).not.toMatch(/passwordHash|secret|__v/u);
  // The raw token must not be readable in the stored rows.
  expect(JSON.stringify(await AdminRefreshTokens.find().lean())).not.toContain(
    cookieOf(answer).split("=")[1],
  );
  // `actorId` is null even on success, since nobody is signed in while the request runs; the
  // posted address stands in as `actorEmail`.
  expect(await AdminAuditLogs.find({ actorEmail: email }).sort({ _id: 1 }).lean()).toMatchObject([
    { action: "login_failed", actorId: null, entityId: null, after: { reason: "BAD_CREDENTIALS" } },
    { action: "login", actorId: null, entityId: id, ip: "203.0.113.9" },
  ]);
});

// "7 chars" has exactly seven characters, one below the minimum.
test("malformed input lists each failed rule, and an unknown address looks like a wrong password", async () => {
  expect((await login("nobody", "7 chars")).body.error.details).toEqual([
    { field: "email", message: "Valid email required" },
    { field: "password", message: "Password must be at least 8 characters" },
  ]);
  const { email } = await api.addAdmin();
  expect((await login("nobody@quorvex.example")).body).toEqual(
    (await login(email, "a wrong password")).body,
  );
});

test("five parallel guesses lock the account, also for its tokens, until the lock runs out", async () => {
  const admin = await api.addAdmin();
  // Each failure is added with `$inc`, so parallel ones are not lost. The right password is then
  // refused too, because the lock is checked before the password.
  await Promise.all(Array.from({ length: 5 }, () => login(admin.email, "a wrong password")));
  expect(outcomeOf(await login(admin.email))).toBe("423 LOCKED");
  expect(outcomeOf(await admin.call("GET", "/auth/me"))).toBe("423 LOCKED");

  // Ends the lock by moving its date to the past. The next wrong guess restarts the count at 1
  // instead of raising it to 6, so the account stays open for the right password.
  await AdminUsers.updateOne({ _id: admin.id }, { lockedUntil: new Date(0) });
  expect(outcomeOf(await login(admin.email, "a wrong password"))).toBe("401 BAD_CREDENTIALS");
  expect(outcomeOf(await login(admin.email))).toBe("200");
});

test("the right password loses to a lock that comes while it is checked", async () => {
  const { id, email } = await api.addAdmin();
  // The lock lands after the password was found correct but before the final update, whose filter
  // then matches no account.
  beforeNext(AdminUsers, "findOneAndUpdate", () =>
    AdminUsers.updateOne({ _id: id }, { lockedUntil: new Date("2999-01-01") }),
  );
  expect(outcomeOf(await login(email))).toBe("423 LOCKED");
});

test("neither token passes as the other", async () => {
  const answer = await login((await api.addAdmin()).email);
  const token = cookieOf(answer).split("=")[1];
  expect(outcomeOf(await api.call("GET", "/auth/me", { token }))).toBe("401 TOKEN_INVALID");
  expect(outcomeOf(await refresh(`adminRefreshToken=${answer.body.data.accessToken}`))).toBe(
    "401 TOKEN_INVALID",
  );
});

test("of two refreshes with one cookie one wins, and the loser leaves the cookie alone", async () => {
  const { id, email } = await api.addAdmin();
  const cookie = cookieOf(await login(email));
  let winner = "";
  // The second refresh runs to its end just before the first one writes, so the first finds its
  // token already used.
  beforeNext(
    AdminRefreshTokens,
    "updateOne",
    async () => (winner = cookieOf(await refresh(cookie))),
  );
  const loser = await refresh(cookie);
  // The empty string shows that the loser sets no cookie, which would overwrite the winner's in
  // the browser.
  expect([outcomeOf(loser), cookieOf(loser)]).toEqual(["401 REFRESH_RACE", ""]);
  expect(await AdminRefreshTokens.countDocuments({ userId: id, revoked: false })).toBe(1);
  expect(outcomeOf(await refresh(winner))).toBe("200");

  // Moves the rotation far into the past: the old cookie then counts as invalid and no longer as
  // the loser of a race.
  await AdminRefreshTokens.updateMany({ userId: id, revoked: true }, { rotatedAt: new Date(0) });
  expect(outcomeOf(await refresh(cookie))).toBe("401 REFRESH_INVALID");
});

test("a sign-out is final", async () => {
  const cookie = cookieOf(await login((await api.addAdmin()).email));
  expect(cookieOf(await withCookie("/auth/logout", cookie))).toBe("adminRefreshToken=");
  // Sends the old cookie again, as a client that ignored the clearing would: the server must
  // refuse it by itself.
  expect(outcomeOf(await refresh(cookie))).toBe("401 REFRESH_INVALID");
});

test("a viewer's password change signs out the other browsers only", async () => {
  const viewer = await api.addAdmin("viewer");
  const other = cookieOf(await login(viewer.email));
  const change = (currentPassword: string) =>
    viewer.call("POST", "/auth/change-password", {
      currentPassword,
      newPassword: "a new password",
    });
  expect(outcomeOf(await change("a wrong password"))).toBe("400 BAD_PASSWORD");
  const own = cookieOf(await change(ADMIN_PASSWORD));
  // The order matters: the old cookie is refused first, and the new session must survive that.
  const answers = [
    await refresh(other),
    await refresh(own),
    await login(viewer.email),
    await login(viewer.email, "a new password"),
  ];
  expect(answers.map(outcomeOf)).toEqual([
    "401 REFRESH_INVALID",
    "200",
    "401 BAD_CREDENTIALS",
    "200",
  ]);
});

test("a reset unlocks the account and stops a refresh that is under way", async () => {
  const [boss, { id, email }] = [await api.addAdmin(), await api.addAdmin("admin")];
  const cookie = cookieOf(await login(email));
  await AdminUsers.updateOne({ _id: id }, { lockedUntil: new Date("2999-01-01") });
  // The reset comes in just before the refresh writes, and no usable token may be left afterwards.
  beforeNext(AdminRefreshTokens, "updateOne", () =>
    boss.call("POST", `/admins/${id}/reset-password`, { password: "a new password" }),
  );
  expect(outcomeOf(await refresh(cookie))).toBe("401 REFRESH_INVALID");
  expect(await AdminRefreshTokens.countDocuments({ userId: id, revoked: false })).toBe(0);
  expect(outcomeOf(await login(email, "a new password"))).toBe("200");
});

// Both methods send the same body, but a deletion reads only the path. The access token is still
// validly signed in both cases, so the refusal has to come from reading the account.
test.each([
  ["PUT", "403 DISABLED"],
  ["DELETE", "401 NO_USER"],
])("after %s on the account, its tokens get %s", async (method, outcome) => {
  const [boss, admin] = [await api.addAdmin(), await api.addAdmin("admin")];
  const cookie = cookieOf(await login(admin.email));
  await boss.call(method, `/admins/${admin.id}`, { status: "disabled" });
  expect([await admin.call("GET", "/auth/me"), await refresh(cookie)].map(outcomeOf)).toEqual([
    outcome,
    outcome,
  ]);
});
