import { defineTopic } from "../../topic.ts";
import { WHERE_PAYROLL } from "../payroll/runSteps.ts";
import { OPEN_PAYROLL } from "../steps.ts";

export const sendEps = defineTopic({
  id: "sub-eps",
  cat: "sub",
  tags: ["eps", "hmrc", "statutory"],
  goTo: "payroll",
  related: ["sub-paying", "sta-smp", "ye-final", "ye-new-year"],
  title: ["Send an EPS", "EPS gönderme"],
  summary: [
    "Claim the Employment Allowance, reclaim statutory pay, or tell HMRC that nobody was paid this month.",
    "Employment Allowance talep edin, yasal ödemeleri geri alın ya da bu ay kimseye ödeme yapılmadığını HMRC'ye bildirin.",
  ],
  where: [...WHERE_PAYROLL, "[[payroll.eps]]"],
  before: [
    [
      "HMRC has accepted the month's pay runs. The EPS (Employer Payment Summary) counts only those.",
      "HMRC o ayın bordrolarını kabul etmiş olmalı. EPS (Employer Payment Summary) yalnızca bunları sayar.",
    ],
    [
      "The page's [[eps.settings.title]] tab is right about Small Employers' Relief and the Apprenticeship Levy.",
      "Sayfanın [[eps.settings.title]] sekmesindeki Small Employers' Relief ve Apprenticeship Levy bilgileri doğru olmalı.",
    ],
    [
      "<b>Deadline:</b> the 19th, for the tax month that ended on the 5th.",
      "<b>Son tarih:</b> ayın 5'inde biten vergi ayı için aynı ayın 19'u.",
    ],
  ],
  steps: [
    OPEN_PAYROLL,
    {
      image: "sub-eps-1",
      title: ["Say what to report", "Bildirilecekleri seçin"],
      text: [
        "Choose [[payroll.eps]] and check the [[eps.form.taxMonth]] (1). Fill in only what applies, read [[eps.preview.title]], and choose [[eps.create]] (4).",
        "[[payroll.eps]] düğmesine tıklayıp [[eps.form.taxMonth]] (1) alanını kontrol edin. Yalnızca gerekenleri doldurun, [[eps.preview.title]] bölümünü okuyun ve [[eps.create]] (4) düğmesine tıklayın.",
      ],
      branches: [
        {
          title: "[[eps.form.empAllce]] (2)",
          text: [
            "Choose [[eps.form.claim]], once in each tax year. The form then says who can't claim it. A claim for 2025/26 also needs its [[eps.form.deMinimis]].",
            "Her vergi yılında bir kez [[eps.form.claim]] seçin. Kimlerin talep edemeyeceği o zaman formda yazar. 2025/26 talebi için [[eps.form.deMinimis]] de gerekir.",
          ],
        },
        {
          title: ["Nobody was paid (3)", "Kimseye ödeme yapılmadıysa (3)"],
          text: [
            "Choose the tax months under [[eps.form.noPaymentFrom]]. For months still to come, use [[eps.form.inactivity]].",
            "Vergi aylarını [[eps.form.noPaymentFrom]] alanında seçin. Gelecek aylar için [[eps.form.inactivity]] alanını kullanın.",
          ],
        },
        {
          title: ["Maternity and other parental pay", "Doğum ödeneği ve diğer ebeveyn ödenekleri"],
          text: [
            "Enter nothing. What can be recovered is added for you.",
            "Bir şey girmeyin. Geri alınabilecek tutar kendiliğinden eklenir.",
          ],
        },
        {
          title: "[[eps.form.cis]]",
          text: [
            "If contractors took CIS deductions off what they paid a limited company, enter the tax year's total so far, not a month's. Is the field greyed out? The text below it says what is missing.",
            "Yükleniciler limited şirkete yaptıkları ödemelerden CIS kesintisi yaptıysa bir ayın değil, vergi yılının o güne kadarki toplamını girin. Alan kapalıysa altındaki yazı neyin eksik olduğunu söyler.",
          ],
        },
      ],
    },
    {
      image: "sub-eps-2",
      title: ["Send it", "Gönderin"],
      text: [
        "Creating the EPS doesn't send it. Find it under [[eps.listTitle]], choose [[eps.actions.submit]] (1) and confirm.",
        "EPS'i oluşturmak onu göndermez. [[eps.listTitle]] listesinde [[eps.actions.submit]] (1) düğmesine tıklayıp onaylayın.",
      ],
    },
    {
      kind: "done",
      title: ["HMRC accepts the EPS", "HMRC, EPS'i kabul eder"],
      text: [
        "The list shows it as [[submissionStatus.accepted]]. It can't be taken back, but a later EPS can correct it. Only the end of a PAYE scheme can't be corrected here.",
        "EPS listede [[submissionStatus.accepted]] olarak görünür. Geri alınamaz, ancak sonraki bir EPS ile düzeltilebilir. Yalnızca PAYE kaydının kapanışı buradan düzeltilemez.",
      ],
    },
  ],
  checks: [
    [
      "Recovered statutory pay and the Apprenticeship Levy are worked out for the year to date.",
      "Geri alınan yasal ödemeler ve Apprenticeship Levy, vergi yılının toplamı olarak hesaplanır.",
    ],
    [
      "A month with a pay run can't be reported as unpaid.",
      "Bordrosu olan bir ay, ödeme yapılmadı diye bildirilemez.",
    ],
    [
      "You are warned about claiming the allowance when a director is the only person paid over {statEmployerNicsFrom} a year, where employer NICs begin.",
      "Yılda {statEmployerNicsFrom} (işveren NIC'inin başladığı sınır) üzerinde ücret alan tek kişi direktörse Employment Allowance talebinde uyarılırsınız.",
    ],
  ],
  faq: [
    {
      q: ["Do I need an EPS every month?", "Her ay EPS göndermem gerekir mi?"],
      a: [
        "No, only when there is something to report. The bell tells you when a month had no pay, has statutory pay to reclaim, or owes the levy.",
        "Hayır, yalnızca bildirilecek bir şey varsa. Ödeme yapılmayan, geri alınacak yasal ödemesi ya da levy borcu olan ayları zil haber verir.",
      ],
    },
    {
      q: [
        "Does Small Employers' Relief apply to us?",
        "Small Employers' Relief bizim için geçerli mi?",
      ],
      a: [
        "It does if the employees' and employer's Class 1 NICs, before the Employment Allowance, were {statSmallEmployerNics} or less in the last full tax year before the leave's qualifying week. If you paid nobody in that year, take the average of the months since then, times 12. HMRC then repays all of the statutory leave pay, and a little more.",
        "İznin qualifying week'inden önceki son tam vergi yılında çalışan ve işveren Class 1 NIC toplamı, Employment Allowance düşülmeden, {statSmallEmployerNics} veya daha azsa geçerlidir. O yıl kimseye ödeme yapmadıysanız sonraki ayların ortalamasını 12 ile çarpın. HMRC o zaman yasal izin ödemelerinin tamamını ve biraz fazlasını geri öder.",
      ],
    },
    {
      q: ["It says that another EPS is still open.", "Başka bir EPS'in hâlâ açık olduğu yazıyor."],
      a: [
        "A tax year can have one unsent EPS at a time. Send the one under [[eps.listTitle]], or choose [[eps.actions.delete]].",
        "Bir vergi yılında aynı anda tek bir gönderilmemiş EPS olabilir. [[eps.listTitle]] listesindekini gönderin ya da [[eps.actions.delete]] ile silin.",
      ],
    },
    {
      q: ["The EPS is for a month that HMRC has closed.", "EPS, HMRC'nin kapattığı bir ay için."],
      a: [
        "The button beside it names an open month. It deletes the old EPS and puts its choices into the form, so that you can read the new figures and create it again.",
        "Yanındaki düğmede açık olan ay yazar. Düğme eski EPS'i siler ve seçimlerini forma aktarır; yeni tutarları okuyup EPS'i yeniden oluşturabilirsiniz.",
      ],
    },
    {
      q: [
        "It wasn't sent because the figures have changed.",
        "Rakamlar değiştiği için gönderilmedi.",
      ],
      a: [
        "The year's figures are no longer those that it was made with. Choose [[eps.actions.recheck]], then send it.",
        "Yılın rakamları artık EPS oluşturulduğundaki gibi değil. [[eps.actions.recheck]] düğmesine tıklayıp yeniden gönderin.",
      ],
    },
    {
      q: ["I missed the 19th.", "Ayın 19'unu kaçırdım."],
      a: [
        "Send it anyway, for the month that the page has chosen. HMRC no longer takes statutory pay and CIS deductions for the old month, but the new month's figures include them: that reduction counts later. A month without pay needs its own EPS all the same, or HMRC estimates a charge and may fine the employer.",
        "Yine de gönderin; sayfanın seçtiği ayı kullanın. HMRC eski ayın yasal ödemelerini ve CIS kesintilerini artık kabul etmez, ama yeni ayın tutarları bunları içerir; borç o aydan itibaren azalır. Ödeme yapılmayan ayın yine de kendi EPS'i gerekir; yoksa HMRC tahmini bir borç çıkarır ve ceza kesebilir.",
      ],
    },
  ],
});

export const payHmrc = defineTopic({
  id: "sub-paying",
  cat: "sub",
  tags: ["hmrc", "company"],
  goTo: "companies",
  related: ["sub-eps", "sub-fps", "gs-company"],
  title: ["Pay HMRC", "HMRC'ye ödeme yapma"],
  summary: [
    "Pay tax and National Insurance: see how much the employer owes, by when, and the payment reference, as on a P32.",
    "İşverenin ne kadar PAYE ve National Insurance borcu olduğunu, son ödeme gününü ve ödeme referansını (P32 rakamlarını) görün.",
  ],
  where: [
    "[[navigation.companies]]",
    ["The company's name", "Şirketin adı"],
    "[[companyDetails.tabs.hmrc]]",
  ],
  before: [
    [
      "HMRC has accepted the month's pay runs, and its EPS if it needs one.",
      "HMRC o ayın bordrolarını ve gerekiyorsa EPS'ini kabul etmiş olmalı.",
    ],
    [
      "<b>Deadline:</b> the money must reach HMRC by the 22nd after the tax month or quarter ends, or by the 19th if it is a cheque.",
      "<b>Son tarih:</b> ödeme, vergi ayı ya da çeyreği bittikten sonra ayın 22'sine, çekle ödeniyorsa 19'una kadar HMRC'ye ulaşmalıdır.",
    ],
  ],
  steps: [
    {
      image: "sub-paying-1",
      title: ["Look up the month", "İlgili ayı bulun"],
      text: [
        "In [[navigation.companies]], click the company's name and open [[companyDetails.tabs.hmrc]] (1). Each tax month has its amount, its [[hmrcPayments.dueDate]] date and its [[hmrcPayments.reference]] (2). The arrow (3) shows how the amount is made up.",
        "[[navigation.companies]] sayfasında şirketin adına tıklayıp [[companyDetails.tabs.hmrc]] (1) sekmesini açın. Her vergi ayının tutarı, [[hmrcPayments.dueDate]] ve [[hmrcPayments.reference]] (2) bilgisi görünür. Ok (3) tutarın dökümünü açar.",
      ],
      branches: [
        {
          title: ["If the employer pays quarterly", "İşveren üç ayda bir ödüyorsa"],
          text: [
            "Set [[hmrcPayments.frequency]] to [[hmrcPayments.quarterly]]. If the first payment to HMRC for a pay run made here was already due, this holds from the next quarter. A change back to [[hmrcPayments.monthly]] holds from the start of the current one. A quarter's three months share one date and one reference: pay their sum.",
            "[[hmrcPayments.frequency]] ayarını [[hmrcPayments.quarterly]] yapın. Burada yapılan bordrolar için HMRC'ye ilk ödemenin son günü geçtiyse bu, sonraki çeyrekten itibaren geçerlidir. Yeniden [[hmrcPayments.monthly]] seçerseniz içinde bulunulan çeyreğin başından geçerli olur. Bir çeyreğin üç ayı aynı tarihi ve referansı alır; toplamlarını ödeyin.",
          ],
        },
      ],
    },
    {
      title: ["Pay from the bank", "Bankadan ödeyin"],
      text: [
        "HMRC's bank account is on GOV.UK: search there for “Pay employers' PAYE”. Quote the whole reference. It is the Accounts Office reference with four digits for the year and the month, so it changes with each payment.",
        "HMRC'nin banka hesabı GOV.UK'dedir; orada “Pay employers' PAYE” diye arayın. Referansı eksiksiz yazın. Accounts Office referansına yıl ve ay için dört rakam eklendiğinden her ödemede değişir.",
      ],
    },
    {
      kind: "done",
      title: ["The month is paid", "Ayın ödemesi tamam"],
      text: [
        "Quorvex doesn't make or record the payment, so the month stays in the list. The employer's HMRC account shows what has arrived.",
        "Quorvex ödemeyi yapmaz ve kaydetmez; bu yüzden ay listede kalır. Ulaşan ödemeler işverenin HMRC hesabında görünür.",
      ],
    },
  ],
  checks: [
    [
      "Tax, both sides' National Insurance, student loans and the levy are added. Recovered statutory pay, the Employment Allowance and CIS deductions are taken off.",
      "Vergi, çalışan ve işveren National Insurance payları, öğrenim kredileri ve levy toplanır. Geri alınan yasal ödemeler, Employment Allowance ve CIS kesintileri düşülür.",
    ],
    [
      "If the company came from other software during the tax year, what that software reported isn't in these amounts. If it reported a part of the same month or quarter, the row says so: pay both.",
      "Şirket vergi yılı içinde başka bir yazılımdan geldiyse o yazılımın bildirdikleri bu tutarlarda yoktur. Aynı ayın ya da çeyreğin bir kısmını o bildirdiyse satırda yazar; ikisini birlikte ödeyin.",
    ],
    [
      "Did that software lower this year's payments by a limited company's CIS deductions? Then enter their sum in the EPS settings, under [[eps.settings.bfCis]]: otherwise these amounts are too low.",
      "O yazılım, limited şirketin bu yılki ödemelerini CIS kesintileri kadar düşürdüyse toplamını EPS ayarlarında [[eps.settings.bfCis]] alanına girin; yoksa bu tutarlar eksik kalır.",
    ],
    [
      "A 22nd at a weekend is shown as the Friday before. Bank holidays aren't allowed for.",
      "Ayın 22'si hafta sonuna denk gelirse önceki cuma gösterilir. Resmî tatiller hesaba katılmaz.",
    ],
    [
      "The Employment Allowance is taken off from the month whose EPS claims it, for all months that were paid here. If nobody claimed it in the previous software, HMRC owes the employer the allowance for the earlier months, too: check HMRC's online account.",
      "Employment Allowance, onu talep eden EPS'in ayından itibaren, burada ödenen bütün aylar için düşülür. Önceki yazılımda hiç talep edilmediyse HMRC'nin önceki aylar için de borcu vardır: HMRC'nin çevrimiçi hesabından kontrol edin.",
    ],
    [
      "If something is due, the bell reminds you from the 12th.",
      "Ödenecek bir tutar varsa zil ayın 12'sinden itibaren hatırlatır.",
    ],
  ],
  faq: [
    {
      q: [
        "Why is a month marked [[hmrcPayments.estimate]]?",
        "Bir ayın yanında neden [[hmrcPayments.estimate]] yazıyor?",
      ],
      a: [
        "The month or quarter isn't over, or HMRC hasn't accepted one of the pay runs up to its end. The amount leaves that run out: send it before you pay.",
        "Ay ya da çeyrek bitmedi veya HMRC o zamana kadarki bordrolardan birini henüz kabul etmedi. Tutar o bordroyu içermez; ödemeden önce gönderin.",
      ],
    },
    {
      q: [
        "Why does the [[payroll.title]] page show a different amount?",
        "[[payroll.title]] sayfasındaki tutar neden farklı?",
      ],
      a: [
        "That page adds up the runs, sent or not, before any allowance or recovery. Pay the amount under [[companyDetails.tabs.hmrc]].",
        "O sayfa, gönderilsin gönderilmesin bütün bordroları, Employment Allowance ve geri alınan yasal ödemeler düşülmeden toplar. [[companyDetails.tabs.hmrc]] sekmesindeki tutarı ödeyin.",
      ],
    },
    {
      q: ["HMRC asks for more than this. Why?", "HMRC neden daha fazlasını istiyor?"],
      a: [
        "Often an EPS is missing or was late. Recovered statutory pay is taken off here at once, but HMRC learns of it only from the EPS.",
        "Çoğunlukla bir EPS gönderilmemiş ya da gecikmiştir. Geri alınan yasal ödemeler burada hemen düşülür; HMRC ise bunları ancak EPS ile öğrenir.",
      ],
    },
    {
      q: ["What if more is recovered than is owed?", "Geri alınan tutar borçtan fazlaysa ne olur?"],
      a: [
        "The month shows £0.00. What its breakdown calls [[hmrcPayments.creditKept]] comes off the next payments of the same tax year. HMRC pays back what is left after month 12 when asked.",
        "O ay £0.00 görünür. Dökümdeki [[hmrcPayments.creditKept]] tutarı aynı vergi yılının sonraki ödemelerinden düşülür. 12. aydan sonra kalanı HMRC, istenirse geri öder.",
      ],
    },
  ],
});
