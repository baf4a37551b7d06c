import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Tone } from "@quorvex/ui/tone.ts";

export const SUBMISSION_STATUS_META = {
  draft: { tone: "warning", en: "Draft", tr: "Taslak" },
  ready: { tone: "info", en: "Ready to send", tr: "Gönderime hazır" },
  submitting: { tone: "neutral", en: "No answer yet", tr: "Henüz yanıt yok" },
  pending: { tone: "neutral", en: "Awaiting HMRC", tr: "HMRC bekleniyor" },
  accepted: { tone: "success", en: "Accepted", tr: "Kabul edildi" },
  rejected: { tone: "danger", en: "Rejected", tr: "Reddedildi" },
} as const satisfies Record<SubmissionStatus, { tone: Tone; en: string; tr: string }>;
