import type { Socket } from "node:net";
import { setImmediate } from "../clock.ts";

/**
 * Holds answers back until what they tell of is in the journal. Commands that come at the same time so
 * share one write, and still none is acknowledged before it is safe.
 */
export class Outbox {
  private answers: { socket: Socket; bytes: Buffer | undefined }[] = [];
  private readonly commit: () => void;

  constructor(commit: () => void) {
    this.commit = commit;
  }

  /** A client that wants no answer still wants its command to last. */
  add(socket: Socket, bytes: Buffer | undefined): void {
    this.answers.push({ socket, bytes });
    if (this.answers.length === 1) setImmediate(() => this.empty());
  }

  /**
   * If the journal can't be written, the error is left to end the process: memory is then ahead of the
   * journal, and nobody must hear of it.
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
