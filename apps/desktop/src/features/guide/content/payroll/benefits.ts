import { defineTopic, type StepDraft } from "../../topic.ts";
import { WHERE_PROFILE } from "../statutoryPay/blocks.ts";
import { PROFILE_STEP } from "../steps.ts";

// GOV.UK, "Payrolling: tax employees' benefits and expenses through your payroll" and "Expenses and benefits for
// employers: deadlines". Income Tax (PAYE) Regulations 2003, reg. 90, asks for the P46(Car). Payrolling becomes compulsory for most benefits on 6 April 2027.

const WHERE = [...WHERE_PROFILE, "[[employeeProfile.tabs.benefits]]"];

const BENEFITS_TAB: StepDraft = {
  image: "sta-benefits-tab",
  title: ["Choose the kind of benefit", "Yan hakkın türünü seçin"],
  text: [
    "Open the [[employeeProfile.tabs.benefits]] tab (1). Choose [[carBenefits.title]] (2), [[vanBenefits.title]] (3) or, for anything else, [[benefits.add]] (4).",
    "[[employeeProfile.tabs.benefits]] (1) sekmesini açın. [[carBenefits.title]] (2), [[vanBenefits.title]] (3) ya da diğer yan haklar için [[benefits.add]] (4) seçin.",
  ],
};

export const carsAndVans = defineTopic({
  id: "pay-cars",
  cat: "pay",
  tags: ["benefits", "payroll", "employees"],
  goTo: "employee",
  related: ["pay-benefits", "pay-run"],
  title: ["Company cars and vans", "Şirket aracı ve van"],
  summary: [
    "Record a vehicle and its free fuel, so that they are taxed through the payroll.",
    "Aracı ve ücretsiz yakıtı kaydedin; vergisi bordroda hesaplansın.",
  ],
  where: WHERE,
  before: [
    [
      "For a car: the V5C, the list price with accessories, and what the employee pays towards it.",
      "Otomobil için: V5C belgesi, aksesuarlarla birlikte liste fiyatı ve çalışanın ödediği katkı.",
    ],
    [
      "Vehicles are taxed through the payroll from 6 April 2027. You can enter them earlier, but for 2026-27 report them to HMRC on a P11D by 6 July 2027. A car that is first provided in 2026-27 also needs form P46(Car).",
      "Araçlar 6 Nisan 2027'den itibaren bordroda vergilendirilir. Kaydı daha önce de girebilirsiniz, ancak 2026-27 için araçları HMRC'ye P11D ile 6 Temmuz 2027'ye kadar bildirin. İlk kez 2026-27'de verilen otomobil için ayrıca P46(Car) formu gerekir.",
    ],
  ],
  steps: [
    PROFILE_STEP,
    BENEFITS_TAB,
    {
      image: "sta-car-1",
      title: ["Describe the vehicle", "Aracın bilgilerini girin"],
      text: [
        "Choose [[carBenefits.newCar]] at the top. Enter the [[carBenefits.fields.carMake]] (1) and the other details from the V5C, the [[carBenefits.fields.carPrice]] (2) and [[carBenefits.fields.carAvailFrom]] (3). Check the preview and choose [[common.save]].",
        "Üstte [[carBenefits.newCar]] seçin. [[carBenefits.fields.carMake]] (1) ile V5C'deki diğer bilgileri, [[carBenefits.fields.carPrice]] (2) ve [[carBenefits.fields.carAvailFrom]] (3) alanlarını doldurun. Ön izlemeyi kontrol edip [[common.save]] düğmesine tıklayın.",
      ],
      branches: [
        {
          title: [
            "If the employer pays for private fuel",
            "Özel kullanım yakıtını işveren ödüyorsa",
          ],
          text: [
            "Enter [[carBenefits.fields.freeFuelProvided]] too.",
            "[[carBenefits.fields.freeFuelProvided]] tarihini de girin.",
          ],
        },
        {
          title: ["If it is a van", "Araç van ise"],
          text: [
            "Only [[vanBenefits.fields.availFrom]] is required. Tick [[vanBenefits.fields.zeroEmission]] for an electric van.",
            "Yalnızca [[vanBenefits.fields.availFrom]] zorunludur. Elektrikli van için [[vanBenefits.fields.zeroEmission]] kutusunu işaretleyin.",
          ],
        },
      ],
    },
    {
      kind: "done",
      title: ["The pay runs tax the vehicle", "Araç bordrolarda vergilendirilir"],
      text: [
        "Its value for the year is spread over the paydays and reported on the FPS. It raises the taxable pay, not the amount paid out.",
        "Yıllık değeri ödeme günlerine bölünür ve FPS ile bildirilir. Ödenen tutarı değil, vergiye tabi ücreti artırır.",
      ],
    },
  ],
  checks: [
    [
      "The cash equivalent is worked out from the price, the emissions, the fuel type and the days available.",
      "Nakit karşılığı; fiyat, emisyon, yakıt türü ve kullanım günlerinden hesaplanır.",
    ],
    [
      "Free fuel must fall within the days on which the vehicle is available.",
      "Ücretsiz yakıt, aracın kullanımda olduğu günler içinde kalmalıdır.",
    ],
    [
      "Each of an employee's cars needs its own [[carBenefits.fields.carID]].",
      "Çalışanın her aracının [[carBenefits.fields.carID]] değeri farklı olmalıdır.",
    ],
  ],
  faq: [
    {
      q: [
        "The employee changes cars. Do I overwrite the old one?",
        "Çalışan araç değiştiriyor. Eskisinin üzerine mi yazayım?",
      ],
      a: [
        "No. Set the old car to [[carBenefits.status.inactive]], enter [[carBenefits.fields.carAvailTo]] and save. Then open the form again and choose [[carBenefits.newCar]].",
        "Hayır. Eski aracı [[carBenefits.status.inactive]] yapın, [[carBenefits.fields.carAvailTo]] tarihini girip kaydedin. Sonra formu yeniden açıp [[carBenefits.newCar]] seçin.",
      ],
    },
    {
      q: ["Why does it ask for the electric range?", "Elektrikli menzil neden isteniyor?"],
      a: [
        "For a car with 1 to 50 g/km, the percentage depends on it. For a fully electric car enter 0 as the [[carBenefits.fields.carCO2]].",
        "1 ile 50 g/km arasındaki araçlarda oran menzile bağlıdır. Tam elektrikli araçta [[carBenefits.fields.carCO2]] alanına 0 yazın.",
      ],
    },
    {
      q: ["Why isn't the car on the payslip?", "Araç neden maaş pusulasında yok?"],
      a: [
        "Paydays before 6 April 2027 don't include vehicles. For a later payday, check the days on which the car is available. With a pension, vehicles aren't taxed here: ask HMRC how to report them.",
        "6 Nisan 2027'den önceki ödemelere araçlar dahil edilmez. Daha sonraki bir ödemeyse aracın kullanım tarihlerini kontrol edin. Emekli maaşıyla birlikte verilen araçlar burada vergilendirilmez: nasıl bildirileceğini HMRC'ye sorun.",
      ],
    },
  ],
});

export const otherBenefits = defineTopic({
  id: "pay-benefits",
  cat: "pay",
  tags: ["benefits", "payroll", "employees"],
  goTo: "employee",
  related: ["pay-cars", "pay-adjustments"],
  title: ["Medical insurance and other benefits", "Sağlık sigortası ve diğer yan haklar"],
  summary: [
    "Tax a gym membership, vouchers, an allowance or another benefit through the payroll.",
    "Spor salonu üyeliği, hediye çeki ya da başka bir yan hakkı bordroda vergilendirin.",
  ],
  where: WHERE,
  before: [
    [
      "The taxable amount, the day on which the benefit starts, and whether the employee or a provider gets the money.",
      "Vergiye tabi tutar, yan hakkın başladığı gün ve paranın çalışana mı sağlayıcıya mı ödendiği.",
    ],
    [
      "For 2026-27 the employer must have registered with HMRC before 6 April 2026 to tax benefits through the payroll. If not, untick [[benefits.fields.includeInPayroll]] and send HMRC a P11D for each employee by 6 July 2027. Money paid to the employee always goes through the payroll.",
      "2026-27'de yan hakları bordroda vergilendirmek için işveren 6 Nisan 2026'dan önce HMRC'ye kaydolmuş olmalı. Kaydolmadıysa [[benefits.fields.includeInPayroll]] işaretini kaldırın ve her çalışan için HMRC'ye 6 Temmuz 2027'ye kadar P11D gönderin. Çalışana ödenen para her zaman bordrodan geçer.",
    ],
  ],
  steps: [
    PROFILE_STEP,
    BENEFITS_TAB,
    {
      image: "sta-benefit-1",
      title: ["Enter the benefit", "Yan hakkı girin"],
      text: [
        "Choose the [[benefits.fields.category]] (1) first: it fills in the usual settings. Enter the [[benefits.fields.amount]] (2) for the [[benefits.fields.paymentFrequency]] shown and the [[benefits.fields.effectiveDate]] (3). Leave [[benefits.fields.includeInPayroll]] (4) ticked, and save.",
        "Önce [[benefits.fields.category]] (1) alanını seçin; olağan ayarlar kendiliğinden dolar. Seçili [[benefits.fields.paymentFrequency]] için [[benefits.fields.amount]] (2) ve [[benefits.fields.effectiveDate]] (3) alanlarını doldurun. [[benefits.fields.includeInPayroll]] (4) işaretli kalsın ve kaydedin.",
      ],
      tip: [
        "Tick [[benefits.fields.paidToEmployee]] only if the employee gets the money. Otherwise the benefit is taxed but not paid out.",
        "[[benefits.fields.paidToEmployee]] kutusunu yalnızca parayı çalışan alıyorsa işaretleyin. Aksi halde yan hak vergilendirilir ama ödenmez.",
      ],
    },
    {
      kind: "done",
      title: ["The next pay run includes it", "Sonraki bordroya dahil edilir"],
      text: [
        "It is added to the taxable pay and reported on the FPS.",
        "Vergiye tabi ücrete eklenir ve FPS ile bildirilir.",
      ],
    },
  ],
  checks: [
    [
      "The employer's Class 1A National Insurance for 2026-27 is due either way: send HMRC form P11D(b) by 6 July 2027.",
      "2026-27 için işverenin Class 1A NI primi her iki durumda da ödenir: HMRC'ye P11D(b) formunu 6 Temmuz 2027'ye kadar gönderin.",
    ],
    [
      "A one-off amount is taxed once. Any other is spread over the paydays left in the tax year.",
      "Tek seferlik tutar bir kez vergilendirilir. Diğerleri vergi yılının kalan ödeme günlerine bölünür.",
    ],
    [
      "Vouchers, and benefits paid to the employee, also bear Class 1 National Insurance.",
      "Hediye çeklerinden ve çalışana ödenen yan haklardan ayrıca Class 1 NI kesilir.",
    ],
    [
      "An extra payment in a period that is already paid doesn't tax the benefit again.",
      "Ödenmiş bir dönemde yapılan ek ödemede yan hak yeniden vergilendirilmez.",
    ],
  ],
  faq: [
    {
      q: ["How do I enter a car allowance?", "Araba ödeneğini nasıl girerim?"],
      a: [
        "As [[benefitNames.other_taxable]], with [[benefits.recurrences.ongoing]] as the [[benefits.fields.recurrenceType]]. Write “Car allowance” as the [[benefits.fields.description]]: the pay run names it when its amount changes.",
        "[[benefitNames.other_taxable]] olarak; [[benefits.fields.recurrenceType]] alanında [[benefits.recurrences.ongoing]] seçin. [[benefits.fields.description]] alanına “Araba ödeneği” yazın: tutarı değiştiğinde bordro onu bu adla belirtir.",
      ],
    },
    {
      q: ["How do I enter a bicycle (cycle to work)?", "Bisikleti (cycle to work) nasıl girerim?"],
      // ITEPA 2003 s. 244.
      a: [
        "Don't enter it as a benefit: a bicycle that is lent mainly for the way to work isn't taxed. Lower the salary on the employee's record by what they give up for it, and raise it again when the agreement ends. If they leave before that, take what they still owe off the last net pay. The pay must not fall below the minimum wage.",
        "Yan hak olarak girmeyin: çoğunlukla işe gidip gelmek için ödünç verilen bisiklet vergilendirilmez. Çalışanın kaydındaki maaşı, bisiklet için vazgeçtiği tutar kadar azaltın ve anlaşma bitince yeniden yükseltin. Daha önce işten ayrılırsa kalan borcunu son net ücretten kesin. Ücret asgari ücretin altına düşmemelidir.",
      ],
    },
    {
      q: ["How do I stop a benefit?", "Bir yan hakkı nasıl durdururum?"],
      a: [
        "Edit it, set [[benefits.fields.recurrenceType]] to [[benefits.recurrences.fixed_term]] and enter the [[benefits.fields.endDate]]. Delete only one that was entered by mistake. If it was taxed already, the question before you delete it says how to give that back.",
        "Kaydı düzenleyin, [[benefits.fields.recurrenceType]] alanında [[benefits.recurrences.fixed_term]] seçip [[benefits.fields.endDate]] tarihini girin. Yalnızca yanlışlıkla girilen kaydı silin. Vergilendirildiyse silmeden önceki soru bunun nasıl geri verileceğini söyler.",
      ],
    },
    {
      q: [
        "Why does the payslip show another amount than I entered?",
        "Maaş pusulasında neden girdiğimden farklı bir tutar var?",
      ],
      a: [
        "Each payday takes an equal share of what is left of the year's value. A benefit that was entered late is caught up this way.",
        "Her ödeme günü, yıllık değerden kalanın eşit bir payını alır. Geç girilen yan hak bu şekilde telafi edilir.",
      ],
    },
    {
      q: [
        "The company moved here during the tax year. Which first day do I enter?",
        "Şirket vergi yılı içinde buraya geçti. Hangi ilk günü gireyim?",
      ],
      a: [
        "For a benefit that the company pays a provider for, its real first day: if the opening figures have taxed benefits, the time before isn't taxed again. For money that the previous software has paid the employee so far, the first day of the first pay period paid here.",
        "Şirketin sağlayıcıya ödediği yan hakta gerçek ilk günü girin: devreden toplamlarda vergilendirilmiş yan hak varsa önceki süre yeniden vergilendirilmez. Önceki yazılımın şimdiye kadar çalışana ödediği parada ise burada ödenen ilk dönemin ilk gününü girin.",
      ],
    },
    {
      q: ["Why isn't it in the pay run?", "Neden bordroda görünmüyor?"],
      a: [
        "Check that [[benefits.inPayroll]] says [[common.yes]], and that its first day isn't after the payday. A one-off that says [[benefits.paid]] was in an earlier pay run: for another one, add a new benefit.",
        "[[benefits.inPayroll]] sütununda [[common.yes]] yazdığını ve ilk gününün ödeme gününden sonra olmadığını kontrol edin. [[benefits.paid]] yazan tek seferlik yan hak önceki bir bordroda vardı: bir yenisi için yeni kayıt ekleyin.",
      ],
    },
  ],
});
