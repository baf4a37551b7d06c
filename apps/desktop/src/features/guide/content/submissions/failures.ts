import { defineTopic } from "../../topic.ts";
import { RUN_ACCEPTED, WHERE_PAYROLL } from "../payroll/runSteps.ts";
import { OPEN_PAYROLL } from "../steps.ts";

export const fixRejected = defineTopic({
  id: "sub-rejected",
  cat: "sub",
  tags: ["fps", "hmrc"],
  goTo: "payroll",
  related: ["sub-fps", "sub-late", "sub-mistake", "gs-company", "set-support"],
  title: ["Fix a rejected FPS", "Reddedilen FPS'i düzeltme"],
  summary: [
    "HMRC refused a pay run with an error. Correct the record and send the same run again.",
    "Bordro bir HMRC hatası nedeniyle reddedildi. Kaydı düzeltip aynı bordroyu yeniden gönderin.",
  ],
  where: [...WHERE_PAYROLL, "[[banner.recheck]]"],
  before: [
    [
      "<b>Deadline:</b> a rejected FPS counts as not sent, so it is still due on or before payday.",
      "<b>Son tarih:</b> reddedilen FPS gönderilmemiş sayılır; yine en geç ödeme günü ulaşmalıdır.",
    ],
    [
      "Choose [[banner.recheck]] before the next pay run, even if you can't correct the error yet. Until then, the rejected payments don't count, and these people can't be paid again.",
      "Hatayı henüz düzeltemeseniz de sonraki bordrodan önce [[banner.recheck]] seçin. O zamana kadar reddedilen ödemeler hesaba katılmaz ve bu kişilere yeniden ödeme yapılamaz.",
    ],
  ],
  steps: [
    OPEN_PAYROLL,
    {
      image: "sub-rejected-1",
      title: ["Read HMRC's error and correct it", "HMRC'nin hatasını okuyup düzeltin"],
      text: [
        "The red box at the top gives HMRC's error number and words (1), with advice for common errors. Correct what it names, then choose [[banner.recheck]] (3).",
        "Üstteki kırmızı kutuda HMRC'nin hata numarası ve açıklaması (1), sık görülen hatalarda bir de öneri bulunur. Belirtilen bilgiyi düzeltip [[banner.recheck]] (3) düğmesine tıklayın.",
      ],
      branches: [
        {
          title: ["An employee's details", "Çalışan bilgileri"],
          text: [
            "If the error names somebody, choose [[banner.editThis]] beside it. Otherwise choose [[banner.editEmployee]] (2) and pick the person. Correct the record and choose [[createEmployeeModal.finish]]. The run is then checked again for you.",
            "Hatada bir ad varsa yanındaki [[banner.editThis]] düğmesine tıklayın. Yoksa [[banner.editEmployee]] (2) ile kişiyi seçin. Kaydı düzeltip [[createEmployeeModal.finish]] ile kaydedin. Bordro kendiliğinden yeniden kontrol edilir.",
          ],
        },
        {
          title: ["The employer's references", "İşverenin referansları"],
          text: [
            "Choose [[fps.editCompany]] and correct them. Go on to the last step and choose [[editCompanyModal.finish]]. The run is then checked again for you.",
            "[[fps.editCompany]] düğmesine tıklayıp düzeltin. Son adıma geçip [[editCompanyModal.finish]] düğmesine tıklayın. Bordro kendiliğinden yeniden kontrol edilir.",
          ],
        },
        {
          title: ["Nobody's details", "Kimsenin bilgisi değil"],
          text: [
            "If the box says that HMRC names no employee, there is nothing to correct in the records. Choose [[banner.recheck]] and send the run again.",
            "Kutuda HMRC'nin hiçbir çalışanın adını vermediği yazıyorsa kayıtlarda düzeltilecek bir şey yoktur. [[banner.recheck]] seçip bordroyu yeniden gönderin.",
          ],
        },
      ],
      tip: [
        "Error 3001 only says that the FPS broke one of HMRC's rules. The other errors say which.",
        "3001 hatası yalnızca FPS'in HMRC kurallarından birine uymadığını söyler. Hangisi olduğu diğer hatalarda yazar.",
      ],
    },
    {
      image: "sub-fps-1",
      title: ["Send it again", "Yeniden gönderin"],
      text: [
        "Once the check (1) passes, the run is [[submissionStatus.ready]]. Choose [[banner.send]] (2). If payday has passed, you are asked for a late reason.",
        "Kontrolden (1) geçen bordro [[submissionStatus.ready]] olur. [[banner.send]] (2) düğmesine tıklayın. Ödeme günü geçtiyse geç bildirim nedeni sorulur.",
      ],
    },
    RUN_ACCEPTED,
  ],
  checks: [
    ["The bell tells you of a rejection.", "Bordro reddedildiğinde zil haber verir."],
    [
      "Checking again builds the FPS from the corrected records. The pay stays as it was.",
      "Yeniden kontrol, FPS'i düzeltilmiş kayıtlardan oluşturur. Ücretler değişmez.",
    ],
  ],
  faq: [
    {
      q: ["Where is the send button?", "Gönder düğmesi nerede?"],
      a: [
        "It comes back when [[banner.recheck]] finds no problem. Until then, what is still wrong is listed under the run.",
        "[[banner.recheck]] sorun bulmadığında geri gelir. O zamana kadar kalan sorunlar bordronun altında listelenir.",
      ],
    },
    {
      q: [
        "I changed the tax code or the NI letter, and now the check fails.",
        "Vergi kodunu ya da NI harfini değiştirdim; artık kontrolden geçmiyor.",
      ],
      a: [
        "Those change the pay, so it must be calculated again. Choose [[again.make]]: the people, hours and amounts that you entered are kept, and pay that nobody changed follows the new record. If people were paid before a new tax code came, put the old code back, send this run, and then enter the new one.",
        "Bunlar ücreti etkilediği için hesap yeniden yapılmalıdır. [[again.make]] seçin: girdiğiniz kişiler, saatler ve tutarlar korunur; değiştirmediğiniz ücretler yeni kayda göre gelir. Yeni vergi kodu gelmeden önce ödeme yapıldıysa eski kodu geri girin, bu bordroyu gönderin ve sonra yeni kodu girin.",
      ],
    },
    {
      q: [
        "I have already made a new run for the same people.",
        "Aynı kişiler için zaten yeni bir bordro yaptım.",
      ],
      a: [
        "Then there is nothing to correct: the rejected run is marked [[payroll.runs.replaced]], and no total counts it. You can discard it.",
        "O zaman düzeltilecek bir şey yok: reddedilen bordroda [[payroll.runs.replaced]] yazar ve bordro hiçbir toplama girmez. Silebilirsiniz.",
      ],
    },
    {
      q: ["Will the pay be reported twice?", "Ödemeler iki kez bildirilmiş olur mu?"],
      a: [
        "No. HMRC rejects an FPS as a whole and records none of it.",
        "Hayır. HMRC, FPS'i bütünüyle reddeder ve hiçbir kısmını kaydetmez.",
      ],
    },
    {
      q: ["I don't understand the error.", "Hatayı anlamıyorum."],
      a: [
        "Write to support with the company, the payday and the error number. Do the same for a problem marked [[fps.category.system]].",
        "Şirketi, ödeme gününü ve hata numarasını belirterek desteğe yazın. [[fps.category.system]] etiketli sorunlarda da aynısını yapın.",
      ],
    },
  ],
});

export const recoverStuck = defineTopic({
  id: "sub-stuck",
  cat: "sub",
  tags: ["fps", "eps", "hmrc"],
  goTo: "payroll",
  related: ["sub-fps", "sub-late", "set-support"],
  title: ["Recover a stuck submission", "Takılan gönderimi çözme"],
  summary: [
    "There is no answer from HMRC. Find out whether the FPS arrived before you send it again.",
    "HMRC'den yanıt gelmedi. Yeniden göndermeden önce FPS'in ulaşıp ulaşmadığını öğrenin.",
  ],
  where: [...WHERE_PAYROLL, "[[banner.stuck.open]]"],
  before: [
    [
      "Access to the employer's PAYE account at HMRC, or to somebody who can look there.",
      "İşverenin HMRC'deki PAYE hesabına ya da oraya bakabilecek birine erişim.",
    ],
    [
      "A run that is [[submissionStatus.pending]] isn't stuck: HMRC has it, and Quorvex keeps asking for the answer.",
      "[[submissionStatus.pending]] durumundaki bordro takılmış değildir; HMRC'ye ulaşmıştır ve Quorvex yanıtı sormayı sürdürür.",
    ],
  ],
  steps: [
    OPEN_PAYROLL,
    {
      image: "sub-stuck-1",
      title: ["Find out whether it arrived", "Ulaşıp ulaşmadığını öğrenin"],
      text: [
        "After ten minutes of [[submissionStatus.submitting]], the run gets a [[banner.stuck.open]] button (1). Before you use it, look for this payday in the employer's HMRC account, or ask HMRC.",
        "On dakika boyunca [[submissionStatus.submitting]] durumunda kalan bordroda [[banner.stuck.open]] (1) düğmesi çıkar. Kullanmadan önce işverenin HMRC hesabında bu ödeme gününü arayın ya da HMRC'ye sorun.",
      ],
    },
    {
      image: "sub-stuck-2",
      title: ["Say what should happen", "Ne yapılacağını seçin"],
      text: [
        "If HMRC doesn't have it, choose [[banner.stuck.resend]] (1), tick the box (2) and choose [[common.confirm]] (3). Then choose [[banner.send]].",
        "HMRC'ye ulaşmadıysa [[banner.stuck.resend]] (1) seçin, kutuyu (2) işaretleyip [[common.confirm]] (3) düğmesine tıklayın. Ardından [[banner.send]] ile gönderin.",
      ],
      branches: [
        {
          title: ["If HMRC has it", "HMRC'ye ulaştıysa"],
          text: [
            "Choose [[banner.stuck.received]]. The pay run counts as accepted, which can't be undone.",
            "[[banner.stuck.received]] seçin. Bordro kabul edilmiş sayılır; bu geri alınamaz.",
          ],
        },
        {
          title: ["If the run has a mistake as well", "Bordroda hata da varsa"],
          text: [
            "Choose [[banner.stuck.abandon]]. Nothing is sent, and you can check the run again or discard it.",
            "[[banner.stuck.abandon]] seçin. Hiçbir şey gönderilmez; bordroyu yeniden kontrol edebilir ya da silebilirsiniz.",
          ],
        },
      ],
    },
    RUN_ACCEPTED,
  ],
  checks: [
    [
      "An FPS that may have arrived is never sent again by itself.",
      "Ulaşmış olabilecek bir FPS hiçbir zaman kendiliğinden yeniden gönderilmez.",
    ],
    ["Your choice is kept in the audit log.", "Yaptığınız seçim denetim kaydında saklanır."],
  ],
  faq: [
    {
      q: [
        "I put the run back to draft, but HMRC does have the FPS.",
        "Bordroyu taslağa geri aldım ama FPS HMRC'ye ulaşmış.",
      ],
      a: [
        "Don't send it again. Open the run's menu at the top of the page and choose [[banner.stuck.received]].",
        "Yeniden göndermeyin. Sayfanın üstünde bordronun menüsünü açıp [[banner.stuck.received]] seçin.",
      ],
    },
    {
      q: ["Why is the recovery refused?", "Takılan gönderimi neden çözemiyorum?"],
      a: [
        "Either the FPS may still be on its way, so wait a few minutes, or HMRC has acknowledged it, and its status will update by itself.",
        "FPS ya hâlâ yoldadır (birkaç dakika bekleyin) ya da HMRC aldığını bildirmiştir; bu durumda durum kendiliğinden güncellenir.",
      ],
    },
    {
      q: ["What about a stuck EPS?", "EPS takılırsa ne yapılır?"],
      a: [
        "Check with HMRC in the same way. Then choose [[eps.actions.resend]] on the [[payroll.eps]] page, and send it.",
        "Aynı şekilde HMRC'den kontrol edin. Ardından [[payroll.eps]] sayfasında [[eps.actions.resend]] düğmesine tıklayıp gönderin.",
      ],
    },
  ],
});
