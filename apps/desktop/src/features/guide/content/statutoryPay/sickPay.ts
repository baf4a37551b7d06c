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
  title: ["Record sick pay (SSP)", "Rapor alan çalışana hastalık ödeneği (SSP)"],
  summary: [
    "Enter the days an employee was off sick, and the pay run adds Statutory Sick Pay.",
    "Çalışanın raporlu olduğu günleri girin; bordro yasal hastalık ödeneğini kendisi ekler.",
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
      "Record the absence <b>before</b> you make the pay run for that period.",
      "Devamsızlığı o dönemin bordrosunu hazırlamadan <b>önce</b> girin.",
    ],
  ],
  steps: [
    PROFILE_STEP,
    menuStep("ssp"),
    {
      image: "sta-ssp-1",
      title: ["Enter the absence", "Devamsızlığı girin"],
      text: [
        "Tick the days that the employee normally works (1). Enter the [[sspModal.start]] (2) and the [[sspModal.end]], then choose the [[sspModal.payMode]] (3). [[sspModal.calculate]] (4) shows the SSP before you save.",
        "Çalışanın normalde çalıştığı günleri (1) işaretleyin. [[sspModal.start]] (2) ve [[sspModal.end]] tarihlerini girip [[sspModal.payMode]] (3) alanını seçin. [[sspModal.calculate]] (4), SSP tutarını kaydetmeden gösterir.",
      ],
      branches: [
        {
          title: ["If only SSP is due", "Yalnızca SSP ödenecekse"],
          text: [
            "Choose [[sspModal.payModes.deduct]]. The sick days come off a salary. For hourly pay, enter only the hours worked in the pay run.",
            "[[sspModal.payModes.deduct]] seçin. Hastalık günleri sabit maaştan düşülür. Saatlik ücrette bordroya yalnızca çalışılan saatleri girin.",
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
            "Tick [[sspModal.open]]. Each pay run then pays SSP to the end of its period, so enter the last day as soon as you know it.",
            "[[sspModal.open]] kutusunu işaretleyin. Her bordro dönem sonuna kadar SSP öder; bu yüzden son günü öğrenir öğrenmez girin.",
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
        "Çalışanın ödemesini gözden geçirirken SSP ayrı bir satırda görünür. FPS'yi en geç ödeme günü gönderin. SSP, HMRC'den geri alınamaz.",
      ],
    },
    STAT_INFO("ssp"),
  ],
  checks: [
    [
      "Average weekly earnings are worked out from the pay before the sickness.",
      "Ortalama haftalık kazanç, hastalıktan önceki ödemelerden hesaplanır.",
    ],
    [
      "Each day follows the rules of its date, including the waiting days of sickness before 6 April 2026.",
      "Her güne kendi tarihindeki kurallar uygulanır; 6 Nisan 2026 öncesindeki bekleme günleri de buna dahildir.",
    ],
    [
      "Absences up to eight weeks apart are linked. SSP stops after 28 weeks, and you are told to give form SSP1.",
      "Arasında en çok sekiz hafta olan devamsızlıklar birbirine bağlanır. SSP 28 hafta sonra durur ve SSP1 formunu vermeniz hatırlatılır.",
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
        "Quorvex'te devamsızlıktan önceye ait ödeme yok. [[sspModal.manual]] kutusunu işaretleyip tutarı önceki yazılımdan ya da sözleşmeden girin.",
      ],
    },
    {
      q: ["It says that absences overlap.", "Devamsızlıkların çakıştığı yazıyor."],
      a: [
        "A day can be in only one absence. Usually an earlier one still has [[sspModal.open]] ticked: enter its last day.",
        "Bir gün yalnızca tek bir devamsızlıkta yer alabilir. Genellikle önceki kayıtta [[sspModal.open]] işaretli kalmıştır: son gününü girin.",
      ],
    },
    {
      q: [
        "How do I record an absence for which no SSP is due?",
        "SSP hakkı doğurmayan devamsızlığı nasıl girerim?",
      ],
      a: [
        "Open [[sspModal.more]] and fill in [[sspModal.ineligible]].",
        "[[sspModal.more]] bölümünü açıp [[sspModal.ineligible]] alanını doldurun.",
      ],
    },
    {
      q: [
        "Should I end SSP when the employee comes back?",
        "Çalışan dönünce SSP kaydını sonlandırmalı mıyım?",
      ],
      a: [
        "No, only enter the [[sspModal.end]]. Ending SSP clears every absence, and days that aren't paid yet are never paid.",
        "Hayır, yalnızca [[sspModal.end]] tarihini girin. Kaydı sonlandırmak bütün devamsızlıkları siler ve henüz ödenmemiş günler ödenmez.",
      ],
    },
  ],
});
