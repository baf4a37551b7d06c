/** Marking a document or file as visible in the phone app. */
import type { ClientVisibility, MarkedForClients } from "@quorvex/contracts/sharing";
import type { Types } from "mongoose";
import type { Actor } from "../core/audit/actor.ts";
import type { Untrusted } from "../platform/requests/routes.ts";
import { oneOf } from "../platform/oneOf.ts";
import { type Refused, refusedByCode } from "../platform/requests/refused.ts";
import { COMPANY_MOVED, hasMovedAway } from "./movedCompany.ts";

interface Markable extends MarkedForClients<Types.ObjectId, Date> {
  agentId: Types.ObjectId;
  company?: Types.ObjectId | null;
  employee?: Types.ObjectId | null;
  save(): Promise<unknown>;
}

/** Ignores fields of the wrong type, and refuses a body in which nothing is left. */
export function readMarks(body: Untrusted<ClientVisibility>): Partial<ClientVisibility> | Refused {
  const { employer, employee } = body;
  const employerScope = oneOf(["all", "owner"], body.employerScope);
  const marks = {
    ...(typeof employer === "boolean" && { employer }),
    ...(typeof employee === "boolean" && { employee }),
    ...(employerScope && { employerScope }),
  };
  return Object.keys(marks).length > 0 ? marks : refusedByCode(400, "INVALID_VISIBILITY");
}

/** Merges the marks into the stored ones, saves the record and returns the result. */
export async function saveMarks(
  record: Markable,
  marks: Partial<ClientVisibility>,
  actor: Actor,
): Promise<ClientVisibility | Refused> {
  if (marks.employee && !record.employee) return refusedByCode(409, "NO_EMPLOYEE");
  if (marks.employer && !record.company) return refusedByCode(409, "NO_COMPANY");
  const {
    employer = false,
    employee = false,
    employerScope = "all",
  } = record.clientVisibility ?? {};
  const merged = { employer, employee, employerScope, ...marks };
  const widens =
    marks.employee || marks.employer || (marks.employerScope === "all" && merged.employer);
  if (widens && (await hasMovedAway(record))) return COMPANY_MOVED;
  record.clientVisibility = merged;
  record.clientVisibilitySetBy = actor.ownerId;
  record.clientVisibilitySetAt = new Date();
  await record.save();
  return merged;
}
