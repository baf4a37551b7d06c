import { afterAll, beforeAll, expect, test } from "vitest";
import { type Answer, startTestApi, type TestApi } from "../../../test/api.ts";
import { newVisitor } from "../../../test/visitor.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

async function statusCounts(times: number, call: (index: number) => Promise<Answer>) {
  const counts: Record<number, number> = {};
  const answers = await Promise.all(Array.from({ length: times }, (_, index) => call(index)));
  for (const { status } of answers) counts[status] = (counts[status] ?? 0) + 1;
  return counts;
}

test("guessing the secret is limited, and the site's own calls go on", async () => {
  const guess = () => api.call("POST", "/internal/public-links/view", { token: "guess", body: {} });
  expect(await statusCounts(31, guess)).toEqual({ 401: 30, 429: 1 });
  const { body, headers } = await guess();
  expect(body).toEqual({ success: false, code: "RATE_LIMITED" });
  expect([...headers.keys()].filter((name) => /ratelimit|retry/u.test(name))).toEqual([]);
  expect((await newVisitor(api.url).ask("view", {})).status).toBe(404);
});

test.each([
  [["unlock"], 30, 404],
  [["view", "download"], 300, 404],
  [["password-reset/check", "password-reset/reset"], 20, 400],
  [["email-verify/check", "email-verify"], 20, 400],
])("%j share %i calls for each visitor", async (routes, limit, status) => {
  const visitor = newVisitor(api.url);
  const call = (index: number) => visitor.ask(routes[index % routes.length] ?? "", {});
  expect(await statusCounts(limit + 1, call)).toEqual({ [status]: limit, 429: 1 });
  expect((await newVisitor(api.url).ask(routes[0] ?? "", {})).status).toBe(status);
});

test.each([
  ["password-reset/check", { token: "t" }, "RESET_TOKEN_INVALID"],
  ["password-reset/reset", { token: "t", newPassword: "p" }, "RESET_TOKEN_INVALID"],
  ["password-reset/reset", { token: "t" }, "INVALID_INPUT"],
  ["email-verify/check", { token: "t" }, "EMAIL_VERIFY_TOKEN_INVALID"],
  ["email-verify", { token: "t" }, "EMAIL_VERIFY_TOKEN_INVALID"],
  ["email-verify", { token: { a: 1 } }, "INVALID_INPUT"],
])("%s with %j answers %s", async (route, body, code) => {
  expect(await newVisitor(api.url).ask(route, body)).toMatchObject({ status: 400, body: { code } });
});
