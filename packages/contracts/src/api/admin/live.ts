/** Who is online, and the state of Redis, the API processes and the job queues. */
import type { PersonType } from "../../account.ts";
import type { PresenceState } from "../../live.ts";
import { route, type Success } from "../route.ts";

export interface LiveCounts {
  agents: number;
  employers: number;
  /** Team members. */
  managers: number;
  sockets: number;
  at: string;
}

export interface LiveSummary extends LiveCounts {
  /** False without a Redis address. */
  configured: boolean;
  /** False when the presence data couldn't be read. The counts are then 0. */
  ok: boolean;
  error?: string;
}

type OwnerType = Exclude<PersonType, "team">;

/** An account of which somebody was active in the last 24 hours. */
export interface LiveTenant {
  /** The owner's id. */
  tenantId: string;
  name: string;
  ownerName: string;
  type: OwnerType;
  ownerState: PresenceState;
  managersOnline: number;
  managersAway: number;
  managersTotal: number;
  connected: boolean;
  lastActivity: string | null;
}

export interface LivePerson {
  id: string;
  role: PersonType;
  name: string;
  email: string;
  status: string;
  lastSeenAt: string | null;
  state: PresenceState;
  sockets: number;
}

export interface LiveTenantPeople {
  tenantId: string;
  type: OwnerType;
  /** The owner comes first. */
  people: LivePerson[];
}

export type HistoryRange = "24h" | "7d";

/** `stepMs` is the time between two points of the history. */
export const HISTORY_RANGES = {
  "24h": { spanMs: 86_400_000, stepMs: 300_000 },
  "7d": { spanMs: 7 * 86_400_000, stepMs: 1_800_000 },
} as const satisfies Record<HistoryRange, object>;

export interface LiveHistory {
  range: HistoryRange;
  /** Oldest first. */
  points: LiveCounts[];
}

export interface LiveProcess {
  /** "host:pid". */
  id: string;
  sockets: number;
  at: string;
}

export interface QueueDepth {
  name: string;
  waiting: number;
  active: number;
  delayed: number;
  failed: number;
}

/** After a failure it holds `redis.error` and whatever had been read until then. */
export interface LiveSystem {
  redis: { configured: boolean; ok: boolean; pingMs?: number; usedMemory?: string; error?: string };
  processes: LiveProcess[];
  sockets: number;
  queues: QueueDepth[];
}

export const adminLiveApi = {
  summary: route("GET", "/live/summary").typed<{ response: Success<LiveSummary> }>(),
  tenants: route("GET", "/live/tenants").typed<{ response: Success<LiveTenant[]> }>(),
  tenant: route("GET", "/live/tenants/:id").typed<{ response: Success<LiveTenantPeople> }>(),
  history: route("GET", "/live/history").typed<{
    query: { range?: HistoryRange };
    response: Success<LiveHistory>;
  }>(),
  system: route("GET", "/live/system").typed<{ response: Success<LiveSystem> }>(),
};
