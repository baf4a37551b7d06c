/**
 * Resolves a run whose connection was lost during sending, so that only HMRC knows whether it arrived. A user
 * checks with HMRC, then chooses to resend or abandon it.
 */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { HmrcExchange } from "@quorvex/contracts/payRun";
import type { Request, Response } from "express";
import { releaseInFlight } from "../../workforce/employees/payrollIds/inFlight.ts";
import { refuseInWords } from "../../platform/answers.ts";
import { logFor } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { routeHandler, type RouteResponse } from "../../platform/routes.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { auditRun, runOfPath, type StoredRun } from "../runFrame.ts";

const log = logFor("resolveStuck");

interface Way {
  to: "ready" | "draft";
  /** The refusal message for a run that has HMRC's acknowledgement. */
  acknowledged: string;
  fields: Partial<Record<`hmrc.${keyof HmrcExchange}`, unknown>>;
  /** HMRC may have received the payroll IDs, so they must not change. */
  maybeSent: boolean;
  releaseFailed: string;
  audit: { action: string; meta: Readonly<Record<string, unknown>> };
  message: string;
}

const RESEND: Way = {
  to: "ready",
  acknowledged:
    "Bu batch için HMRC onay kimliği (correlationId) var — gönderim ulaşmış olabilir. Yeniden gönderim çift kayıt riski taşır; sistem durumu otomatik yoklayıp güncelleyecektir.",
  fields: {
    "hmrc.lastError": null,
    "hmrc.correlationId": null,
    "hmrc.pollUrl": null,
    "hmrc.attempts": 0,
  },
  maybeSent: false,
  releaseFailed: "payroll ID release failed:",
  audit: {
    action: "payroll.batch.stuck.resend",
    meta: { from: "submitting", to: "ready", confirmedNotReceived: true },
  },
  message: `Batch yeniden gönderilmeye hazır (ready). "HMRC'ye Gönder" ile tekrar gönderebilirsiniz.`,
};

const ABANDON: Way = {
  to: "draft",
  acknowledged:
    "Bu batch için HMRC onay kimliği var — gönderim ulaşmış. Geri alınamaz; sistem durumu otomatik yoklayıp güncelleyecektir.",
  fields: {
    "hmrc.lastError": "Belirsiz gönderim operatörce geri alındı (draft).",
    "hmrc.abandonedUncertain": true,
  },
  maybeSent: true,
  releaseFailed: "payroll ID maybe-sent failed:",
  audit: {
    action: "payroll.batch.stuck.abandon",
    meta: { from: "submitting", to: "draft" },
  },
  message: "Batch geri alındı (draft).",
};

const WAYS = new Map<unknown, Way>([
  ["resend", RESEND],
  ["abandon", ABANDON],
]);

/** Matches this attempt only: the run may have been resolved and sent again meanwhile. */
async function takeOut({ _id, company, hmrc }: StoredRun, { to, fields }: Way): Promise<boolean> {
  const { matchedCount } = await PayrollBatches.updateOne(
    {
      _id,
      company,
      submissionStatus: "submitting",
      "hmrc.correlationId": null,
      "hmrc.submittedAt": hmrc?.submittedAt ?? null,
    },
    { $set: { ...fields, submissionStatus: to } },
  );
  return matchedCount === 1;
}

async function resolve(
  req: Request,
  res: RouteResponse<typeof payrollApi.resolveStuck>,
  run: StoredRun,
  way: Way,
): Promise<Response> {
  if (!(await takeOut(run, way))) {
    const message =
      "Batch durumu değişti (bu sırada güncellendi); işlem yapılamadı. Sayfayı yenileyin.";
    return refuseInWords(res, 409, message);
  }
  const { maybeSent, releaseFailed, audit, message, to: submissionStatus } = way;
  await releaseInFlight(run, { maybeSent }).catch((error: unknown) =>
    log.error(releaseFailed, error),
  );
  await auditRun(req, run, audit);
  return res.json({ success: true, message, data: { submissionStatus } });
}

export const resolveStuckBatch = routeHandler<typeof payrollApi.resolveStuck>(
  "payrollController resolveStuckBatch",
  async (req, res) => {
    const scope = await runOfPath(req, res);
    if (!scope) return null;
    const { run } = scope;
    const { submissionStatus: state = "draft", hmrc = {} } = run;
    if (state !== "submitting") {
      const message = `Bu batch '${state}' durumunda; takılı gönderim kurtarması yalnız 'submitting' için geçerli.`;
      return refuseInWords(res, 409, message);
    }
    const { submittedAt, correlationId } = hmrc;
    if (submittedAt && Date.now() - new Date(submittedAt).getTime() < settings().SENDING_MS) {
      const message =
        "Bu gönderim hâlâ işleniyor olabilir (çok yeni). Birkaç dakika bekleyip tekrar deneyin.";
      return refuseInWords(res, 409, message);
    }
    const { action, confirmNotReceived } = req.body;
    const way = WAYS.get(action);
    if (!way) {
      const message = `Geçersiz eylem. action: "resend" veya "abandon" olmalı.`;
      return refuseInWords(res, 400, message);
    }
    if (correlationId) return refuseInWords(res, 409, way.acknowledged);
    if (way === RESEND && confirmNotReceived !== true) {
      const message = "Yeniden gönderim için HMRC'nin bu gönderimi ALMADIĞINI teyit etmelisiniz.";
      return refuseInWords(res, 400, message);
    }
    return resolve(req, res, run, way);
  },
);
