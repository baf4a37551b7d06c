/**
 * The desktop's live channel: its events, their payloads and its refusal codes. An event is only a signal.
 * Apart from team chat messages it carries ids, and the client reads the content again over REST.
 */
import type { AuditCategory } from "./auditLog.ts";
import type { ClientChatEvents, TeamChatEvents, TypingAck } from "./chat.ts";
import type { SubmissionStatus } from "./payRun.ts";
import type { TaskUpdate } from "./task.ts";

export const LIVE_PATH = "/socket.io";

/** Sent with every connection attempt. */
export interface LiveAuth {
  token: string;
  /** The client revision, as in the `X-Client-Rev` header. */
  rev?: number;
}

/** Retrying won't help until the client has a new token or a new build. */
export const FINAL_REFUSALS = [
  "TOKEN_MISSING",
  "TOKEN_INVALID",
  "TOKEN_EXPIRED",
  "TOKEN_NOT_ACTIVE",
  "TOKEN_REVOKED",
  "ACCOUNT_INACTIVE",
  "USER_NOT_FOUND",
  "PASSWORD_CHANGE_REQUIRED",
  "CLIENT_OUTDATED",
  "CLIENT_REV_INVALID",
] as const;

/** The `data.code` (and the message) of a connect error, or the code of `session:end`. */
export type SocketRefusalCode =
  | (typeof FINAL_REFUSALS)[number]
  | "AUTH_STATE_UNAVAILABLE"
  | "CONNECTION_CLOSED"
  | "TOO_MANY_CONNECTIONS"
  | "RATE_LIMITED";

export type ConnectionState = "online" | "away";
export type PresenceState = ConnectionState | "offline";

/** A team chat sends the message itself, a chat with a client in the phone app only its ids. */
type ChatEvents = {
  [Event in keyof TeamChatEvents]: TeamChatEvents[Event] | ClientChatEvents[Event];
};

/** Events from the server to the desktop. */
export interface LiveEvents extends ChatEvents {
  /** Sent right before the server closes this connection. */
  "session:end": { code: SocketRefusalCode };
  /** Events may have been lost. Every client gets it at once, so read again after a random delay. */
  resync: Record<string, never>;
  "notification:new": { item: { _id: string; seq: number } };
  "activity:new": { id: string; category: AuditCategory; createdAt: string | null };
  "presence:update": { id: string; state: PresenceState; lastSeenAt: string | null };
  "submission:update": {
    type: "fps" | "eps";
    id: string;
    companyId: string;
    /** Null when the record no longer exists. */
    status: SubmissionStatus | null;
  };
  "announcement:new": { id: string };
  "task:update": TaskUpdate;
  "transfer:update": { id: string; status: string };
  "company:transferring": { companyId: string };
}

export type LiveEvent = keyof LiveEvents;

/** Events from the desktop to the server. Any other event is dropped. */
export interface ClientEvents {
  "notification:ack": { payload: { id: string }; ack: { ok: boolean } };
  "presence:ping": { payload: { state: ConnectionState }; ack: { ok: boolean } };
  "chat:typing": { payload: { conversationId: string }; ack: TypingAck };
}

/** The two tables as listener signatures, for the socket library's type parameters. */
export type ServerToClient = { [Event in LiveEvent]: (payload: LiveEvents[Event]) => void };
export type ClientToServer = {
  [Event in keyof ClientEvents]: (
    payload: ClientEvents[Event]["payload"],
    ack?: (result: ClientEvents[Event]["ack"]) => void,
  ) => void;
};
