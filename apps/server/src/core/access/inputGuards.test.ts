/*
 * Tests sanitising, field and id checks and the shared-secret guard, mostly through a small
 * Express app. Each request passes the JSON parser and `sanitizeInput` before its route, and
 * `answerError` turns what they throw into an answer. The cases for script elements call
 * `sanitizeValue` directly. The last test changes the settings and silences the console, and puts
 * both back.
 */
import express from "express";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { type ListeningServer, listen } from "../../platform/requests/httpServer.ts";
import { answerError } from "../../processes/requestFrame.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import {
  requireStringFields,
  sanitizeInput,
  sanitizeValue,
  validateCompanyId,
} from "./inputGuards.ts";
import { sharedSecretAuth } from "./sharedSecret.ts";

let server: ListeningServer;
beforeAll(async () => {
  loadTestSettings();
  const app = express().use(express.json(), sanitizeInput);
  app.post("/echo", (req, res) => {
    res.json({ body: req.body as unknown, query: req.query, asSent: req.unsanitizedBody });
  });
  // The first list names the fields that must be strings, the second those that must not be empty.
  // So `email` may be missing, but `password` may not.
  app.post("/login", requireStringFields(["email", "password"], ["password"]), (_req, res) => {
    res.json({ success: true });
  });
  app.get("/companies/:companyId", validateCompanyId, (_req, res) => void res.json({}));
  app.get("/secret", sharedSecretAuth("PUBLIC_VIEWER_SECRET", { label: "viewer" }), (req, res) => {
    res.json({ publicViewer: req.publicViewer });
  });
  // Must come last: Express passes an error only to handlers registered after the place where it
  // arose.
  app.use(answerError);
  server = await listen(app, 0, "127.0.0.1");
});
afterAll(() => server.stop());

/**
 * A string is sent as it is, so that a test can send broken JSON. Without `sent` there is no body,
 * and the request is a GET.
 */
async function ask(path: string, sent?: unknown, headers: Record<string, string> = {}) {
  const body = typeof sent === "string" ? sent : JSON.stringify(sent);
  const answer = await fetch(`http://127.0.0.1:${server.port}${path}`, {
    headers: { "content-type": "application/json", ...headers },
    ...(body !== undefined && { method: "POST", body }),
  });
  return { status: answer.status, body: (await answer.json()) as Record<string, unknown> };
}

test("no operator, dotted path or prototype gets in; the body as sent stays beside it", async () => {
  // `JSON.parse` makes `__proto__` an ordinary key that is sent along. In an object literal it
  // would set the prototype and never reach the server.
  const sent = JSON.parse(
    '{"email":{"$ne":null},"a.b":1,"list":[1,{"$gt":""}],"__proto__":{"admin":true},"constructor":1}',
  ) as unknown;
  const { body } = await ask("/echo?q=a&$where=1&x.y=2", sent);
  expect(body).toEqual({
    body: { email: {}, list: [1, {}] },
    query: { q: "a" },
    asSent: sent,
  });
});

describe("script elements", () => {
  // Removing an inner element can join the text around it into a new one, which must go, too:
  // `<scr<script></script>ipt>` becomes `<script>`. The row with `İ` guards the positions, because
  // that letter grows longer in lower case, and an index found in a lower-cased copy would be off.
  test.each([
    ["before <script>alert(1)</script>after", "before after"],
    ["<SCRIPT src='x'>a</Script>b", "b"],
    ["<scr<script></script>ipt>alert(1)</script>x", "x"],
    ["<script>a</scr<script></script>ipt>b", "ipt>b"],
    ["</script><script>a</script><script>", "</script><script>"],
    ["an open <script> stays", "an open <script> stays"],
    ["<scripts>no script</script>", "<scripts>no script</script>"],
    ["İ£😀<script></script>İ£😀", "İ£😀İ£😀"],
  ])("%s", (text, clean) => {
    expect(sanitizeValue(text)).toBe(clean);
  });

  // The input is so long that a quadratic algorithm would exceed the test timeout.
  test("cost no more than the length of the text", () => {
    const hostile = `</script>${"<script".repeat(500_000)}${"<scr<script></script>ipt>".repeat(500_000)}`;
    expect(sanitizeValue(hostile)).not.toMatch(/<script\b.*<\/script>/su);
  });
});

test("a body that is broken or nested without end is refused", async () => {
  // The first body is valid JSON of 80,000 characters, small enough for the parser's default
  // limit, but nested deeper than the 100 levels that `sanitizeInput` follows. The second already
  // fails in the parser. Both must get the same answer.
  for (const body of [`${"[".repeat(40_000)}${"]".repeat(40_000)}`, '{"a":']) {
    expect(await ask("/echo", body)).toMatchObject({
      status: 400,
      body: { code: "VALIDATION_FAILED", fields: ["body"] },
    });
  }
});

test("identity fields are texts, and the first wrong one is named", async () => {
  // Both fields are wrong here. The order of the field list decides which one is named.
  expect(await ask("/login", { email: 5, password: "" })).toEqual({
    status: 400,
    body: {
      success: false,
      code: "INVALID_INPUT",
      field: "email",
      message: "Geçersiz alan: email / Invalid field: email",
    },
  });
  for (const body of [{ password: "" }, { email: "a" }, { email: null, password: ["x"] }]) {
    expect(await ask("/login", body)).toMatchObject({ status: 400, body: { field: "password" } });
  }
  expect((await ask("/login", { email: null, password: "x" })).status).toBe(200);
});

test("an id in a path is a record id", async () => {
  // Twelve times `a1` gives 24 hexadecimal digits, the text form of an ObjectId.
  expect((await ask(`/companies/${"a1".repeat(12)}`)).status).toBe(200);
  expect(await ask("/companies/abc")).toMatchObject({
    status: 400,
    body: {
      message: "Validation hatası",
      errors: [{ path: "companyId", location: "params", value: "abc" }],
    },
  });
});

test("internal routes open to the right secret only", async () => {
  const log = vi.spyOn(console, "warn").mockImplementation(() => {});
  const withHeader = (authorization: string) => ask("/secret", undefined, { authorization });
  expect(await withHeader("bearer  test-viewer-secret ")).toEqual({
    status: 200,
    body: { publicViewer: true },
  });
  expect(await ask("/secret")).toMatchObject({ body: { message: "viewer bearer token eksik" } });
  // One character too few, one in the wrong case, and one outside ASCII. The last can't stand in a
  // `fetch` header, hence the percent-encoding.
  for (const wrong of ["test-viewer-secre", "test-viewer-secreT", "test-viewer-secreş"]) {
    expect(await withHeader(`Bearer ${encodeURIComponent(wrong)}`)).toMatchObject({
      status: 401,
      body: { code: "UNAUTHORIZED", message: "viewer secret geçersiz" },
    });
  }
  // The last refused token contained this piece, so its absence shows that the warning doesn't
  // repeat what the caller sent.
  expect(String(log.mock.lastCall)).not.toContain("secre%");
  log.mockRestore();

  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  loadTestSettings({ PUBLIC_VIEWER_SECRET: "" });
  expect(await withHeader("Bearer ")).toMatchObject({
    status: 500,
    body: { code: "SERVER_MISCONFIGURED" },
  });
  loadTestSettings();
  error.mockRestore();
});
