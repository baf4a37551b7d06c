import { defineTopic } from "../../topic.ts";
import { WHERE_PROFILE } from "../statutoryPay/blocks.ts";
import { PROFILE_STEP } from "../steps.ts";

export const pensions = defineTopic({
  id: "pay-pensions",
  cat: "pay",
  tags: ["pension", "payroll", "employees"],
  goTo: "employee",
  related: ["pay-run", "gs-company"],
  title: ["Workplace pension contributions", "İş yeri emeklilik katkı payları"],
  summary: [
    "Put an employee in the pension or opt them out, and record what was paid to the provider.",
    "Çalışanı emeklilik planına alın ya da plandan çıkarın; sağlayıcıya ödenenleri kaydedin.",
  ],
  where: [...WHERE_PROFILE, "[[employeeProfile.tabs.pension]]"],
  before: [
    [
      "From the provider: the employee's and the employer's rate, and the scheme's tax relief method.",
      "Sağlayıcıdan: çalışanın ve işverenin oranları ile planın vergi indirimi yöntemi.",
    ],
    [
      "You decide who must be enrolled. The data check names people whose age and usual pay suggest it, but only until a choice is made on their record. So before you choose [[employeeForms.form.optOut]], check whether the law wants them in: a question below says whom. Contributions are worked out for those you mark as members.",
      "Kimin plana alınması gerektiğine siz karar verirsiniz. Veri kontrolü, yaşına ve olağan ücretine göre alınması gerekebilecek kişileri gösterir; ama yalnızca kayıtlarında seçim yapılana kadar. Bu yüzden [[employeeForms.form.optOut]] seçmeden önce yasanın bunu gerektirip gerektirmediğine bakın: kimlerin alınacağı aşağıdaki sorulardadır. Katkı payı, üye olarak işaretledikleriniz için hesaplanır.",
    ],
  ],
  steps: [
    PROFILE_STEP,
    {
      image: "sta-pension-1",
      title: ["Set the membership and the rates", "Üyeliği ve oranları ayarlayın"],
      text: [
        "On the [[employeeProfile.tabs.pension]] tab choose [[employeeProfile.pension.settings.title]]. Tick [[employeeProfile.pension.settings.isMember]] (1), enter both rates (2), check the [[employeeProfile.pension.settings.relief]] (3) and save. Every pay run now takes the contributions.",
        "[[employeeProfile.tabs.pension]] sekmesinde [[employeeProfile.pension.settings.title]] seçin. [[employeeProfile.pension.settings.isMember]] (1) kutusunu işaretleyin, iki oranı (2) girin, [[employeeProfile.pension.settings.relief]] (3) alanını kontrol edip kaydedin. Artık her bordroda katkı payı hesaplanır.",
      ],
    },
    {
      image: "sta-pension-2",
      title: ["Pay the provider, and record it", "Sağlayıcıya ödeyin ve kaydedin"],
      text: [
        "Pay by the provider's due date. Then choose [[payroll.pensions]] on the company's [[companyCard.buttons.payroll]] page, tick what you paid (1) and mark it as paid (2).",
        "Ödemeyi sağlayıcının belirlediği tarihe kadar yapın. Sonra şirketin [[companyCard.buttons.payroll]] sayfasında [[payroll.pensions]] seçin, ödediklerinizi (1) işaretleyip ödendi olarak kaydedin (2).",
      ],
      tip: [
        "If the provider collects by direct debit, switch on <b>Auto-Paid</b> on the employee's [[employeeProfile.tabs.pension]] tab.",
        "Sağlayıcı otomatik ödemeyle tahsil ediyorsa çalışanın [[employeeProfile.tabs.pension]] sekmesinde <b>Auto-Paid</b> anahtarını açın.",
      ],
    },
    {
      kind: "done",
      title: ["You can see what is still owed", "Kalan borcu görebilirsiniz"],
      text: [
        "[[pensionContributions.stats.unpaid]] shows the rest. This record moves no money and tells neither the provider nor HMRC anything.",
        "Kalan tutar [[pensionContributions.stats.unpaid]] kutusundadır. Bu kayıt para göndermez; sağlayıcıya ya da HMRC'ye bildirim yapmaz.",
      ],
    },
  ],
  checks: [
    [
      "Contributions are on qualifying earnings, with the limits of the tax year and the pay frequency.",
      "Katkı payı, vergi yılının ve ödeme sıklığının sınırlarıyla, qualifying earnings üzerinden hesaplanır.",
    ],
    [
      "While a leave is paid, the employer contributes on the usual pay, and the employee on what is paid.",
      "Ücretli izin süresince işveren olağan ücret üzerinden, çalışan ise ödenen tutar üzerinden katkı payı öder.",
    ],
    [
      "A member needs at least one rate above 0.",
      "Üyenin oranlarından en az biri 0'dan büyük olmalıdır.",
    ],
    [
      "Nothing is taken for an off-payroll worker or for somebody who is paid a pension.",
      "Off-payroll çalışanından ve emekli maaşı alan kişiden kesinti yapılmaz.",
    ],
  ],
  faq: [
    {
      q: ["Do I have to do pensions?", "Emeklilik planı zorunlu mu?"],
      // Pensions Act 2008 s. 3, and The Pensions Regulator, "Employer duties".
      a: [
        "Yes, for most employees aged 22 to State Pension age with more than {statEnrolmentPay} a year. By law, you must put them in a workplace pension, and you pay in, too. Choose a provider, then mark them as members here. More than {statEnrolmentMonthlyPay} in a single month counts, too, or {statEnrolmentWeeklyPay} in a single week if you pay weekly: check this yourself after extra hours or a bonus.",
        "Evet; yılda {statEnrolmentPay} üzerinde kazanan, 22 yaşından State Pension yaşına kadar olan çalışanların çoğu için. Onları yasa gereği iş yeri emeklilik planına almalısınız; siz de katkı payı ödersiniz. Bir sağlayıcı seçin, sonra onları burada üye olarak işaretleyin. Tek bir ayda {statEnrolmentMonthlyPay}, haftalık ödemede tek bir haftada {statEnrolmentWeeklyPay} üzerindeki ücret de sayılır; ek saat ya da prim ödediğinizde bunu kendiniz kontrol edin.",
      ],
    },
    {
      q: [
        "By when must somebody be in the pension? Can I postpone it?",
        "Çalışan plana ne zamana kadar alınmalı? Erteleyebilir miyim?",
      ],
      // Pensions Act 2008 s. 4, and The Pensions Regulator, "Employer duties".
      a: [
        "Within six weeks of the day from which the law wants it: mostly the first day at work. By then you must also write to them about it: The Pensions Regulator's website has letters that you only fill in. You can postpone it by up to three months if you tell them so in writing within the same six weeks: until then, choose [[employeeForms.form.optOut]]. Put a date into the calendar: Quorvex doesn't remind you. A new employer must also tell The Pensions Regulator what was done (the declaration of compliance), within five months of the first employee's first day.",
        "Yasanın zorunlu kıldığı günden, çoğunlukla ilk iş gününden sonra altı hafta içinde. Bu sürede çalışana yazılı bilgi de vermelisiniz: The Pensions Regulator'ın sitesinde hazır mektuplar vardır. Aynı altı hafta içinde yazılı olarak bildirirseniz üç aya kadar erteleyebilirsiniz; o zamana kadar [[employeeForms.form.optOut]] seçin. Tarihi takvime ekleyin; Quorvex hatırlatmaz. Yeni işveren ayrıca, ilk çalışanın ilk iş gününden sonra beş ay içinde yaptıklarını The Pensions Regulator'a bildirmelidir (declaration of compliance).",
      ],
    },
    {
      q: [
        "Somebody should have been in the pension since August. What now?",
        "Bir çalışan ağustostan beri emeklilik planında olmalıydı. Ne yapmalıyım?",
      ],
      // The Pensions Regulator, "Late enrolment" and "Maintaining contributions".
      a: [
        "Put them in now, and ask the provider how to pay what was missed. Contributions are normally paid back to the day from which they were due: yours in full, and the employee's too, which may be spread over some months. To enter them, raise the rates for a while in [[employeeProfile.pension.settings.title]]. If four months with the same pay were missed, an employer's rate of 15% instead of 3% pays them and this month in one pay run, and an employee's rate of 10% instead of 5% catches up in four months. Then enter the usual rates again.",
        "Çalışanı hemen plana alın ve ödenmeyen katkı paylarının nasıl yatırılacağını sağlayıcıya sorun. Katkı payları normalde zorunlu oldukları günden başlayarak ödenir: sizinki tek seferde, çalışanınki ise birkaç aya yayılabilir. Bunları girmek için [[employeeProfile.pension.settings.title]] penceresinde oranları bir süre yükseltin. Ücretin aynı kaldığı dört ay atlandıysa işveren oranını %3 yerine %15 yapın: tek bordroda dört ay da bu ay da ödenir. Çalışan oranı %5 yerine %10 olursa fark dört ayda kapanır. Sonra olağan oranları yeniden girin.",
      ],
    },
    {
      q: [
        "Our scheme counts the whole pay, as for teachers, councils or the NHS.",
        "Planımız ücretin tamamını sayıyor (öğretmenler, belediyeler ya da NHS gibi).",
      ],
      a: [
        "Quorvex can do this only for pay that stays the same and is more than £520 a month. Put the employee in the pension, and type each contribution as a percentage of the qualifying earnings. These are the monthly pay less £520. Pay above £50,270 a year doesn't count. A teacher on £36,000 a year owes £222 a month. Type 8.9516: of £2,480 (£3,000 less £520), that is £222.00. After each change of the pay, work out the rates again.",
        "Quorvex bunu yalnızca değişmeyen ve ayda £520'den fazla olan ücretlerde yapabilir. Çalışanı plana alın ve her katkı payını qualifying earnings yüzdesi olarak yazın. Bu kazanç, aylık ücretten £520 çıkarılarak bulunur. Yılda £50,270'i aşan ücret sayılmaz. Yılda £36,000 kazanan bir öğretmenin katkı payı ayda £222'dir. 8.9516 yazın: £2,480 (£3,000 eksi £520) üzerinden £222.00 eder. Ücret her değiştiğinde oranları yeniden hesaplayın.",
      ],
    },
    {
      q: [
        "The pay run is refused because no relief method is set.",
        "Vergi indirimi yöntemi seçilmediği için bordro reddediliyor.",
      ],
      a: [
        "In the company's menu choose [[companyCard.buttons.settings]], and on [[companySettingsModal.tabs.payroll]] choose the [[pensionScheme.method]] that the provider uses.",
        "Şirketin menüsünden [[companyCard.buttons.settings]] seçin ve [[companySettingsModal.tabs.payroll]] sekmesindeki [[pensionScheme.method]] alanında sağlayıcının kullandığı yöntemi işaretleyin.",
      ],
    },
    {
      q: [
        "An employee opts out. What do I change?",
        "Çalışan plandan çıkıyor. Neyi değiştirmeliyim?",
      ],
      // Automatic Enrolment Regulations 2010 (SI 2010/772), reg. 11, and The Pensions Regulator, detailed guidance 7,
      // "Opting out". A contribution under net pay was free of tax, but bore NICs.
      a: [
        "Untick [[employeeProfile.pension.settings.isMember]]. Later pay runs take nothing. If they opted out within the month allowed, the employer must refund what was taken within a month of the notice (The Pensions Regulator). Arrange the refund with the provider. Then mark the refunded contribution as paid. With [[pensionScheme.reliefAtSource]], pay it outside the pay run. With a [[pensionScheme.netPay]] it is taxable pay without NICs, and Quorvex has no field for that.",
        "[[employeeProfile.pension.settings.isMember]] işaretini kaldırın. Sonraki bordrolarda kesinti olmaz. Çalışan tanınan bir aylık sürede çıktıysa işveren, kesilenleri bildirimden sonra bir ay içinde iade etmelidir (The Pensions Regulator). İadeyi sağlayıcıyla kararlaştırın. Sonra iade edilen katkı payını ödendi olarak işaretleyin. [[pensionScheme.reliefAtSource]] yönteminde bordro dışında ödeyin. [[pensionScheme.netPay]] yönteminde iade, NIC kesilmeyen vergiye tabi ücrettir; Quorvex'te bunun için alan yoktur.",
      ],
    },
    {
      q: [
        "How do I enter a pension by salary sacrifice?",
        "Salary sacrifice ile ödenen emeklilik katkısını nasıl girerim?",
      ],
      a: [
        "Enter the salary after the sacrifice, 0 as the employee's rate, and an employer's rate that gives everything paid into the pension. The pay must not fall below the minimum wage.",
        "Maaşı, vazgeçilen tutar düşülmüş olarak girin. Çalışan oranına 0, işveren oranına da plana ödenen tutarın tamamını veren oranı yazın. Ücret asgari ücretin altına düşmemelidir.",
      ],
    },
    {
      q: ["Why was nothing deducted for a member?", "Üyeden neden kesinti yapılmadı?"],
      a: [
        "The pay was probably below the lower limit of qualifying earnings. [[tools.rates.open]] in [[navigation.tools]] shows the yearly limits.",
        "Ücret büyük olasılıkla qualifying earnings alt sınırının altındaydı. Yıllık sınırlar [[navigation.tools]] sayfasındaki [[tools.rates.open]] penceresindedir.",
      ],
    },
    {
      q: ["Can I record a part payment?", "Kısmi ödeme kaydedebilir miyim?"],
      a: [
        "Yes. On the employee's [[employeeProfile.tabs.pension]] tab choose [[employeeProfile.pension.markAsPaidModal.title]] and change the amount.",
        "Evet. Çalışanın [[employeeProfile.tabs.pension]] sekmesinde [[employeeProfile.pension.markAsPaidModal.title]] seçip tutarı değiştirin.",
      ],
    },
  ],
});
