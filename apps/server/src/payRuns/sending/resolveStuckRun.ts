/**
 * Resolves a run whose connection was lost during sending, so that only HMRC knows whether it arrived. A user
 * checks with HMRC, then chooses to resend or abandon it, or says that HMRC has it.
 */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { HmrcExchange, SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Request } from "express";
import { releaseInFlight } from "../../workforce/employees/payrollIds/inFlight.ts";
import { Refused, refusedApart } from "../../platform/requests/refused.ts";
import { logFor } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { routeHandler, type RouteResponse } from "../../platform/requests/routes.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import type { AuditEntry } from "../../core/audit/auditLog.ts";
import { auditRun, runOfPath, type StoredRun } from "../runFrame.ts";

const log = logFor("resolveStuck");

interface Way {
  to: "ready" | "draft" | "accepted";
  /** The refusal for a run that has HMRC's acknowledgement. */
  acknowledged: Refusal;
  fields: Partial<Record<`hmrc.${keyof HmrcExchange}`, unknown>>;
  /** For the payroll IDs on their way. Missing if HMRC has them. */
  release?: {
    /** HMRC may have received them, so they must not change. */
    maybeSent: boolean;
    failed: string;
  };
  audit: Pick<AuditEntry, "action" | "meta">;
  message: string;
}

const STATE_CHANGED: Refusal = {
  code: "BATCH_STATE_CHANGED",
  tr: "Batch durumu değişti (bu sırada güncellendi); işlem yapılamadı. Sayfayı yenileyin.",
  en: "The status of the pay run has changed meanwhile, so nothing was done. Refresh the page.",
};
const TOO_SOON: Refusal = {
  code: "BATCH_STUCK_TOO_SOON",
  tr: "Bu gönderim hâlâ işleniyor olabilir (çok yeni). Birkaç dakika bekleyip tekrar deneyin.",
  en: "This submission may still be on its way. Wait a few minutes and try again.",
};
const BAD_ACTION: Refusal = {
  code: "BATCH_STUCK_BAD_ACTION",
  tr: `Geçersiz eylem. action: "resend", "abandon" veya "received" olmalı.`,
  en: `Invalid action: it must be "resend", "abandon" or "received".`,
};
const CONFIRM_REQUIRED: Refusal = {
  code: "BATCH_STUCK_CONFIRM_REQUIRED",
  tr: "Yeniden gönderim için HMRC'nin bu gönderimi ALMADIĞINI teyit etmelisiniz.",
  en: "Before you send it again, confirm that HMRC did not receive this submission.",
};
const ACKNOWLEDGED = {
  code: "BATCH_STUCK_ACKNOWLEDGED",
  en: "HMRC has acknowledged this submission, so it can't be taken back or sent again. Its status will update by itself.",
};

function notStuck(state: SubmissionStatus): Refusal {
  return {
    code: "BATCH_NOT_STUCK",
    tr: `Bu batch '${state}' durumunda; takılı gönderim kurtarması yalnız 'submitting' için geçerli.`,
    en: "This submission is no longer stuck. Refresh the page.",
  };
}

const RESEND: Way = {
  to: "ready",
  acknowledged: {
    ...ACKNOWLEDGED,
    tr: "Bu batch için HMRC onay kimliği (correlationId) var — gönderim ulaşmış olabilir. Yeniden gönderim çift kayıt riski taşır; sistem durumu otomatik yoklayıp güncelleyecektir.",
  },
  fields: {
    "hmrc.lastError": null,
    "hmrc.correlationId": null,
    "hmrc.pollUrl": null,
    "hmrc.attempts": 0,
  },
  release: { maybeSent: false, failed: "payroll ID release failed:" },
  audit: {
    action: "payroll.batch.stuck.resend",
    meta: { from: "submitting", to: "ready", confirmedNotReceived: true },
  },
  message: `Batch yeniden gönderilmeye hazır (ready). "HMRC'ye Gönder" ile tekrar gönderebilirsiniz.`,
};

const ABANDON: Way = {
  to: "draft",
  acknowledged: {
    ...ACKNOWLEDGED,
    tr: "Bu batch için HMRC onay kimliği var — gönderim ulaşmış. Geri alınamaz; sistem durumu otomatik yoklayıp güncelleyecektir.",
  },
  fields: {
    "hmrc.lastError": "Belirsiz gönderim operatörce geri alındı (draft).",
    "hmrc.abandonedUncertain": true,
  },
  release: { maybeSent: true, failed: "payroll ID maybe-sent failed:" },
  audit: {
    action: "payroll.batch.stuck.abandon",
    meta: { from: "submitting", to: "draft" },
  },
  message: "Batch geri alındı (draft).",
};

/** The reconciler then does what follows from an acceptance, within minutes. */
const RECEIVED: Way = {
  to: "accepted",
  acknowledged: ABANDON.acknowledged,
  fields: { "hmrc.lastError": null, "hmrc.settling": true },
  audit: {
    action: "payroll.batch.stuck.received",
    meta: { from: "submitting", to: "accepted" },
  },
  message: "Bordro kabul edilmiş sayılıyor.",
};

const WAYS = new Map<unknown, Way>([
  ["received", RECEIVED],
  ["resend", RESEND],
  ["abandon", ABANDON],
]);

/** Put back to draft, and HMRC may have it all the same. */
function isAbandoned({ submissionStatus: state = "draft", hmrc }: StoredRun): boolean {
  return (state === "draft" || state === "ready") && hmrc?.abandonedUncertain === true;
}

/** Matches this attempt only: the run may have been resolved and sent again meanwhile. */
async function takeOut(run: StoredRun, { to, fields }: Way): Promise<boolean> {
  const { _id, company, hmrc, submissionStatus } = run;
  const isReceived = to === "accepted";
  const { matchedCount } = await PayrollBatches.updateOne(
    {
      _id,
      company,
      submissionStatus,
      unfinished: null,
      "hmrc.correlationId": null,
      "hmrc.submittedAt": hmrc?.submittedAt ?? null,
      // HMRC can't have a message that never left.
      ...(isReceived && { "hmrc.unsent": null }),
    },
    {
      $set: {
        ...fields,
        submissionStatus: to,
        ...(isReceived && { "hmrc.respondedAt": new Date() }),
      },
      ...(isReceived && { $unset: { "hmrc.abandonedUncertain": 1 } }),
    },
  );
  return matchedCount === 1;
}

async function resolve(
  req: Request,
  res: RouteResponse<typeof payrollApi.resolveStuck>,
  run: StoredRun,
  way: Way,
): Promise<unknown> {
  if (!(await takeOut(run, way))) return refusedApart(409, STATE_CHANGED);
  const { release, audit, message, to: submissionStatus } = way;
  if (release) {
    await releaseInFlight(run, release).catch((error: unknown) => log.error(release.failed, error));
  }
  await auditRun(req, run, audit);
  return res.json({ success: true, message, data: { submissionStatus } });
}

export const resolveStuckBatch = routeHandler<typeof payrollApi.resolveStuck>(
  "payrollController resolveStuckBatch",
  async (req, res) => {
    const scope = await runOfPath(req);
    if (scope instanceof Refused) return scope;
    const { run } = scope;
    const { submissionStatus: state = "draft", hmrc = {} } = run;
    const { action, confirmNotReceived } = req.body;
    const isOpen = state === "submitting" || (action === "received" && isAbandoned(run));
    if (!isOpen) return refusedApart(409, notStuck(state));
    const { submittedAt, correlationId } = hmrc;
    if (submittedAt && Date.now() - new Date(submittedAt).getTime() < settings().SENDING_MS) {
      return refusedApart(409, TOO_SOON);
    }
    const way = WAYS.get(action);
    if (!way) return refusedApart(400, BAD_ACTION);
    if (correlationId) return refusedApart(409, way.acknowledged);
    if (way === RESEND && confirmNotReceived !== true) {
      return refusedApart(400, CONFIRM_REQUIRED);
    }
    return resolve(req, res, run, way);
  },
);
