/*
 * Lets the user choose a date in three steps, with a row of tabs to go back or skip ahead.
 * `DatePicker` keeps a working date that starts from `start`; each of the first two picks changes
 * one part of it and moves to the next step. The caller hears nothing until a year is pressed,
 * when `YearStep` joins that year to the working day and month and passes the result to `onPick`.
 * `PickerGrid` draws the cells of all three steps.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { Fragment, useRef, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useIsSettled } from "../../hooks/useIsSettled";
import { useT } from "../../i18n/language";
import { useTheme } from "../../theme/ThemeProvider";
import { AppText } from "../AppText";
import { GradientBackground } from "../GradientBackground";
import { Row } from "../Stack";
import { Touchable } from "../Touchable";
import { type Bounds, canPick, monthHasDay, toDay, type WorkingDate } from "./calendar";
import { PickerGrid } from "./PickerGrid";

/**
 * The order here is the order of the tabs, and `Step` is derived from it.
 */
const STEPS = ["day", "month", "year"] as const;
type Step = (typeof STEPS)[number];

const CAPTIONS = {
  day: "common.chooseDay",
  month: "common.chooseMonth",
  year: "common.chooseYear",
} as const;
const YEAR_COLUMNS = 4;
/**
 * Used both as the list's height limit and to centre the selected year, so the two can't drift
 * apart.
 */
const YEARS_HEIGHT = 232;

/**
 * Counts from 1: `upTo(3)` gives [1, 2, 3].
 */
const upTo = (last: number): number[] => Array.from({ length: last }, (_, index) => index + 1);

function StepChip({
  label,
  isCurrent,
  onPress,
}: {
  label: string;
  isCurrent: boolean;
  onPress: () => void;
}) {
  // `aria-selected` is passed directly because `Touchable` turns `selected` into `aria-pressed` on
  // the web, which doesn't belong on a tab.
  const { size, radius, colors, border } = useTheme();
  return (
    <Touchable
      role="tab"
      aria-selected={isCurrent}
      onPress={onPress}
      style={[
        { flex: 1, minHeight: size.touch, justifyContent: "center", borderRadius: radius.chip },
        isCurrent
          ? { backgroundColor: colors.bm }
          : { backgroundColor: colors.bg, borderWidth: border.hairline, borderColor: colors.line },
      ]}
    >
      {isCurrent && <GradientBackground radius={radius.chip} style={[StyleSheet.absoluteFill]} />}
      <AppText variant="chip" color={isCurrent ? "onAccent" : "text1"} lines={1} center tabular>
        {label}
      </AppText>
    </Touchable>
  );
}

interface DatePickerProps {
  /**
   * Read once, on mount, as the first working date; a later change of this prop doesn't move an
   * open picker.
   */
  start: WorkingDate;
  years: readonly number[];
  bounds: Bounds;
  onPick: (day: Day) => void;
}

function YearStep({ start: date, years, bounds, onPick }: DatePickerProps) {
  const { scale } = useTheme().space;
  const scroller = useRef<ScrollView>(null);
  // A cell plus the padding above and below it in `PickerGrid`. It has to match that layout, or
  // the scroll position below is off.
  const rowHeight = scale[48] + 2 * scale[4];
  // A year that isn't in `years` has index -1 and so row -1, which ends up as a scroll position of
  // 0.
  const selectedRow = Math.floor(years.indexOf(date.year) / YEAR_COLUMNS);
  // Puts the selected row in the middle of the list. With rows of 56, the year at index 21 is in
  // row 5: 5 * 56 - (232 - 56) / 2 = 192. Near the top the result would be negative, so it stops
  // at 0.
  const y = Math.max(0, selectedRow * rowHeight - (YEARS_HEIGHT - rowHeight) / 2);
  // Scrolling waits for `onContentSizeChange`, since the list can't scroll to a row before its
  // content has a height. The side padding makes up for the grid's negative margin.
  return (
    <ScrollView
      ref={scroller}
      tabIndex={0}
      style={{ maxHeight: YEARS_HEIGHT }}
      contentContainerStyle={{ paddingHorizontal: scale[4] }}
      onContentSizeChange={() => scroller.current?.scrollTo({ y, animated: false })}
    >
      <PickerGrid
        values={years}
        columns={YEAR_COLUMNS}
        cellHeight={scale[48]}
        selected={date.year}
        isEnabled={(year) => canPick({ ...date, year }, bounds)}
        onPick={(year) => onPick(toDay({ ...date, year }))}
      />
    </ScrollView>
  );
}

/** Day, then month, then year. Picking the year commits the date. */
export function DatePicker(props: DatePickerProps) {
  const { size, space } = useTheme();
  const t = useT();
  const [date, setDate] = useState(props.start);
  const [step, setStep] = useState<Step>("day");
  const isSettled = useIsSettled(step);
  // Months count from 1 and the array of names from 0. A missing name gives an empty label.
  const monthName = (month: number): string => t("common.monthsShort")[month - 1] ?? "";
  const labels = { day: String(date.day), month: monthName(date.month), year: String(date.year) };

  // Changes the working date and the step together, without telling the caller.
  function advance(change: Partial<WorkingDate>, next: Step): void {
    setDate({ ...date, ...change });
    setStep(next);
  }

  // The day grid offers all 31 days because the month comes later; the month grid then disables
  // months that lack the chosen day. While `isSettled` is false the grids take no presses, but the
  // tabs still do. `YearStep` gets the working date in place of the original `start`.
  return (
    <>
      <Row role="tablist" gap={6}>
        {STEPS.map((one, index) => (
          <Fragment key={one}>
            {index > 0 && (
              <AppText aria-hidden color="text2">
                ·
              </AppText>
            )}
            <StepChip label={labels[one]} isCurrent={one === step} onPress={() => setStep(one)} />
          </Fragment>
        ))}
      </Row>
      <AppText aria-live="polite" variant="sectionLabel" color="text2">
        {t(CAPTIONS[step])}
      </AppText>
      <View style={{ flexShrink: 1, pointerEvents: isSettled ? "auto" : "none" }}>
        {step === "year" ? (
          <YearStep {...props} start={date} />
        ) : (
          <ScrollView contentContainerStyle={{ paddingHorizontal: space.scale[4] }}>
            {step === "day" ? (
              <PickerGrid
                key={step}
                values={upTo(31)}
                columns={7}
                cellHeight={size.touch}
                selected={date.day}
                onPick={(day) => advance({ day }, "month")}
              />
            ) : (
              <PickerGrid
                key={step}
                values={upTo(12)}
                columns={3}
                cellHeight={space.scale[48]}
                selected={date.month}
                labelOf={monthName}
                isEnabled={(month) => monthHasDay(month, date.day)}
                onPick={(month) => advance({ month }, "year")}
              />
            )}
          </ScrollView>
        )}
      </View>
    </>
  );
}
