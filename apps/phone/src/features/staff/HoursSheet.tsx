import type { HoursPeriodKey, SavedHours } from "@quorvex/contracts/api/mobile/employerViews";
import {
  type EntryOptions,
  type HoursEntry,
  hoursLabel,
  periodDates,
  periodOf,
  storedEntry,
  withKey,
  withoutLastKey,
} from "./hours";
import { useEffect, useRef, useState } from "react";
import { ScrollView } from "react-native";
import { saveEmployeeHours } from "../../api/employer";
import { AppText } from "../../components/AppText";
import { BottomSheet } from "../../components/BottomSheet";
import { Button } from "../../components/Button";
import { ErrorLine } from "../../components/ErrorLine";
import { ErrorNote } from "../../components/ErrorNote";
import { EmptyState } from "../../components/EmptyState";
import { Footnote } from "../../components/Footnote";
import { Keypad } from "../../components/Keypad";
import { SectionLabel } from "../../components/SectionLabel";
import { Segment } from "../../components/Segment";
import { Row } from "../../components/Stack";
import { useIsShort } from "../../hooks/useIsShort";
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useWrite } from "../../hooks/useWrite";
import { useLang, useT } from "../../i18n/language";
import { invalidatePrefix } from "../../lib/queryCache";
import { forgetKept, peekKept } from "../../session/keptWork";
import { useTheme } from "../../theme/ThemeProvider";
import { frequencyText } from "./frequencyText";

interface FormProps {
  linkId: string;
  employeeName: string;
  options: EntryOptions;
}

const BLINK_MS = 500;

function Caret({ variant }: { variant: "word" | "amount" }) {
  const [isShown, setIsShown] = useState(true);
  useEffect(() => {
    const timer = setInterval(() => setIsShown((was) => !was), BLINK_MS);
    return () => clearInterval(timer);
  }, []);
  return (
    <AppText aria-hidden variant={variant} color="accent" style={{ opacity: isShown ? 1 : 0 }}>
      |
    </AppText>
  );
}

/** Names the stored hours that the typed ones replace: whoever adds some has to type the total. */
function TypedHours({ text, replaced }: { text: string; replaced: number | null | undefined }) {
  const t = useT();
  const variant = useIsShort() ? "word" : "amount";
  return (
    <Row gap={2} style={{ justifyContent: "center" }}>
      <AppText variant={variant} tabular aria-live="polite" testID="hours.value">
        {text || "0"}
      </AppText>
      <Caret variant={variant} />
      <AppText color="text2" style={{ flexShrink: 1 }}>
        {text && replaced && replaced !== Number(text)
          ? t("employer.hoursInstead", { before: replaced })
          : t("employer.hoursUnit")}
      </AppText>
    </Row>
  );
}

interface Draft {
  options: EntryOptions;
  periodKey: HoursPeriodKey;
  /** What was typed for each period, so that a look at the other one loses nothing. */
  entries: Partial<Record<HoursPeriodKey, HoursEntry>>;
}

/** A period whose hours were typed and not saved. */
const typedPeriod = ({ entries }: Pick<Draft, "entries">): HoursPeriodKey | undefined =>
  (["this", "last"] as const).find((key) => entries[key]?.text && !entries[key].isFresh);

/** An open sheet's entry is kept under it, for the time after the lock. */
export const hoursKey = (employeeId: string): string => `hours:${employeeId}`;

function HoursForm({
  linkId,
  employeeName,
  options: given,
  onSaved,
}: FormProps & { onSaved: (saved: SavedHours) => void }) {
  const t = useT();
  const { space } = useTheme();
  const isShort = useIsShort();
  // The periods are those of the opening: midnight turns "this month" into another one.
  const [draft, changeDraft] = useKept<Draft>(hoursKey(given.employeeId), {
    options: given,
    periodKey: "this",
    entries: {},
  });
  const { options, periodKey } = draft;
  const opened = periodOf(options, periodKey);
  // Its hours can have been read again since.
  const period = given.periods.find(({ start }) => start === opened?.start) ?? opened;
  const entry = draft.entries[periodKey] ?? storedEntry(period?.hours);
  useReopensAfterLock(typedPeriod(draft) !== undefined);
  const writer = useWrite(hoursKey(given.employeeId));
  const choiceRef = useRef<ScrollView>(null);
  const { employeeId, payFrequency } = options;

  function edit(change: (entry: HoursEntry) => HoursEntry): void {
    writer.clearFailure();
    changeDraft((was) => ({
      ...was,
      entries: { ...was.entries, [periodKey]: change(was.entries[periodKey] ?? entry) },
    }));
  }
  function choose(key: HoursPeriodKey): void {
    writer.clearFailure();
    changeDraft((was) => ({ ...was, periodKey: key }));
  }
  function save(): void {
    const sent = { periodKey, periodStart: period?.start, hours: Number(entry.text) };
    writer.run({
      send: (clientId) => saveEmployeeHours(linkId, employeeId, { ...sent, clientId }),
      isCurrent: (saved) => saved.hours === sent.hours && saved.period.start === sent.periodStart,
      onDone(saved) {
        onSaved(saved);
        // The other period's hours may have been typed while this one's were on their way.
        const { entries: typed } = (peekKept(hoursKey(employeeId)) as Draft | undefined) ?? draft;
        const entries = { ...typed, [periodKey]: storedEntry(saved.hours) };
        const next = typedPeriod({ entries });
        if (next) changeDraft((was) => ({ ...was, periodKey: next, entries }));
        else forgetKept(hoursKey(employeeId));
        invalidatePrefix(`er:${linkId}:emp:${employeeId}`);
      },
    });
  }

  const choices = (["last", "this"] as const).map((key) => ({
    key,
    label: hoursLabel(options, key, t),
  }));
  return (
    <>
      {/* If there is no room for all of it, the period matters more than the name. */}
      <ScrollView
        ref={choiceRef}
        onLayout={() => choiceRef.current?.scrollToEnd({ animated: false })}
        contentContainerStyle={{ gap: space.scale[isShort ? 4 : 8] }}
      >
        <Footnote>
          {[employeeName, frequencyText(payFrequency, t)].filter(Boolean).join(" · ")}
        </Footnote>
        <SectionLabel topGap={false}>{t("employer.hoursPeriodLabel")}</SectionLabel>
        <Segment options={choices} value={periodKey} onChange={choose} />
        <AppText variant="bodySmall" color="text2" center>
          {period && periodDates(period)}
        </AppText>
      </ScrollView>
      {/* With large text on a small phone, only what is above scrolls. */}
      <TypedHours text={entry.text} replaced={entry.isFresh ? null : period?.hours} />
      <Keypad
        bare
        variant="decimal"
        onKey={(key) => edit((was) => withKey(was, key))}
        onDelete={() => edit(withoutLastKey)}
      />
      {isShort ? <ErrorLine center text={writer.text()} /> : <ErrorNote text={writer.text()} />}
      <Button
        label={t("employer.hoursSave")}
        disabled={entry.text === ""}
        busy={writer.isBusy}
        onPress={save}
      />
    </>
  );
}

export function HoursSheet({
  visible,
  onClose,
  ...form
}: FormProps & { visible: boolean; onClose: () => void }) {
  const t = useT();
  const lang = useLang();
  const [saved, setSaved] = useState<SavedHours | null>(null);
  const title = t("employer.hoursTitle");
  const period = saved ? hoursLabel(form.options, saved.periodKey, t).toLocaleLowerCase(lang) : "";
  /** After one period has been saved, the form comes back if hours for the other one are still waiting. */
  function close(): void {
    if (saved && peekKept(hoursKey(form.options.employeeId))) setSaved(null);
    else onClose();
  }
  return (
    <BottomSheet
      visible={visible}
      onClose={close}
      onClosed={() => setSaved(null)}
      title={saved ? undefined : title}
      label={title}
    >
      {saved ? (
        <>
          <EmptyState
            icon="check"
            title={t("employer.hoursSavedTitle")}
            text={`${t("employer.hoursSavedAmount", { hours: saved.hours, period })} ${t("employer.hoursSavedBody")}`}
          />
          <Button label={t("employer.hoursDone")} onPress={close} />
        </>
      ) : (
        <HoursForm {...form} onSaved={setSaved} />
      )}
    </BottomSheet>
  );
}
