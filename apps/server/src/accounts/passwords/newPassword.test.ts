/*
 * Tests resetting a forgotten password and changing one's own, through a running API and a test
 * mail server. The usual path is to request a link, take the token from the mail, reset with it,
 * and then sign in to see which password works. Stored records are read where the answer can't
 * show the effect, as with ended links, counters and log entries. The API, the mail server and the
 * database are shared, so the tests create their own users and wait for mail by address.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { EmailVerifyTokens } from "../../records/accounts/emailVerifyTokens.ts";
import { LoginAttempts } from "../../records/accounts/loginAttempts.ts";
import { Logs } from "../../records/core/logs.ts";
import { RateLimitHits } from "../../records/core/rateLimitHits.ts";
import { PasswordResetTokens } from "../../records/accounts/passwordResetTokens.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { startTestMail, type TestMail } from "../../../test/mail.ts";
import { makeUser, PASSWORD, signedIn } from "../../../test/people.ts";
import { recordFail } from "../signIn/loginGuard.ts";

let api: TestApi;
let mail: TestMail;
beforeAll(async () => {
  // The mail server starts first because the API needs its settings; they are stopped in the
  // opposite order.
  mail = await startTestMail();
  api = await startTestApi(mail.settings);
});
afterAll(async () => {
  await api.stop();
  await mail.stop();
});

const NEW_PASSWORD = "nine green envelopes";
/**
 * Expected for a replaced link as well as a used one. Only these fields are compared, so the
 * wording of the message is free to change.
 */
const INVALID = { status: 400, body: { success: false, code: "RESET_TOKEN_INVALID" } };
const post = (path: string, body: object) => api.call("POST", `/auth/password/${path}`, { body });
const reset = (token: string, newPassword = NEW_PASSWORD) => post("reset", { token, newPassword });

async function askForLink(email = ""): Promise<string> {
  await post("forgot", { email });
  // If the mail has no link, the empty default makes the next check fail with a clear message.
  const [link = ""] = (await mail.next(email)).links;
  expect(link).toContain("/reset-password#t=");
  // The token follows `#t=`, the form in which `linkTo` builds the address.
  return link.split("#t=")[1] ?? "";
}

async function signIn(email: string | undefined, password: string) {
  return (await api.call("POST", "/auth/login", { body: { email, password } })).body;
}

test("a link from a mail sets a new password once and ends every session", async () => {
  const { user, token: session } = await signedIn("agent");
  const { email = "" } = user;
  // Requesting the second link must end the first, which is why `older` is refused although it was
  // never used.
  const older = await askForLink(email);
  const token = await askForLink(email);
  expect(await reset(older)).toMatchObject(INVALID);
  expect((await post("reset/check", { token })).body).toEqual({ success: true, valid: true });

  // Neither refusal may use up the link, since the same token has to succeed below.
  expect((await reset(token, "short")).body.code).toBe("PASSWORD_TOO_SHORT");
  expect((await reset(token, PASSWORD)).body.code).toBe("PASSWORD_REUSED");
  // Plants a failed sign-in, so that the missing record further down shows that the reset cleared
  // it.
  await recordFail(email);
  // Sent together to show that the link is claimed atomically: exactly one request may succeed,
  // whichever it is.
  const answers = await Promise.all([reset(token), reset(token), reset(token)]);
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(1);
  expect(await post("reset/check", { token })).toMatchObject(INVALID);

  expect(await LoginAttempts.findById(email)).toBeNull();
  // This session began before the reset, so its token must be refused from now on.
  const me = await api.call("GET", "/auth/me", { token: session });
  expect(me.body.code).toBe("TOKEN_REVOKED");
  expect((await signIn(email, PASSWORD)).code).toBe("LOGIN_FAILED");
  expect((await signIn(email, NEW_PASSWORD)).status).toBe("success");
  expect((await mail.next(email)).subject).toBe("Your Quorvex password was changed");
  const actions = await Logs.find({ actorId: user._id }).distinct("action");
  expect(actions).toEqual(
    expect.arrayContaining(["auth.password.reset", "auth.password.reset-requested"]),
  );
});

test("after ten wrong passwords, a new one signs in at once, and others' failures stay counted", async () => {
  // Gives both people the same client address, so that their failures count towards the same
  // address.
  const headers = { "x-forwarded-for": "203.0.113.45" };
  const [ann, bob] = await Promise.all([makeUser(), makeUser()]);
  const signInThere = async ({ email = "" }: { email?: string }, password: string) => {
    const answer = await api.call("POST", "/auth/login", { body: { email, password }, headers });
    // A normal refusal has a code and a success has a status in its body. The answer of the
    // limiter has neither, so the HTTP status stands in, which is where the 429 below comes from.
    return (answer.body.code ?? answer.body.status ?? answer.status) as unknown;
  };
  expect(await signInThere(bob, "a typo")).toBe("LOGIN_FAILED");
  for (let typo = 1; typo <= 10; typo += 1) await signInThere(ann, "a typo");
  // The password is right, but ten failures have already used up the attempts.
  expect(await signInThere(ann, PASSWORD)).toBe(429);
  expect((await reset(await askForLink(ann.email))).status).toBe(200);
  // The pattern is open at the end, so it also finds counters whose id continues after the
  // address.
  const hits = await RateLimitHits.find({ _id: /^(?:auth|login):203\.0\.113\.45/u }).lean();
  // Every remaining counter stands at 1, which matches Bob's single typo. Ann's ten failures have
  // been taken off, and clearing the counters entirely would have lost Bob's as well.
  expect(hits.map((row) => row.hits)).toEqual([1, 1, 1]);
  expect(await signInThere(ann, NEW_PASSWORD)).toBe("success");
});

test("the link works again when the password could not be saved", async () => {
  const { email } = await makeUser();
  const token = await askForLink(email);
  // Keeps the expected error out of the test output and records it for the check below.
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // Fails only once, at the moment the password is saved. The error text quotes the token, so the
  // log check would notice if the message were logged instead of just the error's code.
  const update = vi.spyOn(Users, "findOneAndUpdate").mockImplementationOnce(() => {
    throw new Error(`away: ${token}`);
  });
  const failed = await reset(token);
  expect(failed.status).toBe(500);
  expect(failed.body).toEqual({ success: false, message: "Sunucu hatası / Server error" });
  expect(JSON.stringify(log.mock.calls)).not.toContain(token);
  update.mockRestore();
  log.mockRestore();
  // Succeeds only if the failed attempt gave the link back; otherwise the token would count as
  // used.
  expect((await reset(token)).status).toBe(200);
});

test("a reset confirms an unconfirmed address, and no other", async () => {
  // Null means waiting for confirmation. The second user lacks the field altogether, like a legacy
  // account.
  const waiting = await makeUser({ emailVerifiedAt: null });
  const neverAsked = await makeUser();
  await api.call("POST", "/auth/email/resend", { body: { email: waiting.email } });
  // Takes the confirmation mail first, so that `askForLink` reads the reset mail and not this one.
  await mail.next(waiting.email ?? "");
  for (const { email } of [waiting, neverAsked]) await reset(await askForLink(email));
  expect((await Users.findById(waiting._id))?.emailVerifiedAt).toBeInstanceOf(Date);
  // Read with `lean` to see the stored document itself. The field must still be absent, because
  // only a stored null counts as waiting.
  expect(await Users.findById(neverAsked._id).lean()).not.toHaveProperty("emailVerifiedAt");
  const [link] = await EmailVerifyTokens.find({ userId: waiting._id });
  // The confirmation link was never opened; confirming through the reset has ended it.
  expect(link?.invalidatedAt).toBeInstanceOf(Date);
  expect((await signIn(waiting.email, NEW_PASSWORD)).status).toBe("success");
});

test("every link request gets the same response, with at most three links an hour", async () => {
  const user = await makeUser();
  const disabled = await makeUser({ status: "inactive" });
  // The answer for an address without an account is the yardstick for the others.
  const same = (await post("forgot", { email: "nobody@example.com" })).body;
  expect((await post("forgot", { email: disabled.email })).body).toEqual(same);
  // 59 minutes ago, so just inside the hour. The rows have already expired too, which shows that
  // the limit counts links created and not links still usable.
  const anHourAgo = Date.now() - 59 * 60_000;
  for (const tokenHash of ["a", "b", "c"]) {
    await PasswordResetTokens.create({
      accountModel: "Users",
      accountId: user._id,
      tokenHash,
      createdAt: new Date(anHourAgo),
      expiresAt: new Date(anHourAgo),
    });
  }
  expect((await post("forgot", { email: user.email })).body).toEqual(same);
  // Waits for a mail requested after the others, so that the absence checked below isn't simply
  // due to looking too early.
  await askForLink((await makeUser()).email);
  const sent = mail.messages().flatMap(({ to }) => to);
  expect(sent).not.toContain(user.email);
  expect(sent).not.toContain(disabled.email);
});

test("changing one's own password keeps this device signed in and ends a temporary password", async () => {
  // The temporary password is still valid for a minute, so the refusals below come from the rules
  // for new passwords and not from its expiry.
  const { user, token } = await signedIn("team", {
    mustChangePassword: true,
    tempPasswordExpiresAt: new Date(Date.now() + 60_000),
  });
  const change = (currentPassword: string, newPassword: string) =>
    api.call("PUT", "/auth/password", { token, body: { currentPassword, newPassword } });
  // The calls run one after the other with the same token, so this also shows that a refused
  // change doesn't end the session.
  const refusals = [
    [await change("wrong", NEW_PASSWORD), "CURRENT_PASSWORD_WRONG"],
    [await change(PASSWORD, "123456789012"), "PASSWORD_TOO_COMMON"],
    [await change(PASSWORD, PASSWORD), "PASSWORD_REUSED"],
    [await change(PASSWORD, ""), "INVALID_INPUT"],
  ] as const;
  for (const [answer, code] of refusals) {
    expect(answer).toMatchObject({ status: 400, body: { success: false, code } });
  }
  // Until the password is changed, other endpoints stay closed to this person.
  expect((await api.call("GET", "/modules", { token })).body.code).toBe("PASSWORD_CHANGE_REQUIRED");

  // The answer brings a new token. The change ends all earlier ones, including the one that made
  // this request, so a client has to switch to the new token to stay signed in.
  const { body } = await change(PASSWORD, NEW_PASSWORD);
  expect((await api.call("GET", "/modules", { token: body.token })).status).toBe(200);
  expect((await api.call("GET", "/auth/me", { token })).body.code).toBe("TOKEN_REVOKED");
  // The version has gone up to 1, and both marks of the temporary password are cleared.
  expect(await Teams.findById(user._id).lean()).toMatchObject({
    mustChangePassword: false,
    tempPasswordExpiresAt: null,
    tokenVersion: 1,
  });
  expect((await mail.next(user.email ?? "")).subject).toBe("Your Quorvex password was changed");
  expect(await Logs.findOne({ action: "team.password.changed-by-self" }).lean()).toMatchObject({
    actorId: user._id,
    teamId: user._id,
    meta: { via: "settings" },
  });
});

test("characters beyond the 72nd byte count", async () => {
  const { token, user } = await signedIn("employer");
  // "ü" takes two bytes in UTF-8, so 36 of them fill exactly 72 bytes and the words after them lie
  // beyond that.
  const long = `${"ü".repeat(36)} and then some`;
  const body = { currentPassword: PASSWORD, newPassword: long };
  expect((await api.call("PUT", "/auth/password", { token, body })).status).toBe(200);
  // A hash that ignored everything after 72 bytes would accept these 36 letters alone.
  expect((await signIn(user.email, "ü".repeat(36))).code).toBe("LOGIN_FAILED");
  expect((await signIn(user.email, long)).status).toBe("success");
});
