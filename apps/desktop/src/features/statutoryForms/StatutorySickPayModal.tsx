import type { statutoryPayApi } from "@quorvex/contracts/api/statutoryPay";
import { toYmd, ukToday } from "@quorvex/rules/calendar/days";
import { digestOf } from "@quorvex/rules/editing/digest";
import { enteredAbsences } from "@quorvex/rules/statutory/sickInput";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { changedValues, hasChanges } from "@quorvex/ui/changedValues.ts";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { Plus, Thermometer } from "lucide-react";
import { useState } from "react";
import type { InputOf } from "../../shared/api/service.ts";
import { useRows } from "../../shared/editing/useRows.ts";
import { fullName } from "../../shared/formats/names.ts";
import { weekdaysOfRecord } from "../../shared/holiday/workingWeek.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { AbsenceCard, Weekdays } from "./AbsenceCard.tsx";
import { RecordFormFooter, type RecordFormProps } from "./RecordFormFooter.tsx";
import {
  ABSENCE_ROWS,
  absenceDraft,
  absenceProblem,
  type AbsenceToAdd,
  countedSickness,
  recordErrorText,
  type SickForm,
  sickBreakdown,
  sickRecordOf,
} from "./sickForm.ts";
import { sickWarningText } from "./sickWarningText.ts";
import { texts } from "./texts.ts";
import { useSickEarnings } from "./useSickEarnings.ts";

interface Props extends RecordFormProps<InputOf<typeof statutoryPayApi.sickPay>> {
  payrolls: SickForm["payrolls"];
  /** Added after the stored absences. */
  absencesToAdd?: readonly AbsenceToAdd[];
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
  const [openingPattern] = useState(() => weekdaysOfRecord(employee));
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
  const earnings = useSickEarnings({ employeeId: employee._id, absences, isChanged });
  const breakdown =
    pattern.length > 0
      ? sickBreakdown({ drafts: earnings.absences, pattern, payrolls, today: ukToday() })
      : null;

  function save() {
    setShowsProblems(true);
    if (pattern.length === 0 || absences.some(absenceProblem)) return undefined;
    const record = sickRecordOf(pattern, absences);
    return onSave({
      statutorySickPay: changedValues(record, sickRecordOf(openingPattern, stored)),
      loadedDigest: digestOf(enteredAbsences(employee.statutorySickPay)),
    });
  }

  return (
    <Dialog
      size="lg"
      icon={Thermometer}
      title={t("names.ssp")}
      description={fullName(employee)}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={() => (onUnchanged && !isChanged ? onUnchanged() : save())}
      footer={<RecordFormFooter {...props} kind="ssp" canEnd={stored.length > 0} />}
    >
      <FormError>
        {showsProblems && pattern.length === 0 ? t("sspModal.problems.pattern") : error}
      </FormError>
      <Weekdays label={t("sspModal.qualifyingDays")} value={pattern} onChange={setPattern} />
      {earnings.absences.map((absence, index) => (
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
      <Button size="sm" icon={Plus} className="self-start" onClick={list.add}>
        {t("sspModal.add")}
      </Button>
      {earnings.error && !error && (
        <Banner tone="warning">{recordErrorText(earnings.error, t)}</Banner>
      )}
      {breakdown?.warnings.map((code) => (
        <Banner key={code} tone="warning">
          {sickWarningText(code, t.language)}
        </Banner>
      ))}
      {extra}
    </Dialog>
  );
}
