/*
 * Tests what all admin routes have in common: guards, error answers, cross-origin headers, request
 * limits, and the settings and audit log behind them. One server runs for the whole file, so its
 * limit counters and stored rows carry over between tests; the limit tests therefore send their
 * own client addresses, and the audit tests delete or filter rows. The sweeps take their routes
 * from the declared contract, so a newly declared route is covered without a change here.
 */
import { ADMIN_API } from "@quorvex/contracts/api/adminApi";
import type { Route } from "@quorvex/contracts/api/route";
import { beforeAll, describe, expect, test, vi } from "vitest";
import { outcomeOf, startTestAdminApi, type TestAdminApi } from "../../../test/adminApi.ts";
import type { Answer } from "../../../test/httpCaller.ts";
import { AdminAuditLogs } from "../../records/admin/adminAuditLogs.ts";

let api: TestAdminApi;
beforeAll(async () => {
  // The general limit is lowered to 25 so that 26 requests are enough to pass it.
  api = await startTestAdminApi({ RATE_LIMIT_MAX: "25" });
  return () => api.stop();
});

describe("every declared route", () => {
  const routes = Object.values(ADMIN_API).flatMap((family) => Object.values<Route>(family));
  // Sign-in and refresh must answer callers without a token, so the guard sweeps leave out the
  // auth family.
  const outsideAuth = routes.filter(({ path }) => !path.startsWith("/auth/"));

  // Puts `id` in place of every path parameter and calls all the routes at once. Each line starts
  // with its method and path, so a failed expectation names the routes at fault.
  async function sweep(
    some: Route[],
    id: string,
    call: (method: string, path: string) => Promise<Answer>,
  ): Promise<string[]> {
    return Promise.all(
      some.map(async ({ method, path }) => {
        const answer = await call(method, path.replaceAll(/:\w+/gu, id));
        return `${method} ${path}: ${outcomeOf(answer)}`;
      }),
    );
  }

  test("refuses a stranger", async () => {
    // Twenty-four "a"s form a valid record id, so a refusal can't come from the id's format.
    const outcomes = await sweep(outsideAuth, "a".repeat(24), api.call);
    expect(outcomes.filter((line) => !line.endsWith("401 NO_TOKEN"))).toEqual([]);
  });

  // The empty body would fail validation on many writes, so a 403 on all of them shows that the
  // role is checked before the input.
  test("refuses a viewer's write", async () => {
    const viewer = await api.addAdmin("viewer");
    const writes = outsideAuth.filter(({ method }) => method !== "GET");
    const outcomes = await sweep(writes, "a".repeat(24), (method, path) =>
      viewer.call(method, path, {}),
    );
    expect(outcomes.filter((line) => !line.endsWith("403 FORBIDDEN_ROLE"))).toEqual([]);
  });

  test.each([
    ["not-an-id", []],
    ["a".repeat(24), { email: { $gt: "" }, password: ["x"], name: 1, xml: {}, taxYear: null }],
  ])("survives the id %s and a malformed body", async (id, body) => {
    const admin = await api.addAdmin();
    // The query mixes a page that isn't a number, an operator key, an open parenthesis that would
    // break an unescaped pattern, and a NUL character. Any refusal is acceptable; only a 500 fails
    // the test.
    const outcomes = await sweep(routes, id, (method, path) =>
      admin.call(
        method,
        `${path}?page=x&status[$ne]=1&actorEmail=(%00`,
        method === "GET" ? undefined : body,
      ),
    );
    expect(outcomes.filter((line) => line.includes(": 500"))).toEqual([]);
  });
});

test("an unknown path names itself", async () => {
  expect((await api.call("GET", "/nothing?a=1")).body).toEqual({
    success: false,
    error: { message: "Route not found: GET /api/v1/nothing?a=1", code: "NOT_FOUND" },
  });
});

// The unquoted hunter22 makes the JSON invalid, and the parser's own message would quote it.
// Outside production the logger writes through console.log, so the spy sees every line.
test("a body that is not JSON answers 500, and stays out of the log", async () => {
  const log = vi.spyOn(console, "log");
  const answer = await api.call("POST", "/auth/login", { body: '{"password":hunter22}' });
  expect(outcomeOf(answer)).toBe("500 INTERNAL");
  expect(log.mock.calls.join()).toContain("could not be parsed");
  expect(log.mock.calls.join()).not.toContain("hunter22");
});

// "{}" isn't gzip data, so unpacking fails with 400, while an unknown encoding or charset is
// refused with 415. The body parser sets these statuses, and the error handler keeps them.
test.each([
  [{ "content-encoding": "gzip" }, "400 BODY_UNREADABLE"],
  [{ "content-encoding": "unknown" }, "415 BODY_UNREADABLE"],
  [{ "content-type": "application/json; charset=utf-16le" }, "415 BODY_UNREADABLE"],
])("a body that isn't what %o says answers %s", async (headers, outcome) => {
  expect(outcomeOf(await api.call("POST", "/auth/login", { body: "{}", headers }))).toBe(outcome);
});

// The header names the panel's origin whoever asks. A browser compares it with the calling page
// and withholds the answer from any other origin.
test("only the panel's origin may call with credentials", async () => {
  const { headers } = await api.call("OPTIONS", "/auth/refresh", {
    headers: { origin: "https://evil.example" },
  });
  expect(headers.get("access-control-allow-origin")).toBe("http://127.0.0.1:5174");
  expect(headers.get("access-control-allow-credentials")).toBe("true");
});

describe("rate limits", () => {
  // The last address in the header is the one that counts. Each test uses a different one, so that
  // their budgets stay apart although the first entry is the same.
  const from = (address: string) => ({ "x-forwarded-for": `10.0.0.1, ${address}` });
  // Returns the messages of the refused calls alone, so a list with one entry proves that exactly
  // one call was over the limit.
  const refusals = async (times: number, call: (index: number) => Promise<Answer>) => {
    const answers = await Promise.all(Array.from({ length: times }, (_, index) => call(index)));
    return answers.filter(({ status }) => status === 429).map(({ body }) => body.error.message);
  };

  // A forged token doesn't verify and counts as anonymous: 25 calls pass and the 26th is refused.
  // From the same exhausted address a valid token still gets 200, and the refresh fails for want
  // of its own token, not with 429.
  test("the general one counts anonymous requests only", async () => {
    const headers = from("203.0.113.1");
    const { token } = await api.addAdmin();
    expect(
      await refusals(26, () => api.call("GET", "/health", { headers, token: "forged" })),
    ).toEqual(["Too many requests, please try again later"]);
    expect(outcomeOf(await api.call("GET", "/auth/me", { headers, token }))).toBe("200");
    expect(outcomeOf(await api.call("POST", "/auth/refresh", { headers }))).toBe("401 NO_REFRESH");
  });

  test("the 21st sign-in is refused", async () => {
    const headers = from("203.0.113.2");
    expect(await refusals(21, () => api.call("POST", "/auth/login", { headers }))).toEqual([
      "Too many attempts, please try again later",
    ]);
  });

  // 41 calls over three paths make 14, 14 and 13, far below 40 on any single path, so the one
  // refusal can only come from a shared budget.
  test("validations and uploads of both kinds share 40 requests", async () => {
    const call = { headers: from("203.0.113.3"), token: (await api.addAdmin("admin")).token };
    const paths = ["/fps-validator", "/eps-validator", "/eps-validator/schemas"];
    expect(await refusals(41, (index) => api.call("POST", paths[index % 3] ?? "", call))).toEqual([
      "Too many validation requests, please slow down",
    ]);
  });
});

describe("settings and the audit log", () => {
  // Each value is wrapped in an array because test.each spreads array rows into arguments; a bare
  // [] would arrive as no value at all.
  test.each([false, null, 0, "", [], {}, "<script>a</script>"].map((value) => [value]))(
    "%j is a value",
    async (value) => {
      const admin = await api.addAdmin();
      // The key is sent with a space on either side and must be stored as "flag".
      const { body } = await admin.call("PUT", "/settings/%20flag%20", { value });
      expect(body.data).toMatchObject({ key: "flag", description: "", updatedBy: admin.id });
      expect(body.data.value).toEqual(value);
    },
  );

  test("a value is required, loses operator keys, and keeps the stored description", async () => {
    const admin = await api.addAdmin();
    expect((await admin.call("PUT", "/settings/a", {})).body.error.details).toEqual([
      { field: "value", message: "value required" },
    ]);
    await admin.call("PUT", "/settings/a", { value: 1, description: "Why" });
    // `$gt` and "a.b" are dropped, and { $d: 3 } inside the list shrinks to {}, which leaves { c:
    // [{}] }. This write sends no description, so "Why" from the one before must survive.
    await admin.call("PUT", "/settings/a", { value: { $gt: 1, "a.b": 2, c: [{ $d: 3 }] } });
    const reader = await api.addAdmin("admin");
    const [first] = (await reader.call("GET", "/settings")).body.data;
    expect([first.key, first.value, first.description]).toEqual(["a", { c: [{}] }, "Why"]);
    expect(outcomeOf(await reader.call("PUT", "/settings/a", { value: 1 }))).toBe(
      "403 FORBIDDEN_ROLE",
    );
  });

  test("a change that is too large is logged without its details, and says so", async () => {
    const admin = await api.addAdmin();
    // 100 texts of 4,000 characters make 400,000, which the setting itself accepts but its audit
    // row doesn't.
    const value = Array.from({ length: 100 }, () => "x".repeat(4_000));
    expect(outcomeOf(await admin.call("PUT", "/settings/large", { value }))).toBe("200");
    const { body } = await admin.call("GET", `/audit-logs?actorEmail=${admin.email}`);
    expect(body.data).toMatchObject([
      { entityId: "large", before: null, after: null, detailsOmitted: true },
    ]);
  });

  // The rejected write stands for a database failure after the change is made; the caller must
  // still get 200.
  test("a change succeeds although its audit row is lost", async () => {
    vi.spyOn(AdminAuditLogs, "create").mockRejectedValue(new Error("the database is down"));
    const admin = await api.addAdmin();
    expect(outcomeOf(await admin.call("PUT", "/settings/b", { value: 1 }))).toBe("200");
  });

  // Limits are held between 1 and 100 with 25 as the default, and pages never fall below 1, so 30
  // rows at 25 make 2 pages and no rows make 1. Addresses match literally and without regard to
  // case: read as patterns, "A+B" would find the "aab" rows and "a.b" would find all 30. Of a
  // repeated `action` the last value counts.
  test.each([
    ["limit=0&page=-2", { page: 1, limit: 25, total: 30, pages: 2 }],
    ["limit=500&actorEmail=A%2BB", { page: 1, limit: 100, total: 15, pages: 1 }],
    ["actorEmail=a.b", { page: 1, limit: 25, total: 0, pages: 1 }],
    ["action=login&action=reply&page=2&limit=10", { page: 2, limit: 10, total: 30, pages: 3 }],
  ])("the log with %s", async (query, meta) => {
    // The cases share one database, so the rows of the case before are removed to keep the total
    // at 30.
    await AdminAuditLogs.deleteMany({ entity: "Ticket" });
    await AdminAuditLogs.insertMany(
      Array.from({ length: 30 }, (_, index) => ({
        action: "reply",
        entity: "Ticket",
        actorEmail: index % 2 ? "a+b@x.example" : "aab@x.example",
      })),
    );
    const admin = await api.addAdmin("admin");
    const { body } = await admin.call("GET", `/audit-logs?entity=Ticket&${query}`);
    expect(body.meta).toEqual(meta);
  });
});
