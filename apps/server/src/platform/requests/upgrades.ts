/** WebSocket upgrades, which Express never sees. */
import type { IncomingMessage, Server } from "node:http";
import type { Duplex } from "node:stream";
import type { Express, Request } from "express";
import { clientIp } from "./clientAddress.ts";

/** The client's address. Express's request prototype supplies `ip`, with the app's proxy trust rule. */
export function addressOf({ headers, socket }: IncomingMessage, app: Express): string {
  const fields = { headers: { value: headers }, socket: { value: socket } };
  return clientIp(Object.create(app.request, fields) as Request);
}

/** The HTTP server neither closes upgraded sockets nor finishes closing while one is open. */
export function trackUpgrades(httpServer: Server): ReadonlySet<Duplex> {
  const upgraded = new Set<Duplex>();
  httpServer.on("upgrade", (_req, socket) => {
    upgraded.add(socket);
    socket.once("close", () => upgraded.delete(socket));
  });
  return upgraded;
}
