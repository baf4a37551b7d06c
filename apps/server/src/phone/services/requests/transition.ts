/** The staff's changes to a request: its status, its assignee, and how it ended. */
import {
  REQUEST_LIMITS,
  RESOLUTION_TYPES,
  type StaffRequestDetail,
} from "@quorvex/contracts/serviceRequest";
import { canTransition, isStaffChange, needsResolution } from "@quorvex/rules/phone/mobilePolicy";
import { oneOf } from "../../../platform/oneOf.ts";
import { definedFields, fieldsOf } from "../../../office/shared/input.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { type ServiceRequest, ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { NOT_FOUND, PhoneError } from "../phoneError.ts";
import { tellClient } from "./notices.ts";
import { BAD_TRANSITION, invalidFields, RESOLUTION_REQUIRED } from "./refusals.ts";
import { changeRequest, findRequest, type RequestScope } from "./scope.ts";
import { staffView } from "./views.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

/**
 * The fields typed unknown are checked where they are used, not by the caller.
 */
export interface StaffChange {
  requestId: unknown;
  scope: RequestScope;
  /** The acting staff member. */
  by: AnyId;
  to?: unknown;
  /** Read only for a move to resolved or rejected. */
  resolution?: unknown;
  /** Anything but an id clears the assignee; undefined leaves it. */
  assignedTo?: unknown;
}

/** A request can reach the same status again, and each time is news. */
const changeKey = ({ _id, updatedAt }: ServiceRequest): string =>
  `${String(_id)}:${updatedAt.getTime()}`;

const idIfWellFormed = (value: unknown) => (isRecordId(value) ? value : undefined);

/**
 * Gives a piece of a MongoDB update: empty for undefined, `$set` for an id, `$unset` for anything
 * else, null included.
 */
function assignment(assignedTo: unknown) {
  if (assignedTo === undefined) return {};
  return isRecordId(assignedTo) ? { $set: { assignedTo } } : { $unset: { assignedTo: 1 } };
}

/**
 * The outcome's type is required, but the rest is lenient: a long note is cut to the limit, and a
 * malformed id is treated as not given.
 */
function closingFields(request: ServiceRequest, { resolution: sent, by }: StaffChange) {
  const { type, note, employeeId, payrollId } = fieldsOf(sent);
  if (!oneOf(RESOLUTION_TYPES, type)) throw new PhoneError(RESOLUTION_REQUIRED);
  const at = new Date();
  const resolution = definedFields({
    type,
    note: trimmed(note)?.slice(0, REQUEST_LIMITS.message),
    employeeId: idIfWellFormed(employeeId),
    payrollId: idIfWellFormed(payrollId),
    at,
    by,
  });
  // Closing counts as the first response if the staff never replied, which also takes the request
  // out of the reminders.
  return { resolution, closedAt: at, firstResponseAt: request.firstResponseAt ?? at };
}

async function assign(
  { _id, agentId }: ServiceRequest,
  assignedTo: unknown,
): Promise<ServiceRequest> {
  // With neither a status nor an assignee there is nothing to change, and the error names the
  // status.
  if (assignedTo === undefined) throw invalidFields({ status: "required" });
  const assigned = await ServiceRequests.findOneAndUpdate(
    { _id, agentId },
    assignment(assignedTo),
    { returnDocument: "after" },
  ).lean();
  if (!assigned) throw new PhoneError(NOT_FOUND);
  return assigned;
}

async function move(request: ServiceRequest, change: StaffChange): Promise<ServiceRequest> {
  const { to: status } = change;
  if (!canTransition(request.status, status)) throw new PhoneError(BAD_TRANSITION);
  const assignee = assignment(change.assignedTo);
  // False when the new status needs no resolution; spreading false below adds nothing.
  const closing = needsResolution(status) && closingFields(request, change);
  const moved = await changeRequest(request, {
    ...assignee,
    $set: { ...assignee.$set, ...closing, status },
  });
  // Someone else changed the request after it was read. Unlike a message, a move isn't tried
  // again, since it was chosen for the earlier state.
  if (!moved) throw new PhoneError(BAD_TRANSITION);
  // The key needs `moved`, whose `updatedAt` is the time of this change; `request` still carries
  // the time before it.
  tellClient(moved, "request_status", `status:${changeKey(moved)}:${status}`);
  return moved;
}

/** Without `to` it changes only the assignee, and the phone isn't told. */
export async function transition(change: StaffChange): Promise<StaffRequestDetail> {
  const request = await findRequest(change.requestId, change.scope);
  return staffView(await (change.to ? move(request, change) : assign(request, change.assignedTo)));
}

/** Resolves a request whose content the staff have saved through the employee forms. */
export async function applyResult(
  change: Omit<StaffChange, "to" | "assignedTo">,
): Promise<StaffRequestDetail> {
  // `type` comes last, so it overrides one that was sent, while the note and the ids are kept.
  const resolution = { ...fieldsOf(change.resolution), type: "applied" };
  const request = await findRequest(change.requestId, change.scope);
  const applied = await move(request, { ...change, to: "resolved", resolution });
  // Comes on top of the status notice from `move`; the different key prefix keeps the two apart.
  if (isStaffChange(applied.kind))
    tellClient(applied, "staff_change_done", `staff_change:${changeKey(applied)}`);
  return staffView(applied);
}
