/*
 * Defines the guide topics of the six parental payments in English and Turkish. The constants at
 * the top hold answers and checks that several payments share; each topic picks those that fit,
 * adds its own, and hands them to parental(), which puts in the common steps, path and checks. The
 * calls run while the module loads, so a shared constant must stand above the first topic that
 * uses it. Each topic explains exactly once what happens to the salary, either with
 * REPLACES_SALARY among its checks or with SALARY_STAYS among its questions.
 */
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import type { Both, TopicDraft } from "../../topic.ts";
import { parental } from "./parental.ts";

/**
 * Typing the shared questions this way checks them where they are written, and keeps each text a
 * pair of languages instead of a loose list of strings.
 */
type Question = TopicDraft["faq"][number];

/**
 * Splits the work between the reader and the program. Notice is left to the reader, earnings are
 * checked by the program, and a late start of employment brings a warning. Five topics end their
 * preparation list with it; bereavement pay has its own version because of the rule for Northern
 * Ireland.
 */
const SERVICE: Both = [
  "Check yourself that the employee gave notice. Quorvex checks the earnings, and the form warns you if the start date is too late.",
  "Çalışanın bildirimde bulunduğunu kendiniz kontrol edin. Quorvex kazancı kontrol eder; işe başlama tarihi çok geçse form sizi uyarır.",
];

/** In Northern Ireland the right exists from the first day of work since 6 April 2026 (nidirect, parental bereavement). */
const BEREAVED_SERVICE: Both = [
  "Check yourself that the employee gave notice. Quorvex checks the earnings, and the form warns you if the start date is too late. In Northern Ireland, the start date hasn't mattered since 6 April 2026.",
  "Çalışanın bildirimde bulunduğunu kendiniz kontrol edin. Quorvex kazancı kontrol eder; işe başlama tarihi çok geçse form sizi uyarır. Kuzey İrlanda'da 6 Nisan 2026'dan beri işe başlama tarihi önemli değildir.",
];

/**
 * For maternity, adoption and neonatal care pay. In a month with 22 working days of which 8 are
 * leave, the run has the payment and the usual pay for the other 14 days, and names them. Typed
 * amounts are paid as typed, so the reader must leave the leave days out of them. Don't combine it
 * with SALARY_STAYS, which says the opposite.
 */
const REPLACES_SALARY: Both = [
  "It is paid in place of the salary. In a month that is only partly leave, the pay run also has the usual pay for the other working days, and says which days those are. If you pay for other days, type the right salary or hours: they are paid as typed. If you enter the leave after a pay run that may have paid for some of its days, the next one asks you to check that payment. If that run hasn't gone to HMRC yet, choose [[again.make]] for it on the [[payroll.title]] page instead.",
  "Maaşın yerine ödenir. Ayın yalnızca bir kısmı izinse bordro kalan iş günlerinin olağan ücretini de ekler ve hangi günler olduğunu yazar. Başka günler için ödeme yapıyorsanız doğru maaşı ya da saatleri yazın: olduğu gibi ödenir. İzni, bazı günlerinin ücretini ödemiş olabilecek bir bordrodan sonra girerseniz sonraki bordro o ödemeyi kontrol etmenizi ister. O bordro henüz HMRC'ye gitmediyse bunun yerine [[payroll.title]] sayfasında o bordro için [[again.make]] seçin.",
];

/**
 * The counterpart of REPLACES_SALARY, for paternity, shared parental and bereavement pay. Here the
 * run leaves the salary alone. With a salary of £2,000 and leave that stands in for £500 of it,
 * the reader types £1,500, and the payment comes on top. Without that change the employee gets
 * both in full.
 */
const SALARY_STAYS: Question = {
  q: ["Is the salary reduced for the weeks of leave?", "İzin haftaları maaştan düşülür mü?"],
  a: [
    "<b>No: this payment is added to the pay.</b> If it replaces the pay for those weeks, lower the pay or the hours yourself in the pay run.",
    "<b>Hayır, bu ödenek ücretin üzerine eklenir.</b> O haftaların ücreti yerine geçecekse bordroda ücreti ya da saatleri kendiniz azaltın.",
  ],
};

/**
 * Used by all six topics, since each payment needs average weekly earnings and a company that has
 * just moved to Quorvex has no earlier pay runs to take them from. Saving again matters: the
 * figure counts once it is in the saved form.
 */
const NO_PAY_HISTORY: Question = {
  q: [
    "It says that there are no payrolls before the relevant period.",
    "İlgili dönemden önce bordro olmadığı yazıyor.",
  ],
  a: [
    "That pay was run elsewhere. Take the average weekly earnings from the previous software, enter them in the form and save again.",
    "O ödemeler başka bir yerde yapılmış. Ortalama haftalık kazancı önceki yazılımdan alıp forma girin ve yeniden kaydedin.",
  ],
};

/**
 * Tells two cases apart. Say the leave begins on the 10th and a run with payday on the 1st has
 * paid some of it: the first day can still move to the 15th, and the next run says what was paid
 * too early. Once there has been a payday on the 12th, that way is closed, and the run must be
 * made again, which works as long as it hasn't gone to HMRC. The order in that case is to close
 * the run, correct the date and then continue.
 */
const START_LOCKED: Question = {
  q: ["Why can't I change the first day?", "İlk günü neden değiştiremiyorum?"],
  a: [
    "A pay run has already paid days of this leave. Until a payday on or after the first day, you can still move it to a later day: the next pay run says what was paid too early. Otherwise, if that run hasn't gone to HMRC, choose [[again.make]] for it and close it. Then correct the date, and choose [[again.continue]].",
    "Bu iznin bazı günleri bir bordroda ödenmiş. İlk günde ya da sonrasında bir ödeme günü olana kadar başlangıcı daha geç bir güne alabilirsiniz: sonraki bordro neyin erken ödendiğini söyler. Diğer durumlarda, o bordro HMRC'ye gitmediyse [[again.make]] seçip kapatın. Sonra tarihi düzeltip [[again.continue]] seçin.",
  ],
};

/**
 * For paternity and shared parental pay. The record keeps one first day and a total, so a second
 * block raises the total: one week, then another, makes 2 with the same start date. The rate
 * follows from the first block, which is why a block after the April change needs the difference
 * by hand. For two later weeks at £7.14 that is £14.28. The figure is typed into both languages
 * and belongs to the year named beside it.
 */
const IN_TWO_BLOCKS: Question = {
  q: ["The weeks are taken in two blocks.", "Haftalar iki ayrı dönemde kullanılıyor."],
  a: [
    "Enter the first block. When the second one begins, open the form again, keep the [[statutoryMaternity.startDate]] and add its weeks to the [[statutoryMaternity.totalWeeks]]. The next pay run pays them. If the first Sunday in April lies between the blocks, it pays last year's rate: add the difference under [[fields.bonus]]. In 2026, the standard rate is £7.14 a week higher.",
    "İlk dönemi girin. İkincisi başlayınca formu yeniden açın, [[statutoryMaternity.startDate]] alanını değiştirmeden yeni haftaları [[statutoryMaternity.totalWeeks]] alanına ekleyin. Sonraki bordro bu haftaları öder. İki dönemin arasında nisanın ilk pazarı varsa geçen yılın tutarı ödenir: farkı [[fields.bonus]] sütununa ekleyin. 2026'da standart tutar haftada £7.14 daha yüksektir.",
  ],
};

/**
 * Takes the name of the HMRC form that the employer hands over on refusal, such as "SMP1", and
 * puts it into both languages. Maternity, paternity and adoption pay use it, each with its own
 * form.
 */
function belowLimit(form: string): Question {
  // The dates come first in the answer because they decide which paydays count towards the
  // earnings. With a wrong date, the refusal may be wrong too, and the form would be given without
  // reason.
  return {
    q: [
      "It says that earnings are below the Lower Earnings Limit.",
      "Kazancın alt kazanç sınırının (LEL) altında olduğu yazıyor.",
    ],
    a: [
      `Check the dates that you entered. If they are right, nothing is due: give the employee HMRC's form ${form}.`,
      `Girdiğiniz tarihleri kontrol edin. Doğruysa ödenek hakkı yoktur: çalışana HMRC'nin ${form} formunu verin.`,
    ],
  };
}

/**
 * For the payments whose usual HMRC date is that of a birth, paternity and shared parental pay.
 * Adoption pay asks for the adoption date straight away and doesn't need this branch. The const
 * assertion keeps each text a pair; without it the type would widen to a list of strings of any
 * length.
 */
const AFTER_ADOPTION = {
  title: ["If the child is adopted", "Çocuk evlat edinildiyse"],
  text: [
    "Set [[statutoryHmrc.basis]] to [[statutoryHmrc.bases.adoption]] and enter the [[statutoryHmrc.relevantDate.adoption]] instead.",
    "[[statutoryHmrc.basis]] alanında [[statutoryHmrc.bases.adoption]] seçin ve [[statutoryHmrc.relevantDate.adoption]] alanını doldurun.",
  ],
} as const;

/**
 * For maternity and adoption pay. The difference of 52 and 39 leaves 13 weeks in which the leave
 * can go on without this pay. The run starts with the usual salary in those weeks, so a reader who
 * doesn't lower it pays somebody who is still away. The 39 is typed here and doesn't follow
 * maxWeeks, so a change of the limit must be made in both places.
 */
const UNPAID_REST: Both = [
  "After 39 weeks this pay ends, but the leave can last 52. The next pay run starts with the usual salary again and asks whether the employee is back: lower it if not.",
  "Bu ödenek 39 hafta sonra biter, izin ise 52 hafta sürebilir. Sonraki bordro yeniden olağan maaşla başlar ve çalışanın dönüp dönmediğini sorar; dönmediyse maaşı azaltın.",
];

/**
 * Explains why the amount can drop during the leave. Of 39 weeks, 6 follow the earnings alone and
 * the other 33 can't go above the standard rate. Somebody with low earnings may see no drop,
 * because the cap doesn't touch them.
 */
const HIGHER_FIRST_WEEKS: Both = [
  "The first six weeks follow the earnings; the later weeks are capped at the standard rate.",
  "İlk altı hafta kazanca göre ödenir; sonraki haftalar standart tutarı aşmaz.",
];

/**
 * The one payment with its own sentence about the dates, because its form has other labels; that
 * sentence must still use (1) and (2), as the next step goes on with (3). To come back early the
 * reader enters an end date and doesn't end the record, since ending it loses the days not yet
 * paid. With sickness from the pregnancy in the last four weeks, the start is the day after the
 * first sick day: sick on the 4th, SMP from the 5th. The two regulation notes below belong to the
 * answers that follow them.
 */
export const maternityPay = parental({
  id: "sta-smp",
  card: "smp",
  plan: "SMP",
  maxWeeks: STAT_TYPES.smp.maxWeeks,
  related: ["sta-shpp", "sta-sncp"],
  title: ["Maternity pay (SMP)", "Doğum izni ödeneği (SMP)"],
  summary: [
    "Enter the maternity leave once, and every pay run pays the weeks that are due.",
    "Doğum iznini bir kez girin; her bordro sırası gelen haftaları öder.",
  ],
  before: [
    [
      "The MATB1 certificate, and the day on which the leave starts.",
      "MATB1 belgesi ve iznin başlayacağı gün.",
    ],
    SERVICE,
  ],
  dates: [
    "Enter the [[smpModal.startDate]] (1) and check the [[smpModal.totalWeeks]] (2).",
    "[[smpModal.startDate]] (1) tarihini girin ve [[smpModal.totalWeeks]] (2) alanını kontrol edin.",
  ],
  hmrcDate: "[[smpModal.relevantDate]]",
  checks: [HIGHER_FIRST_WEEKS, REPLACES_SALARY, UNPAID_REST],
  faq: [
    {
      q: [
        "The employee comes back early. What do I do?",
        "Çalışan işe erken dönüyor. Ne yapmalıyım?",
      ],
      a: [
        "Open the form, enter the [[smpModal.endDate]] and save. If later days were paid as leave already, the next pay run has a button that takes that pay off. Don't end the record: days that aren't paid yet would be lost.",
        "Formu açın, [[smpModal.endDate]] tarihini girip kaydedin. Sonraki günler izin olarak ödendiyse sonraki bordrodaki bir düğme o tutarı keser. Kaydı sonlandırmayın: henüz ödenmemiş günler kaybolur.",
      ],
    },
    {
      q: [
        "She gets a pay rise. Does it change her SMP?",
        "Maaşına zam yapıldı. SMP tutarı değişir mi?",
      ],
      // Statutory Maternity Pay (General) Regulations 1986, reg. 21(7).
      a: [
        "Yes, from the first week of SMP, if the rise begins between the start of the relevant period and the end of the leave. Work out the [[statutoryForms.awe]] as if she had had the rise in the whole relevant period, and enter them in the form. For the weeks already paid, add the difference as [[fields.maternity]]. The EPS doesn't reclaim it.",
        "Evet, zam ilgili dönemin başı ile iznin sonu arasında başlıyorsa SMP'nin ilk haftasından itibaren. [[statutoryForms.awe]] tutarını, zam ilgili dönemin tamamında geçerliymiş gibi hesaplayıp forma girin. Ödenmiş haftaların farkını [[fields.maternity]] olarak ekleyin. EPS bu farkı geri almaz.",
      ],
    },
    {
      q: ["She is off sick because of the pregnancy.", "Hamilelik nedeniyle hastalandı."],
      // Statutory Maternity Pay (General) Regulations 1986, reg. 2(4).
      a: [
        "SMP then begins the day after her first sick day in the four weeks before the week in which the baby is due. Enter that day as the [[smpModal.startDate]]. Before those four weeks, she gets sick pay as usual.",
        "O zaman SMP, beklenen doğum haftasından önceki dört hafta içindeki ilk hastalık gününün ertesi günü başlar. Bu ertesi günü [[smpModal.startDate]] alanına girin. Bu dört haftadan önce olağan hastalık ödeneğini alır.",
      ],
    },
    {
      q: ["Why are the earnings not known yet?", "Kazanç neden henüz belli değil?"],
      a: [
        "The qualifying week, the 15th before the baby is due, hasn't ended. The earnings are worked out once it has.",
        "Hak kazanma haftası (beklenen doğumdan önceki 15. hafta) henüz bitmedi. Kazanç o hafta bitince hesaplanır.",
      ],
    },
    belowLimit("SMP1"),
    NO_PAY_HISTORY,
    START_LOCKED,
  ],
});

/**
 * The main step asks for the due date, and two branches cover the exceptions: an adoption takes
 * another date instead, while a very early birth needs the birth date as well as the due date. The
 * empty list of checks is meant to be there, as the type asks for one; the shared checks are added
 * later. Since the salary stays as it is, the first own question says so.
 */
export const paternityPay = parental({
  id: "sta-spp",
  card: "spp",
  plan: "SPP",
  maxWeeks: STAT_TYPES.spp.maxWeeks,
  related: ["sta-shpp"],
  title: ["Paternity pay (SPP)", "Babalık izni ödeneği (SPP)"],
  summary: [
    "Pay a father or partner for the leave after a birth or an adoption.",
    "Doğumdan ya da evlat edinmeden sonra izne çıkan babaya veya eşe ödeme yapın.",
  ],
  before: [
    [
      "The date the baby is due, or the date of the adoption match, and the days of the leave.",
      "Beklenen doğum tarihi ya da evlat edinme eşleşme tarihi ve izin günleri.",
    ],
    SERVICE,
  ],
  hmrcDate: "[[statutoryHmrc.relevantDate.birth]]",
  branches: [
    AFTER_ADOPTION,
    {
      title: ["If the baby came very early", "Bebek çok erken doğduysa"],
      text: [
        "For a birth before the 15th week before the due date, also enter the [[statutoryHmrc.birthDate]].",
        "Doğum, beklenen tarihten önceki 15. haftadan da önce olduysa [[statutoryHmrc.birthDate]] alanını da doldurun.",
      ],
    },
  ],
  checks: [],
  faq: [SALARY_STAYS, IN_TWO_BLOCKS, belowLimit("SPP1"), NO_PAY_HISTORY, START_LOCKED],
});

/**
 * Shares its three checks with maternity pay, because both follow the earnings for six weeks,
 * replace the salary and end before the leave has to. It passes no dates, so it gets the common
 * sentence about them, and no branches, as its HMRC date is the adoption date in each case. The
 * question about couples leads the second adopter to paternity pay, which is also among the
 * related topics.
 */
export const adoptionPay = parental({
  id: "sta-sap",
  card: "sap",
  plan: "SAP",
  maxWeeks: STAT_TYPES.sap.maxWeeks,
  related: ["sta-spp", "sta-shpp"],
  title: ["Adoption pay (SAP)", "Evlat edinme ödeneği (SAP)"],
  summary: [
    "Pay the adopter who takes adoption leave.",
    "Evlat edinme iznine çıkan ebeveyne ödeme yapın.",
  ],
  before: [
    [
      "The matching certificate, and the day on which the leave starts.",
      "Eşleşme belgesi (matching certificate) ve iznin başlayacağı gün.",
    ],
    SERVICE,
  ],
  hmrcDate: "[[statutoryHmrc.relevantDate.adoption]]",
  checks: [HIGHER_FIRST_WEEKS, REPLACES_SALARY, UNPAID_REST],
  faq: [
    {
      q: ["A couple adopts. Do both get SAP?", "Bir çift evlat ediniyor. İkisi de SAP alır mı?"],
      a: [
        "No, only one. The other may get [[employeeProfile.configure.cards.spp]].",
        "Hayır, yalnızca biri alır. Diğeri [[employeeProfile.configure.cards.spp]] alabilir.",
      ],
    },
    belowLimit("SAP1"),
    NO_PAY_HISTORY,
    START_LOCKED,
  ],
});

/**
 * The partner's name is explained in a branch, although it applies to each reader, because the
 * step has no other place for a fourth mark: (4) goes on from (1) to (3) on the same picture. The
 * name is needed to save the form, so it also stands in the preparation list and the checks. A
 * card locked by SMP or SAP opens once the last day of that leave has passed, not when the day is
 * entered.
 */
export const sharedParentalPay = parental({
  id: "sta-shpp",
  card: "shpp",
  plan: "ShPP",
  maxWeeks: STAT_TYPES.shpp.maxWeeks,
  related: ["sta-smp", "sta-sap"],
  title: ["Shared parental pay (ShPP)", "Paylaşımlı ebeveyn ödeneği (ShPP)"],
  summary: [
    "Pay a parent who takes over weeks that the other parent gave up.",
    "Diğer ebeveynin kullanmadığı haftaları devralan ebeveyne ödeme yapın.",
  ],
  before: [
    [
      "The weeks that this employee takes, and the partner's name and, if known, NI number.",
      "Bu çalışanın kullanacağı haftalar, partnerinin adı ve biliniyorsa NI numarası.",
    ],
    SERVICE,
  ],
  hmrcDate: "[[statutoryHmrc.relevantDate.birth]]",
  branches: [
    {
      title: ["Always name the partner", "Partneri mutlaka belirtin"],
      text: [
        "Under [[employeeProfile.sharedParentalPay.partnerDetails.heading]] enter the last name (4), and the first name or the initials. They go on the FPS.",
        "[[employeeProfile.sharedParentalPay.partnerDetails.heading]] bölümüne soyadını (4) ve adı ya da baş harfleri girin. Bunlar FPS'te bildirilir.",
      ],
    },
    AFTER_ADOPTION,
  ],
  checks: [
    ["The form isn't saved without the partner's name.", "Eşin adı girilmeden form kaydedilmez."],
  ],
  faq: [
    SALARY_STAYS,
    IN_TWO_BLOCKS,
    {
      q: [
        "The card is locked because SMP or SAP is running.",
        "SMP ya da SAP sürdüğü için kart kilitli.",
      ],
      a: [
        "Enter the last day of that leave in its own form. The card opens once that day has passed.",
        "O iznin son gününü kendi formuna girin. O gün geçince kart açılır.",
      ],
    },
    NO_PAY_HISTORY,
    START_LOCKED,
  ],
});

/**
 * The leave must fall within 56 weeks, or 392 days, of the death or stillbirth. Work in Northern
 * Ireland needs two things together, the tick and a postcode that starts with BT. For work
 * elsewhere both must be cleared, because a postcode from another area is refused. No related
 * topics are passed, so the reader sees just the two that each parental topic has.
 */
export const bereavementPay = parental({
  id: "sta-spbp",
  card: "spbp",
  plan: "SPBP",
  maxWeeks: STAT_TYPES.spbp.maxWeeks,
  title: ["Parental bereavement pay (SPBP)", "Ebeveyn yas ödeneği (SPBP)"],
  summary: [
    "Pay a parent for the leave after the death of a child or a stillbirth.",
    "Çocuğunu kaybeden ya da ölü doğum yaşayan ebeveyne izin süresince ödeme yapın.",
  ],
  before: [
    [
      "The date of the death or stillbirth, and the days of the leave, within 56 weeks of that date.",
      "Vefat ya da ölü doğum tarihi ve bu tarihten sonraki 56 hafta içinde kalan izin günleri.",
    ],
    BEREAVED_SERVICE,
  ],
  hmrcDate: "[[statutoryHmrc.relevantDate.spbp]]",
  branches: [
    {
      title: ["If the employee works in Northern Ireland", "Çalışan Kuzey İrlanda'da çalışıyorsa"],
      text: [
        "Tick [[statutoryHmrc.northernIreland]] and enter the [[statutoryHmrc.workplacePostcodeNI]]. Tick [[statutoryHmrc.miscarriage]] if it does.",
        "[[statutoryHmrc.northernIreland]] kutusunu işaretleyip [[statutoryHmrc.workplacePostcodeNI]] alanını doldurun. İzin düşük nedeniyleyse [[statutoryHmrc.miscarriage]] kutusunu da işaretleyin.",
      ],
    },
  ],
  checks: [],
  faq: [
    SALARY_STAYS,
    {
      q: ["Why is the workplace postcode refused?", "İş yerinin posta kodu neden kabul edilmiyor?"],
      a: [
        "It must be a Northern Ireland postcode, starting with BT. For work elsewhere, clear the postcode and untick [[statutoryHmrc.northernIreland]].",
        "BT ile başlayan bir Kuzey İrlanda posta kodu olmalıdır. İş yeri başka yerdeyse posta kodunu silin ve [[statutoryHmrc.northernIreland]] işaretini kaldırın.",
      ],
    },
    NO_PAY_HISTORY,
  ],
});

/**
 * Care counts in full runs of seven days: 15 days in a row earn 2 weeks, 6 days earn none. The
 * HMRC date has two sources. If the employee had another payment for this baby, its date is taken
 * over from that payment's record and none is entered. That fails if the record is absent or was
 * ended; then the reader enters a date of their own, and also the earlier average weekly earnings,
 * which can't be taken over either.
 */
export const neonatalCarePay = parental({
  id: "sta-sncp",
  card: "sncp",
  plan: "SNCP",
  maxWeeks: STAT_TYPES.sncp.maxWeeks,
  related: ["sta-smp", "sta-spp"],
  title: ["Neonatal care pay (SNCP)", "Yenidoğan bakım ödeneği (SNCP)"],
  summary: [
    "Pay a parent whose newborn baby needed neonatal care.",
    "Bebeği yenidoğan bakımında kalan ebeveyne ödeme yapın.",
  ],
  before: [
    [
      "The days that the baby spent in care. Every seven days in a row earn one week, to be taken within 68 weeks of the birth.",
      "Bebeğin bakımda kaldığı günler. Aralıksız her yedi gün bir hafta hak kazandırır; haftalar doğumdan sonraki 68 hafta içinde kullanılır.",
    ],
    SERVICE,
  ],
  hmrcDate: "[[statutoryHmrc.relevantDate.sncp]]",
  branches: [
    {
      title: [
        "If the employee had SMP, SAP or SPP for this baby",
        "Çalışan bu bebek için SMP, SAP ya da SPP aldıysa",
      ],
      text: [
        "Choose that payment under [[statutoryHmrc.sameAs]]. Its date is used, and you enter none.",
        "[[statutoryHmrc.sameAs]] alanında o ödeneği seçin. Onun tarihi kullanılır; ayrıca tarih girmezsiniz.",
      ],
    },
  ],
  checks: [REPLACES_SALARY],
  faq: [
    {
      q: ["The card is locked during the other leave.", "Diğer izin sürerken kart kilitli."],
      a: [
        "Enter neonatal care pay once the last day of that leave has passed.",
        "Yenidoğan bakım ödeneğini o iznin son günü geçtikten sonra girin.",
      ],
    },
    {
      q: [
        "It says that the payment needs its HMRC date.",
        "Ödenek için HMRC tarihinin gerektiği yazıyor.",
      ],
      a: [
        "The payment chosen under [[statutoryHmrc.sameAs]] has no record, or its record was ended. Choose [[statutoryHmrc.ownDate]] and enter the date, with the earlier payment's average weekly earnings by hand.",
        "[[statutoryHmrc.sameAs]] alanında seçilen ödeneğin kaydı yok ya da sonlandırılmış. [[statutoryHmrc.ownDate]] seçip tarihi girin; önceki ödeneğin ortalama haftalık kazancını da elle yazın.",
      ],
    },
    NO_PAY_HISTORY,
  ],
});
