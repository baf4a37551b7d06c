/** The phone's live channel (path "/socket.io", WebSocket only) and its push messages. */
import type { PhoneLiveEvents } from "./phoneEvents.ts";

export interface MobileHandshake {
  /** The access token. */
  token: string;
  appVersion?: string;
}

/** A refused handshake's `error.data.code`. */
export type MobileHandshakeRefusal =
  | "RATE_LIMITED"
  | "TOKEN_MISSING"
  | "TOKEN_INVALID"
  | "TOKEN_EXPIRED"
  | "TOKEN_REVOKED"
  | "STATE_UNAVAILABLE";

/** "session:revoked" also comes when the socket's access token expires. */
export interface MobileServerEvents extends PhoneLiveEvents {
  /** Sent to one socket just before the server closes it. */
  "session:end": { code: "TOO_MANY_CONNECTIONS" | "EVENT_LIMIT" };
}

export type MobileAck = { ok: true; seq?: number } | { ok: false; code: string };

export interface MobileClientEvents {
  "chat:typing": { conversationId: string };
  "chat:read": { conversationId: string; seq: number };
  /** Keeps the account online for 60 s, which holds back chat pushes. */
  "presence:ping": object;
}

export type MobileServerToClient = {
  [Event in keyof MobileServerEvents]: (payload: MobileServerEvents[Event]) => void;
};
export type MobileClientToServer = {
  [Event in keyof MobileClientEvents]: (
    payload: MobileClientEvents[Event],
    ack?: (result: MobileAck) => void,
  ) => void;
};

/** The Android notification channel of a push. */
export type PushChannel = "security" | "chat" | "important" | "general";

/** The data of every push. A value that the notification doesn't have is "". */
export interface PushData {
  notificationId: string;
  type: string;
  role: string;
  linkId: string;
  refKind: string;
  refId: string;
  important: "1" | "0";
}
