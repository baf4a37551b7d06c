import { defineTopic } from "../../topic.ts";
import { EDIT_EMPLOYEE, WHERE_EDIT } from "./steps.ts";

const WHERE_ACCOUNTING = [...WHERE_EDIT, "[[createEmployeeModal.steps.accounting]]"];

export const details = defineTopic({
  id: "emp-details",
  cat: "emp",
  tags: ["employees"],
  goTo: "employees",
  related: ["emp-tax-code", "emp-frequency", "emp-payroll-id"],
  title: [
    "Change an employee's pay, name or address",
    "Çalışanın maaşını, adını ya da adresini değiştirme",
  ],
  summary: [
    "Give a pay rise, or correct an employee's details: job title, email, NI number and the rest.",
    "Zam yapın ya da çalışanın bilgilerini düzeltin: unvan, e-posta, NI numarası ve diğerleri.",
  ],
  where: WHERE_EDIT,
  before: [
    [
      "Change the pay after the last payday at the old rate: the next pay run uses it.",
      "Maaşı, eski ücretle yapılan son ödemeden sonra değiştirin: sonraki bordro yeni maaşı kullanır.",
    ],
  ],
  steps: [
    EDIT_EMPLOYEE,
    {
      image: "emp-terms",
      title: ["Change what is different", "Değişen bilgileri girin"],
      text: [
        "The name, address and email are on the step [[createEmployeeModal.steps.information]]. The salary or the hourly rate is on [[createEmployeeModal.steps.terms]]. Choose [[createEmployeeModal.finish]] (3).",
        "Ad, adres ve e-posta [[createEmployeeModal.steps.information]] adımındadır. Maaş ya da saatlik ücret [[createEmployeeModal.steps.terms]] adımındadır. [[createEmployeeModal.finish]] (3) düğmesine tıklayın.",
      ],
    },
    {
      kind: "done",
      title: ["The next pay run uses it", "Sonraki bordro yeni bilgileri kullanır"],
      text: [
        "HMRC gets a new name or address with the next FPS. Pay runs that HMRC has accepted stay as they are.",
        "Yeni ad ya da adres HMRC'ye sonraki FPS'le gider. HMRC'nin kabul ettiği bordrolar değişmez.",
      ],
    },
  ],
  checks: [
    [
      "A pay run that HMRC doesn't have yet keeps the old pay, and the [[payroll.title]] page says so. If the new pay counts for that payday already, choose [[again.make]] there.",
      "HMRC'de henüz olmayan bordroda eski ücret kalır; [[payroll.title]] sayfası bunu belirtir. Yeni ücret o ödeme günü için de geçerliyse orada [[again.make]] seçin.",
    ],
    [
      "The data check warns of an hourly rate below the minimum wage, and the review of a pay run warns of one that you typed there. Neither looks at salaries.",
      "Veri kontrolü asgari ücretin altındaki saat ücreti için, bordronun son adımı da orada elle yazdığınız saat ücreti için uyarır. İkisi de maaşlara bakmaz.",
    ],
  ],
  faq: [
    {
      q: [
        "What if the rise begins in the middle of a pay period?",
        "Zam bir ödeme döneminin ortasında başlıyorsa ne yapmalıyım?",
      ],
      a: [
        "The pay run takes the new salary for the whole period, and names the employee before you send it. Correct that payment's salary in the run.",
        "Bordro yeni maaşı dönemin tamamı için alır ve göndermeden önce çalışanın adını gösterir. O ödemenin maaşını bordroda düzeltin.",
      ],
    },
    {
      q: ["Do pensioners pay National Insurance?", "Emekliler National Insurance öder mi?"],
      // Social Security Contributions and Benefits Act 1992, s. 6(3).
      a: [
        "No. There is none on a pension, and none on their wages from State Pension age on. An employer still pays it for staff over State Pension age. With proof of their age, change the [[employeeForms.fields.nicCategory]] to C.",
        "Hayır. Emekli maaşından ve State Pension yaşından sonraki ücretten NI kesilmez. İşveren, bu yaşı geçen çalışanları için ödemeye devam eder. Yaş belgesi varsa [[employeeForms.fields.nicCategory]] alanında C seçin.",
      ],
    },
  ],
});

export const taxCode = defineTopic({
  id: "emp-tax-code",
  cat: "emp",
  tags: ["tax-code", "employees", "hmrc"],
  goTo: "employees",
  related: ["emp-starter-no-p45", "ye-new-year", "sub-mistake"],
  title: ["Change a tax code", "Vergi kodunu değiştirme"],
  summary: [
    "Enter the code from HMRC's notice in time for the first payday that it is for, or find out why somebody pays too much tax. A P9 is for the new tax year.",
    "HMRC yazısındaki kodu, geçerli olduğu ilk ödeme gününden hemen önce girin ya da bir çalışanın vergisinin neden yüksek olduğunu öğrenin. P9 yeni vergi yılı içindir.",
  ],
  where: WHERE_ACCOUNTING,
  before: [
    [
      "HMRC's notice, with the code and the date from which it applies. The code is used as soon as you save it, so don't enter it early.",
      "Kodu ve geçerlilik tarihini gösteren HMRC yazısı. Kod kaydedildiği anda kullanılmaya başlar; bu yüzden erken girmeyin.",
    ],
  ],
  steps: [
    EDIT_EMPLOYEE,
    {
      image: "emp-tax-code",
      title: ["Enter the code and its basis", "Kodu ve esasını girin"],
      text: [
        "On the step [[createEmployeeModal.steps.accounting]] enter the [[employeeForms.fields.taxCode]] (1), with its S or C if it has one. A new code unticks [[employeeForms.fields.basisNonCumulative]] (2): tick it only if the notice says W1, M1 or X. Choose [[createEmployeeModal.finish]] (3).",
        "[[createEmployeeModal.steps.accounting]] adımında [[employeeForms.fields.taxCode]] (1) alanına kodu, varsa S ya da C harfiyle birlikte yazın. Yeni kod yazılınca [[employeeForms.fields.basisNonCumulative]] (2) işareti kalkar: yalnızca yazıda W1, M1 ya da X varsa yeniden işaretleyin. [[createEmployeeModal.finish]] (3) düğmesine tıklayın.",
      ],
    },
    {
      kind: "done",
      title: ["The next pay run uses the new code", "Sonraki bordro yeni kodu kullanır"],
      text: [
        "Its FPS reports the code. Payments that were already made stay as they are.",
        "Kod o bordronun FPS'iyle bildirilir. Daha önce yapılmış ödemeler değişmez.",
      ],
    },
  ],
  checks: [
    [
      "Only a code in HMRC's form is accepted. The line under the field shows how it will be saved.",
      "Yalnızca HMRC'nin biçimine uyan kod kabul edilir. Alanın altındaki satır kodun nasıl kaydedileceğini gösterir.",
    ],
    [
      "A week 1 / month 1 basis ends with its tax year. From 6 April the code is cumulative, unless a new notice says W1, M1 or X.",
      "Week 1 / month 1 esası vergi yılıyla birlikte biter. Yeni bir yazıda W1, M1 ya da X yoksa kod 6 Nisan'dan itibaren kümülatiftir.",
    ],
    [
      "You are warned when the code's S or C doesn't match the [[employeeForms.fields.taxRegime]].",
      "Koddaki S ya da C harfi [[employeeForms.fields.taxRegime]] ile uyuşmuyorsa uyarılırsınız.",
    ],
  ],
  faq: [
    {
      q: [
        "An employee asks: why is my tax so high, and what can I do?",
        "Bir çalışan soruyor: Neden bu kadar çok vergi ödüyorum, ne yapabilirim?",
      ],
      // GOV.UK, "Tax codes: If you think your tax code is wrong", and "Tax overpayments and underpayments".
      a: [
        "Check that the record has the code of HMRC's last notice. If it does, only HMRC can change it, and the employee has to ask: in the personal tax account on GOV.UK, or by phone. This is also the way out of an emergency code. HMRC then sends you the new code. Once you have entered it, the next pay gives back the tax that was too much. If the notice says W1, M1 or X, HMRC pays it back after the tax year.",
        "Kayıttaki kodun HMRC'nin son yazısındaki kod olduğunu kontrol edin. Öyleyse kodu yalnızca HMRC değiştirebilir; bunu çalışanın kendisi ister: GOV.UK'deki personal tax account üzerinden ya da telefonla. Acil durum kodundan çıkmanın yolu da budur. HMRC size yeni kodu gönderir. Kodu girdikten sonraki ilk ödemede fazla kesilen vergi iade edilir. Yazıda W1, M1 ya da X varsa fazla vergiyi HMRC, vergi yılı bittikten sonra iade eder.",
      ],
    },
    {
      q: ["What does a code such as 1257L mean?", "1257L gibi bir kod ne demek?"],
      // GOV.UK, "Tax codes: What your tax code means".
      a: [
        "The number is the year's tax-free pay without its last digit: 1257L stands for £12,570. 0T has no tax-free pay. BR, D0 and D1 tax all pay at one rate, often in a second job. A K code adds to the pay that is taxed. W1, M1 or X means that each payday is taxed by itself. An S stands for Scotland, and a C for Wales.",
        "Sayı, yıllık vergiden muaf ücretin son rakamı atılmış halidir: 1257L, £12,570 demektir. 0T kodunda vergiden muaf tutar yoktur. BR, D0 ve D1 bütün ücrete tek oran uygular; çoğunlukla ikinci işlerde kullanılır. K kodu vergilendirilen ücrete ekleme yapar. W1, M1 ya da X, her ödemenin tek başına vergilendirildiğini gösterir. S İskoçya'yı, C Galler'i belirtir.",
      ],
    },
    {
      q: ["Why is the tax in a pay run negative?", "Bordroda vergi neden eksi?"],
      a: [
        "It is a refund. Most codes look at the whole year's pay, and this person has paid more tax so far than is due, perhaps in another job. The net pay includes it, and you owe HMRC that much less. If this pay is much lower than usual, check the hours or the salary first.",
        "Bu bir vergi iadesidir. Çoğu kod yılın toplam ücretine bakar; çalışan şimdiye kadar, belki başka bir işte, gerekenden fazla vergi ödemiştir. İade net ücrete dahildir; HMRC'ye borcunuz da o kadar azalır. Ücret her zamankinden çok düşükse önce saatleri ya da maaşı kontrol edin.",
      ],
    },
    {
      q: ["The notice shows previous pay and tax.", "Yazıda önceki ücret ve vergi gösteriliyor."],
      a: [
        "Enter them too, or the employee gets too much tax back. On the same step choose [[starterInfo.edit]], then [[starterInfo.sources.p45]]. Enter the new code and the notice's figures. As the [[starterInfo.p45.leavingDate]], enter the employee's first day here. For somebody who joined before 6 April, or who is an [[starterInfo.sources.existing]] already, enter the figures under [[starterInfo.sources.existing]] instead.",
        "Onları da girin; yoksa çalışana fazla vergi iade edilir. Aynı adımda [[starterInfo.edit]] düğmesine tıklayıp [[starterInfo.sources.p45]] seçin. Yeni kodu ve yazıdaki tutarları girin. [[starterInfo.p45.leavingDate]] alanına çalışanın buradaki ilk gününü yazın. Çalışan 6 Nisan'dan önce başladıysa ya da [[starterInfo.sources.existing]] zaten seçiliyse tutarları P45 yerine [[starterInfo.sources.existing]] altına girin.",
      ],
    },
    {
      q: [
        "An employee hasn't been paid since 6 April. Why is the tax on Week 1 or Month 1?",
        "Çalışana 6 Nisan'dan beri ödeme yapılmadı. Vergisi neden Week 1 ya da Month 1 esasına göre?",
      ],
      // `resolveTaxBasis` in packages/rules/src/paye/taxBasis.ts.
      a: [
        "Quorvex doesn't know whether this job was paid elsewhere. If it wasn't, choose [[starterInfo.edit]] on the same step, then [[starterInfo.sources.existing]], and tick [[starterInfo.opening.noEarlierPay]]. The next payment then gives back the tax that was too much.",
        "Quorvex, bu iş için başka yerden ödeme yapılıp yapılmadığını bilmiyor. Yapılmadıysa aynı adımda [[starterInfo.edit]] düğmesine tıklayın, [[starterInfo.sources.existing]] seçip [[starterInfo.opening.noEarlierPay]] kutusunu işaretleyin. Fazla kesilen vergi sonraki ödemede iade edilir.",
      ],
    },
    {
      q: [
        "The employee has moved to Scotland or Wales.",
        "Çalışan İskoçya'ya ya da Galler'e taşındı.",
      ],
      // GOV.UK, "Income Tax in Scotland" and "Income Tax in Wales".
      a: [
        "The employee tells HMRC the new address, and HMRC sends you the new code. Change the address here too, but wait for the code: only its S or C changes the tax.",
        "Çalışan yeni adresini HMRC'ye kendisi bildirir, HMRC de size yeni kodu gönderir. Adresi burada da değiştirin, ama kodu bekleyin: vergiyi yalnızca koddaki S ya da C harfi değiştirir.",
      ],
    },
    {
      q: ["Why is the code refused?", "Kod neden kabul edilmiyor?"],
      a: [
        "Look for the letter O in place of a zero, as in 0T. In a K code the K comes before the number. The highest D code is D1, or SD3 in Scotland.",
        "0T'deki gibi sıfır yerine O harfi yazılmış olabilir. K kodunda K harfi sayıdan önce gelir. En yüksek D kodu D1, İskoçya'da SD3'tür.",
      ],
    },
  ],
});

export const studentLoan = defineTopic({
  id: "emp-student-loan",
  cat: "emp",
  tags: ["employees", "hmrc"],
  goTo: "employees",
  related: ["emp-starter-p45", "emp-ir35", "set-calculators"],
  title: ["Start or stop a student loan", "Öğrenim kredisi kesintisini başlatma ve durdurma"],
  summary: [
    "Deduct student and postgraduate loan repayments when HMRC, a P45 or a checklist tells you to.",
    "HMRC yazısı, P45 ya da checklist gerektirdiğinde öğrenim ve lisansüstü kredisi kesintisi yapın.",
  ],
  where: [...WHERE_EDIT, "[[createEmployeeModal.steps.terms]]"],
  before: [
    [
      "HMRC's start notice (SL1 or PGL1) or stop notice (SL2 or PGL2). Make the change for the first payday after the date on it.",
      "HMRC'nin başlatma (SL1, PGL1) ya da durdurma (SL2, PGL2) yazısı. Değişikliği, yazıdaki tarihten sonraki ilk ödeme günü için yapın.",
    ],
  ],
  steps: [
    EDIT_EMPLOYEE,
    {
      image: "emp-student-loan",
      title: ["Set the loans", "Kredileri ayarlayın"],
      text: [
        "On the step [[createEmployeeModal.steps.terms]] set [[employeeForms.fields.studentLoan]] (1) to [[common.yes]] and choose the [[employeeForms.fields.studentLoanPlan]] (2). For a postgraduate loan, tick its box (3). Choose [[createEmployeeModal.finish]].",
        "[[createEmployeeModal.steps.terms]] adımında [[employeeForms.fields.studentLoan]] (1) alanını [[common.yes]] yapıp [[employeeForms.fields.studentLoanPlan]] (2) seçin. Lisansüstü kredisi için kutusunu (3) işaretleyin. [[createEmployeeModal.finish]] düğmesine tıklayın.",
      ],
      branches: [
        {
          title: ["To stop the deductions", "Kesintiyi durdurmak için"],
          text: [
            "Set the field to [[common.no]], or untick the box.",
            "Alanı [[common.no]] yapın ya da kutunun işaretini kaldırın.",
          ],
        },
      ],
    },
    {
      kind: "done",
      title: ["The next pay run deducts it", "Kesinti sonraki bordroda yapılır"],
      text: [
        "The amount is on the payslip and the FPS, and you pay it to HMRC with the tax.",
        "Tutar maaş pusulasında ve FPS'te yer alır; HMRC'ye vergiyle birlikte ödersiniz.",
      ],
    },
  ],
  checks: [
    [
      "The plan's threshold for the tax year and the pay frequency is applied, and the deduction is in whole pounds.",
      "Planın o vergi yılına ve ödeme sıklığına ait eşiği uygulanır; kesinti tam sterlindir.",
    ],
    [
      "Nothing is deducted from an off-payroll worker, or from somebody who isn't liable to UK National Insurance.",
      "Off-payroll çalışandan ve Birleşik Krallık'ta National Insurance yükümlülüğü olmayandan kesinti yapılmaz.",
    ],
  ],
  faq: [
    {
      q: ["The employee doesn't know the plan.", "Çalışan hangi planda olduğunu bilmiyor."],
      a: [
        "Choose [[employeeForms.form.planUnknown]]. HMRC's default plan is used, and the data check reminds you until you choose one.",
        "[[employeeForms.form.planUnknown]] seçin. HMRC'nin varsayılan planı kullanılır; siz planı seçene kadar veri kontrolü hatırlatır.",
      ],
    },
    {
      q: [
        "A student has a loan and is still studying. What do I choose?",
        "Öğrencinin kredisi var, ama hâlâ okuyor. Ne seçmeliyim?",
      ],
      // GOV.UK, "Repaying your student loan: When you start repaying", and HMRC's starter checklist.
      a: [
        "[[common.no]], unless the P45, the starter checklist or HMRC's notice says that the loan is being repaid. Repayments usually begin in the April after the course, and HMRC then sends you a start notice.",
        "[[common.no]]; P45, starter checklist ya da HMRC yazısı kredinin geri ödendiğini belirtmiyorsa. Geri ödeme genellikle okul bittikten sonraki nisan ayında başlar; HMRC o zaman size başlatma yazısı gönderir.",
      ],
    },
    {
      q: ["Why was nothing deducted?", "Neden kesinti yapılmadı?"],
      a: [
        "Usually the period's pay is under the plan's threshold. Try the figures in the student loan calculator under [[navigation.tools]].",
        "Çoğunlukla dönemin ücreti planın eşiğinin altındadır. Rakamları [[navigation.tools]] sayfasındaki öğrenim kredisi hesaplayıcısında deneyin.",
      ],
    },
    {
      q: ["Can somebody repay both kinds of loan?", "İki kredi türü birlikte ödenebilir mi?"],
      a: [
        "Yes. One student loan plan and a postgraduate loan are worked out separately and deducted together.",
        "Evet. Bir öğrenim kredisi planı ile lisansüstü kredisi ayrı ayrı hesaplanır ve birlikte kesilir.",
      ],
    },
  ],
});

export const payFrequency = defineTopic({
  id: "emp-frequency",
  cat: "emp",
  tags: ["pay-frequency", "mid-year", "employees"],
  goTo: "employees",
  related: ["pay-run", "pay-missed", "pay-benefits"],
  title: ["Change the pay frequency", "Ödeme sıklığını değiştirme"],
  summary: [
    "Move an employee from weekly to monthly pay, or between any two frequencies, on the same record.",
    "Çalışanı aynı kayıt üzerinde haftalıktan aylığa ya da başka bir sıklığa geçirin.",
  ],
  where: [...WHERE_ACCOUNTING, "[[editEmployeeModal.change]]"],
  before: [
    [
      "Make the last pay run at the old frequency first.",
      "Önce eski sıklıktaki son bordroyu yapın.",
    ],
  ],
  steps: [
    EDIT_EMPLOYEE,
    {
      image: "emp-change-buttons",
      title: ["Open the change", "Değişiklik penceresini açın"],
      text: [
        "On the step [[createEmployeeModal.steps.accounting]] choose [[editEmployeeModal.change]] (1) beside the [[employeeForms.fields.payrollType]].",
        "[[createEmployeeModal.steps.accounting]] adımında [[employeeForms.fields.payrollType]] alanının yanındaki [[editEmployeeModal.change]] (1) düğmesine tıklayın.",
      ],
    },
    {
      image: "emp-frequency",
      title: ["Read the plan and confirm it", "Planı okuyup onaylayın"],
      text: [
        "Choose the [[payFrequency.target]] (1). The window shows the last paid period and the first new one. Tick each warning, then choose [[payFrequency.apply]] (2).",
        "[[payFrequency.target]] (1) seçin. Pencere, ödenen son dönemi ve ilk yeni dönemi gösterir. Her uyarıyı işaretleyip [[payFrequency.apply]] (2) düğmesine tıklayın.",
      ],
    },
    {
      kind: "done",
      title: ["The change is stored at once", "Değişiklik hemen kaydedilir"],
      text: [
        "It stays even if you now cancel the edit. The payroll ID and the year's figures carry on, and the next FPS reports the new frequency.",
        "Düzenlemeyi şimdi iptal etseniz de geçerli kalır. Bordro numarası ve yıl içi rakamlar aynen sürer; yeni sıklık sonraki FPS ile bildirilir.",
      ],
    },
  ],
  checks: [
    [
      "The usual hours per pay period are converted, so that the hours of a year stay the same.",
      "Dönem başına normal çalışma saati, yıllık toplam aynı kalacak şekilde çevrilir.",
    ],
    [
      "What remains of an annual payrolled benefit is spread over the new periods.",
      "Bordroya dahil yıllık yan hakkın kalanı yeni dönemlere dağıtılır.",
    ],
  ],
  faq: [
    {
      q: ["Is a day left out or paid twice?", "Açıkta kalan ya da iki kez ödenen gün var mı?"],
      a: [
        "Weeks and months rarely end together. Only you know which days the last payment was for, so the first new pay run asks about them. If a later change leaves a smaller gap between paydays, the window says how many pay runs to make first.",
        "Haftalar ve aylar nadiren aynı gün biter. Son ödemenin hangi günler için olduğunu yalnız siz bilirsiniz; bu yüzden yeni sıklıktaki ilk bordro bunu sorar. Daha geç bir geçiş ödeme günleri arasındaki boşluğu azaltıyorsa pencere, önce kaç bordro yapmanız gerektiğini söyler.",
      ],
    },
    {
      q: ["Must I tell HMRC?", "HMRC'ye haber vermem gerekir mi?"],
      a: [
        "If you will pay less often, ring the Employer Helpline, so that HMRC sends no notice for the periods without an FPS.",
        "Daha seyrek ödeyecekseniz Employer Helpline'ı arayın; böylece HMRC, FPS olmayan dönemler için uyarı göndermez.",
      ],
    },
    {
      q: ["Why can't I choose One-off?", "Neden tek seferlik ödemeyi seçemiyorum?"],
      a: [
        "The employee has been paid already. Choose [[frequency.IR]] instead.",
        "Çalışana daha önce ödeme yapılmış. Bunun yerine [[frequency.IR]] seçin.",
      ],
    },
  ],
});

export const payrollId = defineTopic({
  id: "emp-payroll-id",
  cat: "emp",
  tags: ["employees", "hmrc", "fps"],
  goTo: "employees",
  related: ["gs-mid-year", "sub-stuck", "emp-import"],
  title: ["Change a payroll ID", "Bordro numarasını değiştirme"],
  summary: [
    "Give an employee a new works number without HMRC opening a second employment.",
    "HMRC ikinci bir istihdam kaydı açmadan çalışana yeni sicil numarası verin.",
  ],
  where: [...WHERE_ACCOUNTING, "[[editEmployeeModal.change]]"],
  before: [
    [
      "HMRC must have answered every FPS that has this employee on it.",
      "HMRC, bu çalışanın yer aldığı bütün FPS'leri yanıtlamış olmalıdır.",
    ],
  ],
  steps: [
    EDIT_EMPLOYEE,
    {
      image: "emp-change-buttons",
      title: ["Open the change", "Değişiklik penceresini açın"],
      text: [
        "On the step [[createEmployeeModal.steps.accounting]] choose [[editEmployeeModal.change]] (2) beside the [[employeeForms.fields.payrollId]].",
        "[[createEmployeeModal.steps.accounting]] adımında [[employeeForms.fields.payrollId]] alanının yanındaki [[editEmployeeModal.change]] (2) düğmesine tıklayın.",
      ],
      tip: [
        "If there is no such button, HMRC doesn't hold the ID yet. Type over it and choose [[createEmployeeModal.finish]].",
        "Bu düğme yoksa ID henüz HMRC'de kayıtlı değildir. Üzerine yazıp [[createEmployeeModal.finish]] düğmesine tıklayın.",
      ],
    },
    {
      image: "emp-payroll-id",
      title: ["Enter the new ID", "Yeni ID'yi girin"],
      text: [
        "Enter the [[payrollId.newId]] (1) and a [[payrollId.reason]] (2), then choose [[payrollId.apply]] (3).",
        "[[payrollId.newId]] (1) ve [[payrollId.reason]] (2) alanlarını doldurup [[payrollId.apply]] (3) düğmesine tıklayın.",
      ],
      branches: [
        {
          title: [
            "If you mistyped the old software's ID",
            "Eski yazılımdaki ID'yi yanlış yazdıysanız",
          ],
          text: [
            "Until HMRC accepts an FPS from here, you can choose [[payrollId.modes.correctPrevious.title]]. No change is then reported. If two people have each other's ID, first give one of them any other ID in this way.",
            "HMRC buradan gönderilen bir FPS'i kabul edene kadar [[payrollId.modes.correctPrevious.title]] seçebilirsiniz. Bu durumda değişiklik bildirilmez. İki kişinin ID'leri birbirine karıştıysa önce birine bu yolla başka bir ID verin.",
          ],
        },
      ],
    },
    {
      kind: "done",
      title: ["The next FPS reports the change", "Değişikliği sonraki FPS bildirir"],
      text: [
        "It carries the new ID and the old one. A pay run that wasn't sent yet goes back to draft and is checked again.",
        "FPS'te yeni ve eski ID birlikte yer alır. Henüz gönderilmemiş bordro taslağa döner ve yeniden denetlenir.",
      ],
    },
  ],
  checks: [
    [
      "An ID has at most 35 characters, all of which HMRC must accept.",
      "ID en fazla 35 karakterdir ve yalnızca HMRC'nin kabul ettiği karakterleri içerebilir.",
    ],
    [
      "Two employees of a company can't have the same ID. IDs that differ only in case, separators or leading zeros count as the same.",
      "Bir şirkette iki çalışanın ID'si aynı olamaz. Yalnızca büyük-küçük harf, ayırıcı ya da baştaki sıfırlarla ayrılan ID'ler aynı sayılır.",
    ],
  ],
  faq: [
    {
      q: [
        "It says that an FPS may have reached HMRC.",
        "Bir FPS'in HMRC'ye ulaşmış olabileceği yazıyor.",
      ],
      a: [
        "Wait until a later FPS is accepted. Or, if the employer's PAYE account shows that it never arrived, tick [[payrollId.notReceived]] and give the reason.",
        "Sonraki bir FPS kabul edilene kadar bekleyin. İşverenin PAYE hesabında FPS'in hiç ulaşmadığı görülüyorsa [[payrollId.notReceived]] kutusunu işaretleyip nedenini yazın.",
      ],
    },
    {
      q: [
        "Can somebody who comes back have their old ID?",
        "Geri dönen çalışan eski ID'sini alabilir mi?",
      ],
      a: [
        "No. A new employment needs a new ID. A leaver's ID can't be changed either, once the leaving is reported.",
        "Hayır. Yeni istihdam için yeni ID gerekir. Ayrılış bildirildikten sonra ayrılanın ID'si de değiştirilemez.",
      ],
    },
    {
      q: ["How are new employees numbered?", "Yeni çalışanlar nasıl numaralandırılır?"],
      a: [
        "The account owner sets the format under [[companySettingsModal.tabs.payroll]] in the company's [[companyCard.buttons.settings]]. Existing IDs don't change.",
        "Biçimi hesap sahibi, şirketin [[companyCard.buttons.settings]] penceresindeki [[companySettingsModal.tabs.payroll]] sekmesinde belirler. Mevcut ID'ler değişmez.",
      ],
    },
  ],
});
