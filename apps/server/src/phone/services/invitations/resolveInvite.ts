/** Opens an invitation by its token or by a letter's code. None of this needs a sign-in, so the view reveals little. */
import {
  type AnswerKind,
  CODE_LEN,
  type InviteGroupView,
  type InviteItem,
  type ResolvedLetterCode,
} from "@quorvex/contracts/phoneAccess";
import { lockEnd } from "../../../platform/limits/lockout.ts";
import { isSameId } from "../../../platform/database/recordId.ts";
import {
  liveGroups,
  type MobileInviteGroup,
  MobileInviteGroups,
} from "../../../records/phone/mobileInviteGroups.ts";
import { type MobileInvite, MobileInvites } from "../../../records/phone/mobileInvites.ts";
import { MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { maskEmail } from "../links/addresses.ts";
import {
  type CompanyFactors,
  companyNeeds,
  type EmployeeFactors,
  employeeNeeds,
} from "../links/answers.ts";
import type { PhoneRefusal } from "../phoneError.ts";
import { hashToken, isCodeOf, lookupsOf, newToken, normCode, TOKEN_RE } from "./inviteSecrets.ts";

export const EXCHANGE_TTL_MS = 10 * 60_000;

export const INVITE_NOT_FOUND: PhoneRefusal = [
  404,
  "MOBILE_INVITE_INVALID",
  "Davet bulunamadı ya da süresi doldu. / The invite was not found or has expired.",
];

/** An Owner confirms a Viewer's invitation with a step-up of their own, so the Viewer answers nothing. */
export function isVouchedByOwner({ role, createdByType }: MobileInvite): boolean {
  return role === "viewer" && createdByType === "owner";
}

function needsOf(
  row: MobileInvite,
  company?: CompanyFactors,
  employee?: EmployeeFactors,
): AnswerKind[] {
  if (row.kind === "employee") return employeeNeeds(employee);
  return isVouchedByOwner(row) ? [] : companyNeeds(company);
}

function stateOf(
  row: MobileInvite,
  awaitsAdmin: boolean,
): Pick<InviteItem, "state" | "lockedUntil"> {
  if (row.usedAt) return { state: awaitsAdmin ? "pending_admin" : "linked" };
  const lockedUntil = lockEnd(row.attempts);
  return lockedUntil
    ? { state: "locked", lockedUntil: lockedUntil.toISOString() }
    : { state: "pending" };
}

export async function groupView({ _id, kind, email }: MobileInviteGroup): Promise<InviteGroupView> {
  const rows = await MobileInvites.find({ groupId: _id, revokedAt: null })
    .sort({ createdAt: 1, _id: 1 })
    .lean();
  const named = (field: "companyId" | "employeeId" | "linkId") => ({
    _id: { $in: rows.flatMap((row) => row[field] ?? []) },
  });
  const [companies, employees, waitingLinkIds] = await Promise.all([
    companyReadModel().find(named("companyId")).select("companyName companyNo utrNumber").lean(),
    Employees.find(named("employeeId")).select("companyId nicNumber").lean(),
    MobileLinks.distinct("_id", { ...named("linkId"), status: "pending_admin" }),
  ]);
  const items = rows.map((row): InviteItem => {
    const company = companies.find((one) => isSameId(one._id, row.companyId));
    const employee = employees.find(
      (one) => isSameId(one._id, row.employeeId) && isSameId(one.companyId, row.companyId),
    );
    return {
      inviteId: String(row._id),
      companyName: company?.companyName ?? "",
      role: row.role,
      needs: needsOf(row, company, employee),
      ...stateOf(
        row,
        waitingLinkIds.some((linkId) => isSameId(linkId, row.linkId)),
      ),
    };
  });
  return { kind, email: maskEmail(email), items };
}

/** False once every company has been taken back: then not even an account can be made with the invitation. */
async function invitesSomewhere({ _id }: MobileInviteGroup): Promise<boolean> {
  return (await MobileInvites.exists({ groupId: _id, revokedAt: null })) !== null;
}

/** Takes the token of a link, or the exchange token of a letter's code. It consumes neither. */
export async function findLiveGroupByToken(
  token: unknown,
): Promise<{ group: MobileInviteGroup; viaExchange: boolean } | null> {
  if (typeof token !== "string" || !TOKEN_RE.test(token)) return null;
  const hash = hashToken(token);
  const byLink = await MobileInviteGroups.findOne({ ...liveGroups(), tokenHash: hash }).lean();
  const byExchange = {
    exchangeTokenHash: hash,
    exchangeTokenExpiresAt: { $gt: new Date() },
    exchangeTokenUsedAt: null,
  };
  const group =
    byLink ?? (await MobileInviteGroups.findOne({ ...liveGroups(), ...byExchange }).lean());
  return group && (await invitesSomewhere(group)) ? { group, viaExchange: !byLink } : null;
}

export async function inviteTokenLive(token: unknown): Promise<boolean> {
  return (await findLiveGroupByToken(token)) !== null;
}

export async function resolveInvite(token: unknown): Promise<InviteGroupView | null> {
  const found = await findLiveGroupByToken(token);
  return found && groupView(found.group);
}

async function findLiveGroupByCode(code: string): Promise<MobileInviteGroup | null> {
  const candidates = await MobileInviteGroups.find({
    ...liveGroups(),
    codeLookup: { $in: lookupsOf(code) },
  }).lean();
  for (const group of candidates) {
    if (await isCodeOf(group, code)) return group;
  }
  return null;
}

/** Each call issues a new exchange token, and the group's previous one stops working. */
export async function resolveInviteByCode(typed: unknown): Promise<ResolvedLetterCode | null> {
  const code = normCode(typed);
  const group = code.length === CODE_LEN ? await findLiveGroupByCode(code) : null;
  if (!group) return null;
  const exchangeToken = newToken();
  await MobileInviteGroups.updateOne(
    { _id: group._id },
    {
      $set: {
        exchangeTokenHash: hashToken(exchangeToken),
        exchangeTokenExpiresAt: new Date(Date.now() + EXCHANGE_TTL_MS),
      },
      $unset: { exchangeTokenUsedAt: 1 },
    },
  );
  return { ...(await groupView(group)), inviteRef: String(group._id), exchangeToken };
}
