import type { LeaveFields } from "@quorvex/contracts/api/statutoryPay";
import type { Day } from "@quorvex/contracts/payPeriod";
import { daysBetween, toYmd } from "@quorvex/rules/calendar/days";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { Banner } from "@quorvex/ui/Banner";
import { DateInput } from "@quorvex/ui/DateInput";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError, FormGrid } from "@quorvex/ui/Form";
import { NumberInput } from "@quorvex/ui/NumberInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { Baby } from "lucide-react";
import { useState } from "react";
import { fullName } from "../../shared/formats/names.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { type FormEmployee, RecordFormFooter, type RecordFormProps } from "./RecordFormFooter.tsx";
import { leaveChanges } from "./leaveChanges.ts";
import { ShortServiceBanner } from "./ShortServiceBanner.tsx";
import { texts } from "./texts.ts";
import { useLeaveEdits } from "./useLeaveEdits.ts";
import { WeeklyEarningsInput } from "./WeeklyEarningsInput.tsx";

const { maxWeeks } = STAT_TYPES.smp;

/** Whole weeks from the first day to the last; null while the dates give none. */
function weeksBetween(startDate: Day, endDate: Day): number | null {
  if (!startDate || !endDate || endDate < startDate) return null;
  return Math.min(maxWeeks, Math.floor((daysBetween(startDate, endDate) + 1) / 7)) || null;
}

function formOf({ statutoryMaternityPay: stored }: FormEmployee) {
  return {
    relevantDate: stored?.relevantDate ?? "",
    startDate: toYmd(stored?.startDate) ?? "",
    endDate: toYmd(stored?.endDate) ?? "",
    totalWeeks: (stored?.totalWeeks || maxWeeks) as number | null,
    manualAwe: stored?.manualAwe ?? null,
    paidBefore: stored?.paidBefore ?? "",
  };
}

function fieldsOf(form: ReturnType<typeof formOf>) {
  return {
    ...form,
    status: true,
    endDate: form.endDate || null,
    paidBefore: form.paidBefore || null,
  };
}

export function StatutoryMaternityPayModal({
  onSave,
  error,
  extra,
  ...props
}: RecordFormProps<LeaveFields>) {
  const t = useT(texts);
  const { employee, onClose } = props;
  // As the form opened: a reload of the profile must not make the untouched fields look changed.
  const [stored] = useState(employee.statutoryMaternityPay);
  const [opening] = useState(() => formOf(employee));
  const form = useForm(opening, ({ relevantDate, startDate, endDate, totalWeeks }) => ({
    relevantDate: !relevantDate && t("smpModal.problems.relevantDate"),
    startDate: !startDate && t("smpModal.problems.startDate"),
    endDate: endDate !== "" && endDate < startDate && t("sspModal.problems.order"),
    totalWeeks:
      (!totalWeeks || totalWeeks > maxWeeks) &&
      t("smpModal.problems.totalWeeks", { max: maxWeeks }),
  }));

  const edits = useLeaveEdits({ form, weeksBetween, fullWeeks: maxWeeks });

  const save = form.submit((values) =>
    onSave(leaveChanges(fieldsOf(values), fieldsOf(opening), stored)),
  );
  return (
    <Dialog
      size="lg"
      icon={Baby}
      title={t("names.smp")}
      description={fullName(employee)}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={save}
      footer={<RecordFormFooter {...props} kind="smp" canEnd={stored?.status === true} />}
    >
      <FormError>{error}</FormError>
      <FormGrid columns={3}>
        <DateInput
          required
          label={t("smpModal.relevantDate")}
          hint={t("smpModal.relevantDateHint")}
          {...form.field("relevantDate")}
          onChange={edits.setRelevantDate}
        />
        <DateInput
          required
          label={t("smpModal.startDate")}
          {...form.field("startDate")}
          onChange={(day) => edits.setDate("startDate", day)}
        />
        <DateInput
          label={t("smpModal.endDate")}
          hint={t("smpModal.endDateHint")}
          {...form.field("endDate")}
          onChange={(day) => edits.setDate("endDate", day)}
        />
        <NumberInput
          label={t("smpModal.totalWeeks")}
          decimals={0}
          readOnly={form.values.endDate !== ""}
          {...form.field("totalWeeks")}
          onChange={edits.setWeeks}
        />
        <WeeklyEarningsInput
          label={t("awe")}
          hint={t("smpModal.manualAweHint")}
          placeholder={stored?.awe?.pounds?.toFixed(2)}
          {...form.field("manualAwe")}
        />
        <DateInput
          label={t("smpModal.paidBefore")}
          hint={t("smpModal.paidBeforeHint")}
          {...form.field("paidBefore")}
        />
      </FormGrid>
      <ShortServiceBanner type="smp" record={fieldsOf(form.values)} employee={employee} />
      {stored?.awePending && <Banner tone="warning">{t("smpModal.awePending")}</Banner>}
      {extra}
    </Dialog>
  );
}
