/*
 * Drives the mobile sign-in, token, account and authenticator endpoints through simulated phones
 * and checks their answers, mostly as one string of status and error code, such as "401
 * MOBILE_UNAUTHORIZED". The tests share one running API, so they create their own accounts and
 * look only at the records of those. Many send a batch of requests at the same moment and count
 * the outcomes, which shows that a limit or a single use holds under concurrency. Others write to
 * the database directly to stand for another process. Audit entries and notifications are polled,
 * because the code under test doesn't wait for them.
 */
import type { MeView } from "@quorvex/contracts/api/mobile/me";
import { addDays } from "@quorvex/rules/calendar/days";
import { Types } from "mongoose";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { startTestMobileApi, type TestMobileApi } from "../../../../test/mobileApi.ts";
import { makeEmployee } from "../../../../test/payRuns.ts";
import { makeCompany, makeUser, PASSWORD } from "../../../../test/people.ts";
import { makeLink, notifiedTypes } from "../../../../test/phone.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import type { TestPhone } from "../../../../test/testPhone.ts";
import { clock } from "../../../platform/clock.ts";
import { LoginAttempts } from "../../../records/accounts/loginAttempts.ts";
import { Logs } from "../../../records/core/logs.ts";
import { RateLimitHits } from "../../../records/core/rateLimitHits.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { MobileDevices } from "../../../records/phone/mobileDevices.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { MobileOtps } from "../../../records/phone/mobileOtps.ts";
import { signAccess } from "../access/tokens.ts";
import { issueCode } from "../accounts/otp.ts";
import { checkCode, fromBase32, hotp, toBase32 } from "../accounts/totpCodes.ts";

/**
 * Assigned in beforeAll, so it can be used inside tests and hooks but not while the describe
 * blocks are being collected.
 */
let api: TestMobileApi;
beforeAll(async () => {
  api = await startTestMobileApi();
});
afterAll(() => api.stop());
// Some tests load settings with another MOBILE_RATE_DISABLE. Without this reset, their limits
// would carry over into the tests that follow.
afterEach(() => void loadTestSettings(api.env));

const NEW_PASSWORD = "another long password";
/**
 * Starts all the calls before waiting for one, so they really compete. Array.from passes
 * (undefined, index) to ask, so a function with a parameter has to be wrapped, as in () =>
 * guess("wrong").
 */
const times = <T>(count: number, ask: () => Promise<T>) =>
  Promise.all(Array.from({ length: count }, ask));
const countOf = (outcomes: string[], outcome: string) =>
  outcomes.filter((one) => one === outcome).length;
/**
 * The default is evaluated at each call, so it is the token that the phone holds at that moment.
 * Pass an older one to replay it.
 */
const refresh = (phone: TestPhone, refreshToken = phone.tokens?.refreshToken) =>
  phone.outcome("POST /auth/refresh", { refreshToken, installId: phone.installId });
/**
 * The count is kept under the address, not the account. No record means no failures.
 */
const failuresOf = async ({ login }: TestPhone) =>
  (await LoginAttempts.findById(login.email))?.fails ?? 0;

describe("signing in", () => {
  test("a new device needs the mailed code once, and again after signing out", async () => {
    const { account } = await api.signedIn();
    const phone = await api.phoneOf(account).signIn();
    // finish() starts the notification without waiting for it, so the answer can arrive before the
    // record exists.
    await expect
      .poll(() => notifiedTypes({ accountId: account._id }))
      .toEqual(["security_new_device"]);
    // The device is trusted now, so the password alone completes the sign-in.
    expect(await phone.data("POST /auth/login", phone.credentials())).toMatchObject({
      step: "done",
    });
    // Signing out ends the session and also the trust: the same install has to enter a mailed code
    // again.
    await phone.data("POST /auth/logout");
    expect(await phone.outcome("GET /me")).toBe("401 MOBILE_SESSION_REVOKED");
    expect(await phone.data("POST /auth/login", phone.credentials())).toMatchObject({
      step: "device_code",
    });
  });

  test("an unknown address answers like a wrong password, and ten failures lock the address", async () => {
    const { phone } = await api.signedIn();
    const attempt = (change: object) =>
      phone.ask("POST /auth/login", { ...phone.credentials(), ...change });
    // Ten tries fit within the limit, so each of them is answered as a wrong password, and the
    // first can serve as the sample.
    const [wrong] = await times(10, () => attempt({ password: "wrong" }));
    // The other address has its own count and isn't locked, so the two bodies can be compared.
    expect(wrong?.body).toEqual((await attempt({ email: "nobody@example.com" })).body);
    // Only the log tells the two cases apart.
    await expect
      .poll(() => Logs.exists({ action: "mobile.login-failed", "meta.reason": "unknown" }))
      .toBeTruthy();
    // This attempt has the right password. It is refused all the same, because the try is taken
    // before the password is checked.
    expect((await attempt({})).body).toMatchObject({
      code: "MOBILE_LOGIN_LOCKED",
      retryAfter: 900,
    });
  });

  test("wrong passwords at the same moment get ten tries in all, and a right one costs none", async () => {
    // With a confirmed address, the right password below would clear the count when the device
    // code is issued. Without one, only the returned try shows.
    const { account, phone } = await api.signedIn({ emailVerifiedAt: undefined });
    const wrong = { ...phone.credentials(), password: "wrong" };
    const guess = () => phone.outcome("POST /auth/login", wrong);
    await times(9, guess);
    // Takes the tenth try and gives it back, so the count is nine again.
    await phone.data("POST /auth/login", api.phoneOf(account).credentials());
    // One try is left for thirty guesses: one is checked and told that it is wrong, and 29 find
    // the address locked.
    expect(countOf(await times(30, guess), "401 MOBILE_BAD_CREDENTIALS")).toBe(1);
    expect(await guess()).toBe("429 MOBILE_LOGIN_LOCKED");
  });

  // The columns are the name, the failures left at the end, whether the address is confirmed and
  // whether there is an authenticator. One wrong password makes the count 1, and the right one
  // takes a try and returns it. Only a confirmed address without an authenticator then drops to 0.
  test.each([
    ["a confirmed address", 0, true, false],
    ["an unconfirmed address", 1, false, false],
    ["an account with an authenticator", 1, true, true],
  ])(
    "after the right password, %s keeps %i failures",
    async (_who, kept, isConfirmed, hasAuthenticator) => {
      const { account, phone: first } = await api.signedIn(
        isConfirmed ? {} : { emailVerifiedAt: undefined },
      );
      // Enabling needs a signed-in session, so the first phone does it.
      if (hasAuthenticator) await first.enableAuthenticator();
      // A new device makes the sign-in stop at the mailed code. On a trusted one without an
      // authenticator it would reach finish(), which clears the count whether or not the address
      // is confirmed.
      const phone = api.phoneOf(account);
      await phone.ask("POST /auth/login", { ...phone.credentials(), password: "wrong" });
      await phone.data("POST /auth/login", phone.credentials());
      expect(await failuresOf(phone)).toBe(kept);
    },
  );

  test("an unconfirmed desktop account doesn't clear the address's failures either", async () => {
    const { phone } = await api.signedIn();
    // Registers the same address and password on the desktop side, and leaves that account
    // unconfirmed.
    await api.main.call("POST", "/auth/register", {
      body: {
        type: "agent",
        ...phone.login,
        title: "Mr",
        firstName: "A",
        lastName: "Stranger",
        agentName: "Other",
        payeAgentIdCode: "AG-1",
        companyFullAddress: "1 Row",
        companyCity: "Leeds",
        companyPostcode: "LS1 5HD",
        companyTelephone: "01130000000",
      },
    });
    await phone.ask("POST /auth/login", { ...phone.credentials(), password: "wrong" });
    // The password is right here, but the count that both sides share must stay at 1.
    expect((await api.main.call("POST", "/auth/login", { body: phone.login })).body).toMatchObject({
      code: "EMAIL_NOT_VERIFIED",
    });
    expect(await failuresOf(phone)).toBe(1);
  });

  test("parallel guesses of a mailed code get five tries in all", async () => {
    const phone = api.phoneOf((await api.signedIn()).account);
    const { challengeId } = await phone.data("POST /auth/login", phone.credentials());
    const guess = (code: string) =>
      phone.outcome("POST /auth/device/verify", { challengeId, code });
    // Only four of the forty are told that the code is wrong. The fifth try and all later ones get
    // another answer.
    expect(countOf(await times(40, () => guess("wrong")), "400 MOBILE_OTP_WRONG")).toBe(4);
    // The real code no longer helps once the tries are used up.
    expect(await guess(await phone.mailed())).toBe("423 MOBILE_OTP_LOCKED");
  });

  test("a code works once, and the fourth code in a quarter of an hour is refused", async () => {
    loadTestSettings({ ...api.env, MOBILE_RATE_DISABLE: "" });
    const { account } = await api.signedIn();
    const phone = api.phoneOf(account);
    const { challengeId } = await phone.data("POST /auth/login", phone.credentials());
    const code = await phone.mailed();
    // Either request may win, so the outcomes are sorted before they are compared. The loser finds
    // the code already spent.
    expect(
      (
        await times(2, () => phone.outcome("POST /auth/device/verify", { challengeId, code }))
      ).toSorted(),
    ).toEqual(["200", "400 MOBILE_OTP_INVALID"]);
    // Each call is a further new device and therefore asks for another code. One was issued above,
    // so these are the second, third and fourth.
    const fromNewDevice = () =>
      phone.outcome("POST /auth/login", api.phoneOf(account).credentials());
    expect([await fromNewDevice(), await fromNewDevice(), await fromNewDevice()]).toEqual([
      "200",
      "200",
      "429 MOBILE_RATE_LIMITED",
    ]);
  });

  test("codes that are asked for at the same moment are at most three, and a refused one isn't kept", async () => {
    loadTestSettings({ ...api.env, MOBILE_RATE_DISABLE: "" });
    const { account } = await api.signedIn();
    // Calls issueCode directly, so the limit under test is its own and not one of the route's.
    const ask = () =>
      issueCode({ accountId: account._id, email: account.email, purpose: "device" });
    // A refused code rejects its promise. Promise.all would stop at the first of those and lose
    // the count.
    const asked = await Promise.allSettled(Array.from({ length: 20 }, ask));
    const sent = asked.filter(({ status }) => status === "fulfilled").length;
    expect(sent).toBeLessThanOrEqual(3);
    // The account had no codes before, so equality means that each refused request left no record
    // behind.
    expect(await MobileOtps.countDocuments({ accountId: account._id })).toBe(sent);
  });
});

describe("tokens", () => {
  test("a replaced refresh token signs the device out; another install id changes nothing", async () => {
    const { account, phone } = await api.signedIn();
    const first = phone.tokens?.refreshToken;
    // A wrong install id is refused as invalid and doesn't count as reuse: the same token still
    // works in the next step.
    expect(
      await phone.outcome("POST /auth/refresh", { refreshToken: first, installId: "other" }),
    ).toBe("401 MOBILE_UNAUTHORIZED");
    await phone.keepTokens("POST /auth/refresh", {
      refreshToken: first,
      installId: phone.installId,
    });
    // The first token has been replaced by now, so showing it again ends the session.
    expect(await refresh(phone, first)).toBe("401 MOBILE_SESSION_REVOKED");
    // The token that replaced it is dead as well, and so is the access token.
    expect([await refresh(phone), await phone.outcome("GET /me")]).toEqual([
      "401 MOBILE_UNAUTHORIZED",
      "401 MOBILE_SESSION_REVOKED",
    ]);
    // Exactly one warning: the request with the other install id caused none.
    await expect
      .poll(() => notifiedTypes({ accountId: account._id }))
      .toEqual(["security_token_reuse"]);
  });

  test("a renewal may be repeated with its id until the new token is used, and by nobody else", async () => {
    const { phone } = await api.signedIn();
    const installId = phone.installId;
    const first = phone.tokens?.refreshToken;
    // Gives the new refresh token, or the error code if the renewal is refused, so that both can
    // be compared as plain values.
    const renew = async (refreshToken: unknown, renewalId?: string) => {
      const { body } = await phone.ask("POST /auth/refresh", {
        refreshToken,
        installId,
        renewalId,
      });
      const { code, data } = body as { code?: string; data?: { tokens: { refreshToken: string } } };
      return data?.tokens.refreshToken ?? code;
    };
    const answers = await times(5, () => renew(first, "one"));
    const [second] = answers;
    // A set with one member: the five parallel answers and a later repeat all carry the same
    // token.
    expect(new Set([...answers, await renew(first, "one")])).toEqual(new Set([second]));
    // Using the second token closes the first renewal.
    const third = await renew(second, "two");
    // Now the repeat is merely invalid. It doesn't end the session, as the next line shows.
    expect(await renew(first, "one")).toBe("MOBILE_UNAUTHORIZED");
    expect(await renew(second, "two")).toBe(third);
    // The same token under another id is no repeat but a reuse, and signs the device out. After
    // that, the repeat that worked a moment ago fails too.
    expect(await renew(second, "another")).toBe("MOBILE_SESSION_REVOKED");
    expect(await renew(second, "two")).toBe("MOBILE_UNAUTHORIZED");
  });

  test("a token that is newer than the cached account state is checked against the record", async () => {
    const { account, device, phone } = await api.signedIn();
    // Makes the process remember the account with its old token version.
    await phone.data("GET /me");
    // Written past the API, as another process would do it, so the remembered state is now out of
    // date.
    await MobileAccounts.updateOne({ _id: account._id }, { tokenVersion: 1 });
    const token = await signAccess({
      sub: String(account._id),
      did: String(device._id),
      fam: "",
      tv: 1,
      mfa: false,
      mfaAt: null,
    });
    // The version in the token is ahead of the remembered one, so the record has to decide. The
    // token is also accepted in quotation marks.
    expect(await phone.outcome("GET /me", undefined, { authorization: `Bearer "${token}"` })).toBe(
      "200",
    );
    // The phone's own token carries the old version, and the state read for the request above now
    // rules it out.
    expect(await phone.outcome("GET /me")).toBe("401 MOBILE_SESSION_REVOKED");
  });

  test("a step-up token is no access token, allows only its action, and works once", async () => {
    const { phone } = await api.signedIn();
    const header = await phone.stepUp("export");
    expect(
      await phone.outcome("GET /me", undefined, { authorization: `Bearer ${header["x-step-up"]}` }),
    ).toBe("401 MOBILE_UNAUTHORIZED");
    // The token was issued for "export", so it doesn't allow deleting the account.
    expect(await phone.outcome("DELETE /me", undefined, header)).toBe("401 MOBILE_STEPUP_REQUIRED");
    // Another account can't use it either.
    expect(await (await api.signedIn()).phone.outcome("POST /me/export", {}, header)).toBe(
      "401 MOBILE_STEPUP_REQUIRED",
    );
    // None of the refusals above has spent the token. Of two uses at the same moment, one
    // succeeds.
    expect((await times(2, () => phone.outcome("POST /me/export", {}, header))).toSorted()).toEqual(
      ["200", "401 MOBILE_STEPUP_USED"],
    );
  });

  test("a step-up needs the password too, and parallel guesses get five tries", async () => {
    const { phone } = await api.signedIn();
    const { challengeId } = await phone.data("POST /auth/step-up/start", { action: "export" });
    const code = await phone.mailed();
    // The mailed code is right in each guess, so only the password can be what fails.
    const answer = (password: string) =>
      phone.outcome("POST /auth/step-up/verify", { challengeId, code, password });
    expect(countOf(await times(20, () => answer("wrong")), "400 MOBILE_STEPUP_WRONG")).toBe(4);
    // Code and password are both right here, but the challenge is already locked.
    expect(await answer(PASSWORD)).toBe("423 MOBILE_STEPUP_LOCKED");
  });
});

describe("the account", () => {
  test("a password change keeps this device and signs out the others", async () => {
    const { account, phone } = await api.signedIn();
    const other = await api.phoneOf(account).signIn();
    // The change raises the account's token version, so this phone has to take over the new tokens
    // to stay signed in.
    await phone.keepTokens("PUT /auth/password", {
      currentPassword: PASSWORD,
      newPassword: NEW_PASSWORD,
    });
    expect([
      await phone.outcome("GET /me"),
      await other.outcome("GET /me"),
      await refresh(other),
    ]).toEqual(["200", "401 MOBILE_SESSION_REVOKED", "401 MOBILE_UNAUTHORIZED"]);
  });

  test("ten wrong current passwords block the change for a while, but not signing in", async () => {
    const { phone } = await api.signedIn();
    loadTestSettings({ ...api.env, MOBILE_RATE_DISABLE: "" });
    const change = (currentPassword: string) =>
      phone.outcome("PUT /auth/password", { currentPassword, newPassword: NEW_PASSWORD });
    // Ten of the fifteen are checked and found wrong. The others are refused unchecked, and so is
    // the right password below.
    const outcomes = await times(15, () => change("wrong"));
    expect(countOf(outcomes, "400 MOBILE_CURRENT_PASSWORD_WRONG")).toBe(10);
    expect(await change(PASSWORD)).toBe("429 MOBILE_RATE_LIMITED");
    loadTestSettings(api.env);
    // passwordChange counts its guesses through limitGuesses and not in the address's login count,
    // so the sign-in isn't locked.
    await phone.data("POST /auth/login", phone.credentials());
  });

  test.each([
    ["", "200"],
    [" with an authenticator, whose wrong codes count, too", "429 MOBILE_LOGIN_LOCKED"],
  ])("after ten wrong passwords, a new one signs in%s: %s", async (authenticator, outcome) => {
    // Only the enabling date is set. That is enough for the account to count as having an
    // authenticator, and no code is entered in this test.
    const { account, phone } = await api.signedIn(
      authenticator ? { totp: { enabledAt: new Date() } } : {},
    );
    loadTestSettings({ ...api.env, MOBILE_RATE_DISABLE: "" });
    const signIn = (password: string) =>
      phone.outcome("POST /auth/login", { ...phone.credentials(), password });
    const change = { currentPassword: "wrong", newPassword: `${NEW_PASSWORD}!` };
    await times(10, () => phone.outcome("PUT /auth/password", change));
    // One after the other, so that the wrong passwords add up in a fixed order.
    for (let typo = 1; typo <= 10; typo += 1) await signIn("wrong");
    // login() itself would answer MOBILE_LOGIN_LOCKED, so this refusal comes from the limits
    // around it.
    expect(await signIn(PASSWORD)).toBe("429 MOBILE_RATE_LIMITED");

    await phone.data("POST /auth/password/forgot", phone.login);
    const token = await phone.mailed(/#t=([\w-]+)/u);
    await phone.data("POST /auth/password/reset", { token, newPassword: NEW_PASSWORD });
    // The reset forgets the wrong-password tries in both cases, but clears the address's lock only
    // without an authenticator. With one, the ten typos still count.
    expect(await signIn(NEW_PASSWORD)).toBe(outcome);
    expect(await RateLimitHits.findById(`mob:wrongpw:${String(account._id)}`)).toBeNull();
  });

  test("only the newest reset link works, once, and a refused password doesn't spend it", async () => {
    const { phone } = await api.signedIn();
    const link = () =>
      phone
        .data("POST /auth/password/forgot", phone.login)
        .then(() => phone.mailed(/#t=([\w-]+)/u));
    const reset = (token: string, newPassword: string) =>
      phone.outcome("POST /auth/password/reset", { token, newPassword });
    // The elements are awaited in order, so the second link is the newer one and makes the first
    // useless.
    const [older, token] = [await link(), await link()];
    // The order matters: the two refused passwords come before the accepted one and show that the
    // link survives them. The last call shows that success spends it.
    expect([
      await reset(older, NEW_PASSWORD),
      await reset(token, "short"),
      await reset(token, PASSWORD),
      await reset(token, NEW_PASSWORD),
      await reset(token, `${NEW_PASSWORD}!`),
    ]).toEqual([
      "400 MOBILE_RESET_INVALID",
      "400 PASSWORD_TOO_SHORT",
      "400 MOBILE_PASSWORD_REUSED",
      "200",
      "400 MOBILE_RESET_INVALID",
    ]);
    expect(await phone.outcome("GET /me")).toBe("401 MOBILE_SESSION_REVOKED");
  });

  test("somebody who works their notice is an employee until the day after the last one", async () => {
    const { account, phone } = await api.signedIn();
    // Yesterday, today and in 25 days. Somebody whose last day is today still counts as active.
    for (const dateOfLeaving of [-1, 0, 25].map((days) => addDays(clock.today(), days))) {
      const company = await makeCompany({ agentId: (await makeUser())._id });
      const employee = await makeEmployee(company, { leavingDetails: { dateOfLeaving } });
      await makeLink({
        accountId: account._id,
        companyId: company._id,
        employeeId: employee._id,
        linkedAt: new Date(dateOfLeaving),
      });
    }
    const { links, companies } = await phone.data<MeView>("GET /me");
    // The link of the person who has left was created first but is expected last.
    expect(links.map(({ employee }) => employee?.state)).toEqual(["active", "active", "left"]);
    expect(companies.map(({ section }) => section)).toEqual(["current", "current", "previous"]);
  });

  test("a company is a former one once every job there has ended, and not while an Owner waits", async () => {
    const { account, phone } = await api.signedIn();
    const left = { leavingDetails: { dateOfLeaving: addDays(clock.today(), -1) } };
    // Points to an employee who doesn't exist.
    const unreadable = { employeeId: new Types.ObjectId() };
    const waitingOwner = { role: "owner", status: "pending_admin" } as const;
    // Makes a new company with one link for each job, plus an optional further link, and reads its
    // section from GET /me. The companies pile up on one account, so the right one is found by its
    // id.
    const sectionWith = async (jobs: object[], link?: Partial<MobileLink>) => {
      const company = await makeCompany({ agentId: (await makeUser())._id });
      const ofLink = { accountId: account._id, companyId: company._id };
      for (const job of jobs) {
        await makeLink({ ...ofLink, employeeId: (await makeEmployee(company, job))._id });
      }
      if (link) await makeLink({ ...ofLink, ...link });
      const { companies } = await phone.data<MeView>("GET /me");
      return companies.find(({ companyId }) => companyId === company.id)?.section;
    };
    // One job that goes on keeps the company current, and so does a job whose employee can't be
    // found. A waiting Owner keeps it current only if there is no ended job beside it.
    expect([
      await sectionWith([left, {}]),
      await sectionWith([left, left]),
      await sectionWith([left], unreadable),
      await sectionWith([], waitingOwner),
      await sectionWith([left], waitingOwner),
    ]).toEqual(["current", "previous", "current", "current", "previous"]);
  });

  test("a new address counts once its code is entered; the language also reaches the device", async () => {
    const { device, phone } = await api.signedIn();
    const { challengeId } = await phone.data(
      "POST /me/email-change",
      { newEmail: " New@Example.com" },
      await phone.stepUp("email_change"),
    );
    const answer = { challengeId, code: await phone.mailed(undefined, "new@example.com") };
    const other = (await api.signedIn()).phone;
    // The code is right but belongs to another account. The refusal must not spend it, because its
    // owner uses it below.
    expect(await other.outcome("POST /me/email-change/verify", answer)).toBe(
      "400 MOBILE_OTP_INVALID",
    );
    // A phone that didn't get the first answer asks for it.
    const openChanges = () =>
      Promise.all([phone, other].map((one) => one.data("GET /me/email-change")));
    const none = { challengeId: null, email: null };
    expect(await openChanges()).toEqual([{ challengeId, email: "new@example.com" }, none]);
    await phone.data("POST /me/email-change/verify", answer);
    expect(await openChanges()).toEqual([none, none]);
    const { account } = await phone.data<{ account: object }>("PATCH /me", {
      locale: "tr",
      notificationPrefs: { chat_message: false, "a b": true, text: "no" },
    });
    // The preferences are compared in full, so the key with a blank and the value that isn't a
    // boolean must both have been dropped.
    expect(account).toEqual(
      expect.objectContaining({
        email: "new@example.com",
        locale: "tr",
        notificationPrefs: { chat_message: false },
      }),
    );
    expect(await MobileDevices.findById(device._id).lean()).toMatchObject({ locale: "tr" });

    // The answer to a change can get lost, so the phone repeats its language with each registration.
    const registration = { provider: "fcm", token: "push-token" };
    // The second case relies on the first: a registration without a language leaves the stored
    // "en" alone.
    for (const [locale, stored] of [
      ["en", "en"],
      [undefined, "en"],
    ]) {
      await phone.data("PUT /me/devices/current/push", { ...registration, locale });
      expect(await MobileDevices.findById(device._id).lean()).toMatchObject({ locale: stored });
    }
  });

  test("a phone that another process has just signed out can't register for pushes", async () => {
    const { device, phone } = await api.signedIn();
    // From here on, this process remembers the session.
    await phone.data("GET /me");
    // Revokes the device past the API, so the remembered session still looks valid and the
    // registration has to notice by itself.
    await MobileDevices.updateOne({ _id: device._id }, { revokedAt: new Date() });
    const registration = { provider: "fcm", token: "push-token" };
    expect(await phone.outcome("PUT /me/devices/current/push", registration)).toBe(
      "401 MOBILE_SESSION_REVOKED",
    );
  });
});

describe("the authenticator", () => {
  test("matches the test vectors of RFC 4226, and accepts each step once", () => {
    const secret = Buffer.from("12345678901234567890");
    // Secrets are also read in lower case.
    expect(fromBase32(toBase32(secret).toLowerCase())).toEqual(secret);
    expect([0, 1, 9].map((counter) => hotp(secret, counter))).toEqual([
      "755224",
      "287082",
      "520489",
    ]);
    // The code belongs to step 1. At step 2 it is accepted and its step returned. It is refused if
    // step 1 was the last one used, and at step 3 it is too old.
    expect([
      checkCode(secret, "287082", undefined, 2),
      checkCode(secret, "287082", 1, 2),
      checkCode(secret, "287082", undefined, 3),
    ]).toEqual([1, null, null]);
  });

  test("guards the sign-in and the employer area; a backup code works once", async () => {
    const { account, phone } = await api.signedIn();
    const company = await makeCompany({ agentId: (await makeUser())._id });
    const link = await makeLink({ accountId: account._id, companyId: company._id, role: "owner" });
    const home = `GET /companies/${String(link._id)}/home`;
    // Enabling starts a new session that counts as confirmed by the authenticator, so the employer
    // area opens at once.
    await phone.enableAuthenticator();
    expect(await phone.outcome(home)).toBe("200");
    await phone.keepTokens("PUT /auth/password", {
      currentPassword: PASSWORD,
      newPassword: NEW_PASSWORD,
    });
    // The session that follows a password change lacks this confirmation.
    expect(await phone.outcome(home)).toBe("403 MOBILE_MFA_REQUIRED");
    const [code = ""] = phone.backupCodes;
    // Without a challenge id, the endpoint confirms the current session. Backup codes are accepted
    // in lower case.
    await phone.keepTokens("POST /auth/totp/verify", { code: code.toLowerCase() });
    expect(await phone.outcome(home)).toBe("200");

    const { challengeId } = await phone.data("POST /auth/login", {
      ...phone.credentials(),
      password: NEW_PASSWORD,
    });
    // The backup code was spent above, so each of these is wrong. The success above cleared the
    // count and the password's try was returned, so all ten tries are available: 10 wrong and 20
    // locked make 30.
    const outcomes = await times(30, () =>
      phone.outcome("POST /auth/totp/verify", { challengeId, code }),
    );
    expect([
      countOf(outcomes, "400 MOBILE_TOTP_WRONG"),
      countOf(outcomes, "429 MOBILE_LOGIN_LOCKED"),
    ]).toEqual([10, 20]);
  });
});
