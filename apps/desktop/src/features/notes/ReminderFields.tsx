import { REMINDER_OFFSETS, REMINDER_REPEATS } from "@quorvex/contracts/note";
import { computeReminderSchedule } from "@quorvex/rules/reminders/reminderSchedule";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid } from "@quorvex/ui/Form";
import type { useForm } from "@quorvex/ui/useForm.ts";
import { TimeSelect } from "../../shared/components/TimeSelect.tsx";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { dueInstant, type NoteForm } from "./noteForm.ts";
import { texts } from "./texts.ts";

const REPEATS = REMINDER_REPEATS.map(String).map((value) => ({ value, label: value }));

export function ReminderFields({ form }: { form: ReturnType<typeof useForm<NoteForm>> }) {
  const t = useT(texts);
  const { values } = form;
  const due = dueInstant(values);
  const offsets = REMINDER_OFFSETS.map((value) => ({
    value,
    label: t(`notesModule.createModal.reminder.offsetOptions.${value}`),
  }));
  return (
    <>
      <FormGrid>
        <DateInput
          label={t("notesModule.createModal.reminder.dateLabel")}
          required
          {...form.field("day")}
        />
        <TimeSelect
          disabled={!due}
          value={due ? values.time : ""}
          onChange={(time) => form.set("time", time)}
        />
        <CustomSelect
          label={t("notesModule.createModal.reminder.offset")}
          options={offsets}
          {...form.field("offset")}
        />
        <CustomSelect
          label={t("notesModule.createModal.reminder.repeat")}
          options={REPEATS}
          {...form.field("repeat")}
        />
      </FormGrid>
      {due && (
        <div className="rounded-lg bg-sunken px-4 py-3 text-sm">
          <p className="font-semibold">{t("notesModule.createModal.reminder.summaryPrefix")}</p>
          <ul className="list-inside list-disc tabular-nums">
            {computeReminderSchedule(due, values.offset, Number(values.repeat)).map((time) => (
              <li key={time}>{formatDateTime(time)}</li>
            ))}
          </ul>
          <p className="text-muted">
            ({t("notesModule.createModal.reminder.summaryDeadline")}: {formatDateTime(due)})
          </p>
        </div>
      )}
    </>
  );
}
