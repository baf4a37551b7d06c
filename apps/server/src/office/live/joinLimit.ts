import type { Server, Socket } from "socket.io";

/** A client joins once, with its token. */
const MOST_JOINS = 5;

interface Packet {
  type: string;
  data?: unknown;
}

/** A packet of socket.io's type 0, "CONNECT". */
const isJoin = ({ type, data }: Packet): boolean =>
  type === "message" && typeof data === "string" && data.startsWith("0");

/**
 * Ends connections that ask again and again to join. The library itself answers a stranger who asks for an unknown
 * namespace, and holds the answers in memory until they are read.
 */
export function limitJoins({ engine }: Pick<Server, "engine">): void {
  engine.on("connection", (connection: Socket["conn"]) => {
    let joins = 0;
    connection.on("packet", (packet: Packet) => {
      if (isJoin(packet)) joins += 1;
      if (joins <= MOST_JOINS) return;
      connection.close(true);
      // Otherwise it stays open until the client agrees.
      connection.request.socket.destroy();
    });
  });
}
