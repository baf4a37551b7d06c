/*
 * Answers the requests to read, save, test and delete an account's SMTP settings. Every handler
 * first resolves the actor through `ownerOf`, which throws for a team member, and then works with
 * the record of that `agentId`. Input is merged and checked by `normalizeDraft`, either in the
 * callback given to `saveDraft` or inside `testTenantSmtp`. Stored records pass through `toClient`
 * on their way into an answer.
 */
import type { mailSettingsApi } from "@quorvex/contracts/api/mailSettings";
import type { Request } from "express";
import type { Actor } from "../../../core/audit/actor.ts";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import { mailActorOf } from "../../../core/mail/sender.ts";
import { drop } from "../../../core/mail/transports/tenantTransport.ts";
import { CodedError } from "../../../platform/codedError.ts";
import { TenantSmtp } from "../../../records/core/tenantSmtp.ts";
import { mailHandler } from "../mailHandler.ts";
import { testTenantSmtp } from "./connectionTest.ts";
import { normalizeDraft, type SmtpBody } from "./smtpDraft.ts";
import { auditSmtp, saveDraft, toClient } from "./smtpStore.ts";
import { admitTest } from "./testAllowance.ts";

type Api = typeof mailSettingsApi;

/** The settings are the owner's identity as a sender, so team members may not even read them. */
async function ownerOf(req: Request): Promise<Actor> {
  const actor = await mailActorOf(req);
  if (actor.ownerType !== "team") return actor;
  throw new CodedError(
    "MAIL_SETTINGS_OWNER_ONLY",
    "Bu ayarı yalnız hesap sahibi görebilir ve değiştirebilir / Only the account owner can see and change this setting",
    403,
  );
}

/** `sanitizeInput` cuts script elements out of every text, which would corrupt a password. */
function bodyOf(req: Request): SmtpBody {
  // `password` must follow the spread to replace the sanitized one. If the body has none it
  // becomes undefined, which `readPassword` takes as not given.
  return { ...(req.body as SmtpBody), password: (req.unsanitizedBody as SmtpBody).password };
}

export const getSmtp = mailHandler<Api["getSmtp"]>("/mail-settings GET", async (req, res) => {
  const { agentId } = await ownerOf(req);
  const smtp = await TenantSmtp.findOne({ agentId }).lean();
  // With nothing stored, `smtp` is null and the client receives that null.
  return res.json({ success: true, smtp: smtp && toClient(smtp) });
});

export const saveSmtp = mailHandler<Api["saveSmtp"]>("/mail-settings PUT", async (req, res) => {
  // The draft is built in a callback because it has to be merged with the stored record that
  // `saveDraft` supplies.
  const saved = await saveDraft(await ownerOf(req), (stored) =>
    normalizeDraft(bodyOf(req), stored),
  );
  const { smtp, coreChanged, passwordChanged, enabledChanged } = saved;
  // Says whether the password changed, never what it is.
  const meta = { port: smtp.port, security: smtp.security, coreChanged, passwordChanged };
  await auditSmtp(req, ACTIONS.MAIL_SMTP_UPDATED, smtp, meta);
  // Switching gets an entry of its own, after the one for the update.
  if (enabledChanged) {
    await auditSmtp(
      req,
      smtp.enabled ? ACTIONS.MAIL_SMTP_ENABLED : ACTIONS.MAIL_SMTP_DISABLED,
      smtp,
    );
  }
  return res.json({ success: true, smtp: toClient(smtp) });
});

export const verifySmtp = mailHandler<Api["verifySmtp"]>(
  "/mail-settings verify",
  async (req, res) => {
    const owner = await ownerOf(req);
    // Must precede the test: a refusal throws here, before an outbox row is created or a server
    // contacted. The key is the account's id, so the allowance is counted per account.
    admitTest(owner.agentId.toHexString());
    const smtp = await testTenantSmtp(req, owner, bodyOf(req));
    return res.json({ success: true, smtp: toClient(smtp) });
  },
);

export const deleteSmtp = mailHandler<Api["deleteSmtp"]>(
  "/mail-settings DELETE",
  async (req, res) => {
    const { agentId } = await ownerOf(req);
    const removed = await TenantSmtp.findOneAndDelete({ agentId }).lean();
    drop(agentId);
    // Deleting twice succeeds both times, but only the call that removed a record is audited.
    if (removed) await auditSmtp(req, ACTIONS.MAIL_SMTP_DELETED, removed);
    return res.json({ success: true, smtp: null });
  },
);
