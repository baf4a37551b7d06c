/** An accepted connection: its rooms, its expiry, and the three events that a client may send. */
import type { ClientEvents } from "@quorvex/contracts/live";
import { logFor } from "../../platform/log.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { endSession, type LiveSocket, type TypingRelay } from "./liveSocket.ts";
import { EVENT_LIMIT } from "./policy.ts";
import { isConnectionState } from "./presence/entries.ts";
import { leavePresence, refreshPresence } from "./presence/presenceUpdates.ts";
import { bucket } from "./tokenBuckets.ts";

/** The longest delay that `setTimeout` accepts. */
const MAX_TIMER = 2_147_483_647;

type Handlers = {
  [Event in keyof ClientEvents]: (payload: unknown) => Promise<ClientEvents[Event]["ack"]>;
};

/**
 * Ends the session when its token expires. A delay above the limit would make Node fire almost at
 * once, so a long wait is split: 30 days are 2,592,000,000 ms, which takes one full timer and then
 * 444,516,353 ms.
 */
function endAtExpiry(socket: LiveSocket, expiresAtMs: number): void {
  let timer: NodeJS.Timeout;
  const arm = (): void => {
    // Read from the clock at each arming, so the parts don't add up their delays. A token that has
    // already expired gives 0.
    const leftMs = Math.max(0, expiresAtMs - Date.now());
    timer =
      leftMs > MAX_TIMER
        ? setTimeout(arm, MAX_TIMER)
        : setTimeout(endSession, leftMs, socket, "TOKEN_EXPIRED");
  };
  arm();
  // `timer` is read at the disconnect, so this clears whichever part is then running.
  socket.once("disconnect", () => clearTimeout(timer));
}

/**
 * Payloads come unchecked from the client; anything but an object yields undefined, which the
 * handlers then refuse.
 */
function fieldOf(payload: unknown, name: string): unknown {
  return typeof payload === "object" && payload !== null ? Reflect.get(payload, name) : undefined;
}

function handlersOf(socket: LiveSocket, onTyping: TypingRelay): Handlers {
  return {
    // Read marks go through REST.
    "notification:ack": async (payload) => ({ ok: isRecordId(fieldOf(payload, "id")) }),
    "presence:ping": async (payload) => {
      const state = fieldOf(payload, "state");
      if (!isConnectionState(state)) return { ok: false };
      // Must precede the refresh, which reads the state from here. The sweep repeats it until the
      // next ping.
      socket.data.pstate = state;
      // Not awaited, so the client's answer doesn't wait for Redis.
      void refreshPresence(socket);
      return { ok: true };
    },
    "chat:typing": async (payload) => {
      // `respond` is started without a catch, so a rejection that got past here would be unhandled
      // and the client would get no answer.
      try {
        return await onTyping(socket, payload);
      } catch (error) {
        logFor("realtime.typing").error("failed:", error);
        return { ok: false, code: "UNAVAILABLE" };
      }
    },
  };
}

function listen(socket: LiveSocket, handlers: Handlers): void {
  const events = bucket(EVENT_LIMIT);
  // Runs before any listener. Unknown events use up a token too, then are dropped without an
  // answer because `next` is not called. `hasOwn` keeps inherited names such as "toString" from
  // passing as events.
  socket.use(([event], next) => {
    if (!events.take()) endSession(socket, "RATE_LIMITED");
    else if (Object.hasOwn(handlers, event)) next();
  });
  for (const event of Object.keys(handlers) as (keyof Handlers)[]) {
    const respond = async (args: unknown[]): Promise<void> => {
      const result = await handlers[event](args[0]);
      // Socket.IO passes the acknowledgement callback last, and only if the client asked for one.
      // When it is the sole argument it also arrives as the payload, which `fieldOf` reads as
      // having no fields.
      const ack = args.at(-1);
      if (typeof ack === "function") Reflect.apply(ack, undefined, [result]);
    };
    socket.on(event, (...args: unknown[]) => void respond(args));
  }
  // A refused packet. Without a listener the error would end the process.
  socket.on("error", () => {});
}

/**
 * Expects `socket.data` to be filled by the handshake. The rooms are used once and dropped, since
 * the sweep works them out afresh.
 */
export function startSession(socket: LiveSocket, onTyping: TypingRelay): void {
  const { rooms = [], exp } = socket.data;
  void socket.join(rooms);
  delete socket.data.rooms;
  // `exp` is in seconds, timers in milliseconds. Without an expiry no timer is set.
  if (exp !== null) endAtExpiry(socket, exp * 1_000);
  listen(socket, handlersOf(socket, onTyping));
  // Stores the local entry before it returns, so the disconnect listener below always has an entry
  // to remove.
  void refreshPresence(socket);
  socket.once("disconnect", () => leavePresence(socket));
}
