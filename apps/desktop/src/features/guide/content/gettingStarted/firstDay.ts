import { defineTopic, type StepDraft } from "../../topic.ts";
import { SOLE_TRADER } from "./setUp.ts";

const ADD_STAFF: StepDraft = {
  image: "gs-company-card",
  title: ["Add the employees, then pay them", "Çalışanları ekleyin, sonra bordroyu yapın"],
  text: [
    "On the company's card, [[companyCard.buttons.employeeList]] (1) is where you add people one by one or import them from a file. [[companyCard.buttons.payroll]] (2) is where you make each pay run and send its FPS.",
    "Şirketin kartındaki [[companyCard.buttons.employeeList]] (1) düğmesiyle çalışanları tek tek ekler ya da dosyadan içe aktarırsınız. [[companyCard.buttons.payroll]] (2) düğmesiyle bordroyu hazırlar ve FPS'i gönderirsiniz.",
  ],
  branches: [
    {
      title: [
        "If other software has paid them since 6 April",
        "6 Nisan'dan beri başka bir yazılımla ödeme yapıldıysa",
      ],
      text: [
        "Add each person as an [[starterInfo.sources.existing]], with the old payroll ID and the year's figures, before the first pay run here.",
        "Buradaki ilk bordrodan önce her çalışanı [[starterInfo.sources.existing]] olarak, eski bordro numarası ve devreden toplamlarıyla ekleyin.",
      ],
    },
  ],
};

const FIRST_FPS: StepDraft = {
  kind: "done",
  title: ["You are ready for payday", "Ödeme gününe hazırsınız"],
  text: [
    "HMRC must have the FPS on or before each payday. The [[navigation.dashboard]] lists the pay runs to do and HMRC's next dates.",
    "FPS en geç ödeme gününde HMRC'ye ulaşmalıdır. [[navigation.dashboard]] sayfası yapılacak bordroları ve yaklaşan HMRC tarihlerini gösterir.",
  ],
};

export const bureau = defineTopic({
  id: "gs-bureau",
  cat: "gs",
  tags: ["getting-started", "account"],
  goTo: "companies",
  related: ["gs-agent", "gs-company", "gs-mid-year", "pay-run", "set-team"],
  title: ["Your first day as a bureau", "Bordro bürosu olarak ilk gününüz"],
  summary: [
    "Set up an agent's account, from your own details to a client's first pay run.",
    "Büro hesabınızı kendi bilgilerinizden müşterinizin ilk bordrosuna kadar kurun.",
  ],
  where: ["[[navigation.settings]]", "[[navigation.companies]]"],
  before: [
    ["Your HMRC agent ID for PAYE.", "PAYE için HMRC agent ID'niz."],
    [
      "For each client: the PAYE reference, the Accounts Office reference and the employees' details.",
      "Her müşteri için PAYE referansı, Accounts Office referansı ve çalışanların bilgileri.",
    ],
  ],
  steps: [
    {
      image: "gs-agent-details",
      title: ["Check your agent details", "Büro bilgilerinizi kontrol edin"],
      text: [
        "Open [[navigation.settings]]. Check the [[settings.profile.agentName]] (1) and the [[settings.profile.agentId]] (2), and choose [[settings.profile.save]] (3).",
        "[[navigation.settings]] sayfasında [[settings.profile.agentName]] (1) ve [[settings.profile.agentId]] (2) alanlarını kontrol edip [[settings.profile.save]] (3) düğmesine tıklayın.",
      ],
    },
    {
      image: "gs-company-new",
      title: ["Add your clients", "Müşterilerinizi ekleyin"],
      text: [
        "Each client is a company. Open [[navigation.companies]] and choose [[companies.addNew.button]] (1), or bring in a whole list with [[companiesPage.importExport]] (2).",
        "Her müşteri bir şirkettir. [[navigation.companies]] sayfasında [[companies.addNew.button]] (1) düğmesine tıklayın ya da [[companiesPage.importExport]] (2) ile listenin tamamını içe aktarın.",
      ],
    },
    ADD_STAFF,
    FIRST_FPS,
  ],
  checks: [
    [
      "HMRC's references are checked for their form as you enter them.",
      "HMRC referanslarının biçimi siz girerken denetlenir.",
    ],
    [
      "The last step of a pay run lists the employees whose records HMRC would refuse, each with a button that opens the field.",
      "Bordronun son adımı, kaydını HMRC'nin reddedeceği çalışanları listeler; her birinin yanındaki düğme ilgili alanı açar.",
    ],
  ],
  faq: [
    {
      q: ["Why is my own firm among the companies?", "Kendi firmam neden şirketler arasında?"],
      a: [
        "The card marked [[companyCard.own]] holds your own staff. You can pay them there, and your team is chosen from among them.",
        "[[companyCard.own]] etiketli kartta kendi personeliniz bulunur. Onların bordrosunu burada yapabilirsiniz; ekibiniz de bu kişiler arasından seçilir.",
      ],
    },
    {
      q: ["How do my colleagues get in?", "İş arkadaşlarım nasıl giriş yapar?"],
      a: [
        "Add each to your own firm as an [[createEmployeeModal.roleSelection.accountingManager.title]], then to [[navigation.myteam]]. A member sees only the companies that you assign.",
        "Her birini kendi firmanıza [[createEmployeeModal.roleSelection.accountingManager.title]] olarak, ardından [[navigation.myteam]] sayfasına ekleyin. Ekip üyesi yalnızca ona atadığınız şirketleri görür.",
      ],
    },
    {
      q: [
        "My new client's last agent also uses Quorvex. Must I enter everything again?",
        "Yeni müşterimin önceki bürosu da Quorvex kullanıyor. Her şeyi yeniden mi gireceğim?",
      ],
      a: [
        "No. Have the company moved to you under [[navigation.transfers]], with its employees and pay runs.",
        "Hayır. [[navigation.transfers]] sayfasından şirketi çalışanları ve bordrolarıyla birlikte devralın.",
      ],
    },
  ],
});

export const employer = defineTopic({
  id: "gs-employer",
  cat: "gs",
  tags: ["getting-started", "account", "company"],
  goTo: "companies",
  related: ["gs-company", "emp-starter-p45", "gs-mid-year", "pay-run", "sub-paying"],
  title: [
    "First day as a new employer: payroll for your own business",
    "İşveren olarak ilk gününüz: kendi işletmenizin bordrosu",
  ],
  summary: [
    "Set up your account, from HMRC's references to the first payday.",
    "Hesabınızı HMRC referanslarından ilk ödeme gününe kadar kurun.",
  ],
  where: ["[[navigation.companies]]", "⋯", "[[companyCard.buttons.edit]]"],
  before: [
    [
      "The letter that HMRC sent when you registered as an employer. It has your PAYE reference and your Accounts Office reference.",
      "İşveren olarak kaydolduğunuzda HMRC'nin gönderdiği mektup. PAYE ve Accounts Office referanslarınız bu mektuptadır.",
    ],
    [
      "A P45 or a starter checklist from each new employee.",
      "Her yeni çalışandan P45 ya da starter checklist.",
    ],
  ],
  steps: [
    {
      image: "gs-own-company",
      title: ["Open your company", "Şirketinizi açın"],
      text: [
        "Your company was made when you registered. Open [[navigation.companies]], then the menu on its card, and choose [[companyCard.buttons.edit]] (1).",
        "Şirketiniz siz kaydolurken oluşturuldu. [[navigation.companies]] sayfasında kartın menüsünü açıp [[companyCard.buttons.edit]] (1) seçin.",
      ],
      tip: [
        "By law, most employees aged 22 to State Pension age with more than {statEnrolmentPay} a year must be in a workplace pension, and you pay in, too. If you have such employees, also open [[companyCard.buttons.settings]] (2) and choose the pension's [[pensionScheme.method]].",
        "Yılda {statEnrolmentPay} üzerinde kazanan, 22 yaşından State Pension yaşına kadar olan çalışanların çoğu yasa gereği iş yeri emeklilik planında olmalıdır; siz de katkı payı ödersiniz. Böyle çalışanlarınız varsa [[companyCard.buttons.settings]] (2) bölümünde planın [[pensionScheme.method]] seçimini de yapın.",
      ],
    },
    {
      image: "gs-own-references",
      title: ["Complete HMRC's references", "HMRC referanslarını tamamlayın"],
      text: [
        "Check the [[importWizard.companyFields.companyType]]. On the step [[companyWizard.steps.tax]], enter the two halves of the PAYE reference (1), (2) and the [[importWizard.companyFields.accountOfficeReference]] (3). Go on to the last step and choose [[editCompanyModal.finish]].",
        "[[importWizard.companyFields.companyType]] alanını kontrol edin. [[companyWizard.steps.tax]] adımında PAYE referansının iki parçasını (1), (2) ve [[importWizard.companyFields.accountOfficeReference]] (3) alanını girin. Son adıma geçip [[editCompanyModal.finish]] düğmesine tıklayın.",
      ],
    },
    ADD_STAFF,
    FIRST_FPS,
  ],
  checks: [
    [
      "A new employee's first tax code is worked out from the P45 or the checklist.",
      "Yeni çalışanın ilk vergi kodu P45'e ya da checklist'e göre belirlenir.",
    ],
    [
      "The bell reminds you of the FPS, the EPS and the payment to HMRC.",
      "Bildirim zili FPS'i, EPS'i ve HMRC ödemesini hatırlatır.",
    ],
  ],
  faq: [
    {
      q: [
        "HMRC's letter hasn't come yet. Can I start?",
        "HMRC'nin mektubu henüz gelmedi. Başlayabilir miyim?",
      ],
      a: [
        "Yes. Add your employees, make each pay run in time, and save it. Once both references are entered, send the saved runs from the [[payroll.title]] page.",
        "Evet. Çalışanlarınızı ekleyin, her bordroyu zamanında hazırlayıp kaydedin. İki referansı da girdikten sonra kayıtlı bordroları [[payroll.title]] sayfasından gönderin.",
      ],
    },
    {
      q: ["Do I need an agent ID?", "Agent ID'ye ihtiyacım var mı?"],
      a: [
        "No. That is for accountants and bureaus who report for their clients.",
        "Hayır. Bu kod, müşterileri adına bildirim yapan muhasebeciler ve bürolar içindir.",
      ],
    },
    SOLE_TRADER,
    {
      q: [
        "We agreed an amount in hand, such as £600 a week. What do I enter?",
        "Haftada £600 gibi net bir ücrette anlaştık. Ne girmeliyim?",
      ],
      a: [
        "The pay before tax. Under [[navigation.tools]], try amounts in [[tools.pay.title]] until it shows what you agreed. Put the pay before tax in the contract too, because the amount in hand changes with the tax code.",
        "Brüt ücreti. [[navigation.tools]] sayfasındaki [[tools.pay.title]] kartında, anlaştığınız net tutar çıkana kadar farklı brüt tutarlar deneyin. Sözleşmeye de brüt ücreti yazın, çünkü net tutar vergi koduna göre değişir.",
      ],
    },
    {
      q: ["I only pay myself. What is different?", "Yalnızca kendime ödeme yapıyorum. Ne değişir?"],
      a: [
        "If you are a director, add yourself as an employee and tick [[employeeForms.form.isDirector]], so that National Insurance is worked out on the whole year.",
        "Direktörseniz kendinizi çalışan olarak ekleyip [[employeeForms.form.isDirector]] kutusunu işaretleyin; böylece National Insurance yılın tamamı üzerinden hesaplanır.",
      ],
    },
  ],
});

export const dashboard = defineTopic({
  id: "gs-dashboard",
  cat: "gs",
  tags: ["getting-started", "hmrc"],
  goTo: "dashboard",
  related: ["pay-run", "sub-paying", "sub-rejected"],
  title: ["The dashboard and the notification bell", "Ana sayfa ve bildirim zili"],
  summary: [
    "See what is due today: pay runs to do, HMRC's deadlines and its answers.",
    "Bugün ne yapmanız gerektiğini ve bildirimleri görün: bekleyen bordrolar, HMRC'nin son tarihleri ve yanıtları.",
  ],
  where: ["[[navigation.dashboard]]"],
  before: [
    [
      "A company shows among the pay runs to do once it has employees with a pay frequency.",
      "Bir şirket, ödeme sıklığı girilmiş çalışanları olduğunda bekleyen bordrolar arasında görünür.",
    ],
  ],
  steps: [
    {
      image: "gs-dashboard",
      title: ["Start the day on the dashboard", "Güne ana sayfada başlayın"],
      text: [
        "[[pendingPayrolls.title]] (1) has the most urgent company first; a card opens its payroll. Pay runs that are made, but not with HMRC yet, stand above the cards. [[newsUpdates.hmrcDates.title]] (2) has HMRC's next dates. [[activityFlow.title]] (3) shows who did what.",
        "[[pendingPayrolls.title]] (1) bölümünde en acil şirket en baştadır; karta tıklayınca bordrosu açılır. Hazırlanan, ama henüz HMRC'ye ulaşmayan bordrolar kartların üstündedir. [[newsUpdates.hmrcDates.title]] (2) HMRC'nin yaklaşan tarihlerini, [[activityFlow.title]] (3) ise kimin ne yaptığını gösterir.",
      ],
    },
    {
      image: "gs-bell",
      title: ["Open the bell", "Zili açın"],
      text: [
        "The bell is at the top of the menu, with the number of unread notifications. [[notifications.sections.work]] stand first, the most urgent at the top. Choose one to go to the screen that it is about. [[notifications.drawer.markAllRead]] (1) clears the number.",
        "Zil menünün en üstündedir ve okunmamış bildirim sayısını gösterir. [[notifications.sections.work]] en başta, en acil olanı en üsttedir. Bir bildirime tıklayınca ilgili ekran açılır. [[notifications.drawer.markAllRead]] (1) sayıyı sıfırlar.",
      ],
    },
    {
      kind: "done",
      title: ["You know what is due", "Sırada ne olduğunu biliyorsunuz"],
      text: [
        "Deal with a rejected or late FPS first, then with the pay runs that are due soonest.",
        "Önce reddedilen ya da geciken FPS'lerle, sonra günü en yakın bordrolarla ilgilenin.",
      ],
    },
  ],
  checksIntro: ["The bell tells you about these.", "Zil size şunları bildirir."],
  checks: [
    ["HMRC's answer to each FPS and EPS.", "HMRC'nin her FPS ve EPS'e verdiği yanıt."],
    [
      "An FPS, an EPS, a payment to HMRC or a year-end job that is due.",
      "Günü yaklaşan FPS, EPS, HMRC ödemesi ve yıl sonu işleri.",
    ],
    [
      "An employee whose NI letter must change with age, who needs a P45, or who is still on an emergency tax code.",
      "Yaşı nedeniyle NI harfi değişmesi gereken, P45 bekleyen ya da hâlâ acil durum vergi kodunda olan çalışanlar.",
    ],
  ],
  faq: [
    {
      q: ["What do I have to do by when?", "Neyi ne zamana kadar yapmalıyım?"],
      a: [
        "On or before each payday, send the FPS and give the payslips. By the 19th, send an EPS if there is something to report. Pay HMRC by the 22nd, each month or each quarter. The tax year ends on 5 April: make the last FPS the final one, and give the P60s by 31 May.",
        "En geç her ödeme gününde FPS'i gönderin ve maaş pusulalarını verin. Bildirilecek bir şey varsa EPS'i ayın 19'una kadar gönderin. HMRC'ye ayda bir ya da üç ayda bir, ayın 22'sine kadar ödeme yapın. Vergi yılı 5 Nisan'da biter: son FPS'i yılın son gönderimi olarak işaretleyin ve P60'ları 31 Mayıs'a kadar verin.",
      ],
    },
    {
      q: [
        "A company has left the list, but I haven't sent its FPS. Why?",
        "FPS'ini göndermediğim şirket listeden neden çıktı?",
      ],
      a: [
        "The list shows companies whose next pay run hasn't been made, also when its payday has passed. A run that is saved but not sent takes the company off it. The bell then names the run: choose it there, and send it from the company's payroll page.",
        "Listede, sıradaki bordrosu hazırlanmamış şirketler yer alır; ödeme günü geçmiş olanlar da kalır. Kaydedilip gönderilmemiş bir bordro ise şirketi listeden çıkarır. O zaman bordroyu zil gösterir: oradan seçip şirketin bordro sayfasından gönderin.",
      ],
    },
    {
      q: ["Why don't I see all of our companies?", "Neden bütün şirketlerimizi göremiyorum?"],
      a: [
        "A team member sees only the companies assigned to them. Ask the account owner.",
        "Ekip üyeleri yalnızca kendilerine atanan şirketleri görür. Hesap sahibine başvurun.",
      ],
    },
    {
      q: [
        "How do I switch off the pop-ups and sounds?",
        "Açılır bildirimleri ve sesleri nasıl kapatırım?",
      ],
      a: [
        "In [[navigation.settings]], on the [[settings.tabs.general]] tab, under [[settings.popUps.title]]. The bell and the chat still show everything.",
        "[[navigation.settings]] sayfasında, [[settings.tabs.general]] sekmesindeki [[settings.popUps.title]] bölümünden. Zil ve sohbet her şeyi göstermeye devam eder.",
      ],
    },
    {
      q: [
        "Does dismissing a notification settle the matter?",
        "Bildirimi kapatmak işi tamamlar mı?",
      ],
      a: [
        "No. [[notifications.drawer.dismiss]] only takes it off your list. The deadline still stands.",
        "Hayır. [[notifications.drawer.dismiss]] bildirimi yalnızca listenizden kaldırır. Son tarih değişmez.",
      ],
    },
  ],
});
