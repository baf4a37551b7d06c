import { defineTopic } from "../../topic.ts";
import { SWITCH_ON_MODULE } from "../steps.ts";

export const assignTask = defineTopic({
  id: "task-assign",
  cat: "tasks",
  tags: ["tasks"],
  goTo: "tasksNew",
  related: ["task-board", "set-team"],
  title: ["Create and assign a task", "Görev oluşturma ve atama"],
  summary: [
    "Give a job to a colleague or to yourself, with a due date.",
    "Bir işi son tarihiyle birlikte iş arkadaşınıza ya da kendinize verin.",
  ],
  where: ["[[tasks.header.title]]", "[[tasks.header.add]]"],
  before: [
    [
      "To get a task, a colleague must be in your team.",
      "Görev vereceğiniz kişi ekibinizde olmalıdır.",
    ],
  ],
  steps: [
    SWITCH_ON_MODULE,
    {
      image: "flow-task-1",
      title: ["Say what, who and by when", "Ne yapılacağını, kimin yapacağını ve son tarihi yazın"],
      text: [
        "Choose [[tasks.header.add]] and enter a [[tasks.addModal.title]] (1). In [[tasks.addModal.assignee]] (2) type @ and pick the person. Enter a [[tasks.addModal.dueDate]] (3) and save.",
        "[[tasks.header.add]] düğmesine tıklayıp [[tasks.addModal.title]] (1) yazın. [[tasks.addModal.assignee]] (2) alanına @ yazıp kişiyi seçin. [[tasks.addModal.dueDate]] (3) girip kaydedin.",
      ],
    },
    {
      kind: "done",
      title: ["The task is on the board", "Görev panoda"],
      text: [
        "It starts in [[tasks.status.todo]], and your colleague's bell rings.",
        "Görev [[tasks.status.todo]] sütununda başlar ve iş arkadaşınıza bildirim gider.",
      ],
    },
  ],
  checks: [
    ["A task without an assignee is yours.", "Kimseye atanmayan görev sizin olur."],
    [
      "The assignee is reminded the day before the due date, and again the day after if the task is still open.",
      "Görevin sahibine son tarihten bir gün önce, görev hâlâ açıksa bir gün sonra da hatırlatılır.",
    ],
  ],
  faq: [
    {
      q: ["Why isn't the name that I typed accepted?", "Yazdığım ad neden kabul edilmiyor?"],
      a: [
        "The person must be picked from the list. Clear the field, type @ and choose them.",
        "Kişi listeden seçilmelidir. Alanı temizleyin, @ yazın ve kişiyi seçin.",
      ],
    },
    {
      q: ["Who can see a task?", "Görevi kimler görür?"],
      a: [
        "The account owner sees all tasks. A team member sees those that they made, that are assigned to them, or that are about one of their companies.",
        "Hesap sahibi bütün görevleri görür. Ekip üyesi kendi oluşturduklarını, kendisine atananları ve kendi şirketleriyle ilgili olanları görür.",
      ],
    },
    {
      q: ["How do I pass a task on?", "Görevi başkasına nasıl veririm?"],
      a: [
        "Choose [[common.edit]] in its menu and change [[tasks.addModal.assignee]].",
        "Menüsünden [[common.edit]] seçip [[tasks.addModal.assignee]] alanını değiştirin.",
      ],
    },
  ],
});

export const taskBoard = defineTopic({
  id: "task-board",
  cat: "tasks",
  tags: ["tasks"],
  goTo: "tasks",
  related: ["task-assign"],
  title: [
    "Move, discuss and finish tasks on the board",
    "Panoda görevleri taşıma, yorumlama ve tamamlama",
  ],
  summary: [
    "Keep the office's to-do list up to date, and ask a colleague in a comment.",
    "Büronun iş listesini güncel tutun; iş arkadaşınıza yorumla soru sorun.",
  ],
  where: ["[[tasks.header.title]]"],
  before: [
    [
      "Everybody who sees a task sees your changes at once.",
      "Görevi gören herkes değişikliklerinizi anında görür.",
    ],
  ],
  steps: [
    SWITCH_ON_MODULE,
    {
      image: "flow-board-1",
      title: ["Move the card", "Kartı taşıyın"],
      text: [
        "Each task that you make with [[tasks.header.add]] (1) is a card. Drag it to another column, or use [[tasks.card.moveTo]] in its menu (2).",
        "[[tasks.header.add]] (1) ile oluşturduğunuz her görev bir karttır. Kartı başka bir sütuna sürükleyin ya da menüsündeki (2) [[tasks.card.moveTo]] seçeneklerini kullanın.",
      ],
    },
    {
      title: ["Comment on it", "Yorum yazın"],
      text: [
        "Open the card's comments (3), write yours and choose [[tasks.comments.send]]. Type @ and pick a colleague to ring their bell, if they can see the task.",
        "Kartın yorumlarını (3) açın, yorumunuzu yazıp [[tasks.comments.send]] düğmesine tıklayın. Görevi görebilen bir iş arkadaşınıza bildirim gitmesi için @ yazıp onu seçin.",
      ],
    },
    {
      kind: "done",
      title: ["Finish it", "Tamamlayın"],
      text: [
        "In [[tasks.status.done]] a task sends no more reminders.",
        "[[tasks.status.done]] sütunundaki görev için artık hatırlatma gelmez.",
      ],
    },
  ],
  checks: [
    [
      "An open task that is past its due date is marked as overdue.",
      "Son tarihi geçen açık görev, gecikmiş olarak işaretlenir.",
    ],
  ],
  faq: [
    {
      q: ["Should I cancel a task or delete it?", "Görevi iptal mi etmeliyim, silmeli miyim?"],
      a: [
        "A cancelled task stays in [[tasks.status.canceled]] with your reason. Deleting removes it and its comments for everyone.",
        "İptal edilen görev, gerekçenizle birlikte [[tasks.status.canceled]] sütununda kalır. Silmek görevi ve yorumlarını herkes için kaldırır.",
      ],
    },
    {
      q: [
        "Why wasn't the colleague that I mentioned told?",
        "Bahsettiğim kişiye neden bildirim gitmedi?",
      ],
      a: [
        "Only people who can see the task are told. Assign it to them, or make it about one of their companies.",
        "Yalnızca görevi görebilenlere bildirim gider. Görevi ona atayın ya da onun şirketlerinden biriyle ilişkilendirin.",
      ],
    },
    {
      q: ["I can't find an old finished task.", "Tamamlanmış eski bir görevi bulamıyorum."],
      a: [
        "[[tasks.header.search]] looks only at the cards on the board. Load the older ones with the button at the foot of the column.",
        "[[tasks.header.search]] yalnızca panodaki kartlarda arar. Eskileri sütunun altındaki düğmeyle yükleyin.",
      ],
    },
  ],
});
