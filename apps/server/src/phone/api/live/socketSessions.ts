/** One phone's connection, from the passed handshake to its end. */
import type {
  MobileAck,
  MobileClientEvents,
  MobileServerEvents,
  MobileServerToClient,
} from "@quorvex/contracts/mobileLive";
import type { Server, Socket } from "socket.io";
import { R } from "../../../core/realtime/mobileEmit.ts";
import { EVENT_LIMIT, MAX_PER_USER } from "../../../office/live/policy.ts";
import { bucket } from "../../../office/live/tokenBuckets.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import { markOffline, markOnline } from "../../push/onlineMarker.ts";
import { markRead, relayTyping } from "../../services/chat/conversations.ts";
import { deviceState, forgetDevice } from "../../services/devices/deviceState.ts";
import type { Session } from "../access/session.ts";
import { fieldsIn } from "../frame/input.ts";

/**
 * Between two typing events of one connection. After an accepted event at 0 ms, one at 2,000 ms is
 * refused and one at 2,500 ms passes.
 */
const TYPING_GAP_MS = 2_500;
/** `setTimeout` fires at once when it is given more. */
const MAX_TIMER_MS = 2_147_483_647;
const BAD_REQUEST: MobileAck = { ok: false, code: "BAD_REQUEST" };

type ClientEvent = keyof MobileClientEvents;
/** A client can send anything under these names. */
type Received = Record<ClientEvent, (...args: unknown[]) => void>;
type Handler = (payload: Record<string, unknown>) => Promise<MobileAck>;

export type PhoneServer = Server<Received, MobileServerToClient, object, Session>;
export type PhoneSocket = Socket<Received, MobileServerToClient, object, Session>;

/**
 * The reason is sent first, since nothing can be sent after the disconnect. `true` closes the
 * underlying connection too, not just this namespace.
 */
function end(socket: PhoneSocket, code: MobileServerEvents["session:end"]["code"]): void {
  socket.emit("session:end", { code });
  socket.disconnect(true);
}

/** The phone then asks the API about its session: it renews an expired token, and signs out when revoked. */
function endSession(socket: PhoneSocket): void {
  socket.emit("session:revoked", {});
  socket.disconnect(true);
}

/** The handshake may have used a device state of 30 s ago, and a revocation since then missed this connection. */
async function endIfRevoked(socket: PhoneSocket): Promise<void> {
  const { deviceId } = socket.data;
  // Without this, `deviceState` could answer with the same remembered state that the handshake
  // used.
  forgetDevice(deviceId);
  if ((await deviceState(deviceId)).revoked) endSession(socket);
}

function handlersFor(accountId: string): [ClientEvent, Handler][] {
  // Belongs to one connection, as `handlersFor` runs once for each. `-Infinity` lets the first
  // event through.
  let lastTypingAt = -Infinity;
  const typing: Handler = async ({ conversationId }) => {
    if (!isRecordId(conversationId)) return BAD_REQUEST;
    if (Date.now() - lastTypingAt < TYPING_GAP_MS) return { ok: false, code: "RATE_LIMITED" };
    // Set before the relay is awaited, so that a second event arriving meanwhile is refused. A
    // relay that fails uses up the gap too.
    lastTypingAt = Date.now();
    // The answer doesn't tell whether the conversation exists.
    await relayTyping({ conversationId, accountId });
    return { ok: true };
  };
  const read: Handler = async ({ conversationId, seq }) => {
    // `Number.isInteger` doesn't convert: 0 passes, while -1, 1.5 and the string "3" are refused.
    if (!isRecordId(conversationId) || !Number.isInteger(seq) || Number(seq) < 0)
      return BAD_REQUEST;
    const result = await markRead({ conversationId, accountId, seq });
    return result.ok ? result : { ok: false, code: result.code ?? "CHAT_NOT_FOUND" };
  };
  const ping: Handler = async () => {
    await markOnline(accountId);
    return { ok: true };
  };
  return [
    ["chat:typing", typing],
    ["chat:read", read],
    ["presence:ping", ping],
  ];
}

function handleEvents(socket: PhoneSocket): void {
  const events = bucket(EVENT_LIMIT);
  async function handle(handler: Handler, args: unknown[]): Promise<void> {
    const result = await handler(fieldsIn(args[0])).catch(
      logged("mobile realtime", "event failed:", { ok: false, code: "ERROR" } satisfies MobileAck),
    );
    // Socket.IO puts the acknowledgement last, and only if the client asked for one. A failed
    // handler has already become an `ERROR` answer here, so the client isn't left waiting.
    const acknowledge = args.at(-1);
    if (typeof acknowledge === "function") acknowledge(result);
  }
  // Whatever its name.
  socket.use((_event, next) => (events.take() ? next() : end(socket, "EVENT_LIMIT")));
  for (const [event, handler] of handlersFor(socket.data.accountId)) {
    socket.on(event, (...args: unknown[]) => void handle(handler, args));
  }
}

function endAtExpiry(socket: PhoneSocket): void {
  const { exp } = socket.data;
  if (!exp) return;
  // `exp` is in seconds. A token with 900 s left gives 900,000 ms; one that has run out gives 0
  // and ends almost at once. `unref` keeps the timer from holding the process open.
  const timer = setTimeout(
    () => endSession(socket),
    Math.min(Math.max(exp * 1000 - Date.now(), 0), MAX_TIMER_MS),
  ).unref();
  // Otherwise the timer would keep a closed socket in memory until the token expires.
  socket.once("disconnect", () => clearTimeout(timer));
}

/** The connection listener of one server. It limits the connections of each account in this process. */
export function socketSessions(): (socket: PhoneSocket) => void {
  const byAccount = new Map<string, Set<PhoneSocket>>();
  return (socket) => {
    const { accountId, deviceId } = socket.data;
    const own = byAccount.get(accountId) ?? new Set();
    byAccount.set(accountId, own.add(socket));
    // A Set keeps the order of insertion, so its first member is the oldest connection. The new
    // one is already in it when the size is compared: the newcomer stays, and the oldest is ended.
    const [oldest] = own;
    if (oldest && own.size > MAX_PER_USER) end(oldest, "TOO_MANY_CONNECTIONS");
    socket.once("disconnect", () => {
      own.delete(socket);
      // The account's other connections here keep it online. The map entry goes with the last one,
      // so the map doesn't grow with past accounts.
      if (own.size > 0) return;
      byAccount.delete(accountId);
      void markOffline(accountId);
    });
    // Joined before the device's state is read again. In the other order, a revocation sent
    // between the two steps could be missed by both.
    void socket.join([R.account(accountId), R.device(deviceId)]);
    endIfRevoked(socket).catch(logged("mobile realtime", "session not checked:"));
    void markOnline(accountId);
    handleEvents(socket);
    endAtExpiry(socket);
  };
}
