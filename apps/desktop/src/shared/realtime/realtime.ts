/** The client's one live connection. An event only says that something changed: read it again over REST. */
import {
  type ClientToServer,
  type ConnectionState,
  FINAL_REFUSALS,
  LIVE_PATH,
  type LiveAuth,
  type LiveEvent,
  type LiveEvents,
  type ServerToClient,
} from "@quorvex/contracts/live";
import { io, type Socket } from "socket.io-client";
import { API_CONFIG, CLIENT_REV } from "../api/config.ts";
import { createObservable, createSignal, type Signal, type Unsubscribe } from "../observable.ts";

/** "offline": a retry is pending. "stopped": the server refused the account; only `start` tries again. */
export type RealtimeStatus = "idle" | "connecting" | "connected" | "offline" | "stopped";

/** These have a subscription of their own. */
type OwnEvent = "session:end" | "resync" | "notification:new" | "presence:update";
export type RelayedEvent = Exclude<LiveEvent, OwnEvent>;

/** The compiler asks for every new event here. */
const RELAYED: Record<RelayedEvent, true> = {
  "announcement:new": true,
  "submission:update": true,
  "task:update": true,
  "chat:message": true,
  "chat:update": true,
  "chat:read": true,
  "chat:typing": true,
  "transfer:update": true,
  "company:transferring": true,
  "activity:new": true,
};
const RELAYED_EVENTS = Object.keys(RELAYED) as RelayedEvent[];

export type LiveSocket = Socket<ServerToClient, ClientToServer>;
/** Null means that events may have been lost. */
type InboxSignal = LiveEvents["notification:new"]["item"] | null | undefined;

const STOP_CODES: ReadonlySet<string | undefined> = new Set(FINAL_REFUSALS);
const BASE_DELAY = 2000;
const MAX_DELAY = 60_000;
const MAX_ATTEMPT = 10;
const STABLE_MS = 30_000;
const RATE_LIMIT_WAIT_MS = 30_000;
const RESYNC_SPREAD_MS = 20_000;
const CONNECT_TIMEOUT_MS = 15_000;

function openSocket(auth: LiveAuth): LiveSocket {
  return io(API_CONFIG.BASE_URL, {
    path: LIVE_PATH,
    transports: ["websocket"],
    auth,
    forceNew: true,
    reconnectionDelay: BASE_DELAY,
    reconnectionDelayMax: MAX_DELAY,
    randomizationFactor: 0.5,
    timeout: CONNECT_TIMEOUT_MS,
  });
}

/** Keeps one socket connected until the returned function is called or the server refuses the account. */
function keepConnected(
  socket: LiveSocket,
  setStatus: (status: RealtimeStatus) => void,
): Unsubscribe {
  let attempt = 0;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  let stableTimer: ReturnType<typeof setTimeout> | undefined;

  function cancelTimers(): void {
    clearTimeout(retryTimer);
    clearTimeout(stableTimer);
  }

  function nextBackOffMs(): number {
    const delay = Math.min(MAX_DELAY, BASE_DELAY * 2 ** attempt);
    attempt = Math.min(attempt + 1, MAX_ATTEMPT);
    return Math.round(delay * (0.5 + Math.random()));
  }

  /** The server has refused or ended the connection, so the socket library won't reconnect by itself. */
  function onRefused(code?: string): void {
    cancelTimers();
    socket.disconnect();
    if (STOP_CODES.has(code)) {
      setStatus("stopped");
      return;
    }
    const waitMs = code === "RATE_LIMITED" ? RATE_LIMIT_WAIT_MS : nextBackOffMs();
    retryTimer = setTimeout(() => socket.connect(), waitMs);
    setStatus("offline");
  }

  socket.on("connect", () => {
    cancelTimers();
    stableTimer = setTimeout(() => (attempt = 0), STABLE_MS);
    setStatus("connected");
  });
  socket.on("connect_error", (error: Error & { data?: { code?: string } }) => {
    const code = error.data?.code;
    if (code === undefined && socket.active) setStatus("offline");
    else onRefused(code);
  });
  socket.on("session:end", ({ code }) => onRefused(code));
  socket.on("disconnect", (reason) => {
    if (reason === "io server disconnect") onRefused();
    else if (reason !== "io client disconnect") setStatus("offline");
  });

  return () => {
    cancelTimers();
    socket.off();
    socket.disconnect();
  };
}

/** Tests pass their own `open`; the client uses `realtime`. */
export function createRealtime(open: (auth: LiveAuth) => LiveSocket = openSocket) {
  const status = createObservable<RealtimeStatus>("idle");
  const inbox = createSignal<InboxSignal>();
  const presence = createSignal<LiveEvents["presence:update"]>();
  const relays = new Map<string, Signal<unknown>>(
    RELAYED_EVENTS.map((name) => [name, createSignal()]),
  );
  let connection: { token: string; socket: LiveSocket; close: Unsubscribe } | undefined;

  function relayEvents(socket: LiveSocket): void {
    socket.on("notification:new", (payload?: LiveEvents["notification:new"]) =>
      inbox.emit(payload?.item),
    );
    // Every desktop is told at once, and they mustn't all read at once.
    socket.on("resync", () => {
      setTimeout(() => inbox.emit(null), Math.round(Math.random() * RESYNC_SPREAD_MS));
    });
    socket.on("presence:update", presence.emit);
    for (const name of RELAYED_EVENTS) {
      socket.on(name, (payload: unknown) => relays.get(name)?.emit(payload ?? {}));
    }
  }

  function stop(): void {
    connection?.close();
    connection = undefined;
    status.set("idle");
  }

  function start(token: string | null): void {
    if (!token) return stop();
    if (connection?.token === token && status.get() !== "stopped") return;
    connection?.close();
    const socket = open({ token, rev: CLIENT_REV });
    connection = { token, socket, close: keepConnected(socket, status.set) };
    relayEvents(socket);
    status.set("connecting");
  }

  const connected = () => (status.get() === "connected" ? connection?.socket : undefined);

  return {
    start,
    stop,
    status: status.get,
    onStatus: status.subscribe,
    onNotification: inbox.subscribe,
    onPresence: presence.subscribe,
    /** Called after every successful connection: events may have been missed before it. */
    onConnected: (listener: () => void): Unsubscribe =>
      status.subscribe((current) => current === "connected" && listener()),
    on: <Event extends RelayedEvent>(
      event: Event,
      listener: (payload: LiveEvents[Event]) => void,
    ): Unsubscribe =>
      relays.get(event)?.subscribe(listener as (payload: unknown) => void) ?? (() => undefined),
    sendTyping(conversationId: string): void {
      if (conversationId) connected()?.emit("chat:typing", { conversationId });
    },
    sendPresence(state: ConnectionState): void {
      if (["online", "away"].includes(state)) connected()?.emit("presence:ping", { state });
    },
  };
}

export const realtime = createRealtime();
