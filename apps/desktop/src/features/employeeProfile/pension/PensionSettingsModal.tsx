/*
 * Edits an employee's workplace and occupational pension settings. The values at opening are kept
 * beside the form, and both are turned into request bodies by the same function, so that saving
 * can compare the two and send the differences. The same body also feeds the check of the rates,
 * which means that what is checked matches what would be sent. After a successful save the parent
 * is told first, then the message is shown.
 */
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import { NumberInput } from "@quorvex/ui/NumberInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { PensionRateInput } from "../../../shared/components/PensionRateInput.tsx";
import { fullName } from "../../../shared/formats/names.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { type ProfileEmployee, showSaved } from "../profile.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import {
  DEFAULT_EMPLOYEE_RATE,
  DEFAULT_EMPLOYER_RATE,
  ratesFor,
} from "@quorvex/rules/pensions/pensionRates";
import { PiggyBank } from "lucide-react";
import { useState } from "react";

interface Props {
  employee: ProfileEmployee;
  onSaved: () => void;
  onClose: () => void;
}

/**
 * A rate is null while its field is empty.
 */
interface Settings {
  isMember: boolean;
  employeeRate: number | null;
  employerRate: number | null;
  relief: (typeof RELIEFS)[number];
  hasOccupational: boolean;
  occupationalRate: number | null;
}

const SETTINGS = "employeeProfile.pension.settings";
/**
 * "company" stands for an employee without a relief method of their own. The form needs a value
 * for it, while the request carries an empty text.
 */
const RELIEFS = ["company", "net_pay", "relief_at_source"] as const;

/**
 * Turns form values into the shape that the server gets. An empty rate becomes an empty text, and
 * an occupational pension that is off has the rate 0, whatever the form still holds. With the box
 * off and 3 in the form, the body has "passive" and 0.
 */
function bodyOf({
  isMember,
  employeeRate,
  employerRate,
  relief,
  hasOccupational,
  occupationalRate,
}: Settings) {
  return {
    workplacePension: {
      status: isMember ? "opt-in" : "opt-out",
      employeeRate: employeeRate ?? "",
      employerRate: employerRate ?? "",
      reliefMethod: relief === "company" ? "" : relief,
    },
    occupationalPension: {
      status: hasOccupational ? "active" : "passive",
      employerRate: hasOccupational ? (occupationalRate ?? "") : 0,
    },
  } as const;
}

/**
 * Both sides go through bodyOf, so values are compared as they would be sent. If only the employee
 * rate goes from 5 to 6, the workplace part holds just that rate, plus the status where none was
 * decided before.
 */
function changesOf(values: Settings, opening: Settings, wasDecided: boolean) {
  const [body, before] = [bodyOf(values), bodyOf(opening)];
  const { status } = body.workplacePension;
  return {
    workplacePension: {
      ...changedValues(body.workplacePension, before.workplacePension),
      // Whoever saves the dialog has seen that the box isn't ticked.
      ...(!wasDecided && { status }),
    },
    // While it is off, the form hides the stored rate.
    occupationalPension: changedValues(body.occupationalPension, before.occupationalPension, [
      ["status", "employerRate"],
    ]),
  };
}

export function PensionSettingsModal({ employee, onSaved, onClose }: Props) {
  const t = useT(texts);
  // Fixed when the dialog opens. If the employee prop changes while it is open, edits are still
  // compared with what the user first saw. Missing rates start at the defaults here too, so
  // leaving them alone doesn't count as a change.
  const [opening] = useState<Settings>({
    isMember: employee.workplacePension === "opt-in",
    employeeRate: employee.employeeRate ?? DEFAULT_EMPLOYEE_RATE,
    employerRate: employee.employerRate ?? DEFAULT_EMPLOYER_RATE,
    relief: employee.pensionReliefMethod || "company",
    hasOccupational: employee.occupationalPension?.status === true,
    occupationalRate: employee.occupationalPension?.employerRate ?? 0,
  });
  // False when the employee has no workplace pension status yet. The unticked box looks the same
  // as for "opt-out", so the form values alone can't tell the two apart.
  const [wasDecided] = useState(Boolean(employee.workplacePension));
  const form = useForm(opening, (values) => {
    const { status, employeeRate: ee, employerRate: er } = bodyOf(values).workplacePension;
    const rates = ratesFor({ status, ee, er, cur: employee });
    // ratesFor gives one error without a field, so the field is chosen here. An employer rate of
    // 120 puts the message under the employer rate; with 100 or less it goes under the employee
    // rate.
    const field = (values.employerRate ?? 0) > 100 ? "employerRate" : "employeeRate";
    return "error" in rates ? { [field]: t(`${SETTINGS}.errors.${rates.error}`) } : {};
  });
  const save = useAction(
    async (values: Settings) => {
      // If this fails, neither line below runs: the parent isn't told of a save, and onClose isn't
      // handed on.
      await employeesAPI.updatePensionSettings(
        employee._id,
        changesOf(values, opening, wasDecided),
      );
      onSaved();
      await showSaved(t("employeeProfile.toasts.pensionSettingsSaved"), onClose);
    },
    { fallback: t("employeeProfile.toasts.pensionSettingsSaveFailed") },
  );

  // The occupational rate can be seen only while its box is ticked, which is why bodyOf sets the
  // rate for the unticked case itself.
  return (
    <Dialog
      icon={PiggyBank}
      title={t(`${SETTINGS}.title`)}
      description={fullName(employee)}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(save.attempt)}
      footer={<SaveFooter />}
    >
      <FormSection title={t(`${SETTINGS}.workplace`)}>
        <Checkbox label={t(`${SETTINGS}.isMember`)} {...form.flag("isMember")} />
        <FormGrid>
          <PensionRateInput
            isEmployeeRate
            label={t(`${SETTINGS}.employeeRate`)}
            {...form.field("employeeRate")}
          />
          <PensionRateInput label={t(`${SETTINGS}.employerRate`)} {...form.field("employerRate")} />
          <CustomSelect
            className="col-span-full"
            label={t(`${SETTINGS}.relief`)}
            options={RELIEFS.map((value) => ({ value, label: t(`${SETTINGS}.reliefs.${value}`) }))}
            {...form.field("relief")}
          />
        </FormGrid>
      </FormSection>
      <FormSection title={t(`${SETTINGS}.occupational`)}>
        <Checkbox
          label={t(`${SETTINGS}.hasOccupational`)}
          hint={t(`${SETTINGS}.occupationalHint`)}
          {...form.flag("hasOccupational")}
        />
        {form.values.hasOccupational && (
          <FormGrid>
            <NumberInput
              suffix="%"
              label={t(`${SETTINGS}.occupationalRate`)}
              {...form.field("occupationalRate")}
            />
          </FormGrid>
        )}
      </FormSection>
    </Dialog>
  );
}
