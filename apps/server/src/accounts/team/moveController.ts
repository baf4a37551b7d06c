/** Gives a member's companies, or the unassigned ones, to other members. */
import type { teamApi } from "@quorvex/contracts/api/team";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Request } from "express";
import type { Types } from "mongoose";
import { refused, refusedInWords } from "../../platform/requests/refused.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import type { UserRecord } from "../../records/accounts/users.ts";
import { logAssignment } from "./assignmentLog.ts";
import { forOwners } from "./ownersOnly.ts";
import type { PassOnWork } from "./removalController.ts";
import {
  NO_COMPANY,
  type NotAllowed,
  notAllowed,
  resolveTeamIdentity,
  type TeamCompany,
  verifyCompaniesScope,
} from "./teamChecks.ts";
import {
  findMember,
  moveBetween,
  NO_MEMBER,
  NOT_YOURS,
  SAME_TARGET,
  TARGET_NOT_YOURS,
} from "./teamMembers.ts";

const REASSIGNED: Refusal = {
  code: "TEAM_COMPANY_REASSIGNED",
  tr: "Bazı şirketler artık bu üyeye ait değil; listeyi yenileyin",
  en: "Some companies are no longer assigned to this member; reload the list",
};

/** The desktop sends one move for each target. Every move costs queries, which run at the same time. */
const MAX_MOVES = 500;
const TOO_MANY = `Bir seferde en çok ${MAX_MOVES} üyeye aktarım yapılabilir`;

type Sent = { toMemberId?: unknown; companyIds?: unknown } | null;

/** The member who holds the companies; null for the unassigned ones. */
type Source = Types.ObjectId | null;

interface Move {
  to: Types.ObjectId;
  companies: TeamCompany[];
}

/** Validates one move of the request. */
async function readMove(
  owner: UserRecord,
  from: Source,
  sent: Sent,
): Promise<NotAllowed | ({ ok: true } & Move)> {
  if (from && isSameId(sent?.toMemberId, from)) return notAllowed(400, SAME_TARGET);
  const target = sent?.toMemberId ? await findMember(owner._id, sent.toMemberId) : null;
  if (!target) return notAllowed(404, TARGET_NOT_YOURS);
  const scope = await verifyCompaniesScope(sent?.companyIds, owner._id, owner.type);
  return scope.ok ? { ok: true, to: target._id, companies: scope.companies } : scope;
}

async function readMoves(
  owner: UserRecord,
  from: Source,
  sent: unknown,
): Promise<NotAllowed | { ok: true; moves: Move[] }> {
  if (!Array.isArray(sent) || sent.length === 0) return notAllowed(400, NO_COMPANY);
  if (sent.length > MAX_MOVES) return notAllowed(400, TOO_MANY);
  const moves: Move[] = [];
  for (const move of await Promise.all(sent.map((one: Sent) => readMove(owner, from, one)))) {
    if (!move.ok) return move;
    moves.push(move);
  }
  return { ok: true, moves };
}

function countOf(moves: readonly Move[]): number {
  return moves.reduce((count, { companies }) => count + companies.length, 0);
}

/** True if every company currently belongs to the source and has only one target. */
function areMovable(moves: readonly Move[], from: Source): boolean {
  const companies = moves.flatMap((move) => move.companies);
  const ids = new Set(companies.map(({ _id }) => _id.toHexString()));
  return (
    ids.size === companies.length &&
    companies.every(({ teamID }) => (from ? isSameId(teamID, from) : !teamID))
  );
}

async function logMove(req: Request, from: Source, { to, companies }: Move): Promise<void> {
  const [source, target] = await Promise.all([
    from && resolveTeamIdentity(from),
    resolveTeamIdentity(to),
  ]);
  const assignment = {
    from: from && source && { id: from, name: source.name },
    to: { id: to, name: target.name },
    companies,
    source: "team-move",
  } as const;
  await logAssignment(req, "incoming", assignment);
  if (from) await logAssignment(req, "outgoing", assignment);
}

export const moveCompanies = (passOnWork: PassOnWork) =>
  forOwners<typeof teamApi.moveCompanies>("moveCompanies", async (req, res, owner) => {
    const { fromMemberId, moves: sent } = req.body;
    if (!fromMemberId && fromMemberId !== null) return refusedInWords(400, NO_MEMBER);
    const member = fromMemberId ? await findMember(owner._id, fromMemberId) : null;
    if (fromMemberId && !member) return refusedInWords(404, NOT_YOURS);
    const from = member?._id ?? null;
    const read = await readMoves(owner, from, sent);
    if (!read.ok) return refusedInWords(read.status, read.message);
    if (!areMovable(read.moves, from)) return refused(409, REASSIGNED);

    const moved = await Promise.all(
      read.moves.map(async ({ to, companies }) => ({
        to,
        companies: await moveBetween(owner._id, from, to, companies),
      })),
    );
    const done = moved.filter(({ companies }) => companies.length > 0);
    await Promise.all(done.map((move) => logMove(req, from, move)));
    const movedIds = done.flatMap(({ companies }) => companies.map(({ _id }) => _id));
    if (from) await passOnWork({ _id: from, agentId: owner._id }, movedIds);
    // A company was reassigned concurrently. The completed moves are kept and audited.
    if (countOf(done) < countOf(read.moves)) return refused(409, REASSIGNED);
    const data = done.map(({ to, companies }) => ({
      toMemberId: to,
      companyIds: companies.map(({ _id }) => _id),
    }));
    return res.json({ success: true, message: "Şirketler aktarıldı", data });
  });
