import { defineTopic, type TopicDraft } from "../../topic.ts";
import { ADD_EMPLOYEE, WHERE_ADD } from "../employees/steps.ts";

export const SOLE_TRADER: TopicDraft["faq"][number] = {
  q: [
    "Can a sole trader, who is self-employed, run a payroll?",
    "Şahıs işletmesi olan, kendi hesabına çalışan biri bordro yapabilir mi?",
  ],
  // Profits of a trade (ITTOIA 2005 s. 5), not earnings from an employment.
  a: [
    "Yes, for employees. Sole traders and partners aren't paid by it themselves: they pay tax on their profit with their own tax return. So don't add them as employees.",
    "Evet, çalışanları için. Şahıs işletmesinin sahibi ve ortaklığın (partnership) ortakları bordrodan ücret almaz; kârlarının vergisini kendi vergi beyannameleriyle öderler. Bu yüzden onları çalışan olarak eklemeyin.",
  ],
};

export const company = defineTopic({
  id: "gs-company",
  cat: "gs",
  tags: ["getting-started", "company", "hmrc"],
  goTo: "companies",
  related: ["gs-agent", "emp-import", "gs-mid-year", "pay-pensions"],
  title: ["Add a company and its HMRC references", "Şirket ekleme ve HMRC referansları"],
  summary: [
    "Set up a new client with the PAYE reference and the Accounts Office reference that every submission needs.",
    "Yeni müşteriyi, her gönderimde gereken PAYE ve Accounts Office referanslarıyla birlikte ekleyin.",
  ],
  where: ["[[navigation.companies]]", "[[companies.addNew.button]]"],
  before: [
    [
      "The employer's PAYE reference, such as 123/AB456, and Accounts Office reference, such as 123PA00012345. Both are on HMRC's registration letter.",
      "İşverenin PAYE referansı (örneğin 123/AB456) ve Accounts Office referansı (örneğin 123PA00012345). İkisi de HMRC'nin kayıt mektubunda yazar.",
    ],
    [
      "If there is a workplace pension: its tax relief method, from the provider.",
      "İş yeri emeklilik planı varsa, sağlayıcıdan öğreneceğiniz vergi indirimi yöntemi.",
    ],
  ],
  steps: [
    {
      image: "gs-company-new",
      title: ["Start the company", "Şirketi oluşturmaya başlayın"],
      text: [
        "Open [[navigation.companies]] and choose [[companies.addNew.button]] (1). Choose the type of business, then enter its name.",
        "[[navigation.companies]] sayfasında [[companies.addNew.button]] (1) düğmesine tıklayın. İşletme türünü seçin, ardından adını girin.",
      ],
      tip: [
        "[[companiesPage.importExport]] (2) adds many companies at once from a CSV or Excel file.",
        "[[companiesPage.importExport]] (2) ile CSV ya da Excel dosyasından birçok şirketi bir seferde ekleyebilirsiniz.",
      ],
    },
    {
      image: "gs-company-references",
      title: ["Enter the references", "Referansları girin"],
      text: [
        "The three digits before the slash are the [[importWizard.companyFields.payeReference1]] (1), and the rest is the [[importWizard.companyFields.payeReference2]] (2). Add the [[importWizard.companyFields.accountOfficeReference]] (3). On the last step enter the address and choose [[createCompanyModal.finish]].",
        "Eğik çizgiden önceki üç rakamı [[importWizard.companyFields.payeReference1]] (1), kalanını [[importWizard.companyFields.payeReference2]] (2) alanına yazın. [[importWizard.companyFields.accountOfficeReference]] (3) alanını doldurun. Son adımda adresi girip [[createCompanyModal.finish]] düğmesine tıklayın.",
      ],
    },
    {
      image: "gs-company-pension",
      title: ["Choose the pension's relief method", "Emeklilikte vergi indirimi yöntemini seçin"],
      text: [
        "If anybody is in a workplace pension, open the menu on the company's card and choose [[companyCard.buttons.settings]]. Choose the [[pensionScheme.method]] (1), then [[pensionScheme.save]] (2).",
        "İş yeri emeklilik planına üye çalışan varsa şirket kartının menüsünden [[companyCard.buttons.settings]] bölümünü açın. [[pensionScheme.method]] (1) seçimini yapıp [[pensionScheme.save]] (2) düğmesine tıklayın.",
      ],
      tip: [
        "The same window has the company's [[numbering.title]] and [[companySettingsModal.tabs.holiday]].",
        "Şirketin [[numbering.title]] ve [[companySettingsModal.tabs.holiday]] ayarları da aynı pencerededir.",
      ],
    },
    {
      kind: "done",
      title: ["The company is ready for its employees", "Şirket, çalışanları için hazır"],
      text: [
        "Add them with [[companyCard.buttons.employeeList]] on its card.",
        "Çalışanları kartındaki [[companyCard.buttons.employeeList]] düğmesiyle ekleyin.",
      ],
    },
  ],
  checks: [
    [
      "Each reference must have HMRC's form. Only HMRC can tell whether it belongs to this employer.",
      "Her referans HMRC'nin biçimine uymalıdır. Referansın bu işverene ait olup olmadığını yalnızca HMRC bilir.",
    ],
    [
      "A UTR must have ten digits and a matching check digit.",
      "UTR on haneli olmalı ve kontrol hanesi tutmalıdır.",
    ],
  ],
  faq: [
    {
      q: ["Can I add the references later?", "Referansları sonradan ekleyebilir miyim?"],
      a: [
        "Yes, with [[companyCard.buttons.edit]] in the card's menu. They are needed before the first submission to HMRC.",
        "Evet, kartın menüsündeki [[companyCard.buttons.edit]] ile. HMRC'ye ilk gönderimden önce girilmiş olmaları gerekir.",
      ],
    },
    SOLE_TRADER,
    {
      q: ["Why is the UTR refused?", "UTR neden kabul edilmiyor?"],
      a: [
        "Its check digit doesn't match, so a digit is mistyped. Compare it with a letter from HMRC, or leave it empty.",
        "Kontrol hanesi tutmuyor; yani bir rakam yanlış yazılmış. HMRC'den gelen bir mektupla karşılaştırın ya da alanı boş bırakın.",
      ],
    },
    {
      q: ["Why can't I change the relief method?", "İndirim yöntemini neden değiştiremiyorum?"],
      a: [
        "Only the account owner can. Until a method is set, a pay run with pension contributions is refused.",
        "Bunu yalnızca hesap sahibi yapabilir. Yöntem seçilene kadar emeklilik katkı payı içeren bordro reddedilir.",
      ],
    },
    {
      q: [
        "A client has left. Can I delete the company?",
        "Müşteri ayrıldı. Şirketi silebilir miyim?",
      ],
      a: [
        "No, because HMRC may still ask for its records. Choose [[companyCard.buttons.details]] in the card's menu, then [[companyDetails.companyStatus.inactive]]. The company moves to [[companies.status.inactive]] and can be reactivated. First send HMRC every pay run that it doesn't have: nothing reminds you of them afterwards.",
        "Hayır, çünkü HMRC kayıtlarını sonradan isteyebilir. Kartın menüsünden [[companyCard.buttons.details]], ardından [[companyDetails.companyStatus.inactive]] seçin. Şirket [[companies.status.inactive]] listesine geçer ve yeniden etkinleştirilebilir. HMRC'de olmayan bordroları önce gönderin: sonrasında hatırlatma gelmez.",
      ],
    },
  ],
});

export const agent = defineTopic({
  id: "gs-agent",
  cat: "gs",
  tags: ["getting-started", "account", "settings", "hmrc"],
  goTo: "settings",
  related: ["gs-bureau", "sub-fps", "set-transfers"],
  title: ["Enter your agent details", "Büro bilgilerinizi girme"],
  summary: [
    "Your firm's name, HMRC agent ID and address go with every submission that you make for a client.",
    "Firmanızın adı, HMRC agent ID ve adresi, müşteri adına yaptığınız her gönderimle birlikte gider.",
  ],
  where: ["[[navigation.settings]]", "[[settings.tabs.general]]", "[[settings.profile.agent]]"],
  before: [
    [
      "The PAYE agent code that HMRC gave your firm, such as HR1234.",
      "HMRC'nin firmanıza verdiği PAYE agent ID'si (örneğin HR1234).",
    ],
    ["Sign in as the account owner.", "Hesap sahibi olarak giriş yapın."],
  ],
  steps: [
    {
      image: "gs-agent-details",
      title: ["Fill in the details", "Bilgileri doldurun"],
      text: [
        "Open [[navigation.settings]]. Under [[settings.profile.agent]] enter the [[settings.profile.agentName]] (1), the [[settings.profile.agentId]] (2) and your firm's address. Choose [[settings.profile.save]] (3).",
        "[[navigation.settings]] sayfasında [[settings.profile.agent]] altında [[settings.profile.agentName]] (1) ve [[settings.profile.agentId]] (2) alanlarını ve firmanızın adresini girin. [[settings.profile.save]] (3) düğmesine tıklayın.",
      ],
    },
    {
      kind: "done",
      title: ["They apply to all your clients", "Bilgiler bütün müşterileriniz için geçerli"],
      text: [
        "You enter them once. Every FPS and EPS that you send for a client from now on names you as the agent.",
        "Bir kez girmeniz yeterlidir. Bundan sonra müşteri adına gönderdiğiniz her FPS ve EPS'te büro olarak siz görünürsünüz.",
      ],
    },
  ],
  checks: [
    [
      "The agent ID may have up to 35 letters, digits, spaces and a few marks; the postcode up to 8 characters.",
      "HMRC agent ID en fazla 35 harf, rakam, boşluk ve birkaç işaretten; posta kodu en fazla 8 karakterden oluşabilir.",
    ],
    [
      "A long address is fitted into HMRC's four lines.",
      "Uzun adres HMRC'nin dört satırına sığdırılır.",
    ],
  ],
  faq: [
    {
      q: ["Why don't I see these fields?", "Bu alanları neden göremiyorum?"],
      a: [
        "Only the owner of an agent's account has them. An employer's account and a team member don't.",
        "Bu alanlar yalnızca büro hesabının sahibinde bulunur. İşveren hesabında ve ekip üyelerinde yoktur.",
      ],
    },
    {
      q: [
        "Is the agent code on the same page my HMRC agent ID?",
        "Aynı sayfadaki büro kodu HMRC'nin verdiği kod mu?",
      ],
      a: [
        "No. [[settings.companyTransfer.agentCode.title]] is Quorvex's own: another agent enters it to transfer a company to you.",
        "Hayır. [[settings.companyTransfer.agentCode.title]] Quorvex'e özeldir; başka bir büro size şirket devrederken bu kodu girer.",
      ],
    },
    {
      q: ["Why is the Gateway password empty?", "Gateway şifresi neden boş görünüyor?"],
      a: [
        "A stored password is never shown again. Leave the field empty to keep it.",
        "Kaydedilen şifre bir daha gösterilmez. Aynı kalması için alanı boş bırakın.",
      ],
    },
  ],
});

export const midYear = defineTopic({
  id: "gs-mid-year",
  cat: "gs",
  tags: ["getting-started", "mid-year", "employees"],
  goTo: "employees",
  related: ["emp-import", "emp-payroll-id", "gs-company", "pay-run"],
  title: ["Move from other software mid-year", "Yıl ortasında başka yazılımdan geçiş"],
  summary: [
    "Bring each employee's payroll ID and opening figures, so that tax carries on and HMRC sees the same employment.",
    "Her çalışanın bordro numarasını ve devreden toplamlarını getirin; vergi kaldığı yerden sürsün, HMRC aynı istihdamı görsün.",
  ],
  where: [...WHERE_ADD, "[[starterInfo.sources.existing]]"],
  before: [
    ["Send the last FPS from the old software first.", "Önce eski yazılımdan son FPS'i gönderin."],
    [
      "From its year-to-date report or P11, for each person: payroll ID, tax code, NI letter, taxable pay, tax, NI earnings by band, NICs, and any loan, pension and statutory amounts.",
      "Eski yazılımın yıl içi raporundan ya da P11'den her çalışan için: bordro numarası, vergi kodu, NI harfi, vergiye tabi ücret, vergi, dilimlere göre NI kazancı, NIC ve varsa kredi, emeklilik ve yasal ödeme tutarları.",
    ],
  ],
  steps: [
    {
      ...ADD_EMPLOYEE,
      tip: [
        "On the next step enter the real [[employeeForms.fields.dateStarted]] of the job, not the day of your move.",
        "Sonraki adımda [[employeeForms.fields.dateStarted]] olarak geçiş gününü değil, işe gerçek giriş tarihini yazın.",
      ],
    },
    {
      image: "gs-mid-year-existing",
      title: ["Keep the ID and the tax code", "ID'yi ve vergi kodunu koruyun"],
      text: [
        "On the step [[starterInfo.stepTitle]] choose [[starterInfo.sources.existing]] (1). Enter the [[employeeForms.fields.payrollId]] (2) exactly as the old software sent it, and the current [[employeeForms.fields.taxCode]] (3).",
        "[[starterInfo.stepTitle]] adımında [[starterInfo.sources.existing]] (1) seçin. [[employeeForms.fields.payrollId]] (2) alanına eski yazılımın gönderdiği ID'yi aynen, [[employeeForms.fields.taxCode]] (3) alanına güncel kodu yazın.",
      ],
    },
    {
      image: "gs-mid-year-figures",
      title: ["Enter the year so far", "Yıl içi rakamları girin"],
      text: [
        "Tick [[starterInfo.opening.enter]]. Enter the [[starterInfo.opening.lastPayDate]] (1), the [[starterInfo.opening.fields.taxablePay]] (2) and tax, and the National Insurance figures (3). The rest is under [[starterInfo.opening.more]]. Then enter the pay and choose [[createEmployeeModal.finish]].",
        "[[starterInfo.opening.enter]] kutusunu işaretleyin. [[starterInfo.opening.lastPayDate]] (1), [[starterInfo.opening.fields.taxablePay]] (2), vergi ve National Insurance rakamlarını (3) girin. Diğerleri [[starterInfo.opening.more]] altındadır. Sonra ücreti girip [[createEmployeeModal.finish]] düğmesine tıklayın.",
      ],
      branches: [
        {
          title: ["If the NI letter changed this year", "NI harfi bu yıl değiştiyse"],
          text: [
            "Choose [[starterInfo.opening.addEarlier]] and enter the figures of each letter separately.",
            "[[starterInfo.opening.addEarlier]] düğmesine tıklayıp her harfin rakamlarını ayrı girin.",
          ],
        },
        {
          title: [
            "If the employee had an earlier job this tax year",
            "Çalışanın bu vergi yılında daha önce başka bir işi varsa",
          ],
          text: [
            "Enter the pay and tax of the P45 from that job, too: [[starterInfo.opening.earlierJob.payToDate]] and [[starterInfo.opening.earlierJob.taxToDate]].",
            "O işin P45'indeki ücreti ve vergiyi de girin: [[starterInfo.opening.earlierJob.payToDate]] ve [[starterInfo.opening.earlierJob.taxToDate]].",
          ],
        },
      ],
    },
    {
      kind: "done",
      title: ["The first pay run carries on from there", "İlk bordro kaldığı yerden devam eder"],
      text: [
        "Its FPS reports no new start, and its year-to-date figures include what you entered. Check every figure before that run.",
        "Bu bordronun FPS'i işe giriş bildirmez; yıl içi toplamlarında girdiğiniz rakamlar da yer alır. İlk bordrodan önce her rakamı kontrol edin.",
      ],
    },
  ],
  checks: [
    [
      "The NI bands can't add up to more than the gross earnings.",
      "NI dilimlerinin toplamı brüt kazancı aşamaz.",
    ],
    [
      "Loan deductions and earnings at the LEL must be whole pounds.",
      "Kredi kesintileri ve LEL kazancı tam sterlin olmalıdır.",
    ],
    [
      "The first pay run names tax and NICs that don't fit the earnings. Correct them before you send it.",
      "İlk bordro, kazançla uyuşmayan vergiyi ve NIC'yi gösterir. Göndermeden önce düzeltin.",
    ],
    [
      "A period that the old software has paid can't be paid again here.",
      "Eski yazılımın ödediği dönem burada yeniden ödenemez.",
    ],
    [
      "Court orders, staff loans and other deductions don't come with the figures. Enter them in the first pay run.",
      "Mahkeme kararıyla kesintiler, personel borçları ve diğer kesintiler rakamlarla birlikte gelmez. Bunları ilk bordroya girin.",
    ],
  ],
  faq: [
    {
      q: ["I am moving on 6 April. Do I need figures?", "6 Nisan'da geçiyorum. Rakam gerekir mi?"],
      a: [
        "No. Choose [[starterInfo.sources.existing]] with the old payroll ID, and leave the boxes unticked. If somebody is on statutory leave, open the leave and enter the last day already paid in [[statutoryHmrc.paidBefore]].",
        "Hayır. Eski bordro numarasıyla [[starterInfo.sources.existing]] seçin ve kutuları işaretlemeyin. Yasal izinde olan biri varsa izin kaydını açıp ödenen son günü [[statutoryHmrc.paidBefore]] alanına girin.",
      ],
    },
    {
      q: ["What if I leave the opening figures out?", "Devreden toplamları girmezsem ne olur?"],
      // `resolveTaxBasis` in packages/rules/src/paye/taxBasis.ts.
      a: [
        "An employee who moves here after the first pay period of the tax year is then taxed on Week 1 or Month 1: each payment by itself. But if the job began this tax year and its first pay period was paid here, the second payment uses the year's figures and can refund tax. If this job has paid nothing since 6 April, there are no figures to enter: tick [[starterInfo.opening.noEarlierPay]].",
        "Vergi yılının ilk ödeme döneminden sonra buraya geçen çalışan o zaman Week 1 ya da Month 1 esasına göre vergilendirilir: her ödeme tek başına hesaplanır. Ancak iş bu vergi yılında başladıysa ve ilk ödeme dönemi buradan ödendiyse ikinci ödemede yıl içi toplamlar kullanılır ve vergi iadesi çıkabilir. Bu iş için 6 Nisan'dan beri hiç ödeme yapılmadıysa girilecek tutar yoktur: [[starterInfo.opening.noEarlierPay]] kutusunu işaretleyin.",
      ],
    },
    {
      q: ["Can I correct the opening figures?", "Devreden toplamları düzeltebilir miyim?"],
      a: [
        "Yes, until the employee is paid here in this tax year. Edit the employee and open [[starterInfo.title]] on the step [[createEmployeeModal.steps.accounting]]. If a pay run already uses the figures, but HMRC has accepted none yet, choose [[again.make]] for it on the [[payroll.title]] page and close it. Then correct the figures, and choose [[again.continue]]. Otherwise they stay: after the year's last payday, send HMRC the right totals with other RTI software (HMRC has a free one).",
        "Evet, çalışana bu vergi yılında buradan ödeme yapılana kadar. Çalışanı düzenleyip [[createEmployeeModal.steps.accounting]] adımında [[starterInfo.title]] bölümünü açın. Toplamları kullanan bir bordro varsa ama HMRC henüz hiçbirini kabul etmediyse [[payroll.title]] sayfasında o bordro için [[again.make]] seçip kapatın. Sonra toplamları düzeltip [[again.continue]] seçin. Aksi halde toplamlar kalır: yılın son ödeme gününden sonra doğru toplamları başka bir RTI yazılımıyla HMRC'ye gönderin (HMRC'nin ücretsiz bir yazılımı var).",
      ],
    },
    {
      q: [
        "The pay run says that the previous software has paid this period.",
        "Bordro, bu dönemi önceki yazılımın ödediğini söylüyor.",
      ],
      a: [
        "Choose a payment date in a later period, or correct the [[starterInfo.opening.lastPayDate]] if it is wrong.",
        "Sonraki dönemden bir ödeme tarihi seçin; [[starterInfo.opening.lastPayDate]] yanlışsa düzeltin.",
      ],
    },
    {
      q: ["I can't find the old payroll ID.", "Eski bordro numarasını bulamıyorum."],
      a: [
        "Enter a new one. Before the first FPS, open [[payrollId.title]] and choose [[payrollId.modes.unknownPrevious.title]], so that HMRC is told of the change.",
        "Yeni bir ID girin. İlk FPS'ten önce [[payrollId.title]] penceresinde [[payrollId.modes.unknownPrevious.title]] seçin; böylece değişiklik HMRC'ye bildirilir.",
      ],
    },
  ],
});
