/*
 * Mounts the internal mobile routes on a local HTTP server with stubbed operations and posts
 * actions to the transfer route using the internal secret. The stubs steer each call down one
 * path: a result passed back, a refusal that the service recognises, an unexpected failure, or an
 * action with no operation.
 */
import express from "express";
import { expect, onTestFinished, test, vi } from "vitest";
import { callerAt } from "../../../../test/httpCaller.ts";
import { loadTestSettings, TEST_VALUES } from "../../../../test/settings.ts";
import { listen } from "../../../platform/requests/httpServer.ts";
import { mobileInternalRoutes } from "./mobileInternalRoutes.ts";

const REFUSED = new Error("refused");

test("an action reaches its operation with a step-up only when that is exactly true, and errors keep their status", async () => {
  loadTestSettings();
  const directorReject = vi.fn(() => Promise.resolve({ id: "t1" }));
  const broken = () => Promise.reject(new Error("secret detail"));
  const routes = mobileInternalRoutes({
    directorReject,
    // Fails with the one error that refusalOf matches by identity, so list takes the refusal path
    // while the operations sharing broken get the general 500.
    directorList: () => Promise.reject(REFUSED),
    directorGet: broken,
    directorLookupAgent: broken,
    directorStart: broken,
    directorApprove: broken,
    directorCancel: broken,
    directorCreateCode: broken,
    directorRevokeCode: broken,
    directorRevokeArchive: broken,
    refusalOf: (error) =>
      error === REFUSED
        ? { status: 429, code: "TRANSFER_LIMIT", message: "Later", extra: { retryAfter: 5 } }
        : null,
  });
  const server = await listen(
    express().use(express.json()).use("/internal/mobile", routes),
    0,
    "127.0.0.1",
  );
  onTestFinished(() => server.stop());
  const dir = { accountId: "a1", linkId: "l1" };
  const act = (action: string, fields = {}) =>
    callerAt(`http://127.0.0.1:${server.port}`)("POST", "/internal/mobile/transfer", {
      token: TEST_VALUES.MOBILE_INTERNAL_SECRET,
      body: { action, dir, ...fields },
    });

  // The text "true" is not a step-up, so the operation must see false. With no ip or device in
  // opts, it sees the connection's address and null.
  const rejected = await act("reject", {
    body: { id: "t1", reason: "No" },
    opts: { stepUp: "true" },
  });
  expect(rejected.body.data).toEqual({ transfer: { id: "t1" } });
  expect(directorReject).toHaveBeenCalledWith(
    dir,
    "t1",
    { reason: "No" },
    { stepUp: false, ip: "127.0.0.1", device: null },
  );
  // Every plain object inherits "constructor", so a direct property lookup would find a function
  // there; the 400 proves that inherited names do not count as actions.
  expect([await act("list"), await act("get"), await act("constructor")]).toMatchObject([
    { status: 429, body: { code: "TRANSFER_LIMIT", retryAfter: 5 } },
    { status: 500, body: { code: "TRANSFER_SERVER_ERROR", message: "Server error" } },
    { status: 400, body: { code: "MOBILE_BAD_REQUEST" } },
  ]);
});
