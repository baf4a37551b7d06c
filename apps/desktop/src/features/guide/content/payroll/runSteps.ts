/** The steps of the pay-run wizard that several topics share. */
import type { Both, StepDraft } from "../../topic.ts";

export const WHERE_PAYROLL: Both[] = [
  "[[navigation.companies]]",
  "[[companyCard.buttons.payroll]]",
];
export const WHERE_NEW_RUN: Both[] = [...WHERE_PAYROLL, "[[payroll.newRun]]"];

export const FPS_DEADLINE: Both = [
  "<b>Deadline:</b> HMRC must have the FPS (Full Payment Submission) on or before payday.",
  "<b>Son tarih:</b> FPS (Full Payment Submission) en geç ödeme günü HMRC'ye ulaşmalıdır.",
];

export const START_RUN: StepDraft = {
  image: "pay-run-2",
  title: ["Start a pay run", "Yeni bordro başlatın"],
  text: [
    "Choose [[payroll.newRun]]. Set the [[createPayrollModal.paymentDate]] (1), tick the people to pay (2) and choose [[common.next]] (3).",
    "[[payroll.newRun]] düğmesine tıklayın. [[createPayrollModal.paymentDate]] (1) alanını doldurun, ödeme yapılacak kişileri işaretleyin (2) ve [[common.next]] (3) ile ilerleyin.",
  ],
};

export const REVIEW_AND_SEND: StepDraft = {
  image: "pay-run-4",
  title: ["Review and send", "Kontrol edip gönderin"],
  text: [
    "On [[createPayrollPage.steps.review]], check the totals. If a box at the top names payments to check, deal with those first. Click a name (1) to see that payment from gross to net. Choose [[createPayrollPage.send]] (2), then [[createPayrollModal.submit.confirm.send]].",
    "[[createPayrollPage.steps.review]] adımında toplamları kontrol edin. Üstteki bir kutu kontrol edilecek ödemeleri gösteriyorsa önce onlara bakın. Bir ödemenin brütten nete dökümü için çalışanın adına (1) tıklayın. Önce [[createPayrollPage.send]] (2), sonra [[createPayrollModal.submit.confirm.send]] düğmesine tıklayın.",
  ],
};

export const RUN_ACCEPTED: StepDraft = {
  kind: "done",
  title: ["HMRC accepts the pay run", "HMRC bordroyu kabul eder"],
  text: [
    "The [[payroll.title]] page shows the run as [[submissionStatus.accepted]], and the bell tells you too. You don't have to wait on the page.",
    "Bordro, [[payroll.title]] sayfasında [[submissionStatus.accepted]] olarak görünür; zil de haber verir. Sayfada beklemeniz gerekmez.",
  ],
};
