/*
 * Cuts a socket's byte stream into messages, runs them one at a time and hands the replies to the
 * outbox in order of arrival. Incoming bytes collect until a message is complete, which then joins
 * a queue. Only the head of the queue is ever scheduled in `turns`, and it stays there until it is
 * answered; finishing it schedules the next. Closing sets a flag that each later step checks,
 * because turns and timers already scheduled still run.
 */
import type { Socket } from "node:net";
import type { Identity } from "../access/identity.ts";
import { setTimeout } from "../clock.ts";
import { MAX_MESSAGE_BYTES } from "../commands/connection.ts";
import { execute } from "../commands/execute.ts";
import type { Server } from "../commands/command.ts";
import type { Failure } from "../commands/failPoint.ts";
import { DatabaseError } from "../errors.ts";
import { refuseForbiddenName } from "./forbiddenName.ts";
import { commandNameIn, HEADER_BYTES, type Message, readMessage } from "./message.ts";
import type { Outbox } from "./outbox.ts";
import { replyTo } from "./reply.ts";
import type { Turns } from "./turns.ts";

/** Backpressure: stop reading from a client while this many of its messages are queued. */
const MAX_WAITING = 100;

/** One client's connection: splits the byte stream into messages and answers them in order. */
export class Connection {
  private readonly socket: Socket;
  private readonly server: Server;
  private readonly identity: Identity;
  private readonly turns: Turns;
  private readonly outbox: Outbox;
  /**
   * Bytes not yet cut into messages. `received` is their total length, so the two must change
   * together.
   */
  private chunks: Buffer[] = [];
  private received = 0;
  /** Complete messages in the queue. The first one is being processed. */
  private readonly waiting: Buffer[] = [];
  /** Once set, queued messages are no longer run. */
  private isClosed = false;

  constructor(
    socket: Socket,
    server: Server,
    identity: Identity,
    { turns, outbox }: { turns: Turns; outbox: Outbox },
  ) {
    this.socket = socket;
    this.server = server;
    this.identity = identity;
    this.turns = turns;
    this.outbox = outbox;
    socket.setNoDelay(true);
    socket.on("data", (chunk) => this.receive(chunk));
    // Without a listener, Node would throw the error and could end the process.
    socket.on("error", () => {}); // a disconnect is normal; "close" follows
  }

  close(): void {
    this.isClosed = true;
    this.socket.destroy();
  }

  private receive(chunk: Buffer): void {
    this.chunks.push(chunk);
    this.received += chunk.length;
    while (this.received >= HEADER_BYTES) {
      const [first = chunk] = this.chunks;
      // The length prefix itself can be split over several chunks.
      const start = first.length < 4 ? Buffer.concat(this.chunks) : first;
      const length = start.readInt32LE(0);
      // The lower bound also keeps the loop moving: a length of 0 would take no bytes and repeat
      // forever.
      if (length < HEADER_BYTES || length > MAX_MESSAGE_BYTES) {
        console.warn(`[docdb] connection closed: a message of ${length} bytes`);
        this.close();
        return;
      }
      if (this.received < length) return;
      // Chunks are joined once the whole message is there. With 100 bytes received and a length of
      // 60, the first 60 are queued and 40 stay for the next round.
      const bytes = this.chunks.length > 1 ? Buffer.concat(this.chunks) : first;
      this.received -= length;
      this.chunks = this.received > 0 ? [bytes.subarray(length)] : [];
      this.enqueue(bytes.subarray(0, length));
    }
  }

  private enqueue(message: Buffer): void {
    this.waiting.push(message);
    // A length of 1 means that nothing was in progress. Otherwise the message ahead plans this one
    // when it finishes.
    if (this.waiting.length === 1) this.planNext();
    if (this.waiting.length > MAX_WAITING) this.socket.pause();
  }

  private planNext(): void {
    const [message] = this.waiting;
    if (!message) return;
    // The name is read from the raw bytes, as the message is parsed only when its turn comes.
    const isHeartbeat = ["hello", "ismaster", "isMaster"].includes(commandNameIn(message));
    this.turns.run(() => this.handle(message), isHeartbeat);
  }

  private handle(bytes: Buffer): void {
    // The connection may have closed while the message waited for its turn.
    if (this.isClosed) return;
    let message: Message;
    try {
      message = readMessage(bytes);
    } catch (error) {
      console.warn(`[docdb] connection closed: ${String(error)}`);
      this.close();
      return;
    }
    const failure = this.server.failPoint.failureFor(message.request);
    // Runs at once or after a delay. Meanwhile the message stays at the head of the queue, so
    // later ones can't overtake it. Reading resumes only when the queue is empty, not as soon as
    // it falls below the limit.
    const finish = () => {
      if (this.isClosed) return;
      this.answer(message, bytes, failure);
      this.waiting.shift();
      if (this.waiting.length === 0 && this.socket.isPaused()) this.socket.resume();
      this.planNext();
    };
    if (failure?.delayMs) setTimeout(() => this.turns.run(finish, false), failure.delayMs);
    else finish();
  }

  private answer(message: Message, bytes: Buffer, failure: Failure | undefined): void {
    if (failure?.closesConnection) {
      this.close();
      return;
    }
    let reply: Buffer;
    try {
      // Thrown inside the `try`, so an injected error is answered like a real one and the command
      // doesn't run.
      if (failure?.error) throw failure.error;
      refuseForbiddenName(bytes, message.request);
      reply = replyTo(message, execute(this.server, this.identity, message.request));
    } catch (error) {
      reply = replyTo(message, asDatabaseError(error));
    }
    // A command whose client wants no reply has still run; the outbox then gets `undefined`.
    this.outbox.add(this.socket, message.wantsReply ? reply : undefined);
  }
}

/**
 * A `DatabaseError` is an ordinary answer to the client; anything else is logged before it is
 * wrapped.
 */
function asDatabaseError(error: unknown): DatabaseError {
  if (error instanceof DatabaseError) return error;
  console.error("[docdb] unexpected error:", error);
  return new DatabaseError("UnknownError", String(error));
}
