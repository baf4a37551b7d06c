import { isAlive, type LiveSocket } from "./liveSocket.ts";
import { MAX_PER_USER } from "./policy.ts";

/** This process's connections by person, from the end of their handshake until their transport closes. */
export class Connections {
  readonly #byUser = new Map<string, Set<LiveSocket>>();

  people(): string[] {
    return [...this.#byUser.keys()];
  }

  /** Also forgets the person's connections whose transport has closed. */
  of(userId: string): LiveSocket[] {
    for (const socket of this.#byUser.get(userId) ?? []) {
      if (!isAlive(socket)) this.#remove(userId, socket);
    }
    return [...(this.#byUser.get(userId) ?? [])];
  }

  /** False at the limit. Synchronous, so that two handshakes can't both take the last place. */
  tryAdd(userId: string, socket: LiveSocket): boolean {
    const others = this.of(userId);
    if (others.length >= MAX_PER_USER) return false;
    this.#byUser.set(userId, new Set([...others, socket]));
    const remove = (): void => {
      socket.conn.off("close", remove);
      this.#remove(userId, socket);
    };
    socket.conn.once("close", remove);
    socket.once("disconnect", remove);
    return true;
  }

  #remove(userId: string, socket: LiveSocket): void {
    const sockets = this.#byUser.get(userId);
    sockets?.delete(socket);
    if (sockets?.size === 0) this.#byUser.delete(userId);
  }
}
