/*
 * Tests the defences against scanners and the rate limits through real HTTP requests. Most tests
 * call the whole test API, while those for the sign-in and reset-mail limits use a small Express
 * app with only these limiters. Blocked addresses, counters and settings outlive a single test, so
 * the tests choose separate client addresses or clear what they changed. One test disconnects the
 * database and must reconnect it for those that follow.
 */
import express from "express";
import mongoose from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { type ListeningServer, listen } from "../../platform/requests/httpServer.ts";
import { RateLimitHits } from "../../records/core/rateLimitHits.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { signedIn } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { MongoRateStore } from "./mongoRateStore.ts";
import { blockedIPs, isSuspiciousUserAgent, suspiciousIPs } from "./probeDefence.ts";
import { authLimiter, passwordForgotLimiter } from "./rateLimits.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
// Keeps the output quiet. The reset-mail test also reads its log lines from the `console.warn` spy
// set here.
beforeEach(() => {
  for (const level of ["info", "log", "warn"] as const) {
    vi.spyOn(console, level).mockImplementation(() => {});
  }
});

/** The headers with which the local proxy forwards a client's request. */
const from = (address: string, agent = "Quorvex-Desktop") => ({
  headers: { "x-forwarded-for": address, "user-agent": agent },
});
/**
 * Bot requests and bait paths must both get exactly this body, so that a scanner can't tell them
 * from a path that doesn't exist.
 */
const DECOY = {
  error: "Not Found",
  message: "The requested resource was not found on this server.",
  status: 404,
};

describe("scanners", () => {
  // A tool's name must stand as a word of its own: `curling-club` contains "curl" and is still no
  // bot. An empty agent isn't one either.
  test.each([
    ["curl/8.4.0", true],
    ["Mozilla/5.0 (compatible; Googlebot/2.1; +http://example.com)", true],
    ["python-requests/2.31", true],
    ["Mozilla/5.0 (Windows NT 10.0) Chrome/138 Electron/45 Safari/537.36", false],
    ["curling-club/1.0", false],
    ["", false],
  ])("%j is a bot: %s", (agent, isBot) => {
    expect(isSuspiciousUserAgent(agent)).toBe(isBot);
  });

  test("bots and probes count together until their address is blocked, and nobody else's", async () => {
    // Even numbers ask for a PHP page with a normal agent, odd ones for a real path with a bot's
    // agent. Both come from one address, so the test covers both ways of being counted.
    const probe = (n: number) =>
      n % 2 === 0
        ? api.call("GET", "/index.PHP", from("203.0.113.1"))
        : api.call("GET", "/health-check", from("203.0.113.1", "curl/8.4.0"));
    expect(await probe(0)).toMatchObject({ status: 403, body: { code: "FORBIDDEN" } });
    expect(await probe(1)).toMatchObject({ status: 404, body: DECOY });
    // Requests 0 and 1 have been sent above, so this makes twenty in all, ten of each kind.
    for (let n = 2; n < 20; n += 1) await probe(n);
    const blocked = await api.call("GET", "/health-check", from("203.0.113.1"));
    expect(blocked).toMatchObject({ status: 403, body: { code: "IP_BLOCKED" } });
    expect((await api.call("GET", "/health-check", from("203.0.113.2"))).status).toBe(200);

    // The value is the time at which the block ends. Setting it to now lets the next request
    // through without waiting.
    blockedIPs.set("203.0.113.1", Date.now());
    expect((await api.call("GET", "/health-check", from("203.0.113.1"))).status).toBe(200);
  });

  test("our own processes are neither counted nor blocked", async () => {
    // A call without a forwarded address comes from loopback, so this blocks the test's own
    // address for a minute.
    blockedIPs.set("127.0.0.1", Date.now() + 60_000);
    const { body, headers } = await api.call("GET", "/internal/mobile");
    expect(body.code).not.toBe("IP_BLOCKED");
    expect(headers.get("ratelimit-limit")).toBeNull();
    // The same address is refused here, so the exemption belongs to the internal route and not to
    // loopback as such.
    expect((await api.call("GET", "/health-check")).status).toBe(403);
    // The bait test calls from loopback, too, and would get 403 in place of the decoy if this
    // block stayed.
    blockedIPs.clear();
  });

  test("bait answers as if nothing were there, and counts no probe", async () => {
    // Earlier probes are recorded here. Only from an empty map does a size of 0 at the end prove
    // that bait adds nothing.
    suspiciousIPs.clear();
    for (const path of ["/WP-ADMIN", "/admin/", "/.env.local", "/files/config-backup", "/latest"]) {
      expect(await api.call("GET", path)).toMatchObject({ status: 404, body: DECOY });
    }
    expect(suspiciousIPs.size).toBe(0);
    // This path contains the bait word "config" but must answer, so its route has to stay ahead of
    // the honeypot.
    expect((await api.call("GET", "/tax-config/26-27")).status).toBe(200);
  });
});

describe("limits by client address", () => {
  let server: ListeningServer;
  beforeAll(async () => {
    // Express believes `x-forwarded-for` only from a trusted proxy. Trusting loopback lets each
    // test choose its client address.
    const app = express().set("trust proxy", "loopback");
    const auth = express.Router();
    auth.get("/me", (_req, res) => void res.json({}));
    auth.post("/password/forgot", passwordForgotLimiter, (_req, res) => void res.json({}));
    app.use("/auth", authLimiter, auth);
    server = await listen(app, 0, "127.0.0.1");
  });
  afterAll(() => server.stop());

  // Sends all requests at once. Their answers come in no fixed order, so the statuses are sorted,
  // which puts each 200 before each 429.
  const statuses = async (times: number, call: string, address?: string) => {
    const [method, path] = call.split(" ");
    const ask = () =>
      fetch(`http://127.0.0.1:${server.port}/auth${path}`, {
        method,
        ...(address && { headers: { "x-forwarded-for": address } }),
      });
    const answers = await Promise.all(Array.from({ length: times }, ask));
    return answers.map(({ status }) => status).toSorted((a, b) => a - b);
  };
  // The sorted statuses to expect: `refusedFrom(22, 20)` is twenty times 200 and then twice 429.
  const refusedFrom = (times: number, limit: number) =>
    Array.from({ length: times }, (_, n) => (n < limit ? 200 : 429));

  // Parallel requests would slip past a counter that reads and writes in two steps.
  test("20 requests of one address in a window, also when all come at once", async () => {
    expect(await statuses(22, "GET /me", "203.0.113.10")).toEqual(refusedFrom(22, 20));
    expect(await statuses(1, "GET /me", "203.0.113.11")).toEqual([200]);
  });

  test("users behind a proxy that hides them are not counted as one", async () => {
    // Without the header, the limiter sees only the loopback address. All 22 pass, although the
    // limit for one address is 20.
    expect(await statuses(22, "GET /me")).toEqual(refusedFrom(22, 22));
  });

  test("reset mails have a limit of their own", async () => {
    const call = "POST /password/forgot";
    expect(await statuses(12, call, "203.0.113.12")).toEqual(refusedFrom(12, 10));
    // `authLimiter` runs before this route as well, but no row under its prefix means that it
    // didn't count these requests.
    expect(await RateLimitHits.findById("auth:203.0.113.12")).toBeNull();
    // Of the refused ones, only the first is logged: a flood would fill the disk.
    const logged = vi
      .mocked(console.warn)
      .mock.calls.filter((line) => String(line).includes("203.0.113.12"));
    expect(logged).toHaveLength(1);
  });

  test("a window that has ended starts again, although its row is still there", async () => {
    // The window ended a millisecond ago. With its 500 hits still valid, the request would be
    // refused; instead the count restarts at 1.
    const resetAt = new Date(Date.now() - 1);
    await RateLimitHits.create({ _id: "auth:203.0.113.13", hits: 500, resetAt });
    expect(await statuses(1, "GET /me", "203.0.113.13")).toEqual([200]);
    expect(await RateLimitHits.findById("auth:203.0.113.13")).toMatchObject({ hits: 1 });
  });

  test("with the database away the process counts for itself", async () => {
    const store = new MongoRateStore("test");
    store.init({ windowMs: 1_000 });
    await store.increment("a");
    await mongoose.disconnect();
    const hits = [await store.increment("a"), await store.increment("a")];
    // The hit counted in the database before the disconnect isn't known in memory, so the counts
    // are 1 and 2, not 2 and 3.
    expect(hits.map(({ totalHits }) => totalHits)).toEqual([1, 2]);
    expect(await statuses(22, "GET /me", "203.0.113.14")).toEqual(refusedFrom(22, 20));
    // In memory the count goes from 2 to 1, then the reset removes it, so the next hit is number 1
    // again.
    await store.decrement("a");
    await store.resetKey("a");
    expect(await store.increment("a")).toMatchObject({ totalHits: 1 });
    await mongoose.connect(api.database.uri);
  });

  test("an office behind one address doesn't lock itself out: each signed-in person counts alone", async () => {
    const [ann, bob] = await Promise.all([signedIn("agent"), signedIn("agent")]);
    const office = from("203.0.113.21");
    const visits = async (times: number, method: string, token: string) => {
      const path = `/payroll/company/${ann.company.id}/batch`;
      const call = () => api.call(method, path, { ...office, token });
      const answers = await Promise.all(Array.from({ length: times }, call));
      const counts: Record<number, number> = {};
      for (const { status } of answers) counts[status] = (counts[status] ?? 0) + 1;
      return counts;
    };
    // Without a sign-in, reading counts, too.
    expect(await visits(201, "GET", "forged")).toEqual({ 401: 200, 429: 1 });
    // 210 reads pass a limit of 200, so a signed-in person's reads aren't counted. They use up
    // nothing of the writes either: the next line still gets 200 of them through.
    expect(await visits(210, "GET", ann.token)).toEqual({ 200: 210 });
    expect(await visits(201, "POST", ann.token)).toEqual({ 404: 200, 429: 1 });
    expect(await visits(1, "GET", ann.token)).toEqual({ 200: 1 });
    expect(await visits(1, "POST", bob.token)).toEqual({ 404: 1 });
  });

  test("only test runs may raise a limit", async () => {
    const limit = async () =>
      (await api.call("GET", "/health-check", from("203.0.113.20"))).headers.get("ratelimit-limit");
    loadTestSettings({ GENERAL_RATE_MAX: "9000" });
    expect(await limit()).toBe("9000");
    // The same raised value has no effect in production, where the limit stays 1500.
    loadTestSettings({ GENERAL_RATE_MAX: "9000", NODE_ENV: "production" });
    expect(await limit()).toBe("1500");
    loadTestSettings();
  });
});
