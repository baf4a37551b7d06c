/*
 * Defines the guide topic on sick pay, leading the reader from the employee's profile through the
 * sickness form to the pay run. It takes the path, the menu step and two checks from the shared
 * blocks but calls defineTopic itself, because sick pay has working days, a choice of pay mode and
 * several absences instead of an HMRC date and a number of weeks. The steps cover the ordinary
 * case. Late entries, corrections and limits stand in the checks and questions, which must agree
 * with the branches of the form step.
 */
import { defineTopic } from "../../topic.ts";
import { PROFILE_STEP } from "../steps.ts";
import {
  menuStep,
  OFF_PAYROLL_CHECK,
  ONE_AT_A_TIME_CHECK,
  STAT_INFO,
  WHERE_STAT,
} from "./blocks.ts";

/**
 * Marks (1) to (4) all belong to the picture sta-ssp-1. The answer on daily rates works like this:
 * £2,200 over 22 working days takes off £100 a day. An employer who takes off £80 adds the £20
 * difference as sick pay. One who takes off £120 types £2,080 as the salary, then uses the button,
 * because the sick day would come off that sum too. Old absences must stay in the record, as
 * linking and the 28 weeks are counted from them, and ending SSP would clear them all.
 */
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
      "Record the absence as soon as you know of it. If the pay run for those days has been made, the next one pays their SSP.",
      "Hastalık iznini öğrenir öğrenmez girin. O günlerin bordrosu yapılmışsa SSP sonraki bordroda ödenir.",
    ],
  ],
  steps: [
    PROFILE_STEP,
    menuStep("ssp"),
    {
      image: "sta-ssp-1",
      title: ["Enter the absence", "Hastalık iznini girin"],
      text: [
        "Tick the days that the employee normally works (1). Enter the [[sspModal.start]] (2) and the [[sspModal.end]], then choose the [[sspModal.payMode]] (3). The form shows the SSP (4) before you save.",
        "Çalışanın normalde çalıştığı günleri (1) işaretleyin. [[sspModal.start]] (2) ve [[sspModal.end]] tarihlerini girip [[sspModal.payMode]] (3) alanını seçin. Form, SSP tutarını (4) kaydetmeden gösterir.",
      ],
      branches: [
        {
          title: ["If only SSP is due", "Yalnızca SSP ödenecekse"],
          text: [
            "Choose [[sspModal.payModes.deduct]]. The sick days come off the salary, also if you type it. For hourly pay, the pay run offers to take the sick days off the usual hours.",
            "[[sspModal.payModes.deduct]] seçin. Hastalık günleri, elle yazsanız da sabit maaştan düşülür. Saatlik ücrette bordro, hastalık günlerini olağan saatlerden düşmeyi önerir.",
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
            "Tick [[sspModal.open]]. Each pay run then pays SSP to the end of its period, and tells you so before you send it. Enter the last day as soon as you know it. If the employee came back earlier, the next pay run names the days that were paid as sick days. A maternity, adoption or neonatal care leave ends the sickness by itself.",
            "[[sspModal.open]] kutusunu işaretleyin. Her bordro dönem sonuna kadar SSP öder ve bunu göndermeden önce belirtir. Son günü öğrenir öğrenmez girin. Çalışan daha erken döndüyse sonraki bordro, hastalık günü olarak ödenmiş günleri gösterir. Doğum, evlat edinme ya da yenidoğan bakımı izni başlayınca hastalık kendiliğinden biter.",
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
      "If you enter sick days after their pay run was made, the next ordinary pay run pays their SSP and takes off the salary that was paid for them. For hourly pay, it asks you to take off the hours.",
      "Hastalık günlerini bordroları yapıldıktan sonra girerseniz, sonraki normal bordro SSP'lerini öder ve o günler için ödenmiş maaşı düşer. Saatlik ücrette, ödenmiş saatleri düşmenizi ister.",
    ],
    [
      "If monthly pay is paid on the 6th to the 17th, sickness from the 6th on counts in the next payment. A last payment has it at once.",
      "Aylık ücret ayın 6'sı ile 17'si arasında ödeniyorsa 6'sından itibaren olan hastalık bir sonraki ödemede hesaba katılır. Son ödemede ise hemen hesaba katılır.",
    ],
    [
      "A pay run decides once whether a sick day has SSP. This stays as it is, even if you change the employee's working days later.",
      "Bir hastalık gününe SSP ödenip ödenmeyeceği bordroda bir kez belirlenir. Çalışma günlerini sonradan değiştirseniz de bu değişmez.",
    ],
    [
      "For sick days that you enter late, SSP depends on the employee's working days at that time. If these have changed since, the pay run names the days for which it pays no SSP. If those were working days, open [[sspModal.more]] of that absence and tick the right days under [[sspModal.ownPattern]].",
      "Geç girdiğiniz hastalık günlerinin SSP'si, çalışanın o zamanki çalışma günlerine göre hesaplanır. Çalışma günleri o zamandan beri değiştiyse bordro, SSP ödemediği günleri gösterir. Bunlar çalışma günüyse o hastalık izninin [[sspModal.more]] bölümünü açıp [[sspModal.ownPattern]] altında doğru günleri işaretleyin.",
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
        "Does the employee need a doctor's note (fit note)?",
        "Çalışanın doktor raporu (fit note) getirmesi gerekir mi?",
      ],
      // GOV.UK, "Taking sick leave".
      a: [
        "Only if they are ill for more than 7 days in a row, including weekends and other days off. Up to then, their own word is enough.",
        "Yalnızca hafta sonları ve diğer izin günleri dahil, art arda 7 günden uzun süre hastaysa. O zamana kadar kendi beyanı yeterlidir.",
      ],
    },
    {
      q: [
        "How is a sick day calculated? We use another daily rate.",
        "Hastalık gününün kesintisi nasıl hesaplanır? Bizim günlük ücretimiz farklı.",
      ],
      a: [
        "The salary is divided by the working days of the tax month (the 6th to the 5th). The pay run shows them beside the deduction. If you take off less for a day, choose [[details.addField]], then [[fields.sickPay]], and enter the difference. If you take off more, type the sum that should be left as the salary. The sick days come off that too, so choose the button below it, which adds them again.",
        "Maaş, vergi ayının (ayın 6'sından sonraki ayın 5'ine kadar) iş günlerine bölünür. Bordro bu günleri kesintinin yanında gösterir. Bir gün için daha az kesiyorsanız [[details.addField]] menüsünden [[fields.sickPay]] seçip farkı girin. Daha çok kesiyorsanız maaş olarak, geriye kalması gereken tutarı yazın. Hastalık günleri bundan da kesilir; bu yüzden altındaki, kesileni yeniden ekleyen düğmeye tıklayın.",
      ],
    },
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
        "O hastalık izninin [[sspModal.more]] bölümünü açıp [[sspModal.ineligible]] alanını doldurun. Yalnızca bazı günleri ödediyseniz o günleri ayrı bir hastalık izni olarak girin.",
      ],
    },
    {
      q: [
        "Why does the pay run list sick days that I have to correct by hand?",
        "Bordro neden elle düzeltmem gereken hastalık günleri gösteriyor?",
      ],
      a: [
        "Quorvex can't be sure what was paid for those days. For example, the salary was typed by hand, the days were paid as holiday, the absence was deleted and entered again, or the employee was sick before their first pay period. If you haven't corrected their pay yet, take off what was paid for those days, and enter their SSP as company sick pay. Then choose [[advice.done]]. Later pay runs don't list these days again.",
        "Quorvex o günler için ne ödendiğinden emin olamıyor. Örneğin maaş elle girilmiş, günler yıllık izin olarak ödenmiş, hastalık izni silinip yeniden girilmiş ya da çalışan ilk ödeme döneminden önce hastalanmış olabilir. Ödemeyi henüz düzeltmediyseniz o günler için ödenen tutarı kesin ve SSP'yi şirket hastalık ücreti olarak girin. Sonra [[advice.done]] seçin. Sonraki bordrolar bu günleri yeniden göstermez.",
      ],
    },
    {
      q: [
        "SSP was paid for days after the employee had come back.",
        "Çalışan döndükten sonraki günler için de SSP ödenmiş.",
      ],
      a: [
        "The last day of sickness was entered after the pay run was made. The next pay run names the days. If sick days were taken off the usual salary, a button adds what is owed. Otherwise add the pay that was left out for them, less their SSP.",
        "Son hastalık günü, bordro yapıldıktan sonra girilmiş. Sonraki bordro bu günleri gösterir. Hastalık günleri olağan maaştan kesildiyse bir düğme eksik tutarı ekler. Kesilmediyse o günler için ödenmeyen ücretten SSP'yi çıkarıp kalanı ekleyin.",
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
