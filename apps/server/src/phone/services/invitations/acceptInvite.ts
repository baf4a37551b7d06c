/** Turns one row of an invitation into a link, once the signed-in account has given the row's answers. */
import type { AcceptedInvite } from "@quorvex/contracts/phoneAccess";
import { assertKnownKeys } from "@quorvex/rules/phone/mobilePermissions";
import { Types } from "mongoose";
import { fullName } from "../../../core/audit/actor.ts";
import { sendSystemLater } from "../../../core/mail/mailService.ts";
import { toAccount } from "../../../core/realtime/mobileEmit.ts";
import { countAttempt, lockEnd, NO_ATTEMPTS, unlocked } from "../../../platform/limits/lockout.ts";
import { type AnyId, isRecordId, isSameId } from "../../../platform/database/recordId.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import {
  type MobileInviteGroup,
  MobileInviteGroups,
} from "../../../records/phone/mobileInviteGroups.ts";
import { type MobileInvite, MobileInvites } from "../../../records/phone/mobileInvites.ts";
import {
  type LinkProof,
  type MobileLink,
  MobileLinks,
} from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { isSameEmail, maskEmail } from "../links/addresses.ts";
import {
  companyNeeds,
  companyProof,
  employeeProof,
  lockedError,
  wrongAnswerError,
} from "../links/answers.ts";
import {
  type AccountRef,
  assertNotFrozen,
  createLink,
  isOwnerOf,
  LINK_TAKEN,
  LISTED,
  linkView,
  rememberNino,
  revokeLink,
} from "../links/links.ts";
import { ownerEmailAllowed } from "../links/ownerRule.ts";
import { PhoneError } from "../phoneError.ts";
import { findLiveGroupByToken, INVITE_NOT_FOUND, isVouchedByOwner } from "./resolveInvite.ts";

interface Acceptance {
  account: AccountRef;
  token: unknown;
  inviteId: unknown;
  answers: unknown;
}

/** Counts an attempt before its answer is checked. Returns the row afterwards, or null when it is locked. */
export function reserveAttempt(rowId: AnyId, now = new Date()): Promise<MobileInvite | null> {
  return MobileInvites.findOneAndUpdate(
    { _id: rowId, ...unlocked("attempts.", now) },
    countAttempt("attempts.", now),
    {
      updatePipeline: true,
      returnDocument: "after",
    },
  ).lean();
}

/** Throws for a wrong answer. A right one clears the count and the lock. */
async function checkAnswer(
  { _id }: MobileInvite,
  proofOf: () => LinkProof | null,
): Promise<LinkProof> {
  const counted = await reserveAttempt(_id);
  if (!counted) throw lockedError((await MobileInvites.findById(_id).lean())?.attempts);
  const proof = proofOf();
  if (!proof) throw wrongAnswerError(counted.attempts);
  await MobileInvites.updateOne({ _id }, { $set: { attempts: NO_ATTEMPTS } });
  return proof;
}

type Grant = Pick<MobileLink, "status" | "verifiedBy">;

/** The account's present link: `enough` gives all that the row offers, and `lesser` can be turned into an Owner's. */
interface Present {
  enough?: MobileLink | null;
  lesser?: MobileLink;
}

async function findPresent(row: MobileInvite, accountId: AnyId, grant: Grant): Promise<Present> {
  const { kind, companyId, employeeId, role } = row;
  if (kind === "employee") {
    const job = { accountId, kind, employeeId, status: "active" } as const;
    return { enough: await MobileLinks.findOne(job).lean() };
  }
  const links = await MobileLinks.find({ accountId, companyId, kind, ...LISTED }).lean();
  const active = links.find(({ status }) => status === "active");
  if (role === "viewer" || active?.role === "owner") return { enough: active };
  // A Viewer who waits for approval as Owner goes on as Viewer.
  const waiting = links.find(({ status }) => status === "pending_admin");
  return grant.status === "active" ? { lesser: active ?? waiting } : { enough: waiting };
}

/** In place, because the person's phones have stored the link. Null if it has changed since it was read. */
async function makeOwner(link: MobileLink, { verifiedBy }: Grant): Promise<MobileLink | null> {
  const owner = await MobileLinks.findOneAndUpdate(
    { _id: link._id, status: link.status },
    {
      $set: {
        role: "owner",
        status: "active",
        linkedAt: link.linkedAt ?? new Date(),
        ...(verifiedBy && { verifiedBy }),
      },
      $unset: { permissions: 1 },
      $inc: { permissionsVersion: 1 },
    },
    { returnDocument: "after" },
  ).lean();
  if (owner) toAccount(owner.accountId, "link:update", { linkId: String(owner._id) });
  return owner;
}

/** Claims the row first, so that it makes only one link. The row is freed again when no link is made. */
async function linkRow(row: MobileInvite, accountId: AnyId, grant: Grant): Promise<MobileLink> {
  const { _id: inviteId, kind, companyId, employeeId, role } = row;
  const { enough, lesser } = await findPresent(row, accountId, grant);
  const linkId = (enough ?? lesser)?._id ?? new Types.ObjectId();
  // Sending the invitation again moves the row, and may have changed its role since it was read.
  const { matchedCount } = await MobileInvites.updateOne(
    { _id: inviteId, groupId: row.groupId, usedAt: null, revokedAt: null },
    { $set: { usedAt: new Date(), usedByAccount: accountId, linkId } },
  );
  if (enough) return enough;
  if (matchedCount === 0) {
    const current = await MobileInvites.findById(inviteId).lean();
    if (!current?.usedAt) throw new PhoneError(INVITE_NOT_FOUND);
    // The phone sends an acceptance again if the answer was lost.
    const own = await MobileLinks.findOne({ _id: current.linkId, accountId, ...LISTED }).lean();
    if (own) return own;
    // Somebody whose access has ended opens the old mail: no other account is involved.
    const wasOwn = isSameId(current.usedByAccount, accountId);
    throw new PhoneError(wasOwn ? INVITE_NOT_FOUND : LINK_TAKEN);
  }
  let link: MobileLink | null = null;
  try {
    const permissions = role === "viewer" ? assertKnownKeys(row.permissions ?? []) : undefined;
    const fields = { kind, companyId, employeeId, role, permissions, inviteId, ...grant };
    link = lesser
      ? await makeOwner(lesser, grant)
      : await createLink({ _id: linkId, accountId, ...fields });
  } finally {
    if (!link) {
      await MobileInvites.updateOne(
        { _id: inviteId, linkId },
        { $unset: { usedAt: 1, usedByAccount: 1, linkId: 1 } },
      );
    }
  }
  return link ?? linkRow(row, accountId, grant);
}

/** Whoever has become an Owner no longer waits for approval. */
async function leaveQueue({ accountId, companyId, kind, role, status }: MobileLink): Promise<void> {
  if (role !== "owner" || status !== "active") return;
  const waiting = { accountId, companyId, kind, role, status: "pending_admin" } as const;
  for (const { _id } of await MobileLinks.find(waiting).select("_id").lean())
    await revokeLink(_id, "self", accountId, ["pending_admin"]);
}

/** Warns the invited person that somebody who knows their details found the record linked already. */
export function notifyLinkTaken(
  group: MobileInviteGroup,
  company: { companyName?: string } | null,
  employee: Parameters<typeof fullName>[0],
): void {
  if (!group.email) return;
  sendSystemLater({
    template: "mobile_link_failed",
    to: group.email,
    vars: {
      companyName: company?.companyName ?? "",
      employeeName: fullName(employee),
      reason: "already_linked",
    },
    account: { model: "Users", id: group.agentId },
    source: "mobile.link-taken",
  });
}

function companyOf({ companyId }: MobileInvite) {
  return companyReadModel()
    .findById(companyId)
    .select("companyName companyEmail companyNo utrNumber")
    .lean();
}

async function linkEmployee(
  group: MobileInviteGroup,
  row: MobileInvite,
  { account, answers }: Acceptance,
): Promise<MobileLink> {
  const employee = await Employees.findOne({ _id: row.employeeId, companyId: row.companyId })
    .select("firstName lastName dateOfBirth nicNumber")
    .lean();
  if (!employee) throw new PhoneError(INVITE_NOT_FOUND);
  const verifiedBy = await checkAnswer(row, () => employeeProof(employee, answers));
  const link = await linkRow(row, account._id, { status: "active", verifiedBy }).catch(
    async (error: unknown) => {
      if (error instanceof PhoneError && error.code === LINK_TAKEN[1])
        notifyLinkTaken(group, await companyOf(row), employee);
      throw error;
    },
  );
  await rememberNino(account._id, employee.nicNumber);
  return link;
}

async function linkEmployer(
  group: MobileInviteGroup,
  row: MobileInvite,
  { account, answers }: Acceptance,
): Promise<MobileLink> {
  const [company, stored] = await Promise.all([
    companyOf(row),
    MobileAccounts.findById(account._id).select("email").lean(),
  ]);
  if (!company) throw new PhoneError(INVITE_NOT_FOUND);
  await assertNotFrozen(row.companyId);
  let verifiedBy: LinkProof | undefined;
  if (isVouchedByOwner(row)) {
    // Ending an Owner's access ends these rows, but not one that was being written at that moment.
    if (!row.usedAt && !(await isOwnerOf(row.createdBy, row.companyId)))
      throw new PhoneError(INVITE_NOT_FOUND);
    verifiedBy = "owner_invite";
  } else if (companyNeeds(company).length > 0) {
    verifiedBy = await checkAnswer(row, () => companyProof(company, answers));
  } else if (!isSameEmail(stored?.email, group.email)) {
    // With nothing to ask for, the invited address is the only second factor.
    throw new PhoneError(INVITE_NOT_FOUND, { email: maskEmail(group.email) });
  }
  const awaitsAdmin = row.role === "owner" && !(await ownerEmailAllowed(stored?.email, company));
  const link = await linkRow(row, account._id, {
    status: awaitsAdmin ? "pending_admin" : "active",
    verifiedBy,
  });
  await leaveQueue(link);
  return link;
}

async function markOpened(
  { _id, exchangeTokenHash }: MobileInviteGroup,
  accountId: AnyId,
  viaExchange: boolean,
): Promise<void> {
  const now = new Date();
  if (viaExchange)
    await MobileInviteGroups.updateOne(
      { _id, exchangeTokenHash },
      { $set: { exchangeTokenUsedAt: now } },
    );
  await MobileInviteGroups.updateOne(
    { _id, openedAt: null },
    { $set: { openedAt: now, openedByAccount: accountId } },
  );
}

export async function acceptInviteItem(acceptance: Acceptance): Promise<AcceptedInvite> {
  const { account, token, inviteId } = acceptance;
  const found = await findLiveGroupByToken(token);
  const row =
    found &&
    isRecordId(inviteId) &&
    (await MobileInvites.findOne({
      _id: inviteId,
      groupId: found.group._id,
      revokedAt: null,
    }).lean());
  if (!found || !row) throw new PhoneError(INVITE_NOT_FOUND);
  if (lockEnd(row.attempts)) throw lockedError(row.attempts);

  const link = await (row.kind === "employee" ? linkEmployee : linkEmployer)(
    found.group,
    row,
    acceptance,
  );
  await markOpened(found.group, account._id, found.viaExchange);
  const state = link.status === "pending_admin" ? "pending_admin" : "linked";
  return { link: linkView(link), item: { inviteId: String(row._id), state } };
}
