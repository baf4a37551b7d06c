/*
 * Describes moving a company between two agents as one guide topic, although two parties act in
 * it. The steps run in the order of the procedure: the current agent sends a request, the new
 * agent accepts, and the company moves. A branch in the first step covers the opposite start,
 * where the new agent claims the company and the current one is asked to approve. The main text
 * speaks to the current agent as "you" and calls the new agent "they", while the branch turns this
 * round, so keep track of the reader when editing. The checks and the FAQ give the conditions that
 * hold a move back or reverse it.
 */
import { defineTopic } from "../../topic.ts";

/**
 * Two codes run in opposite directions and mustn't be confused: the new agent's code is typed in
 * by the current agent, while the transfer code is made by the current agent and typed in by the
 * new one. The "⋯" in where is a literal symbol for the company's menu, not a label key. The
 * year-end tick box helps only if last year's final submission is the sole thing missing; with an
 * unanswered FPS as well, the move is still stopped. Undoing needs both agents, the date shown and
 * no later submission, so one FPS sent after the move rules it out even before that date.
 */
export const transfers = defineTopic({
  id: "set-transfers",
  cat: "set",
  tags: ["company", "account", "hmrc"],
  goTo: "companies",
  related: ["gs-agent", "gs-mid-year"],
  title: ["Transfer a company to another agent", "Şirketi başka bir büroya devretme"],
  summary: [
    "Hand a client, with its employees and payroll history, to another bureau on Quorvex, or take one over.",
    "Bir müşteriyi çalışanları ve bordro geçmişiyle Quorvex'teki başka bir büroya devredin ya da devralın.",
  ],
  where: ["[[navigation.companies]]", "⋯", "[[companyCard.buttons.transfer]]"],
  before: [
    [
      "The client's instruction, and the new agent's code from their [[navigation.transfers]] page.",
      "Müşterinin talimatı ve yeni büronun [[navigation.transfers]] sayfasındaki kodu.",
    ],
    [
      "Send every FPS and EPS that is due, and wait for HMRC's answers.",
      "Günü gelen bütün FPS ve EPS'leri gönderin ve HMRC'nin yanıtlarını bekleyin.",
    ],
    [
      "What the client's people have uploaded in the phone app goes to the new agent. Download what you want to keep.",
      "Müşterinin ve çalışanlarının telefon uygulamasından yükledikleri yeni büroya geçer. Saklamak istediklerinizi önce indirin.",
    ],
  ],
  steps: [
    {
      image: "set-transfers-1",
      title: ["The current agent sends the request", "Mevcut büro talebi gönderir"],
      text: [
        "In the company's menu choose [[companyCard.buttons.transfer]] and enter [[companyTransfer.wizard.code]] (1). Tick the files and documents to copy, confirm the client's instruction and choose [[common.send]].",
        "Şirketin menüsünden [[companyCard.buttons.transfer]] seçip [[companyTransfer.wizard.code]] (1) alanını doldurun. Kopyalanacak dosya ve belgeleri işaretleyin, müşterinin talimatını onaylayın ve [[common.send]] düğmesine tıklayın.",
      ],
      branches: [
        {
          title: ["If you are the new agent", "Yeni büro sizseniz"],
          text: [
            "In [[navigation.transfers]] choose [[companyTransfer.claim.title]]. Enter the company's HMRC references, or the code that its agent made with [[companyCard.buttons.transferCode]]. That agent is then asked to approve.",
            "[[navigation.transfers]] sayfasında [[companyTransfer.claim.title]] seçin. Şirketin HMRC referanslarını ya da bürosunun [[companyCard.buttons.transferCode]] ile ürettiği kodu girin. Ardından o bürodan onay istenir.",
          ],
        },
      ],
    },
    {
      image: "set-transfers-2",
      title: ["The new agent accepts", "Yeni büro kabul eder"],
      text: [
        "They open the request in [[navigation.transfers]], tick [[companyTransfer.declaration]] (1) and choose [[companyTransfer.next.accept]] (2). A director who uses the phone app is asked to approve there.",
        "Talebi [[navigation.transfers]] sayfasında açar, [[companyTransfer.declaration]] (1) kutusunu işaretler ve [[companyTransfer.next.accept]] (2) düğmesine tıklar. Telefon uygulamasını kullanan direktörden de orada onay istenir.",
      ],
    },
    {
      kind: "done",
      title: ["The company has moved", "Şirket devredildi"],
      text: [
        "[[companyTransfer.todo.title]] lists what each agent still has to do, such as updating their HMRC agent account.",
        "[[companyTransfer.todo.title]] listesi, HMRC agent hesabını güncellemek gibi her iki tarafa kalan işleri gösterir.",
      ],
    },
  ],
  checks: [
    [
      "An unanswered or overdue submission stops the move.",
      "Yanıtı gelmemiş ya da gecikmiş bir gönderim devri durdurur.",
    ],
    [
      "Your own firm, a deactivated company and a closed PAYE scheme can't be transferred.",
      "Kendi firmanız, devre dışı bir şirket ve kapanmış bir PAYE kaydı devredilemez.",
    ],
    [
      "A team member's request is a draft until the account owner submits it.",
      "Ekip üyesinin talebi, hesap sahibi gönderene kadar taslak olarak kalır.",
    ],
  ],
  faq: [
    {
      q: ["Why can't I send the request?", "Talebi neden gönderemiyorum?"],
      a: [
        "Deal with each item under [[companyTransfer.blockers]], and tick [[companyTransfer.instruction]]. If only last year's final submission is missing, you may tick [[companyTransfer.wizard.yearEnd]].",
        "[[companyTransfer.blockers]] altındaki maddeleri çözün ve [[companyTransfer.instruction]] kutusunu işaretleyin. Yalnızca geçen yılın son gönderimi eksikse [[companyTransfer.wizard.yearEnd]] kutusunu işaretleyebilirsiniz.",
      ],
    },
    {
      q: ["Why isn't an approved transfer complete?", "Onaylanan devir neden tamamlanmadı?"],
      a: [
        "Open it in [[navigation.transfers]]. [[companyTransfer.blockers]] says what each agent must do. Once that is done, the company moves within minutes, or at once if you choose [[companyTransfer.detail.retry]].",
        "[[navigation.transfers]] sayfasında devri açın. [[companyTransfer.blockers]] başlığı hangi büronun ne yapması gerektiğini gösterir. Bunlar yapılınca şirket birkaç dakika içinde, [[companyTransfer.detail.retry]] seçerseniz hemen devredilir.",
      ],
    },
    {
      q: ["Can a transfer be undone?", "Devir geri alınabilir mi?"],
      a: [
        "Yes, if both agents choose [[companyTransfer.reason.revert]] by the date shown, and no FPS or EPS has been sent since the move.",
        "Evet; gösterilen tarihe kadar iki büro da [[companyTransfer.reason.revert]] seçerse ve devirden sonra FPS ya da EPS gönderilmediyse.",
      ],
    },
    {
      q: [
        "Do employees' payslip links still work?",
        "Çalışanların maaş pusulası bağlantıları çalışmaya devam eder mi?",
      ],
      a: [
        "Yes. Only links to the previous agent's own files and documents close.",
        "Evet. Yalnızca önceki büronun kendi dosya ve belgelerine giden bağlantılar kapanır.",
      ],
    },
  ],
});
