/*
 * Tests how the request layer renews a session, using the real store and a stubbed `fetch`. The
 * stub plays both the ordinary endpoints and the refresh route, and counts the refreshes. Each
 * case then compares that count and the token left in the store.
 */
import type { AdminView } from "@quorvex/contracts/api/admin/shared";
import { afterEach, expect, test, vi } from "vitest";
import { authApi } from "../session/authApi.ts";
import { setCredentials } from "../session/authSlice.ts";
import { createStore } from "../state/store.ts";

// Both the request layer and the refresh read this base, so one mock covers them.
vi.mock("./address.ts", () => ({ API_BASE: "http://api.test" }));
afterEach(() => void vi.unstubAllGlobals());

const user = { _id: "1" } as AdminView;
/**
 * A function, because a response body can be read only once and each call needs a fresh one.
 */
const renewed = () => Response.json({ data: { accessToken: "new", user } });
const refused = (status: number, code: string) => () =>
  Response.json({ error: { code } }, { status });
const RACE = refused(401, "REFRESH_RACE");

/** A signed-in store. Its token is answered with `status`, and refreshes get `refreshAnswers` in turn. */
function setUp(refreshAnswers: (() => Response)[], status = 401, newTokenWorks = true) {
  const seen = { refreshes: 0 };
  vi.stubGlobal("fetch", async (request: Request | string) => {
    // The refresh calls `fetch` with a string, while `fetchBaseQuery` passes a `Request`. That
    // difference tells them apart here. The counter also picks the next prepared answer.
    if (typeof request === "string") return refreshAnswers[seen.refreshes++]?.();
    const isAccepted = newTokenWorks && request.headers.get("Authorization") === "Bearer new";
    return isAccepted ? Response.json({ data: { user } }) : refused(status, "REFUSED")();
  });
  const store = createStore();
  store.dispatch(setCredentials({ accessToken: "old", user }));
  // Logout merely serves as a request that needs a token.
  return { store, seen, send: () => store.dispatch(authApi.endpoints.logout.initiate()) };
}

// All three carry the old token and get a 401, yet one prepared answer is enough because they wait
// for the same refresh.
test("three refused requests share one refresh and are sent again", async () => {
  const { seen, send } = setUp([renewed]);
  const results = await Promise.all([send(), send(), send()]);
  expect(results.map(({ error }) => error)).toEqual([undefined, undefined, undefined]);
  expect(seen.refreshes).toBe(1);
});

// The columns are name, set-up, expected refreshes and final token. `bind` delays the set-up until
// the test runs. After two lost races the third answer is never requested, since a race is retried
// once, and the token becomes null. A second 401 keeps the new token: the repeated request causes
// no further refresh.
test.each([
  ["a lost race, then success", setUp.bind(null, [RACE, renewed]), 2, "new"],
  ["two lost races", setUp.bind(null, [RACE, RACE, renewed]), 2, null],
  ["a rate limit", setUp.bind(null, [refused(429, "RATE_LIMITED")]), 1, null],
  ["a success without a token", setUp.bind(null, [() => Response.json({ data: {} })]), 1, null],
  ["a second 401", setUp.bind(null, [renewed, renewed], 401, false), 1, "new"],
  ["a 423", setUp.bind(null, [renewed], 423), 0, "old"],
])("%s", async (_name, start, refreshes, token) => {
  const { store, seen, send } = start();
  await send();
  expect([seen.refreshes, store.getState().auth.accessToken]).toEqual([refreshes, token]);
});

test("the cache is emptied when a refresh brings another administrator", async () => {
  const { store } = setUp([renewed]);
  await store.dispatch(authApi.endpoints.me.initiate());
  const cached = () => Object.keys(store.getState().api.queries).length;
  // The old token was refused and renewed on the way, but for the same administrator, so the entry
  // survived.
  expect(cached()).toBe(1);
  store.dispatch(setCredentials({ user: { ...user, _id: "2" } }));
  expect(cached()).toBe(0);
});
