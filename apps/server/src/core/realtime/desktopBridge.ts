/**
 * Carries desktop live events out of the phone app's processes. Their database user can't read who must get
 * an event, so they publish its ids, and the main API works out the rooms.
 */
import type { LiveEvents } from "@quorvex/contracts/live";
import type { Redis } from "ioredis";
import { logFor } from "../../platform/log.ts";
import { safeRedis } from "../../platform/redis/redisClients.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { notificationNew } from "./notificationNew.ts";
import { companyPeopleRooms } from "./rooms.ts";
import { toLocalRooms, usesRedis } from "./toRooms.ts";

export const CHANNEL = "qv:mobile->desktop";

type ChatEvent = "chat:message" | "chat:update";

export type BridgeMessage =
  | { type: "notification"; agentId: string; dedupeKey: string }
  | { type: "chat"; companyId: string; event: ChatEvent; payload: LiveEvents[ChatEvent] };

let publisher: Redis | undefined;
let subscriber: Redis | undefined;

/** True when the message was handed to the client. Never throws and never waits for Redis. */
export function publish(message: BridgeMessage): boolean {
  try {
    if (!usesRedis()) return false;
    publisher ??= safeRedis("bridge-pub");
    void publisher.publish(CHANNEL, JSON.stringify(message));
    return true;
  } catch (error) {
    logFor("desktopBridge.publish").error(message.type, error);
    return false;
  }
}

function parse(text: string): Partial<BridgeMessage> | null {
  try {
    return JSON.parse(text) as Partial<BridgeMessage> | null;
  } catch {
    return null;
  }
}

/** Every API process gets the message, so each one serves only its own connections. */
async function handle(message: Partial<BridgeMessage> | null): Promise<void> {
  try {
    if (message?.type === "notification" && message.agentId && message.dedupeKey) {
      await notificationNew(message.agentId, message.dedupeKey, toLocalRooms);
    } else if (message?.type === "chat" && message.companyId && message.event) {
      const company = await Companies.findById(message.companyId).select("agentId teamID").lean();
      const payload = message.payload ?? ({} as LiveEvents[ChatEvent]);
      await toLocalRooms(companyPeopleRooms(company), message.event, payload);
    }
  } catch (error) {
    logFor("desktopBridge.handle").error(String(message?.type), error);
  }
}

/** For the main API. If Redis is down, the subscription starts when it is back. */
export function subscribe(): void {
  if (subscriber) return;
  subscriber = safeRedis("bridge-sub", { subscriber: true });
  subscriber.on("message", (_channel: string, text: string) => void handle(parse(text)));
  void subscriber.subscribe(CHANNEL);
}

export function close(): void {
  publisher?.disconnect();
  subscriber?.disconnect();
  publisher = undefined;
  subscriber = undefined;
}
