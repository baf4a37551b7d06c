/** Sends live events to phones, from any process. Sending never throws and never waits for Redis. */
import type { PhoneLiveEvents } from "@quorvex/contracts/phoneEvents";
import { Emitter } from "@socket.io/redis-emitter";
import type { Redis } from "ioredis";
import { logFor } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { safeRedis } from "../../platform/redis/redisClients.ts";
import { settings } from "../../platform/settings.ts";
import { usesRedis } from "./toRooms.ts";

type PhoneEvent = keyof PhoneLiveEvents;

interface Channel {
  to(rooms: string[]): {
    emit(event: PhoneEvent, payload: never): unknown;
    disconnectSockets(close: boolean): unknown;
  };
  /** Only a socket server has it: its own connections, reached without Redis. */
  local?: Omit<Channel, "local">;
}

/** The mobile socket server puts every connection into its account's and its device's room. */
export const R = {
  account: (accountId: AnyId) => `macc:${String(accountId)}`,
  device: (deviceId: AnyId) => `mdev:${String(deviceId)}`,
} as const;

let local: Channel | undefined;
let publisher: { emitter: Emitter; client: Redis } | undefined;

/** The mobile API registers its socket server here, and withdraws it with no argument. */
export function setLocal(server?: Channel | null): void {
  local = server ?? undefined;
}

function emitter(): Channel | undefined {
  try {
    if (!publisher && usesRedis()) {
      const client = safeRedis("mobile-emitter");
      publisher = { emitter: new Emitter(client, { key: settings().MOBILE_SOCKET_KEY }), client };
    }
  } catch (error) {
    logFor("mobileEmit").error("emitter unavailable:", error);
  }
  return publisher?.emitter;
}

/** True when the event was handed on. */
export function toRooms<Event extends PhoneEvent>(
  rooms: readonly (string | null | undefined)[],
  event: Event,
  payload: PhoneLiveEvents[Event],
): boolean {
  const names = [...new Set(rooms.flatMap((room) => room || []))];
  // An empty list would address every connection.
  const channel = names.length > 0 ? (local ?? emitter()) : undefined;
  try {
    channel?.to(names).emit(event, payload as never);
    return channel !== undefined;
  } catch (error) {
    logFor("mobileEmit.toRooms").error(event, error);
    return false;
  }
}

export function toAccounts<Event extends PhoneEvent>(
  accountIds: readonly (AnyId | null | undefined)[],
  event: Event,
  payload: PhoneLiveEvents[Event],
): boolean {
  return toRooms(
    accountIds.map((id) => (id ? R.account(id) : null)),
    event,
    payload,
  );
}

export function toAccount<Event extends PhoneEvent>(
  accountId: AnyId | null | undefined,
  event: Event,
  payload: PhoneLiveEvents[Event],
): boolean {
  return toAccounts([accountId], event, payload);
}

/** Closes the connections of devices that are signed out. With `tell`, the phones check their session first. */
export function endConnections(deviceIds: readonly AnyId[], { tell }: { tell: boolean }): void {
  const rooms = deviceIds.map(R.device);
  if (tell) toRooms(rooms, "session:revoked", {});
  // An empty list would address every connection.
  const channel = rooms.length > 0 ? (local ?? emitter()) : undefined;
  try {
    channel?.local?.to(rooms).disconnectSockets(true);
    channel?.to(rooms).disconnectSockets(true);
  } catch (error) {
    logFor("mobileEmit.endConnections").error("failed:", error);
  }
}

export function close(): void {
  publisher?.client.disconnect();
  publisher = undefined;
}
