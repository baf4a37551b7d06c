/*
 * Tests sign-in through the API: the lock after too many failures, the accounts that a right
 * password doesn't open, database faults, and what the sign-in, profile and sign-out answers
 * contain. `signIn` posts one attempt and `times` runs many at once, which is how the lock's
 * counting is put under load. The tests then read the stored attempts to see what was counted.
 * Failures are kept per address, so tests don't disturb each other as long as each uses its own.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { Employees } from "../../records/workforce/employees.ts";
import { LoginAttempts } from "../../records/accounts/loginAttempts.ts";
import { Logs } from "../../records/core/logs.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { causeFault, endFaults } from "../../../test/failPoint.ts";
import { makeTeamMember, makeUser, PASSWORD, signedIn } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { isLocked } from "./loginGuard.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

/**
 * Expects 200 even for a refused sign-in, because the refusal is in the body. The database test
 * needs a 500 and therefore makes its own call.
 */
async function signIn(email: string | undefined, password = PASSWORD) {
  const { status, body } = await api.call("POST", "/auth/login", { body: { email, password } });
  expect(status).toBe(200);
  return body;
}
/**
 * Starts all the calls before waiting for any of them, so they compete for the same counter.
 */
const times = <T>(count: number, work: () => Promise<T>) =>
  Promise.all(Array.from({ length: count }, work));

const LOCKED = { status: "error", message: "auth.login_locked", code: "LOGIN_LOCKED" };

describe("the lock of an address", () => {
  test("ten concurrent wrong passwords all count, and then the right one is refused too", async () => {
    const { email = "" } = await makeUser();
    await times(9, () => signIn(email, "wrong"));
    expect(await isLocked(email)).toBe(false);
    // This try is counted as the tenth failure before the password is compared, and 10 is still
    // within the limit. The right password then removes the whole record, including the lock that
    // the tenth failure had set.
    expect((await signIn(email)).status).toBe("success");
    expect(await LoginAttempts.findById(email)).toBeNull();

    // The space and the capitals must lead to the same record as the plain address; otherwise each
    // spelling would have its own ten tries.
    await times(10, () => signIn(` ${email.toUpperCase()}`, "wrong"));
    expect(await LoginAttempts.findById(email).lean()).toMatchObject({ fails: 10 });
    expect(await signIn(email)).toEqual(LOCKED);
    // Attempts during the lock don't extend it.
    expect((await LoginAttempts.findById(email))?.fails).toBe(10);
  });

  // All 20 may find the address unlocked, but each adds itself to the count before its password is
  // compared. Those that get 11 or more are refused, which leaves exactly ten comparisons.
  test("of 20 concurrent wrong passwords, ten are compared", async () => {
    const { email = "" } = await makeUser();
    const codes = (await times(20, () => signIn(email, "wrong"))).map(({ code }) => code as string);
    expect(codes.filter((code) => code === "LOGIN_FAILED")).toHaveLength(10);
    expect(codes.filter((code) => code === "LOGIN_LOCKED")).toHaveLength(10);
  });

  test("an address without an account is answered and locked like any other", async () => {
    const { email } = await makeUser();
    const wrong = await signIn(email, "wrong");
    expect(await signIn("nobody@example.com")).toEqual(wrong);
    // One failure was counted above, so these nine make ten and the next attempt is locked.
    await times(9, () => signIn("nobody@example.com"));
    expect(await signIn("nobody@example.com")).toEqual(LOCKED);
  });

  test("it ends with the window that the first failure opened", async () => {
    const { email = "" } = await makeUser();
    await times(10, () => signIn(email, "wrong"));
    // Exactly the default window of 15 minutes. Both dates have to be moved back: a `lockedUntil`
    // in the future would lock the address whatever `firstAt` says.
    const quarterHourAgo = new Date(Date.now() - 15 * 60_000);
    await LoginAttempts.updateOne(
      { _id: email },
      { firstAt: quarterHourAgo, lockedUntil: new Date(Date.now() - 1) },
    );
    // The old window has ended, so its ten failures are set to 0 before this one is added. The
    // result is 1 and not 11.
    await signIn(email, "wrong");
    expect(await LoginAttempts.findById(email).lean()).toMatchObject({
      fails: 1,
      lockedUntil: null,
    });
    expect((await signIn(email)).status).toBe("success");
  });

  test.each([
    ["0", 10],
    ["many", 10],
    ["-3", 1],
    ["2", 2],
  ])("LOGIN_MAX_FAILS %j means %i", async (LOGIN_MAX_FAILS, limit) => {
    // The limit is read from the settings at each attempt, so this takes effect at once. "0" and
    // "many" give no usable number and fall back to 10, while "-3" is raised to 1. The second call
    // restores the defaults for the tests that follow.
    loadTestSettings({ LOGIN_MAX_FAILS });
    const email = `limit-${LOGIN_MAX_FAILS}@example.com`;
    await times(limit, () => signIn(email));
    expect(await signIn(email)).toEqual(LOCKED);
    expect((await LoginAttempts.findById(email))?.fails).toBe(limit);
    loadTestSettings();
  });
});

test("the right password isn't enough for a blocked account", async () => {
  const owner = await makeUser();
  const pending = await makeUser({ status: "pending" });
  const agentId = owner._id;
  const yesterday = new Date(Date.now() - 24 * 60 * 60_000);
  const temporary = { mustChangePassword: true, tempPasswordExpiresAt: yesterday };
  // Every case signs in with its right password. The fifth member has nothing wrong with their own
  // record: the owner's pending account blocks them.
  const cases = [
    [await makeUser({ status: "inactive" }), "ACCOUNT_INACTIVE"],
    [pending, "ACCOUNT_INACTIVE"],
    [await makeUser({ emailVerifiedAt: null }), "EMAIL_NOT_VERIFIED"],
    [await makeTeamMember({ agentId, status: "removed" }), "ACCOUNT_INACTIVE"],
    [await makeTeamMember({ agentId: pending._id }), "ACCOUNT_INACTIVE"],
    [await makeTeamMember({ agentId, ...temporary }), "TEMP_PASSWORD_EXPIRED"],
  ] as const;
  for (const [{ email }, code] of cases) {
    const answer = await signIn(email);
    expect(answer).toMatchObject({ status: "error", code });
    expect(answer).not.toHaveProperty("token");
  }
});

// `registerAgain` can leave an account in this state. The answer is the same as for a wrong
// password.
test("an account without a password matches no password", async () => {
  const { email } = await Users.create({ type: "agent", email: "no-password@example.com" });
  expect((await signIn(email)).code).toBe("LOGIN_FAILED");
});

test("a sign-in that fails because of the database fails soon, and is no wrong password", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const { email } = await makeUser();
  // With this header the two rate limiters query the database as well.
  const headers = { "x-forwarded-for": "203.0.113.40" };
  const visit = () =>
    api.call("POST", "/auth/login", { body: { email, password: PASSWORD }, headers });
  const failure = { status: 500, body: { status: "error", code: "SERVER_ERROR" } };

  // The commands hang for 55 seconds, far longer than a sign-in may take to fail.
  await causeFault(["ping", "find", "delete", "findAndModify"], {
    blockConnection: true,
    blockTimeMS: 55_000,
  });
  // Shows that the fault still lasts. Calling `then` starts the query, and the mock is called
  // whether it succeeds or fails. If it hasn't been called once the sign-in is answered, the
  // sign-in didn't wait for the blocked database.
  const stalledQueryEnded = vi.fn();
  Users.findOne().then(stalledQueryEnded, stalledQueryEnded);
  expect(await visit()).toMatchObject(failure);
  expect(stalledQueryEnded).not.toHaveBeenCalled();

  // Now only queries for users fail, and at once, so the attempts collection can still be read and
  // written.
  await causeFault(["find"], { errorCode: 50 }, { model: Users });
  expect(await visit()).toMatchObject(failure);
  await endFaults();
  // Neither failed visit may leave a counted failure behind, since the password was right both
  // times.
  expect(await LoginAttempts.findById(email)).toBeNull();
  expect(await visit()).toMatchObject({ status: 200, body: { status: "success" } });
  log.mockRestore();
});

test("a team member gets their own identity, and none of the owner's details", async () => {
  const { user, owner, company } = await signedIn("team", { mustChangePassword: true });
  const employee = await Employees.create({
    companyId: company._id,
    firstName: "Tom",
    lastName: "Clerk",
    title: "Mr",
    dateOfBirth: new Date("1990-01-01"),
  });
  await Teams.updateOne({ _id: user._id }, { employeeId: employee._id });
  const { token, user: told } = await signIn(user.email);
  // The comparison is exact, so any additional field, such as one of the owner's, fails the test.
  // The name and title are those of the linked employee, and the gender is empty because that
  // record has none.
  expect(told).toEqual({
    _id: user.id,
    id: user.id,
    type: "team",
    email: user.email,
    agentId: owner.id,
    firstName: "Tom",
    lastName: "Clerk",
    title: "Mr",
    gender: "",
    mustChangePassword: true,
  });
  expect((await api.call("GET", "/auth/me", { token })).body).toEqual(told);
  expect((await Teams.findById(user._id))?.lastLoginAt).toBeInstanceOf(Date);
});

test("signing out is logged for the token's account, whatever the body says", async () => {
  const { token, user } = await signedIn("agent");
  const stranger = await makeUser();
  // Every field contradicts the token: another account's id and address, another type and another
  // name. The log row must show none of them.
  const body = { userId: stranger.id, type: "team", email: stranger.email, firstName: "Eve" };
  const answer = await api.call("POST", "/auth/logout", { token, body });
  expect(answer.body).toEqual({ status: "success", message: "auth.logout_success" });
  const row = await Logs.findOne({ action: "auth.logout" }).lean();
  expect(row).toMatchObject({
    actorId: user._id,
    entity: { type: "User", id: user._id, name: `Ada ${user.lastName}` },
    meta: { userType: "agent", email: user.email },
  });
  // Signing out doesn't end the token: it's still accepted here, and for the same user.
  const control = await api.call("GET", "/auth/authcontrol", { token });
  expect(control.body).toMatchObject({ status: "success", valid: true, userId: user.id });
});
