import type { HmrcExchange, SubmissionStatus } from "@quorvex/contracts/payRun";
import { waitingSince } from "@quorvex/rules/rti/sendRequest";
import type { Tone } from "@quorvex/ui/tone.ts";

export const SUBMISSION_STATUS_META = {
  draft: { tone: "warning", en: "Draft", tr: "Taslak" },
  ready: { tone: "info", en: "Ready to send", tr: "Gönderime hazır" },
  submitting: { tone: "neutral", en: "No answer yet", tr: "Henüz yanıt yok" },
  pending: { tone: "neutral", en: "Awaiting HMRC", tr: "HMRC bekleniyor" },
  accepted: { tone: "success", en: "Accepted", tr: "Kabul edildi" },
  rejected: { tone: "danger", en: "Rejected", tr: "Reddedildi" },
} as const satisfies Record<SubmissionStatus, { tone: Tone; en: string; tr: string }>;

/** The server's setting of this name: a submission that isn't sent by then has met a problem. */
export const SENDING_MS = 10 * 60 * 1000;

/** How long a ready pay run or EPS has been waiting to be sent; null if nobody has asked for it. */
export function waitToBeSent(
  submission: { submissionStatus?: SubmissionStatus; hmrc?: HmrcExchange },
  nowMs: number,
): "short" | "long" | null {
  const since = waitingSince(submission);
  if (since === null) return null;
  return nowMs - since > SENDING_MS ? "long" : "short";
}
