import { REASON_CODES } from "@quorvex/contracts/employee";
import { ukToday } from "@quorvex/rules/calendar/days";
import { validateLeavingDate } from "@quorvex/rules/employment/leavingDate";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormGrid } from "@quorvex/ui/Form";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { LogOut } from "lucide-react";
import type { ReactNode } from "react";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { fullName, type Named } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import type { LeavingValues } from "./applyContext.ts";
import { texts } from "./texts.ts";

interface Props {
  employee: Named & { _id: string; dateStarted?: string | null };
  initial?: LeavingValues;
  notice?: ReactNode;
  onMarked: () => void;
  onClose: () => void;
}

export function MarkAsLeaverModal({ employee, initial, notice, onMarked, onClose }: Props) {
  const t = useT(texts);
  const { dateStarted } = employee;
  const form = useForm(
    {
      dateOfLeaving: initial?.dateOfLeaving ?? "",
      reasonForLeaving: initial?.reasonForLeaving ?? "",
      paymentAfterLeaving: false,
    },
    ({ dateOfLeaving: date, reasonForLeaving: reason }) => {
      const check = validateLeavingDate({ date, reason, dateStarted, today: ukToday() });
      const start = formatDate(dateStarted);
      return { dateOfLeaving: !check.ok && t(`employees.leaver.errors.${check.code}`, { start }) };
    },
  );
  const mark = useAction(
    async () => {
      await employeesAPI.markAsLeaver(employee._id, form.values);
      toast.success(t("employees.leaver.success"));
      onMarked();
      onClose();
    },
    { fallback: t("employees.leaver.error") },
  );
  const hasDied = form.values.reasonForLeaving === "DTH";

  return (
    <Dialog
      icon={LogOut}
      title={t("employees.leaver.title", { name: fullName(employee) })}
      description={t("employees.leaver.description")}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(mark.attempt)}
      submitLabel={t("employees.leaver.confirm")}
    >
      {notice}
      <FormGrid>
        <DateInput
          label={t(hasDied ? "employees.leaver.dateOfDeath" : "employees.leaver.date")}
          required
          {...form.field("dateOfLeaving")}
        />
        <CustomSelect
          label={t("employees.leaver.reason")}
          options={REASON_CODES.map((value) => ({
            value,
            label: t(`leavingReasons.${value}`),
          }))}
          {...form.field("reasonForLeaving")}
        />
      </FormGrid>
      <Checkbox
        label={t("employees.leaver.paymentAfterLeaving")}
        hint={t("employees.leaver.paymentAfterLeavingHint")}
        {...form.flag("paymentAfterLeaving")}
      />
    </Dialog>
  );
}
