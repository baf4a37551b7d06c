/** Changes a Viewer's keys, for the company's Owner on the phone and for the agent on the desktop alike. */
import type { PermissionKey, ViewerPermissions } from "@quorvex/contracts/phoneAccess";
import { assertKnownKeys, UnknownPermissionError } from "@quorvex/rules/phone/mobilePermissions";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import { notifyMobile } from "../../../core/notifications/notifyMobile.ts";
import { toAccount } from "../../../core/realtime/mobileEmit.ts";
import { numberOf } from "../../../office/shared/input.ts";
import { afterAnswer } from "../../../platform/afterAnswer.ts";
import { logFor } from "../../../platform/log.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { type MobileLink, MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { NOT_FOUND, PhoneError, type PhoneRefusal } from "../phoneError.ts";
import { assertNotFrozen, isFrozen, LISTED } from "./links.ts";

const log = logFor("mobile permissions");

const UNKNOWN_KEY: PhoneRefusal = [
  400,
  "MOBILE_PERMISSION_UNKNOWN",
  "Bilinmeyen yetki anahtarı. / Unknown permission key.",
];
const STALE: PhoneRefusal = [
  409,
  "MOBILE_PERMISSIONS_STALE",
  "Yetkiler değişti, yenileyin. / Permissions changed; refresh.",
];

interface KeyChange {
  permissions: unknown;
  /** Without it, the change applies whatever the stored version is. */
  expectedVersion?: unknown;
}

interface PermissionChange extends KeyChange {
  link: MobileLink;
  by?: "owner" | "agent";
  /** A phone account or a desktop user. */
  actorId?: AnyId;
}

/** `assertKnownKeys`, with its failure as a refusal. */
export function knownKeys(permissions: unknown): PermissionKey[] {
  try {
    return assertKnownKeys(permissions);
  } catch (error) {
    throw error instanceof UnknownPermissionError
      ? new PhoneError(UNKNOWN_KEY, { key: error.key })
      : error;
  }
}

/** A Viewer's link that hasn't been revoked; of this company, when one is given. Throws 404 otherwise. */
export async function findViewerLink(linkId: unknown, companyId?: AnyId): Promise<MobileLink> {
  const viewer = {
    kind: "employer",
    role: "viewer",
    ...LISTED,
    ...(companyId && { companyId }),
  } as const;
  const link = isRecordId(linkId) && (await MobileLinks.findOne({ _id: linkId, ...viewer }).lean());
  if (!link) throw new PhoneError(NOT_FOUND);
  return link;
}

function versionFilter(expectedVersion: unknown) {
  if (expectedVersion === undefined || expectedVersion === null) return {};
  // No link has version -1, so anything that isn't a number is stale.
  const version = numberOf(expectedVersion) ?? -1;
  return { permissionsVersion: version === 0 ? { $in: [0, null] } : version };
}

async function audit(
  { link, by = "owner", actorId }: PermissionChange,
  after: ViewerPermissions,
): Promise<void> {
  const company = await companyReadModel().findById(link.companyId).select("agentId").lean();
  await auditLog({
    action: ACTIONS.MOBILE_PERMISSIONS_CHANGED,
    entity: { type: "MobileLink", id: link._id },
    companyId: link.companyId,
    agentId: company?.agentId,
    actorIdOverride: actorId,
    before: { permissions: link.permissions ?? [] },
    after: { permissions: after.permissions },
    meta: { code: "MOBILE_PERMISSIONS_CHANGED", by, version: after.permissionsVersion },
  });
}

/** Nobody waits for these, and none of them can fail the change. */
function announce(change: PermissionChange, after: ViewerPermissions): void {
  const { _id, accountId } = change.link;
  const linkId = String(_id);
  afterAnswer(log, `change of ${linkId} not audited:`, () => audit(change, after));
  afterAnswer(log, `change of ${linkId} not announced:`, () =>
    notifyMobile({
      type: "permissions_updated",
      accountIds: [accountId],
      role: "employer",
      linkId,
      dedupeKey: `perm:${linkId}:${after.permissionsVersion}`,
    }),
  );
  toAccount(accountId, "link:update", { linkId });
}

/** The version check and the write are one conditional update. */
export async function applyPermissionChange(change: PermissionChange): Promise<ViewerPermissions> {
  const { link, expectedVersion, actorId } = change;
  const permissions = knownKeys(change.permissions);
  const before = await MobileLinks.findOneAndUpdate(
    { _id: link._id, ...LISTED, ...versionFilter(expectedVersion) },
    {
      $set: {
        permissions,
        permissionsUpdatedAt: new Date(),
        ...(actorId && { permissionsUpdatedBy: actorId }),
      },
      $inc: { permissionsVersion: 1 },
    },
    { returnDocument: "before" },
  ).lean<Omit<MobileLink, "permissionsVersion"> & { permissionsVersion?: number }>();
  if (!before) {
    const current = await findViewerLink(String(link._id));
    throw new PhoneError(STALE, { permissionsVersion: current.permissionsVersion || 0 });
  }
  const after = { permissions, permissionsVersion: (before.permissionsVersion ?? 0) + 1 };
  announce({ ...change, link: { ...link, permissions: before.permissions } }, after);
  return after;
}

interface AgentChange extends KeyChange {
  contactLinkId: unknown;
  actorUserId: AnyId;
  hasAccess?: (companyId: AnyId) => boolean | Promise<boolean>;
}

/** Another agent's link gets the same 404 as a missing one. */
export async function setPermissionsAsAgent({
  contactLinkId,
  actorUserId,
  hasAccess,
  ...change
}: AgentChange): Promise<ViewerPermissions> {
  const link = await findViewerLink(contactLinkId);
  if (hasAccess && !(await hasAccess(link.companyId))) throw new PhoneError(NOT_FOUND);
  await assertNotFrozen(link.companyId, isFrozen);
  return applyPermissionChange({ ...change, link, by: "agent", actorId: actorUserId });
}
