/** The two stages of opening a connection. An upgrade request passes none of the HTTP guards. */
import type { IncomingMessage } from "node:http";
import type { SocketRefusalCode } from "@quorvex/contracts/live";
import type { Express } from "express";
import { accountState } from "../../core/access/accountState.ts";
import { minClientRev } from "../../core/access/clientRevision.ts";
import { identityOf, roomsOf } from "../../core/realtime/rooms.ts";
import { addressOf } from "../../platform/requests/upgrades.ts";
import type { Connections } from "./connections.ts";
import { isAlive, type LiveSocket } from "./liveSocket.ts";
import { ADDRESS_HANDSHAKE_LIMIT, authenticate, HANDSHAKE_LIMIT, originAllowed } from "./policy.ts";
import { keyedBuckets } from "./tokenBuckets.ts";

/** The first stage, before a WebSocket exists. The client sees only a failed transport, never the code. */
export function transportGate(app: Express) {
  const byAddress = keyedBuckets(ADDRESS_HANDSHAKE_LIMIT);
  return (req: IncomingMessage): "ORIGIN_NOT_ALLOWED" | "TOO_MANY_HANDSHAKES" | null => {
    if (!originAllowed(req.headers.origin)) return "ORIGIN_NOT_ALLOWED";
    return byAddress.take(addressOf(req, app)) ? null : "TOO_MANY_HANDSHAKES";
  };
}

const byPerson = keyedBuckets(HANDSHAKE_LIMIT);

/** The second stage. Returns the refusal, or null once the connection is counted and has its data. */
export async function admit(
  socket: LiveSocket,
  connections: Connections,
): Promise<SocketRefusalCode | null> {
  const options = { minRev: minClientRev(), stateOf: accountState };
  const auth = await authenticate(socket.handshake.auth, options);
  if (!auth.ok) return auth.code;
  const { userId, tv, exp } = auth;
  if (!byPerson.take(userId)) return "RATE_LIMITED";
  const [rooms, ident] = await Promise.all([roomsOf(userId), identityOf(userId)]);
  if (!rooms) return "USER_NOT_FOUND";
  if (!isAlive(socket)) return "CONNECTION_CLOSED";
  if (!connections.tryAdd(userId, socket)) return "TOO_MANY_CONNECTIONS";
  socket.data = { userId, tv, exp, ident, rooms, pstate: "online" };
  return null;
}
