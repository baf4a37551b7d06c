import { Dialog } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { useForm } from "@quorvex/ui/useForm.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { Weekdays } from "../../statutoryForms/AbsenceCard.tsx";
import type { DialogProps } from "../profile.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import { texts } from "../texts.ts";

interface Props extends DialogProps {
  ticked: number[];
  onSaved: () => void;
}

export function WeekdaysDialog({ employee, patch, ticked, onSaved, onClose }: Props) {
  const t = useT(texts);
  const form = useForm({ weekdays: ticked }, ({ weekdays }) => ({
    weekdays: weekdays.length === 0 && t("employeeProfile.holiday.weekdays.missing"),
  }));
  const { error, ...weekdays } = form.field("weekdays");
  const save = useAction(
    async (qualifyingDays: number[]) => {
      const { data } = await employeesAPI.updateStatutorySickPay(employee._id, {
        statutorySickPay: { qualifyingDays },
      });
      patch(data);
      onSaved();
      onClose();
    },
    { onError: "inline" },
  );
  return (
    <Dialog
      size="sm"
      title={t("employeeProfile.holiday.weekdays.title")}
      description={t("employeeProfile.holiday.weekdays.description")}
      onClose={onClose}
      isChanged="never"
      onSubmit={form.submit((values) => save.attempt(values.weekdays))}
      footer={<SaveFooter />}
    >
      <FormError>{error ?? (save.error && serverErrorText(save.error, t))}</FormError>
      <Weekdays label={t("employeeProfile.holiday.weekdays.title")} {...weekdays} />
    </Dialog>
  );
}
