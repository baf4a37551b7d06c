import { defineTopic } from "../../topic.ts";
import { OPEN_PAYROLL } from "../steps.ts";
import {
  FPS_DEADLINE,
  PART_MONTH,
  REVIEW_AND_SEND,
  RUN_ACCEPTED,
  WHERE_NEW_RUN,
  WHERE_PAYROLL,
} from "./runSteps.ts";

export const runPayroll = defineTopic({
  id: "pay-run",
  cat: "pay",
  tags: ["payroll", "fps", "getting-started"],
  goTo: "payroll",
  related: ["pay-payslips", "pay-hours", "sub-fps", "sub-rejected", "sub-paying"],
  title: ["Run payroll and pay your staff", "Maaş ödeme ve bordro hazırlama"],
  summary: [
    "Pay your staff for a week or a month: a pay run works out the wages, makes the payslips and tells HMRC.",
    "Çalışanların haftalık ya da aylık maaşını hesaplayın, maaş pusulalarını hazırlayın ve HMRC'ye bildirin.",
  ],
  where: WHERE_NEW_RUN,
  before: [
    [
      "The payday, and the period's hours, overtime and bonuses.",
      "Ödeme günü ile dönemin çalışma saatleri, fazla mesaileri ve primleri.",
    ],
    [
      "Starters, leavers, new tax codes and absences are already on the employees' records.",
      "İşe girişler, çıkışlar, yeni vergi kodları ve izinler çalışan kayıtlarına işlenmiş olmalı.",
    ],
    FPS_DEADLINE,
  ],
  steps: [
    OPEN_PAYROLL,
    {
      image: "pay-run-1",
      title: ["Start a pay run", "Yeni bordro başlatın"],
      text: [
        "Choose [[payroll.newRun]] (1). If a box at the top lists a run that isn't with HMRC yet, deal with that run first.",
        "[[payroll.newRun]] (1) düğmesine tıklayın. Sayfanın üstünde HMRC'ye ulaşmamış bir bordro görünüyorsa önce onu sonuçlandırın.",
      ],
    },
    {
      image: "pay-run-2",
      title: ["Set the payday and choose the people", "Ödeme gününü ve çalışanları seçin"],
      text: [
        "The [[createPayrollModal.paymentDate]] (1) starts as the payday that was missed, if there is one. Otherwise it is the next usual payday, or today if none is near. Check that it is the right payday, because it decides the tax period. Tick the people (2), or use [[createPayrollModal.employeeSearch.selectAll]], and choose [[common.next]] (3).",
        "[[createPayrollModal.paymentDate]] (1), kaçırılan bir ödeme günü varsa o günle gelir. Yoksa sıradaki olağan ödeme günüyle, yakında ödeme günü yoksa bugünün tarihiyle gelir. Vergi dönemini belirlediği için, doğru ödeme günü olduğunu kontrol edin. Çalışanları tek tek (2) ya da [[createPayrollModal.employeeSearch.selectAll]] ile işaretleyip [[common.next]] (3) düğmesine tıklayın.",
      ],
    },
    {
      image: "pay-run-3",
      title: ["Enter what is different this time", "Bu dönem değişenleri girin"],
      text: [
        "Each row starts with the usual pay. Change the hours (1) or the salary, and type any overtime or bonus in pounds (2): the figures follow as you type. Under an overtime amount you can add its hours for the payslip. Click a name (3) for holiday, sick pay, commission and adjustments. Then choose [[common.next]] (4).",
        "Her satır olağan ücretle gelir. Saati (1) ya da maaşı değiştirin, varsa fazla mesaiyi ve primi sterlin olarak (2) yazın; rakamlar siz yazdıkça güncellenir. Fazla mesai tutarının altına, maaş pusulasında görünecek saatini ekleyebilirsiniz. Yıllık izin, hastalık ödeneği, komisyon, masraf ve kesintiler için çalışanın adına (3) tıklayın. Ardından [[common.next]] (4) ile ilerleyin.",
      ],
      tip: [
        "Enter goes down to the next employee, Alt+Enter opens the row, and Ctrl+Enter goes to the review.",
        "Enter sonraki çalışana iner, Alt+Enter satırı açar, Ctrl+Enter kontrol adımına geçer.",
      ],
      branches: [PART_MONTH],
    },
    REVIEW_AND_SEND,
    {
      ...RUN_ACCEPTED,
      tip: [
        "Quorvex doesn't move money. Pay each person's net pay from the bank, and give out the payslips.",
        "Quorvex para transferi yapmaz. Net ücretleri bankadan ödeyin ve maaş pusulalarını dağıtın.",
      ],
    },
  ],
  checks: [
    [
      "Tax, National Insurance, pension, student loans and statutory pay use the rates of the payday's tax year.",
      "Vergi, National Insurance, emeklilik, öğrenim kredisi ve yasal ödemeler, ödeme gününün vergi yılındaki oranlarla hesaplanır.",
    ],
    [
      "The review names whoever is due on the payday and isn't in the run.",
      "Kontrol adımı, ödeme günü gelen ama bordroda olmayanları adlarıyla gösterir.",
    ],
    [
      "The records are read again before you send. If one has changed since you opened the run, you see whose payment is different now.",
      "Göndermeden önce kayıtlar yeniden okunur. Bordroyu açtığınızdan beri bir kayıt değiştiyse kimin ödemesinin değiştiğini görürsünüz.",
    ],
    [
      "Every payment is calculated again when you send. A difference of one penny stops the run.",
      "Gönderirken her ödeme yeniden hesaplanır. Bir penilik fark bile bordroyu durdurur.",
    ],
    [
      "Nobody gets two ordinary payments for one period, or a payment dated before their last one.",
      "Kimseye aynı dönem için iki normal ödeme ya da son ödemesinden önceki bir tarihle ödeme yapılamaz.",
    ],
  ],
  faq: [
    {
      q: ["Why can't I tick an employee?", "Bir çalışanı neden işaretleyemiyorum?"],
      a: [
        "Click the note in their row to read why. For [[createPayrollModal.p11.taxCodeMissing]] or [[createPayrollModal.payFrequencyMissing]], complete their record. For [[blocked.unsent]], send that run, or choose [[again.make]] to change it. If HMRC rejected their last payment, first choose [[banner.recheck]] for that run on the [[payroll.title]] page, even if its error isn't corrected yet. For [[blocked.paid]], check the payment date, or make an extra payment.",
        "Nedenini görmek için satırındaki nota tıklayın. [[createPayrollModal.p11.taxCodeMissing]] ya da [[createPayrollModal.payFrequencyMissing]] yazıyorsa çalışan kaydını tamamlayın. [[blocked.unsent]] yazıyorsa o bordroyu gönderin ya da değiştirmek için [[again.make]] seçin. HMRC son ödemeyi reddettiyse hatayı henüz düzeltemeseniz de önce [[payroll.title]] sayfasında o bordro için [[banner.recheck]] seçin. [[blocked.paid]] yazıyorsa ödeme tarihini kontrol edin ya da ek ödeme yapın.",
      ],
    },
    {
      q: [
        "We have weekly and monthly staff. Whom does [[createPayrollModal.employeeSearch.selectAll]] tick?",
        "Haftalık ve aylık çalışanlarımız var. [[createPayrollModal.employeeSearch.selectAll]] kimleri işaretler?",
      ],
      a: [
        "Everybody in the list, so choose the frequency above it first. If somebody's next payday hasn't come yet, the review names them, and one button takes them out.",
        "Listedeki herkesi. Bu yüzden önce listenin üstünden ödeme sıklığını seçin. Sıradaki ödeme günü henüz gelmemiş kişileri kontrol adımı adlarıyla gösterir; tek düğmeyle çıkarabilirsiniz.",
      ],
    },
    {
      q: [
        "We pay before Christmas, or before a bank holiday. Which date do I enter?",
        "Noel'den ya da resmî tatilden önce ödüyoruz. Hangi tarihi gireyim?",
      ],
      a: [
        "The usual payday, such as 31 December, also if the money comes earlier. HMRC wants that date on the FPS, and people on Universal Credit don't get two salaries in one of its months. If a monthly pay run has an earlier date, it offers the usual one.",
        "Para daha erken yatsa da olağan ödeme gününü, örneğin 31 Aralık'ı girin. HMRC, FPS'te bu tarihi ister; böylece Universal Credit alanların aynı dönemde iki maaşı görünmez. Aylık bordronun tarihi daha erkense bordro olağan tarihi önerir.",
      ],
    },
    {
      q: [
        "We pay a week or a month behind. Does Quorvex know?",
        "Ücretleri bir hafta ya da bir ay geriden ödüyoruz. Quorvex bunu bilir mi?",
      ],
      a: [
        "No, and it makes no difference to the usual pay. After a start, a leaving or a leave, the review asks about the pay if it depends on that. Enter the pay for the days that you pay now.",
        "Hayır, ama olağan ücret bundan etkilenmez. İşe giriş, ayrılış ya da izinden sonra ücret buna bağlıysa kontrol adımı sorar. Bu ödemenin ait olduğu günlerin ücretini girin.",
      ],
    },
    {
      q: [
        "Somebody is off without pay: a sabbatical, a strike or jury service.",
        "Biri ücretsiz izinde: uzun izin (sabbatical), grev ya da jüri görevi.",
      ],
      a: [
        "In the pay run, type the salary that is still due, or 0 if none is. Do so in each pay run while it lasts, because every run starts with the usual salary.",
        "Bordroda maaş olarak yine de ödenecek tutarı, yoksa 0 yazın. Her bordro olağan maaşla başladığı için bunu izin sürdükçe her bordroda yapın.",
      ],
    },
    {
      q: [
        "How do I pay overtime, such as time and a half?",
        "Fazla mesaiyi, örneğin bir buçuk katıyla, nasıl öderim?",
      ],
      a: [
        "Type it in pounds under [[fields.overtimePay]], not in hours: 4 hours at £14 and time and a half are 4 × £14 × 1.5 = £84. Then type the hours below it, for the payslip. For hourly pay, the row says if the amount is too low for them. If the record has an [[employeeForms.fields.overtimeRate]], it also shows what one hour comes to.",
        "[[fields.overtimePay]] sütununa saati değil, tutarı sterlin olarak yazın: saati £14 olan 4 saat, bir buçuk katıyla 4 × £14 × 1.5 = £84 eder. Sonra altına maaş pusulası için saati yazın. Saat ücretinde tutar bu saatler için düşükse satırda yazar. Kayıtta [[employeeForms.fields.overtimeRate]] varsa bir saatin tutarı da görünür.",
      ],
    },
    {
      q: ["What about tips?", "Bahşişler ne olacak?"],
      // HMRC, booklet E24, "Tips, Gratuities, Service Charges and Troncs".
      a: [
        "Tips that you pay out, such as card tips, are pay: type them under [[fields.bonus]]. Cash that customers give to your staff isn't part of your payroll. If a troncmaster shares the tips out, tax is due on them, but no NI. Quorvex can't work that out.",
        "Sizin dağıttığınız bahşişler (örneğin kartla verilenler) ücrettir: [[fields.bonus]] sütununa yazın. Müşterilerin doğrudan çalışana verdiği nakit bahşiş bordronuza girmez. Bahşişleri bir troncmaster paylaştırıyorsa vergi kesilir, NI kesilmez; Quorvex bunu hesaplayamaz.",
      ],
    },
    {
      q: ["I pay in cash. Do I need a pay run?", "Maaşları nakit ödüyorum. Bordro gerekir mi?"],
      a: [
        "Yes. Tax, National Insurance and the FPS are the same for cash. Pay out the net pay, and give everybody a payslip.",
        "Evet. Nakit ödemede de vergi, National Insurance ve FPS aynıdır. Net ücreti ödeyin ve herkese maaş pusulasını verin.",
      ],
    },
    {
      q: [
        "A warning has a button, such as “Add 20 hours”. What does it do?",
        "Uyarıda “20 saat ekle” gibi bir düğme var. Ne yapar?",
      ],
      a: [
        "It changes this payment by that sum, and “for each” changes the payments of everybody who is named. If the pay is right as it is, choose [[advice.settled]]. If there is only [[advice.done]], Quorvex doesn't know the sum: correct the pay yourself first. Each of these ends the warning for this payment. To take back [[advice.settled]] or [[advice.done]], open the payment and choose [[advice.askAgain]].",
        "Bu ödemeyi o kadar değiştirir; “her biri için” yazıyorsa adı geçen herkesin ödemesini değiştirir. Ücret olduğu gibi doğruysa [[advice.settled]] seçin. Yalnızca [[advice.done]] varsa Quorvex tutarı bilmiyordur: önce ücreti kendiniz düzeltin. Bu düğmelerin her biri uyarıyı bu ödeme için kapatır. [[advice.settled]] ya da [[advice.done]] yanıtını geri almak için ödemeyi açıp [[advice.askAgain]] seçin.",
      ],
    },
    {
      q: ["Why is the send button greyed out?", "Gönder düğmesi neden pasif?"],
      a: [
        "A payment can't be calculated. Choose [[refusals.showFirst]] and read the red line under the name. Correct the payment, or remove it and pay that person in a second run.",
        "Hesaplanamayan bir ödeme var. [[refusals.showFirst]] düğmesine tıklayıp adın altındaki kırmızı satırı okuyun. Ödemeyi düzeltin ya da çıkarıp o kişiye ikinci bir bordroyla ödeyin.",
      ],
    },
    {
      q: [
        "It says “[[createPayrollModal.submit.draft.title]]”. What now?",
        "“[[createPayrollModal.submit.draft.title]]” yazıyor. Ne yapmalıyım?",
      ],
      a: [
        "Don't enter the run again. It is waiting at the top of the [[payroll.title]] page, with what has to be corrected. Send it from there.",
        "Bordroyu yeniden girmeyin. Düzeltilmesi gerekenlerle birlikte [[payroll.title]] sayfasının üstünde bekliyor; oradan gönderin.",
      ],
    },
    {
      q: ["How do I give somebody a pay rise?", "Bir çalışanın maaşına nasıl zam yaparım?"],
      a: [
        "Edit the employee and change the [[employeeForms.fields.fixedSalary]] or [[employeeForms.fields.hourlyPrice]] after the last payday at the old rate: the next pay run uses it. If the rise begins within the pay period, or is backdated, correct the salary or the rate of that payment in the run.",
        "Eski ücretle yapılan son ödemeden sonra çalışanı düzenleyip [[employeeForms.fields.fixedSalary]] ya da [[employeeForms.fields.hourlyPrice]] alanını değiştirin; sonraki bordro bunu kullanır. Zam dönemin ortasında başlıyorsa ya da geriye dönükse o ödemenin ücretini bordroda düzeltin.",
      ],
    },
    {
      q: ["Can I stop halfway and finish later?", "Yarıda bırakıp sonra devam edebilir miyim?"],
      a: [
        "No. The run is saved only when you choose [[createPayrollModal.submit.confirm.send]]. You can open this guide meanwhile: what you typed is kept.",
        "Hayır. Bordro ancak [[createPayrollModal.submit.confirm.send]] düğmesine tıkladığınızda kaydedilir. Bu arada rehberi açabilirsiniz; yazdıklarınız saklanır.",
      ],
    },
  ],
});

export const givePayslips = defineTopic({
  id: "pay-payslips",
  cat: "pay",
  tags: ["payroll", "employees"],
  goTo: "payroll",
  related: ["pay-run", "emp-phone", "set-mail", "ye-p60"],
  title: ["Print or send payslips", "Maaş pusulası yazdırma ve gönderme"],
  summary: [
    "Download a payslip, or send it by email, WhatsApp or the phone app.",
    "Dönemin bordrosundaki maaş pusulasını indirin ya da e-posta, WhatsApp veya telefon uygulamasıyla gönderin.",
  ],
  where: [...WHERE_PAYROLL, "[[payroll.payslips]]"],
  before: [
    [
      "A saved pay run. Every payment in it has a payslip.",
      "Kaydedilmiş bir bordro. İçindeki her ödemenin bir maaş pusulası vardır.",
    ],
    [
      "<b>Deadline:</b> employees must get their payslip on or before payday.",
      "<b>Son tarih:</b> çalışanlar maaş pusulasını en geç ödeme günü almalıdır.",
    ],
  ],
  steps: [
    OPEN_PAYROLL,
    {
      image: "pay-payslips-1",
      title: ["Find the payslip", "Maaş pusulasını bulun"],
      text: [
        "Open the [[payroll.payslips]] tab (1) and click a row to see its payslip. The row's menu has [[sharing.pdf]] (2), for printing, and [[documentsModule.sendEmail.title]] (3).",
        "[[payroll.payslips]] sekmesini (1) açın; maaş pusulasını görmek için satıra tıklayın. Satırın menüsünde yazdırmak için [[sharing.pdf]] (2) ve [[documentsModule.sendEmail.title]] (3) bulunur.",
      ],
      tip: [
        "For one run's payslips only, choose [[payroll.payslips]] in that run's menu.",
        "Yalnızca tek bir bordronun maaş pusulaları için o bordronun menüsünden [[payroll.payslips]] seçin.",
      ],
    },
    {
      image: "pay-payslips-2",
      title: ["Send it", "Gönderin"],
      text: [
        "Check the address (1), choose [[documentsModule.sendEmail.link]] or [[documentsModule.sendEmail.attachment]] (2), then [[common.send]] (3).",
        "Adresi (1) kontrol edin, [[documentsModule.sendEmail.link]] ya da [[documentsModule.sendEmail.attachment]] (2) seçin ve [[common.send]] (3) düğmesine tıklayın.",
      ],
      branches: [
        {
          title: "WhatsApp",
          text: [
            "Choose [[documentsModule.sendWhatsapp.title]]. WhatsApp opens with the message and a protected link, and you send it there.",
            "[[documentsModule.sendWhatsapp.title]] seçin. WhatsApp, mesaj ve korumalı bağlantıyla açılır; gönderimi orada yaparsınız.",
          ],
        },
        {
          title: ["The phone app", "Telefon uygulaması"],
          text: [
            "With [[mobileAccess.settings.payslipPublish]] on, payslips appear when HMRC accepts the run. Otherwise open the run and choose [[payRun.publish.publish]].",
            "[[mobileAccess.settings.payslipPublish]] açıksa maaş pusulaları, HMRC bordroyu kabul edince görünür. Değilse bordroyu açıp [[payRun.publish.publish]] düğmesine tıklayın.",
          ],
        },
      ],
    },
    {
      kind: "done",
      title: ["The employee has the payslip", "Maaş pusulası çalışana ulaştı"],
      text: [
        "They open it with their NI number or date of birth. The window tells you which before you send.",
        "Çalışan belgeyi NI numarası ya da doğum tarihiyle açar. Hangisi olduğu, göndermeden önce pencerede yazar.",
      ],
    },
  ],
  checks: [
    [
      "A payslip is never emailed unprotected.",
      "Maaş pusulası e-postayla hiçbir zaman korumasız gönderilmez.",
    ],
    [
      "Payslips reach the phone app only after HMRC has accepted their run.",
      "Maaş pusulaları telefon uygulamasına ancak HMRC bordroyu kabul ettikten sonra ulaşır.",
    ],
  ],
  faq: [
    {
      q: [
        "I sent it to the wrong person. What can I do?",
        "Yanlış kişiye gönderdim. Ne yapabilirim?",
      ],
      a: [
        "Choose [[linkProtection.revokeConfirm]] in the payslip's menu: its links stop working at once. An attached PDF can't be taken back.",
        "Maaş pusulasının menüsünden [[linkProtection.revokeConfirm]] seçin; bağlantılar hemen geçersiz olur. Ek olarak giden PDF geri alınamaz.",
      ],
    },
    {
      q: ["Why can't the link be made?", "Bağlantı neden oluşturulamıyor?"],
      a: [
        "Usually the employee's record has neither an NI number nor a date of birth to protect it with. Add one and try again.",
        "Çoğunlukla çalışan kaydında belgeyi koruyacak NI numarası da doğum tarihi de yoktur. Birini ekleyip yeniden deneyin.",
      ],
    },
    {
      q: [
        "How do I send the employer a summary of the run?",
        "İşverene bordro özetini nasıl gönderirim?",
      ],
      a: [
        "Open the run and choose [[payRun.downloadPdf]], or [[payRun.share.title]] and then [[payRun.share.email]]. The summary lists everybody's pay, the employer's cost, and the PAYE and NI.",
        "Bordroyu açıp [[payRun.downloadPdf]] düğmesine tıklayın ya da [[payRun.share.title]] menüsünden [[payRun.share.email]] seçin. Özette herkesin ücreti, işveren maliyeti, PAYE ve NI yer alır.",
      ],
    },
  ],
});
