import express from "express";
import mongoose from "mongoose";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { startTestApi, type TestApi } from "../../test/api.ts";
import { freePort } from "../../test/redis.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { sendServerError } from "./requests/answers.ts";
import { clientIp, isLoopback, trustProxySetting } from "./requests/clientAddress.ts";
import { listen } from "./requests/httpServer.ts";
import { redactBody, redactHeaders } from "./redaction.ts";
import { loadSettings } from "./settings.ts";

describe("settings", () => {
  test("a process names what is missing or wrong and doesn't start", () => {
    expect(() => loadSettings({}, ["MONGODB_URI", "JWT_SECRET"])).toThrow(
      "missing environment variables: MONGODB_URI, JWT_SECRET",
    );
    expect(() => loadSettings({ PORT: "http" })).toThrow(/^wrong environment variables: PORT/);
    expect(() => loadSettings({ HMRC_ENV: "live", QUORVEX_TODAY: "2026-10-26" })).toThrow(
      "QUORVEX_TODAY: today can't be moved in live mode",
    );
    expect(() => loadSettings({ SENDING_MS: "1000" })).toThrow("SENDING_MS: only tests");
  });
});

describe("the client's address", () => {
  test.each([
    ["", "loopback"],
    [" 2 ", 2],
    ["true", true],
    ["false", false],
    ["loopback, 10.0.0.0/8", "loopback, 10.0.0.0/8"],
  ])("TRUST_PROXY %j means %j", (value, rule) => {
    loadTestSettings({ TRUST_PROXY: value });
    expect(trustProxySetting()).toBe(rule);
  });

  test("behind the local proxy it is what the proxy added, not what the client wrote", async () => {
    loadTestSettings();
    const app = express().set("trust proxy", trustProxySetting());
    app.get("/", (req, res) => void res.send(clientIp(req)));
    const server = await listen(app, 0, "127.0.0.1");
    const headers = { "x-forwarded-for": "6.6.6.6, 203.0.113.7" };
    const answer = await fetch(`http://127.0.0.1:${server.port}`, { headers });
    expect(await answer.text()).toBe("203.0.113.7");
    await server.stop();
  });

  test("loopback is 127.*, also in IPv6 form, and ::1", () => {
    expect(["127.0.0.1", "::ffff:127.0.0.1", "::1"].every(isLoopback)).toBe(true);
    expect(["::10", "10.0.0.1"].some(isLoopback)).toBe(false);
  });
});

test("logs never carry credentials", () => {
  expect(redactHeaders({ Authorization: "x", "X-Internal-Key": "x", host: "h" })).toEqual({
    Authorization: "[redacted]",
    "X-Internal-Key": "[redacted]",
    host: "h",
  });
  expect(
    redactBody({ agentGatewayPassword: "x", accessToken: "kept", list: [{ newPassword: "x" }] }),
  ).toEqual({
    agentGatewayPassword: "[redacted]",
    accessToken: "kept",
    list: [{ newPassword: "[redacted]" }],
  });
  const deep = { a: { a: { a: { a: { a: { a: { a: 1 } } } } } } };
  expect(JSON.stringify(redactBody(deep))).toContain('"[redacted]"');
});

describe("the main API", () => {
  let api: TestApi;
  beforeAll(async () => {
    api = await startTestApi();
  });
  afterAll(() => api.stop());

  test("says whether it has its database", async () => {
    const { body } = await api.call("GET", "/health-check");
    expect(body).toMatchObject({ status: "ok", database: { status: "connected" } });
  });

  test("an unforeseen error shows its stack in the log only", async () => {
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    const Thing = mongoose.model("Thing", new mongoose.Schema({ n: Number }));
    const closedPort = await freePort();
    const failures: Record<string, () => Promise<unknown>> = {
      cast: () => Thing.findOne({ _id: "not-an-id" }),
      validation: () => new Thing({ n: "QQ123456C" }).save(),
      busy: () => Promise.reject(Object.assign(new Error("full"), { code: "HTML_SANITIZE_BUSY" })),
      other: () => Promise.reject(new Error("secret detail")),
      unreachable: () => fetch(`http://127.0.0.1:${closedPort}`),
    };
    const app = express();
    app.get("/:kind", async (req, res) => {
      try {
        await failures[req.params.kind]?.();
      } catch (error) {
        sendServerError(res, error, "test");
        sendServerError(res, error, "a second answer is not sent");
      }
    });
    const server = await listen(app, 0, "127.0.0.1");
    const ask = async (kind: string) => {
      const answer = await fetch(`http://127.0.0.1:${server.port}/${kind}`);
      return { status: answer.status, ...((await answer.json()) as object) };
    };
    expect(await ask("cast")).toMatchObject({ status: 400, code: "INVALID_ID" });
    expect(await ask("validation")).toEqual({
      status: 400,
      success: false,
      code: "VALIDATION_FAILED",
      message: "Girilen bilgiler geçersiz. / The data entered is not valid.",
      fields: ["n"],
    });
    expect(await ask("busy")).toMatchObject({ status: 503, code: "HTML_SANITIZE_BUSY" });
    expect(await ask("other")).toEqual({
      status: 500,
      success: false,
      code: "SERVER_ERROR",
      message: "Sunucu hatası, lütfen tekrar deneyin. / Server error, please try again.",
    });
    expect(await ask("unreachable")).toMatchObject({ status: 500, code: "SERVER_ERROR" });
    await server.stop();
    const logged = log.mock.calls.join("\n");
    expect(logged).toContain("fetch failed: ECONNREFUSED\n");
    expect(logged).toContain("secret detail");
    expect(logged).toContain("invalid n\n");
    expect(logged).not.toContain("QQ123456C");
    log.mockRestore();
  });
});
