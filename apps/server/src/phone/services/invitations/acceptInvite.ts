/** Turns one row of an invitation into a link, once the signed-in account has given the row's answers. */
import type { AcceptedInvite } from "@quorvex/contracts/phoneAccess";
import { assertKnownKeys } from "@quorvex/rules/phone/mobilePermissions";
import { Types } from "mongoose";
import { fullName } from "../../../core/audit/actor.ts";
import { sendSystemLater } from "../../../core/mail/mailService.ts";
import { countAttempt, lockEnd, NO_ATTEMPTS, unlocked } from "../../../platform/limits/lockout.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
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
import { isSameEmail } from "../links/addresses.ts";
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
  LINK_TAKEN,
  LISTED,
  linkView,
  rememberNino,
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

/** Claims the row first, so that it makes only one link. The row is freed again when no link is made. */
async function linkRow(
  row: MobileInvite,
  accountId: AnyId,
  grant: Pick<MobileLink, "status" | "verifiedBy">,
): Promise<MobileLink> {
  const { _id: inviteId, kind, companyId, employeeId, role } = row;
  const linkId = new Types.ObjectId();
  // Sending the invitation again moves the row, and may have changed its role since it was read.
  const { matchedCount } = await MobileInvites.updateOne(
    { _id: inviteId, groupId: row.groupId, usedAt: null, revokedAt: null },
    { $set: { usedAt: new Date(), usedByAccount: accountId, linkId } },
  );
  if (matchedCount === 0) {
    // The phone sends an acceptance again if the answer was lost.
    const own = await MobileLinks.findOne({ accountId, inviteId, ...LISTED }).lean();
    if (own) return own;
    throw new PhoneError(LINK_TAKEN);
  }
  try {
    const permissions = role === "viewer" ? assertKnownKeys(row.permissions ?? []) : undefined;
    return await createLink({
      _id: linkId,
      accountId,
      kind,
      companyId,
      employeeId,
      role,
      permissions,
      inviteId,
      ...grant,
    });
  } catch (error) {
    await MobileInvites.updateOne(
      { _id: inviteId, linkId },
      { $unset: { usedAt: 1, usedByAccount: 1, linkId: 1 } },
    );
    throw error;
  }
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
      if (error instanceof PhoneError) notifyLinkTaken(group, await companyOf(row), employee);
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
    verifiedBy = "owner_invite";
  } else if (companyNeeds(company).length > 0) {
    verifiedBy = await checkAnswer(row, () => companyProof(company, answers));
  } else if (!isSameEmail(stored?.email, group.email)) {
    // With nothing to ask for, the invited address is the only second factor.
    throw new PhoneError(INVITE_NOT_FOUND);
  }
  const awaitsAdmin = row.role === "owner" && !(await ownerEmailAllowed(stored?.email, company));
  return linkRow(row, account._id, {
    status: awaitsAdmin ? "pending_admin" : "active",
    verifiedBy,
  });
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
