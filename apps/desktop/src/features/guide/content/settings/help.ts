/*
 * Builds two guide topics as plain data: trying out a pay calculation without a pay run, and
 * getting help through a support ticket. Each object goes through defineTopic when the module
 * loads, and the settings topic list imports the results. Prose is written as a pair, English
 * first and Turkish second, so a change to one half needs the same change in the other.
 * Double-bracketed keys stand where the text names an on-screen label, and related points to other
 * topics by id. Nothing here calculates pay or sends a ticket; the text describes the screens that
 * do.
 */
import { defineTopic } from "../../topic.ts";

/**
 * The numbers in the first step belong to the picture named in image: (1) goes with the gross pay,
 * (2) with the tax code and (3) with the control that shows the rates. Both languages use them, so
 * a picture with other marks means renumbering both halves. No rate or year is written out, which
 * keeps the text valid when the tax year changes. Other statements do depend on how the calculator
 * behaves: nothing is saved, no tax appears without a valid tax code, and the pension doesn't
 * lower the tax. Check them whenever that behaviour changes.
 */
export const calculators = defineTopic({
  id: "set-calculators",
  cat: "set",
  tags: ["tools"],
  goTo: "tools",
  related: ["pay-holiday", "emp-student-loan"],
  title: ["Calculators: take-home pay, VAT and more", "Hesaplayıcılar: net maaş, KDV ve diğerleri"],
  summary: [
    "Work out gross to net, holiday pay or a student loan deduction without making a pay run.",
    "Bordro hazırlamadan brüt ücretten net ücreti, yıllık izin ücretini ya da öğrenim kredisi kesintisini hesaplayın.",
  ],
  where: ["[[navigation.tools]]"],
  before: [
    [
      "The gross pay, the pay frequency and the tax code. Nothing that you enter here is saved.",
      "Brüt ücret, ödeme sıklığı ve vergi kodu. Buraya girdiğiniz hiçbir şey kaydedilmez.",
    ],
  ],
  steps: [
    {
      image: "set-calculators-1",
      title: ["Enter the pay", "Ücreti girin"],
      text: [
        "Under [[tools.pay.title]] enter the [[tools.gross]] (1) and the [[tools.pay.taxCode]] (2). [[tools.rates.open]] (3) shows the figures behind the result.",
        "[[tools.pay.title]] kartında [[tools.gross]] (1) ve [[tools.pay.taxCode]] (2) alanlarını doldurun. [[tools.rates.open]] (3), hesapta kullanılan oranları gösterir.",
      ],
      tip: [
        "Further down are [[tools.vatCalculator.title]], [[tools.holiday.title]] and [[tools.loan.title]].",
        "Aşağıda [[tools.vatCalculator.title]], [[tools.holiday.title]] ve [[tools.loan.title]] kartları var.",
      ],
    },
    {
      kind: "done",
      title: ["Read the result", "Sonucu okuyun"],
      text: [
        "It follows what you type, and includes the [[tools.pay.employerCost]].",
        "Sonuç siz yazdıkça güncellenir; [[tools.pay.employerCost]] da gösterilir.",
      ],
    },
  ],
  checks: [
    [
      "The current tax year's rates are used. The top of the page names the year.",
      "Geçerli vergi yılının oranları kullanılır. Yıl, sayfanın üstünde yazar.",
    ],
  ],
  faq: [
    {
      q: ["Why is no income tax shown?", "Neden gelir vergisi görünmüyor?"],
      a: [
        "No tax is worked out until you enter a valid tax code.",
        "Geçerli bir vergi kodu girene kadar vergi hesaplanmaz.",
      ],
    },
    {
      q: ["Why does the result differ from the payslip?", "Sonuç neden maaş pusulasından farklı?"],
      a: [
        "The calculator doesn't know the employee's earlier tax, benefits or loans, and here the pension doesn't lower the tax. For a closer figure choose [[tools.pay.cumulative]] and enter the [[tools.pay.grossToDate]].",
        "Hesaplayıcı çalışanın önceki vergisini, yan haklarını ve kredilerini bilmez; burada emeklilik katkı payı vergiyi de azaltmaz. Daha yakın bir sonuç için [[tools.pay.cumulative]] seçip [[tools.pay.grossToDate]] alanını doldurun.",
      ],
    },
    {
      q: ["How do I take VAT out of a price?", "Fiyatın içindeki KDV'yi nasıl ayırırım?"],
      a: [
        "Enter the price and turn on [[tools.vatCalculator.inputs.taxIncluded]].",
        "Fiyatı girip [[tools.vatCalculator.inputs.taxIncluded]] seçeneğini açın.",
      ],
    },
  ],
});

/**
 * Both steps have a picture, and the numbering starts again with each: (1) is the subject in the
 * first and the answer field in the second. The checks name three required entries, but the form
 * spreads them out: subject and category come first, the description on its next step, and one
 * guide step covers both. The answer about sending a lot in a short time gives no limit and no
 * waiting time, so a changed limit doesn't make it false. A closed ticket takes no reply until it
 * is reopened, which is why that answer names the reopen button.
 */
export const support = defineTopic({
  id: "set-support",
  cat: "set",
  tags: ["account"],
  goTo: "dashboard",
  related: ["sub-rejected", "sub-stuck"],
  title: ["Contact support", "Destek ekibine ulaşma"],
  summary: [
    "Open a ticket, attach a screenshot and read the answer in Quorvex.",
    "Destek talebi açın, ekran görüntüsü ekleyin ve yanıtı Quorvex'te okuyun.",
  ],
  where: ["[[navigation.support]]", "[[support.new]]"],
  before: [
    [
      "The company, the payday and the exact words of any message. Never send a password.",
      "Şirket, ödeme günü ve varsa hata iletisinin tam metni. Asla şifre göndermeyin.",
    ],
  ],
  steps: [
    {
      image: "set-support-1",
      title: ["Open a ticket", "Talep açın"],
      text: [
        "In [[navigation.support]] choose [[support.new]]. Enter a [[support.subject]] (1) and a [[support.category]] (2). On the next step describe the problem, attach any files and choose [[common.send]].",
        "[[navigation.support]] sayfasında [[support.new]] seçin. [[support.subject]] (1) ve [[support.category]] (2) alanlarını doldurun. Sonraki adımda sorunu anlatın, varsa dosyaları ekleyin ve [[common.send]] düğmesine tıklayın.",
      ],
    },
    {
      kind: "done",
      image: "set-support-2",
      title: ["The bell rings when support answers", "Yanıt gelince bildirim alırsınız"],
      text: [
        "Reply in [[support.answer]] (1), or choose [[support.close]] (2) if the problem is solved.",
        "[[support.answer]] (1) alanından yanıt verin; sorun çözüldüyse [[support.close]] (2) düğmesine tıklayın.",
      ],
    },
  ],
  checks: [
    [
      "A ticket needs a subject, a category and a description.",
      "Talep için konu, kategori ve açıklama gerekir.",
    ],
  ],
  faq: [
    {
      q: ["Why can't I reply to a ticket?", "Talebe neden yanıt yazamıyorum?"],
      a: [
        "It is closed. Choose [[support.reopen]].",
        "Talep kapalı. [[support.reopen]] düğmesine tıklayın.",
      ],
    },
    {
      q: ["Support asks which version I have.", "Destek ekibi hangi sürümü kullandığımı soruyor."],
      a: [
        "It is in [[navigation.settings]], on the [[settings.tabs.about]] tab.",
        "Sürüm, [[navigation.settings]] sayfasının [[settings.tabs.about]] sekmesinde yazar.",
      ],
    },
    {
      q: [
        "It says that I have sent a lot in a short time.",
        "Kısa sürede çok fazla gönderim yaptığım yazıyor.",
      ],
      a: [
        "Wait and try again later. Keep everything about one problem in one ticket.",
        "Bir süre bekleyip yeniden deneyin. Bir sorunla ilgili her şeyi tek talepte toplayın.",
      ],
    },
  ],
});
