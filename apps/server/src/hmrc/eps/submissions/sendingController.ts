/**
 * Queues an EPS for the sending worker, reports its status, and resolves a submission with an unknown
 * outcome.
 */
import type { epsApi } from "@quorvex/contracts/api/eps";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { refused } from "../../../platform/requests/refused.ts";
import { settings } from "../../../platform/settings.ts";
import { EpsSubmissions } from "../../../records/hmrc/epsSubmissions.ts";
import { requestSending } from "../../submissionQueues/sendRequests.ts";
import {
  ALREADY_ACCEPTED,
  BAD_ACTION,
  CONFIRM_REQUIRED,
  HAS_ACK,
  IN_FLIGHT,
  NOT_READY,
  NOT_STUCK,
  QUEUE_DOWN,
  STATE_CHANGED,
  TOO_SOON,
} from "../epsRefusals.ts";
import { epsName, forEps, type StoredEps } from "./epsFrame.ts";

const IS_BEING_SENT = ["submitting", "pending"] as const;

function isBeingSent({ submissionStatus }: StoredEps): boolean {
  return IS_BEING_SENT.some((status) => status === submissionStatus);
}

/** The worker claims it, builds it again and sends it once; until then it stays ready. */
export const submit = forEps<typeof epsApi.submit>(async ({ req, res, eps }) => {
  const { _id, company, submissionStatus, taxYear, taxMonth } = eps;
  if (submissionStatus === "accepted") return refused(409, ALREADY_ACCEPTED);
  const state = { data: { submissionStatus } };
  if (isBeingSent(eps)) return refused(409, IN_FLIGHT, state);
  if (submissionStatus !== "ready") return refused(400, NOT_READY, state);

  const requested = await requestSending("eps", eps, {
    actorId: callerId(req),
    companyId: String(company),
    batchId: String(_id),
    batchName: epsName(eps),
    taxYear,
    taxMonth: String(taxMonth),
  });
  if (requested === "changed") return refused(409, STATE_CHANGED);
  if (requested === "queueAway") return refused(503, QUEUE_DOWN);
  return res.status(202).json({ success: true, data: { queued: true, submissionStatus } });
});

/** Reads the stored status only. The worker polls HMRC. */
export const pollStatus = forEps<typeof epsApi.pollStatus>(async ({ res, eps }) => {
  const { _id, submissionStatus, hmrc, taxYear, taxMonth, updatedAt } = eps;
  const data = { _id, submissionStatus, hmrc, taxYear, taxMonth, updatedAt };
  return res.json({ success: true, data });
});

/** The status after each user action. After either one, the EPS no longer counts as reported to HMRC. */
const STATUS_AFTER = new Map<unknown, "ready" | "draft">([
  ["resend", "ready"],
  ["abandon", "draft"],
]);

export const resolveStuck = forEps<typeof epsApi.resolveStuck>(async ({ req, res, eps }) => {
  const { _id, company, submissionStatus, hmrc } = eps;
  const { correlationId, submittedAt = null } = hmrc;
  if (!isBeingSent(eps) || (submissionStatus === "pending" && correlationId)) {
    return refused(409, NOT_STUCK);
  }
  if (correlationId) return refused(409, HAS_ACK);
  if (submittedAt && Date.now() - new Date(submittedAt).getTime() < settings().SENDING_MS) {
    return refused(409, TOO_SOON);
  }
  const { action, confirmNotReceived } = req.body;
  const status = STATUS_AFTER.get(action);
  if (!status) return refused(400, BAD_ACTION);
  if (confirmNotReceived !== true) return refused(400, CONFIRM_REQUIRED);

  // Matches this attempt only: the EPS may have been resolved and sent again meanwhile.
  const stuck = {
    _id,
    company,
    submissionStatus: { $in: IS_BEING_SENT },
    "hmrc.correlationId": null,
    "hmrc.submittedAt": submittedAt,
  };
  const { matchedCount } = await EpsSubmissions.updateOne(stuck, {
    $set: { submissionStatus: status, ...(action === "resend" && { "hmrc.lastError": null }) },
  });
  if (matchedCount === 0) return refused(409, STATE_CHANGED);
  return res.json({ success: true, data: { submissionStatus: status } });
});
