import { defineTopic } from "../../topic.ts";
import { OPEN_PAYROLL } from "../steps.ts";
import {
  FPS_DEADLINE,
  MISSED_PAYDAY,
  REVIEW_AND_SEND,
  RUN_ACCEPTED,
  START_RUN,
  WHERE_NEW_RUN,
} from "./runSteps.ts";

export const payExtra = defineTopic({
  id: "pay-extra",
  cat: "pay",
  tags: ["payroll", "fps"],
  goTo: "payroll",
  related: ["pay-run", "sub-mistake", "emp-pay-after-leaving"],
  title: ["Make an extra payment", "Ek ödeme yapma"],
  summary: [
    "Pay a bonus or forgotten overtime to somebody who was already paid in this period.",
    "Bu dönem maaşını almış bir çalışana prim ya da unutulan fazla mesaiyi ödeyin.",
  ],
  where: [...WHERE_NEW_RUN, "[[createPayrollModal.extra.offer]]"],
  before: [
    [
      "HMRC has accepted the period's first payment. If that run isn't made yet, just type the bonus into it.",
      "HMRC dönemin ilk ödemesini kabul etmiş olmalı. O bordro henüz yapılmadıysa primi doğrudan ona yazın.",
    ],
    FPS_DEADLINE,
  ],
  steps: [
    OPEN_PAYROLL,
    {
      image: "pay-extra-1",
      title: ["Tick the extra payment", "Ek ödemeyi işaretleyin"],
      text: [
        "Choose [[payroll.newRun]] and set the [[createPayrollModal.paymentDate]] to the day of the extra payment. In the employee's row, tick [[createPayrollModal.extra.offer]] (1), then choose [[common.next]] (2).",
        "[[payroll.newRun]] düğmesine tıklayıp [[createPayrollModal.paymentDate]] alanına ek ödemenin gününü girin. Çalışanın satırında [[createPayrollModal.extra.offer]] (1) kutusunu işaretleyin ve [[common.next]] (2) ile ilerleyin.",
      ],
    },
    {
      title: ["Enter only the extra", "Yalnızca ek tutarı girin"],
      text: [
        "The payment starts empty. Type the gross amount under [[fields.bonus]] or [[fields.overtimePay]], not the period's total, and choose [[common.next]].",
        "Ödeme boş gelir. Dönemin toplamını değil, yalnızca ek brüt tutarı [[fields.bonus]] ya da [[fields.overtimePay]] sütununa yazın ve [[common.next]] ile ilerleyin.",
      ],
    },
    REVIEW_AND_SEND,
    RUN_ACCEPTED,
  ],
  checks: [
    [
      "National Insurance, loans and pension are worked out on the period's total, less what was already taken.",
      "National Insurance, krediler ve emeklilik dönemin toplamı üzerinden hesaplanır; daha önce kesilenler düşülür.",
    ],
    [
      "The extra payment gets its own payslip and its own FPS.",
      "Ek ödemenin ayrı bir maaş pusulası ve ayrı bir FPS'i olur.",
    ],
  ],
  faq: [
    {
      q: ["Why isn't an extra payment offered?", "Ek ödeme seçeneği neden çıkmıyor?"],
      a: [
        "The row says why. It isn't possible for a director with another payday in this tax year, during statutory leave, after a payment for several periods, or after a change of tax basis or NI letter. Add the amount to the next ordinary payment instead.",
        "Nedeni satırda yazar. Bu vergi yılında başka ödeme günü olan direktörlere, yasal izin sırasında, birden çok dönemi kapsayan ödemeden sonra ve vergi esası ya da NI harfi değiştiğinde ek ödeme yapılamaz. Tutarı sonraki normal ödemeye ekleyin.",
      ],
    },
    {
      q: ["Why are the deductions so high?", "Kesintiler neden bu kadar yüksek?"],
      a: [
        "The tax-free pay and the NI threshold are given once a period, and the first payment has usually used them up.",
        "Vergiden muaf tutar ve NI eşiği dönemde bir kez uygulanır; ilk ödeme bunları genellikle tüketmiştir.",
      ],
    },
    {
      q: ["Which date can it have?", "Hangi tarihle ödenebilir?"],
      a: [
        "Any day of the same tax week or month, from the first payment on. A later date falls in the next period, and would take the place of that period's ordinary payment.",
        "Aynı vergi haftası ya da ayı içinde, ilk ödemeden itibaren herhangi bir gün. Daha geç bir tarih sonraki döneme düşer ve o dönemin normal ödemesi sayılır.",
      ],
    },
  ],
});

export const payMissedPeriods = defineTopic({
  id: "pay-missed",
  cat: "pay",
  tags: ["payroll", "pay-frequency"],
  goTo: "payroll",
  related: ["sub-late", "sub-eps", "ye-arrears"],
  title: ["Pay for missed periods", "Atlanan dönemleri ödeme"],
  summary: [
    "Catch up on skipped weeks or months by paying them together with this one.",
    "Atlanan haftaları ya da ayları bu dönemle birlikte tek seferde ödeyin.",
  ],
  where: [...WHERE_NEW_RUN, "[[createPayrollPage.steps.details]]"],
  before: [
    MISSED_PAYDAY,
    [
      "The simplest way is one run for each missed payday, the earliest first. If people get the money for several paydays together, one run can pay it: its payment date is the last payday that was missed.",
      "En kolayı, en eskisinden başlayarak kaçırılan her ödeme günü için ayrı bordro yapmaktır. Birkaç ödeme gününün parası birlikte ödeniyorsa tek bordro da yeter: ödeme tarihi, kaçırılan son ödeme günüdür.",
    ],
    FPS_DEADLINE,
  ],
  steps: [
    OPEN_PAYROLL,
    START_RUN,
    {
      image: "pay-missed-1",
      title: ["Include the missed periods", "Atlanan dönemleri ekleyin"],
      text: [
        "The employee is marked [[marks.missed]]. Click the name (1), and under [[createPayrollModal.coverage.title]] (2) take the second choice. Check the pay and choose [[common.next]].",
        "Çalışanın yanında [[marks.missed]] yazar. Adına (1) tıklayın ve [[createPayrollModal.coverage.title]] (2) altında ikinci seçeneği işaretleyin. Ücreti kontrol edip [[common.next]] ile ilerleyin.",
      ],
      tip: [
        "A salary is filled in for all the periods. For hourly staff, enter the hours of all the periods yourself.",
        "Maaş tüm dönemler için kendiliğinden dolar. Saat ücretlilerde tüm dönemlerin toplam saatini kendiniz girin.",
      ],
    },
    REVIEW_AND_SEND,
    RUN_ACCEPTED,
  ],
  checks: [
    [
      "Gaps since the employee's last payment are found for you.",
      "Çalışanın son ödemesinden bu yana atlanan dönemler kendiliğinden bulunur.",
    ],
    [
      "National Insurance is calculated for each period, and the FPS says how many are covered.",
      "National Insurance her dönem için ayrı hesaplanır; FPS kaç dönemin kapsandığını bildirir.",
    ],
  ],
  faq: [
    {
      q: [
        "Nothing is owed for the gap. What do I choose?",
        "Atlanan dönem için ödenecek ücret yok. Ne seçmeliyim?",
      ],
      a: [
        "Leave the first choice, which pays this period only. If nobody in the company was paid in a whole tax month, tell HMRC on an EPS.",
        "Yalnızca bu dönemi ödeyen ilk seçeneği bırakın. Bir vergi ayı boyunca şirkette kimseye ödeme yapılmadıysa bunu EPS ile HMRC'ye bildirin.",
      ],
    },
    {
      q: ["Can I include only some of them?", "Yalnızca bir kısmını ekleyebilir miyim?"],
      a: [
        "No, it is all or none. To pay only some, make a run for each with its own date, oldest first, before this one.",
        "Hayır; ya hepsi eklenir ya hiçbiri. Bir kısmını ödemek için bu bordrodan önce, en eskisinden başlayarak her birine kendi tarihiyle bordro yapın.",
      ],
    },
    {
      q: ["Why can't the missed periods be included?", "Atlanan dönemler neden eklenemiyor?"],
      a: [
        "A payment covers one period only if it is to a director, is a pension, has statutory pay, or falls in week 53, 54 or 56. Pay the missed periods separately. Periods of last tax year are paid as arrears.",
        "Direktör ödemeleri, emekli maaşları, yasal ödeme içerenler ve 53, 54 ya da 56. haftaya düşenler yalnızca bir dönemi kapsar. Atlanan dönemleri ayrı ödeyin. Geçen vergi yılının dönemleri gecikmiş ödeme olarak ödenir.",
      ],
    },
  ],
});

export const adjustPay = defineTopic({
  id: "pay-adjustments",
  cat: "pay",
  tags: ["payroll"],
  goTo: "payroll",
  related: ["pay-run", "pay-benefits", "sub-mistake"],
  title: ["Add expenses or a deduction", "Masraf ya da kesinti ekleme"],
  summary: [
    "Repay mileage, take back an advance, or deduct union fees or a gift to charity.",
    "Yol masrafını ödeyin, avansı geri alın ya da sendika aidatı ve bağış için kesinti yapın.",
  ],
  where: [
    ...WHERE_NEW_RUN,
    "[[createPayrollPage.steps.details]]",
    "[[createPayrollModal.adjustments.title]]",
  ],
  before: [
    [
      "The amount and a short description of each line.",
      "Her satırın tutarı ve kısa bir açıklaması.",
    ],
    [
      "Make sure that an expense really is free of tax, and that the employee has agreed to a deduction. Quorvex can't tell.",
      "Masrafın gerçekten vergiden muaf olduğundan ve çalışanın kesintiyi kabul ettiğinden emin olun. Quorvex bunu bilemez.",
    ],
  ],
  steps: [
    OPEN_PAYROLL,
    START_RUN,
    {
      image: "pay-adjustments-1",
      title: ["Add the lines", "Satırları ekleyin"],
      text: [
        "Click the employee's name and open [[createPayrollModal.adjustments.title]]. Choose [[createPayrollModal.adjustments.add]] under the right heading, and enter a description and an amount.",
        "Çalışanın adına tıklayıp [[createPayrollModal.adjustments.title]] bölümünü açın. Uygun başlığın altında [[createPayrollModal.adjustments.add]] düğmesine tıklayın; açıklamayı ve tutarı girin.",
      ],
      branches: [
        {
          title: "[[createPayrollModal.adjustments.nonTaxOrNIC]] (1)",
          text: [
            "Added to the net pay: mileage or repaid expenses.",
            "Net ücrete eklenir: yol ya da masraf iadesi.",
          ],
        },
        {
          title: "[[createPayrollModal.adjustments.fromNetPay]] (2)",
          text: [
            "Taken after tax, NI and loans: an attachment of earnings, union fees or a repaid advance.",
            "Vergi, NI ve kredilerden sonra kesilir: mahkeme kararıyla kesinti (attachment of earnings), sendika aidatı ya da avans geri ödemesi.",
          ],
        },
        {
          title: "[[createPayrollModal.adjustments.payrollGiving]] (3)",
          // ITEPA 2003 s. 713 to 715, and GOV.UK, "Payroll Giving".
          text: [
            "A gift to charity through an approved payroll giving agency, entered as one amount. It lowers the tax, but not the NI. Without such an agency it doesn't lower the tax: enter it as a deduction from net pay (2).",
            "Onaylı bir payroll giving kuruluşu aracılığıyla yapılan ve tek tutar olarak girilen bağış. Vergiyi düşürür, NI'yi düşürmez. Böyle bir kuruluş yoksa vergi düşmez: bağışı net ücretten kesinti (2) olarak girin.",
          ],
        },
      ],
    },
    {
      kind: "done",
      title: ["The net pay is adjusted", "Net ücret güncellendi"],
      text: [
        "Finish the run as usual. The adjustments appear on the payslip.",
        "Bordroyu her zamanki gibi tamamlayın. Masraf ve kesintiler maaş pusulasında görünür.",
      ],
    },
  ],
  checks: [
    [
      "Every line needs a description and an amount above £0. There can be ten lines of each kind.",
      "Her satırda açıklama ve £0'dan büyük bir tutar olmalıdır. Her türden en çok on satır girilebilir.",
    ],
    [
      "Payroll giving can't be more than the taxable pay.",
      "Bordrodan bağış, vergiye tabi ücreti aşamaz.",
    ],
  ],
  faq: [
    {
      q: [
        "It says the net pay would be negative. What now?",
        "Net ücretin eksiye düşeceği yazıyor. Ne yapmalıyım?",
      ],
      a: [
        "Deduct less in this run, and the rest in the next.",
        "Bu bordroda daha az kesin, kalanını sonraki bordroya bırakın.",
      ],
    },
    {
      q: [
        "How do I deduct an attachment of earnings or another court order?",
        "Mahkeme kararıyla maaş kesintisini (attachment of earnings) nasıl yaparım?",
      ],
      a: [
        "Work out the amount as the order says, leave the employee the earnings that it protects, and enter it under [[createPayrollModal.adjustments.fromNetPay]] in each run. If the pay is too low, the order says whether the rest is carried over: often it isn't. Quorvex doesn't work it out, and you pay it to the court or agency yourself.",
        "Tutarı kararda yazdığı gibi hesaplayın, kararın koruduğu kazancı (protected earnings) çalışana bırakın ve kesintiyi her bordroda [[createPayrollModal.adjustments.fromNetPay]] altına girin. Ücret yetmezse kalanın sonraki döneme aktarılıp aktarılmayacağı kararda yazar; çoğu zaman aktarılmaz. Quorvex bu tutarı hesaplamaz; mahkemeye ya da kuruma ödemeyi siz yaparsınız.",
      ],
    },
    {
      q: ["Is a deduction repeated next time?", "Kesinti sonraki bordroda tekrarlanır mı?"],
      a: [
        "No. An adjustment belongs to one payment, so enter it in each run. If the last payment had one that this payment lacks, the row reminds you.",
        "Hayır. Kesinti tek bir ödemeye aittir; her bordroda yeniden girin. Son ödemedeki bir kesinti bu ödemede yoksa satırda hatırlatılır.",
      ],
    },
    {
      q: [
        "Where does taxable pay such as commission go?",
        "Komisyon gibi vergiye tabi ödemeler nereye girilir?",
      ],
      a: [
        "Not here. Use the [[fields.bonus]] or [[fields.overtimePay]] column, or [[details.addField]] in the employee's row.",
        "Buraya değil. [[fields.bonus]] ya da [[fields.overtimePay]] sütununu veya çalışanın satırındaki [[details.addField]] menüsünü kullanın.",
      ],
    },
  ],
});
