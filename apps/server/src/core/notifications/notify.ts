/**
 * The one writer of inbox items. It never fails its caller: what it can't write, it logs. Everything is one
 * insert or one conditional update, which the phone's processes may do as well; they may not read.
 */
import type {
  Notification,
  NotificationChannel,
  NotificationParams,
} from "@quorvex/contracts/notification";
import type { NotificationCode } from "@quorvex/contracts/notificationCodes";
import type { QueryFilter } from "mongoose";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { escapePattern } from "../../platform/database/literalPattern.ts";
import { logFor, messageOf } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import {
  type Notification as StoredItem,
  Notifications,
} from "../../records/core/notifications.ts";
import { companyReadModel, onMobileProcess } from "../../records/readModels.ts";
import { publish } from "../realtime/desktopBridge.ts";
import { notificationNew } from "../realtime/notificationNew.ts";
import { cleanParams } from "./params.ts";

const DAY_MS = 86_400_000;
const RESOLVED_TTL_DAYS = 90;

type Optional =
  | "audience"
  | "recipientId"
  | "recipientType"
  | "severity"
  | "stage"
  | "link"
  | "dueDate"
  | "actorId";

export interface NotificationRaise extends Partial<Pick<Notification<AnyId>, Optional>> {
  /** Identifies the condition, so that it never creates a second item. */
  dedupeKey: string;
  code: NotificationCode;
  channel: NotificationChannel;
  /** The account owner; without one, the owner of the company. */
  agentId?: AnyId | null;
  companyId?: AnyId | null;
  params?: Readonly<Record<string, unknown>>;
  /** For how long an open item is kept; without it, until it is resolved. */
  ttlDays?: number;
}

type Raised = Omit<NotificationRaise, "code" | "channel"> & Pick<Notification, "code" | "channel">;

export type RaiseResult =
  /** New to its readers, new to them again, or changed without telling them. */
  { ok: true; state: "created" | "raised" | "unchanged" } | { ok: false; reason: string };

function inDays(days: number): Date {
  return new Date(Date.now() + days * DAY_MS);
}

interface Tenant {
  agentId?: AnyId | null;
  companyId?: AnyId | null;
}

async function tenantOf({ agentId, companyId }: Tenant): Promise<AnyId | null> {
  if (agentId || !companyId) return agentId ?? null;
  const company = await companyReadModel().findById(companyId).select("agentId").lean();
  return company?.agentId ?? null;
}

function bodyOf(notice: Raised) {
  return {
    audience: notice.audience ?? "company",
    recipientId: notice.recipientId ?? null,
    recipientType: notice.recipientType ?? null,
    companyId: notice.companyId ?? null,
    channel: notice.channel,
    severity: notice.severity ?? "info",
    stage: Number(notice.stage) || 1,
    code: notice.code,
    params: cleanParams(notice.params) satisfies NotificationParams,
    link: notice.link ?? null,
    dueDate: notice.dueDate ?? null,
    actorId: notice.actorId ?? null,
  };
}

/** Not awaited: without the signal the desktop still finds the item at its next sync. */
function signal(agentId: AnyId, dedupeKey: string, state: "created" | "raised"): RaiseResult {
  if (onMobileProcess()) publish({ type: "notification", agentId: String(agentId), dedupeKey });
  else void notificationNew(agentId, dedupeKey);
  return { ok: true, state };
}

async function store(notice: Raised): Promise<RaiseResult> {
  const { dedupeKey, code, channel, ttlDays } = notice;
  if (!dedupeKey || !code || !channel) return { ok: false, reason: "invalid" };
  const agentId = await tenantOf(notice);
  if (!agentId) return { ok: false, reason: "no-agent" };
  const item = { agentId, dedupeKey };
  const body = bodyOf(notice);
  const news = {
    ...body,
    raisedAt: new Date(),
    expiresAt: ttlDays === undefined ? null : inDays(ttlDays),
  };

  const worseOrBack = { $or: [{ stage: { $lt: body.stage } }, { resolvedAt: { $ne: null } }] };
  const { matchedCount } = await Notifications.updateOne(
    { ...item, ...worseOrBack },
    { $set: { ...news, resolvedAt: null, readBy: [], dismissedBy: [] }, $inc: { seq: 1 } },
  );
  if (matchedCount > 0) return signal(agentId, dedupeKey, "raised");
  try {
    await Notifications.create({ ...item, ...news });
    return signal(agentId, dedupeKey, "created");
  } catch (error) {
    if (!isDuplicateKey(error)) throw error;
  }
  const { severity, stage, params, dueDate, link } = body;
  await Notifications.updateOne(
    { ...item, resolvedAt: null },
    { $set: { severity, code, stage, params, dueDate, link } },
  );
  return { ok: true, state: "unchanged" };
}

async function storeOrLog(notice: Raised): Promise<RaiseResult> {
  try {
    return await store(notice);
  } catch (error) {
    logFor("notify.raise").error(`${notice.dedupeKey}:`, error);
    return { ok: false, reason: messageOf(error) };
  }
}

/** Tells an account of a condition: as a new item, or by the one that it has. */
export function raise(notice: NotificationRaise): Promise<RaiseResult> {
  return storeOrLog(notice);
}

/** Makes a stored item new to its readers again, if `stage` is above its own. */
export function raiseAgain(item: StoredItem, stage: number): Promise<RaiseResult> {
  return storeOrLog({ ...item, stage });
}

export interface Resolving extends Tenant {
  /** One condition, or all whose key begins so. */
  dedupeKey?: string;
  prefix?: string;
}

type ItemFilter = QueryFilter<StoredItem>;

/** Hides the matching open items and returns their number. A failure is logged and counts as 0. */
async function resolveMatching(
  operation: string,
  subject: string,
  filterOf: () => ItemFilter | Promise<ItemFilter | null>,
): Promise<number> {
  try {
    const filter = await filterOf();
    if (!filter) return 0;
    const { modifiedCount } = await Notifications.updateMany(
      { ...filter, resolvedAt: null },
      { $set: { resolvedAt: new Date(), expiresAt: inDays(RESOLVED_TTL_DAYS) } },
    );
    return modifiedCount;
  } catch (error) {
    logFor(`notify.${operation}`).error(`${subject}:`, error);
    return 0;
  }
}

function startingWith(prefixes: readonly string[]): RegExp {
  return new RegExp(`^(?:${prefixes.map(escapePattern).join("|")})`, "u");
}

/** Resolves the open items of a condition that is gone. */
export async function resolve(query: Resolving): Promise<number> {
  const { dedupeKey, prefix } = query;
  const keys = dedupeKey || (prefix && new RegExp(`^${escapePattern(prefix)}`, "u"));
  if (!keys) return 0;
  return resolveMatching("resolve", String(keys), async () => {
    const agentId = await tenantOf(query);
    return agentId ? { agentId, dedupeKey: keys } : null;
  });
}

/** Resolves a company's items of these rule families whose keys the latest scan no longer produced. */
export async function resolveMissingMany(
  companyId: AnyId,
  families: readonly string[],
  liveKeys: readonly string[],
): Promise<number> {
  if (families.length === 0) return 0;
  const ofFamilies = startingWith(families.map((family) => `${family}:${String(companyId)}:`));
  return resolveMatching("resolveMissingMany", String(companyId), () => ({
    companyId,
    dedupeKey: { $regex: ofFamilies, $nin: [...liveKeys] },
  }));
}

export function resolveMissing(
  companyId: AnyId,
  family: string,
  liveKeys: readonly string[],
): Promise<number> {
  return resolveMissingMany(companyId, [family], liveKeys);
}

/** Resolves the rule items of companies that a full scan no longer covers: inactive or deleted ones. */
export async function resolveOutOfScope(
  families: readonly string[],
  scannedCompanyIds: readonly AnyId[],
): Promise<number> {
  if (families.length === 0) return 0;
  return resolveMatching("resolveOutOfScope", families.join(), () => ({
    audience: "company",
    companyId: { $nin: [...scannedCompanyIds] },
    dedupeKey: startingWith(families.map((family) => `${family}:`)),
  }));
}

/** After a transfer: resolves the company's items in the inboxes of its earlier owners. */
export function resolveForFormerOwners(companyId: AnyId, ownerId: AnyId): Promise<number> {
  return resolveMatching("resolveForFormerOwners", String(companyId), () => ({
    // A request to remove an employee is addressed to the owner, who can no longer decide it.
    $or: [{ audience: "company" }, { dedupeKey: startingWith(["empdel:"]) }],
    companyId,
    agentId: { $ne: ownerId },
  }));
}
