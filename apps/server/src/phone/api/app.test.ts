/*
 * Drives the phone API from outside, over HTTP and Socket.IO, against one server that is started
 * once and shared by the tests. Settings and the clock are put back after each test, so a test may
 * change them freely. The tests that take down Redis or the database must bring them back
 * themselves, because later tests use the same ones. Tests of the live channel keep to client
 * addresses of their own, so that one test's handshakes don't use up the limit of another.
 */
import { io } from "socket.io-client";
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from "vitest";
import {
  MOBILE_TEST_VALUES,
  startTestMobileApi,
  type TestMobileApi,
} from "../../../test/mobileApi.ts";
import { makeCompany, makeUser } from "../../../test/people.ts";
import { makeLink } from "../../../test/phone.ts";
import { startTestRedis } from "../../../test/redis.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { closeDatabase, connectDatabase } from "../../platform/database/connection.ts";
import { PayRunDocuments } from "../../records/payRuns/payRunDocuments.ts";
import { MobileDevices } from "../../records/phone/mobileDevices.ts";
import { MobileNotifications } from "../../records/phone/mobileNotifications.ts";
import { isOnline } from "../push/onlineMarker.ts";
import { build, loadMobileConfig } from "./config.ts";
import { logger } from "./frame/requestLog.ts";

let api: TestMobileApi;
beforeAll(async () => {
  // The cases with app version 1.1.9 below depend on this minimum.
  api = await startTestMobileApi({ MOBILE_MIN_APP_VERSION: "1.2.0" });
});
afterAll(() => api.stop());
afterEach(() => {
  vi.useRealTimers();
  loadTestSettings(api.env);
  loadMobileConfig(api.env);
});

// Each row changes a valid environment in one respect. The first shows that a blank value counts
// as missing just like an empty one, and that one message names all the missing variables.
test.each([
  [
    { MOBILE_JWT_SECRET: " ", MOBILE_MONGODB_URI: "" },
    "missing required env: MOBILE_JWT_SECRET, MOBILE_MONGODB_URI",
  ],
  [{ JWT_SECRET: MOBILE_TEST_VALUES.MOBILE_JWT_SECRET }, "must differ"],
  [{ NODE_ENV: "production" }, "missing in production: MOBILE_SOCKET_KEY"],
  [{ MOBILE_PORT: "abc" }, "MOBILE_PORT sayı değil"],
])("the configuration %o stops the start", (change, message) => {
  expect(() => build({ ...api.env, ...change })).toThrow(message);
});

describe("the pipeline", () => {
  // GET /meta answers even an outdated app, while GET /me refuses it. Version 1.10-rc1 passes a
  // minimum of 1.2.0, although it would sort below it as text. An unknown path answers 404 only to
  // somebody signed in; without a token it is 401. A broken percent escape such as %zz is a 404
  // and not a server error.
  test.each([
    ["GET /meta", { "x-app-version": "1.1.9" }, undefined, "200"],
    ["GET /me", { "x-app-version": "1.1.9" }, undefined, "426 MOBILE_UPDATE_REQUIRED"],
    ["GET /me", { "x-app-version": "1.10-rc1" }, undefined, "200"],
    ["GET /nowhere", {}, undefined, "404 MOBILE_NOT_FOUND"],
    ["GET /nowhere", { authorization: "" }, undefined, "401 MOBILE_UNAUTHORIZED"],
    ["GET /invites/%zz", {}, undefined, "404 MOBILE_NOT_FOUND"],
    ["POST /auth/login", {}, "{", "400 MOBILE_BAD_REQUEST_BODY"],
    ["POST /auth/login", { "content-encoding": "gzip" }, {}, "400 MOBILE_BAD_REQUEST_BODY"],
    ["POST /auth/login", { "content-encoding": "unknown" }, {}, "415 MOBILE_BAD_REQUEST_BODY"],
    ["POST /auth/login", {}, undefined, "400 MOBILE_BAD_REQUEST"],
  ])("%s with %o and the body %s answers %s", async (request, headers, body, expected) => {
    expect(await (await api.signedIn()).phone.outcome(request, body, headers)).toBe(expected);
  });

  test("no answer may be kept in a phone's cache", async () => {
    const { phone } = await api.signedIn();
    const { headers } = await phone.ask("GET /me");
    expect(headers.get("cache-control")).toBe("no-store");
  });

  test("no log line holds a token of the path or a part of the body", async () => {
    const spies = [
      vi.spyOn(logger, "info"),
      vi.spyOn(console, "error").mockImplementation(() => {}),
    ];
    const { phone } = await api.signedIn();
    await phone.ask("POST /invites/secret/register", "secret");
    await phone.ask("GET /invites/secret?secret", undefined, { "x-app-version": "0" });
    await phone.ask("GET /dl/secret");
    // Waits for the lines of all three requests. Without this the check for the secret could pass
    // on a log that is still empty.
    await expect.poll(() => spies[0]?.mock.calls.length).toBe(3);
    const logged = JSON.stringify(spies.map(({ mock }) => mock.calls));
    // Shows that the route was logged by its pattern, with the token's name in place of its value.
    expect(logged).toContain("/v1/dl/:token");
    expect(logged).not.toContain("secret");
  });

  test("sign-ins and registrations of one client address share a limit", async () => {
    // An empty value turns the rate limits on for this test.
    loadTestSettings({ ...api.env, MOBILE_RATE_DISABLE: "" });
    const phone = api.phoneOf({});
    const from = (address: string) => ({ "x-forwarded-for": address });
    // Every request has a different email, so the address is all that they share. Ten
    // registrations use up the limit, and the sign-in that follows is refused for 900 seconds,
    // which is 15 minutes.
    await Promise.all(
      Array.from({ length: 10 }, (_, n) =>
        phone.ask(
          "POST /invites/unknown/register",
          { email: `person-${n}@example.com` },
          from("203.0.113.1"),
        ),
      ),
    );
    expect((await phone.ask("POST /auth/login", {}, from("203.0.113.1"))).body).toMatchObject({
      code: "MOBILE_RATE_LIMITED",
      retryAfter: 900,
    });
    // The complaint about the empty body proves that the limiter let this address through.
    expect(await phone.outcome("POST /auth/login", {}, from("203.0.113.2"))).toBe(
      "400 MOBILE_BAD_REQUEST",
    );
  });
});

test("the inbox pages by cursor and keeps the time of the first reading", async () => {
  const { account, phone } = await api.signedIn();
  // One more than a page holds: the unusable limit "abc" falls back to 30, which leaves a single
  // item for the second page.
  await MobileNotifications.insertMany(
    Array.from({ length: 31 }, () => ({ accountId: account._id, type: "p60_ready" })),
  );
  type Page = {
    items: { id: string; readAt: string | null }[];
    nextCursor: string | null;
    unread: number;
  };
  const { nextCursor } = await phone.data<Page>("GET /notifications?limit=abc");
  const lastPage = () => phone.data<Page>(`GET /notifications?cursor=${nextCursor}`);
  // The second id is a query operator instead of an id. It must select nothing: unread goes from
  // 31 to 30, not to 0.
  await phone.data("POST /notifications/read", {
    ids: [(await lastPage()).items[0]?.id, { $ne: null }],
  });
  const read = await lastPage();
  expect(read).toMatchObject({
    items: [{ readAt: expect.any(String) as string }],
    nextCursor: null,
    unread: 30,
  });
  await phone.data("POST /notifications/read", { all: true });
  // Equal to the earlier page including readAt, so marking everything as read did not overwrite
  // the first time.
  expect(await lastPage()).toEqual({ ...read, unread: 0 });
});

describe("the live channel", () => {
  // Opens a connection of its own for each call; without forceNew, sockets to the same URL could
  // share one. Reconnecting is off, since a socket that the server closed would otherwise come
  // back. The promise opened never rejects: it gives "connected", the server's refusal code or the
  // error's message. The list told collects the server's events by name, without the built-in
  // connect and disconnect.
  function connect(token: string | undefined, address: string) {
    const socket = io(api.url, {
      transports: ["websocket"],
      auth: { token },
      reconnection: false,
      forceNew: true,
      extraHeaders: { "x-forwarded-for": address },
    });
    const opened = new Promise<string>((resolve) => {
      socket.on("connect", () => resolve("connected"));
      socket.on("connect_error", (error) =>
        resolve((error as { data?: { code: string } }).data?.code ?? error.message),
      );
    });
    const ended = new Promise((resolve) => socket.on("session:end", resolve));
    const told: string[] = [];
    socket.onAny((event: string) => told.push(event));
    return { socket, opened, ended, told };
  }

  test("a flood of handshakes shuts out only its own client address", async () => {
    // The limit refills with time.
    vi.useFakeTimers({ toFake: ["Date"] });
    // One handshake more than the 60 that an address may make at once. The forged token fails too,
    // so the two codes tell which check stopped each handshake.
    const flood = await Promise.all(
      Array.from({ length: 61 }, () => connect("forged", "203.0.113.9").opened),
    );
    // Sorted because any of the 61 may be the one refused.
    expect(flood.toSorted()).toEqual(["RATE_LIMITED", ...Array<string>(60).fill("TOKEN_INVALID")]);
    expect(await connect(undefined, "203.0.113.10").opened).toBe("TOKEN_MISSING");
  });

  test("a message of more than 8 KB ends its connection before it is parsed", async () => {
    // The token alone fills 8,192 bytes, and the packet around it takes the message over the
    // limit. The handshake can't complete, so the test waits for the transport to close.
    const { socket } = connect("x".repeat(8_192), "203.0.113.13");
    const closed = new Promise((resolve) => socket.io.once("close", resolve));
    expect(await closed).toBe("transport close");
  });

  test("a client that asks to join again and again loses its connection", async () => {
    const { phone } = await api.signedIn();
    const { socket, opened, told } = connect(phone.tokens?.accessToken, "203.0.113.14");
    expect(await opened).toBe("connected");
    // Written straight to the engine, past the client's own bookkeeping. In Socket.IO's protocol a
    // leading 0 asks to connect to a namespace, here "/0" to "/4".
    for (let sent = 0; sent < 5; sent += 1) socket.io.engine.write(`0/${sent},`);
    await expect.poll(() => socket.connected).toBe(false);
    expect(told).toEqual([]);
  });

  test("ends the oldest of eleven sockets and one that floods, and keeps the online marker until the last closes", async () => {
    const { account, phone } = await api.signedIn();
    const open = () => connect(phone.tokens?.accessToken, "203.0.113.11");
    const oldest = open();
    // Has to be open before the others start, or another socket could be the oldest.
    await oldest.opened;
    // Ten more make eleven: the first will flood, and nine remain for the online marker.
    const [flooding, ...others] = Array.from({ length: 10 }, open);
    expect(await oldest.ended).toEqual({ code: "TOO_MANY_CONNECTIONS" });
    // A malformed event is answered and leaves the connection open; seq 2.5 is not a whole number.
    expect(
      await flooding?.socket.emitWithAck("chat:read", {
        conversationId: String(account._id),
        seq: 2.5,
      }),
    ).toEqual({ ok: false, code: "BAD_REQUEST" });
    // Events that no handler knows count towards the limit as well.
    for (let sent = 0; sent < 100; sent += 1) flooding?.socket.emit("unknown");
    expect(await flooding?.ended).toEqual({ code: "EVENT_LIMIT" });
    // Two sockets have been ended by now, but the other nine still hold the marker.
    await expect.poll(() => isOnline(account._id)).toBe(true);
    for (const { socket } of others) socket.close();
    await expect.poll(() => isOnline(account._id)).toBe(false);
  });

  test("a device that is signed out loses its connection at once, and no other device does", async () => {
    const { account, device, phone } = await api.signedIn();
    const other = await api.phoneOf(account).signIn();
    const [lost, kept] = [phone, other].map(({ tokens }) =>
      connect(tokens?.accessToken, "203.0.113.12"),
    );
    // Both must be connected before the device is removed, or there would be no live connection to
    // lose.
    expect([await lost?.opened, await kept?.opened]).toEqual(["connected", "connected"]);
    await other.data(`DELETE /me/devices/${String(device._id)}`);
    await expect.poll(() => lost?.socket.connected).toBe(false);
    expect(lost?.told).toEqual(["session:revoked"]);

    // Another process revokes this one: the state that the handshake remembers is out of date.
    await MobileDevices.updateMany({ accountId: account._id }, { revokedAt: new Date() });
    const late = connect(other.tokens?.accessToken, "203.0.113.12");
    expect(await late.opened).toBe("connected");
    // The handshake passed on the remembered state, so the revocation is noticed only after
    // connecting.
    await expect.poll(() => late.socket.connected).toBe(false);
    // The socket called kept stays open although its device is revoked too: it connected earlier,
    // and a direct write to the database tells this server nothing.
    expect([late.told, kept?.told, kept?.socket.connected]).toEqual([
      ["session:revoked"],
      [],
      true,
    ]);
    kept?.socket.close();
  });
});

describe("while a dependency is down", () => {
  async function ownerWithSummary() {
    const { account, phone } = await api.signedIn();
    const { _id: agentId } = await makeUser();
    const { _id: companyId } = await makeCompany({ agentId });
    const linkId = String(
      (await makeLink({ accountId: account._id, companyId, role: "owner" }))._id,
    );
    // The batch only needs some record id, so the agent's is used again.
    const { batch } = await PayRunDocuments.create({
      batch: agentId,
      company: companyId,
      agentId,
      payDate: "2026-10-28",
      html: "<p>Run</p>",
    });
    return {
      account,
      phone,
      linkId,
      download: `POST /companies/${linkId}/payruns/${String(batch)}/download`,
    };
  }

  test("the main API: uploads and transfers answer 502, and a download address is bound to its device", async () => {
    const { account, phone, linkId, download } = await ownerWithSummary();
    // Nothing is expected to answer at this address, so calls to the main API fail.
    loadMobileConfig({ ...api.env, MAIN_API_INTERNAL_URL: "http://127.0.0.1:9" });
    expect(
      await phone.outcome("POST /requests/uploads/presign", {
        linkId,
        name: "a",
        mime: "image/png",
        size: 1,
      }),
    ).toBe("502 MOBILE_UPLOAD_UNAVAILABLE");
    expect(await phone.outcome(`GET /employer/transfers?linkId=${linkId}`)).toBe(
      "502 MOBILE_TRANSFER_UNAVAILABLE",
    );
    // The answer holds a full address, but the test phone takes a path without the /v1 prefix.
    const request = `GET ${(await phone.data(download))["url"]?.replace(`${api.url}/v1`, "")}`;
    const other = await api.phoneOf(account).signIn();
    // The order matters. The other device is refused without using up the address. The right
    // device then spends it, although the download fails for want of the main API, so its second
    // try finds it used.
    expect([
      await other.outcome(request),
      await phone.outcome(request),
      await phone.outcome(request),
    ]).toEqual(["401 MOBILE_UNAUTHORIZED", "500 MOBILE_SERVER_ERROR", "410 MOBILE_DL_USED"]);
  });

  test("Redis: downloads and exports answer 503, and work again without a restart", async () => {
    const { phone, download } = await ownerWithSummary();
    // Asks for a new step-up on every call, because the polling below repeats it.
    const both = async () => [
      await phone.outcome(download),
      await phone.outcome("POST /me/export", {}, await phone.stepUp("export")),
    ];
    expect(await both()).toEqual(["200", "200"]);
    await api.redis.stop();
    expect(await both()).toEqual(["503 MOBILE_DL_UNAVAILABLE", "503 MOBILE_EXPORT_UNAVAILABLE"]);
    // The new Redis takes the old port, where the server looks for it. Copying it into api.redis
    // makes the shared object refer to the running one.
    Object.assign(api.redis, await startTestRedis(api.redis.port));
    // Polled, since the server needs a moment to connect again.
    await expect.poll(both, { interval: 500 }).toEqual(["200", "200"]);
  });

  test("the database: a token whose state isn't cached answers 503, and works again without a restart", async () => {
    const { phone } = await api.signedIn();
    // Closed before this test asks for anything with the token. An earlier GET /me could leave its
    // state cached and hide the failure.
    await closeDatabase();
    expect([await phone.outcome("GET /meta"), await phone.outcome("GET /me")]).toEqual([
      "200",
      "503 MOBILE_AUTH_STATE_UNAVAILABLE",
    ]);
    await connectDatabase(api.main.database.uri);
    expect(await phone.outcome("GET /me")).toBe("200");
  });
});
