import { defineTopic } from "../../topic.ts";
import {
  FPS_DEADLINE,
  MISSED_PAYDAY,
  REVIEW_AND_SEND,
  RUN_ACCEPTED,
  WHERE_PAYROLL,
} from "../payroll/runSteps.ts";
import { OPEN_PAYROLL } from "../steps.ts";

export const sendFps = defineTopic({
  id: "sub-fps",
  cat: "sub",
  tags: ["fps", "hmrc", "payroll"],
  goTo: "payroll",
  related: ["pay-run", "sub-rejected", "sub-late", "sub-stuck"],
  title: ["Send an FPS to HMRC", "HMRC'ye FPS gönderme"],
  summary: [
    "Every pay run has an FPS, its RTI report. Submit one that was saved but not sent, and see whether HMRC has it.",
    "Her bordronun bir FPS'i vardır. Kaydedilip gönderilmemiş olanı gönderin ve HMRC'ye ulaştığını görün.",
  ],
  where: [...WHERE_PAYROLL, "[[banner.send]]"],
  before: [
    [
      "A new pay run sends its FPS in its last step. You need these steps only if that didn't happen.",
      "Yeni bordro, FPS'ini son adımda kendisi gönderir. Bu adımlar yalnızca gönderim yapılamadıysa gerekir.",
    ],
    FPS_DEADLINE,
  ],
  steps: [
    OPEN_PAYROLL,
    {
      image: "sub-fps-1",
      title: ["Check the run and send it", "Bordroyu kontrol edip gönderin"],
      text: [
        "Runs that HMRC doesn't have are listed at the top. [[banner.recheck]] (1) builds the FPS again from the records as they are now, and [[banner.send]] (2) sends it. The menu (3) opens or discards the run.",
        "HMRC'ye ulaşmamış bordrolar sayfanın üstünde listelenir. [[banner.recheck]] (1) FPS'i güncel kayıtlardan yeniden oluşturur, [[banner.send]] (2) gönderir. Menüden (3) bordroyu açabilir ya da silebilirsiniz.",
      ],
      branches: [
        {
          title: "[[submissionStatus.draft]]",
          text: [
            "The FPS didn't pass the checks, so there is no send button. Correct each problem that is listed under the run, and check again.",
            "FPS kontrollerden geçemediği için gönder düğmesi görünmez. Bordronun altında listelenen sorunları düzeltip yeniden kontrol edin.",
          ],
        },
        {
          title: "[[submissionStatus.pending]]",
          text: [
            "The FPS has gone and the answer hasn't come yet. The page updates by itself.",
            "FPS gitti, yanıt henüz gelmedi. Sayfa kendiliğinden güncellenir.",
          ],
        },
      ],
    },
    RUN_ACCEPTED,
  ],
  checks: [
    [
      "The FPS is checked against HMRC's rules before it leaves.",
      "FPS gönderilmeden önce HMRC'nin kurallarına göre denetlenir.",
    ],
    [
      "A run that has gone, or is going, can't be sent a second time.",
      "Gönderilmiş ya da gönderilmekte olan bordro ikinci kez gönderilemez.",
    ],
    [
      "The bell reminds you of an unsent run from two days before its payday.",
      "Zil, gönderilmemiş bordroyu ödeme gününden iki gün önce hatırlatmaya başlar.",
    ],
  ],
  faq: [
    {
      q: [
        "It says that the record has changed since the pay run was worked out.",
        "Bordro hesaplandıktan sonra kaydın değiştiği yazıyor.",
      ],
      a: [
        "The tax code, tax basis, NI details or director details are no longer those that the pay was calculated with. Choose [[again.make]]: what you entered is kept, and you check the new figures before you send them. If people were paid before a new tax code came, put the old code back, send this run, and then enter the new one.",
        "Vergi kodu, vergi esası, NI ya da direktör bilgileri artık ücretin hesaplandığı bilgiler değil. [[again.make]] seçin: girdikleriniz korunur, yeni rakamları göndermeden önce kontrol edersiniz. Yeni vergi kodu gelmeden önce ödeme yapıldıysa eski kodu geri girin, bu bordroyu gönderin ve sonra yeni kodu girin.",
      ],
    },
    {
      q: [
        "It says that the rates of a tax year have changed.",
        "Bir vergi yılının oranlarının değiştiği yazıyor.",
      ],
      a: [
        "The year's figures were published or corrected after the pay had been worked out. Choose [[again.make]], and the pay is worked out with the new ones.",
        "Yılın rakamları, ücret hesaplandıktan sonra yayımlandı ya da düzeltildi. [[again.make]] seçin; ücret yeni rakamlarla hesaplanır.",
      ],
    },
    {
      q: [
        "The FPS couldn't be sent. May I try again?",
        "FPS gönderilemedi. Yeniden deneyebilir miyim?",
      ],
      a: [
        "Yes, if the run is [[submissionStatus.ready]] again: nothing reached HMRC. If it shows [[banner.stuck.open]] instead, the FPS may have arrived, so find that out first.",
        "Bordro yeniden [[submissionStatus.ready]] durumundaysa evet; HMRC'ye hiçbir şey ulaşmamıştır. Bunun yerine [[banner.stuck.open]] düğmesi görünüyorsa FPS ulaşmış olabilir; önce bunu öğrenin.",
      ],
    },
    {
      q: [
        "It says that your system couldn't send the pay run yet.",
        "Sisteminizin bordroyu henüz gönderemediği yazıyor.",
      ],
      a: [
        "You don't have to do anything: it is sent by itself, and only once. The same is true of an EPS.",
        "Bir şey yapmanız gerekmez: bordro kendiliğinden ve yalnızca bir kez gönderilir. EPS için de aynısı geçerlidir.",
      ],
    },
    {
      q: [
        "Why must I review a run from the previous agent?",
        "Önceki büronun bordrosunu neden incelemem gerekiyor?",
      ],
      a: [
        "It came with the company's transfer, and you are the one who sends it. Open it, check it, and choose [[companyTransfer.carried.markReviewed]].",
        "Bordro şirketin devriyle geldi ve onu siz göndereceksiniz. Açıp kontrol edin, ardından [[companyTransfer.carried.markReviewed]] düğmesine tıklayın.",
      ],
    },
  ],
});

export const sendLate = defineTopic({
  id: "sub-late",
  cat: "sub",
  tags: ["fps", "hmrc"],
  goTo: "payroll",
  related: ["sub-fps", "pay-missed", "sub-eps"],
  title: ["Send an FPS late", "Geç FPS gönderme"],
  summary: [
    "Payday has passed and HMRC hasn't been told. Report it now, and give a reason only if it is true.",
    "Ödeme günü geçti ve HMRC'ye bildirilmedi. Hemen bildirin; nedeni yalnızca doğruysa belirtin.",
  ],
  where: WHERE_PAYROLL,
  before: [MISSED_PAYDAY, FPS_DEADLINE],
  steps: [
    OPEN_PAYROLL,
    {
      image: "sub-late-2",
      title: ["If the run is already saved", "Bordro zaten kayıtlıysa"],
      text: [
        "Choose [[banner.send]] at the top of the page. If a reason is true, choose it for everybody (1) or for each person. If none is, leave [[lateReasons.none]]: HMRC may then charge a penalty. Choose [[createPayrollModal.lateReasonDialog.saveAndSend]] (2).",
        "Sayfanın üstündeki [[banner.send]] düğmesine tıklayın. Doğru olan bir neden varsa herkes için (1) ya da kişi kişi seçin. Yoksa [[lateReasons.none]] olarak bırakın; HMRC ceza uygulayabilir. Ardından [[createPayrollModal.lateReasonDialog.saveAndSend]] (2) düğmesine tıklayın.",
      ],
    },
    {
      image: "sub-late-1",
      title: ["If the run isn't made yet", "Bordro henüz yapılmadıysa"],
      text: [
        "Choose [[payroll.newRun]]. It starts with the missed payday as the [[createPayrollModal.paymentDate]] (1). On [[createPayrollPage.steps.details]], fill in [[late.forAll]] (2) only with a reason that is true. Then review the run and send it.",
        "[[payroll.newRun]] düğmesine tıklayın. [[createPayrollModal.paymentDate]] (1), kaçırılan ödeme günüyle gelir. [[createPayrollPage.steps.details]] adımında [[late.forAll]] (2) alanını yalnızca doğru olan bir neden varsa doldurun. Ardından bordroyu kontrol edip gönderin.",
      ],
    },
    RUN_ACCEPTED,
  ],
  checks: [
    [
      "A run is late from the day after its payday, by the date in London.",
      "Bordro, Londra tarihine göre ödeme gününün ertesi gününden itibaren gecikmiş sayılır.",
    ],
    [
      "The bell warns you once a run is late, whether it isn't sent or isn't made yet, and urgently after three days.",
      "Gönderilmemiş ya da henüz hazırlanmamış bir bordro geciktiğinde zil uyarır; üç günden sonra uyarı acil olur.",
    ],
    [
      "If HMRC was already paid for that tax month, more is due now: [[companyDetails.tabs.hmrc]] has the month's new amount.",
      "O vergi ayı için HMRC'ye zaten ödeme yapıldıysa borç artmıştır: ayın yeni tutarı [[companyDetails.tabs.hmrc]] sekmesindedir.",
    ],
  ],
  faq: [
    {
      q: ["Which reason do I choose?", "Hangi nedeni seçmeliyim?"],
      a: [
        "Only one that is true. [[lateReasons.G]] is for something outside the employer's control, and [[lateReasons.H]] for putting an earlier FPS right. If none fits, leave [[lateReasons.none]]: the FPS is still sent.",
        "Yalnızca doğru olanı. [[lateReasons.G]] işverenin elinde olmayan durumlar, [[lateReasons.H]] önceki bir FPS'in düzeltilmesi içindir. Hiçbiri uymuyorsa [[lateReasons.none]] olarak bırakın; FPS yine gönderilir.",
      ],
    },
    {
      q: ["Will there be a penalty?", "Ceza kesilir mi?"],
      a: [
        "HMRC decides. It doesn't usually charge one for an FPS that arrives within three days of payday, unless that happens regularly.",
        "Buna HMRC karar verir. Ödeme gününden sonraki üç gün içinde ulaşan FPS için, bu alışkanlık hâline gelmedikçe genellikle ceza kesmez.",
      ],
    },
    {
      q: [
        "Several paydays are unreported. In which order?",
        "Bildirilmemiş birkaç ödeme günü var. Hangi sırayla?",
      ],
      a: [
        "Oldest first, one run for each payday. Once an employee has a later payment, an earlier date of that tax year is refused.",
        "En eskisinden başlayarak her ödeme günü için bir bordro yapın. Çalışanın daha sonraki bir ödemesi varsa o vergi yılında daha önceki bir tarih kabul edilmez.",
      ],
    },
  ],
});

export const correctMistake = defineTopic({
  id: "sub-mistake",
  cat: "sub",
  tags: ["fps", "hmrc", "payroll"],
  goTo: "payroll",
  related: ["pay-extra", "pay-adjustments", "emp-tax-code", "ye-arrears"],
  title: [
    "Correct a mistake: an overpaid or underpaid employee",
    "Bordro hatasını düzeltme: fazla ya da eksik ödeme",
  ],
  summary: [
    "Undo a pay run that is wrong and unsent, or put a sent one right with the next payment.",
    "Yanlış maaş içeren ve gönderilmemiş bordroyu silin ya da gönderilmiş olanı sonraki ödemeyle düzeltin.",
  ],
  where: WHERE_PAYROLL,
  before: [
    [
      "What was paid, what should have been paid, and the run's status on the [[payroll.title]] page.",
      "Ödenen tutar, ödenmesi gereken tutar ve bordronun [[payroll.title]] sayfasındaki durumu.",
    ],
  ],
  steps: [
    OPEN_PAYROLL,
    {
      image: "sub-mistake-1",
      title: [
        "If HMRC doesn't have the run, make it again",
        "Bordro HMRC'ye ulaşmadıysa yeniden yapın",
      ],
      text: [
        "For a run that is [[submissionStatus.draft]], [[submissionStatus.ready]] or [[submissionStatus.rejected]], open its menu at the top of the page and choose [[again.make]]. Everything that you entered is there, so you only correct the mistake. If the payday has passed and the net pay changes, the next pay run has a button that adds the difference or takes it off. [[banner.discard]] (1) deletes the run for good.",
        "Bordro [[submissionStatus.draft]], [[submissionStatus.ready]] ya da [[submissionStatus.rejected]] durumundaysa sayfanın üstündeki menüsünden [[again.make]] seçin. Girdikleriniz yerinde durur, yalnızca hatayı düzeltirsiniz. Ödeme günü geçtiyse ve net ücret değişiyorsa, sonraki bordrodaki bir düğme farkı ekler ya da keser. [[banner.discard]] (1) bordroyu tümüyle siler.",
      ],
    },
    {
      title: [
        "If HMRC has accepted it, correct it in a new payment",
        "HMRC kabul ettiyse yeni bir ödemeyle düzeltin",
      ],
      text: [
        "An accepted run can't be changed or deleted.",
        "Kabul edilmiş bordro değiştirilemez ve silinemez.",
      ],
      branches: [
        {
          title: ["Too little was paid", "Eksik ödendiyse"],
          text: [
            "Pay the difference now as an [[createPayrollModal.extra.offer]], or add it to the next run.",
            "Farkı hemen [[createPayrollModal.extra.offer]] olarak ödeyin ya da sonraki bordroya ekleyin.",
          ],
        },
        {
          title: ["Too much was paid", "Fazla ödendiyse"],
          text: [
            "Tell the employee, and lower the next payment by the difference: the salary, or for hourly pay the rate, but never the hours. That corrects the year's pay and, with a cumulative code, its tax. If it takes more than one payment, make a note: nothing asks about the second instalment. National Insurance and student loans belong to each payment by itself, so they may stay too high or too low: Quorvex can't correct them. If somebody has left and no more pay is due, Quorvex can't lower the figures. Report the leaving from here, or later pay runs can include them again. If they pay the difference back, don't give a P45 from here: send HMRC the year's right totals with other RTI software (HMRC has a free one), under the same payroll ID, and give the P45 from there. The HMRC payments tab keeps the old amount, so pay what HMRC's own account shows.",
            "Çalışana haber verin ve sonraki ödemeyi fark kadar azaltın: maaşı, saatlik ücrette ise saat ücretini düşürün; saatleri değiştirmeyin. Böylece yılın ücreti, kümülatif kodda vergisi de düzelir. Birden çok ödemeden kesiyorsanız not edin: ikinci taksit size hatırlatılmaz. National Insurance ve öğrenim kredisi her ödeme için ayrı hesaplandığından fazla ya da eksik kalabilir; Quorvex bunları düzeltemez. Çalışan ayrıldıysa ve ödenecek başka bir şey yoksa Quorvex rakamları düşüremez. Ayrılışı buradan bildirin; yoksa sonraki bordrolar onu yeniden içerebilir. Farkı geri öderse P45'i buradan vermeyin: yılın doğru toplamlarını HMRC'ye aynı bordro numarasıyla başka bir RTI yazılımından (HMRC'nin ücretsiz bir yazılımı var) gönderin ve P45'i oradan verin. HMRC ödemeleri sekmesinde eski tutar kalır; bu yüzden HMRC'nin kendi hesabında görünen tutarı ödeyin.",
          ],
        },
        {
          title: [
            "The tax code or a personal detail was wrong",
            "Vergi kodu ya da kişisel bir bilgi yanlışsa",
          ],
          text: [
            "Correct the employee's record: the next FPS reports it. A cumulative code puts the year's tax right in the next payment; a Week 1/Month 1 code doesn't. National Insurance isn't corrected by this. If earlier payments had the wrong letter or date of birth, pay back what the employee paid too much. After the tax year's last payday, send HMRC the right totals with other RTI software (HMRC has a free one), under the same payroll ID.",
            "Çalışan kaydını düzeltin; sonraki FPS doğrusunu bildirir. Kümülatif kod yılın vergisini sonraki ödemede düzeltir, Week 1/Month 1 kodu düzeltmez. National Insurance ise böyle düzelmez. Önceki ödemelerde harf ya da doğum tarihi yanlışsa çalışandan fazla kesileni geri ödeyin. Vergi yılının son ödeme gününden sonra doğru toplamları HMRC'ye aynı bordro numarasıyla başka bir RTI yazılımından (HMRC'nin ücretsiz bir yazılımı var) gönderin.",
          ],
        },
      ],
    },
    REVIEW_AND_SEND,
    {
      kind: "done",
      title: ["HMRC has the right totals", "HMRC'deki toplamlar düzeldi"],
      text: [
        "Every FPS carries the figures for the year to date, so the new one brings HMRC up to date.",
        "Her FPS yıl içi toplamları taşıdığı için yeni FPS, HMRC'deki rakamları günceller.",
      ],
    },
  ],
  checks: [
    [
      "Discarding a run deletes its payslips, and its employees can be paid for the period again.",
      "Bordro silinince maaş pusulaları da silinir ve çalışanlara o dönem için yeniden ödeme yapılabilir.",
    ],
    [
      "A run that has gone, or is going, to HMRC can't be discarded.",
      "HMRC'ye gönderilmiş ya da gönderilmekte olan bordro silinemez.",
    ],
  ],
  faq: [
    {
      q: [
        "I chose [[again.make]], but then closed the pay run.",
        "[[again.make]] seçtim ama bordroyu kapattım.",
      ],
      a: [
        "Nothing is lost. Choose [[again.continue]] at the top of the [[payroll.title]] page. What you entered is kept until the new run is made, for up to 60 days. Until then, its people can't be in a later pay run.",
        "Hiçbir şey kaybolmadı. [[payroll.title]] sayfasının üstünde [[again.continue]] seçin. Girdikleriniz yeni bordro yapılana kadar, en çok 60 gün saklanır. O zamana kadar bu kişiler sonraki bir bordroya eklenemez.",
      ],
    },
    {
      q: ["Why can't I discard an unsent run?", "Gönderilmemiş bordroyu neden silemiyorum?"],
      a: [
        "A later run that went to HMRC, or still has to, includes it in its year-to-date figures. Choose [[banner.recheck]], send it as it is, and correct the mistake in the next payment.",
        "HMRC'ye giden ya da gitmesi gereken sonraki bir bordronun yıl içi toplamları onu içeriyor. [[banner.recheck]] seçip bordroyu olduğu gibi gönderin, hatayı sonraki ödemede düzeltin.",
      ],
    },
    {
      q: ["I left somebody out of the run.", "Bir çalışanı bordroya eklemeyi unuttum."],
      a: [
        "Pay them now, and make a second run. Its payment date is the payday that they missed, even if they get the money only now. If they have been paid since, it is their last payday: tick [[createPayrollModal.extra.offer]] there. The FPS is then late, so choose the reason that is true, or none.",
        "Ödemeyi şimdi yapın ve ikinci bir bordro hazırlayın. Para ancak şimdi ödense bile ödeme tarihi, kaçırılan ödeme günüdür. O günden sonra ödeme aldıysa tarih son ödeme günüdür; orada [[createPayrollModal.extra.offer]] seçin. FPS o zaman geç gider; doğru olan nedeni seçin, yoksa boş bırakın.",
      ],
    },
    {
      q: [
        "How do I lower hourly pay without changing the hours?",
        "Saatleri değiştirmeden saatlik ücreti nasıl azaltırım?",
      ],
      // National Minimum Wage Regulations 2015, reg. 12: taking back an overpayment doesn't lower the pay that counts.
      a: [
        "Divide the pay that is right for this payment by the hours worked, and type the result as the rate. If it doesn't come out even, round it down and add the missing pence under [[fields.bonus]]. Fewer hours would be wrong on the payslip and in the average for holiday pay. The lowered rate can be less than the minimum wage, so keep a note of the overpayment that it takes back.",
        "Bu ödemede verilmesi gereken ücreti çalışılan saate bölün ve sonucu saat ücreti olarak yazın. Tam bölünmüyorsa aşağı yuvarlayıp eksik kalan peniyi [[fields.bonus]] sütununa ekleyin. Saatleri azaltırsanız maaş pusulası ve yıllık izin ücretinin ortalaması yanlış olur. Düşürülen saat ücreti asgari ücretin altında görünebilir; bu yüzden geri alınan fazla ödemeyi not edin.",
      ],
    },
    {
      q: ["The mistake was in last tax year.", "Hata geçen vergi yılında yapılmış."],
      a: [
        "<b>Too little was paid:</b> pay what is owed as arrears of the closed year. The correcting FPS, with late reason H, follows by itself. <b>Too much was paid:</b> Quorvex can't lower a closed year's figures. Send HMRC that year's right totals with other RTI software (HMRC has a free one). The employee repays the net amount and gets a letter with the right figures, because a new P60 from Quorvex would print the old ones. After that, pay no arrears of that year in Quorvex.",
        "<b>Eksik ödendiyse:</b> eksik kalan tutarı kapanmış yılın gecikmiş ödemesi olarak ödeyin. Gecikme nedeni H olan düzeltme FPS'i kendiliğinden gider. <b>Fazla ödendiyse:</b> Quorvex kapanmış yılın rakamlarını düşüremez. O yılın doğru toplamlarını HMRC'ye başka bir RTI yazılımıyla (HMRC'nin ücretsiz bir yazılımı var) gönderin. Çalışan net tutarı geri öder ve doğru rakamları içeren bir mektup alır; Quorvex'ten alınacak yeni P60 eski rakamları gösterir. Bundan sonra o yılın gecikmiş ödemesini Quorvex'te yapmayın.",
      ],
    },
  ],
});
