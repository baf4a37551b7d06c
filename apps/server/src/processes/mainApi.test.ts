/*
 * Checks what a caller meets before and around the features: sign-in, body limits, error answers,
 * caching and security headers, and the wait for the database. Most tests share one API, started
 * once and called through `api`, and create their own signed-in agent. The last two build an app
 * with `createMainApi` and an `isOpen` of their own, since the shared one can't show a server that
 * is still starting. The console is silenced before each test.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { listen } from "../platform/requests/httpServer.ts";
import { startTestApi, type TestApi } from "../../test/api.ts";
import { signedIn } from "../../test/people.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { createMainApi } from "./mainApi.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

test("an unknown path looks like any other to an anonymous caller, and is a 404 to a signed-in one", async () => {
  expect(await api.call("GET", "/nowhere")).toMatchObject({
    status: 401,
    body: { code: "TOKEN_MISSING" },
  });
  const { token } = await signedIn("agent");
  expect(await api.call("GET", "/nowhere?q=1", { token })).toMatchObject({
    status: 404,
    body: { success: false, message: "Endpoint bulunamadı", error: "Not Found", path: "/nowhere" },
  });
});

test("bodies have a size limit, a smaller one before sign-in, and malformed ones get 400", async () => {
  const { token } = await signedIn("agent");
  // 10 MiB, chosen to lie between two limits. `/documents` takes the body in and then refuses its
  // content with 400, while `/notes` refuses its size with 413.
  const page = { html: "x".repeat(10 * 1024 * 1024) };
  expect((await api.call("POST", "/documents", { token, body: page })).status).toBe(400);
  expect((await api.call("POST", "/notes", { token, body: page })).status).toBe(413);
  // Anonymous callers get the small limit. A caller with an invalid token gets 401, not 413.
  expect((await api.call("POST", "/documents", { body: page })).body.code).toBe("BODY_TOO_LARGE");
  // A changed secret makes the token signed with the old one invalid. The API reads the settings
  // of this same process, so they are restored below before the token is used again.
  loadTestSettings({ JWT_SECRET: "a new secret" });
  expect(await api.call("POST", "/documents", { token, body: page })).toMatchObject({
    status: 401,
    body: { code: "TOKEN_INVALID" },
  });
  loadTestSettings();
  // 200,000 characters are too many before sign-in. The path is in capitals to show that the small
  // limit doesn't depend on how the path is written.
  const form = { email: "x".repeat(200_000) };
  expect(await api.call("POST", "/AUTH/login", { body: form })).toMatchObject({
    status: 413,
    body: { success: false, code: "BODY_TOO_LARGE" },
  });
  // "{" is broken JSON, is not gzip data and has no unknown encoding either, so each round fails
  // for a different reason and must still give the same 400.
  for (const encoding of ["identity", "gzip", "unknown"]) {
    const headers = { "content-encoding": encoding };
    expect(await api.call("POST", "/nowhere", { token, body: "{", headers })).toMatchObject({
      status: 400,
      body: { code: "VALIDATION_FAILED", fields: ["body"] },
    });
  }
  // The last escape in the path is cut short, so it can't be decoded. The caller must get a plain
  // refusal and not a server error.
  expect((await api.call("GET", "/tax-config/%E0%A4%A", { token })).body.code).toBe("INVALID_ID");
});

test("no answer with an office's data may be stored by a browser or a proxy", async () => {
  const { token } = await signedIn("agent");
  const { status, headers } = await api.call("GET", "/employees", { token });
  expect([status, headers.get("cache-control")]).toEqual([200, "no-store"]);
});

test("CORS allows the desktop's file origin, and responses carry the security headers", async () => {
  // A page opened from a file sends the origin "null", and the preflight carries no token, so it
  // has to be answered before sign-in.
  const asked = await api.call("OPTIONS", "/companies", { headers: { origin: "null" } });
  expect(asked.status).toBe(204);
  expect(asked.headers.get("access-control-allow-origin")).toBe("*");
  expect(asked.headers.get("access-control-allow-headers")).toContain("X-Client-Rev");
  const { headers } = await api.call("GET", "/nowhere");
  expect(headers.get("access-control-allow-origin")).toBe("*");
  expect(headers.get("x-content-type-options")).toBe("nosniff");
  expect(headers.get("x-frame-options")).toBe("DENY");
});

test("a starting process doesn't show built-in rates before it has loaded the published ones", async () => {
  const happened: string[] = [];
  // Records each time the app waits for it, and answers only after a turn of the event loop, so
  // that there is something to wait for.
  const isOpen = async () => {
    await nextTurn();
    happened.push("loaded");
    return true;
  };
  const server = await listen(await createMainApi(isOpen), 0, "127.0.0.1");
  for (const path of ["/health-check", "/tax-config", "/tax-config/26-27"]) {
    const { status } = await fetch(`http://127.0.0.1:${server.port}${path}`);
    happened.push(`${path} ${status}`);
  }
  await server.stop();
  // "loaded" stands before each answer with rates, and the health check has none before it, so it
  // doesn't wait.
  expect(happened).toEqual([
    "/health-check 200",
    "loaded",
    "/tax-config 200",
    "loaded",
    "/tax-config/26-27 200",
  ]);
});

// `isOpen` stays false here. The rates are still served, because their guard waits for the answer
// but doesn't act on it.
test("until the database is connected, only routes that don't need it are served", async () => {
  const server = await listen(await createMainApi(() => Promise.resolve(false)), 0, "127.0.0.1");
  // Gives the status and the refusal's code; an answer that is no refusal has no code, hence
  // `undefined` below.
  const visit = async (path: string) => {
    const answer = await fetch(`http://127.0.0.1:${server.port}${path}`);
    return [answer.status, ((await answer.json()) as { code?: string }).code];
  };
  expect(await visit("/health-check")).toEqual([200, undefined]);
  expect(await visit("/tax-config")).toEqual([200, undefined]);
  expect(await visit("/companies")).toEqual([503, "SERVER_STARTING"]);
  await server.stop();
});
