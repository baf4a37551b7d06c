/*
 * Holds the guide text for getting people onto the payroll: one by one with a P45, one by one
 * without it, or many at once from a spreadsheet. The two single-starter topics share a frame of
 * add, job, pay and first report, and differ in the step between job and pay, which settles the
 * tax code. The import topic has its own steps and ending, because imported people still need
 * their starter details before a start is reported. Everything is static data built at load
 * through defineTopic, in pairs of English then Turkish. Names in double square brackets are label
 * keys and must match in both languages.
 */
import { defineTopic, type StepDraft } from "../../topic.ts";
import { PART_MONTH } from "../payroll/runSteps.ts";
import { ADD_EMPLOYEE, ENTER_JOB, ENTER_PAY, WHERE_ADD, WHERE_EMPLOYEES } from "./steps.ts";

/**
 * Closing step of both single-starter topics, kept in one place so that they give the same advice
 * on reporting. It has to stand above them, because a const can't be read before its declaration
 * has run and the topics read it while the module loads. The StepDraft annotation matters as well:
 * without it TypeScript would widen kind to string and the text pairs to string arrays. PART_MONTH
 * is borrowed from the pay run steps for a first payment that covers only part of a period.
 * Somebody paid monthly who starts on 16 June, for example, has worked only 15 days of that month
 * by 30 June.
 */
const START_REPORTED: StepDraft = {
  kind: "done",
  title: ["The first FPS reports the start", "İşe girişi ilk FPS bildirir"],
  text: [
    "There is no separate form for HMRC. Include the employee in the next pay run, and send its FPS on or before payday. If the first payment may not be for a whole week or month of work, the run asks you to check how much is owed.",
    "HMRC'ye ayrı bir form gönderilmez. Çalışanı sonraki bordroya ekleyin ve FPS'i en geç ödeme gününde gönderin. İlk ödeme tam bir haftanın ya da ayın çalışması için olmayabilirse bordro, ne kadar ödenmesi gerektiğini kontrol etmenizi ister.",
  ],
  branches: [PART_MONTH],
};

/**
 * The checks and the first FAQ draw a line between a P45 that is used in part and one that is
 * refused. A P45 from this tax year showing £8,000 counts in full, so £2,000 earned here brings
 * the year to £10,000, unless it is marked week 1 / month 1. From last year only the code can
 * survive: a start on 20 May keeps it, while a start on 1 June gets the emergency code unless the
 * old one is BR, 0T, D0 or D1. Refused are an older form, one with a leaving date of 10 June for a
 * start on 3 June, and one showing £900 tax on £800 pay.
 */
export const starterWithP45 = defineTopic({
  id: "emp-starter-p45",
  cat: "emp",
  tags: ["new-starter", "employees", "tax-code"],
  goTo: "employees",
  related: ["emp-starter-no-p45", "emp-student-loan", "pay-pensions", "pay-run"],
  title: ["Add a new employee with a P45", "P45'i olan yeni çalışanı ekleme"],
  summary: [
    "Copy the starter's P45, and the tax code and the pay so far are set for you.",
    "İşe girenin P45'ini aktarın; vergi kodu ve önceki kazancı sizin için ayarlanır.",
  ],
  where: WHERE_ADD,
  before: [
    ["Parts 2 and 3 of the P45.", "P45'in 2. ve 3. bölümleri."],
    [
      "Date of birth, home address, NI number, start date and the agreed pay.",
      "Doğum tarihi, ev adresi, NI numarası, işe giriş tarihi ve anlaşılan ücret.",
    ],
  ],
  steps: [
    ADD_EMPLOYEE,
    ENTER_JOB,
    {
      image: "emp-starter-p45",
      title: ["Copy the P45", "P45'i aktarın"],
      text: [
        "Choose [[starterInfo.sources.p45]] (1). Enter its leaving date (2) and tax code, and the [[starterInfo.p45.payToDate]] (3) with the tax beside it. The note below shows the tax code that the employee starts on.",
        "[[starterInfo.sources.p45]] (1) seçin. Formdaki ayrılış tarihini (2), vergi kodunu, [[starterInfo.p45.payToDate]] (3) tutarını ve yanındaki vergiyi girin. Alttaki not, çalışanın hangi vergi koduyla başlayacağını gösterir.",
      ],
      tip: [
        "If the P45 says so, tick [[starterInfo.p45.studentLoanContinue]], and ask the employee which loan and plan it is for. The tick also stands for a postgraduate loan.",
        "P45'te belirtilmişse [[starterInfo.p45.studentLoanContinue]] kutusunu işaretleyin ve çalışana hangi kredi ve plan için olduğunu sorun. Bu işaret lisansüstü kredisi için de kullanılır.",
      ],
    },
    ENTER_PAY,
    START_REPORTED,
  ],
  checks: [
    [
      "The pay and tax of a P45 from this tax year count towards the year's tax, unless it is marked week 1 / month 1.",
      "Bu vergi yılına ait P45'teki ücret ve vergi, week 1 / month 1 işaretli değilse yılın vergisine katılır.",
    ],
    [
      "The figures of last year's P45 are left out. Its code is kept for a start before 25 May; after that the emergency code applies, unless the code is BR, 0T, D0 or D1.",
      "Geçen yılın P45'indeki rakamlar hesaba katılmaz. Kod, 25 Mayıs'tan önceki girişlerde korunur; sonrasında BR, 0T, D0 ya da D1 değilse acil durum kodu uygulanır.",
    ],
    [
      "The starter declaration for the FPS is chosen from the P45.",
      "FPS'teki işe giriş beyanı P45'e göre seçilir.",
    ],
  ],
  faq: [
    {
      q: ["Why is the P45 refused?", "P45 neden kabul edilmiyor?"],
      a: [
        "It is older than last tax year, its leaving date is after the start date, or its tax is more than its pay. Check what you typed; if the form itself can't be used, take a starter checklist instead.",
        "Form geçen vergi yılından da eskidir, ayrılış tarihi işe girişten sonradır ya da vergisi ücretinden fazladır. Yazdıklarınızı kontrol edin; form kullanılamıyorsa starter checklist alın.",
      ],
    },
    {
      q: ["The NI number is already in use.", "NI numarası zaten kullanılıyor."],
      a: [
        "Choose [[ninoOwner.show]]. A person has one active record with an employer. Somebody who left and comes back gets a new record, with a start date after the old leaving date. Without that link, the number is at another company with this PAYE reference. If another office ran this payroll, ask it to hand the company over or to deactivate it.",
        "[[ninoOwner.show]] bağlantısına tıklayın. Bir kişinin aynı işverende tek bir aktif kaydı olur. Ayrılıp geri dönen kişi için, eski ayrılış tarihinden sonra başlayan yeni bir kayıt açılır. Bağlantı yoksa numara, aynı PAYE referansını kullanan başka bir şirkettedir. Bordroyu önceden başka bir büro yaptıysa o bürodan şirketi devretmesini ya da devre dışı bırakmasını isteyin.",
      ],
    },
    {
      q: ["I added somebody by mistake.", "Birini yanlışlıkla ekledim."],
      a: [
        "Choose [[employees.actions.remove]] in the row's menu; a team member asks the owner with [[employees.actions.requestRemoval]]. Once the person has been paid here or reported to HMRC from here, mark them as a leaver instead.",
        "Satırın menüsünden [[employees.actions.remove]] seçin; ekip üyeleri [[employees.actions.requestRemoval]] ile hesap sahibinden ister. Kişiye burada ödeme yapıldıysa ya da kişi buradan HMRC'ye bildirildiyse ayrılan olarak işaretleyin.",
      ],
    },
  ],
});

/**
 * The tax code follows from the chosen source. Statement A gives the standard code cumulatively, B
 * the same code with each period taxed by itself, C gives BR, and no checklist gives 0T on week 1
 * / month 1. That last case is a branch of the statement step, so its number (3) continues the
 * count of the step's text. A P45 that arrives later is entered on the same record, and the user
 * decides which code holds, since a newer one from HMRC must not be overwritten. The apprentice
 * wage is the placeholder {statWageApprentice} in both languages, so no amount is written here
 * that could go out of date.
 */
export const starterWithoutP45 = defineTopic({
  id: "emp-starter-no-p45",
  cat: "emp",
  tags: ["new-starter", "employees", "tax-code"],
  goTo: "employees",
  related: ["emp-starter-p45", "emp-tax-code", "emp-student-loan", "pay-run"],
  title: ["Add a new employee without a P45", "P45'i olmayan yeni çalışanı ekleme"],
  summary: [
    "Use the statement on the starter checklist, or start somebody who has handed in nothing.",
    "Starter checklist'teki beyanı kullanın ya da hiç belge vermemiş birini işe başlatın.",
  ],
  where: WHERE_ADD,
  before: [
    [
      "HMRC's starter checklist, filled in by the employee. The form is on GOV.UK: search there for “starter checklist”. Don't choose the statement for them.",
      "Çalışanın doldurduğu HMRC starter checklist. Form GOV.UK'dedir; orada “starter checklist” diye arayın. Beyanı çalışanın yerine siz seçmeyin.",
    ],
  ],
  steps: [
    ADD_EMPLOYEE,
    ENTER_JOB,
    {
      image: "emp-starter-checklist",
      title: ["Enter the statement", "Beyanı girin"],
      text: [
        "Choose [[starterInfo.sources.checklist]] (1) and the [[starterInfo.statement]] (2). The note below shows the tax code that follows from it.",
        "[[starterInfo.sources.checklist]] (1) ve ardından [[starterInfo.statement]] (2) seçimini yapın. Alttaki not, buna göre belirlenen vergi kodunu gösterir.",
      ],
      branches: [
        {
          title: ["If you have no checklist either", "Checklist de yoksa"],
          text: [
            "Choose [[starterInfo.sources.none]] (3). The employee is taxed on 0T, week 1 / month 1, with no tax-free pay.",
            "[[starterInfo.sources.none]] (3) seçin. Çalışan 0T koduyla, week 1 / month 1 esasına göre ve vergiden muaf tutar olmadan vergilendirilir.",
          ],
        },
      ],
    },
    ENTER_PAY,
    START_REPORTED,
  ],
  checks: [
    [
      "Statement A gives the standard code, cumulative. B gives it on week 1 / month 1. C gives BR.",
      "A beyanı standart kodu kümülatif, B beyanı week 1 / month 1 esasıyla verir. C beyanında kod BR olur.",
    ],
    [
      "The bell tells you when somebody is still on an emergency tax code.",
      "Hâlâ acil durum vergi kodunda olan çalışanı zil size bildirir.",
    ],
  ],
  faq: [
    {
      q: ["The P45 has arrived after all. What now?", "P45 sonradan geldi. Ne yapmalıyım?"],
      a: [
        "Edit the employee, and on the step [[createEmployeeModal.steps.accounting]] edit the [[starterInfo.title]]. If the P45 gives another tax code than the record has, you are asked which one holds: keep the record's if HMRC sent it later.",
        "Çalışanı düzenleyin ve [[createEmployeeModal.steps.accounting]] adımında [[starterInfo.title]] bölümünü güncelleyin. P45'e göre belirlenen vergi kodu kayıttakinden farklıysa hangisinin geçerli olduğu sorulur: HMRC sonradan gönderdiyse kayıttaki kodu koruyun.",
      ],
    },
    {
      q: [
        "We take on a 17-year-old apprentice. What is different?",
        "17 yaşında bir çırak alıyoruz. Ne değişir?",
      ],
      // GOV.UK, "National Insurance rates and categories", and Pensions Act 2008 s. 3, 7 and 9.
      a: [
        "Choose H as the [[employeeForms.fields.nicCategory]]: you then pay no employer's NI on ordinary wages. On the step [[createEmployeeModal.steps.terms]], fill in [[employeeForms.fields.apprenticeStart]]: the minimum wage is then {statWageApprentice} an hour. Somebody under 22 is in the workplace pension only if they ask. Tax works as for anybody else.",
        "[[employeeForms.fields.nicCategory]] alanında H seçin; böylece olağan ücret için işveren NI'si ödemezsiniz. [[createEmployeeModal.steps.terms]] adımında [[employeeForms.fields.apprenticeStart]] tarihini girin; asgari ücret o zaman saatte {statWageApprentice} olur. 22 yaşından küçükler iş yeri emeklilik planına yalnızca kendileri isterse alınır. Vergi diğer çalışanlardaki gibi hesaplanır.",
      ],
    },
    {
      q: ["The employee has no NI number.", "Çalışanın NI numarası yok."],
      a: [
        "Leave the field empty and never make one up. Enter at least two lines of the home address, which HMRC then needs.",
        "Alanı boş bırakın, asla numara uydurmayın. Ev adresini en az iki satır girin; HMRC bu durumda adrese ihtiyaç duyar.",
      ],
    },
    {
      q: [
        "Why does it warn me about the tax code that I typed?",
        "Yazdığım vergi kodu için neden uyarı çıkıyor?",
      ],
      a: [
        "It differs from the one that HMRC's starter rule gives. Keep yours only if it comes from HMRC; otherwise use the button in the warning.",
        "Kod, HMRC'nin işe giriş kuralının verdiğinden farklı. Yalnızca HMRC'den geldiyse kendi kodunuzu bırakın; aksi halde uyarıdaki düğmeyi kullanın.",
      ],
    },
  ],
});

/**
 * Columns are settled before rows, and rows are corrected before anything is stored. Matches are
 * treated differently: a row that matches an existing employee is skipped unless ticked, a likely
 * repeat without an NI number only gets a note, and a repeated payroll ID isn't allowed. Salaries
 * are yearly, so £2,000 pm becomes £24,000. Questions arise where a file can be read two ways:
 * 37.30 may mean 37.3 hours or 37 hours 30 minutes, which is 37.5. An ID such as 0042 that was
 * saved as a number arrives as 42 and must be retyped, because HMRC has to get the ID it already
 * holds.
 */
export const importEmployees = defineTopic({
  id: "emp-import",
  cat: "emp",
  tags: ["import", "employees", "getting-started"],
  goTo: "employees",
  related: ["gs-mid-year", "emp-starter-p45", "emp-payroll-id"],
  title: ["Import employees from a spreadsheet", "Çalışanları dosyadan içe aktarma"],
  summary: [
    "Add a whole staff list from a CSV, Excel or XML file.",
    "Personel listesinin tamamını CSV, Excel ya da XML dosyasından ekleyin.",
  ],
  where: [...WHERE_EMPLOYEES, "⋯", "[[employees.import]]"],
  before: [
    [
      "A file with a header row and one employee on each row. Of a workbook, only the first visible sheet is read, or the first list after a cover page. Other lists are named.",
      "Başlık satırı olan ve her satırında bir çalışan bulunan dosya. Çalışma kitabının yalnızca ilk görünür sayfası, kapak sayfası varsa ondan sonraki ilk liste okunur. Diğer listelerin adı gösterilir.",
    ],
    [
      "For people who move from other software, a column with their payroll IDs.",
      "Başka yazılımdan gelenler için bordro numaralarını içeren bir sütun.",
    ],
  ],
  steps: [
    {
      image: "emp-import-menu",
      title: ["Choose the file", "Dosyayı seçin"],
      text: [
        "On the company's employees page, open the menu beside [[employees.add]] and choose [[employees.import]] (1). Choose the file and look through the preview.",
        "Şirketin çalışanlar sayfasında [[employees.add]] düğmesinin yanındaki menüden [[employees.import]] (1) seçeneğini seçin. Dosyayı seçip önizlemeye göz atın.",
      ],
    },
    {
      image: "emp-import-columns",
      title: ["Check the columns", "Sütunları kontrol edin"],
      text: [
        "Usual headings are matched to their fields for you. A note names the columns that aren't imported. If one of them belongs to a field, choose it there. Your choices are kept for the company's next file until you close the app.",
        "Bilinen başlıklar alanlarla kendiliğinden eşleştirilir. İçe aktarılmayan sütunlar bir notta listelenir. Bir alana ait olan varsa onu o alanda seçin. Seçimleriniz uygulamayı kapatana kadar bu şirketin sonraki dosyası için de geçerlidir.",
      ],
    },
    {
      image: "emp-import-ids",
      title: ["Correct what is marked", "İşaretlenenleri düzeltin"],
      text: [
        "Answer [[idStep.origin.label]] (1) and the other questions about the file, if you are asked. New people without a payroll ID can be numbered for you. Compare each person's pay and deductions with the file. Every problem stands under its row, before anything is stored: correct it there, or untick the row. Then choose [[employeeImport.importWizard.start]] (2).",
        "[[idStep.origin.label]] (1) ve dosyayla ilgili diğer sorular sorulursa yanıtlayın. Bordro numarası olmayan yeni çalışanlar otomatik numaralandırılabilir. Herkesin ücretini ve kesintilerini dosyayla karşılaştırın. Sorunlar, kayıttan önce satırın altında gösterilir: orada düzeltin ya da satırın işaretini kaldırın. Sonra [[employeeImport.importWizard.start]] (2) düğmesine tıklayın.",
      ],
    },
    {
      kind: "done",
      title: ["Complete the records before payday", "Ödeme gününden önce kayıtları tamamlayın"],
      text: [
        "Edit each person and fill in the [[starterInfo.title]]: the P45 or checklist of a new starter, or the opening figures of somebody from other software. Until then no start is reported, and the tax year begins at £0.",
        "Her çalışanı düzenleyip [[starterInfo.title]] bölümünü doldurun: yeni çalışan için P45 ya da checklist, başka yazılımdan gelen için devreden toplamlar. O zamana kadar işe giriş bildirilmez ve vergi yılı £0'dan başlar.",
      ],
    },
  ],
  checks: [
    [
      "Somebody with the NI number of an employee, or with the same name and date of birth, is skipped. The row names that employee: tick it if this is another person.",
      "NI numarası ya da adı ve doğum tarihi bir çalışanla aynı olan kişi atlanır. Satırda o çalışanın adı yazar: başka biriyse satırı işaretleyin.",
    ],
    [
      "Somebody whose leaving date has passed is skipped too. If the file says without a date that somebody has left, such as “Still employed: N”, enter the date, or delete the text if that isn't so.",
      "Ayrılış tarihi geçmiş olan kişi de atlanır. Dosya “Still employed: N” gibi, tarih vermeden birinin ayrıldığını söylüyorsa tarihi girin; ayrılmadıysa metni silin.",
    ],
    [
      "Rows that the spreadsheet hides or crosses out are read too, and marked: untick whoever has left.",
      "Tabloda gizlenmiş ya da üstü çizilmiş satırlar da okunur ve işaretlenir: ayrılmış olanın işaretini kaldırın.",
    ],
    [
      "[[idStep.changes.title]] stands above the people, with one example for each column. A remark such as “maternity until May” isn't imported, and stands beside the person. So does a line such as “On maternity leave” above people.",
      "[[idStep.changes.title]], kişilerin üstünde her sütun için bir örnekle gösterilir. “Maternity until May” gibi bir not aktarılmaz ve kişinin yanında görünür. Kişilerin üstündeki “On maternity leave” gibi bir satır için de aynısı geçerlidir.",
    ],
    [
      "Somebody without an NI number may be in the file twice. The row says so if the date of birth is the same and the name is similar.",
      "NI numarası olmayan biri dosyada iki kez geçebilir. Doğum tarihi aynı, adı da benzerse satırda bir uyarı görünür.",
    ],
    [
      "“Yes” in a column “Director” makes the job title Director, and the first pay run asks for the NIC method. If the file says it in another way, enter the directorship on the profile before that run, because it changes the NI.",
      "“Director” sütununda “Yes” yazan kişinin unvanı Director olur ve ilk bordro NIC yöntemini sorar. Dosya bunu başka bir şekilde söylüyorsa, NI hesabını değiştirdiği için direktörlüğü o bordrodan önce profilden girin.",
    ],
    [
      "The salary is that of a whole year. A column headed “Monthly salary” is converted, and so is an amount with its period, such as £412.50 pw or £2,000 pm.",
      "Maaş bir yıllık tutardır. “Monthly salary” başlıklı sütun ve £412.50 pw ya da £2,000 pm gibi dönemi belirtilen tutarlar yıllığa çevrilir.",
    ],
    [
      "Part-timers get the column “Actual salary” or “Pro rata salary”. If the file has only an FTE, hours or days beside the salaries, you are asked whether they are full-time salaries.",
      "Yarı zamanlı çalışanlar için “Actual salary” ya da “Pro rata salary” sütunu alınır. Dosyada maaşların yanında yalnızca FTE, saat ya da gün varsa, bunların tam zamanlı maaş olup olmadığı sorulur.",
    ],
    [
      "You are also asked if the file doesn't show which part of a name is the surname, or whether 37.30 hours are 37 hours and 30 minutes.",
      "Dosyadan adın hangi bölümünün soyadı olduğu ya da 37.30 saatin 37 saat 30 dakika olup olmadığı anlaşılmıyorsa bu da sorulur.",
    ],
    [
      "A payroll ID can't be in the file twice, or belong to another employee, even a leaver.",
      "Bir bordro numarası dosyada iki kez geçemez; ayrılmış bile olsa başka bir çalışana ait olamaz.",
    ],
  ],
  faq: [
    {
      q: ["Some rows weren't imported.", "Bazı satırlar içe aktarılmadı."],
      a: [
        "The result gives each row's reason. [[employeeImport.result.downloadRefused]] saves a file with only them, as you have corrected them so far. Correct the rest in it and import that file.",
        "Sonuç ekranı her satırın nedenini gösterir. [[employeeImport.result.downloadRefused]] yalnızca o satırları, düzelttiğiniz haliyle bir dosyaya kaydeder. Kalanını dosyada düzeltip o dosyayı aktarın.",
      ],
    },
    {
      q: [
        "The payroll IDs have lost their leading zeros.",
        "Bordro numaralarının baştaki sıfırları kaybolmuş.",
      ],
      a: [
        "The spreadsheet stored them as numbers. Type them again on the step [[employeeImport.importWizard.steps.ids]], or format the column as text. HMRC must get the ID that it already has.",
        "Tablo programı bunları sayı olarak saklamış. [[employeeImport.importWizard.steps.ids]] adımında yeniden yazın ya da sütunu metin olarak biçimlendirin. HMRC'ye, elindeki ID'nin aynısı gitmelidir.",
      ],
    },
    {
      q: ["Is the salary monthly or yearly?", "Maaş aylık mı, yıllık mı yazılmalı?"],
      a: [
        "Yearly, whatever the pay frequency. If the heading names no period and an amount is low for a year, you are asked once for the whole column. If the column of pay frequencies says “Annual”, that is the period of the amount: choose how often the person is paid. A row with an hourly rate and no salary is paid by the hour, for the file's weekly hours.",
        "Ödeme sıklığı ne olursa olsun yıllık. Başlıkta dönem yazmıyorsa ve bir tutar yıllık maaş için düşükse, sütunun tamamı için bir kez sorulur. Ödeme sıklığı sütununda “Annual” yazıyorsa, bu tutarın dönemidir: kişiye ne sıklıkla ödeme yapıldığını seçin. Maaşı olmayıp saat ücreti olan satır, dosyadaki haftalık saate göre saatlik ücretle ödenir.",
      ],
    },
  ],
});
