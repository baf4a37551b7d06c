/** Checks every connection's account again, and brings its rooms and presence up to date. */
import { accountState } from "../../core/access/accountState.ts";
import { roomsOf } from "../../core/realtime/rooms.ts";
import { logFor } from "../../platform/log.ts";
import type { Connections } from "./connections.ts";
import { endSession, type LiveSocket } from "./liveSocket.ts";
import { refreshPresence } from "./presence/presenceUpdates.ts";

function moveToRooms(socket: LiveSocket, rooms: string[]): void {
  const kept = new Set([socket.id, ...rooms]);
  for (const room of socket.rooms) {
    if (!kept.has(room)) void socket.leave(room);
  }
  void socket.join(rooms);
}

async function sweepPerson(userId: string, sockets: readonly LiveSocket[]): Promise<void> {
  // With the newest token version, so that a cached state older than that token is read again.
  const state = await accountState(userId, Math.max(...sockets.map(({ data }) => data.tv)));
  const isActive = state.found && state.active;
  const rooms = isActive && !state.mustChange ? await roomsOf(userId) : null;
  for (const socket of sockets) {
    if (isActive && state.mustChange) endSession(socket, "PASSWORD_CHANGE_REQUIRED");
    else if (!rooms) endSession(socket, "ACCOUNT_INACTIVE");
    else if (socket.data.tv !== state.tv) endSession(socket, "TOKEN_REVOKED");
    else if (socket.connected) {
      moveToRooms(socket, rooms);
      void refreshPresence(socket);
    }
  }
}

/** When a person's account can't be read, their connections stay until the next sweep. */
export async function sweepConnections(connections: Connections): Promise<void> {
  for (const userId of connections.people()) {
    const sockets = connections.of(userId);
    if (sockets.length === 0) continue;
    await sweepPerson(userId, sockets).catch((error: unknown) => {
      logFor("realtime.sweep").error(userId, error);
    });
  }
}
