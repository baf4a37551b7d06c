/**
 * Sends an event to rooms of the desktop's live channel, from any process. Sending never throws and never
 * waits for Redis: the record behind the event is already stored, and the desktop catches up over REST.
 */
import type { LiveEvent, LiveEvents } from "@quorvex/contracts/live";
import { Emitter } from "@socket.io/redis-emitter";
import type { Redis } from "ioredis";
import type { Server } from "socket.io";
import { logFor } from "../../platform/log.ts";
import { safeRedis } from "../../platform/redis/redisClients.ts";
import type { Serialisable } from "../../platform/requests/routes.ts";
import { settings } from "../../platform/settings.ts";
import { within } from "../../platform/limits/timeLimit.ts";

const QUIT_TIMEOUT_MS = 1_000;

type Rooms = readonly (string | null | undefined)[];
export type LivePayload<Event extends LiveEvent> = Serialisable<LiveEvents[Event]>;

let local: Server | null = null;
let publisher: { emitter: Emitter; client: Redis } | null = null;

/** What the emitter needs of a Redis client. It doesn't await `publish`, so that must never reject. */
export interface Publisher {
  publish(channel: string, message: string | Buffer): unknown;
}

let borrowPublisher: (() => Publisher | null) | null = null;

/** For a process that has a Redis client already, or none: no connection is opened for the emitter. */
export function publishThrough(source: () => Publisher | null): void {
  borrowPublisher = source;
}

/** An API process registers its socket server here, and withdraws it with null. */
export function setLocal(server: Server | null): void {
  local = server;
}

export function localServer(): Server | null {
  return local;
}

export function usesRedis(): boolean {
  return settings().REALTIME_REDIS !== "off";
}

/** Reaches the API processes through Redis. Null while the live channel runs without Redis. */
export function emitter(): Emitter | null {
  if (borrowPublisher) {
    const client = borrowPublisher();
    return client && new Emitter(client);
  }
  if (!publisher && usesRedis()) {
    const client = safeRedis("emitter");
    publisher = { emitter: new Emitter(client), client };
  }
  return publisher?.emitter ?? null;
}

interface Channel {
  to(rooms: string[]): { emit(event: string, payload: unknown): unknown };
}

function send(channel: () => Channel | null, rooms: Rooms, event: string, payload: object) {
  const names = [...new Set(rooms.filter(Boolean).map(String))];
  // An empty list would address every connection.
  if (names.length === 0) return false;
  try {
    const target = channel()?.to(names);
    // Redis carries MessagePack, which would encode dates and object ids differently from JSON.
    target?.emit(event, JSON.parse(JSON.stringify(payload)));
    return target !== undefined;
  } catch (error) {
    logFor("realtime.emit").error(event, error);
    return false;
  }
}

/** True when the event was handed on. */
export async function toRooms<Event extends LiveEvent>(
  rooms: Rooms,
  event: Event,
  payload: LivePayload<Event>,
): Promise<boolean> {
  return send(() => local ?? emitter(), rooms, event, payload);
}

/** Only to this process's connections: for a signal that every API process receives itself. */
export const toLocalRooms: typeof toRooms = async (rooms, event, payload) =>
  send(() => local?.local ?? null, rooms, event, payload);

/** A process without a socket server calls this before it ends. Events already handed on still go out. */
export async function closeEmitter(): Promise<void> {
  const client = publisher?.client;
  publisher = null;
  if (!client) return;
  await within(QUIT_TIMEOUT_MS, "Redis quit", client.quit()).catch(() => client.disconnect());
}
