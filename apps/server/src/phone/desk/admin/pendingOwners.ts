/** The platform's administrators decide on Owner links whose address is neither the company's nor a director's. */
import type { OwnerDecision, PendingOwnerView } from "@quorvex/contracts/phoneAccess";
import { idText } from "@quorvex/rules/rti/fieldText";
import { containsText } from "@quorvex/rules/text/search";
import type { Request } from "express";
import type { ActingAdmin } from "../../../core/access/adminCheck.ts";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import { sendSystemLater } from "../../../core/mail/mailService.ts";
import { toAccount } from "../../../core/realtime/mobileEmit.ts";
import { officeName } from "../../../core/transferLock/officeName.ts";
import { numberOf } from "../../../office/shared/input.ts";
import { isDuplicateKey } from "../../../platform/database/connection.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { type MobileLink, MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { maskEmail } from "../../services/links/addresses.ts";
import { revokeLink } from "../../services/links/links.ts";
import { DIRECTOR } from "../../services/links/ownerRule.ts";
import { PhoneError, type PhoneRefusal } from "../../services/phoneError.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

const PAGE = 25;
/**
 * The search runs in memory after the views are built, so this bounds the work of one request. It
 * also means that a total above 500 is not reported.
 */
const MAX_CONSIDERED = 500;
/**
 * Part of each lookup by id below, so the id of a Viewer's or an employee's link gives "not found"
 * here.
 */
const OWNER = { kind: "employer", role: "owner" } as const;

const LINK_NOT_FOUND: PhoneRefusal = [404, "MOBILE_NOT_FOUND", "Bağ bulunamadı. / Link not found."];
const NOT_PENDING: PhoneRefusal = [
  409,
  "MOBILE_NOT_PENDING",
  "Bu bağ doğrulama beklemiyor. / This link is not pending verification.",
];

/**
 * What each decision means for the answer, the mail and the audit log. The status here is the one
 * reported to the admin; the link itself is changed by approveOwner and rejectOwner, so the two
 * must agree.
 */
const DECISIONS = {
  approved: {
    status: "active",
    template: "mobile_owner_approved",
    action: ACTIONS.MOBILE_OWNER_APPROVED,
  },
  rejected: {
    status: "revoked",
    template: "mobile_owner_rejected",
    action: ACTIONS.MOBILE_OWNER_REJECTED,
  },
} as const;

/**
 * Who decides, and the request they did it with. Both end up in the audit log.
 */
interface Decider {
  actor: ActingAdmin;
  req: Request;
}

/**
 * Keys are strings because a Map compares objects by identity, and two ObjectIds with the same
 * value would not match.
 */
const byId = <Row extends { _id: unknown }>(rows: readonly Row[]) =>
  new Map(rows.map((row) => [String(row._id), row]));

/** Reads what the views of these links need, and returns the function that builds one. */
async function viewBuilder(
  links: readonly MobileLink[],
): Promise<(link: MobileLink) => PendingOwnerView> {
  // One query per collection covers all the links together, so a list of 500 doesn't cause 500
  // queries for each.
  const companyIds = { $in: links.map(({ companyId }) => companyId) };
  const [companyRows, accountRows, directorRows] = await Promise.all([
    Companies.find({ _id: companyIds }).select("companyName companyEmail agentId").lean(),
    MobileAccounts.find({ _id: { $in: links.map(({ accountId }) => accountId) } })
      .select("email status")
      .lean(),
    Employees.find({ ...DIRECTOR, companyId: companyIds })
      .select("companyId email")
      .lean(),
  ]);
  // Many companies can share an office. The set makes each office's name be looked up once.
  const agentIds = new Set(companyRows.map(({ agentId }) => String(agentId)));
  const offices = new Map(
    await Promise.all([...agentIds].map(async (id) => [id, await officeName(id)] as const)),
  );
  const [companies, accounts] = [byId(companyRows), byId(accountRows)];
  const directors = groupBy(directorRows, ({ companyId }) => idText(companyId));
  // Works from the maps alone, with no further queries, so it can be used in a plain map over the
  // links.
  return (link) => {
    const companyId = String(link.companyId);
    const company = companies.get(companyId);
    const account = accounts.get(String(link.accountId));
    const addresses = [
      company?.companyEmail,
      ...(directors.get(companyId) ?? []).map(({ email }) => email),
    ];
    // A company or account that no longer exists gives empty texts and a null status instead of an
    // error, so one such link can't break the whole list.
    return {
      linkId: String(link._id),
      companyId,
      companyName: company?.companyName ?? "",
      agentOffice: offices.get(String(company?.agentId)) ?? "",
      invitedEmail: account?.email ?? "",
      accountStatus: account?.status ?? null,
      companyEmails: [
        ...new Set(addresses.flatMap((address) => address?.trim().toLowerCase() || [])),
      ],
      createdAt: link.createdAt.toISOString(),
    };
  };
}

/** Oldest first. `q` is searched in the company's name, the invited address and the office's name. */
export async function listPendingOwners(query: { q?: unknown; page?: unknown }) {
  // Pages start at 1 and are whole numbers: 2.7 becomes 2, while 0, -3 and a missing value become
  // 1.
  const page = Math.max(Math.trunc(numberOf(query.page) ?? 1), 1);
  const term = trimmed(query.q) ?? "";
  const links = await MobileLinks.find({ ...OWNER, status: "pending_admin" })
    .sort({ createdAt: 1 })
    .limit(MAX_CONSIDERED)
    .lean();
  // The builder is awaited once, before the map starts. Filtering has to come after it, because
  // the office, company and address searched are not in the link itself.
  const matching = links
    .map(await viewBuilder(links))
    .filter((view) => containsText([view.companyName, view.invitedEmail, view.agentOffice], term));
  // Page 2 takes the items from 25 up to but not including 50. A page past the end is empty but
  // still reports the real total.
  return {
    items: matching.slice((page - 1) * PAGE, page * PAGE),
    total: matching.length,
    page,
    pageSize: PAGE,
  };
}

/**
 * Finds an Owner's link in any status, so callers that need a pending one must check that
 * themselves. A malformed id is refused without a query.
 */
async function findOwnerLink(linkId: string): Promise<MobileLink> {
  const link = isRecordId(linkId) && (await MobileLinks.findOne({ _id: linkId, ...OWNER }).lean());
  if (!link) throw new PhoneError(LINK_NOT_FOUND);
  return link;
}

async function viewOf(link: MobileLink): Promise<PendingOwnerView> {
  return (await viewBuilder([link]))(link);
}

/** Whatever the link's status. */
export async function getPendingOwner(linkId: string): Promise<PendingOwnerView> {
  return viewOf(await findOwnerLink(linkId));
}

/** The audit log never gets a plain address. */
function maskForAudit(email: string): string {
  // An empty address stays empty, which shows that there was none. If masking yields nothing, dots
  // are logged, so the entry still shows that an address existed.
  return email && (maskEmail(email, Infinity) || "•••");
}

/**
 * Mails the invited person and writes the audit entry. Called only after the link has changed, so
 * neither reports a decision that didn't take effect.
 */
async function announce(
  view: PendingOwnerView,
  decision: keyof typeof DECISIONS,
  { actor, req }: Decider,
): Promise<void> {
  const { linkId, companyId, companyName, invitedEmail, agentOffice } = view;
  const { template, action } = DECISIONS[decision];
  // Read again because the view carries the office's name but not its id.
  const agentId = (await Companies.findById(companyId).select("agentId").lean())?.agentId;
  // Without an agent or an address there is nothing to send, but the decision is still logged
  // below.
  if (agentId && invitedEmail) {
    sendSystemLater({
      template,
      to: invitedEmail,
      vars: { companyName },
      account: { model: "Users", id: agentId },
      source: `mobile.${template}`,
    });
  }
  await auditLog({
    req,
    action,
    entity: { type: "MobileLink", id: linkId, name: companyName },
    companyId,
    agentId,
    actorIdOverride: actor.id,
    meta: {
      byAdmin: true,
      adminId: actor.id,
      office: agentOffice,
      invitedEmailMasked: maskForAudit(invitedEmail),
    },
  });
}

/**
 * The common end of both decisions. It must run only for the admin whose update changed the link,
 * or the mail would go out twice.
 */
async function conclude(
  link: MobileLink,
  decision: keyof typeof DECISIONS,
  decider: Decider,
): Promise<OwnerDecision> {
  // Carries the link's id and no details of the decision.
  toAccount(link.accountId, "link:update", { linkId: String(link._id) });
  const view = await viewOf(link);
  await announce(view, decision, decider);
  // The link was read before the update and still has its old status, so the new one is taken from
  // DECISIONS.
  return { ...view, status: DECISIONS[decision].status, decision };
}

/**
 * An account can have only one active link to a company. So its active one, usually as a Viewer, has to end before the
 * Owner's can start. Returns a function that restores it, for when the approval fails.
 */
async function endPresentLink(
  { _id, accountId, companyId, kind }: MobileLink,
  revokedBy: string,
): Promise<() => Promise<void>> {
  // Skips the link being approved and looks only for an active one of the same account, company
  // and kind. The result is null if there is none. Finding and revoking are one step, so two
  // admins can't both end the same link.
  const present = await MobileLinks.findOneAndUpdate(
    { _id: { $ne: _id }, accountId, companyId, kind, status: "active" },
    { $set: { status: "revoked", revokedAt: new Date(), revokedReason: "admin", revokedBy } },
  ).lean();
  return async () => {
    // Nothing was ended, so there is nothing to restore.
    if (!present) return;
    // Clears the three fields of the revocation along with the status, so no trace of it stays on
    // an active link. If another admin's approval has made the Owner's link active by now, this
    // hits the duplicate key, and the earlier link stays revoked.
    await MobileLinks.updateOne(
      { _id: present._id },
      { $set: { status: "active" }, $unset: { revokedAt: 1, revokedReason: 1, revokedBy: 1 } },
    ).catch((error: unknown) => {
      // The other administrator's approval counts.
      if (!isDuplicateKey(error)) throw error;
    });
  };
}

/** Of two admins who decide at once, only one changes the link, and only that one sends a mail. */
export async function approveOwner(linkId: string, decider: Decider): Promise<OwnerDecision> {
  const link = await findOwnerLink(linkId);
  // Checked before anything is written. Otherwise a late click on a link decided long ago would
  // end the account's active link for nothing.
  if (link.status !== "pending_admin") throw new PhoneError(NOT_PENDING);
  const bringBack = await endPresentLink(link, decider.actor.id);
  // Repeats the status in the filter because another admin may have decided since the read above.
  // The database lets one of them match, and the other gets a count of 0. An existing linkedAt is
  // kept.
  const { matchedCount } = await MobileLinks.updateOne(
    { _id: link._id, status: "pending_admin" },
    { $set: { status: "active", linkedAt: link.linkedAt ?? new Date() } },
  );
  // Someone else decided in the meantime. If they rejected the owner, the link ended above must
  // come back, or the account would lose access that nobody meant to take away.
  if (matchedCount === 0) {
    await bringBack();
    throw new PhoneError(NOT_PENDING);
  }
  return conclude(link, "approved", decider);
}

export async function rejectOwner(linkId: string, decider: Decider): Promise<OwnerDecision> {
  const link = await findOwnerLink(linkId);
  // The list of statuses limits the revocation to a pending link, so an approved Owner can't be
  // removed this way. Nothing else is changed beforehand, so there is nothing to undo when it is
  // refused.
  if (!(await revokeLink(link._id, "admin", decider.actor.id, ["pending_admin"])))
    throw new PhoneError(NOT_PENDING);
  return conclude(link, "rejected", decider);
}
