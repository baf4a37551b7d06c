import { defineTopic } from "../../topic.ts";
import { PROFILE_STEP } from "../steps.ts";
import {
  menuStep,
  OFF_PAYROLL_CHECK,
  ONE_AT_A_TIME_CHECK,
  STAT_INFO,
  WHERE_STAT,
} from "./blocks.ts";

export const sickPay = defineTopic({
  id: "sta-ssp",
  cat: "pay",
  tags: ["statutory", "ssp", "payroll", "employees"],
  goTo: "employee",
  related: ["pay-run", "sub-mistake", "sta-smp"],
  title: ["Record sick pay (SSP)", "Hastalanan çalışana hastalık ödeneği (SSP)"],
  summary: [
    "Enter the days an employee was off sick, and the pay run adds Statutory Sick Pay.",
    "Çalışanın hasta olduğu günleri girin; yasal hastalık ödeneği (SSP) bordroya kendiliğinden eklenir.",
  ],
  where: WHERE_STAT("ssp"),
  before: [
    [
      "The first and the last day of sickness, including weekends and other days off.",
      "Hastalığın ilk ve son günü (hafta sonları ve diğer izin günleri dahil).",
    ],
    [
      "The weekdays on which the employee normally works, and whether the contract keeps full pay during sickness.",
      "Çalışanın normalde haftanın hangi günleri çalıştığı ve sözleşmeye göre hastayken tam maaş alıp almadığı.",
    ],
    [
      "Record the absence as soon as you know of it. Days that a pay run has already passed are paid with the next one.",
      "Hastalık iznini öğrenir öğrenmez girin. Bordrosu yapılmış dönemlerin günleri sonraki bordroda ödenir.",
    ],
  ],
  steps: [
    PROFILE_STEP,
    menuStep("ssp"),
    {
      image: "sta-ssp-1",
      title: ["Enter the absence", "Hastalık iznini girin"],
      text: [
        "Tick the days that the employee normally works (1). Enter the [[sspModal.start]] (2) and the [[sspModal.end]], then choose the [[sspModal.payMode]] (3). [[sspModal.calculate]] (4) shows the SSP before you save.",
        "Çalışanın normalde çalıştığı günleri (1) işaretleyin. [[sspModal.start]] (2) ve [[sspModal.end]] tarihlerini girip [[sspModal.payMode]] (3) alanını seçin. [[sspModal.calculate]] (4), SSP tutarını kaydetmeden gösterir.",
      ],
      branches: [
        {
          title: ["If only SSP is due", "Yalnızca SSP ödenecekse"],
          text: [
            "Choose [[sspModal.payModes.deduct]]. The sick days come off a salary. For hourly pay, the pay run offers to take the sick days off the usual hours.",
            "[[sspModal.payModes.deduct]] seçin. Hastalık günleri sabit maaştan düşülür. Saatlik ücrette bordro, hastalık günlerini olağan saatlerden düşmeyi önerir.",
          ],
        },
        {
          title: ["If the employer pays in full", "İşveren tam maaş ödüyorsa"],
          text: [
            "Choose [[sspModal.payModes.company]]. The salary stays the same, and the SSP counts as part of it.",
            "[[sspModal.payModes.company]] seçin. Maaş değişmez; SSP maaşın içinde sayılır.",
          ],
        },
        {
          title: ["If the employee isn't back yet", "Çalışan henüz dönmediyse"],
          text: [
            "Tick [[sspModal.open]]. Each pay run then pays SSP to the end of its period, and says so before you send. Enter the last day as soon as you know it: if the employee came back earlier, the next pay run names the salary that they are owed.",
            "[[sspModal.open]] kutusunu işaretleyin. Her bordro dönem sonuna kadar SSP öder ve bunu göndermeden önce belirtir. Son günü öğrenir öğrenmez girin: çalışan daha erken döndüyse sonraki bordro alacağı maaşı gösterir.",
          ],
        },
      ],
    },
    {
      title: ["Save, and run the payroll", "Kaydedin ve bordroyu hazırlayın"],
      text: [
        "Choose [[common.save]], then make the pay run as usual. There is no amount to type.",
        "[[common.save]] düğmesine tıklayın ve bordroyu her zamanki gibi hazırlayın. Tutar yazmanız gerekmez.",
      ],
    },
    {
      kind: "done",
      title: ["SSP is in the pay run", "SSP bordroda"],
      text: [
        "It has its own line when you review the employee's pay. Send the FPS on or before payday. SSP can't be reclaimed from HMRC.",
        "Çalışanın ödemesini gözden geçirirken SSP ayrı bir satırda görünür. FPS'i en geç ödeme günü gönderin. SSP, HMRC'den geri alınamaz.",
      ],
    },
    STAT_INFO("ssp"),
  ],
  checks: [
    [
      "Days after the last payday, or entered late, are paid with the next ordinary payment, which names them. Any salary that was paid for those days comes off it, as much as was paid then.",
      "Son ödeme gününden sonraki ya da geç girilen günler sonraki normal ödemede, tarihleriyle birlikte ödenir. O günler için maaş ödendiyse, o zaman ödenen tutar bu ödemeden düşülür.",
    ],
    [
      "Each sick day is settled once. A day without SSP stays without it, even if the employee's working days change later.",
      "Her hastalık günü bir kez sonuçlandırılır. SSP ödenmeyen bir gün, çalışma günleri sonradan değişse de öyle kalır.",
    ],
    [
      "SSP for days entered late goes by the working days that the pay run of that time had. If those were wrong, enter the right ones in the absence.",
      "Geç girilen günlerin SSP'si, o zamanki bordroda kayıtlı çalışma günlerine göre hesaplanır. Bu günler yanlışsa doğrularını hastalık izninde girin.",
    ],
    [
      "Average weekly earnings are worked out from the pay before the sickness.",
      "Ortalama haftalık kazanç, hastalıktan önceki ödemelerden hesaplanır.",
    ],
    [
      "Each day follows the rules of its date, including the waiting days of sickness before 6 April 2026.",
      "Her güne kendi tarihindeki kurallar uygulanır; 6 Nisan 2026 öncesindeki bekleme günleri de buna dahildir.",
    ],
    // GOV.UK, Statutory Sick Pay, "Eligibility and form SSP1".
    [
      "Absences up to eight weeks apart are linked, and SSP stops after 28 weeks. If the sickness will last longer, give form SSP1 by the start of the 23rd week. If SSP ends unexpectedly, give it within 7 days.",
      "Arasında en çok sekiz hafta olan hastalık izinleri birbirine bağlanır. SSP 28 hafta sonra durur. Hastalık daha uzun sürecekse SSP1 formunu 23. haftanın başına kadar, SSP beklenmedik şekilde biterse 7 gün içinde verin.",
    ],
    ONE_AT_A_TIME_CHECK,
    OFF_PAYROLL_CHECK,
  ],
  faq: [
    {
      q: [
        "The employee is off sick again. Do I change the old dates?",
        "Çalışan yine hastalandı. Eski tarihleri değiştireyim mi?",
      ],
      a: [
        "No. Choose [[sspModal.add]] and keep the earlier ones: they are needed for linking and for the 28-week limit.",
        "Hayır. [[sspModal.add]] seçin ve öncekileri silmeyin: bağlantı ve 28 hafta sınırı için gereklidirler.",
      ],
    },
    {
      q: [
        "It says that no average weekly earnings could be found.",
        "Ortalama haftalık kazancın bulunamadığı yazıyor.",
      ],
      a: [
        "Quorvex has no pay from before the absence. Tick [[sspModal.manual]] and enter the figure from the previous software or the contract.",
        "Quorvex'te hastalık izninden önceye ait ödeme yok. [[sspModal.manual]] kutusunu işaretleyip tutarı önceki yazılımdan ya da sözleşmeden girin.",
      ],
    },
    {
      q: ["It says that absences overlap.", "Hastalık izinlerinin çakıştığı yazıyor."],
      a: [
        "A day can be in only one absence. Usually an earlier one still has [[sspModal.open]] ticked: enter its last day.",
        "Bir gün yalnızca tek bir hastalık izninde yer alabilir. Genellikle önceki kayıtta [[sspModal.open]] işaretli kalmıştır: son gününü girin.",
      ],
    },
    {
      q: [
        "How do I record an absence for which no SSP is due?",
        "SSP hakkı doğurmayan hastalık iznini nasıl girerim?",
      ],
      a: [
        "Open [[sspModal.more]] and fill in [[sspModal.ineligible]].",
        "[[sspModal.more]] bölümünü açıp [[sspModal.ineligible]] alanını doldurun.",
      ],
    },
    {
      q: [
        "The pay run pays SSP that I have already paid by hand.",
        "Bordro, elle ödediğim SSP'yi yeniden ödüyor.",
      ],
      a: [
        "Open [[sspModal.more]] of that absence and fill in [[sspModal.ineligible]]. If you paid only some of its days, enter them as an absence of their own.",
        "O hastalık izninin [[sspModal.more]] bölümünü açıp [[sspModal.ineligible]] alanını doldurun. Yalnızca bazı günleri ödediyseniz o günleri ayrı bir izin olarak girin.",
      ],
    },
    {
      q: [
        "The pay run names sick days that I have to settle by hand.",
        "Bordro, elle düzeltmem gereken hastalık günlerini gösteriyor.",
      ],
      a: [
        "Their salary was typed, they were paid as holiday, the working days have changed since, the absence was deleted and entered again, or they lie before the pay runs that keep track of each sick day. You may have settled them already. If you haven't, take whatever was paid for those days off this payment, and enter the SSP as company sick pay. The days are named only once.",
        "O günlerin maaşı elle girilmişti, günler yıllık izin olarak ödenmişti, çalışma günleri sonradan değişti, hastalık izni silinip yeniden girildi ya da günler, hastalık günlerini tek tek izleyen ilk bordrodan önceye ait. Onları zaten düzeltmiş olabilirsiniz. Düzeltmediyseniz, o günler için ödenen tutarı bu ödemeden düşün ve SSP'yi şirket hastalık ücreti olarak girin. Bu günler yalnızca bir kez gösterilir.",
      ],
    },
    {
      q: [
        "SSP was paid for days after the employee had come back.",
        "Çalışan döndükten sonraki günler için de SSP ödenmiş.",
      ],
      a: [
        "The last day was entered after the pay run. The next run names the days, and the salary that is still owed for them: add it there by hand.",
        "Son gün, bordrodan sonra girilmiş. Sonraki bordro bu günleri ve çalışanın alacağı maaşı gösterir; tutarı orada elle ekleyin.",
      ],
    },
    {
      q: [
        "Should I end SSP when the employee comes back?",
        "Çalışan dönünce SSP kaydını sonlandırmalı mıyım?",
      ],
      a: [
        "No, only enter the [[sspModal.end]]. Ending SSP clears every absence, and days that aren't paid yet are never paid.",
        "Hayır, yalnızca [[sspModal.end]] tarihini girin. Kaydı sonlandırmak bütün hastalık izinlerini siler ve henüz ödenmemiş günler ödenmez.",
      ],
    },
  ],
});
