import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { transferCaseworkApi as engine } from "@quorvex/contracts/api/transferCasework";
import { Types } from "mongoose";
import { beforeAll, beforeEach, expect, test } from "vitest";
import { loadTestSettings } from "../../../test/settings.ts";
import { mainApiBridge } from "./mainApiBridge.ts";

const NOT_CONFIGURED = { code: "NOT_SET", message: "Not set" };
const admin = { _id: new Types.ObjectId(), role: "viewer" } as const;
const call = mainApiBridge(NOT_CONFIGURED, 120_000);

let respond: (req: IncomingMessage, res: ServerResponse) => void;
let base: string;
beforeAll(async () => {
  const server = createServer((req, res) => respond(req, res)).listen(0, "127.0.0.1");
  await once(server, "listening");
  base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return () => server.close().closeAllConnections();
});
beforeEach(() => {
  loadTestSettings({ MAIN_API_INTERNAL_URL: `${base}//` });
});

test("a request carries the secret, the administrator and the query keys that aren't empty", async () => {
  respond = ({ url, headers }, res) =>
    res.end(JSON.stringify({ success: true, data: { url, headers } }));
  expect(
    await call(admin, engine.list, { query: { status: "a&b", q: "", page: "2" } }),
  ).toMatchObject({
    url: "/internal/company-transfers?status=a%26b&page=2",
    headers: {
      authorization: "Bearer test-admin-secret",
      "x-admin-id": String(admin._id),
      "x-admin-role": "viewer",
    },
  });
});

test.each([
  [401, '{"code":"NO"}', { statusCode: 502, code: "MAIN_API_AUTH" }],
  [200, "<html>", { statusCode: 502, code: "MAIN_API_ERROR", message: "Main API error" }],
  [200, "null", { statusCode: 502, code: "MAIN_API_ERROR" }],
  [
    429,
    '{"code":"RATE_LIMITED"}',
    { statusCode: 429, code: "RATE_LIMITED", message: "Main API error" },
  ],
  [
    409,
    '{"message":"No","blockers":[1]}',
    { statusCode: 409, message: "No", details: { blockers: [1] } },
  ],
])("the answer %i %s is refused", async (status, body, refusal) => {
  respond = (_req, res) => res.writeHead(status).end(body);
  await expect(call(admin, engine.stats)).rejects.toMatchObject(refusal);
});

test.each([
  ["drops the connection", (res: ServerResponse) => res.destroy()],
  ["never answers", () => {}],
  ["stalls in the body", (res: ServerResponse) => res.write('{"success":')],
])("a main API that %s is unreachable", async (_how, misbehave) => {
  respond = (_req, res) => misbehave(res);
  await expect(mainApiBridge(NOT_CONFIGURED, 200)(admin, engine.stats)).rejects.toMatchObject({
    statusCode: 502,
    code: "MAIN_API_UNREACHABLE",
  });
});

test.each(["MAIN_API_INTERNAL_URL", "ADMIN_INTERNAL_SECRET"])(
  "without %s it answers 503",
  async (name) => {
    loadTestSettings({ MAIN_API_INTERNAL_URL: base, [name]: "" });
    await expect(call(admin, engine.stats)).rejects.toMatchObject({
      statusCode: 503,
      ...NOT_CONFIGURED,
    });
  },
);
