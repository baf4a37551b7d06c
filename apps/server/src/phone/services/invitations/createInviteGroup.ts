/** Creates an invitation. Sending one again replaces the earlier invitation and takes over its open rows. */
import {
  type LinkKind,
  type LinkRole,
  MAX_GROUP_COMPANIES,
  type PermissionKey,
} from "@quorvex/contracts/phoneAccess";
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import type { AnyId } from "../../../platform/database/recordId.ts";
import {
  type CreatorType,
  liveGroups,
  type MobileInviteGroup,
  MobileInviteGroups,
} from "../../../records/phone/mobileInviteGroups.ts";
import { type MobileInvite, MobileInvites } from "../../../records/phone/mobileInvites.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { PhoneError, type PhoneRefusal } from "../phoneError.ts";
import { hashToken, newLetterCode, newToken } from "./inviteSecrets.ts";

export const INVITE_TTL_MS = 7 * DAY_MS;

const INCOMPLETE: PhoneRefusal = [
  400,
  "MOBILE_INVITE_INVALID",
  "Davet bilgileri eksik. / The invitation is incomplete.",
];
const TOO_MANY: PhoneRefusal = [
  400,
  "MOBILE_INVITE_TOO_MANY",
  `Bir davette en çok ${MAX_GROUP_COMPANIES} şirket olabilir. / An invitation can cover at most ${MAX_GROUP_COMPANIES} companies.`,
];

export interface InviteTarget {
  companyId: AnyId;
  employeeId?: AnyId;
  role?: LinkRole;
  permissions?: readonly PermissionKey[];
}

export interface Invitation {
  agentId: AnyId;
  kind: LinkKind;
  /** A letter needs none. */
  email?: string;
  targets: readonly InviteTarget[];
  createdBy?: AnyId;
  createdByType?: CreatorType;
  letter?: boolean;
}

export interface CreatedInvitation {
  group: MobileInviteGroup;
  /** The plain token and code exist only in this result. */
  token: string;
  code: string | null;
  invites: MobileInvite[];
}

function subjectOf({ employeeId, companyId }: InviteTarget): string {
  return String(employeeId ?? companyId);
}

/** A mail replaces the earlier invitations to its address, a letter those of its employee records. */
async function earlierGroupIds({ agentId, kind, email, targets, letter }: Invitation) {
  const live = { ...liveGroups(), agentId, kind };
  if (!letter) return email ? MobileInviteGroups.distinct("_id", { ...live, email }) : [];
  const employeeIds = targets.flatMap(({ employeeId }) => employeeId ?? []);
  const groupIds = await MobileInvites.distinct("groupId", {
    kind,
    employeeId: { $in: employeeIds },
    revokedAt: null,
  });
  return MobileInviteGroups.distinct("_id", { ...live, _id: { $in: groupIds } });
}

/** The sender sees a letter's code, so a member's letter takes over only the rows of that member's companies. */
async function rowsWithinReach({ letter, createdBy, createdByType }: Invitation) {
  if (!letter || createdByType !== "team") return {};
  const companies = await companyReadModel().find({ teamID: createdBy }).select("_id").lean();
  return { companyId: { $in: companies.map(({ _id }) => _id) } };
}

/**
 * A moved row keeps its wrong answers and its lock, so sending again never lifts a lock. An earlier group that
 * keeps an open row stays live.
 */
async function takeOver(
  earlierIds: readonly AnyId[],
  { _id, expiresAt }: MobileInviteGroup,
  invitation: Invitation,
): Promise<void> {
  const openRows = { groupId: { $in: earlierIds }, usedAt: null, revokedAt: null };
  await MobileInvites.updateMany(
    { ...openRows, ...(await rowsWithinReach(invitation)) },
    { $set: { groupId: _id, expiresAt } },
  );
  const keptIds = await MobileInvites.distinct("groupId", openRows);
  await MobileInviteGroups.updateMany(
    { _id: { $in: earlierIds, $nin: keptIds } },
    { $set: { revokedAt: new Date(), replacedBy: _id } },
  );
}

/** Adds the target's row; or gives a moved row for the same subject the target's role, keys and creator. */
async function writeRow(
  group: MobileInviteGroup,
  target: InviteTarget,
  moved: readonly MobileInvite[],
): Promise<void> {
  const { _id: groupId, kind, email, createdBy, createdByType, expiresAt } = group;
  const { companyId, employeeId, role } = target;
  const permissions = target.permissions?.length ? [...target.permissions] : undefined;
  const offer = { role, permissions, email, createdBy, createdByType };
  const movedIds = moved
    .filter((row) => subjectOf(row) === subjectOf(target))
    .map(({ _id }) => _id);
  if (movedIds.length === 0) {
    await MobileInvites.create({ ...offer, groupId, kind, companyId, employeeId, expiresAt });
    return;
  }
  await MobileInvites.updateMany(
    { _id: { $in: movedIds } },
    { $set: offer, ...(!permissions && { $unset: { permissions: 1 } }) },
  );
}

export async function createInviteGroup(invitation: Invitation): Promise<CreatedInvitation> {
  const { targets, letter, ...fields } = invitation;
  if (!fields.agentId || !fields.kind || targets.length === 0) throw new PhoneError(INCOMPLETE);
  if (targets.length > MAX_GROUP_COMPANIES) throw new PhoneError(TOO_MANY);

  const token = newToken();
  const code = letter ? await newLetterCode() : null;
  const earlierIds = await earlierGroupIds(invitation);
  const expiresAt = new Date(Date.now() + INVITE_TTL_MS);
  const created = await MobileInviteGroups.create({
    ...fields,
    ...code?.stored,
    tokenHash: hashToken(token),
    expiresAt,
  });
  const group = created.toObject();
  const readRows = () =>
    MobileInvites.find({ groupId: group._id }).sort({ createdAt: 1, _id: 1 }).lean();

  if (earlierIds.length > 0) await takeOver(earlierIds, group, invitation);
  const moved = earlierIds.length > 0 ? await readRows() : [];
  const distinctTargets = new Map(targets.map((target) => [subjectOf(target), target]));
  for (const target of distinctTargets.values()) await writeRow(group, target, moved);

  const invites = await readRows();
  const inviteIds = invites.map(({ _id }) => _id);
  await MobileInviteGroups.updateOne({ _id: group._id }, { $set: { inviteIds } });
  return { group: { ...group, inviteIds }, token, code: code?.printed ?? null, invites };
}
