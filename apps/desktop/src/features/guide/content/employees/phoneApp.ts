/*
 * Explains how a company opens the phone app to its employees, from the switch in the company's
 * details to the link that a person receives. The work spans two places: the account owner first
 * turns the app on for the company, and the invitations then go out from the employees page. The
 * checks and questions deal with what can stop the chain, such as a missing email address, an
 * expired link or an unpublished payslip, and with taking access away again. As with the leaver
 * topics, it is static bilingual text handed to defineTopic at load, with the employees path taken
 * from a shared constant.
 */
import { defineTopic } from "../../topic.ts";
import { WHERE_EMPLOYEES } from "./steps.ts";

/**
 * Seeing a payslip depends on more than the invitation. HMRC must have accepted the pay run, and
 * the payslip must have been published, which happens by itself only while automatic publishing is
 * on. With the switch off, an accepted run still shows nothing on the phone until somebody
 * publishes it by hand. The first step and the answer about a missing payslip both state this
 * rule, so they have to change together.
 */
export const phoneApp = defineTopic({
  id: "emp-phone",
  cat: "emp",
  tags: ["employees", "company"],
  goTo: "employees",
  related: ["pay-payslips", "ye-p60"],
  title: ["Invite employees to the phone app", "Çalışanları telefon uygulamasına davet etme"],
  summary: [
    "Let people read their payslips and send you requests from their own phone.",
    "Çalışanlar maaş pusulalarını kendi telefonlarından görsün ve size talep göndersin.",
  ],
  where: [...WHERE_EMPLOYEES, "⋯", "[[employees.bulkInvite]]"],
  before: [
    ["An email address on each employee's record.", "Her çalışanın kaydında bir e-posta adresi."],
  ],
  steps: [
    {
      image: "emp-phone-switch",
      title: ["Switch the app on for the company", "Uygulamayı şirket için açın"],
      text: [
        "As the account owner, choose [[companyCard.buttons.details]] in the card's menu and open [[companyDetails.tabs.phone]]. Turn on [[mobileAccess.settings.employeeApp]] (1). With [[mobileAccess.settings.payslipPublish]] (2), payslips appear as soon as HMRC accepts the pay run.",
        "Hesap sahibi olarak kartın menüsünden [[companyCard.buttons.details]] seçip [[companyDetails.tabs.phone]] sekmesini açın. [[mobileAccess.settings.employeeApp]] (1) anahtarını açın. [[mobileAccess.settings.payslipPublish]] (2) açıksa maaş pusulaları, HMRC bordroyu kabul eder etmez görünür.",
      ],
    },
    {
      image: "emp-phone-invite",
      title: ["Send the invitations", "Davetleri gönderin"],
      text: [
        "On the employees page, open the menu beside [[employees.add]] and choose [[employees.bulkInvite]]. Tick the people, or choose [[mobileAccess.bulk.selectAll]] (1), then [[mobileAccess.bulk.sendButton]] (2).",
        "Çalışanlar sayfasında [[employees.add]] düğmesinin yanındaki menüden [[employees.bulkInvite]] seçin. Kişileri işaretleyin ya da [[mobileAccess.bulk.selectAll]] (1) düğmesini kullanın, ardından [[mobileAccess.bulk.sendButton]] (2) düğmesine tıklayın.",
      ],
    },
    {
      kind: "done",
      title: ["Each person gets their own link", "Herkese kendi bağlantısı gider"],
      text: [
        "Once it is used, the employee's profile shows [[mobileAccess.state.linked]]. What they send you arrives under [[navigation.requests]].",
        "Bağlantı kullanıldığında çalışanın profilinde [[mobileAccess.state.linked]] yazar. Size gönderdikleri [[navigation.requests]] sayfasına düşer.",
      ],
    },
  ],
  checks: [
    [
      "People who have left, have no email address or already use the app aren't invited.",
      "Ayrılanlar, e-posta adresi olmayanlar ve uygulamayı zaten kullananlar davet edilmez.",
    ],
    ["An invitation is valid for seven days.", "Davet yedi gün geçerlidir."],
    [
      "An account can email 500 invitations in 24 hours, unless Quorvex has set another limit. Printed ones don't count.",
      "Quorvex başka bir sınır belirlemediyse bir hesap 24 saatte e-postayla 500 davet gönderebilir. Yazdırılan davetler sayılmaz.",
    ],
  ],
  faq: [
    {
      q: [
        "The invitation has expired or never came.",
        "Davetin süresi doldu ya da davet hiç gelmedi.",
      ],
      a: [
        "Check the address on the employee's profile, then choose [[mobileAccess.invite.email]] there. [[mobileAccess.invite.letter]] makes one that you can print and hand over.",
        "Çalışanın profilindeki adresi kontrol edip oradan [[mobileAccess.invite.email]] düğmesine tıklayın. [[mobileAccess.invite.letter]] ile yazdırıp elden verebileceğiniz bir davet hazırlanır.",
      ],
    },
    {
      q: ["Can we chat with a client?", "Müşteriyle yazışma mümkün mü?"],
      a: [
        "Yes, in a bureau's account, once they have written to you from the app. Open the chat in the corner of the window and choose [[chat.clients.title]]. An employer's own account has no such chat: its people send requests.",
        "Evet, büro hesabında, müşteri size uygulamadan yazdıktan sonra. Pencerenin köşesindeki sohbeti açıp [[chat.clients.title]] seçin. İşverenin kendi hesabında bu sohbet yoktur; çalışanlar talep gönderir.",
      ],
    },
    {
      q: ["The employee sees no payslip.", "Çalışan maaş pusulasını göremiyor."],
      a: [
        "It isn't published yet. Either HMRC hasn't accepted the pay run, or automatic publishing is off and you have to publish it yourself.",
        "Maaş pusulası henüz yayımlanmamış. Ya HMRC bordroyu kabul etmemiştir ya da otomatik yayımlama kapalıdır ve maaş pusulasını sizin yayımlamanız gerekir.",
      ],
    },
    {
      q: ["How do I take the access away?", "Erişimi nasıl kaldırırım?"],
      a: [
        "Choose [[employeeProfile.mobileAccess.remove]] on the profile. You can invite the employee again later.",
        "Profilde [[employeeProfile.mobileAccess.remove]] düğmesine tıklayın. Çalışanı daha sonra yeniden davet edebilirsiniz.",
      ],
    },
    {
      q: [
        "An owner's invitation went to the wrong address.",
        "Bir sahibin daveti yanlış adrese gitti.",
      ],
      a: [
        "As the account owner, open [[companyDetails.tabs.phone]] in the company's details. Under [[mobileAccess.contact.title]], click the bin beside the address: the link in the mail stops working. If somebody has accepted already, the same button removes them, and ends the invitations that they have sent.",
        "Hesap sahibi olarak şirket ayrıntılarında [[companyDetails.tabs.phone]] sekmesini açın. [[mobileAccess.contact.title]] altında adresin yanındaki çöp kutusuna tıklayın: e-postadaki bağlantı artık çalışmaz. Davet kabul edilmişse aynı düğme kişiyi kaldırır ve onun gönderdiği davetleri de sona erdirir.",
      ],
    },
  ],
});
