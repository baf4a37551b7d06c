import { defineTopic } from "../../topic.ts";
import { SWITCH_ON_MODULE } from "../steps.ts";

export const writeNote = defineTopic({
  id: "not-write",
  cat: "notes",
  tags: ["notes", "company"],
  goTo: "notesNew",
  related: [],
  title: ["Write a note", "Not yazma"],
  summary: [
    "Keep what a client told you where you will find it on payday.",
    "Müşterinizin söylediklerini ödeme gününde bulabileceğiniz bir yerde saklayın.",
  ],
  where: ["[[notesModule.page.title]]", "[[notesModule.page.add]]"],
  before: [
    [
      "Only you can see your notes. For something that a colleague has to do, make a task.",
      "Notlarınızı yalnızca siz görürsünüz. Bir iş arkadaşınızın yapması gereken işler için görev oluşturun.",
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
            "Under [[notesModule.createModal.template.label]] choose [[notesModule.createModal.template.company]], then the company and, if you like, an employee.",
            "[[notesModule.createModal.template.label]] altında [[notesModule.createModal.template.company]] seçeneğini, ardından şirketi ve isterseniz bir çalışanı seçin.",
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
