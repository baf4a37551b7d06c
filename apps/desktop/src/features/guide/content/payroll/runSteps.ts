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

export const MISSED_PAYDAY: Both = [
  "<b>Payment date:</b> keep the payday that was missed, even if people get the money only now.",
  "<b>Ödeme tarihi:</b> para ancak şimdi ödense de kaçırılan ödeme gününün tarihini değiştirmeyin.",
];

export const START_RUN: StepDraft = {
  image: "pay-run-2",
  title: ["Start a pay run", "Yeni bordro başlatın"],
  text: [
    "Choose [[payroll.newRun]]. Set the [[createPayrollModal.paymentDate]] (1), tick the people to pay (2) and choose [[common.next]] (3).",
    "[[payroll.newRun]] düğmesine tıklayın. [[createPayrollModal.paymentDate]] (1) alanını doldurun, ödeme yapılacak kişileri işaretleyin (2) ve [[common.next]] (3) ile ilerleyin.",
  ],
};

/** Counts the days as `workingDaysBetween` does for sick days and leave: a bank holiday is a working day. */
export const PART_MONTH: NonNullable<StepDraft["branches"]>[number] = {
  title: [
    "If somebody starts or leaves in the middle of the month",
    "Biri ay ortasında işe girer ya da ayrılırsa",
  ],
  text: [
    "Pay what the contract says. If it doesn't say, the usual sum is: salary × working days in the job ÷ all working days of the month. Somebody on £2,250 a month who starts on Monday 17 August 2026 has 11 of 21 days: £2,250 × 11 ÷ 21 = £1,178.57. Bank holidays count as working days. In the pay run, type the result over the salary in the person's row. For hourly pay, type the hours worked.",
    "Sözleşmede yazanı ödeyin. Sözleşmede yazmıyorsa olağan hesap şudur: maaş × o ay işte olduğu iş günleri ÷ ayın bütün iş günleri. Ayda £2,250 alan ve 17 Ağustos 2026 Pazartesi günü başlayan birinin 21 iş gününden 11'i vardır: £2,250 × 11 ÷ 21 = £1,178.57. Resmî tatiller de iş günü sayılır. Sonucu bordroda o kişinin satırındaki maaşın üzerine yazın. Saat ücretinde çalışılan saati yazın.",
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
