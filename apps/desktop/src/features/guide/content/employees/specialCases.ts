/*
 * Supplies guide text for three situations where ordinary payroll steps aren't enough: a director,
 * an off-payroll worker, and a person paid by two employers. Each is a plain object handed to
 * defineTopic when the module loads, so there is no logic here, only content and its order. Text
 * comes in pairs, English first and Turkish second, and both halves must carry the same [[label
 * keys]] and the same (1), (2) numbers, which appear only in steps that have an image. Shared
 * steps and navigation paths come from steps.ts, so an edit there changes these topics too. Topics
 * refer to one another by id string, so a renamed id must also be changed in every related list.
 */
import { defineTopic } from "../../topic.ts";
import { ADD_EMPLOYEE, EDIT_EMPLOYEE, ENTER_PAY, WHERE_ADD, WHERE_EDIT } from "./steps.ts";

/**
 * WHERE_EDIT is spread and then extended, so the path ends at the accounting step without altering
 * the shared array. The two methods are branches of one step because they are options of the same
 * field. Their wording must agree with the done step and with the first FAQ answer, which explain
 * the same jump in NI from each method. For a shortfall, take pay of £500 and deductions of £620:
 * £120 goes in as an advance that the director repays. If the company bears that £120, it is pay,
 * so the pay is raised instead. The ceasedOn step follows the done step because it applies only
 * when the directorship ends.
 */
export const director = defineTopic({
  id: "emp-director",
  cat: "emp",
  tags: ["director", "employees"],
  goTo: "employees",
  related: ["pay-run", "emp-two-jobs", "emp-leaver"],
  title: ["Pay a company director", "Şirket direktörüne ödeme yapma"],
  summary: [
    "A director's National Insurance is due on the whole year's pay. Choose the annual or the alternative method.",
    "Direktörün National Insurance primi yılın tüm kazancı üzerinden hesaplanır. Yıllık ya da alternatif yöntemi seçin.",
  ],
  where: [...WHERE_EDIT, "[[createEmployeeModal.steps.accounting]]"],
  before: [["The date of the appointment.", "Direktörlüğe atanma tarihi."]],
  steps: [
    EDIT_EMPLOYEE,
    {
      image: "emp-director-job",
      title: ["Mark the director", "Direktörü işaretleyin"],
      text: [
        "On the step [[createEmployeeModal.steps.accounting]] tick [[employeeForms.form.isDirector]] (1). Choose the [[employeeForms.fields.directorCode]] (2), enter the date under [[employeeForms.fields.appointedOn]] (3), and choose [[createEmployeeModal.finish]].",
        "[[createEmployeeModal.steps.accounting]] adımında [[employeeForms.form.isDirector]] (1) kutusunu işaretleyin. [[employeeForms.fields.directorCode]] (2) seçin, [[employeeForms.fields.appointedOn]] (3) tarihini girin ve [[createEmployeeModal.finish]] düğmesine tıklayın.",
      ],
      branches: [
        {
          title: "[[directorEditModal.methods.AN]]",
          text: [
            "No NICs until the year's pay passes the annual threshold. It suits uneven pay.",
            "Yılın kazancı yıllık eşiği geçene kadar NIC kesilmez. Düzensiz ödemelere uygundur.",
          ],
        },
        {
          title: "[[directorEditModal.methods.AL]]",
          text: [
            "NICs as for any employee, settled in the year's last payment. It suits a regular salary. Nobody paid since 6 March? Make a pay run of £0.00 for the director by 5 April.",
            "NIC her çalışanda olduğu gibi kesilir, fark yılın son ödemesinde kapatılır. Düzenli maaşa uygundur. 6 Mart'tan beri kimseye ödeme yapılmadı mı? 5 Nisan'a kadar direktör için £0.00 tutarında bir bordro yapın.",
          ],
        },
      ],
    },
    {
      kind: "done",
      title: [
        "Pay the director with everybody else",
        "Direktöre diğer çalışanlarla birlikte ödeyin",
      ],
      text: [
        "The pay run uses the method, and the FPS reports it. Both methods come to the same total for the year.",
        "Bordro seçtiğiniz yöntemi kullanır, FPS de bunu bildirir. İki yöntemde de yıllık toplam aynıdır.",
      ],
    },
    {
      kind: "info",
      image: "emp-director-settings",
      title: ["When the directorship ends", "Direktörlük sona erdiğinde"],
      text: [
        "On the employee's profile, open the menu and choose [[employeeProfile.header.director]]. Enter the day under [[employeeForms.fields.ceasedOn]] (1).",
        "Çalışanın profilindeki menüden [[employeeProfile.header.director]] seçin. Tarihi [[employeeForms.fields.ceasedOn]] (1) alanına girin.",
      ],
    },
  ],
  checks: [
    [
      "In the year of the appointment, the thresholds are reduced to the weeks that remain.",
      "Atama yılında eşikler kalan hafta sayısına göre azaltılır.",
    ],
    [
      "The minimum wage is checked only if you tick [[employeeForms.fields.nmwContract]].",
      "Asgari ücret yalnızca [[employeeForms.fields.nmwContract]] işaretliyse denetlenir.",
    ],
  ],
  faq: [
    {
      q: [
        "Why has the director's NI suddenly gone up?",
        "Direktörün NI kesintisi neden birden arttı?",
      ],
      a: [
        "On the annual method, the year's pay has just passed the threshold. On the alternative method, the year's last payment settles the difference.",
        "Yıllık yöntemde yılın kazancı eşiği yeni geçmiştir. Alternatif yöntemde ise fark yılın son ödemesinde kapatılır.",
      ],
    },
    {
      q: [
        "The pay run says that the pay is less than its deductions.",
        "Bordro, ücretin kesintilerinden az olduğunu söylüyor.",
      ],
      // SSCBA 1992 sch. 1 para. 3: the company pays the director's NICs and takes them from the pay. A debt that it pays
      // for a director is earnings (ITEPA 2003 s. 62, SSCBA 1992 s. 3).
      a: [
        "The NI that is due for the whole year is more than this payment. In the payment, open [[createPayrollModal.adjustments.title]] and add the missing amount under [[createPayrollModal.adjustments.nonTaxOrNIC]]. It is an advance, which the director repays. If the company bears it, it is pay: raise the pay instead.",
        "Yılın tamamı için ödenecek NI bu ödemeden fazladır. Ödemede [[createPayrollModal.adjustments.title]] bölümünü açıp eksik tutarı [[createPayrollModal.adjustments.nonTaxOrNIC]] altına ekleyin. Bu, direktörün geri ödeyeceği bir avanstır. Tutarı şirket üstleniyorsa ücret sayılır; o zaman ücreti artırın.",
      ],
    },
    {
      q: ["The pay run asks me for a NIC method.", "Bordro benden NIC yöntemi istiyor."],
      a: [
        "The job title is Director, but no method is stored, as can happen after an import. Choose it there: the run can't be created without one.",
        "Unvan Director, ancak yöntem kayıtlı değil; içe aktarmadan sonra böyle olabilir. Yöntemi orada seçin; seçilmeden bordro oluşturulamaz.",
      ],
    },
    {
      q: [
        "Why can't I make an extra payment to a director?",
        "Direktöre neden ek ödeme yapamıyorum?",
      ],
      a: [
        "Add the amount to the next payday's pay. Only after the tax year's last payday, and with annual pay, can a director have an extra payment.",
        "Tutarı sonraki ödeme gününün ücretine ekleyin. Direktöre yalnızca vergi yılının son ödeme gününden sonra ya da yıllık ödemede ek ödeme yapılabilir.",
      ],
    },
    {
      q: [
        "The director also takes dividends. Do I enter them?",
        "Direktör temettü de alıyor. Girmem gerekir mi?",
      ],
      // Income from shares (ITTOIA 2005 s. 383), not earnings from the employment.
      a: [
        "No. A dividend isn't pay: it doesn't go through payroll, and no National Insurance is due on it.",
        "Hayır. Temettü (dividend) ücret değildir: bordroya girilmez ve üzerinden National Insurance ödenmez.",
      ],
    },
  ],
});

/**
 * ENTER_JOB isn't used here: the middle step covers the job in one sentence and adds the statement
 * and the off-payroll tick. A new worker is marked on the starterInfo step, where the path ends,
 * but somebody already on record is marked through the accounting step, so the FAQ gives a
 * different route. Two conditions block the tick: an open statutory payment, which has to be ended
 * first, and a record already marked as a pension payee. Both fit the checks, which rule out
 * statutory pay and the workplace pension. For the fee, an invoice of £1,000 plus £200 VAT is
 * entered as £1,000.
 */
export const offPayroll = defineTopic({
  id: "emp-ir35",
  cat: "emp",
  tags: ["ir35", "employees", "new-starter"],
  goTo: "employees",
  related: ["emp-starter-no-p45", "emp-leaver", "pay-run"],
  title: ["Pay an off-payroll worker (IR35)", "Off-payroll (IR35) çalışana ödeme yapma"],
  summary: [
    "Deduct tax and National Insurance from the fees of a contractor who is a deemed employee.",
    "Çalışan sayılan yüklenicinin ücretinden vergi ve National Insurance kesin.",
  ],
  where: [...WHERE_ADD, "[[starterInfo.stepTitle]]"],
  before: [
    [
      "The status determination that puts the engagement inside the off-payroll rules. Quorvex doesn't decide this.",
      "İşin off-payroll kuralları kapsamında olduğunu gösteren statü kararı. Bu kararı Quorvex vermez.",
    ],
    [
      "The worker's own details and starter checklist, not those of their company.",
      "Yüklenicinin şirketinin değil, kendisinin bilgileri ve starter checklist'i.",
    ],
  ],
  steps: [
    ADD_EMPLOYEE,
    {
      image: "emp-ir35",
      title: ["Mark the worker", "Çalışanı işaretleyin"],
      text: [
        "Enter the job as for any starter. On the step [[starterInfo.stepTitle]] enter the worker's statement, usually C, and tick [[starterInfo.offPayroll]] (1).",
        "İş bilgilerini her yeni çalışanda olduğu gibi girin. [[starterInfo.stepTitle]] adımında çalışanın beyanını (genellikle C) seçip [[starterInfo.offPayroll]] (1) kutusunu işaretleyin.",
      ],
    },
    ENTER_PAY,
    {
      kind: "done",
      title: ["Pay the fee in a pay run", "Ücreti bordroyla ödeyin"],
      text: [
        "Enter it without VAT. Tax and NICs are worked out as for an employee, and the FPS marks the worker as off-payroll.",
        "Tutarı KDV hariç girin. Vergi ve NIC bir çalışanda olduğu gibi hesaplanır; FPS kişiyi off-payroll olarak bildirir.",
      ],
    },
  ],
  checks: [
    ["No student or postgraduate loan is deducted.", "Öğrenim ya da lisansüstü kredisi kesilmez."],
    [
      "The worker gets no statutory pay and isn't put in the workplace pension.",
      "Kişiye yasal ödeme yapılmaz ve kişi iş yeri emeklilik planına alınmaz.",
    ],
  ],
  faq: [
    {
      q: ["How do I mark somebody who is already here?", "Kayıtlı birini nasıl işaretlerim?"],
      a: [
        "Edit the employee. The box is in the [[starterInfo.title]] on the step [[createEmployeeModal.steps.accounting]].",
        "Çalışanı düzenleyin. Kutu, [[createEmployeeModal.steps.accounting]] adımındaki [[starterInfo.title]] bölümündedir.",
      ],
    },
    {
      q: ["Saving is refused because of statutory pay.", "Yasal ödeme nedeniyle kaydedemiyorum."],
      a: [
        "The person has an open statutory payment. End it under [[employeeProfile.statutorySettings.title]] on the profile, then tick the box.",
        "Kişinin açık bir yasal ödemesi var. Profildeki [[employeeProfile.statutorySettings.title]] bölümünden sonlandırın, sonra kutuyu işaretleyin.",
      ],
    },
    {
      q: ["Why can't I tick the box?", "Kutuyu neden işaretleyemiyorum?"],
      a: [
        "[[starterInfo.pension.payee]] is ticked. One record can't be both.",
        "[[starterInfo.pension.payee]] işaretli. Bir kayıt ikisi birden olamaz.",
      ],
    },
  ],
});

/**
 * Three cases are kept apart: an unrelated employer, where the reader can stop at the first item
 * of before; associated companies, which the steps cover; and two jobs with one employer, answered
 * in the FAQ with a single record. The topic opens companies, not employees, because the link is
 * made in company settings, so its path is written out in full. Order matters in the steps: link,
 * check the profile, then pay in turn. With £600 at the first company and £900 at the second, the
 * second run works out NICs on £1,500, but only once HMRC has accepted the first. Until then the
 * employee can't be ticked there.
 */
export const twoJobs = defineTopic({
  id: "emp-two-jobs",
  cat: "emp",
  tags: ["employees", "company"],
  goTo: "companies",
  related: ["emp-starter-no-p45", "emp-director", "pay-run"],
  title: ["An employee with two jobs", "İki işi olan çalışan"],
  summary: [
    "Pay somebody who also works elsewhere like anybody else. Only if associated companies both pay them, add the earnings together for National Insurance.",
    "Başka bir yerde de çalışan kişiye diğer çalışanlar gibi ödeme yapın. Yalnızca ilişkili şirketlerin ikisinden de ücret alıyorsa kazançlarını National Insurance için birleştirin.",
  ],
  where: [
    "[[navigation.companies]]",
    "⋯",
    "[[companyCard.buttons.settings]]",
    "[[niAssociation.title]]",
  ],
  before: [
    [
      "<b>If the other employer has nothing to do with yours</b>, nothing is added together, and you can leave this page. A new employee chooses statement C on the starter checklist, which gives the tax code BR. Later, HMRC sends a code.",
      "<b>Diğer işverenin sizinle ilgisi yoksa</b> hiçbir şey birleştirilmez ve bu sayfaya gerek kalmaz. Yeni çalışan starter checklist'te C beyanını seçer ve vergi kodu BR olur. Sonrasında kodu HMRC gönderir.",
    ],
    [
      "Decide whether the businesses are in association. The window lists HMRC's questions; having the same owners isn't enough.",
      "İşletmelerin ilişkili olup olmadığına karar verin. HMRC'nin soruları pencerede listelenir; sahiplerinin aynı olması yeterli değildir.",
    ],
    [
      "The person needs a record at each company, with the same NI number.",
      "Kişinin her iki şirkette de aynı NI numarasıyla kaydı olmalıdır.",
    ],
  ],
  steps: [
    {
      image: "emp-two-jobs-association",
      title: ["Link the companies", "Şirketleri ilişkilendirin"],
      text: [
        "As the account owner, open the menu on either company's card and choose [[companyCard.buttons.settings]]. On the [[companySettingsModal.tabs.association]] tab, under [[niAssociation.title]], tick the other company (1) and choose [[niAssociation.save]] (2).",
        "Hesap sahibi olarak şirketlerden birinin kart menüsünden [[companyCard.buttons.settings]] seçin. [[companySettingsModal.tabs.association]] sekmesinde, [[niAssociation.title]] altında diğer şirketi (1) işaretleyip [[niAssociation.save]] (2) düğmesine tıklayın.",
      ],
    },
    {
      image: "emp-two-jobs-profile",
      title: ["Check the employee's profile", "Çalışanın profilini kontrol edin"],
      text: [
        "It now says that the NI earnings are added together. If that isn't reasonably practicable, choose [[niAggregationNote.offButton]] (1) and record why: HMRC may ask.",
        "Profilde artık NI kazançlarının birleştirildiği yazar. Bu makul ölçüde uygulanabilir değilse [[niAggregationNote.offButton]] (1) düğmesine tıklayıp nedenini yazın; HMRC sorabilir.",
      ],
    },
    {
      kind: "done",
      title: ["Pay one company after the other", "Şirketlerin bordrosunu sırayla yapın"],
      text: [
        "Send the first company's pay run and wait until HMRC accepts it. The second run then works out NICs on both earnings. Each job keeps its own tax code.",
        "İlk şirketin bordrosunu gönderin ve HMRC'nin kabul etmesini bekleyin. İkinci bordro NIC'i iki kazancın toplamı üzerinden hesaplar. Her işin vergi kodu ayrı kalır.",
      ],
    },
  ],
  checks: [
    [
      "The profile and the pay run tell you when an NI number is also at a company that isn't linked.",
      "Aynı NI numarası ilişkilendirilmemiş bir şirkette de varsa profil ve bordro sizi uyarır.",
    ],
    [
      "Earnings can't be added together for irregular or one-off pay, a payment for several periods, or a director on the alternative method. The pay run says which applies, and what you can do.",
      "Düzensiz ya da tek seferlik ödemede, birden çok dönemi kapsayan ödemede ve alternatif yöntemdeki direktörde kazançlar birleştirilemez. Bordro hangisinin söz konusu olduğunu ve ne yapabileceğinizi belirtir.",
    ],
  ],
  faq: [
    {
      q: ["Both jobs are with the same employer.", "İki iş de aynı işverende."],
      a: [
        "A second record with the same NI number is refused. Pay both jobs on one record, and tick [[employeeForms.fields.aggregatedEarnings]] there.",
        "Aynı NI numarasıyla ikinci kayıt açılamaz. İki işin ücretini tek kayıttan ödeyin ve o kayıtta [[employeeForms.fields.aggregatedEarnings]] kutusunu işaretleyin.",
      ],
    },
    {
      q: ["Why can't I tick the employee in the pay run?", "Çalışanı bordroda neden seçemiyorum?"],
      a: [
        "If the note says [[createPayrollModal.p51.openRun]], the other company has a run for this period that HMRC hasn't accepted. Send it first, or wait for HMRC's answer if it has been sent.",
        "Notta [[createPayrollModal.p51.openRun]] yazıyorsa diğer şirketin bu döneme ait, HMRC'nin henüz kabul etmediği bir bordrosu vardır. Önce onu gönderin; gönderildiyse HMRC'nin yanıtını bekleyin.",
      ],
    },
  ],
});
