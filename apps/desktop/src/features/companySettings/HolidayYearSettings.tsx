/*
 * Lets the user choose when a company's holiday year begins: on the employee's own start date,
 * held as null, or on one fixed day and month for everybody. useSetting loads and saves the value
 * and holds the unsaved choice, while SettingCard hands the loaded view to the render function
 * below. The radio group switches between null and a date, and DayAndMonth edits that date while
 * there is one. Both report through setting.choose, so nothing reaches the server before the form
 * is saved.
 */
import type { HolidaySettings } from "@quorvex/contracts/api/holiday";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { holidayAPI } from "../../shared/api/services/hours.ts";
import { LOCALES } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { SettingCard, SettingForm } from "./SettingCard.tsx";
import { texts } from "./texts.ts";
import { useSetting } from "./useSetting.ts";

type YearStart = NonNullable<HolidaySettings["yearStart"]>;

const KEY = "companySettingsModal.holidayYear";
/** In a leap year: a holiday year may start on 29 February. */
const MONTH_LENGTHS = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];

/**
 * Months count from 1, so February is entry 1 of the table and gives 29. A number outside 1 to 12
 * falls back to 31.
 */
const lengthOf = (month: number) => MONTH_LENGTHS[month - 1] ?? 31;

export function HolidayYearSettings({ companyId }: { companyId: string }) {
  const t = useT(texts);
  const setting = useSetting<HolidaySettings, YearStart | null>({
    subject: companyId,
    load: () => holidayAPI.settings(companyId),
    save: (start) => holidayAPI.saveSettings(companyId, start),
    choiceOf: (view) => view.yearStart,
    messages: {
      loadFailed: t(`${KEY}.loadFailed`),
      saveFailed: t(`${KEY}.saveFailed`),
      saved: t(`${KEY}.saved`),
    },
  });
  const options = (["startDate", "fixed"] as const).map((value) => ({
    value,
    label: t(`${KEY}.${value}`),
  }));

  return (
    <SettingCard title={t(`${KEY}.title`)} description={t(`${KEY}.description`)} setting={setting}>
      {(view) => {
        const { yearStart: stored, canEdit } = view;
        // The stored value is the server's and start is what the form shows now. They are compared
        // by month and day because a choice is a new object. With null on one side the optional
        // chaining gives undefined, so null against 1 January counts as changed and null against
        // null doesn't. Choosing "fixed" brings back the stored date, or 1 January if there is
        // none.
        const start = setting.choiceIn(view);
        const disabled = !canEdit || setting.saving;
        return (
          <SettingForm
            canEdit={canEdit}
            ownerOnly={t(`${KEY}.ownerOnly`)}
            error={setting.saveError}
            isChanged={start?.month !== stored?.month || start?.day !== stored?.day}
            onSave={() => setting.save(start)}
          >
            <RadioGroup
              label={t(`${KEY}.starts`)}
              options={options}
              value={start ? "fixed" : "startDate"}
              disabled={disabled}
              onChange={(kind) =>
                setting.choose(kind === "fixed" ? (stored ?? { month: 1, day: 1 }) : null)
              }
            />
            {start && <DayAndMonth start={start} disabled={disabled} onChange={setting.choose} />}
          </SettingForm>
        );
      }}
    </SettingCard>
  );
}

type DayProps = { start: YearStart; disabled: boolean; onChange: (start: YearStart) => void };

/**
 * A change of month also cuts the day to the new month's length: 31 with February chosen becomes
 * min(31, 29) = 29. The day isn't raised again if a longer month is picked afterwards.
 */
function DayAndMonth({ start: { month, day }, disabled, onChange }: DayProps) {
  const t = useT(texts);
  // The dates formatted below are midnight UTC on the first of the month, so the formatter must
  // use UTC too. In a time zone behind UTC, 1 March would otherwise be named February.
  const names = new Intl.DateTimeFormat(LOCALES[t.language], { month: "long", timeZone: "UTC" });
  const days = Array.from({ length: lengthOf(month) }, (_, index) => String(index + 1));
  const months = MONTH_LENGTHS.map((_, index) => ({
    value: String(index + 1),
    label: names.format(Date.UTC(2024, index)),
  }));
  return (
    <div className="flex gap-4">
      <CustomSelect
        label={t(`${KEY}.day`)}
        className="w-24"
        options={days.map((value) => ({ value, label: value }))}
        value={String(day)}
        disabled={disabled}
        onChange={(chosen) => onChange({ month, day: Number(chosen) })}
      />
      <CustomSelect
        label={t(`${KEY}.month`)}
        className="w-44"
        options={months}
        value={String(month)}
        disabled={disabled}
        onChange={(chosen) =>
          onChange({ month: Number(chosen), day: Math.min(day, lengthOf(Number(chosen))) })
        }
      />
    </div>
  );
}
