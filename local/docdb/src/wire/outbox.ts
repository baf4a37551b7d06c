import type { Socket } from "node:net";
import { setImmediate } from "../clock.ts";

/**
 * Group commit: holds replies until their changes are in the journal. Concurrent commands share one journal
 * write, and none is acknowledged before that write.
 */
export class Outbox {
  private answers: { socket: Socket; bytes: Buffer | undefined }[] = [];
  private readonly commit: () => void;

  constructor(commit: () => void) {
    this.commit = commit;
  }

  /** Queues a reply. `bytes` is undefined if the client wants no reply; its command is still committed. */
  add(socket: Socket, bytes: Buffer | undefined): void {
    this.answers.push({ socket, bytes });
    if (this.answers.length === 1) setImmediate(() => this.empty());
  }

  /**
   * Commits, then sends the queued replies. A journal error is deliberately not caught and ends the process:
   * memory then holds changes that the journal doesn't, and no client may see them.
   */
  empty(): void {
    this.commit();
    const { answers } = this;
    this.answers = [];
    for (const { socket, bytes } of answers) {
      if (bytes && socket.writable) socket.write(bytes);
    }
  }
}
