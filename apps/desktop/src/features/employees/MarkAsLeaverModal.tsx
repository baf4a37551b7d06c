/*
 * Collects the leaving date, the reason and whether a payment follows, then marks the employee as
 * a leaver on the server. The form checks its values first, then `maySave` may still stop the
 * save, and only after the request has succeeded are the callbacks run. The fields can be filled
 * in beforehand, and a notice can be put above them, by whoever opens the dialog.
 */
import type { EmployeeView } from "@quorvex/contracts/api/employees";
import { REASON_CODES } from "@quorvex/contracts/employee";
import { addDays, ukToday } from "@quorvex/rules/calendar/days";
import { validateLeavingDate } from "@quorvex/rules/employment/leavingDate";
import { Banner } from "@quorvex/ui/Banner";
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
import { useTeamMembership } from "../employeeForms/edit/useIsTeamMember.ts";
import type { LeavingValues } from "./applyContext.ts";
import { texts } from "./texts.ts";

/** HMRC takes any leaving date that has passed, and it can't be changed afterwards. */
const LONG_AGO_DAYS = 90;

interface Props {
  employee: Named & Pick<EmployeeView, "_id" | "role" | "dateStarted">;
  /**
   * Either value may be missing; the field then starts empty.
   */
  initial?: LeavingValues;
  notice?: ReactNode;
  /** Asked right before the save; false keeps the form open. */
  maySave?: () => Promise<boolean>;
  onMarked: () => void;
  onClose: () => void;
}

export function MarkAsLeaverModal({
  employee,
  initial,
  notice,
  onMarked,
  onClose,
  ...props
}: Props) {
  const t = useT(texts);
  const { dateStarted } = employee;
  // The payment box always starts unticked, as `LeavingValues` has no value for it.
  const form = useForm(
    {
      dateOfLeaving: initial?.dateOfLeaving ?? "",
      reasonForLeaving: initial?.reasonForLeaving ?? "",
      paymentAfterLeaving: false,
    },
    ({ dateOfLeaving: date, reasonForLeaving: reason }) => {
      // The reason and the start date go into the check along with the date, and today is the UK's
      // day, whatever the time zone of the computer.
      const check = validateLeavingDate({ date, reason, dateStarted, today: ukToday() });
      const start = formatDate(dateStarted);
      // A passing check gives `false`, which stands for no error. Any failure is shown at the date
      // field, with its text picked by the code and the start date filled in.
      return { dateOfLeaving: !check.ok && t(`employees.leaver.errors.${check.code}`, { start }) };
    },
  );
  const mark = useAction(
    async () => {
      // Only an explicit `false` stops here. Without a `maySave` the call yields undefined and the
      // save goes ahead.
      if ((await props.maySave?.()) === false) return;
      await employeesAPI.markAsLeaver(employee._id, form.values);
      toast.success(t("employees.leaver.success"));
      // Reached only after the server has accepted the change; a rejected request skips the toast
      // and both callbacks, so the typed values aren't lost by a close.
      onMarked();
      onClose();
    },
    { fallback: t("employees.leaver.error") },
  );
  // Compared with `true` so that any other answer, such as one not known yet, shows no warning.
  const isInTeam = useTeamMembership(employee) === true;
  const { dateOfLeaving, reasonForLeaving } = form.values;
  // Changes only the label of the date field; the date is still sent as `dateOfLeaving`.
  const hasDied = reasonForLeaving === "DTH";
  // Dates are compared as strings, which needs the year first and padded months and days. A date
  // exactly 90 days back gives no hint, one 91 days back does. It is a hint beside the field and
  // doesn't block the save.
  const isLongAgo = dateOfLeaving !== "" && dateOfLeaving < addDays(ukToday(), -LONG_AGO_DAYS);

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
      {isInTeam && (
        <Banner tone="warning">{t("employees.leaver.inTeam", { name: fullName(employee) })}</Banner>
      )}
      <FormGrid>
        <DateInput
          label={t(hasDied ? "employees.leaver.dateOfDeath" : "employees.leaver.date")}
          required
          hint={isLongAgo && t("employees.leaver.longAgo")}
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
