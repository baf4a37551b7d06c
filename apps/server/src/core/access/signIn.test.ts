/*
 * Tests which tokens and accounts get past authentication, mostly by calling a path without a
 * route on a running test API. A refusal shows as a 401, 403 or 503 with a code, and admission as
 * a bare 404. The tests share one API and its process, which remembers account states between
 * requests. So the order of database writes, `forgetAccountState` and visits is what many of them
 * are about.
 */
import express from "express";
import { SignJWT } from "jose";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { listen } from "../../platform/requests/httpServer.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeUser, signedIn } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { accountState, forgetAccountState } from "./accountState.ts";
import { authMiddleware } from "./authMiddleware.ts";
import { generateToken } from "./signInToken.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

/** A path without a route: a 404 here shows that the request passed authentication. */
const NOWHERE = "/nowhere";
const ADMITTED = { status: 404, code: undefined };

async function visit(token?: string, method = "GET", path = NOWHERE) {
  const { status, body } = await api.call(method, path, token === undefined ? {} : { token });
  return { status, code: body.code as string | undefined };
}

const SECRET = "test-jwt-secret";
/**
 * Signs by hand what `generateToken` wouldn't: missing claims, another secret or another
 * algorithm.
 */
function sign(claims: Record<string, unknown>, secret = SECRET, alg = "HS256"): Promise<string> {
  return new SignJWT(claims).setProtectedHeader({ alg }).sign(new TextEncoder().encode(secret));
}

test("each way in which a token can be wrong has its own code", async () => {
  const userId = new Types.ObjectId().toHexString();
  const seconds = Math.floor(Date.now() / 1000);
  // An unsigned token is put together from its two encoded parts; the dot added below leaves the
  // signature empty.
  const unsigned = [{ alg: "none" }, { userId }].map((part) =>
    Buffer.from(JSON.stringify(part)).toString("base64url"),
  );
  // The HS512 case has the right secret and is still refused, because only HS256 is accepted. The
  // last case is signed correctly but names no account.
  const cases: [string | undefined, string][] = [
    [undefined, "TOKEN_MISSING"],
    [await sign({ userId, exp: seconds - 1 }), "TOKEN_EXPIRED"],
    [await sign({ userId, nbf: seconds + 60 }), "TOKEN_NOT_ACTIVE"],
    [await sign({ userId }, "another secret"), "TOKEN_INVALID"],
    [await sign({ userId }, SECRET, "HS512"), "TOKEN_INVALID"],
    [`${unsigned.join(".")}.`, "TOKEN_INVALID"],
    ["rubbish", "TOKEN_INVALID"],
    [await sign({}), "TOKEN_INVALID"],
  ];
  for (const [token, code] of cases) expect(await visit(token)).toEqual({ status: 401, code });
  const { body } = await api.call("GET", NOWHERE);
  expect(body).toEqual({
    message: "Yetkilendirme token'ı bulunamadı",
    statusCode: 401,
    code: "TOKEN_MISSING",
  });
  // The counterpart to the refusals: the same helper with the right secret and a `userId` gets in,
  // so the faults above are what was refused.
  expect(await visit(await sign({ userId }))).toEqual(ADMITTED);
});

test("a token lives as long as the setting says; a bare number is seconds", async () => {
  const user = await makeUser();
  for (const [span, seconds] of [
    ["3600", 3_600],
    ["12h", 43_200],
  ] as const) {
    // "3600" has no unit and becomes 3,600 seconds; "12h" is 12 × 3,600 = 43,200.
    loadTestSettings({ JWT_EXPIRES_IN: span });
    const [, payload = ""] = (await generateToken(user)).split(".");
    const claims = JSON.parse(Buffer.from(payload, "base64url").toString()) as Record<
      string,
      number
    >;
    expect(claims).toMatchObject({ userId: user.id, tv: 0 });
    expect((claims["exp"] ?? 0) - (claims["iat"] ?? 0)).toBe(seconds);
  }
  // Puts the usual settings back, so that later tests don't sign with a 12-hour span. A span that
  // can't be understood must already fail on loading.
  loadTestSettings();
  expect(() => loadTestSettings({ JWT_EXPIRES_IN: "soon" })).toThrow("JWT_EXPIRES_IN");
});

test("a new password ends older tokens at once, and the new token works at once", async () => {
  const { user, token } = await signedIn("agent");
  expect(await visit(token)).toEqual(ADMITTED);
  // A token wrapped in double quotes is accepted too.
  expect(await visit(`"${token}"`)).toEqual(ADMITTED);

  user.tokenVersion = 1;
  await user.save();
  // The cache still holds the old token version; a newer token makes the process read it again.
  expect(await visit(await generateToken(user))).toEqual(ADMITTED);
  // The visit before this one must come first: it made the process read version 1, which the old
  // token doesn't carry.
  expect(await visit(token)).toEqual({ status: 401, code: "TOKEN_REVOKED" });

  await Users.updateOne({ _id: user._id }, { status: "inactive" });
  // The update goes straight to the database, so the remembered state has to be dropped by hand.
  forgetAccountState(user._id);
  expect(await visit(await generateToken(user))).toEqual({ status: 401, code: "ACCOUNT_INACTIVE" });
});

test("an account that another process enables again works at once", async () => {
  const { token, user, owner } = await signedIn("team");
  // A team member depends on two records, the owner's and their own, and either one can shut them
  // out.
  const switches = [
    (status: "active" | "inactive") => Users.updateOne({ _id: owner._id }, { status }),
    (status: "active" | "inactive") => Teams.updateOne({ _id: user._id }, { status }),
  ];
  for (const switchTo of switches) {
    await switchTo("inactive");
    forgetAccountState(user._id);
    expect(await visit(token)).toEqual({ status: 401, code: "ACCOUNT_INACTIVE" });
    // Nothing is forgotten after this switch, as when another process makes it. A remembered
    // refusal must therefore not be final.
    await switchTo("active");
    expect(await visit(token)).toEqual(ADMITTED);
  }
});

test("what is read while an account changes is not remembered", async () => {
  const { user } = await signedIn("agent");
  // Deliberately not awaited, so that the state is forgotten while the read is still under way.
  const began = accountState(user.id);
  forgetAccountState(user._id);
  await began;
  await Users.updateOne({ _id: user._id }, { $inc: { tokenVersion: 1 } });
  // If the first read had been remembered, this would still give the version from before the
  // increment.
  expect((await accountState(user.id)).tv).toBe(1);
});

test("a pending owner gets in, a pending owner's team doesn't", async () => {
  const { token, owner } = await signedIn("team");
  expect(await visit(token)).toEqual(ADMITTED);
  for (const status of ["pending", "inactive"] as const) {
    await Users.updateOne({ _id: owner._id }, { status });
    // Each status gets a new team member, so no state remembered from an earlier visit can decide
    // the result.
    const { token: another } = await signedIn("team", { agentId: owner._id });
    expect(await visit(another)).toEqual({ status: 401, code: "ACCOUNT_INACTIVE" });
  }
  const { token: pending } = await signedIn("agent", { status: "pending" });
  expect(await visit(pending)).toEqual(ADMITTED);
});

test("with a temporary password only its change is open", async () => {
  const { token, user } = await signedIn("team", { mustChangePassword: true });
  // This app answers 200 to whatever the middleware lets through, so a 403 can come only from the
  // middleware.
  const app = express().use(authMiddleware, (_req, res) => void res.json({}));
  const server = await listen(app, 0, "127.0.0.1");
  const statusOf = async (method: string, path: string): Promise<number> => {
    const headers = { authorization: `Bearer ${token}` };
    return (await fetch(`http://127.0.0.1:${server.port}${path}`, { method, headers })).status;
  };
  expect(await statusOf("PUT", "/auth/password")).toBe(200);
  // Neither the slash at the end nor the query closes this path, but another method does, as the
  // next line shows.
  expect(await statusOf("GET", "/auth/me/?now=1")).toBe(200);
  expect(await statusOf("POST", "/auth/me")).toBe(403);
  expect(await visit(token)).toEqual({ status: 403, code: "PASSWORD_CHANGE_REQUIRED" });
  await Teams.updateOne({ _id: user._id }, { mustChangePassword: false });
  expect(await visit(token)).toEqual(ADMITTED);
  await server.stop();
});

test("an account state that can't be read refuses nobody for good", async () => {
  const { token } = await signedIn("agent");
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // Makes reading the account fail, as if the database were away.
  const read = vi.spyOn(Users, "findById").mockImplementation(() => {
    throw new Error("away");
  });
  expect(await visit(token)).toEqual({ status: 503, code: "AUTH_STATE_UNAVAILABLE" });
  read.mockRestore();
  log.mockRestore();
  // The same token works once reading does, so the failure wasn't remembered. That is why it is a
  // 503 and not a 401.
  expect(await visit(token)).toEqual(ADMITTED);
});
