/*
 * Guide content for the calendar: one topic on adding and moving events, the other on the reminder
 * of a single event. Both are plain data handed to defineTopic, with their texts written as pairs,
 * English first and Turkish second. They open with the shared SWITCH_ON_MODULE step, go on to
 * steps with a picture and close with a step of kind "done". The topics refer to each other by the
 * id strings in related, and noteReminder in notes.ts names cal-reminder too, so a changed id has
 * to be changed in those lists as well.
 */
import { defineTopic } from "../../topic.ts";
import { SWITCH_ON_MODULE } from "../steps.ts";

/**
 * The two strings in where are not a translation pair, unlike those in title or summary: they are
 * two label keys, one after the other, and serve both languages. before and checks are lists of
 * pairs, so even a single entry needs the second pair of brackets. Numbers such as (1) stay with
 * the same item in both languages and start again at each step: in the cal-event-2 step 1 is the
 * title, 2 the date and 3 the reminder. calendarReminder uses that picture with the same numbers,
 * so a new picture or numbering affects both topics.
 */
export const calendarEvent = defineTopic({
  id: "cal-event",
  cat: "calendar",
  tags: ["calendar"],
  goTo: "calendarNew",
  related: ["cal-reminder", "task-assign"],
  title: ["Add or move a meeting in the calendar", "Takvime toplantı ekleme ve taşıma"],
  summary: [
    "Keep appointments and clients' dates in a month, week or day view.",
    "Randevuları ve müşterilerin önemli tarihlerini ay, hafta ya da gün görünümünde izleyin.",
  ],
  where: ["[[calendar.title]]", "[[calendar.modal.newEvent]]"],
  before: [
    [
      "The account owner sees everybody's events. A team member sees only their own.",
      "Hesap sahibi herkesin etkinliklerini, ekip üyesi yalnızca kendisininkileri görür.",
    ],
  ],
  steps: [
    SWITCH_ON_MODULE,
    {
      image: "cal-event-1",
      title: ["Start an event", "Yeni etkinlik açın"],
      text: [
        "Choose [[calendar.modal.newEvent]] (1). You can switch between month, week and day (2).",
        "[[calendar.modal.newEvent]] (1) düğmesine tıklayın. Ay, hafta ve gün görünümleri (2) arasında geçebilirsiniz.",
      ],
    },
    {
      image: "cal-event-2",
      title: ["Fill it in", "Bilgileri girin"],
      text: [
        "Enter a [[calendar.modal.title]] (1), the [[calendar.modal.date]] (2) and the time. Check the [[calendar.modal.reminder]] (3) and save.",
        "[[calendar.modal.title]] (1), [[calendar.modal.date]] (2) ve saati girin. [[calendar.modal.reminder]] (3) alanını kontrol edip kaydedin.",
      ],
    },
    {
      kind: "done",
      title: ["The event is in the calendar", "Etkinlik takvimde"],
      text: [
        "Drag it to move it, and double-click it to open it. A right click offers [[common.edit]], [[calendar.addNote]] and [[common.delete]].",
        "Taşımak için sürükleyin, açmak için çift tıklayın. Sağ tıklayınca [[common.edit]], [[calendar.addNote]] ve [[common.delete]] çıkar.",
      ],
    },
  ],
  checks: [
    [
      "In the month view a moved event keeps its time of day, also when the clocks change.",
      "Ay görünümünde taşınan etkinliğin saati, yaz saati geçişinde de aynı kalır.",
    ],
  ],
  faq: [
    {
      q: ["Are the attendees invited?", "Katılımcılara davet gider mi?"],
      a: [
        "No. [[calendar.modal.attendees]] is only a list of names for you.",
        "Hayır. [[calendar.modal.attendees]] yalnızca sizin için bir ad listesidir.",
      ],
    },
    {
      q: ["Can an event repeat every month?", "Etkinlik her ay tekrarlanabilir mi?"],
      a: [
        "No. Add one for each date, or drag it on to the next.",
        "Hayır. Her tarih için ayrı etkinlik ekleyin ya da etkinliği sonraki tarihe sürükleyin.",
      ],
    },
    {
      q: ["Can I move an event without the mouse?", "Etkinliği fare olmadan taşıyabilir miyim?"],
      a: [
        "Yes. Press Enter on it, choose [[common.edit]] and change the date.",
        "Evet. Üzerindeyken Enter'a basın, [[common.edit]] seçip tarihi değiştirin.",
      ],
    },
  ],
});

/**
 * Its goTo is calendar, not calendarNew, because the steps begin with a right click on an event
 * that already exists. The picture is the one from calendarEvent, so 1 and 2 are only things to
 * check here, the event and its day, and 3 is the field to change. The figures are typed into the
 * prose of both languages: 15 minutes for a new event, one day at the earliest, and five alerts
 * for a note. The last is written as a word, "five" and "beş", so a search for the digit misses
 * it, and noteReminder itself doesn't state that limit.
 */
export const calendarReminder = defineTopic({
  id: "cal-reminder",
  cat: "calendar",
  tags: ["calendar"],
  goTo: "calendar",
  related: ["cal-event", "not-reminder"],
  title: ["Get a reminder before an event", "Etkinlikten önce hatırlatma alma"],
  summary: [
    "Have the bell ring at the start of a meeting, or up to a day earlier.",
    "Toplantı başlarken ya da en çok bir gün önce bildirim alın.",
  ],
  where: ["[[calendar.title]]", "[[common.edit]]", "[[calendar.modal.reminder]]"],
  before: [
    [
      "A new event already has a reminder, 15 minutes before it starts.",
      "Yeni bir etkinlikte, başlangıçtan 15 dakika önceye kurulu bir hatırlatma zaten vardır.",
    ],
  ],
  steps: [
    SWITCH_ON_MODULE,
    {
      image: "cal-event-2",
      title: ["Choose how early", "Ne kadar önce olacağını seçin"],
      text: [
        "Right-click the event and choose [[common.edit]]. Check that it is the right event (1) and day (2), choose the [[calendar.modal.reminder]] (3) and save.",
        "Etkinliğe sağ tıklayıp [[common.edit]] seçin. Etkinliğin (1) ve günün (2) doğru olduğuna bakın, [[calendar.modal.reminder]] (3) alanını seçip kaydedin.",
      ],
    },
    {
      kind: "done",
      title: ["The bell will ring", "Vakti gelince bildirim gelir"],
      text: ["Click the alert to open the calendar.", "Takvimi açmak için bildirime tıklayın."],
    },
  ],
  checks: [
    [
      "When you move the event, its reminder moves with it.",
      "Etkinliği taşıdığınızda hatırlatması da taşınır.",
    ],
  ],
  faq: [
    {
      q: ["Who is reminded?", "Hatırlatma kime gider?"],
      a: [
        "Only the person who made the event. To remind a colleague, assign them a task.",
        "Yalnızca etkinliği oluşturana. İş arkadaşınıza hatırlatmak için ona görev atayın.",
      ],
    },
    {
      q: [
        "Can an event have several reminders?",
        "Bir etkinliğin birden çok hatırlatması olabilir mi?",
      ],
      a: [
        "No, only one. A note can have up to five alerts.",
        "Hayır, yalnızca bir tane. Bir nota ise beş uyarıya kadar eklenebilir.",
      ],
    },
    {
      q: ["How do I switch it off?", "Hatırlatmayı nasıl kapatırım?"],
      a: [
        "Edit the event and choose [[calendar.reminder.none]].",
        "Etkinliği düzenleyip [[calendar.reminder.none]] seçin.",
      ],
    },
  ],
});
