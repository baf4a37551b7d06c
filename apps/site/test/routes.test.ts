/** The built site over HTTP. The main API's place is taken by a recorder, to give answers that the real one doesn't. */
import { once } from "node:events";
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { json } from "node:stream/consumers";
import { type Site, startSite } from "@quorvex/server/test/wholeSystem/site";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";

const TOKEN = "Zk3vT9qLmB7xW2nYc5RdH8sJf4GaE6uPoV1iKt0MwXy";
const UNLOCK = `/api/documents/payslip/${TOKEN}/unlock`;
const DOWNLOAD = `/api/documents/payslip/${TOKEN}/download`;
const ANSWER = { method: "ni", value: " QQ123456C " };

let calls: { path?: string; headers: IncomingHttpHeaders; body: unknown }[];
/** A text is sent as it is; status 0 drops the connection. */
let reply: [status: number, body: object | string];
let site: Site;
let unconfigured: Site;

const recorder = createServer((req, res) => {
  void json(req).then((body) => {
    calls.push({ path: req.url, headers: req.headers, body });
    const [status, sent] = reply;
    if (status === 0) return res.destroy();
    return res.writeHead(status).end(typeof sent === "string" ? sent : JSON.stringify(sent));
  });
});

beforeAll(async () => {
  await once(recorder.listen(0, "127.0.0.1"), "listening");
  const apiUrl = `http://127.0.0.1:${(recorder.address() as AddressInfo).port}/`;
  const settings = {
    MOBILE_APPLE_APP_ID: " TEAM.example.app ",
    MOBILE_ANDROID_SHA256: "AA:01 , BB:02,",
  };
  site = await startSite({ apiUrl, settings });
  unconfigured = await startSite({
    apiUrl: "mock://",
    settings: { MOBILE_ANDROID_SHA256: " , ", PUBLIC_VIEWER_SECRET: "" },
  });
});
afterAll(async () => {
  await Promise.all([site.stop(), unconfigured.stop()]);
  recorder.close();
});
beforeEach(() => {
  calls = [];
  reply = [0, ""];
});

function request(path: string, body?: object | string, headers = {}, to = site): Promise<Response> {
  const sent = typeof body === "object" ? JSON.stringify(body) : body;
  return fetch(to.url + path, {
    ...(sent && { method: "POST", body: sent }),
    headers,
    redirect: "manual",
  });
}

async function outcome(response: Response): Promise<unknown[]> {
  const isJson = response.headers.get("content-type") === "application/json";
  return [response.status, isJson ? await response.json() : response.headers.get("location")];
}

const failure = (code: string) => ({ success: false, code });

test("the log names the settings that are missing at start", () => {
  expect(unconfigured.logs()).toContain('"missing":["PUBLIC_VIEWER_SECRET"]');
  expect(site.logs()).not.toContain("missing");
});

test.for(["/", "/api/health", "/logo.svg", "/nothing"])(
  "%s carries the security headers",
  async (path) => {
    const headers = Object.fromEntries((await request(path)).headers);
    expect(headers).toMatchObject({ "x-frame-options": "DENY", "referrer-policy": "no-referrer" });
    expect(headers["content-security-policy"]).toMatch(
      /^default-src 'self'; img-src .* font-src 'self' data:$/u,
    );
    expect(headers).not.toHaveProperty("x-powered-by");
  },
);

test.for<[string, object | string | undefined, ...unknown[]]>([
  [`/p45/${TOKEN}`, undefined, 307, `/pfile/${TOKEN}`],
  [`/file/${TOKEN}`, undefined, 404, null],
  [`/unlock/other/${TOKEN}`, undefined, 404, null],
  ["/error/other", undefined, 404, null],
  ["/pfile/render/1", undefined, 404, null],
  [`/api/documents/other/${TOKEN}/download`, undefined, 404, { error: "Not found" }],
  [`/api/documents/other/${TOKEN}/unlock`, ANSWER, 404, failure("NOT_FOUND")],
  [UNLOCK, { method: "email", value: "a" }, 400, failure("BAD_REQUEST")],
  [UNLOCK, { method: "ni", value: "  " }, 400, failure("BAD_REQUEST")],
  [UNLOCK, { method: "ni", value: "a".repeat(65) }, 400, failure("BAD_REQUEST")],
  [UNLOCK, "not JSON", 400, failure("BAD_REQUEST")],
  ["/api/password-reset/check", { token: "a".repeat(201) }, 400, failure("RESET_TOKEN_INVALID")],
  ["/api/password-reset/reset", { token: TOKEN }, 400, failure("PASSWORD_TOO_SHORT")],
  [
    "/api/password-reset/reset",
    { token: TOKEN, newPassword: "a".repeat(513) },
    400,
    failure("PASSWORD_TOO_LONG"),
  ],
  ["/api/email-verify", "null", 400, failure("EMAIL_VERIFY_TOKEN_INVALID")],
])("%s with %j is answered without the main API", async ([path, body, ...expected]) => {
  expect(await outcome(await request(path, body))).toEqual(expected);
  expect(calls).toEqual([]);
});

test.for<[string, object | undefined, typeof reply, ...unknown[]]>([
  [
    `/payslip/${TOKEN}`,
    undefined,
    [401, failure("UNLOCK_REQUIRED")],
    307,
    `/unlock/payslip/${TOKEN}`,
  ],
  [`/payslip/${TOKEN}`, undefined, [404, failure("NOT_FOUND")], 307, "/error/not-found"],
  [`/pfile/${TOKEN}`, undefined, [0, ""], 307, "/error/server-error"],
  [`/download/${TOKEN}`, undefined, [429, failure("RATE_LIMITED")], 307, "/error/rate-limited"],
  [`/unlock/p45/${TOKEN}`, undefined, [401, failure("UNAUTHORIZED")], 307, "/error/server-error"],
  [`/unlock/file/${TOKEN}`, undefined, [200, { success: true }], 307, `/download/${TOKEN}`],
  [UNLOCK, ANSWER, [200, { success: true }], 500, failure("SERVER_ERROR")],
  [
    UNLOCK,
    ANSWER,
    [401, { ...failure("UNAUTHORIZED"), message: "detail" }],
    500,
    failure("UNAUTHORIZED"),
  ],
  [DOWNLOAD, undefined, [401, {}], 303, `/unlock/payslip/${TOKEN}`],
  [DOWNLOAD, undefined, [404, {}], 404, { error: "Not available" }],
  [DOWNLOAD, undefined, [429, {}], 502, { error: "Not available" }],
  [DOWNLOAD, undefined, [0, ""], 502, { error: "Failed to fetch document" }],
  [`/api/documents/file/${TOKEN}/download`, undefined, [200, {}], 502, { error: "Not available" }],
  ["/api/email-verify/check", { token: TOKEN }, [502, "<html>"], 502, failure("SERVER_ERROR")],
  [
    "/api/email-verify",
    { token: TOKEN },
    [200, { success: true, message: "detail" }],
    200,
    { success: true },
  ],
])("%s with %j, when the main API answers %j", async ([path, body, upstream, ...expected]) => {
  reply = upstream;
  expect(await outcome(await request(path, body))).toEqual(expected);
  expect(calls).toHaveLength(1);
  expect(site.logs()).not.toContain(TOKEN);
});

test.for<[number, string]>([
  [404, "/error/not-found"],
  [503, "/error/server-error"],
  [0, "/error/server-error"],
  [401, `/unlock/payslip/${TOKEN}`],
])("a browser's download that the main API answers with %i leads to %s", async ([status, page]) => {
  reply = [status, {}];
  const response = await request(DOWNLOAD, undefined, { accept: "text/html,*/*;q=0.8" });
  expect(await outcome(response)).toEqual([303, page]);
});

test("an unlock sends the proxy's address, not one that the visitor claims, and sets the cookie", async () => {
  reply = [200, { success: true, grant: "signed", grantTtlSec: 7200 }];
  const claims = {
    "cf-connecting-ip": "6.6.6.6",
    "x-viewer-cf-ip": "6.6.6.6",
    "user-agent": "Phone",
  };
  const response = await request(UNLOCK, ANSWER, {
    ...claims,
    "x-forwarded-for": "6.6.6.6, 198.51.100.7",
  });
  expect(await response.json()).toEqual({ success: true });
  expect(response.headers.get("set-cookie")).toMatch(/^qv_\w{20}=signed;.*Max-Age=3600/u);
  expect(calls).toMatchObject([
    {
      path: "/internal/public-links/unlock",
      headers: { "x-viewer-ip": "198.51.100.7", "x-viewer-ua": "Phone", "x-viewer-lang": "tr" },
      body: { token: TOKEN, expectedType: "payslip", method: "ni", value: "QQ123456C" },
    },
  ]);
  expect(calls[0]?.headers).not.toHaveProperty("x-forwarded-for");
});

test("the image service is off: it would fetch pictures for strangers", async () => {
  const picture = encodeURIComponent("https://bucket.s3.amazonaws.com/picture.png");
  for (const url of [picture, encodeURIComponent("/logo.svg")]) {
    expect((await request(`/_next/image?url=${url}&w=640&q=75`)).status).toBe(404);
  }
});

test("a browser keeps the cookies of the 40 links opened last, and all others", async () => {
  reply = [200, { success: true, grant: "signed" }];
  const grants = Array.from({ length: 42 }, (_, n) => `qv_${String(n).padStart(20, "0")}=g`);
  const cookie = ["qv_check=1", ...grants, "theme=dark"].join("; ");
  const response = await request(UNLOCK, ANSWER, { cookie });
  const set = response.headers.getSetCookie().map((line) => line.split(";")[0] ?? "");
  const deleted = grants.slice(0, 3).map((grant) => grant.slice(0, -1));
  expect(set.toSorted()).toEqual([...deleted, expect.stringMatching(/^qv_\w{20}=signed$/u)]);
  const last = response.headers.getSetCookie().find((line) => line.includes("=signed")) ?? "";

  // Opened again: its own cookie, the oldest that the browser sends, stays.
  const own = last.split(";")[0] ?? "";
  const again = await request(UNLOCK, ANSWER, { cookie: [own, ...grants.slice(3)].join("; ") });
  expect(again.headers.getSetCookie()).toEqual([expect.stringContaining("=signed")]);
});

test("an empty document can be printed but not downloaded, and shows its watermark and expiry", async () => {
  const doc = {
    format: "html",
    title: "Draft",
    content: "",
    company: { name: "Weir Ltd", logoUrl: "https://weir.example/logo.png" },
    sharedAt: "2026-10-05T10:00:00Z",
    expiresAt: "2026-11-05T10:00:00Z",
    watermark: "Specimen",
  };
  reply = [200, { success: true, doc }];
  const html = await (
    await request(`/offer/${TOKEN}`, undefined, { "accept-language": "en" })
  ).text();
  expect(html.match(/>Specimen</gu)).toHaveLength(24);
  expect(html).toContain("Expires on 5 Nov 2026");
  expect(html).toContain('<img src="https://weir.example/logo.png"');
  expect([html.includes(">Print<"), html.includes(">Download<")]).toEqual([true, false]);
  expect(calls).toHaveLength(1);
});

test.for([
  ["Weir Ltd", "<p>Company: Weir Ltd · Shared on 1 Jul 2026</p>"],
  ["", "<p>Shared on 1 Jul 2026</p>"],
])("the footer of a document shared by %j", async ([name, line]) => {
  const shared = { company: { name }, sharedByName: name, sharedAt: "2026-06-30T23:30:00Z" };
  reply = [200, { success: true, doc: { format: "html", title: "Offer", content: "", ...shared } }];
  const page = await request(`/offer/${TOKEN}`, undefined, { "accept-language": "en" });
  expect(await page.text()).toContain(line);
  expect(page.headers.get("cache-control")).toContain("no-store");
});

test("the print page is a 404 when the main API can't be reached", async () => {
  expect((await request("/pfile/render/1", undefined, { cookie: "qv_render=grant" })).status).toBe(
    404,
  );
  expect(calls).toHaveLength(1);
});

test.for([
  [`/app/invite/${TOKEN}`, 307, "/app/invite"],
  [`/app/reset-password?t=${TOKEN}`, 200, "Reset your password in the app"],
] as const)("nothing in the answer to %s holds the token", async ([path, status, text]) => {
  const fromTlsProxy = { "accept-language": "en", "x-forwarded-proto": "https" };
  const response = await request(path, undefined, fromTlsProxy);
  const whole = JSON.stringify([...response.headers]) + (await response.text());
  expect(response.status).toBe(status);
  expect(whole).toContain(text);
  expect(whole + site.logs()).not.toContain(TOKEN);
});

test("the app-link files are served from the running process's environment", async () => {
  expect(await (await request("/.well-known/apple-app-site-association")).json()).toMatchObject({
    applinks: {
      details: [{ appID: "TEAM.example.app", paths: ["/app/invite/*", "/app/reset-password"] }],
    },
  });
  expect(await (await request("/.well-known/assetlinks.json")).json()).toMatchObject([
    { target: { sha256_cert_fingerprints: ["AA:01", "BB:02"] } },
  ]);
});

test.for<[string, object | undefined, ...unknown[]]>([
  ["/api/password-reset/check", { token: TOKEN }, 503, failure("SERVER_ERROR")],
  [DOWNLOAD, undefined, 503, { error: "Backend not configured" }],
  ["/.well-known/assetlinks.json", undefined, 404, { error: "not_configured" }],
  ["/.well-known/apple-app-site-association", undefined, 404, { error: "not_configured" }],
])("%s on a site that isn't configured", async ([path, body, ...expected]) => {
  expect(await outcome(await request(path, body, {}, unconfigured))).toEqual(expected);
});
