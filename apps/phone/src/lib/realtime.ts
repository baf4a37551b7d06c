/** The live channel. Its events carry only ids: they mark cached data as old, and the screens read it again over REST. */
import type { NotificationItem } from "@quorvex/contracts/api/mobile/notifications";
import type {
  MobileClientToServer,
  MobileHandshake,
  MobileServerToClient,
} from "@quorvex/contracts/mobileLive";
import { io, type Socket } from "socket.io-client";
import { API_ORIGIN, APP_VERSION, IS_DESIGN } from "../api/buildConfig";
import { isUnanswered } from "../api/apiError";
import { getMe } from "../api/me";
import { getNotifications } from "../api/notifications";
import { isAppActive, onAppStateChange } from "../hooks/useAppState";
import { getAccessToken, getEpoch, subscribe } from "../session/session";
import { createListeners } from "./listeners";
import { applyInvalidation, invalidationFor } from "./notificationRoute";
import { invalidate, invalidateHomes, invalidatePrefix, markAllOutdated } from "./queryCache";

interface ChatSignal {
  conversationId?: string;
  seq?: number;
}

/** The events that mean the same as a notification of that type. */
const TYPE_BY_EVENT = {
  "request:update": "request_status",
  "link:update": "permissions_updated",
  "transfer:update": "transfer_update",
  "payslip:published": "payslip_published",
} as const;

type SimpleEvent = keyof typeof TYPE_BY_EVENT;
type Incoming = Pick<MobileServerToClient, "session:revoked" | "notification:new"> &
  Record<SimpleEvent, () => void> &
  Record<"chat:message" | "chat:read" | "chat:typing", (signal?: ChatSignal) => void>;
type Connection = Socket<Incoming, MobileClientToServer>;

const typing = createListeners<[ChatSignal]>();
const reads = createListeners<[ChatSignal]>();
const notifications = createListeners<[NotificationItem]>();

export const onTyping = typing.add;
export const onRead = reads.add;
export const onNotification = notifications.add;

let connection: Connection | null = null;
let unsubscribes: (() => void)[] = [];
let lastToken: string | null = null;
/** A refused handshake is tried again once, until a connection succeeds. */
let mayRetryHandshake = true;
let mayHaveMissedEvents = false;

async function followNotification(id: string | undefined): Promise<void> {
  const page = await getNotifications().catch(() => null);
  const item = page?.items.find((one) => one.id === id);
  applyInvalidation(invalidationFor(item ?? {}));
  if (item) notifications.emit(item);
}

const CALL_AGAIN_MS = 5_000;
const delay = (ms: number) => new Promise((resolve) => void setTimeout(resolve, ms));

/** Calls the service until it answers, while the app is in the foreground. The call renews the token, or signs out. */
async function reachService(): Promise<void> {
  const epoch = getEpoch();
  while (unsubscribes.length > 0 && isAppActive() && epoch === getEpoch()) {
    try {
      await getMe();
      return;
    } catch (error) {
      if (!isUnanswered(error)) return;
    }
    await delay(CALL_AGAIN_MS);
  }
}

let isRecovering = false;

/** An app that was started without a network has no token, and its screens show only failures. */
async function recoverFromStart(): Promise<void> {
  if (isRecovering) return;
  isRecovering = true;
  // With a network, the screens' own calls have renewed the token by then.
  await delay(CALL_AGAIN_MS);
  if (!getAccessToken()) {
    await reachService();
    // Not left to the live channel, which a network can block.
    if (getAccessToken()) void markAllOutdated();
  }
  isRecovering = false;
}

/** The channel can't tell an expired token from a revoked session. REST can. */
async function checkSessionAndReconnect(): Promise<void> {
  const before = lastToken;
  await reachService();
  // A renewed token has reconnected already.
  if (connection && lastToken === before) reconnect();
}

function listen(socket: Connection): void {
  socket.on("connect", () => {
    mayRetryHandshake = true;
    if (mayHaveMissedEvents) void markAllOutdated();
    mayHaveMissedEvents = false;
  });
  socket.on("disconnect", () => {
    mayHaveMissedEvents = true;
  });
  socket.on("connect_error", ({ data }: Error & { data?: { code?: string } }) => {
    mayHaveMissedEvents = true;
    if (!data?.code?.startsWith("TOKEN_") || !mayRetryHandshake) return;
    mayRetryHandshake = false;
    void checkSessionAndReconnect();
  });
  socket.on("session:revoked", () => void checkSessionAndReconnect());
  socket.on("notification:new", (payload) => void followNotification(payload?.id));
  socket.on("chat:message", (signal) => {
    invalidatePrefix("conversations:");
    invalidatePrefix(`messages:${signal?.conversationId ?? ""}`);
    invalidate("notifications");
    invalidateHomes();
  });
  socket.on("chat:read", (signal) => {
    if (signal?.conversationId) invalidatePrefix(`messages:${signal.conversationId}`);
    reads.emit(signal ?? {});
  });
  socket.on("chat:typing", (signal) => {
    if (signal?.conversationId) typing.emit(signal);
  });
  for (const event of Object.keys(TYPE_BY_EVENT) as SimpleEvent[]) {
    socket.on(event, () => applyInvalidation(invalidationFor({ type: TYPE_BY_EVENT[event] })));
  }
}

/** Connected only in the foreground and with a token: the service allows an account few connections. */
function reconnect(): void {
  lastToken = getAccessToken();
  connection?.disconnect();
  if (!lastToken || !isAppActive()) return;
  if (!connection) {
    connection = io(API_ORIGIN, {
      path: "/socket.io",
      transports: ["websocket"],
      autoConnect: false,
    });
    listen(connection);
  }
  connection.auth = { token: lastToken, appVersion: APP_VERSION } satisfies MobileHandshake;
  connection.connect();
}

export function start(): void {
  if (IS_DESIGN || unsubscribes.length > 0) return;
  mayRetryHandshake = true;
  mayHaveMissedEvents = false;
  unsubscribes = [
    subscribe(() => {
      if (getAccessToken() !== lastToken) reconnect();
    }),
    onAppStateChange(() => {
      mayRetryHandshake = true;
      reconnect();
      void recoverFromStart();
    }),
  ];
  reconnect();
  void recoverFromStart();
}

export function stop(): void {
  for (const unsubscribe of unsubscribes.splice(0)) unsubscribe();
  connection?.removeAllListeners().disconnect();
  connection = null;
  lastToken = null;
}

export const isConnected = (): boolean => connection?.connected ?? false;

// The emitters drop their event while disconnected. More than 20 events in 10 s close the channel.

export function emitTyping(conversationId: string): void {
  if (isConnected() && conversationId) connection?.emit("chat:typing", { conversationId });
}

/** The service holds back chat pushes for 60 s after each ping. */
export function presencePing(): void {
  if (isConnected()) connection?.emit("presence:ping", {});
}
