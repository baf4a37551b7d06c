/** The phone's socket server. It is separate from the desktop's: its own handshake, rooms and adapter key. */
import type { Server as HttpServer } from "node:http";
import type { MobileHandshakeRefusal } from "@quorvex/contracts/mobileLive";
import { createAdapter } from "@socket.io/redis-adapter";
import type { Express } from "express";
import { Server } from "socket.io";
import { setLocal } from "../../../core/realtime/mobileEmit.ts";
import { limitJoins } from "../../../office/live/joinLimit.ts";
import { ADDRESS_HANDSHAKE_LIMIT, HANDSHAKE_LIMIT } from "../../../office/live/policy.ts";
import { keyedBuckets } from "../../../office/live/tokenBuckets.ts";
import { logFor, logged } from "../../../platform/log.ts";
import { safeRedis } from "../../../platform/redis/redisClients.ts";
import { settings } from "../../../platform/settings.ts";
import { addressOf, trackUpgrades } from "../../../platform/requests/upgrades.ts";
import { type AuthFailure, resolve } from "../access/mobileAuth.ts";
import { claimsIn } from "../access/tokens.ts";
import { type PhoneServer, type PhoneSocket, socketSessions } from "./socketSessions.ts";
import { textIn } from "../../../platform/requests/texts.ts";

const CODES: Record<AuthFailure, MobileHandshakeRefusal> = {
  unauth: "TOKEN_INVALID",
  expired: "TOKEN_EXPIRED",
  revoked: "TOKEN_REVOKED",
  state: "STATE_UNAVAILABLE",
};

function refused(message: "rate" | "unauth", code: MobileHandshakeRefusal): Error {
  return Object.assign(new Error(message), { data: { code } });
}

function guardHandshakes(io: PhoneServer, app: Express): void {
  const handshakes = keyedBuckets(HANDSHAKE_LIMIT);
  async function refusalOf(socket: PhoneSocket): Promise<Error | undefined> {
    const token = textIn(socket.handshake.auth["token"]);
    const claims = await claimsIn(`Bearer ${token}`);
    const key = typeof claims === "string" ? addressOf(socket.request, app) : claims.sub;
    if (!handshakes.take(key)) return refused("rate", "RATE_LIMITED");
    if (!token) return refused("unauth", "TOKEN_MISSING");
    const session = await resolve(`Bearer ${token}`);
    if (typeof session === "string") return refused("unauth", CODES[session]);
    socket.data = session;
    return undefined;
  }
  async function decide(socket: PhoneSocket, next: (refusal?: Error) => void): Promise<void> {
    next(
      await refusalOf(socket).catch(
        logged("mobile realtime", "connection not checked:", refused("unauth", "TOKEN_INVALID")),
      ),
    );
  }
  io.use((socket, next) => void decide(socket, next));
}

/** Joins the other instances through Redis. Returns the function that disconnects again. */
function joinCluster(io: PhoneServer): () => void {
  const clients = [
    safeRedis("mobile-adapter-pub"),
    safeRedis("mobile-adapter-sub", { subscriber: true }),
  ] as const;
  try {
    io.adapter(createAdapter(...clients, { key: settings().MOBILE_SOCKET_KEY }));
  } catch (error) {
    logFor("mobile realtime").error("redis adapter atlandı:", error);
  }
  return () => clients.forEach((client) => client.disconnect());
}

/** Returns the function that ends every connection. The HTTP server keeps running, so that its requests can finish. */
export function attach(server: HttpServer, app: Express): () => void {
  const upgraded = trackUpgrades(server);
  const byAddress = keyedBuckets(ADDRESS_HANDSHAKE_LIMIT);
  const io: PhoneServer = new Server(server, {
    // Without long polling the instances need no sticky routing.
    transports: ["websocket"],
    serveClient: false,
    pingInterval: 25_000,
    pingTimeout: 20_000,
    // A token or an id. Parsed, a small message can need a hundred times its memory.
    maxHttpBufferSize: 8_192,
    // A connection needs memory before its client shows a token.
    connectTimeout: 10_000,
    allowRequest: (req, decide) => decide(null, byAddress.take(addressOf(req, app))),
  });
  limitJoins(io);
  const leaveCluster = joinCluster(io);
  guardHandshakes(io, app);
  io.on("connection", socketSessions());
  setLocal(io);
  return () => {
    io.engine.close();
    for (const socket of upgraded) socket.destroy();
    setLocal(null);
    leaveCluster();
  };
}
