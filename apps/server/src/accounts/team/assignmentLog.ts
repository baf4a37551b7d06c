/** Audit entries for reassigned companies, one in the timeline of each member concerned. */
import type { Request } from "express";
import type { Types } from "mongoose";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";

export interface TeamParty {
  id: Types.ObjectId;
  name: string;
}

export interface Assignment {
  /** Null for companies that were unassigned, or that a new member is given. */
  from: TeamParty | null;
  to: TeamParty;
  companies: readonly { _id: Types.ObjectId; companyName?: string }[];
  source: "team-creation" | "team-move" | "team-removal";
}

/** "incoming" logs in the receiving member's timeline, "outgoing" in the previous member's. */
export async function logAssignment(
  req: Request,
  direction: "incoming" | "outgoing",
  { from, to, companies, source }: Assignment,
): Promise<void> {
  const concerned = direction === "incoming" ? to : (from ?? to);
  await auditLog({
    req,
    action: ACTIONS.TEAM_COMPANY_ASSIGNED,
    entity: { type: "Team", id: concerned.id, name: concerned.name },
    teamId: concerned.id,
    meta: {
      fromMemberId: from?.id ?? null,
      fromName: from?.name ?? null,
      toMemberId: to.id,
      toName: to.name,
      companyCount: companies.length,
      companyIds: companies.map(({ _id }) => _id.toHexString()),
      companyNames: companies.map(({ companyName }) => companyName).filter(Boolean),
      direction,
      source,
    },
  });
}
