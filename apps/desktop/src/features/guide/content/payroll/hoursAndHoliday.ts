import { defineTopic } from "../../topic.ts";
import { OPEN_PAYROLL } from "../steps.ts";
import { FPS_DEADLINE, START_RUN, WHERE_NEW_RUN } from "./runSteps.ts";

export const importHours = defineTopic({
  id: "pay-hours",
  cat: "pay",
  tags: ["payroll", "import"],
  goTo: "payroll",
  related: ["pay-run", "pay-holiday", "sta-ssp"],
  title: ["Import hours from a timesheet", "Puantajdan saatleri içe aktarma"],
  summary: [
    "Fill a pay run from a spreadsheet or a rota export. The pay is checked against the minimum wage, which is {statWageFrom21} an hour from the age of 21.",
    "Çalışanların saatlerini bir tablodan ya da vardiya dökümünden bordroya alın. Ücret, 21 yaşından itibaren saatte {statWageFrom21} olan asgari ücretle karşılaştırılır.",
  ],
  where: [...WHERE_NEW_RUN, "[[imported.open]]"],
  before: [
    [
      "A CSV, XLSX or JSON file of up to 30 MB, without a password, for one pay period.",
      "Tek bir ödeme dönemine ait, şifresiz, en çok 30 MB'lık bir CSV, XLSX ya da JSON dosyası.",
    ],
    [
      "Each row has the payroll ID, the NI number or the name. You are asked about short names, and names that nobody in the company has.",
      "Her satırda bordro numarası, NI numarası ya da ad olmalı. Kısaltılmış adlar ve şirkette kimsenin taşımadığı adlar size sorulur.",
    ],
  ],
  steps: [
    OPEN_PAYROLL,
    {
      image: "pay-hours-1",
      title: ["Choose the file", "Dosyayı seçin"],
      text: [
        "Choose [[payroll.newRun]], set the [[createPayrollModal.paymentDate]] and choose [[imported.open]]. Check the [[timesheetImport.file.freq]], say when the hours were worked (1) and drop the file in (2). If you have no file yet, fill in a sample (3).",
        "[[payroll.newRun]] düğmesine tıklayın, [[createPayrollModal.paymentDate]] alanını doldurun ve [[imported.open]] seçin. [[timesheetImport.file.freq]] alanını kontrol edin, saatlerin hangi döneme ait olduğunu (1) seçin ve dosyayı bırakın (2). Dosyanız yoksa örneklerden birini (3) doldurun.",
      ],
      branches: [
        {
          title: [
            "If the employer entered the hours on the phone",
            "İşveren saatleri telefondan girdiyse",
          ],
          text: [
            "You need no file. The Payroll page says that hours wait, and the new run names the people. Choose [[phoneHours.review]], look at the pay, then choose [[timesheetImport.preview.apply]]. You may be asked once which hours the payday pays: those just worked, or those of the period before. The next pay run can still change the answer. Whoever is paid without these hours is named again before you send. If the employer changes hours that were already paid, the next pay run names the difference, with a button that adds it or takes it off.",
            "Dosya gerekmez. Bordro sayfası bekleyen saatleri bildirir, yeni bordro da kişilerin adını gösterir. [[phoneHours.review]] düğmesine tıklayın, ücretlere bakın, sonra [[timesheetImport.preview.apply]] seçin. Ödeme gününde hangi saatlerin ödendiği bir kez sorulabilir: yeni çalışılan saatler ya da önceki dönemin saatleri. Yanıtı sonraki bordroda da değiştirebilirsiniz. Bu saatler kullanılmadan ödenen kişiler göndermeden önce yeniden gösterilir. İşveren ödenmiş saatleri değiştirirse sonraki bordro farkı gösterir; yanındaki düğme farkı ekler ya da çıkarır.",
          ],
        },
      ],
    },
    {
      image: "pay-hours-2",
      title: ["Say what each column is", "Sütunları eşleştirin"],
      text: [
        "Check the suggestions under [[timesheetImport.mapping.target]] (1). If a total includes the hours of another column, that column has a tick, and its hours are paid once. You are asked about holidays, about overtime with neither a multiplier nor its pay, and about columns such as “Nights” that don't say how their hours are paid. Give the mapping a name (2), and the next file with these headers skips this step. Choose [[timesheetImport.mapping.run]] (3).",
        "[[timesheetImport.mapping.target]] (1) altındaki önerileri kontrol edin. Bir toplam başka bir sütunun saatlerini de içeriyorsa o sütun işaretlidir ve saatleri bir kez ödenir. İzinler, çarpanı da ücreti de olmayan fazla mesai ve “Gece” gibi, saatlerin nasıl ödeneceğini söylemeyen sütunlar için size sorulur. Eşleştirmeye bir ad verirseniz (2) aynı başlıklı sonraki dosyada bu adım atlanır. [[timesheetImport.mapping.run]] (3) düğmesine tıklayın.",
      ],
    },
    {
      image: "pay-hours-3",
      title: ["Read the preview", "Önizlemeyi inceleyin"],
      text: [
        "Read what each employee is paid, and the [[timesheetImport.preview.notes]] (1), then choose [[timesheetImport.preview.apply]] (2). People with errors are left out, and named.",
        "Her çalışana ne ödeneceğini ve [[timesheetImport.preview.notes]] (1) sütununu okuyup [[timesheetImport.preview.apply]] (2) düğmesine tıklayın. Hatası olan çalışanlar bordroya alınmaz; adları gösterilir.",
      ],
    },
    {
      kind: "done",
      title: ["The hours are in the pay run", "Saatler bordroya işlendi"],
      text: [
        "Those employees are ticked and marked [[imported.badge]]. Tick anybody else who is to be paid, and finish the run as usual.",
        "Bu çalışanlar seçilir ve [[imported.badge]] etiketini alır. Ödeme yapılacak diğer kişileri de işaretleyip bordroyu her zamanki gibi tamamlayın.",
      ],
    },
  ],
  checks: [
    [
      "What stands beside the hours and isn't imported, such as another column of numbers, the word “rejected”, a note on a cell or “Sick” above people, is named if it may change the pay. For a whole column, choose what it means or [[timesheetImport.mapping.targets.ignore]]. The review names it again, and everybody who was left out of the import. Whoever is due a salary can be added there with one press. Other notes are only quoted beside the person.",
      "Saatlerin yanında olup aktarılmayan ve ücreti değiştirebilecek bilgiler (başka bir sayı sütunu, “reddedildi” sözcüğü, hücredeki bir not ya da kişilerin üstündeki “Hasta” başlığı) gösterilir. Bütün bir sütun için anlamını ya da [[timesheetImport.mapping.targets.ignore]] seçeneğini seçin. Kontrol adımı bunları ve aktarıma alınmayan kişileri yeniden gösterir. Maaşı ödenecek kişiler orada tek tuşla eklenebilir. Diğer notlar yalnızca kişinin yanında gösterilir.",
    ],
    [
      "Whoever is paid by the hour and isn't in the file is named before you send, because they get their usual hours. Whoever is in it with extras only doesn't get them, and is named, too.",
      "Saat ücretiyle çalışıp dosyada olmayan kişilere olağan saatleri ödenir; bu yüzden göndermeden önce adları gösterilir. Dosyada yalnızca ek saatleri olanlara olağan saatleri ödenmez; onların adı da gösterilir.",
    ],
    [
      "People on leave, off sick or on holiday often aren't in the file. If they are due statutory pay or planned holiday on this payday, the review names them, and a button adds them.",
      "Yasal izinde, hastalık izninde ya da yıllık izinde olanlar çoğu zaman dosyada yer almaz. Bu ödeme gününde yasal ödenekleri ya da planlı izinleri varsa kontrol adımı adlarını gösterir; bir düğme onları bordroya ekler.",
    ],
    [
      "One visible sheet of a workbook is read. If it has a sheet for each month, that is the month of the payment. Otherwise the result names the sheets that were left out.",
      "Çalışma kitabının görünür tek bir sayfası okunur. Her ay için ayrı bir sayfa varsa ödemenin ayına ait olan okunur. Yoksa sonuç ekranı okunmayan sayfaların adını gösterir.",
    ],
    [
      "Hours for another pay frequency, such as a month's hours of somebody paid weekly, aren't added unless you tick [[timesheetImport.preview.otherFrequency]].",
      "Başka bir ödeme sıklığına ait saatler (örneğin haftalık ödenen birinin aylık saatleri) siz [[timesheetImport.preview.otherFrequency]] kutusunu işaretlemedikçe eklenmez.",
    ],
    [
      "Rows that the spreadsheet hides are added too. The preview says whose they are.",
      "Tabloda gizlenmiş satırlar da alınır. Önizleme bunların kime ait olduğunu gösterir.",
    ],
    [
      "Without a column of hours, or where it is empty, they are counted from the start and end of each shift. Write 17:00 or 5pm, not 5:00. In the night when the clocks change, the hours really worked are paid.",
      "Saat sütunu yoksa ya da boşsa saatler vardiyanın başlangıç ve bitişinden hesaplanır. 5:00 değil, 17:00 ya da 5pm yazın. Saatlerin değiştiği gece gerçekten çalışılan saatler ödenir.",
    ],
    [
      "Pay is compared with the minimum wage for each person's age.",
      "Ücret, her çalışanın yaşına göre asgari ücretle karşılaştırılır.",
    ],
    [
      "Dates outside the work period, negative hours and days of more than 24 hours are pointed out.",
      "Dönem dışındaki tarihler, eksi saatler ve 24 saati aşan günler gösterilir.",
    ],
    [
      "Sick days without a recorded absence are pointed out, with [[timesheetImport.preview.addAbsence]] beside them. Once it is recorded, the hours that a rota had planned for those days are left out, unless you pay sick days as usual. A list of absences can be imported in the same way as hours.",
      "Hastalık izni kaydı olmayan hastalık günleri, yanında [[timesheetImport.preview.addAbsence]] bağlantısıyla gösterilir. Kaydedildiğinde, vardiya planının o günler için içerdiği saatler ödenmez; hastalık günlerini her zamanki gibi ödüyorsanız ödenir. Devamsızlık listeleri de saatler gibi içe aktarılabilir.",
    ],
  ],
  faq: [
    {
      q: ["How much is the minimum wage?", "Asgari ücret ne kadar?"],
      a: [
        "{statWageFrom21} an hour from the age of 21, {statWageFrom18} from 18 to 20, and {statWageFrom16} under 18. For apprentices under 19, and for older ones in their first year, it is {statWageApprentice}. These amounts are for pay periods that begin on or after {statWagesSince}. A salary must come to as much for each hour, but Quorvex checks only hourly pay.",
        "21 yaşından itibaren saatte {statWageFrom21}, 18-20 yaş için {statWageFrom18}, 18 yaşından küçükler için {statWageFrom16}. 19 yaşından küçük çıraklar ve çıraklığının ilk yılındaki daha büyükler için {statWageApprentice}. Bu tutarlar {statWagesSince} ve sonrasında başlayan ödeme dönemleri içindir. Sabit maaş da saat başına bu tutarı karşılamalıdır, ama Quorvex yalnızca saatlik ücreti denetler.",
      ],
    },
    {
      q: [
        "Hours came from the phone after the pay run was made.",
        "Bordro yapıldıktan sonra telefondan saat geldi.",
      ],
      a: [
        "[[banner.send]] asks about them. Choose [[banner.lateHours.again]] to pay them now. After [[banner.lateHours.send]], the next pay run names the hours and what was paid, with a button that adds the difference.",
        "[[banner.send]] bunu size sorar. Şimdi ödemek için [[banner.lateHours.again]] seçin. [[banner.lateHours.send]] seçerseniz sonraki bordro bu saatleri ve ödeneni gösterir; yanındaki düğme farkı ekler.",
      ],
    },
    {
      q: [
        "I have two weeks of hours, in one file or in two.",
        "İki haftalık saatlerim var; bir ya da iki dosyada.",
      ],
      a: [
        "Import both, and tick [[imported.both]] above the employees. Without the tick, the second file replaces the hours of the first one, as a corrected file does, and the review says so. Overtime and bonuses can be in files of their own: the hours of the other file stay. Import one file with two weeks twice, each time with the days of one week in [[timesheetImport.mapping.start]] and [[timesheetImport.mapping.end]].",
        "İkisini de içe aktarın ve çalışanların üstündeki [[imported.both]] kutusunu işaretleyin. İşaretlemezseniz ikinci dosyadaki saatler, düzeltilmiş bir dosyadaki gibi ilkindekilerin yerine geçer ve kontrol adımı bunu söyler. Fazla mesai ve primler ayrı dosyalarda olabilir: öbür dosyadaki saatler kalır. İki haftası olan tek dosyayı iki kez aktarın; her seferinde [[timesheetImport.mapping.start]] ve [[timesheetImport.mapping.end]] alanlarına bir haftanın günlerini girin.",
      ],
    },
    {
      q: ["A row matches no employee. Why?", "Bir satır neden hiçbir çalışanla eşleşmiyor?"],
      a: [
        "Nobody in this company has its payroll ID or NI number, or nobody was chosen for its name. Correct the file or add the employee, then import again. [[timesheetImport.preview.report]] gives you a list to send back to the employer.",
        "Bu şirkette o bordro numarasına ya da NI numarasına sahip kimse yok ya da o ad için kimse seçilmedi. Dosyayı düzeltin ya da çalışanı ekleyip yeniden aktarın. [[timesheetImport.preview.report]] işverene iletebileceğiniz bir liste verir.",
      ],
    },
    {
      q: [
        "Somebody is below the minimum wage. What now?",
        "Biri asgari ücretin altında kalıyor. Ne yapmalıyım?",
      ],
      a: [
        "Raise the rate on their record and import again. If the lower pay is lawful, as with an accommodation offset, choose [[timesheetImport.preview.override]]. Your reason is kept in the audit log.",
        "Kaydındaki ücreti yükseltip yeniden aktarın. Düşük ücret yasalsa (örneğin konaklama mahsubu) [[timesheetImport.preview.override]] seçin. Gerekçeniz denetim kaydında saklanır.",
      ],
    },
    {
      q: [
        "The file's rate or salary differs from the record's. Which is paid?",
        "Dosyadaki saat ücreti ya da maaş kayıttakinden farklı. Hangisi ödenir?",
      ],
      a: [
        "The record's, unless you tick [[timesheetImport.preview.useFileRates]]. For salaries, that is offered only if the file has a rise. [[timesheetImport.preview.saveRates]] keeps them for later pay runs.",
        "[[timesheetImport.preview.useFileRates]] kutusunu işaretlemezseniz kayıttaki tutar ödenir. Maaşlarda bu kutu yalnızca dosyada zam varsa görünür. [[timesheetImport.preview.saveRates]] kutusu tutarları sonraki bordrolar için de saklar.",
      ],
    },
    {
      q: [
        "The file has a column with the total pay. Is it paid twice?",
        "Dosyada toplam ücret sütunu var. İki kez mi ödenir?",
      ],
      a: [
        "No. An amount that equals the pay for the hours isn't added. In a column that is only called Amount or Value, nor is a higher one, and the preview and the pay run name the difference. If it really is a bonus, enter it in the pay run.",
        "Hayır. Saatlerin ücretine eşit olan tutar eklenmez. Sütunun adı yalnızca Amount ya da Value ise daha yüksek tutar da eklenmez; önizleme ve bordro farkı gösterir. Gerçekten primse bordroda elle girin.",
      ],
    },
    {
      q: [
        "Why can't I type over imported hours?",
        "Aktarılan saatlerin üzerine neden yazamıyorum?",
      ],
      a: [
        "They are added up from the imported lines. Click the name and choose [[timesheetImport.lines.edit]].",
        "Bu saatler aktarılan satırların toplamıdır. Çalışanın adına tıklayıp [[timesheetImport.lines.edit]] seçin.",
      ],
    },
  ],
});

export const payHoliday = defineTopic({
  id: "pay-holiday",
  cat: "pay",
  tags: ["payroll", "employees"],
  goTo: "payroll",
  related: ["pay-run", "pay-hours", "set-calculators", "emp-leaver"],
  title: ["Add holiday pay", "Yıllık izin ücreti ekleme"],
  summary: [
    "Enter annual leave or a bank holiday in a pay run, and have it priced from the last 52 paid weeks.",
    "Yıllık izni ya da resmî tatili bordroya girin; ücreti, ödeme yapılan son 52 haftadan hesaplansın.",
  ],
  where: [
    ...WHERE_NEW_RUN,
    "[[createPayrollPage.steps.details]]",
    "[[createPayrollModal.holiday.title]]",
  ],
  before: [
    [
      "The holiday's first and last day, or its length in days or hours.",
      "İznin ilk ve son günü ya da gün veya saat olarak süresi.",
    ],
    FPS_DEADLINE,
  ],
  steps: [
    OPEN_PAYROLL,
    START_RUN,
    {
      image: "pay-holiday-1",
      title: ["Open the employee's payment", "Çalışanın ödemesini açın"],
      text: [
        "Click the name (1) and choose [[createPayrollModal.holiday.title]] (2).",
        "Çalışanın adına (1), ardından [[createPayrollModal.holiday.title]] (2) düğmesine tıklayın.",
      ],
    },
    {
      image: "pay-holiday-2",
      title: ["Enter the holiday", "İzni girin"],
      text: [
        "Enter the dates (1), or switch to [[createPayrollModal.holiday.modes.days]] or [[createPayrollModal.holiday.modes.hours]]. Fill in [[createPayrollModal.holiday.dayHours]] (2) if you are asked for it. Check the amount and choose [[createPayrollModal.holiday.apply]] (3).",
        "Tarihleri (1) girin ya da [[createPayrollModal.holiday.modes.days]] veya [[createPayrollModal.holiday.modes.hours]] seçeneğine geçin. İstenirse [[createPayrollModal.holiday.dayHours]] (2) alanını doldurun. Tutarı kontrol edip [[createPayrollModal.holiday.apply]] (3) düğmesine tıklayın.",
      ],
      tip: [
        "If hours worked and holiday together exceed the usual hours, the row offers to reduce the hours worked. For somebody who starts or leaves within the period, only the days of the employment count. Choose [[createPayrollModal.holiday.keepHours]] only if they really were worked, or if the holiday is owed to a leaver.",
        "Çalışılan saatlerle izin toplamı olağan saati aşarsa satır, çalışılan saati düşürmeyi önerir. Dönem içinde başlayan ya da ayrılan biri için yalnızca işe giriş ile ayrılış arasındaki günler sayılır. [[createPayrollModal.holiday.keepHours]] seçeneğini yalnızca o saatler gerçekten çalışıldıysa ya da ayrılan birinin kullanmadığı izin ödeniyorsa kullanın.",
      ],
    },
    {
      kind: "done",
      title: ["The holiday is in the payment", "İzin ödemeye eklendi"],
      text: [
        "The amount stands under [[fields.holidayPay]]. Finish the run as usual.",
        "Tutar [[fields.holidayPay]] alanında görünür. Bordroyu her zamanki gibi tamamlayın.",
      ],
    },
  ],
  checks: [
    [
      "Hourly staff get the average rate of their last 52 paid weeks, or their own rate until there are weeks to average. A rate below the minimum wage is raised.",
      "Saat ücretlilere ödeme yapılan son 52 haftanın ortalaması, ortalama alınacak hafta yoksa kendi ücretleri ödenir. Asgari ücretin altında kalan saat ücreti asgari ücrete yükseltilir.",
    ],
    [
      "The window shows the leave year and the days taken so far. The days that are left, and each holiday with its payment, are on the employee's profile, under [[employeeProfile.tabs.holiday]]. For somebody who starts or leaves within the year, the entitlement is for the time of the employment.",
      "Pencere izin yılını ve o güne kadar kullanılan günleri gösterir. Kalan günler ve her iznin ödemesi, çalışanın profilinde [[employeeProfile.tabs.holiday]] sekmesindedir. Yıl içinde başlayan ya da ayrılan birinin izin hakkı, çalıştığı süreye göre hesaplanır.",
    ],
    [
      "Holiday is counted in the [[createPayrollModal.holiday.weekdays]]. Tick them once: the employee's record keeps them. Sick pay and the pay for part of a month count the same days.",
      "İzin, [[createPayrollModal.holiday.weekdays]] bilgisine göre sayılır. Günleri bir kez işaretleyin; çalışanın kaydında kalırlar. Hastalık ödeneği ve ayın bir bölümü için ödenen maaş da aynı günlere göre hesaplanır.",
    ],
  ],
  faq: [
    {
      q: ["Do bank holidays count as holiday?", "Resmî tatiller yıllık izinden sayılır mı?"],
      // Working Time Regulations 1998, reg. 13 and 13A; GOV.UK, "Holiday entitlement".
      a: [
        "The contract decides: by law, the 5.6 weeks of holiday may include them. Enter all days together under [[employeeForms.fields.holidayDays]] on the employee's record: 20 days and 8 bank holidays are 28. Quorvex enters no bank holiday by itself. If somebody has the day off as paid holiday, add it like any other day. A salary stays the same. Hourly staff get holiday pay for it, so lower the hours worked. Whoever works on that day gets the usual pay, unless the contract gives more.",
        "Buna sözleşme karar verir: yasaya göre 5.6 haftalık izin resmî tatilleri içerebilir. Çalışan kaydındaki [[employeeForms.fields.holidayDays]] alanına hepsini birlikte girin: 20 gün ve 8 resmî tatil 28 gün eder. Quorvex resmî tatilleri kendiliğinden eklemez. Çalışan o gün ücretli izinliyse günü diğer izinler gibi girin. Sabit maaş değişmez. Saat ücretlilere o gün için izin ücreti ödenir; bu yüzden çalışılan saati düşürün. O gün çalışan kişi, sözleşmede fazlası yazmıyorsa olağan ücretini alır.",
      ],
    },
    {
      q: [
        "The working days change within the holiday year.",
        "Çalışma günleri izin yılı içinde değişiyor.",
      ],
      a: [
        "[[employeeForms.fields.holidayDays]] counts for the whole year, so enter this year's total: 8 months of 28 days and 4 of 16.8 are 24.3. When the next holiday year begins, enter 16.8.",
        "[[employeeForms.fields.holidayDays]] bütün yıl için geçerlidir. Bu yüzden bu yılın toplamını girin: 28 günden 8 ay ile 16.8 günden 4 ay, 24.3 gün eder. Sonraki izin yılı başlayınca 16.8 girin.",
      ],
    },
    {
      q: [
        "A leaver has taken more holiday than was due.",
        "Ayrılan çalışan hak ettiğinden fazla izin kullanmış.",
      ],
      // Working Time Regulations 1998, reg. 14(4).
      a: [
        "If the contract lets you take it back, lower the last salary or the hours by those days. [[createPayrollModal.holiday.taken]] shows how many they are.",
        "Sözleşme geri almanıza izin veriyorsa son maaşı ya da saatleri o günler kadar düşürün. Kaç gün olduğunu [[createPayrollModal.holiday.taken]] gösterir.",
      ],
    },
    {
      q: [
        "The employee was ill during the holiday. What do I pay, and do they get the days back?",
        "Çalışan izinde hastalandı. Ne öderim, hastalık günleri izninden düşer mi?",
      ],
      // GOV.UK, "Taking sick leave".
      a: [
        "Whoever is ill can take those days as sick leave, and the holiday later. Record the sickness. If the holiday isn't in the payment yet, enter all its dates: the sick days are left out. If it is, choose [[createPayrollModal.holiday.change]] and save it again. If that pay run was sent already, the next one names the sick days of hourly staff: take off their holiday pay, and enter their SSP as [[fields.sickPay]]. [[createPayrollModal.holiday.taken]] goes on counting these days, so allow that many more.",
        "Hastalanan çalışan o günleri hastalık izni sayıp yıllık iznini sonra kullanabilir. Hastalığı kaydedin. İzin henüz ödemede yoksa tarihlerin tamamını girin: hastalık günleri sayılmaz. Ödemedeyse [[createPayrollModal.holiday.change]] düğmesine tıklayıp izni yeniden kaydedin. O bordro gönderildiyse sonraki bordro, saat ücretlilerin hastalık günlerini gösterir: o günlerin izin ücretini kesin ve SSP'yi [[fields.sickPay]] olarak girin. [[createPayrollModal.holiday.taken]] bu günleri saymaya devam eder; çalışana o kadar gün daha izin verin.",
      ],
    },
    {
      q: [
        "How do I pay a second holiday in the same month, or a holiday and a bank holiday?",
        "Aynı ay içinde ikinci bir izni ya da izinle birlikte resmî tatili nasıl öderim?",
      ],
      a: [
        "A payment has one holiday. Choose [[createPayrollModal.holiday.change]], then [[createPayrollModal.holiday.modes.days]], and enter the days of both together: a week and a bank holiday are 6 days.",
        "Bir ödemede tek izin olur. [[createPayrollModal.holiday.change]] düğmesine tıklayın, [[createPayrollModal.holiday.modes.days]] seçin ve ikisinin günlerini birlikte girin: bir hafta ve bir resmî tatil 6 gün eder.",
      ],
    },
    {
      q: [
        "Somebody leaves with holiday that wasn't taken. What do I pay?",
        "Ayrılan çalışanın kullanmadığı izin var. Ne öderim?",
      ],
      a: [
        "Mark the leaver first. In the last pay run, click the name and choose [[createPayrollModal.holiday.title]]. [[createPayrollModal.holiday.taken]] shows the days taken and those due up to the leaving date: the rest is owed. Take off holiday that was taken but never entered here, too. For a salary, choose [[createPayrollModal.holiday.kind.owed]]. Then enter the days that are owed: the sum stands beside [[createPayrollModal.holiday.amount]]. If the contract has no fixed hours, other days can be due: open [[tools.holiday.title]] under [[navigation.tools]], choose [[tools.holiday.irregular_hours]], and enter the [[tools.holiday.hoursDue]] as [[createPayrollModal.holiday.modes.hours]].",
        "Önce ayrılışı işaretleyin. Son bordroda çalışanın adına, sonra [[createPayrollModal.holiday.title]] düğmesine tıklayın. [[createPayrollModal.holiday.taken]] alanı kullanılan günleri ve ayrılış tarihine kadar hak edilenleri gösterir: aradaki fark ödenir. Kullanılmış ama buraya girilmemiş izinleri de çıkarın. Sabit maaşta [[createPayrollModal.holiday.kind.owed]] seçin. Sonra ödenecek günleri girin: tutar [[createPayrollModal.holiday.amount]] satırındadır. Sözleşmede sabit saat yoksa hak edilen süre farklı olabilir: [[navigation.tools]] altında [[tools.holiday.title]] aracını açıp [[tools.holiday.irregular_hours]] seçin ve [[tools.holiday.hoursDue]] değerini [[createPayrollModal.holiday.modes.hours]] olarak girin.",
      ],
    },
    {
      q: ["Why is nothing added?", "Neden hiçbir tutar eklenmiyor?"],
      a: [
        "A salary continues during a holiday, so only average commission and overtime are added. Rolled-up holiday pay is already in every payment. The window says which applies.",
        "Maaş izinde de ödendiği için yalnızca ortalama komisyon ve fazla mesai eklenir. Ücrete dahil (rolled-up) izin ücreti ise zaten her ödemenin içindedir. Hangisinin geçerli olduğu pencerede yazar.",
      ],
    },
    {
      q: [
        "How is rolled-up holiday pay paid?",
        "Ücrete dahil (rolled-up) izin ücreti nasıl ödenir?",
      ],
      a: [
        "An hourly payment has {statRolledUpHoliday}% of its basic pay, overtime and commission as [[fields.holidayPay]]. The amount follows the hours until you type another one, and 0 pays none. If you have raised the hourly rate to include holiday pay, lower it again.",
        "Saat ücretiyle yapılan ödemeye temel ücretin, fazla mesainin ve komisyonun %{statRolledUpHoliday} kadarı [[fields.holidayPay]] olarak eklenir. Başka bir tutar yazmadıkça saatlerle birlikte değişir; 0 yazarsanız ödenmez. Saat ücretini izin ücretini içerecek biçimde yükselttiyseniz yeniden düşürün.",
      ],
    },
    {
      q: [
        "Are overtime and commission in the holiday pay?",
        "Fazla mesai ve komisyon izin ücretine dahil mi?",
      ],
      a: [
        "Only if [[fields.includeExtrasInHoliday]] is ticked on the employee's record. If they are regular, the law wants them in the first four weeks of holiday a year.",
        "Yalnızca çalışanın kaydında [[fields.includeExtrasInHoliday]] işaretliyse. Düzenli ödeniyorlarsa yasa gereği yılın ilk dört haftalık iznine katılmaları gerekir.",
      ],
    },
    {
      q: [
        "What if the holiday began before the pay period?",
        "İzin ödeme döneminden önce başladıysa ne olur?",
      ],
      a: [
        "The window counts the days before it, and leaves them out, unless the payment has imported hours for that time. If no earlier payment has paid them, choose [[createPayrollModal.holiday.modes.days]] and enter the whole holiday.",
        "Pencere önceki günlerin sayısını gösterir, ama onları eklemez; yalnızca ödemede o günlere ait, dosyadan aktarılmış saatler varsa ekler. Önceki bir ödemede ödenmediyse [[createPayrollModal.holiday.modes.days]] seçip iznin tamamını girin.",
      ],
    },
    {
      q: [
        "What if the holiday runs into the next pay period?",
        "İzin sonraki döneme taşarsa ne olur?",
      ],
      a: [
        "Enter all the dates. This payment takes its own days. The next run marks the employee [[marks.plannedHoliday]]: open the row and choose [[createPayrollModal.holiday.plannedCardAdd]]. If the plans change, choose [[employeeProfile.holiday.plan.change]] on the employee's profile, under [[employeeProfile.tabs.holiday]].",
        "Tarihlerin tamamını girin. Bu ödeme yalnızca kendi günlerini alır. Sonraki bordroda çalışan [[marks.plannedHoliday]] olarak işaretlenir; satırı açıp [[createPayrollModal.holiday.plannedCardAdd]] düğmesine tıklayın. Plan değişirse çalışanın profilinde [[employeeProfile.tabs.holiday]] sekmesini açıp [[employeeProfile.holiday.plan.change]] düğmesini kullanın.",
      ],
    },
    {
      q: [
        "Other software paid most of the 52 weeks. How do I count them?",
        "52 haftanın çoğu başka bir programla ödendi. Bunları nasıl hesaba katarım?",
      ],
      a: [
        "Choose [[imported.open]] and import them once, under [[timesheetImport.history.title]].",
        "[[imported.open]] penceresindeki [[timesheetImport.history.title]] bölümünden bir kez içe aktarın.",
      ],
    },
    {
      q: ["Can I type the amount myself?", "Tutarı kendim yazabilir miyim?"],
      a: [
        "Yes. Enter the holiday first, so that its days count. Then change the amount under [[fields.holidayPay]]. For a salary, choose [[details.addField]] to see it.",
        "Evet. Günlerin sayılması için önce izni girin. Sonra [[fields.holidayPay]] alanındaki tutarı değiştirin. Sabit maaşta bu alanı [[details.addField]] menüsünden ekleyin.",
      ],
    },
  ],
});
