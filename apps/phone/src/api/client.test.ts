/** The session rules, against a scripted transport: the real service can't be made to answer in these orders. */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { TRANSLATORS } from "../i18n/translate";
import { errorText } from "../lib/errorText";
import { endSession } from "../session/endSession";
import { forgetKept, keep, peekKept } from "../session/keptWork";
import { clearAccessToken, getAccessToken, getEpoch, setAccessToken } from "../session/session";
import { hasPin, markSignedIn } from "../session/store";
import { ApiError, errorOf } from "./apiError";
import { changePassword, logout } from "./auth";
import { authEvents } from "./authEvents";
import { deleteAccount, getMe } from "./me";
import { type ApiRequest, setMockAdapter } from "./transport";

/**
 * Made by `vi.hoisted` because the `vi.mock` factories run before the rest of this module, when an
 * ordinary constant wouldn't be set yet.
 */
const device = vi.hoisted(() => ({ stored: new Map<string, string>(), isUnreadable: false }));

vi.mock("react-native", () => ({}));
vi.mock("expo-crypto", () => ({ randomUUID: () => "install" }));
vi.mock("./buildConfig", () => ({}));
vi.mock("../device/deviceInfo", () => ({}));
// Both stores share one map, so a look at `stored` shows all that is left on the phone. A locked
// store rejects, which is not the same as an absent key, which resolves with null.
vi.mock("../device/secrets", () => ({
  secrets: {
    read: (key: string) =>
      device.isUnreadable
        ? Promise.reject(new Error("locked"))
        : Promise.resolve(device.stored.get(key) ?? null),
    write: async (key: string, value: string) => device.stored.set(key, value),
    remove: async (key: string) => device.stored.delete(key),
  },
}));
vi.mock("@react-native-async-storage/async-storage", () => ({
  default: {
    getItem: async (key: string) => device.stored.get(key) ?? null,
    setItem: async (key: string, value: string) => device.stored.set(key, value),
    removeItem: async (key: string) => device.stored.delete(key),
  },
}));

/**
 * Without a status the error stands for a missing response; with one it is an answer from the
 * server.
 */
const refuse = (status?: number, code?: string) => Promise.reject(new ApiError({ status, code }));
const expired = () => refuse(401, "MOBILE_TOKEN_EXPIRED");
const renewed = async () => ({ tokens: { accessToken: "new", refreshToken: "refresh-2" } });
/**
 * Refuses the "old" token that each test starts with, so a call succeeds only once a refresh has
 * stored "new".
 */
const onlyNewToken = ({ accessToken }: ApiRequest) =>
  accessToken === "new" ? Promise.resolve("ok") : expired();

/**
 * A promise that the test settles by hand, to fix what happens while a response is outstanding.
 * `release` is assigned before `held` returns, because a promise runs its executor at once.
 */
function held<Value>() {
  let release!: (value: Value) => void;
  const promise = new Promise<Value>((resolve) => {
    release = resolve;
  });
  return { promise, release };
}

let sent: string[];
let signOuts: number;
authEvents.on("signedOut", () => signOuts++);

/** By the last segment of the path. */
function serve(handlers: Record<string, (request: ApiRequest) => Promise<unknown>>): void {
  // The name is noted before the handler runs, so a request that is still waiting already counts
  // as sent. A path without a handler gets undefined as its data.
  setMockAdapter(async (request) => {
    const name = request.route.path.split("/").at(-1) ?? "";
    sent.push(name);
    return { data: await handlers[name]?.(request) };
  });
}

beforeEach(async () => {
  device.isUnreadable = false;
  await endSession();
  // Reset after `endSession`, so that nothing from the clean-up is counted in the test.
  [sent, signOuts] = [[], 0];
  device.stored.set("qv.refreshToken", "refresh-1").set("qv.pinHash", "digest");
  setAccessToken({ accessToken: "old" });
  await markSignedIn();
});

describe("a 401", () => {
  // Both calls get a 401 for "old". The second has to join the refresh of the first, as a refresh
  // of its own would show up as a second entry.
  test("makes simultaneous calls share one refresh", async () => {
    serve({ me: onlyNewToken, refresh: renewed });
    expect(await Promise.all([getMe(), getMe()])).toEqual(["ok", "ok"]);
    expect(sent.filter((name) => name === "refresh")).toHaveLength(1);
    expect(device.stored.get("qv.refreshToken")).toBe("refresh-2");
  });

  // Columns: the answer to `me`, the answer to the refresh, the requests expected in order, and
  // whether the session ends. Only a refusal of the session ends it; a refresh with an unclear
  // outcome doesn't. The refused retry stops after the second `me`, because `attempt` refreshes
  // once per call.
  test.each([
    ["a refresh without a response", expired, () => refuse(), "me refresh", false],
    ["a refresh answered 503", expired, () => refuse(503), "me refresh", false],
    ["a refresh without tokens", expired, async () => ({}), "me refresh", false],
    ["a refused refresh", expired, () => refuse(401), "me refresh", true],
    ["a refused retry", expired, renewed, "me refresh me", true],
    ["a revoked session", () => refuse(401, "MOBILE_SESSION_REVOKED"), renewed, "me", true],
    ["a spent step-up token", () => refuse(401, "MOBILE_STEPUP_USED"), renewed, "me", false],
  ])("%s", async (_, me, refresh, requests, isSignedOut) => {
    serve({ me, refresh });
    // The status stays 401 even if the refresh got a 503: `renewSession` throws the first error
    // again, with `sessionUnknown` added.
    expect(await deleteAccount().send("step-up").catch(errorOf)).toMatchObject({ status: 401 });
    expect(sent.join(" ")).toBe(requests);
    // The event and the wiping of the device belong together, so both are compared with the same
    // flag.
    expect([signOuts > 0, !device.stored.has("qv.pinHash")]).toEqual([isSignedOut, isSignedOut]);
  });

  // The error is still a 401 here. Its `sessionUnknown` has to decide the text, or the person
  // would read that the session is over.
  test.each([
    ["without a response", undefined, "common.networkError"],
    ["answered 503", 503, "common.somethingWrong"],
  ] as const)("after a refresh %s isn't called the end of the session", async (_, status, key) => {
    serve({ me: expired, refresh: () => refuse(status) });
    const t = TRANSLATORS.en;
    expect(await getMe().catch((error: unknown) => errorText(error, t))).toBe(t(key));
  });

  // The locked store comes first, because the absent token ends the session. A failed read has no
  // status, so `renewSession` takes it as unknown and not as a refusal.
  test("signs out if the refresh token is absent, but not if it is unreadable", async () => {
    serve({ me: expired });
    device.stored.delete("qv.refreshToken");
    device.isUnreadable = true;
    await getMe().catch(errorOf);
    expect(signOuts).toBe(0);
    device.isUnreadable = false;
    await getMe().catch(errorOf);
    expect(signOuts).toBe(1);
  });

  test("for a token that a password change is replacing is retried", async () => {
    const change = held<unknown>();
    serve({
      password: () => change.promise,
      me: async ({ accessToken }) =>
        accessToken === "new" ? "ok" : refuse(401, "MOBILE_SESSION_REVOKED"),
    });
    const [changing, reading] = [changePassword("a", "b"), getMe()];
    // Gives `getMe` time to receive its 401 while the password change is still open. It then waits
    // for `tokenReplacement`, finds a newer token and tries again. Without that wait the revoked
    // code would sign the person out.
    await new Promise(setImmediate);
    change.release(await renewed());
    await changing;
    expect([await reading, signOuts]).toEqual(["ok", 0]);
  });
});

test("a refresh that ends after a sign-out stores nothing", async () => {
  const response = held<unknown>();
  serve({ me: expired, refresh: () => response.promise });
  const reading = getMe().catch(errorOf);
  // The sign-out has to fall between the sending of the refresh and its answer, so the test waits
  // until the refresh is out.
  await expect.poll(() => sent).toContain("refresh");
  await endSession();
  response.release(await renewed());
  await reading;
  // No event either: `attempt` sees that the epoch has changed and throws, without signing out a
  // second time.
  expect([getAccessToken(), device.stored.get("qv.refreshToken"), signOuts]).toEqual([
    null,
    undefined,
    0,
  ]);
});

test("a sign-out renews a dead token first, and wipes whatever the server says", async () => {
  // An expiry of 1 is long past, so the token is known to be dead before anything is sent.
  setAccessToken({ accessToken: "old", accessExpiresAt: 1 });
  const tokens: unknown[] = [];
  serve({ refresh: renewed, logout: ({ accessToken }) => (tokens.push(accessToken), expired()) });
  await logout();
  // The logout is answered with a 401 and still goes out once. A sign-out that the person asked
  // for emits no event.
  expect([sent, tokens, signOuts]).toEqual([["refresh", "logout"], ["new"], 0]);
  expect([...device.stored.keys()].filter((key) => key !== "qv.installId")).toEqual([]);
});

test("a renewal keeps its id until it is answered", async () => {
  const renewals: unknown[] = [];
  const answers = [() => refuse(), () => refuse(502), renewed, renewed];
  serve({
    me: onlyNewToken,
    refresh: ({ body }) => {
      renewals.push(body);
      // The body was pushed just before, so the first refresh takes answer 0. The first two go
      // wrong and the third succeeds.
      return answers[renewals.length - 1]?.() ?? refuse();
    },
  });
  await getMe().catch(errorOf);
  await getMe().catch(errorOf);
  await getMe();
  const [first] = renewals;
  expect(first).toMatchObject({ refreshToken: "refresh-1", renewalId: expect.any(String) });
  // All three carry the same token and id, since neither a missing response nor a 502 tells
  // whether the renewal took place.
  expect(renewals).toEqual([first, first, first]);
  // Without this, the "new" token would be accepted and no fourth refresh would follow.
  clearAccessToken();
  await getMe();
  expect(renewals.at(-1)).toMatchObject({ refreshToken: "refresh-2" });
});

// The middle key is a part of the first, marked by the second colon. The last one begins with the
// same text but belongs to another form, so a plain comparison of beginnings would forget too
// much.
test("typed work is forgotten with its parts, and not with another's", () => {
  const keys = ["form:change:", "form:change::employee", "form:change:E1"];
  for (const key of keys) keep(key, "typed", getEpoch());
  forgetKept("form:change:");
  expect(keys.map(peekKept)).toEqual([undefined, undefined, "typed"]);
});

test("a sign-out forgets typed work, also what a late answer would keep", async () => {
  const epoch = getEpoch();
  keep("reply:1", "My new address is", epoch);
  // Shows that `keep` works with the current epoch. Otherwise the last expectation would also pass
  // if nothing were ever kept.
  expect(peekKept("reply:1")).toBe("My new address is");
  await endSession();
  keep("reply:1", "My new address is", epoch);
  expect(peekKept("reply:1")).toBeUndefined();
});

test("an unreadable store counts as having a PIN", async () => {
  // With the PIN gone, the true below can come only from the failed read.
  device.stored.delete("qv.pinHash");
  expect(await hasPin()).toBe(false);
  device.isUnreadable = true;
  expect(await hasPin()).toBe(true);
});

// A known code outranks the status: a 400 can mean an expired session, and a 403 can ask for a
// second factor. The server's own message isn't shown, and a text passed by the caller for a code
// is used for it.
test.each([
  [{}, "common.networkError"],
  [{ status: 400, code: "MOBILE_UNAUTHORIZED" }, "common.sessionExpired"],
  [{ status: 403 }, "common.noPermission"],
  [{ status: 403, code: "MOBILE_MFA_REQUIRED" }, "auth.employerIntro"],
  [{ status: 404 }, "common.notFound"],
  [{ status: 429, code: "MOBILE_RATE_LIMITED" }, "payslips.tooManyTries"],
  [{ status: 500, message: "Stack trace" }, "common.somethingWrong"],
  [{ status: 403, code: "OWN" }, "common.ok"],
] as const)("errorText of %j is %s", (record, key) => {
  const t = TRANSLATORS.tr;
  expect(errorText(new ApiError(record), t, { OWN: t("common.ok") })).toBe(t(key));
});
