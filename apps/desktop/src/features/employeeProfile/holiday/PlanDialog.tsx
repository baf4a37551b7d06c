import { mayBePlannedTo } from "@quorvex/rules/holiday/holidayOfRow";
import { Button } from "@quorvex/ui/Button";
import { DateInput } from "@quorvex/ui/DateInput";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { useForm } from "@quorvex/ui/useForm.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { holidayAPI } from "../../../shared/api/services/hours.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { SaveFooter } from "../SaveFooter.tsx";
import { texts } from "../texts.ts";
import type { HolidayPlan } from "./holidayYear.ts";

interface Props {
  companyId: string;
  plan: HolidayPlan;
  onSaved: () => void;
  onClose: () => void;
}

/** Moves the last day of a planned holiday, or removes the plan. What was paid stays. */
export function PlanDialog({ companyId, plan, onSaved, onClose }: Props) {
  const t = useT(texts);
  const paidTo = formatDate(plan.paidTo);
  const form = useForm({ plannedTo: plan.plannedTo }, ({ plannedTo }) => ({
    plannedTo:
      !mayBePlannedTo(plannedTo, plan.paidTo) &&
      t("employeeProfile.holiday.plan.invalid", { paidTo }),
  }));
  const save = useAction(
    async (plannedTo: string | null) => {
      await holidayAPI.putPlan(companyId, plan.recordId, { plannedTo });
      onSaved();
      onClose();
    },
    { onError: "inline" },
  );
  return (
    <Dialog
      size="sm"
      title={t("employeeProfile.holiday.plan.title")}
      description={t("employeeProfile.holiday.plan.description", { paidTo })}
      onClose={onClose}
      busy={save.pending}
      isChanged="never"
      onSubmit={form.submit(({ plannedTo }) => save.attempt(plannedTo))}
      footer={
        <>
          <Button variant="danger" className="mr-auto" onClick={() => save.run(null)}>
            {t("employeeProfile.holiday.plan.remove")}
          </Button>
          <SaveFooter />
        </>
      }
    >
      <FormError>{save.error && serverErrorText(save.error, t)}</FormError>
      <DateInput
        required
        label={t("employeeProfile.holiday.plan.lastDay")}
        {...form.field("plannedTo")}
      />
    </Dialog>
  );
}
