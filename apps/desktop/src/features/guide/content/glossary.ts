import { SUBMISSION_STATUS_META } from "../../fpsMessages/submissionStatus.ts";
import type { Label } from "../labels.ts";

/** Labels that no dictionary has as a fixed text, such as a button whose text holds a number. */
export const GUIDE_GLOSSARY: Record<string, Label> = {
  "submissionStatus.draft": SUBMISSION_STATUS_META.draft,
  "submissionStatus.ready": SUBMISSION_STATUS_META.ready,
  "submissionStatus.submitting": SUBMISSION_STATUS_META.submitting,
  "submissionStatus.pending": SUBMISSION_STATUS_META.pending,
  "submissionStatus.accepted": SUBMISSION_STATUS_META.accepted,
  "submissionStatus.rejected": SUBMISSION_STATUS_META.rejected,
  "employees.forms.emailP60": { en: "Email P60", tr: "P60 e-postayla gönder" },
  "createPayrollModal.arrears.add": {
    en: "Add arrears of the closed tax year",
    tr: "Kapanmış vergi yılı için gecikmiş ödeme ekle",
  },
  "employees.forms.downloadP45": { en: "Download P45", tr: "P45 indir" },
  "employees.forms.emailP45": { en: "Email P45", tr: "P45 e-postayla gönder" },
  "createPayrollModal.finalPayment.tick": {
    en: "This is the final payment before leaving",
    tr: "Bu, ayrılıştan önceki son ödeme",
  },
  "mobileAccess.bulk.sendButton": { en: "Send invitations", tr: "Davetleri gönder" },
};
