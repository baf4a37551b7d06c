/*
 * Covers both sides of 6 April: one topic prepares payroll for the new tax year, the other pays
 * wages still owed from the old one and corrects that year at HMRC. Both rest on the rule that the
 * payday, not the days worked, decides the tax year; arrears depart from it for tax, which uses
 * last year's code and rates. The paths, the deadline and the opening steps come from the shared
 * payroll and steps modules, so an edit there changes these topics too. Texts are pairs of English
 * and Turkish that have to be changed together.
 */
import { defineTopic } from "../../topic.ts";
import { FPS_DEADLINE, START_RUN, WHERE_NEW_RUN, WHERE_PAYROLL } from "../payroll/runSteps.ts";
import { OPEN_PAYROLL } from "../steps.ts";

/**
 * Tax codes come before the payroll steps and only after the old year's last run, because a code
 * entered earlier would already be on the record when that run is made. The settings have to be
 * saved even if the relief box is ticked, and the allowance needs its own EPS, since a claim lasts
 * one tax year. Two dates show the boundary: March's work paid on 10 April is new-year pay, while
 * a weekly payday on 5 April is in week 53 of the old year, as week 52 of a 365-day tax year ends
 * on 4 April.
 */
export const startNewYear = defineTopic({
  id: "ye-new-year",
  cat: "ye",
  tags: ["year-end", "tax-code", "eps"],
  goTo: "payroll",
  related: ["ye-final", "ye-p60", "emp-tax-code", "sub-eps"],
  title: ["Start the new tax year", "Yeni vergi yılına başlama"],
  summary: [
    "What to do before the first payday from 6 April. There is nothing to roll over or install.",
    "6 Nisan'dan sonraki ilk ödeme gününden önce yapılacaklar. Yıl devri ya da kurulum gerekmez.",
  ],
  where: [...WHERE_PAYROLL, "[[payroll.eps]]", "[[eps.settings.title]]"],
  before: [
    [
      "HMRC's tax code notices for the new year (P9T and P9X).",
      "HMRC'nin yeni yıl için vergi kodu bildirimleri (P9T ve P9X).",
    ],
    [
      "Last year's final submission has been sent.",
      "Geçen yılın son gönderimi gönderilmiş olmalı.",
    ],
  ],
  steps: [
    {
      title: ["Update tax codes and pay rates", "Vergi kodlarını ve ücretleri güncelleyin"],
      text: [
        "After the old year's last run, enter each new code on the employee's record. Codes don't change by themselves. Check hourly rates against April's minimum wage too.",
        "Eski yılın son bordrosundan sonra yeni kodları çalışan kayıtlarına girin. Kodlar kendiliğinden değişmez. Saat ücretlerini de nisandaki asgari ücretle karşılaştırın.",
      ],
    },
    OPEN_PAYROLL,
    {
      image: "ye-new-year-1",
      title: ["Confirm the year's settings", "Yılın ayarlarını onaylayın"],
      text: [
        "Choose [[payroll.eps]] and open [[eps.settings.title]], with the new tax year chosen. Check how often HMRC is paid (1) and whether Small Employers' Relief applies (2), then choose [[eps.settings.save]] (3).",
        "[[payroll.eps]] düğmesine tıklayın; yeni vergi yılı seçiliyken [[eps.settings.title]] sekmesini açın. HMRC'ye ödeme sıklığını (1) ve Small Employers' Relief durumunu (2) kontrol edip [[eps.settings.save]] (3) düğmesine tıklayın.",
      ],
      tip: [
        "The box for the relief may be ticked already, because last year's NICs are known and low enough. Save it all the same.",
        "Geçen yılın NIC tutarı biliniyor ve yeterince düşükse Small Employers' Relief kutusu işaretli gelebilir. Yine de kaydedin.",
      ],
    },
    {
      title: ["Claim the Employment Allowance again", "Employment Allowance'ı yeniden talep edin"],
      text: [
        "A claim lasts one tax year. If the company qualifies, go to [[eps.summaries]] and send an EPS with [[eps.form.empAllce]] set to [[eps.form.claim]].",
        "Talep tek bir vergi yılı için geçerlidir. Şirket koşulları sağlıyorsa [[eps.summaries]] sekmesinde [[eps.form.empAllce]] alanını [[eps.form.claim]] yapıp EPS gönderin.",
      ],
    },
    {
      kind: "done",
      title: ["Run payroll as usual", "Bordroyu her zamanki gibi yapın"],
      text: [
        "A [[createPayrollModal.paymentDate]] from 6 April is in the new year, which is shown beside the date.",
        "6 Nisan ve sonrasındaki [[createPayrollModal.paymentDate]] yeni yıla aittir; vergi yılı tarihin yanında görünür.",
      ],
    },
  ],
  checks: [
    [
      "The new rates and thresholds apply from the payment date, and the year-to-date figures start again.",
      "Yeni oranlar ve eşikler ödeme tarihine göre uygulanır; yıl içi toplamlar sıfırdan başlar.",
    ],
    [
      "Last year's Week 1/Month 1 marking ends for everybody who stays on.",
      "Çalışmaya devam edenlerde geçen yılın Week 1/Month 1 işareti sona erer.",
    ],
    [
      "The bell reminds you of the codes, the settings and the allowance.",
      "Zil kodları, ayarları ve Employment Allowance talebini hatırlatır.",
    ],
  ],
  faq: [
    {
      q: [
        "March's work is paid on 10 April. Which year is it in?",
        "Mart çalışması 10 Nisan'da ödeniyor. Hangi yıla girer?",
      ],
      a: [
        "The new one. The payday decides, not the days worked.",
        "Yeni yıla. Belirleyici olan çalışılan günler değil, ödeme günüdür.",
      ],
    },
    {
      q: ["Why can't I use a date in the new year?", "Yeni yıldan bir tarihi neden giremiyorum?"],
      a: [
        "A payday is accepted only in a tax year whose rates Quorvex has. If the new year is near and they are missing, write to support.",
        "Ödeme günü yalnızca oranları Quorvex'te bulunan bir vergi yılında olabilir. Yeni yıl yaklaştığı hâlde oranlar yoksa desteğe yazın.",
      ],
    },
    {
      q: ["Where are last year's pay runs?", "Geçen yılın bordroları nerede?"],
      a: [
        "On the [[payroll.title]] page. Choose the year above the list.",
        "[[payroll.title]] sayfasında. Listenin üstünden yılı seçin.",
      ],
    },
    {
      q: ["What about week 53?", "53. hafta ne olacak?"],
      a: [
        "A weekly, fortnightly or four-weekly payday after week 52 still belongs to the old year. Run it as usual: it is taxed on a week 1 basis for you.",
        "52. haftadan sonraya düşen haftalık, iki haftalık ya da dört haftalık ödeme günü eski yıla aittir. Her zamanki gibi yapın; vergi kendiliğinden week 1 esasına göre hesaplanır.",
      ],
    },
  ],
});

/**
 * The submissions follow a fixed order: HMRC accepts all of last year's payrolls, then the run
 * with the arrears, and only then does the second FPS correct the closed year. That is why the
 * correction can't be sent alone and goes when its run is discarded. With ordinary pay of £1,000
 * and arrears of £200, the row's gross shows £1,000, the £200 is taxed with last year's code,
 * National Insurance counts £1,200 for this period, and net pay includes the arrears. A rise
 * agreed on 20 April and backdated to March isn't arrears, because entitlement arose after 5
 * April.
 */
export const payArrears = defineTopic({
  id: "ye-arrears",
  cat: "ye",
  tags: ["year-end", "payroll", "fps"],
  goTo: "payroll",
  related: ["sub-mistake", "pay-missed", "ye-p60"],
  title: ["Pay arrears of last tax year", "Geçen vergi yılının gecikmiş ücretini ödeme"],
  summary: [
    "Pay back pay that was due before 6 April, and correct the closed year at HMRC.",
    "6 Nisan'dan önce ödenmesi gereken ücreti geriye dönük ödeyin ve kapanmış yılı HMRC'de düzeltin.",
  ],
  where: [...WHERE_NEW_RUN, "[[createPayrollPage.steps.details]]"],
  before: [
    [
      "The gross amount that the employee was entitled to last tax year and didn't get.",
      "Çalışanın geçen vergi yılında hak edip almadığı brüt tutar.",
    ],
    FPS_DEADLINE,
  ],
  steps: [
    OPEN_PAYROLL,
    START_RUN,
    {
      image: "ye-arrears-1",
      title: ["Add the arrears", "Gecikmiş ödemeyi ekleyin"],
      text: [
        "Click the name (1), choose [[createPayrollModal.arrears.add]] and enter the gross amount (2). The tax on it and the code used appear below. Then review the run and send it.",
        "Çalışanın adına (1) tıklayın, [[createPayrollModal.arrears.add]] seçip brüt tutarı (2) girin. Vergisi ve kullanılan kod altında görünür. Ardından bordroyu kontrol edip gönderin.",
      ],
      tip: [
        "The arrears aren't in the row's gross pay, because they belong to last year. They are in its net pay.",
        "Gecikmiş ödeme geçen yıla ait olduğu için satırın brüt ücretinde görünmez; net ücrete dahildir.",
      ],
    },
    {
      kind: "done",
      title: ["A correction follows by itself", "Düzeltme kendiliğinden gider"],
      text: [
        "Once HMRC has accepted the run, a second FPS reports the closed year's new totals. The bell tells you if it hasn't gone by the next day. An employee who has that year's P60 then gets the new one, marked “replacement”, or a letter with the change.",
        "HMRC bordroyu kabul edince ikinci bir FPS, kapanmış yılın yeni toplamlarını bildirir. Ertesi gün hâlâ gitmediyse zil haber verir. Çalışanda o yılın P60'ı varsa HMRC düzeltmeyi kabul edince yenisini “replacement” notuyla ya da değişikliği belirten bir mektup verin.",
      ],
    },
  ],
  checks: [
    [
      "A rise that was agreed after 5 April and backdated is this year's pay, not arrears: add it to an ordinary payment.",
      "5 Nisan'dan sonra kararlaştırılıp geriye dönük uygulanan zam, gecikmiş ödeme değil bu yılın ücretidir: normal bir ödemeye ekleyin.",
    ],
    [
      "The arrears are taxed with last year's final code and rates, as if they were paid in its week 53.",
      "Gecikmiş ödeme, geçen yılın son kodu ve oranlarıyla, o yılın 53. haftasında ödenmiş gibi vergilendirilir.",
    ],
    [
      "National Insurance and student loans take them as this period's pay.",
      "National Insurance ve öğrenim kredisinde bu dönemin ücreti sayılır.",
    ],
  ],
  faq: [
    {
      q: ["Why aren't arrears offered?", "Gecikmiş ödeme seçeneği neden çıkmıyor?"],
      a: [
        "The employee wasn't paid in Quorvex last tax year, or this is an extra payment or a payment after leaving. Arrears go only with an ordinary payment for one period.",
        "Çalışana geçen vergi yılında Quorvex'te ödeme yapılmamıştır ya da bu bir ek ödeme veya ayrılış sonrası ödemedir. Gecikmiş ödeme yalnızca tek dönemlik normal ödemeye eklenir.",
      ],
    },
    {
      q: [
        "It says that HMRC hasn't accepted every payroll of last tax year.",
        "HMRC'nin geçen yılın tüm bordrolarını kabul etmediği yazıyor.",
      ],
      a: [
        "Send last year's open run from the top of the [[payroll.title]] page. When it is accepted, start this run again.",
        "Geçen yılın açık bordrosunu [[payroll.title]] sayfasının üstünden gönderin. Kabul edilince bu bordroyu yeniden başlatın.",
      ],
    },
    {
      q: [
        "Why can't I send or discard the correction?",
        "Düzeltmeyi neden gönderemiyor ya da silemiyorum?",
      ],
      a: [
        "It waits for the run that paid the arrears. Send that run, or discard it, which discards the correction too.",
        "Düzeltme, gecikmiş ödemeyi yapan bordroyu bekler. O bordroyu gönderin; silerseniz düzeltme de silinir.",
      ],
    },
  ],
});
