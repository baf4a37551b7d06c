/*
 * A form field for one calendar day, picked in a bottom sheet. The box shows the formatted
 * `value`, and pressing it opens the sheet with a `DatePicker`. The chosen day is not kept here:
 * picking or clearing passes it to `onChange`, and the caller hands it back as `value`. The one
 * piece of local state is whether the sheet is open.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { useState } from "react";
import { useT } from "../i18n/language";
import { formatDate } from "../lib/format";
import { BottomSheet } from "./BottomSheet";
import { Button } from "./Button";
import { type Bounds, startingDate, yearsToOffer } from "./dateField/calendar";
import { DatePicker } from "./dateField/DatePicker";
import { PickerBox } from "./FieldParts";
import { Column, Row } from "./Stack";

/**
 * The props from `Bounds` are gathered by the rest parameter and go to the picker as they are, so
 * a new prop of the field's own must be named in the destructuring.
 */
interface DateFieldProps extends Bounds {
  label: string;
  /** "YYYY-MM-DD". */
  value: Day | null;
  /** Called with null when the field is cleared. */
  onChange: (day: Day | null) => void;
  /** "dob" is a date of birth. */
  kind?: "dob";
  error?: string;
  testID?: string;
}

export function DateField({
  label,
  value,
  onChange,
  kind,
  error,
  testID,
  ...bounds
}: DateFieldProps) {
  const t = useT();
  const [isOpen, setIsOpen] = useState(false);
  const today = ukToday();
  const isBirthDate = kind === "dob";
  const close = (): void => setIsOpen(false);

  // Picking a day and Clear both end here; Cancel closes without calling `onChange`.
  function commit(day: Day | null): void {
    onChange(day);
    close();
  }

  return (
    <>
      <PickerBox
        testID={testID}
        label={label}
        text={formatDate(value)}
        placeholder={t("common.selectDate")}
        icon="calendar"
        error={error}
        onPress={() => setIsOpen(true)}
      />
      <BottomSheet visible={isOpen} onClose={close} title={t("common.selectDate")}>
        <DatePicker
          start={startingDate(value, today, isBirthDate)}
          years={yearsToOffer(today, isBirthDate)}
          bounds={bounds}
          onPick={commit}
        />
        <Row>
          <Column fill>
            <Button variant="text" label={t("common.clear")} onPress={() => commit(null)} />
          </Column>
          <Column fill>
            <Button variant="text" label={t("common.cancel")} onPress={close} />
          </Column>
        </Row>
      </BottomSheet>
    </>
  );
}
