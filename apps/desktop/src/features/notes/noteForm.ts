import type { NewNote } from "@quorvex/contracts/api/notes";
import type { NoteStatus, NoteView, ReminderOffset, ReminderRepeat } from "@quorvex/contracts/note";
import type { Template } from "@quorvex/contracts/workspace";
import { nextNoteFire } from "@quorvex/rules/reminders/reminderNext";
import { localDay, localInstant, localTime } from "../../shared/formats/localTime.ts";

export interface NoteForm {
  type: Template;
  title: string;
  description: string;
  status: NoteStatus;
  company: string;
  employee: string;
  hasReminder: boolean;
  day: string;
  time: string;
  offset: ReminderOffset;
  repeat: string;
}

const DEFAULT_TIME = "09:00";

/** The form of a stored note, or an empty one. */
export function formOf(note?: NoteView): NoteForm {
  const { enabled = false, date, offset = "1d", repeat = 1 } = note?.reminder ?? {};
  return {
    type: note?.type ?? "default",
    title: note?.title ?? "",
    description: note?.description ?? "",
    status: note?.status ?? "normal",
    company: note?.company?._id ?? "",
    employee: note?.employee?._id ?? "",
    hasReminder: enabled,
    day: date ? localDay(date) : "",
    time: date ? localTime(date) : DEFAULT_TIME,
    offset,
    repeat: String(repeat),
  };
}

/** An instant, not a wall-clock text: the server would read that as London time wherever the user is. */
export function dueInstant({ day, time }: NoteForm): string | undefined {
  return day ? localInstant(day, time).toISOString() : undefined;
}

export function payloadOf(form: NoteForm): NewNote {
  const { type, status, offset } = form;
  const isAboutCompany = type === "company";
  return {
    type,
    status,
    title: form.title.trim(),
    description: form.description.trim(),
    company: (isAboutCompany && form.company) || null,
    employee: (isAboutCompany && form.employee) || null,
    reminder: form.hasReminder
      ? {
          enabled: true,
          date: dueInstant(form),
          offset,
          repeat: Number(form.repeat) as ReminderRepeat,
        }
      : { enabled: false },
  };
}

/** True if the reminder was changed, and all its alerts have passed. */
export function hasNoAlertLeft(form: NoteForm, opening: NoteForm, now = Date.now()): boolean {
  const { reminder } = payloadOf(form);
  const before = payloadOf(opening).reminder;
  if (!reminder?.enabled || JSON.stringify(reminder) === JSON.stringify(before)) return false;
  return nextNoteFire({ _id: "", reminder }, now) === null;
}
