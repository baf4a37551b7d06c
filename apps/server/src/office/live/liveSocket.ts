/** One connection of the desktop's live channel. */
import type { TypingAck } from "@quorvex/contracts/chat";
import type {
  ClientEvents,
  ConnectionState,
  ServerToClient,
  SocketRefusalCode,
} from "@quorvex/contracts/live";
import type { DefaultEventsMap, Server, Socket } from "socket.io";
import type { Identity } from "../../core/realtime/rooms.ts";
import type { Admission } from "./policy.ts";

export interface ConnectionData extends Admission {
  /** Null for a team member without an agent, who takes no part in presence. */
  ident: Identity | null;
  /** The presence state that the client reported last. */
  pstate: ConnectionState;
  /** Computed at the handshake, and held only until the connection is accepted. */
  rooms?: string[];
}

/** A client can send any arguments with an event. */
type Incoming = Record<keyof ClientEvents, (...args: unknown[]) => void>;

export type LiveServer = Server<Incoming, ServerToClient, DefaultEventsMap, ConnectionData>;
export type LiveSocket = Socket<Incoming, ServerToClient, DefaultEventsMap, ConnectionData>;

export type TypingRelay = (socket: LiveSocket, payload: unknown) => Promise<TypingAck>;

export function isAlive(socket: LiveSocket): boolean {
  return socket.conn.readyState === "open";
}

/** Tells the client why, then closes the connection and its transport. */
export function endSession(socket: LiveSocket, code: SocketRefusalCode): void {
  socket.emit("session:end", { code });
  socket.disconnect(true);
}
