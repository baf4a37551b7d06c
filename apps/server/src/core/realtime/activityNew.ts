/** Signals a new audit log row to the people whose activity feed shows it. */
import type { AuditCategory } from "@quorvex/contracts/auditLog";
import type { LiveEvents } from "@quorvex/contracts/live";
import { isoOrNull } from "../../platform/isoTime.ts";
import { logFor } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import type { Log } from "../../records/core/logs.ts";
import { companyReadModel } from "../../records/readModels.ts";
import { companyPeopleRooms, R } from "./rooms.ts";
import { toRooms } from "./toRooms.ts";

export const ACTIVITY_CATEGORIES: readonly AuditCategory[] = [
  "Payroll",
  "FPS",
  "Company",
  "Employee",
  "Files",
  "Tasks",
];
const ACTIVITY_WINDOW_MS = 1_000;

type Signal = LiveEvents["activity:new"];
type Row = Pick<Log, "category" | "agentId" | "companyId" | "createdAt"> & { _id: AnyId };

/** Open burst windows, by their sorted rooms. */
const windows = new Map<string, { newest?: Signal; timer: NodeJS.Timeout }>();

/** A pay run logs one row an employee. The first signal goes at once, and the newest when the window ends. */
async function sendThrottled(rooms: string[], signal: Signal, windowMs: number): Promise<boolean> {
  const key = rooms.join("|");
  const open = windows.get(key);
  if (open) {
    open.newest = signal;
    return true;
  }
  if (windowMs > 0) {
    const end = (): void => {
      const newest = windows.get(key)?.newest;
      windows.delete(key);
      if (newest) void toRooms(rooms, "activity:new", newest);
    };
    windows.set(key, { timer: setTimeout(end, windowMs).unref() });
  }
  return toRooms(rooms, "activity:new", signal);
}

/** True when the signal was sent or will be. Never rejects. */
export async function activityNew(
  { _id, category, agentId, companyId, createdAt }: Row,
  { windowMs = ACTIVITY_WINDOW_MS } = {},
): Promise<boolean> {
  if (!ACTIVITY_CATEGORIES.includes(category)) return false;
  try {
    const company =
      companyId && (await companyReadModel().findById(companyId).select("agentId teamID").lean());
    const rooms = new Set([...(agentId ? [R.user(agentId)] : []), ...companyPeopleRooms(company)]);
    if (rooms.size === 0) return false;
    const signal = { id: String(_id), category, createdAt: isoOrNull(createdAt) };
    return await sendThrottled([...rooms].toSorted(), signal, windowMs);
  } catch (error) {
    logFor("realtime.activityNew").error(String(_id), error);
    return false;
  }
}

/** For a process that stops: a signal still waiting is never sent. */
export function dropActivityWindows(): void {
  for (const { timer } of windows.values()) clearTimeout(timer);
  windows.clear();
}
