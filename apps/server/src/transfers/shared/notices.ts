/** The ways to tell people about a transfer: audit log, inbox, mail and live event. None of them throws. */
import type { Fields } from "@quorvex/contracts/auditLog";
import type { NotificationCode } from "@quorvex/contracts/notificationCodes";
import { ukToday } from "@quorvex/rules/calendar/days";
import { isUnsentDraft, toSeesCompany } from "@quorvex/rules/transfers/transferRules";
import type { Request } from "express";
import type { Types } from "mongoose";
import { type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { sendSystemLater, type SystemMailVars } from "../../core/mail/mailService.ts";
import { type NotificationRaise, raise, resolve } from "../../core/notifications/notify.ts";
import { R } from "../../core/realtime/rooms.ts";
import { toRooms } from "../../core/realtime/toRooms.ts";
import { officeName } from "../../core/transferLock/officeName.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import { Users } from "../../records/accounts/users.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { companyNameOf } from "./companies.ts";
import { safe } from "./safe.ts";

type AgentId = Types.ObjectId | null;
type TransferCode = Extract<NotificationCode, `transfer${string}`>;
type AgentMail = "transfer-request" | "transfer-closed" | "transfer-blocked" | "transfer-completed";
export type QueueReason = SystemMailVars["transfer-admin-queue"]["reason"];

const NOTICE_TTL_DAYS = 90;
const REMINDER_TTL_DAYS = 30;

export interface Names {
  companyName: string;
  fromOffice: string;
  toOffice: string;
}

export async function namesOf(t: CompanyTransfer): Promise<Names> {
  const [companyName, fromOffice, toOffice] = await Promise.all([
    companyNameOf(t.companyId),
    t.fromAgentId ? officeName(t.fromAgentId) : "",
    officeName(t.toAgentId),
  ]);
  return { companyName, fromOffice, toOffice };
}

/** A notice goes out even if the names can't be read. */
export async function namesForNotice(t: CompanyTransfer): Promise<Names> {
  return (
    (await safe("names", () => namesOf(t))) ?? { companyName: "", fromOffice: "", toOffice: "" }
  );
}

/** The agents who may know the company and what happens to its transfer. */
export function informedAgents(t: CompanyTransfer): AgentId[] {
  return toSeesCompany(t) && !isUnsentDraft(t) ? [t.fromAgentId, t.toAgentId] : [t.fromAgentId];
}

export interface AuditDetails {
  /** Defaults to `informedAgents`. */
  agentIds?: readonly AgentId[];
  companyName?: string;
  extra?: Fields;
}

/** One entry in each agent's log. The other agent's entry never names the caller. */
export async function audit(
  req: Request | undefined,
  action: AuditEntry["action"],
  t: CompanyTransfer,
  { agentIds = informedAgents(t), companyName, extra }: AuditDetails = {},
): Promise<void> {
  const name = companyName ?? (await safe("audit", () => companyNameOf(t.companyId)));
  const { _id, ref, flow } = t;
  const status = t.status === "unmatched" ? "requested" : t.status;
  const entryOf = (agentId: Types.ObjectId) => {
    const sees = isSameId(agentId, t.fromAgentId) || toSeesCompany(t);
    const isOwn = isSameId(req?.transferTenantId, agentId);
    const origin = isOwn ? {} : req ? { byOtherAgent: true } : { system: true };
    return auditLog({
      ...(isOwn ? { req } : { actorIdOverride: agentId }),
      action,
      category: "Company",
      agentId,
      companyId: sees ? t.companyId : null,
      entity: { type: "CompanyTransfer", id: _id, name: (sees && name) || ref },
      meta: { transferId: _id.toHexString(), ref, flow, status, ...extra, ...origin },
    });
  };
  await Promise.all(agentIds.filter((id) => id !== null).map(entryOf));
}

/** The inbox item of a transfer, for the account's owner. */
export function inboxItem(
  agentId: Types.ObjectId,
  code: TransferCode,
  { _id, ref }: CompanyTransfer,
  params: NotificationRaise["params"],
): NotificationRaise {
  return {
    agentId,
    audience: "user",
    recipientId: agentId,
    recipientType: "agent",
    channel: "transfer.update",
    code,
    params: { ref, ...params },
    link: `/transfers?id=${_id.toHexString()}`,
    dedupeKey: `transfer:${_id.toHexString()}:${code}`,
    ttlDays: NOTICE_TTL_DAYS,
  };
}

function reminderKey({ _id }: CompanyTransfer, stage: string): string {
  return `transfer:${_id.toHexString()}:reminder:${stage}`;
}

/** The current agent's time may end before the request's does. Then an administrator answers in its place. */
function answerBy(
  agentId: Types.ObjectId,
  { fromAgentId, deadlines: { expiresAt, fromAgentAdminAt }, createdAt }: CompanyTransfer,
): Date {
  if (fromAgentAdminAt && fromAgentAdminAt > new Date() && isSameId(agentId, fromAgentId))
    return fromAgentAdminAt;
  return expiresAt ?? createdAt;
}

/** `stage` says which of the reminders it is. Each is an item of its own. */
export function reminder(
  agentId: Types.ObjectId,
  t: CompanyTransfer,
  stage: string,
): NotificationRaise {
  return {
    ...inboxItem(agentId, "transferReminder", t, { dueDate: ukToday(answerBy(agentId, t)) }),
    severity: "warning",
    dedupeKey: reminderKey(t, stage),
    ttlDays: REMINDER_TTL_DAYS,
  };
}

/** For a transfer with a new date. The earlier reminders give the old one. */
export async function remindAnew(
  agentId: Types.ObjectId,
  t: CompanyTransfer,
  stage: string,
): Promise<void> {
  await resolve({ agentId, prefix: reminderKey(t, "") });
  await raise(reminder(agentId, t, stage));
}

export async function tell(
  agentId: AgentId,
  code: TransferCode,
  t: CompanyTransfer,
  params: NotificationRaise["params"] = {},
  severity: NotificationRaise["severity"] = "info",
): Promise<void> {
  if (agentId) await raise({ ...inboxItem(agentId, code, t, params), severity });
}

export async function tellAll(
  agentIds: readonly AgentId[],
  code: TransferCode,
  t: CompanyTransfer,
): Promise<void> {
  await Promise.all(agentIds.map((agentId) => tell(agentId, code, t)));
}

export async function emailTo<Template extends AgentMail>(
  agentId: AgentId,
  template: Template,
  vars: Omit<SystemMailVars[Template], "firstName">,
): Promise<void> {
  if (!agentId) return;
  await safe("email", async () => {
    const agent = await Users.findById(agentId).select("email firstName").lean();
    if (!agent?.email) return;
    sendSystemLater({
      template,
      to: agent.email,
      // TypeScript can't see that this restores the omitted key of a generic type.
      vars: { firstName: agent.firstName ?? "", ...vars } as SystemMailVars[Template],
      account: { model: "Users", id: agentId },
      source: `transfer.${template}`,
    });
  });
}

export async function live(
  { _id, status }: CompanyTransfer,
  personIds: readonly AgentId[],
): Promise<void> {
  const rooms = personIds.map((id) => id && R.user(id));
  await safe("live", () => toRooms(rooms, "transfer:update", { id: _id, status }));
}

/** The event holds the real status, so a claimant that can't see the company must not get it. */
export function liveToInformed(t: CompanyTransfer): Promise<void> {
  return live(t, informedAgents(t));
}

/** The mail is accounted to the transfer: in the claimant's outbox it would reveal that the claim matched. */
export function adminAlert({ _id, ref }: CompanyTransfer, reason: QueueReason): void {
  const to = settings().ADMIN_ALERT_EMAIL;
  if (!to) return;
  sendSystemLater({
    template: "transfer-admin-queue",
    to,
    vars: { ref, reason },
    account: { model: "Users", id: _id },
    source: "transfer.admin-queue",
  });
}

/** Tells the agents and the administrators that the transfer waits for an administrator. */
export async function announceReview(t: CompanyTransfer, reason: QueueReason): Promise<void> {
  await tellAll(informedAgents(t), "transferAdminReview", t);
  adminAlert(t, reason);
  await liveToInformed(t);
}
