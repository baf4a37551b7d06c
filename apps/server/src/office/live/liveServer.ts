/** The desktop's live channel: a WebSocket server on the HTTP listener of every API process. */
import type { Server as HttpServer } from "node:http";
import { LIVE_PATH, type SocketRefusalCode } from "@quorvex/contracts/live";
import { createAdapter } from "@socket.io/redis-adapter";
import type { Express } from "express";
import { Server } from "socket.io";
import { dropActivityWindows } from "../../core/realtime/activityNew.ts";
import * as desktopBridge from "../../core/realtime/desktopBridge.ts";
import { setLocal, usesRedis } from "../../core/realtime/toRooms.ts";
import { logFor } from "../../platform/log.ts";
import { safeRedis } from "../../platform/redis/redisClients.ts";
import { settings } from "../../platform/settings.ts";
import { trackUpgrades } from "../../platform/requests/upgrades.ts";
import { Connections } from "./connections.ts";
import { admit, transportGate } from "./handshake.ts";
import { limitJoins } from "./joinLimit.ts";
import type { LiveServer, LiveSocket, TypingRelay } from "./liveSocket.ts";
import { closePresenceStore, openPresenceStore, procStat } from "./presence/presenceStore.ts";
import { finishPresenceUpdates } from "./presence/presenceUpdates.ts";
import { startSession } from "./session.ts";
import { sweepConnections } from "./sweep.ts";

export interface LiveOptions {
  onTyping: TypingRelay;
  /** Resolves once the process has opened its database, with false if that takes too long. */
  isOpen?: () => Promise<boolean>;
}

export interface LiveChannel {
  /** Runs the minute sweep now, unless one is running. */
  sweep(): Promise<void>;
  connectionsOf(userId: string): number;
  /** Ends every connection and leaves the HTTP server running, so that its requests can finish. */
  close(): Promise<void>;
}

function createServer(httpServer: HttpServer, app: Express): LiveServer {
  const refusalOf = transportGate(app);
  return new Server(httpServer, {
    path: LIVE_PATH,
    // Without long polling the reverse proxy needs no sticky routing.
    transports: ["websocket"],
    serveClient: false,
    maxHttpBufferSize: 8_192,
    // Well below the 100 s after which the network edge cuts an idle connection.
    pingInterval: 25_000,
    pingTimeout: 20_000,
    connectTimeout: 10_000,
    allowRequest: (req, decide) => decide(null, refusalOf(req) === null),
  });
}

/** Joins the other processes through Redis. Returns the function that disconnects again. */
function joinCluster(io: LiveServer): () => void {
  const publisher = safeRedis("adapter-pub");
  const subscriber = safeRedis("adapter-sub", { subscriber: true });
  io.adapter(createAdapter(publisher, subscriber));
  // Redis keeps no messages for a disconnected subscriber, including one that has never connected.
  let missedEvents = false;
  subscriber.on("close", () => {
    missedEvents = true;
  });
  subscriber.on("ready", () => {
    if (missedEvents) io.local.emit("resync", {});
  });
  desktopBridge.subscribe();
  openPresenceStore();
  return () => {
    desktopBridge.close();
    publisher.disconnect();
    subscriber.disconnect();
  };
}

/** Without Redis the server still delivers the events of its own process. */
function tryJoinCluster(io: LiveServer): (() => void) | undefined {
  try {
    return usesRedis() ? joinCluster(io) : undefined;
  } catch (error) {
    logFor("realtime").error("Redis adapter not attached:", error);
    return undefined;
  }
}

function guardHandshakes(
  io: LiveServer,
  connections: Connections,
  isOpen: () => Promise<boolean>,
): void {
  async function refusalOf(socket: LiveSocket): Promise<SocketRefusalCode | null> {
    try {
      return (await isOpen()) ? await admit(socket, connections) : "AUTH_STATE_UNAVAILABLE";
    } catch (error) {
      logFor("realtime.auth").error("handshake failed:", error);
      return "AUTH_STATE_UNAVAILABLE";
    }
  }
  async function decide(socket: LiveSocket, next: (refusal?: Error) => void): Promise<void> {
    const code = await refusalOf(socket);
    next(code ? Object.assign(new Error(code), { data: { code } }) : undefined);
  }
  io.use((socket, next) => void decide(socket, next));
}

export function attach(
  httpServer: HttpServer,
  app: Express,
  { onTyping, isOpen = () => Promise.resolve(true) }: LiveOptions,
): LiveChannel {
  const upgraded = trackUpgrades(httpServer);
  const io = createServer(httpServer, app);
  limitJoins(io);
  const leaveCluster = tryJoinCluster(io);
  const connections = new Connections();
  guardHandshakes(io, connections, isOpen);
  io.on("connection", (socket) => startSession(socket, onTyping));
  setLocal(io);

  let isSweeping = false;
  async function sweep(): Promise<void> {
    if (isSweeping) return;
    isSweeping = true;
    await sweepConnections(connections);
    await procStat(io.engine.clientsCount);
    isSweeping = false;
  }
  const timer = setInterval(() => void sweep(), settings().REALTIME_SWEEP_MS).unref();

  return {
    sweep,
    connectionsOf: (userId) => connections.of(userId).length,
    async close() {
      clearInterval(timer);
      // Closing the transports makes clients reconnect by themselves, to another process.
      io.engine.close();
      for (const socket of upgraded) socket.destroy();
      await finishPresenceUpdates();
      setLocal(null);
      dropActivityWindows();
      leaveCluster?.();
      closePresenceStore();
    },
  };
}
