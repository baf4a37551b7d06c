/*
 * Holds the help texts for the end of an employment: recording a leaver through to the P45,
 * deleting a record made by mistake, and paying somebody after the P45 has been given. Nothing is
 * computed here; plain object literals go through defineTopic once, when the module loads. Prose
 * comes in pairs, English first and Turkish second, so a change to one half needs the same change
 * in the other. The topics point at one another by id in their related lists, which means that a
 * renamed id has to be followed there. The path to the employees page and the part-month branch
 * are shared constants, so an edit to either shows up here too.
 */
import { defineTopic } from "../../topic.ts";
import { PART_MONTH } from "../payroll/runSteps.ts";
import { WHERE_EMPLOYEES } from "./steps.ts";

/**
 * The steps follow the order in which the work has to be done: mark the leaver, run the final pay,
 * then give the P45. The first two can't be swapped freely, because a pay run made before the
 * marking doesn't carry the leaving date, and the P45 usually waits for that final run. One answer
 * below covers exactly that case: make the run again, close it, mark the leaver, then continue.
 * Cancelling a leaver uses the same frame, with the cancellation in the middle, so keep the two
 * answers in agreement when the wording of either changes.
 */
export const leaver = defineTopic({
  id: "emp-leaver",
  cat: "emp",
  tags: ["leavers", "employees", "fps"],
  goTo: "employees",
  related: ["emp-pay-after-leaving", "pay-holiday", "pay-run"],
  title: ["Somebody is leaving: record it and issue the P45", "İşten çıkış ve P45 verme"],
  summary: [
    "For an employee who has left, resigned, retired, died or been made redundant: record the leaving date, make the final payment, with any redundancy pay, and give the P45.",
    "Ayrılan, istifa eden, emekli olan, vefat eden ya da çıkarılan çalışan için ayrılış tarihini kaydedin, varsa tazminatıyla birlikte son ödemeyi yapın ve P45'ini verin.",
  ],
  where: [...WHERE_EMPLOYEES, "⋯", "[[employees.actions.markLeaver]]"],
  before: [
    [
      "The last day of employment, and everything still owed, such as untaken holiday.",
      "Son çalışma günü ve kullanılmamış izin gibi kalan bütün alacaklar.",
    ],
    [
      "Mark the leaver before you make the final pay run. If you pay a week or a month behind, do it just before that run.",
      "Ayrılışı, son bordroyu oluşturmadan önce işaretleyin. Ücretleri bir hafta ya da bir ay geriden ödüyorsanız bunu o bordrodan hemen önce yapın.",
    ],
  ],
  steps: [
    {
      image: "emp-leaver-mark",
      title: ["Mark the leaver", "Ayrılışı işaretleyin"],
      text: [
        "Open the menu in the employee's row and choose [[employees.actions.markLeaver]]. Enter the [[employees.leaver.date]] (1) and the reason, and confirm (2).",
        "Çalışanın satırındaki menüden [[employees.actions.markLeaver]] seçin. [[employees.leaver.date]] (1) ve nedenini girip onaylayın (2).",
      ],
    },
    {
      image: "emp-leaver-final",
      title: ["Make the final payment", "Son ödemeyi yapın"],
      text: [
        "Include the employee in a pay run, and send its FPS on or before payday. A payment on or after the leaving date is the final one by itself. If payday comes first, open the employee's row and tick [[createPayrollModal.finalPayment.tick]] (1).",
        "Çalışanı bordroya ekleyin ve FPS'i en geç ödeme gününde gönderin. Ayrılış tarihinde ya da sonrasında yapılan ödeme kendiliğinden son ödeme olur. Ödeme günü daha önceyse çalışanın satırını açıp [[createPayrollModal.finalPayment.tick]] (1) kutusunu işaretleyin.",
      ],
      branches: [
        PART_MONTH,
        {
          title: ["If nothing more is to be paid", "Ödenecek bir şey kalmadıysa"],
          text: [
            "Open the employee's profile and choose [[employees.leaver.report]]. Send that FPS from the company's payroll page.",
            "Çalışanın profilinde [[employees.leaver.report]] düğmesine tıklayın. Bu FPS'i şirketin bordro sayfasından gönderin.",
          ],
        },
      ],
    },
    {
      image: "emp-leaver-p45",
      title: ["Give the P45", "P45'i verin"],
      text: [
        "The row's menu now has [[employees.forms.downloadP45]] (1) and [[employees.forms.emailP45]] (2). Give it to the employee without delay.",
        "Satırın menüsünde artık [[employees.forms.downloadP45]] (1) ve [[employees.forms.emailP45]] (2) bulunur. Formu çalışana gecikmeden verin.",
      ],
    },
    {
      kind: "done",
      title: ["The employee has left", "Çalışan ayrıldı"],
      text: [
        "The FPS told HMRC, so you don't send it the P45. The record stays under [[employees.filter.leavers]].",
        "HMRC'ye FPS ile bildirildiği için P45'i ayrıca göndermezsiniz. Kayıt [[employees.filter.leavers]] altında kalır.",
      ],
    },
  ],
  checks: [
    [
      "The final pay run asks you to check the salary of a part period, and the holiday that wasn't taken. Click the name there, then [[createPayrollModal.holiday.title]], to add that holiday. For a salary, choose [[createPayrollModal.holiday.kind.owed]]. Its pay is worked out, and stands beside [[createPayrollModal.holiday.amount]].",
      "Son bordro, tamamı çalışılmayan dönemin maaşını ve kullanılmayan yıllık izni kontrol etmenizi ister. Bu izni eklemek için orada çalışanın adına, sonra [[createPayrollModal.holiday.title]] düğmesine tıklayın. Sabit maaşta [[createPayrollModal.holiday.kind.owed]] seçin. Ücreti hesaplanır ve [[createPayrollModal.holiday.amount]] satırında görünür.",
    ],
    [
      "The leaving date can't be before the start date, or more than 30 days ahead.",
      "Ayrılış tarihi işe girişten önce ya da 30 günden daha ileride olamaz.",
    ],
    [
      "If the employee has died, the leaving date is the date of death, and no P45 is made.",
      "Çalışan vefat ettiyse ayrılış tarihi ölüm tarihidir ve P45 düzenlenmez.",
    ],
  ],
  faq: [
    {
      q: ["The employee is staying after all.", "Çalışan ayrılmaktan vazgeçti."],
      a: [
        "Choose [[employees.actions.cancelLeaver]] in the row's menu. If a pay run that HMRC doesn't have has the leaving date, first choose [[again.make]] for it and close it, and afterwards [[again.continue]]. Once the date has gone to HMRC, add the person again as a new starter.",
        "Satırın menüsünden [[employees.actions.cancelLeaver]] seçin. Ayrılış tarihi HMRC'de olmayan bir bordrodaysa önce o bordro için [[again.make]] seçip kapatın, iptalden sonra da [[again.continue]] seçin. Tarih HMRC'ye gittiyse kişiyi yeni çalışan olarak yeniden ekleyin.",
      ],
    },
    {
      q: [
        "It says that a payroll doesn't carry the leaving date.",
        "Bir bordronun ayrılış tarihini taşımadığı yazıyor.",
      ],
      a: [
        "You made the final pay run before marking the leaver. On the [[payroll.title]] page, choose [[again.make]] for that run and close it. Then mark the leaver, and choose [[again.continue]]. If the run is waiting for HMRC's answer, try again once that has come.",
        "Son bordroyu ayrılışı işaretlemeden önce oluşturmuşsunuz. [[payroll.title]] sayfasında o bordro için [[again.make]] seçin ve kapatın. Sonra ayrılışı işaretleyip [[again.continue]] seçin. Bordro HMRC'den yanıt bekliyorsa yanıt gelince yeniden deneyin.",
      ],
    },
    {
      q: [
        "An earlier pay run has already paid days after the leaving.",
        "Önceki bordro, ayrılıştan sonraki günleri de ödemiş.",
      ],
      a: [
        "The leaving was entered after that pay run, so the next one names that payment, or asks how much is still owed. Work out what was paid for the days after the leaving, and take it off. If somebody has left and no more pay is due, Quorvex can't lower the figures. Report the leaving from here, or later pay runs can include them again. If they pay the difference back, don't give a P45 from here: send HMRC the year's right totals with other RTI software (HMRC has a free one), under the same payroll ID, and give the P45 from there. The HMRC payments tab keeps the old amount, so pay what HMRC's own account shows.",
        "Ayrılış o bordrodan sonra girildiği için sonraki bordro o ödemeyi belirtir ya da kalan alacağı sorar. Ayrılıştan sonraki günler için ne ödendiğini hesaplayıp bundan kesin. Çalışan ayrıldıysa ve ödenecek başka bir şey yoksa Quorvex rakamları düşüremez. Ayrılışı buradan bildirin; yoksa sonraki bordrolar onu yeniden içerebilir. Farkı geri öderse P45'i buradan vermeyin: yılın doğru toplamlarını HMRC'ye aynı bordro numarasıyla başka bir RTI yazılımından (HMRC'nin ücretsiz bir yazılımı var) gönderin ve P45'i oradan verin. HMRC ödemeleri sekmesinde eski tutar kalır; bu yüzden HMRC'nin kendi hesabında görünen tutarı ödeyin.",
      ],
    },
    {
      q: ["HMRC has a wrong leaving date.", "HMRC'deki ayrılış tarihi yanlış."],
      a: [
        "It can't be changed here. Note the right date, and give it to the employee in a letter for the new employer. If the wrong one is in another tax year, tell HMRC's employer helpline, too.",
        "Tarih buradan değiştirilemez. Doğru tarihi not edin ve yeni işveren için bir mektupla çalışana verin. Yanlış tarih başka bir vergi yılındaysa HMRC'nin işveren yardım hattına da bildirin.",
      ],
    },
    {
      q: ["The P45 has a wrong name or address.", "P45'teki ad ya da adres yanlış."],
      a: [
        "Choose [[employees.actions.edit]] in the row's menu, and correct it there. A P45 that you have given as a link then shows it, too.",
        "Satırın menüsünden [[employees.actions.edit]] seçip orada düzeltin. Bağlantıyla verdiğiniz P45 de artık doğrusunu gösterir.",
      ],
    },
    {
      q: ["How do I enter redundancy pay?", "İşten çıkarma tazminatını nasıl girerim?"],
      // ITEPA 2003 s. 403 (£30,000 are free of tax), and SSCBA 1992 s. 10ZA (Class 1A on the rest).
      a: [
        "Up to £30,000, enter it under [[createPayrollModal.adjustments.nonTaxOrNIC]] in the final payment. Holiday pay and pay in place of notice don't belong to it: they are ordinary pay. Quorvex can't work out what is above £30,000, which has tax and the employer's Class 1A, but no employee's NI. In that case, don't give the P45 from here: send HMRC the year's right totals with other RTI software (HMRC has a free one), under the same payroll ID, and give the P45 from there. Then pay what HMRC's own account shows.",
        "£30,000'a kadar olan kısmı son ödemede [[createPayrollModal.adjustments.nonTaxOrNIC]] altına girin. İzin ücreti ve ihbar süresi yerine ödenen ücret buna dahil değildir: bunlar normal ücrettir. Quorvex £30,000'ı aşan kısmı hesaplayamaz: bu kısımdan vergi kesilir ve işveren Class 1A öder, ama çalışandan NI kesilmez. Böyle bir kısım varsa P45'i buradan vermeyin: yılın doğru toplamlarını HMRC'ye aynı bordro numarasıyla başka bir RTI yazılımından (HMRC'nin ücretsiz bir yazılımı var) gönderin ve P45'i oradan verin. Sonra HMRC'nin kendi hesabında görünen tutarı ödeyin.",
      ],
    },
    {
      q: ["Why isn't the P45 ready?", "P45 neden hazır değil?"],
      a: [
        "The message names what is missing: usually the final pay run, or the company's PAYE reference. [[employees.leaver.report]] appears in the profile once HMRC has accepted the last pay run. Somebody who was never paid with Quorvex gets the P45 from the software that paid them.",
        "Mesajda neyin eksik olduğu yazar; bu çoğunlukla son bordro ya da şirketin PAYE referansıdır. [[employees.leaver.report]] düğmesi, HMRC en son bordroyu kabul edince profilde görünür. Quorvex ile hiç ödeme almamış birinin P45'i, ödemesinin yapıldığı yazılımdan verilir.",
      ],
    },
  ],
});

/**
 * Deleting is allowed only while two conditions hold together: the employee has never been in a
 * pay run here, and nothing about them has gone to HMRC from here. The same rule stands in the
 * preconditions, the checks and the answer about the missing menu entry, so a change to it touches
 * all three. An employee who was paid once and then leaves is therefore marked as a leaver, while
 * a duplicate entered this morning and never paid can go.
 */
export const removeEmployee = defineTopic({
  id: "emp-remove",
  cat: "emp",
  tags: ["employees"],
  goTo: "employees",
  related: ["emp-leaver", "sub-mistake"],
  title: ["Remove an employee entered by mistake", "Yanlışlıkla eklenen çalışanı silme"],
  summary: [
    "Delete a duplicate or wrong record. If the employee has left, mark them as a leaver instead.",
    "Çift ya da yanlış kaydı silin. Çalışan işten ayrıldıysa bunun yerine işten çıkışını yapın.",
  ],
  where: [...WHERE_EMPLOYEES, "⋯", "[[employees.actions.remove]]"],
  before: [
    [
      "The employee has never been in a pay run here, and nothing about them was reported to HMRC from here.",
      "Çalışan burada hiçbir bordroda yer almamış ve HMRC'ye buradan bildirilmemiş olmalıdır.",
    ],
  ],
  steps: [
    {
      title: ["Remove the record", "Kaydı silin"],
      text: [
        "Open the menu at the end of the employee's row and choose [[employees.actions.remove]]. Check the name, and confirm.",
        "Çalışanın satırının sonundaki menüden [[employees.actions.remove]] seçin. Adı kontrol edip onaylayın.",
      ],
      tip: [
        "In a team member's menu it is called [[employees.actions.requestRemoval]]: the account owner decides.",
        "Ekip üyelerinin menüsünde [[employees.actions.requestRemoval]] yazar: kararı hesap sahibi verir.",
      ],
    },
    {
      kind: "done",
      title: ["The employee is off the list", "Çalışan listeden çıktı"],
      text: [
        "They are in no further pay run, and nothing is sent to HMRC.",
        "Sonraki bordrolarda yer almaz ve HMRC'ye bir şey gönderilmez.",
      ],
    },
  ],
  checks: [
    [
      "An employee with a pay run can't be removed, so no payslip is ever lost.",
      "Bordrosu olan çalışan silinemez; böylece hiçbir maaş pusulası kaybolmaz.",
    ],
    [
      "Somebody entered as moved from other software can be removed too. Do it only if the person doesn't work here: HMRC's record stays open.",
      "Başka yazılımdan gelmiş olarak girilen kişi de silinebilir. Bunu yalnızca kişi burada çalışmıyorsa yapın: HMRC'deki kayıt açık kalır.",
    ],
  ],
  faq: [
    {
      q: [
        "Why is [[employees.actions.remove]] missing from the menu?",
        "Menüde neden [[employees.actions.remove]] yok?",
      ],
      a: [
        "The employee has been paid or reported to HMRC. Choose [[employees.actions.markLeaver]] when they leave.",
        "Çalışana ödeme yapılmış ya da çalışan HMRC'ye bildirilmiştir. İşten ayrıldığında [[employees.actions.markLeaver]] seçin.",
      ],
    },
  ],
});

/**
 * This continues the leaver topic and assumes that it was finished: HMRC must have accepted the
 * FPS with the leaving date first. The answer about a refused payment repeats that condition and
 * adds a second one, that the person hasn't been paid in the same pay period. It also can't be
 * dated before the final payment. The path is written out in full instead of using the shared
 * employees path, because this work starts from the company's payroll page, which is also where
 * goTo leads.
 */
export const payAfterLeaving = defineTopic({
  id: "emp-pay-after-leaving",
  cat: "emp",
  tags: ["leavers", "payroll", "fps"],
  goTo: "payroll",
  related: ["emp-leaver", "pay-run", "pay-extra", "sta-smp"],
  title: ["Make a payment after leaving", "Ayrıldıktan sonra ödeme yapma"],
  summary: [
    "Pay a bonus, holiday pay, arrears or leave pay that goes on to somebody who already has their P45.",
    "P45'ini almış birine prim, yıllık izin ücreti, geriye dönük alacak ya da süren izin ödeneğini ödeyin.",
  ],
  where: [
    "[[navigation.companies]]",
    "[[companyCard.buttons.payroll]]",
    "[[createPayrollPage.title]]",
  ],
  before: [
    [
      "HMRC must have accepted the FPS that reported the leaving date.",
      "Ayrılış tarihini bildiren FPS'i HMRC kabul etmiş olmalıdır.",
    ],
  ],
  steps: [
    {
      image: "emp-after-leaving-choose",
      title: ["Tick the leaver", "Ayrılan çalışanı seçin"],
      text: [
        "Start a pay run and tick the person (1) yourself. [[createPayrollModal.employeeSearch.selectAll]] never ticks somebody who has left. The pay run names those whose leave pay goes on.",
        "Yeni bordro başlatın ve kişiyi (1) elle işaretleyin. [[createPayrollModal.employeeSearch.selectAll]] ayrılanları hiçbir zaman seçmez. İzin ödeneği sürenleri bordro adlarıyla gösterir.",
      ],
    },
    {
      image: "emp-after-leaving-kind",
      title: ["Enter the amount and its kind", "Tutarı ve türünü girin"],
      text: [
        "The row starts without the person's usual pay. Enter what you are paying, and the salary or hours (1) <b>only if they are still owed</b>. Then choose the [[createPayrollModal.pal.type]] (2) in the row's details.",
        "Satır, kişinin olağan ücreti olmadan açılır. Ödeyeceğiniz tutarı girin; maaşı ya da saatleri (1) <b>yalnız hâlâ ödenecekse</b> girin. Ardından satırın ayrıntılarında [[createPayrollModal.pal.type]] (2) seçimini yapın.",
      ],
      branches: [
        {
          title: "[[createPayrollModal.pal.irregular]]",
          text: [
            "Accrued holiday pay, an unexpected bonus or back pay. NICs use the weekly thresholds.",
            "Birikmiş izin ücreti, beklenmeyen prim ya da geriye dönük ödeme. NIC haftalık eşiklerle hesaplanır.",
          ],
        },
        {
          title: "[[createPayrollModal.pal.regular]]",
          text: [
            "Final wages, an expected bonus, or leave pay that goes on. NICs use the employee's usual pay period.",
            "Son maaş, beklenen prim ya da süren izin ödeneği. NIC çalışanın olağan ödeme dönemine göre hesaplanır.",
          ],
        },
      ],
    },
    {
      kind: "done",
      title: ["Send the FPS on or before payday", "FPS'i en geç ödeme gününde gönderin"],
      text: [
        "It reports a payment after leaving, under the same payroll ID. Give the person the payslip.",
        "FPS, aynı bordro numarasıyla ayrılış sonrası ödeme bildirir. Kişiye maaş pusulasını verin.",
      ],
    },
  ],
  checks: [
    [
      "Tax is worked out on 0T (S0T in Scotland, C0T in Wales), week 1 / month 1.",
      "Vergi 0T koduyla (İskoçya'da S0T, Galler'de C0T), week 1 / month 1 esasına göre hesaplanır.",
    ],
    [
      "The payment can't be dated before the final payment.",
      "Ödeme tarihi son ödemeden önce olamaz.",
    ],
  ],
  faq: [
    {
      q: ["Do I issue another P45?", "Yeni bir P45 verecek miyim?"],
      a: [
        "No. The P45 keeps the figures of the final payment.",
        "Hayır. P45'te son ödemenin rakamları kalır.",
      ],
    },
    {
      q: ["Why is the tax so high?", "Vergi neden bu kadar yüksek?"],
      a: [
        "HMRC's rule gives no tax-free pay after the P45. The person claims any overpayment from HMRC.",
        "HMRC'nin kuralına göre P45'ten sonra vergiden muaf tutar uygulanmaz. Kişi fazla ödediği vergiyi HMRC'den ister.",
      ],
    },
    {
      q: ["Why is the payment refused?", "Ödeme neden reddediliyor?"],
      a: [
        "Either HMRC hasn't accepted the final FPS yet, or the person was already paid in this pay period. Wait for the answer, or make the payment in the next period.",
        "Ya HMRC son FPS'i henüz kabul etmemiştir ya da kişiye bu dönemde zaten ödeme yapılmıştır. Yanıtı bekleyin ya da ödemeyi sonraki dönemde yapın.",
      ],
    },
  ],
});
