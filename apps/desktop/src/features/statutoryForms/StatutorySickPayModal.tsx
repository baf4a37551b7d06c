import type { SickPayInput, statutoryPayApi } from "@quorvex/contracts/api/statutoryPay";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { toYmd, ukToday } from "@quorvex/rules/calendar/days";
import { patternOf } from "@quorvex/rules/calendar/workingDays";
import { digestOf } from "@quorvex/rules/editing/digest";
import { enteredAbsences } from "@quorvex/rules/statutory/sickInput";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { changedValues, hasChanges } from "@quorvex/ui/changedValues.ts";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { Plus, Thermometer } from "lucide-react";
import { useMemo, useState } from "react";
import type { InputOf } from "../../shared/api/service.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { useRows } from "../../shared/editing/useRows.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { AbsenceCard, Weekdays } from "./AbsenceCard.tsx";
import { RecordFormFooter, type RecordFormProps } from "./RecordFormFooter.tsx";
import {
  ABSENCE_ROWS,
  absenceDraft,
  absenceProblem,
  countedSickness,
  recordErrorText,
  type SickForm,
  sickBreakdown,
  sickRecordOf,
} from "./sickForm.ts";
import { sickWarningText } from "./sickWarningText.ts";
import { texts } from "./texts.ts";

interface Props extends RecordFormProps<InputOf<typeof statutoryPayApi.sickPay>> {
  payrolls: SickForm["payrolls"];
  /** Added after the stored absences. */
  absencesToAdd?: readonly DayRange[];
}

export function StatutorySickPayModal({
  onSave,
  onUnchanged,
  error,
  extra,
  payrolls,
  absencesToAdd = [],
  ...props
}: Props) {
  const t = useT(texts);
  const { employee, onClose } = props;
  // A save of any absence also stores the last days that a leave has set.
  const counted = countedSickness(employee, ukToday())?.absences;
  const stored = (employee.statutorySickPay?.absences ?? []).map((absence, key) =>
    absenceDraft(key, { ...absence, end: toYmd(counted?.[key]?.end) }),
  );
  const [openingPattern] = useState(() => [...patternOf(employee)]);
  const [pattern, setPattern] = useState(openingPattern);
  const list = useRows(
    stored,
    ABSENCE_ROWS,
    absencesToAdd.map((absence, index) => absenceDraft(stored.length + index, absence)),
  );
  const absences = list.rows;
  const isChanged = hasChanges(
    sickRecordOf(pattern, absences),
    sickRecordOf(openingPattern, list.opening),
  );
  const [showsProblems, setShowsProblems] = useState(false);
  const breakdown = useMemo(
    () => sickBreakdown({ drafts: absences, pattern, payrolls, today: ukToday() }),
    [absences, pattern, payrolls],
  );

  const preview = useAction(
    async (statutorySickPay: SickPayInput) => {
      const { data } = await employeesAPI.previewStatutorySickPay(employee._id, {
        statutorySickPay,
      });
      const aweOf = (start: Day) =>
        data.statutorySickPay?.absences?.find((absence) => absence.start === start)?.awe;
      list.setRows((current) =>
        current.map((absence) => ({ ...absence, awe: aweOf(absence.start) ?? absence.awe })),
      );
    },
    { onError: "inline" },
  );

  function whenValid(send: (record: SickPayInput) => unknown) {
    setShowsProblems(true);
    preview.clearError();
    return pattern.length === 0 || absences.some(absenceProblem)
      ? undefined
      : send(sickRecordOf(pattern, absences));
  }

  const save = (record: SickPayInput) =>
    onSave({
      statutorySickPay: changedValues(record, sickRecordOf(openingPattern, stored)),
      loadedDigest: digestOf(enteredAbsences(employee.statutorySickPay)),
    });

  return (
    <Dialog
      size="lg"
      icon={Thermometer}
      title={t("names.ssp")}
      description={fullName(employee)}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={() => (onUnchanged && !isChanged ? onUnchanged() : whenValid(save))}
      footer={<RecordFormFooter {...props} kind="ssp" canEnd={stored.length > 0} />}
    >
      <FormError>
        {showsProblems && pattern.length === 0
          ? t("sspModal.problems.pattern")
          : recordErrorText(preview.error, t) || error}
      </FormError>
      <Weekdays label={t("sspModal.qualifyingDays")} value={pattern} onChange={setPattern} />
      {absences.map((absence, index) => (
        <AbsenceCard
          key={absence.key}
          absence={absence}
          number={index + 1}
          figures={breakdown?.absences[index]}
          showsProblems={showsProblems}
          onChange={(patch) => list.change(absence.key, patch)}
          onRemove={() => list.remove(absence.key)}
        />
      ))}
      <div className="flex flex-wrap gap-2">
        <Button size="sm" icon={Plus} onClick={list.add}>
          {t("sspModal.add")}
        </Button>
        <Button
          size="sm"
          disabled={absences.length === 0}
          onClick={() => whenValid(preview.attempt)}
        >
          {t("sspModal.calculate")}
        </Button>
      </div>
      {breakdown?.warnings.map((code) => (
        <Banner key={code} tone="warning">
          {sickWarningText(code, t.language)}
        </Banner>
      ))}
      {extra}
    </Dialog>
  );
}
