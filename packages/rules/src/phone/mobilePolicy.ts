/** The life cycle of a service request, and when a published payslip is visible. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RequestPayload, RequestPayloads } from "@quorvex/contracts/requestPayloads";
import {
  OPEN_STATUSES,
  type RequestKind,
  type RequestStatus,
  STAFF_CHANGE_KINDS,
} from "@quorvex/contracts/serviceRequest";
import { daysBetween } from "../calendar/days.ts";
import { DAY_MS, fromWallTime, toWallTime } from "../reminders/londonTime.ts";

/** For how long after leaving an employee may still open, answer and reopen requests. */
export const LEAVER_REQUEST_MS = 365 * DAY_MS;
/** For how long after leaving an employee may still write in the chat. */
export const LEAVER_CHAT_MS = 30 * DAY_MS;

const REMINDER_WORKING_DAYS = 2;

const MOVES: Readonly<Record<RequestStatus, readonly RequestStatus[]>> = {
  open: ["in_progress", "waiting_client", "resolved", "rejected", "withdrawn"],
  in_progress: ["waiting_client", "resolved", "rejected"],
  waiting_client: ["in_progress", "resolved", "rejected", "withdrawn"],
  resolved: ["open"],
  rejected: ["open"],
  withdrawn: [],
};

export function canTransition(from: string, to: unknown): to is RequestStatus {
  return Object.hasOwn(MOVES, from) && MOVES[from as RequestStatus].some((status) => status === to);
}

export function isOpenStatus(status: RequestStatus): boolean {
  return OPEN_STATUSES.some((open) => open === status);
}

/** The staff close a request with one of these two statuses, and the client can reopen it from them. */
export function needsResolution(status: RequestStatus): boolean {
  return status === "resolved" || status === "rejected";
}

export function isStaffChange(kind: RequestKind): boolean {
  return STAFF_CHANGE_KINDS.some((one) => one === kind);
}

/** A message hands the request to the other side. */
export function statusAfterMessage(
  status: RequestStatus,
  author: "client" | "staff",
): RequestStatus {
  if (author === "staff") return isOpenStatus(status) ? "waiting_client" : status;
  return status === "waiting_client" ? "in_progress" : status;
}

/** The request's payload if the request is of this kind, else null. */
export function payloadOf<Kind extends RequestKind>(
  request: { kind: RequestKind; payload?: RequestPayload | null },
  kind: Kind,
): RequestPayloads[Kind] | null {
  return request.kind === kind ? ((request.payload ?? null) as RequestPayloads[Kind] | null) : null;
}

/** Two working days later, at the same London time. Bank holidays count as working days. */
export function reminderTime(openedAt: Date): Date {
  let wallTime = toWallTime(openedAt.getTime());
  for (let left = REMINDER_WORKING_DAYS; left > 0;) {
    wallTime += DAY_MS;
    const isWeekend = new Date(wallTime).getUTCDay() % 6 === 0;
    if (!isWeekend) left -= 1;
  }
  return new Date(fromWallTime(wallTime));
}

export function leftLongerAgoThan(limitMs: number, leftOn: Day | null, today: Day): boolean {
  return leftOn !== null && daysBetween(leftOn, today) * DAY_MS > limitMs;
}
