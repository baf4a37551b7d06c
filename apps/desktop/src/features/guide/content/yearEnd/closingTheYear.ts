/*
 * Holds the guide topics for finishing a tax year and for closing a PAYE scheme, as plain data
 * passed to defineTopic. Titles and texts come in pairs, English first and Turkish second. Both
 * halves carry the same keys in double square brackets and the same numbers, such as (1), so a
 * change to one half has to be made in the other. Those numbers occur only in steps that have an
 * image. Paths and steps shared with payroll topics are imported, while links between topics are
 * id strings in related, so renaming an id means changing the topics that point to it.
 */
import { defineTopic } from "../../topic.ts";
import { START_RUN, WHERE_NEW_RUN } from "../payroll/runSteps.ts";
import { OPEN_PAYROLL } from "../steps.ts";

/**
 * The mark on the last run comes first, and the EPS step is the way out when no run was marked or
 * nobody was paid in the last month. With a monthly payday on 31 March and a weekly one on 3
 * April, only the weekly run is final; a payday on 6 April already counts for the next year. The
 * window from 6 March to 5 April under checks is tax month 12, the month that the EPS step tells
 * the user to pick, so the two have to agree. Image names count images, not steps: ye-final-1
 * belongs to the third step.
 */
export const sendFinal = defineTopic({
  id: "ye-final",
  cat: "ye",
  tags: ["year-end", "fps", "eps", "hmrc"],
  goTo: "payroll",
  related: ["ye-p60", "ye-new-year", "sub-eps", "ye-close-scheme"],
  title: ["Send the final submission of the year", "Yılın son gönderimini gönderme"],
  summary: [
    "Tell HMRC that the tax year's last payday has been reported.",
    "Vergi yılının son ödeme gününün bildirildiğini HMRC'ye iletin.",
  ],
  where: [...WHERE_NEW_RUN, "[[payRunWizard.finalChoice.title]]"],
  before: [
    [
      "Every other pay run of the tax year has been sent.",
      "Vergi yılının diğer bütün bordroları gönderilmiş olmalı.",
    ],
    [
      "<b>Deadline:</b> on or before the last payday up to 5 April, or on an EPS by 19 April.",
      "<b>Son tarih:</b> en geç, 5 Nisan'a kadarki son ödeme günü; EPS ile bildirilecekse 19 Nisan.",
    ],
  ],
  steps: [
    OPEN_PAYROLL,
    START_RUN,
    {
      image: "ye-final-1",
      title: ["Mark the last run as final", "Son bordroyu işaretleyin"],
      text: [
        "Set [[payRunWizard.finalChoice.title]] (1) to [[finalChoice.year]]. Then review the run and send it.",
        "[[payRunWizard.finalChoice.title]] (1) alanında [[finalChoice.year]] seçin. Ardından bordroyu kontrol edip gönderin.",
      ],
      tip: [
        "For a run that is saved but not sent, the same choice is in its menu at the top of the [[payroll.title]] page.",
        "Kaydedilmiş ama gönderilmemiş bordroda aynı seçenek, [[payroll.title]] sayfasının üstündeki menüsündedir.",
      ],
    },
    {
      image: "ye-final-2",
      title: ["If no run was marked, send an EPS", "Hiçbir bordro işaretlenmediyse EPS gönderin"],
      text: [
        "If you forgot, or nobody was paid in the last month, choose [[payroll.eps]] on the [[payroll.title]] page. Pick the tax year and month 12 (1), tick [[eps.form.forYear]] (2), choose [[eps.create]] (3) and send it.",
        "Unuttuysanız ya da son ay kimseye ödeme yapılmadıysa [[payroll.title]] sayfasında [[payroll.eps]] düğmesine tıklayın. Vergi yılını ve 12. ayı (1) seçin, [[eps.form.forYear]] (2) kutusunu işaretleyin, [[eps.create]] (3) düğmesine tıklayıp gönderin.",
      ],
    },
    {
      kind: "done",
      title: ["The year is reported", "Yıl bildirildi"],
      text: [
        "When it is [[submissionStatus.accepted]], HMRC expects no more for the year. Give out the P60s from 6 April.",
        "Durum [[submissionStatus.accepted]] olduğunda HMRC o yıl için başka gönderim beklemez. 6 Nisan'dan itibaren P60'ları dağıtın.",
      ],
    },
  ],
  checks: [
    [
      "A run is never marked as the year's last from its date alone. You are reminded in the last tax month.",
      "Hiçbir bordro yalnızca tarihine bakılarak yılın sonuncusu sayılmaz. Son vergi ayında size hatırlatılır.",
    ],
    [
      "Only a payday from 6 March to 5 April can be final, and a year has one final submission.",
      "Yalnızca 6 Mart ile 5 Nisan arasındaki bir ödeme günü son gönderim olabilir; her yılın tek bir son gönderimi vardır.",
    ],
  ],
  faq: [
    {
      q: [
        "We pay weekly and monthly staff. Which run is final?",
        "Hem haftalık hem aylık ödüyoruz. Hangi bordro sonuncudur?",
      ],
      a: [
        "Only the company's very last one, with a payday up to 5 April.",
        "Yalnızca şirketin 5 Nisan'a kadarki en son bordrosu.",
      ],
    },
    {
      q: [
        "It says that other pay runs are not sent yet.",
        "Gönderilmemiş başka bordrolar olduğu yazıyor.",
      ],
      a: [
        "They are at the top of the [[payroll.title]] page. Send them, or discard those that paid nobody, then choose [[banner.recheck]] on the final run and send it.",
        "Bunlar [[payroll.title]] sayfasının üstündedir. Onları gönderin, kimseye ödeme yapmayanları silin; sonra son bordroda [[banner.recheck]] düğmesine tıklayıp gönderin.",
      ],
    },
    {
      q: [
        "How long do I have to keep payroll records?",
        "Bordro kayıtlarını ne kadar saklamalıyım?",
      ],
      a: [
        "For this tax year and the three before it. Pension records have to be kept for six years.",
        "Bu vergi yılı ve önceki üç yıl için. Emeklilik kayıtları altı yıl saklanmalıdır.",
      ],
    },
    {
      q: [
        "I have to pay somebody after the final submission.",
        "Son gönderimden sonra bir ödeme daha yapmam gerekiyor.",
      ],
      a: [
        "Make the run as usual, and leave it as [[finalChoice.none]]. A second final submission is refused.",
        "Bordroyu her zamanki gibi yapın ve [[finalChoice.none]] olarak bırakın. İkinci bir son gönderim reddedilir.",
      ],
    },
  ],
});

/**
 * The conditions under before matter because the P60 takes the year-to-date totals of the year's
 * last payment: with a run still unsent, those totals would not be the year's final ones. The
 * cut-off is the same in the deadline and in the answer on leavers, and has to stay so: somebody
 * who left on 4 April has the figures on a P45, while somebody who left on 5 April gets a P60. The
 * employees target has a company in its route, so planGoTo leads to the companies screen when no
 * company id is known. The last two parts of the path are literal text, not label keys.
 */
export const giveP60 = defineTopic({
  id: "ye-p60",
  cat: "ye",
  tags: ["year-end", "employees"],
  goTo: "employees",
  related: ["ye-final", "ye-arrears", "emp-leaver", "pay-payslips"],
  title: ["Give employees their P60", "Çalışanlara P60 verme"],
  summary: [
    "Download or send the end of year certificate of pay and tax.",
    "Yıllık ücreti ve vergiyi gösteren yıl sonu belgesini indirin ya da gönderin.",
  ],
  where: ["[[navigation.companies]]", "[[companyCard.buttons.employeeList]]", "⋯", "P60"],
  before: [
    [
      "The tax year has ended, and HMRC has accepted its last pay run.",
      "Vergi yılı bitmiş ve HMRC yılın son bordrosunu kabul etmiş olmalı.",
    ],
    [
      "<b>Deadline:</b> 31 May, for everybody who was employed on 5 April.",
      "<b>Son tarih:</b> 5 Nisan'da çalışmakta olan herkes için 31 Mayıs.",
    ],
  ],
  steps: [
    {
      image: "ye-p60-1",
      title: ["Open the employee's menu", "Çalışanın menüsünü açın"],
      text: [
        "In [[navigation.companies]], choose [[companyCard.buttons.employeeList]] on the company's card. In the menu at the end of the employee's row, choose [[employees.p60.actions.download]] (1) or [[employees.forms.emailP60]] (2). A link and WhatsApp are there too.",
        "[[navigation.companies]] sayfasında şirketin kartındaki [[companyCard.buttons.employeeList]] düğmesine tıklayın. Çalışanın satırının sonundaki menüden [[employees.p60.actions.download]] (1) ya da [[employees.forms.emailP60]] (2) seçin. Bağlantı ve WhatsApp seçenekleri de oradadır.",
      ],
    },
    {
      image: "ye-p60-2",
      title: ["Choose the tax year", "Vergi yılını seçin"],
      text: [
        "The [[employees.p60.taxYear]] (1) starts as the one that ended last. Confirm with the button (2).",
        "[[employees.p60.taxYear]] (1) alanında en son biten yıl seçili gelir. Düğmeyle (2) onaylayın.",
      ],
    },
    {
      kind: "done",
      title: ["The P60 is ready", "P60 hazır"],
      text: [
        "Do the same for each employee. P60s aren't sent to HMRC.",
        "Aynısını her çalışan için yapın. P60 HMRC'ye gönderilmez.",
      ],
    },
  ],
  checks: [
    [
      "The figures are the year-to-date totals of the year's last payment, so they agree with its FPS.",
      "Rakamlar yılın son ödemesindeki yıl içi toplamlardır; bu yüzden FPS ile tutarlıdır.",
    ],
    [
      "If HMRC accepts a later correction of the year, a P60 that you have given as a link shows it.",
      "HMRC yılın sonraki bir düzeltmesini kabul ederse bağlantıyla verdiğiniz P60 da yeni rakamları gösterir.",
    ],
    [
      "Pay and tax from a previous employer's P45 are shown separately.",
      "Önceki işverenin P45'indeki ücret ve vergi ayrı gösterilir.",
    ],
  ],
  faq: [
    {
      q: ["Does a leaver get a P60?", "İşten ayrılan çalışana P60 verilir mi?"],
      a: [
        "Not if they left before 5 April: their P45 has the figures. Somebody who left on 5 April or later gets one.",
        "5 Nisan'dan önce ayrıldıysa verilmez; rakamlar P45'indedir. 5 Nisan'da ya da sonra ayrılana verilir.",
      ],
    },
    {
      q: ["Why is the P60 refused?", "P60 neden verilemiyor?"],
      a: [
        "No pay was reported for that person in the year, or the company has no PAYE reference. Check the year, send any unsent run, or enter the reference.",
        "O yıl bu kişi için ücret bildirilmemiştir ya da şirketin PAYE referansı yoktur. Yılı kontrol edin, gönderilmemiş bordroyu gönderin ya da referansı girin.",
      ],
    },
    {
      q: ["An employee has lost their P60.", "Çalışan P60'ını kaybetti."],
      a: [
        "Make it again in the same way, as often as you need.",
        "Aynı yolla, gerektiği kadar yeniden oluşturabilirsiniz.",
      ],
    },
  ],
});

/**
 * The order of the steps matters. Leaving dates come first, because the final run asks for one
 * from every employee, directors included. The date is recorded next, so that the last run can
 * show the ceased choice; recording it tells HMRC nothing, and it can be undone until an FPS or
 * EPS has gone. The branch covers a last run that was sent before the date was recorded: an EPS
 * then carries the same date. With a last payday on 28 March, a closing date of 2 April fits, but
 * 10 April falls in the next tax year and breaks the rule under checks.
 */
export const closeScheme = defineTopic({
  id: "ye-close-scheme",
  cat: "ye",
  tags: ["company", "hmrc", "leavers"],
  goTo: "companies",
  related: ["emp-leaver", "sub-eps", "sub-paying", "set-transfers"],
  title: ["Close a PAYE scheme", "Şirket kapanışında PAYE kaydını kapatma"],
  summary: [
    "The company has stopped employing people. Tell HMRC that its scheme has ceased.",
    "Şirket artık kimseyi çalıştırmıyor. PAYE kaydının kapandığını HMRC'ye bildirin.",
  ],
  where: [
    "[[navigation.companies]]",
    "⋯",
    "[[companyCard.buttons.settings]]",
    "[[companySettingsModal.tabs.scheme]]",
  ],
  before: [
    [
      "The day on which the scheme ceased. It can't be after today.",
      "PAYE kaydının kapandığı gün. Bugünden sonra olamaz.",
    ],
    [
      "<b>Deadline:</b> tell HMRC straight away. Don't wait for the end of the tax year.",
      "<b>Son tarih:</b> HMRC'ye hemen bildirin; vergi yılının bitmesini beklemeyin.",
    ],
  ],
  steps: [
    {
      title: ["Give everybody a leaving date", "Herkese ayrılış tarihi girin"],
      text: [
        "On the company's [[companyCard.buttons.employeeList]] page, choose [[employees.actions.markLeaver]] in each person's menu, directors included.",
        "Şirketin [[companyCard.buttons.employeeList]] sayfasında, direktörler dahil herkesin menüsünden [[employees.actions.markLeaver]] seçin.",
      ],
    },
    {
      image: "ye-close-scheme-1",
      title: ["Record the date", "Tarihi kaydedin"],
      text: [
        "In the menu of the company's card, choose [[companyCard.buttons.settings]] and open [[companySettingsModal.tabs.scheme]] (1). Enter the date (2), choose [[companySettingsModal.schemeCeased.form.save]] (3) and confirm. This doesn't tell HMRC yet.",
        "Şirket kartının menüsünden [[companyCard.buttons.settings]] seçip [[companySettingsModal.tabs.scheme]] (1) sekmesini açın. Tarihi (2) girin, [[companySettingsModal.schemeCeased.form.save]] (3) düğmesine tıklayıp onaylayın. Bu adım henüz HMRC'ye bildirim yapmaz.",
      ],
    },
    {
      title: ["Send the last submission", "Son gönderimi gönderin"],
      text: [
        "Make the last pay run. On [[createPayrollPage.steps.details]], check that [[payRunWizard.finalChoice.title]] says [[finalChoice.ceased]], and send the run.",
        "Son bordroyu yapın. [[createPayrollPage.steps.details]] adımında [[payRunWizard.finalChoice.title]] alanında [[finalChoice.ceased]] yazdığını kontrol edip gönderin.",
      ],
      branches: [
        {
          title: ["If the last run has already gone", "Son bordro zaten gönderildiyse"],
          text: [
            "Send an EPS instead, with [[eps.form.schemeCeased]] ticked and the same date.",
            "Bunun yerine [[eps.form.schemeCeased]] kutusunu işaretleyip aynı tarihle EPS gönderin.",
          ],
        },
      ],
    },
    {
      kind: "done",
      title: ["HMRC knows that the scheme has ceased", "Kapanış HMRC'ye bildirildi"],
      text: [
        "Give everybody their P45, and pay HMRC what is still due.",
        "Herkese P45'ini verin ve HMRC'ye kalan borcu ödeyin.",
      ],
    },
  ],
  checks: [
    [
      "The date must be in the same tax year as the last payday.",
      "Kapanış tarihi son ödeme günüyle aynı vergi yılında olmalıdır.",
    ],
    [
      "The bell reminds you until a final submission has told HMRC.",
      "Son gönderim HMRC'ye gidene kadar zil hatırlatır.",
    ],
  ],
  faq: [
    {
      q: [
        "It says that every employee needs a leaving date.",
        "Her çalışanın ayrılış tarihi olması gerektiği yazıyor.",
      ],
      a: [
        "The message names who has none. Mark them as leavers, then choose [[banner.recheck]] on the run.",
        "Tarihi eksik olanlar mesajda yazar. Onları ayrıldı olarak işaretleyip bordroda [[banner.recheck]] düğmesine tıklayın.",
      ],
    },
    {
      q: ["Can I undo it?", "Geri alabilir miyim?"],
      a: [
        "Until an FPS or an EPS has told HMRC, choose [[companySettingsModal.schemeCeased.form.recover]] on the same tab. After that, it can't be changed here.",
        "FPS ya da EPS ile HMRC'ye bildirilene kadar aynı sekmedeki [[companySettingsModal.schemeCeased.form.recover]] düğmesini kullanabilirsiniz. Sonrasında buradan değiştirilemez.",
      ],
    },
    {
      q: [
        "The company is only pausing, or changing agent.",
        "Şirket yalnızca ara veriyor ya da büro değiştiriyor.",
      ],
      a: [
        "Don't close the scheme. For a pause, send an EPS with [[eps.form.inactivity]]: you are reminded again once people are paid. For a new agent, transfer the company.",
        "Kaydı kapatmayın. Ara veriyorsa [[eps.form.inactivity]] alanını doldurup EPS gönderin: yeniden ödeme yapıldığında hatırlatmalar da başlar. Büro değişiyorsa şirketi devredin.",
      ],
    },
  ],
});
