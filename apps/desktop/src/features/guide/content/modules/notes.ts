/*
 * Guide content for notes: writing one, and setting a reminder on it. Both topics lead to notesNew
 * and begin with the shared SWITCH_ON_MODULE step, then show the form in pictures and end with a
 * "done" step. Texts are pairs of English and Turkish, with label keys in [[...]] that have to
 * match on both sides. The two topics name each other in related; beyond that, not-write leads on
 * to task-assign, and not-reminder to cal-reminder, which points back here.
 */
import { defineTopic } from "../../topic.ts";
import { SWITCH_ON_MODULE } from "../steps.ts";

/**
 * The second step carries a branch for notes about a client. It sits inside the step because it
 * concerns the same form, and it has its own title and text pairs but no numbers from the picture.
 * Its order matters: the company comes before the employee, since only the chosen company's
 * employees are offered, as checks says. The privacy wording is spread over three places that have
 * to agree: before says that colleagues see titles but not the text, an answer says that naming a
 * client or employee only labels the note, and task-assign in related serves the advice to make a
 * task for colleagues.
 */
export const writeNote = defineTopic({
  id: "not-write",
  cat: "notes",
  tags: ["notes", "company"],
  goTo: "notesNew",
  related: ["not-reminder", "task-assign"],
  title: ["Write a note", "Not yazma"],
  summary: [
    "Keep what a client told you where you will find it on payday.",
    "Müşterinizin söylediklerini ödeme gününde bulabileceğiniz bir yerde saklayın.",
  ],
  where: ["[[notesModule.page.title]]", "[[notesModule.page.add]]"],
  before: [
    [
      "Only you can read your notes. Colleagues see their titles in the activity lists. For something that a colleague has to do, make a task.",
      "Notlarınızı yalnızca siz okursunuz. İş arkadaşlarınız başlıklarını hareket listelerinde görür. Bir iş arkadaşınızın yapması gereken işler için görev oluşturun.",
    ],
  ],
  steps: [
    SWITCH_ON_MODULE,
    {
      image: "not-write-1",
      title: ["Start a note", "Yeni not açın"],
      text: [
        "Open [[notesModule.page.title]] and choose [[notesModule.page.add]] (1).",
        "[[notesModule.page.title]] sayfasında [[notesModule.page.add]] (1) düğmesine tıklayın.",
      ],
    },
    {
      image: "not-write-2",
      title: ["Write it and save it", "Yazın ve kaydedin"],
      text: [
        "Enter a [[notesModule.createModal.title]] (1) and the [[notesModule.createModal.description]] (2), then choose [[common.save]] (3).",
        "[[notesModule.createModal.title]] (1) ve [[notesModule.createModal.description]] (2) alanlarını doldurup [[common.save]] (3) düğmesine tıklayın.",
      ],
      branches: [
        {
          title: ["If it is about a client", "Not bir müşteriyle ilgiliyse"],
          text: [
            "Under [[subject.label]] choose [[subject.company]], then the company and, if you like, an employee.",
            "[[subject.label]] altında [[subject.company]] seçeneğini, ardından şirketi ve isterseniz bir çalışanı seçin.",
          ],
        },
      ],
      tip: [
        "Set the [[notesModule.createModal.status.label]] to [[notesModule.createModal.status.important]] to make the note stand out in the list.",
        "Notun listede öne çıkması için [[notesModule.createModal.status.label]] alanında [[notesModule.createModal.status.important]] seçin.",
      ],
    },
    {
      kind: "done",
      title: ["The note is in your list", "Not listenizde"],
      text: [
        "Find it again with [[notesModule.page.search]].",
        "Nota daha sonra [[notesModule.page.search]] kutusuyla ulaşabilirsiniz.",
      ],
    },
  ],
  checks: [
    ["A note can't be saved without a title.", "Başlığı olmayan not kaydedilemez."],
    [
      "Only the chosen company's employees are offered.",
      "Yalnızca seçtiğiniz şirketin çalışanları listelenir.",
    ],
  ],
  faq: [
    {
      q: ["Can the client or the employee read it?", "Müşteri ya da çalışan notu okuyabilir mi?"],
      a: [
        "No. Naming a company or an employee only labels the note for you.",
        "Hayır. Şirket ya da çalışan seçmek notu yalnızca sizin için etiketler.",
      ],
    },
    {
      q: ["How do I change or delete a note?", "Bir notu nasıl değiştirir ya da silerim?"],
      a: [
        "Open the menu on its card and choose [[common.edit]] or [[common.delete]]. A deleted note can't be brought back.",
        "Kartındaki menüden [[common.edit]] ya da [[common.delete]] seçin. Silinen not geri getirilemez.",
      ],
    },
    {
      q: [
        "Are my notes lost if I switch the module off?",
        "Modülü kapatırsam notlarım silinir mi?",
      ],
      a: [
        "No. They are there again when you switch it on.",
        "Hayır. Modülü yeniden açtığınızda notlarınız yerindedir.",
      ],
    },
  ],
});

/**
 * The reader enters the time at which the thing is due, not the time of the alert; the offset
 * counts back from it. With a due time of 15:00 and an offset of one hour, the first alert comes
 * at 14:00, and further ones are spread between 14:00 and 15:00. Both before and the answer on
 * repeats rest on this, so they have to change together. where has three entries because it is a
 * path of label keys and not a language pair. Switching off differs from the calendar: here a box
 * is unticked, while calendarReminder has the reader choose calendar.reminder.none.
 */
export const noteReminder = defineTopic({
  id: "not-reminder",
  cat: "notes",
  tags: ["notes"],
  goTo: "notesNew",
  related: ["not-write", "cal-reminder"],
  title: ["Set a reminder on a note", "Nota hatırlatma ekleme"],
  summary: [
    "Have the bell ring, once or several times, before something is due.",
    "Bir işin vakti gelmeden önce bir ya da birkaç kez bildirim alın.",
  ],
  where: [
    "[[notesModule.page.title]]",
    "[[notesModule.page.add]]",
    "[[notesModule.createModal.reminder.enable]]",
  ],
  before: [
    [
      "The day and time at which the thing is due. The alerts come before that time.",
      "İşin yapılması gereken gün ve saat. Uyarılar bu saatten önce gelir.",
    ],
  ],
  steps: [
    SWITCH_ON_MODULE,
    {
      image: "not-reminder-1",
      title: ["Choose when to be alerted", "Ne zaman uyarılacağınızı seçin"],
      text: [
        "In a new or an existing note tick [[notesModule.createModal.reminder.enable]] (1). Enter the [[notesModule.createModal.reminder.dateLabel]] (2) and time, choose the [[notesModule.createModal.reminder.offset]] (3) and save.",
        "Yeni ya da mevcut bir notta [[notesModule.createModal.reminder.enable]] (1) kutusunu işaretleyin. [[notesModule.createModal.reminder.dateLabel]] (2) ve saati girin, [[notesModule.createModal.reminder.offset]] (3) alanını seçip kaydedin.",
      ],
    },
    {
      kind: "done",
      title: ["The bell will ring", "Vakti gelince bildirim gelir"],
      text: [
        "Click the alert to get back to your notes.",
        "Notlarınıza dönmek için bildirime tıklayın.",
      ],
    },
  ],
  checks: [
    [
      "The form lists the time of every alert before you save.",
      "Form, kaydetmeden önce her uyarının saatini listeler.",
    ],
    [
      "Times are those of your computer, also when you work from abroad.",
      "Saatler, yurt dışında çalışırken de bilgisayarınızın saatine göredir.",
    ],
  ],
  faq: [
    {
      q: ["Can I be reminded more than once?", "Birden çok kez hatırlatılabilir mi?"],
      a: [
        "Yes. Raise the [[notesModule.createModal.reminder.repeat]]. They are spread evenly between the first alert and the due time.",
        "Evet. [[notesModule.createModal.reminder.repeat]] değerini artırın. Uyarılar ilk uyarı ile son saat arasına eşit aralıklarla dağıtılır.",
      ],
    },
    {
      q: ["What if Quorvex is closed at that time?", "O saatte Quorvex kapalıysa ne olur?"],
      a: [
        "The alert is waiting under the bell when you next sign in.",
        "Uyarı, bir sonraki girişinizde bildirimlerin arasında sizi bekler.",
      ],
    },
    {
      q: ["How do I stop the alerts?", "Uyarıları nasıl durdururum?"],
      a: [
        "Edit the note, untick [[notesModule.createModal.reminder.enable]] and save.",
        "Notu düzenleyin, [[notesModule.createModal.reminder.enable]] işaretini kaldırıp kaydedin.",
      ],
    },
  ],
});
