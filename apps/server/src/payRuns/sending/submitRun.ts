/** Queues a ready run for the sending worker, and reports its status. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { Refusal } from "@quorvex/contracts/refusal";
import { callerId } from "../../core/access/signedInRequest.ts";
import { currentRates } from "../../core/taxYears/taxYearRates.ts";
import { recordsChanged } from "../../hmrc/fps/rebuild/runChecks.ts";
import { employeesOfFps, payrollsOfFps } from "../../hmrc/fps/rebuild/runFacts.ts";
import { waitsForSource } from "../../workforce/payrollHistory/waitsForSource.ts";
import {
  bothLanguages,
  Refused,
  refused,
  refusedInWords,
} from "../../platform/requests/refused.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { pick } from "../../platform/database/pick.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { requestSending } from "../../hmrc/submissionQueues/sendRequests.ts";
import { refusedAsChanged } from "../checks/revalidateRun.ts";
import { isAtHmrc, runName, runOfPath, type StoredRun } from "../runFrame.ts";
import { noteWithoutHours } from "./withoutHours.ts";

const NOT_REVIEWED: Refusal = {
  code: "BATCH_CARRIED_REVIEW",
  tr: "Bu bordroyu şirketin önceki bürosu hazırladı; göndermeden önce inceleyip onaylayın.",
  en: "The company's previous agent prepared this pay run; review it before you send it.",
};
const WAITS_FOR_SOURCE: Refusal = {
  code: "BATCH_CORRECTION_WAITS",
  tr: "Bu kapanmış yıl düzeltmesi, gecikmiş ödemeyi yapan bordroyu HMRC kabul edince kendiliğinden gönderilir.",
  en: "This correction for a closed tax year is sent by itself once HMRC has accepted the pay run that paid the arrears.",
};
const QUEUE_AWAY: Refusal = {
  code: "SUBMIT_QUEUE_UNAVAILABLE",
  tr: "Gönderim kuyruğuna ulaşılamadı; bordro gönderilmeye hazır bekliyor, biraz sonra tekrar deneyin.",
  en: "The submission queue could not be reached; the pay run is still ready, try again shortly.",
};

const ALREADY_SENT = {
  tr: "Bu bordro HMRC'ye zaten gönderildi ya da gönderiliyor.",
  en: "This pay run has gone or is going to HMRC already.",
};
const NOT_READY = {
  tr: "Bu bordro gönderilmeye hazır değil; önce yeniden kontrol edin.",
  en: "This pay run is not ready to be sent; check it again first.",
};

/** No error code: clients recognise an already sent run by the HTTP status. */
function stateRefused(run: Pick<PayrollBatch, "submissionStatus">): Refused {
  const [status, texts] = isAtHmrc(run) ? ([409, ALREADY_SENT] as const) : [400, NOT_READY];
  const { submissionStatus = "draft" } = run;
  return refusedInWords(status, bothLanguages(texts), { data: { submissionStatus } });
}

/** The worker checks again before sending; this check gives the user immediate feedback. */
async function changedSince(run: StoredRun, company: CompanyRecord) {
  const payrolls = await payrollsOfFps(run);
  const employees = await employeesOfFps(payrolls, company);
  return recordsChanged({ run, company, payrolls, employees, rates: currentRates() });
}

export const submitBatch = routeHandler<typeof payrollApi.submitRun>(
  "payrollController submitBatch",
  async (req, res) => {
    const scope = await runOfPath(req);
    if (scope instanceof Refused) return scope;
    const { company, run } = scope;
    if (run.submissionStatus !== "ready") return stateRefused(run);
    const { carriedOver } = run;
    if (carriedOver && !carriedOver.reviewedAt) return refused(409, NOT_REVIEWED);
    if (await waitsForSource(run)) return refused(409, WAITS_FOR_SOURCE);
    const changed = refusedAsChanged(await changedSince(run, company));
    if (changed) return changed;
    // Before the request: from then on the run can be sent at any moment.
    await noteWithoutHours(run, req.body.withoutHours);
    const requested = await requestSending("fps", run, {
      actorId: callerId(req),
      companyId: String(run.company),
      batchId: String(run._id),
      batchName: runName(run),
      taxYear: run.taxYear,
    });
    if (requested === "changed") {
      const now = await pick(PayrollBatches, ["submissionStatus"]).findById(run._id);
      return stateRefused(now ?? {});
    }
    if (requested === "queueAway") return refused(503, QUEUE_AWAY);
    return res
      .status(202)
      .json({ success: true, data: { queued: true, submissionStatus: "ready" } });
  },
);

/** Reads the stored status only. The worker polls HMRC. */
export const pollBatchStatus = routeHandler<typeof payrollApi.pollStatus>(
  "payrollController pollBatchStatus",
  async (req, res) => {
    const scope = await runOfPath(req);
    if (scope instanceof Refused) return scope;
    const { submissionStatus: state = "draft", hmrc = {} } = scope.run;
    const { lastError = null, lastErrorCode, detail, correlationId = null, hmrcErrors = [] } = hmrc;
    const isRejected = state === "rejected";
    const errors = hmrcErrors.map(({ number, text, employeeName }) => {
      return { number, text, ...(employeeName && { employeeName }) };
    });
    return res.json({
      success: !isRejected,
      state,
      data: {
        submissionStatus: state,
        lastError,
        lastErrorCode,
        detail,
        correlationId,
        ...(isRejected && { errors }),
      },
    });
  },
);
