/** Protected links to one payslip. They show the HTML rendered by the desktop while the payroll stores it. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { Route } from "@quorvex/contracts/api/route";
import { payrollPeriodShort } from "@quorvex/rules/calendar/periodLabels";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import { callerId } from "../../core/access/signedInRequest.ts";
import { ACTIONS, type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import {
  Refused,
  refused,
  refusedByCode,
  refusedInWords,
} from "../../platform/requests/refused.ts";
import { CodedError } from "../../platform/codedError.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";
import { logFor } from "../../platform/log.ts";
import {
  type RouteHandler,
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../platform/requests/routes.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { type Channel, CHANNELS, type PayslipTarget, type ShareLinks } from "./shareLinks.ts";

/**
 * The `Record` over `Channel` makes the compiler ask for a label whenever `CHANNELS` gains an
 * entry. The labels go into audit titles and metadata.
 */
const LABELS: Readonly<Record<Channel, string>> = {
  whatsapp: "WhatsApp",
  email: "Email",
  copyLink: "Link",
};

/** Unexpected errors get the short message that clients expect. */
function linkHandler<R extends Route>(
  name: string,
  respond: (req: RouteRequest<R>, res: RouteResponse<R>) => Promise<unknown>,
): RouteHandler<R> {
  const log = logFor(name);
  return routeHandler<R>(name, respond, (res, error) => {
    log.error("error:", error);
    // Once the headers are out the status can't change any more, so a failure that late is only
    // logged.
    if (!res.headersSent) refusedInWords(500, "Sunucu hatası").send(res);
  });
}

/** Loads the payslip named in the path if the caller may share it. */
function targetOf(req: Request, links: ShareLinks): Promise<PayslipTarget | Refused> {
  const resourceId = String(req.params["payrollId"]);
  return links.loadShareTarget({ kind: "payslip", resourceId, userId: callerId(req) });
}

/** Such as "Month 8 · 2026/27". */
export function payslipPeriod(payroll: PayslipTarget["resource"]): string {
  // An empty period label falls back to the payroll's year, so that the audit entry still says
  // which time it is about.
  return payrollPeriodShort(payroll, "en") || String(payroll.year);
}

/**
 * Writes the audit entry for both creating and revoking links. `nameless` is taken out before the
 * rest is spread, because it is a function used here and not a field of the entry. The caller's
 * `meta` is spread last, so one of its keys would replace a common key of the same name.
 */
export function auditPayslip(
  req: Request,
  { resource, agentId, company, employee }: PayslipTarget,
  {
    nameless,
    meta,
    ...entry
  }: Pick<AuditEntry, "action" | "title" | "reason" | "meta"> & {
    /**
     * Gives the entity's name when the employee has none; it receives the period label.
     */
    nameless: (period: string) => string;
  },
): Promise<void> {
  const name = employeeName(employee);
  const period = payslipPeriod(resource);
  const payrollId = String(resource._id);
  return auditLog({
    req,
    ...entry,
    entity: {
      type: "Payslip",
      id: resource._id,
      name: name ? `${name} — ${period}` : nameless(period),
    },
    companyId: idText(company._id),
    agentId: idText(agentId),
    meta: { payrollId, employeeName: name, period, ...meta },
  });
}

/**
 * The steps run from check to effect: body, access, sanitising, link, stored page, audit entry.
 * Each refusal returns before the payroll is written. The page is kept on the payroll and not on
 * the link, so sharing again replaces the one page stored for that payslip.
 */
export function generateShareLink(links: ShareLinks) {
  return linkHandler<typeof payrollApi.createShareLink>("generateShareLink", async (req, res) => {
    const { payslipHtml, channel: asked } = req.body;
    if (typeof payslipHtml !== "string" || payslipHtml.trim() === "") {
      return refusedInWords(400, "payslipHtml zorunlu");
    }
    // Access is settled before sanitising, so a caller who may not share causes no sanitising
    // work. The target also supplies the `agentId` that the sanitiser is called with.
    const target = await targetOf(req, links);
    if (target instanceof Refused) return target;
    const html = await sanitizeHtml("rich", payslipHtml, target.agentId);
    // Only null means that the sanitiser gave up; an empty result is a string and passes.
    if (html === null) return refused(400, HTML_TOO_COMPLEX);
    // An unknown channel isn't an error. "pigeon" becomes null, the link is still made, and the
    // audit title is "Payslip link generated".
    const channel = CHANNELS.find((known) => known === asked) ?? null;

    let made: Awaited<ReturnType<ShareLinks["createLinkFor"]>>;
    try {
      made = await links.createLinkFor(target, { channel, createdBy: callerId(req) });
    } catch (error) {
      // Only a coded error with a status, such as 422, becomes an answer with its own code and
      // message. Anything else is thrown on and ends as the 500 of `linkHandler`.
      if (!(error instanceof CodedError) || !error.status) throw error;
      return refusedByCode(error.status, error.code, { message: error.message });
    }
    // A refused link leaves the payroll as it was.
    await Payrolls.updateOne({ _id: target.resource._id }, { $set: { payslipHtml: html } });
    // Without a channel this stays null, which also selects the general title below.
    const channelLabel = channel && LABELS[channel];
    await auditPayslip(req, target, {
      action: ACTIONS.PAYSLIP_PUBLIC_LINK_GENERATED,
      title: channelLabel ? `Payslip shared via ${channelLabel}` : "Payslip link generated",
      nameless: (period) => `Payslip — ${period}`,
      meta: { channel, channelLabel, linkId: idText(made.link._id) },
    });
    return res.json({ success: true, url: made.url, factor: "employee" });
  });
}

export function revokeShareLink(links: ShareLinks) {
  return linkHandler<typeof payrollApi.revokeShareLink>("revokeShareLink", async (req, res) => {
    const target = await targetOf(req, links);
    if (target instanceof Refused) return target;
    const { resource, agentId } = target;
    const resourceId = String(resource._id);
    // The links go first: if revoking them fails, the page stays stored for links that may still
    // be active. No links to revoke, a count of 0, is still a success, and the page is cleared all
    // the same.
    const revoked = await links.revokeForResource({ kind: "payslip", resourceId, agentId });
    await Payrolls.updateOne({ _id: resource._id }, { $set: { payslipHtml: null } });
    const { reason } = req.body;
    await auditPayslip(req, target, {
      action: ACTIONS.PAYSLIP_PUBLIC_LINK_REVOKED,
      nameless: (period) => `Payslip ${period}`,
      reason: typeof reason === "string" ? reason : undefined,
      meta: { revoked },
    });
    return res.json({ success: true, revoked });
  });
}
