import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeUser, PASSWORD, signedIn } from "../../../test/people.ts";
import { RateLimitHits } from "../../records/core/rateLimitHits.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi({ DATABASE_TIMEOUT_MS: "30000" });
});
afterAll(() => api.stop());
beforeEach(() => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

const TOO_MANY_SIGN_INS = {
  success: false,
  message: "Login rate limit aşıldı - 15 dakikada 10 istek",
  retryAfter: 900,
};

/** Signs in from `address`, as the local proxy forwards it. Returns the status, and the code of a refusal. */
const doorOf = (address: string) => async (email: string | undefined, password: string) => {
  const headers = { "x-forwarded-for": address };
  const answer = await api.call("POST", "/auth/login", { body: { email, password }, headers });
  if (answer.status === 429) expect(answer.body).toEqual(TOO_MANY_SIGN_INS);
  return String(answer.status === 200 ? (answer.body.code ?? "in") : answer.status);
};
const times = (count: number, act: (index: number) => Promise<string>) =>
  Promise.all(Array.from({ length: count }, (_, index) => act(index)));
const same = (count: number, outcome: string) => Array.from({ length: count }, () => outcome);

test("fifty people behind one address sign in at once, and guesses at strangers' accounts stop there", async () => {
  const signIn = doorOf("203.0.113.50");
  const office = await Promise.all(Array.from({ length: 50 }, () => makeUser()));
  const emails = office.map(({ email }) => email);
  expect(await times(50, (n) => signIn(emails[n], PASSWORD))).toEqual(same(50, "in"));

  const guesses = await times(12, (n) => signIn(`stranger-${n}@example.com`, "a guess"));
  expect(guesses.toSorted()).toEqual([...same(2, "429"), ...same(10, "LOGIN_FAILED")]);
  const newcomer = await makeUser();
  expect(await signIn(newcomer.email, PASSWORD)).toBe("429");
  expect(await doorOf("203.0.113.51")(newcomer.email, PASSWORD)).toBe("in");

  // The office isn't locked out, but a guess at its accounts counts for each of them.
  const [ann = "", bob = ""] = emails;
  expect(await times(9, () => signIn(` ${ann.toUpperCase()} `, PASSWORD))).toEqual(same(9, "in"));
  expect(await signIn(ann, PASSWORD)).toBe("429");
  expect(await signIn(bob, PASSWORD)).toBe("in");
});

test("typing errors of people who belong there lock nobody else out", async () => {
  const signIn = doorOf("203.0.113.60");
  const [ann, bob] = await Promise.all([makeUser(), makeUser()]);
  expect(await signIn(ann.email, PASSWORD)).toBe("in");
  expect(await times(9, () => signIn(ann.email, "a typo"))).toEqual(same(9, "LOGIN_FAILED"));
  expect(await signIn(bob.email, PASSWORD)).toBe("in");

  // After 30 days without a sign-in, an account is a stranger there again.
  await RateLimitHits.updateMany({ _id: /^signed-in:203\.0\.113\.60:/u }, { resetAt: new Date(0) });
  const { _id } = await RateLimitHits.findOne({ _id: "login:203.0.113.60" }).orFail();
  const hits = async () => (await RateLimitHits.findById(_id))?.hits;
  expect(await hits()).toBe(0);
  expect(await signIn(bob.email, "a typo")).toBe("LOGIN_FAILED");
  expect(await hits()).toBe(1);
});

test("newcomers who mistype lock nobody out, and take back only their own failures", async () => {
  const address = "203.0.113.80";
  const signIn = doorOf(address);
  const [ann, ...others] = await Promise.all(Array.from({ length: 14 }, () => makeUser()));
  const hits = async () => {
    const ids = ["auth", "login"].map((limit) => `${limit}:${address}`);
    return (await RateLimitHits.find({ _id: { $in: ids } })).map((row) => row.hits);
  };
  const mistype = (email: string | undefined) => signIn(email, "a typo");
  await times(2, () => mistype("stranger@example.com"));
  for (const { email } of others) {
    expect([await mistype(email), await signIn(email, PASSWORD)]).toEqual(["LOGIN_FAILED", "in"]);
  }
  expect(await hits()).toEqual([2, 2]);

  // Failures of an earlier window aren't in the present count.
  await mistype(ann?.email);
  await RateLimitHits.updateMany({ _id: /:203\.0\.113\.80$/u }, { resetAt: new Date(0) });
  await times(3, () => mistype("stranger@example.com"));
  expect(await signIn(ann?.email, PASSWORD)).toBe("in");
  expect(await hits()).toEqual([3, 3]);
});

test("a registration whose form is refused counts", async () => {
  const headers = { "x-forwarded-for": "203.0.113.90" };
  const body = { email: "new@example.com", password: "short", type: "agent" };
  const register = async () =>
    String((await api.call("POST", "/auth/register", { body, headers })).status);
  expect((await times(21, register)).toSorted()).toEqual([...same(20, "400"), "429"]);
});

test("sign-ins share the 20 requests of their address to /auth, and a success takes its hit back there too", async () => {
  const headers = { "x-forwarded-for": "203.0.113.70" };
  const { token, user } = await signedIn("agent");
  const ask = (own: string) => async () =>
    String((await api.call("GET", "/auth/me", { headers, token: own })).status);
  const signIn = doorOf("203.0.113.70");
  expect(await signIn(user.email, PASSWORD)).toBe("in");
  expect(await times(4, (n) => signIn(`stranger-${n}@example.com`, "a guess"))).toEqual(
    same(4, "LOGIN_FAILED"),
  );
  const forged = await times(18, ask("forged"));
  expect(forged.toSorted()).toEqual([...same(16, "401"), ...same(2, "429")]);

  // Whoever is signed in counts alone, and can sign in again.
  expect(await times(20, ask(token))).toEqual(same(20, "200"));
  expect(await ask(token)()).toBe("429");
  expect(await signIn(user.email, PASSWORD)).toBe("in");
});
