import { ukToday } from "@quorvex/rules/calendar/days";
import { STAT_KEYS, STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { Banner } from "@quorvex/ui/Banner";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { saveList } from "../../../shared/editing/saveList.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type DialogProps, type Profile, type ProfileEmployee, showSaved } from "../profile.ts";
import type { LeaveFields } from "@quorvex/contracts/api/statutoryPay";
import type { PartnerDetails, StatutoryLeaveType } from "@quorvex/contracts/employee";
import { TriangleAlert } from "lucide-react";
import { recordErrorText } from "../../statutoryForms/sickForm.ts";
import { StatutoryMaternityPayModal } from "../../statutoryForms/StatutoryMaternityPayModal.tsx";
import type { StatutoryKind } from "../../statutoryForms/StatutoryPayInfoDialog.tsx";
import { StatutorySickPayModal } from "../../statutoryForms/StatutorySickPayModal.tsx";
import { texts as formTexts } from "../../statutoryForms/texts.ts";
import { texts } from "../texts.ts";
import { StatutoryLeaveModal } from "./StatutoryLeaveModal.tsx";
import { comingStart, isRunning } from "./statutoryState.ts";

type Saving = Promise<{ data: Partial<ProfileEmployee> }>;

const SAVE_LEAVE: Record<
  StatutoryLeaveType,
  (id: string, record: LeaveFields, partner?: PartnerDetails) => Saving
> = {
  smp: (id, statutoryMaternityPay) =>
    employeesAPI.updateStatutoryMaternityPay(id, { statutoryMaternityPay }),
  sap: (id, statutoryAdoptionPay) =>
    employeesAPI.updateStatutoryAdoptionPay(id, { statutoryAdoptionPay }),
  spp: (id, statutoryPaternityPay) =>
    employeesAPI.updateStatutoryPaternityPay(id, { statutoryPaternityPay }),
  sncp: (id, statutoryNeonatalCarePay) =>
    employeesAPI.updateStatutoryNeonatalCarePay(id, { statutoryNeonatalCarePay }),
  spbp: (id, statutoryParentalBereavementPay) =>
    employeesAPI.updateStatutoryParentalBereavementPay(id, { statutoryParentalBereavementPay }),
  shpp: (id, sharedParentalPay, partnerDetails) =>
    employeesAPI.updatePartnerDetails(id, { sharedParentalPay, partnerDetails }),
};

/** Sick pay ends where a leave begins that replaces the salary. Any other leave isn't due for a week with sick pay. */
function LeaveToCome({ employee }: Pick<DialogProps, "employee">) {
  const t = useT(texts);
  const today = ukToday();
  const leave = STAT_KEYS.find(
    (type) => isRunning(employee, type, today) && comingStart(employee, type, today),
  );
  if (!leave) return null;
  const { replacesSalary } = STAT_TYPES[leave];
  return (
    <Banner tone={replacesSalary ? "info" : "warning"}>
      {t(`employeeProfile.configure.${replacesSalary ? "sickPayEnds" : "leaveToCome"}`, {
        leave: t(`employeeProfile.configure.cards.${leave}`),
        date: formatDate(comingStart(employee, leave, today)),
      })}
    </Banner>
  );
}

export interface StatutoryDialogProps extends DialogProps {
  kind: StatutoryKind;
  payrolls: Profile["payrolls"];
  onEnded: () => void;
}

/** One payment's form, with its save and the display of a refusal. */
export function StatutoryDialog({ kind, patch, payrolls, ...form }: StatutoryDialogProps) {
  const t = useT(texts);
  const { _id: id } = form.employee;
  const save = useAction(
    async (send: () => Saving) => {
      patch((await send()).data);
      await showSaved(
        t(`employeeProfile.toasts.${kind === "shpp" ? "partnerDetails" : kind}Saved`),
        form.onClose,
      );
    },
    // The partner's form shows a refusal under its field, beside the toast.
    kind === "shpp" ? { fallback: t("statutoryHmrc.saveFailed") } : { onError: "inline" },
  );

  async function readNewerAbsences() {
    const { data } = await employeesAPI.getById(id);
    patch({ statutorySickPay: data.employee.statutorySickPay });
  }

  function dialog() {
    if (kind === "ssp") {
      return (
        <StatutorySickPayModal
          {...form}
          payrolls={payrolls}
          extra={<LeaveToCome employee={form.employee} />}
          onSave={(body) =>
            save.attempt(() =>
              saveList(() => employeesAPI.updateStatutorySickPay(id, body), readNewerAbsences),
            )
          }
        />
      );
    }
    const onSave = (record: LeaveFields, partner?: PartnerDetails) =>
      save.attempt(() => SAVE_LEAVE[kind](id, record, partner));
    if (kind === "smp") return <StatutoryMaternityPayModal {...form} onSave={onSave} />;
    return <StatutoryLeaveModal {...form} type={kind} failure={save.error} onSave={onSave} />;
  }

  return (
    <>
      {dialog()}
      {save.error && kind !== "shpp" && (
        <Dialog
          topmost
          size="sm"
          tone="danger"
          icon={TriangleAlert}
          title={t("statutoryHmrc.saveFailed")}
          description={recordErrorText(save.error, formTexts[t.language])}
          onClose={save.clearError}
          footer={<DialogCancel>{t("common.back")}</DialogCancel>}
        />
      )}
    </>
  );
}
