/** The waiting rules, with a scripted socket and a fake clock. live.test.ts uses the real server. */
import { EventEmitter } from "node:events";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createRealtime, type LiveSocket, type RelayedEvent } from "./realtime.ts";

/**
 * Handlers that the client adds with `on` land on `server`, so `server.emit` plays an incoming
 * event. `socket.emit` is a separate spy that only records what the client sends.
 */
function scriptedSocket() {
  const server = new EventEmitter();
  const socket = {
    active: true,
    on: (event: string, listener: () => void) => server.on(event, listener),
    off: () => server.removeAllListeners(),
    emit: vi.fn(),
    connect: vi.fn(),
    // The client ignores this reason. With "io server disconnect" its refusal handling, which
    // calls `disconnect` itself, would recurse without end.
    disconnect: () => server.emit("disconnect", "io client disconnect"),
  };
  return { server, socket };
}

function started() {
  const opened: ReturnType<typeof scriptedSocket>[] = [];
  const realtime = createRealtime(() => {
    opened.push(scriptedSocket());
    return opened.at(-1)?.socket as unknown as LiveSocket;
  });
  realtime.start("token");
  const { server, socket } = opened[0]!;
  // Without a code, `data` is undefined, and as the socket is active the client leaves the retry
  // to the library.
  const refuse = (code?: string) => server.emit("connect_error", { data: code && { code } });
  /** How long it takes until the client connects again. */
  function nextWaitMs(): number {
    // Running the timers moves the fake `Date.now()` to the last one fired, so the difference is
    // the wait. Infinity means that no timer called `connect`.
    const [from, connects] = [Date.now(), socket.connect.mock.calls.length];
    vi.runAllTimers();
    return socket.connect.mock.calls.length > connects ? Date.now() - from : Infinity;
  }
  return { realtime, opened, server, socket, refuse, nextWaitMs };
}

beforeEach(() => {
  vi.useFakeTimers();
  // Makes the jitter factor 0.5 + 0.5 = 1, so the waits below are exact.
  vi.spyOn(Math, "random").mockReturnValue(0.5);
});
afterEach(() => vi.useRealTimers());

test("refusals back off up to a minute, with jitter", () => {
  const { realtime, refuse, nextWaitMs } = started();
  // `emit` returns true while a listener exists, so `&&` goes on to the wait.
  const waitAfterRefusal = () => refuse("TOO_MANY_CONNECTIONS") && nextWaitMs();
  // The sixth wait would be 2000 * 2 ** 5 = 64,000 and is capped at 60,000.
  expect(Array.from({ length: 7 }, waitAfterRefusal)).toEqual([
    2000, 4000, 8000, 16_000, 32_000, 60_000, 60_000,
  ]);
  vi.mocked(Math.random).mockReturnValue(0);
  expect([waitAfterRefusal(), realtime.status()]).toEqual([30_000, "offline"]);
});

test.each([
  [10_000, 4000],
  [30_000, 2000],
])("a connection that the server closes after %i ms is retried after %i ms", (upMs, waitMs) => {
  const { server, refuse, nextWaitMs } = started();
  // This refusal uses up the 2000 ms wait and raises the count to 1. Ten seconds of connection
  // keep that count, which gives 4000; thirty seconds reset it.
  refuse("CONNECTION_CLOSED");
  nextWaitMs();
  server.emit("connect");
  vi.advanceTimersByTime(upMs);
  server.emit("disconnect", "io server disconnect");
  expect(nextWaitMs()).toBe(waitMs);
});

test.each([
  ["session:end", { code: "RATE_LIMITED" }, "offline", 30_000],
  ["session:end", { code: "TOKEN_REVOKED" }, "stopped", Infinity],
  ["connect_error", { data: { code: "CLIENT_OUTDATED" } }, "stopped", Infinity],
  // The socket library retries these two by itself.
  ["connect_error", {}, "offline", Infinity],
  ["disconnect", "transport close", "offline", Infinity],
])("%s %j", (event, payload, status, waitMs) => {
  const { realtime, server, nextWaitMs } = started();
  server.emit("connect");
  server.emit(event, payload);
  expect([realtime.status(), nextWaitMs()]).toEqual([status, waitMs]);
});

test("start opens a connection only for a new token or after a refusal; stop cancels a retry", () => {
  const { realtime, opened, refuse } = started();
  realtime.start("token");
  expect(opened).toHaveLength(1);
  refuse("TOKEN_EXPIRED");
  realtime.start("token");
  realtime.start("new token");
  expect([opened.length, realtime.status()]).toEqual([3, "connecting"]);

  // Leaves a retry timer pending, so the count of 0 below shows that closing cleared it.
  opened[2]?.server.emit("session:end", { code: "RATE_LIMITED" });
  realtime.start("");
  expect([vi.getTimerCount(), realtime.status()]).toEqual([0, "idle"]);
});

test("events reach every listener, a resync after a random delay, and nothing is sent while offline", () => {
  const { realtime, server, socket } = started();
  const heard: unknown[] = [];
  realtime.on("task:update", () => expect.unreachable("this listener fails"));
  realtime.on("task:update", (payload) => heard.push(payload));
  realtime.on("request:new" as RelayedEvent, (payload) => heard.push(payload));
  realtime.onNotification((item) => heard.push(item));
  for (const event of ["task:update", "request:new", "resync", "notification:new"])
    server.emit(event);
  // A missing payload becomes {} for a relayed event but stays undefined for a notification.
  // "request:new" isn't relayed, and the resync's null is still waiting 0.5 * 20,000 ms.
  expect(heard).toEqual([{}, undefined]);
  vi.advanceTimersByTime(10_000);
  expect(heard).toEqual([{}, undefined, null]);

  realtime.sendTyping("c1");
  server.emit("connect");
  realtime.sendTyping("c2");
  expect(socket.emit.mock.calls).toEqual([["chat:typing", { conversationId: "c2" }]]);
});
