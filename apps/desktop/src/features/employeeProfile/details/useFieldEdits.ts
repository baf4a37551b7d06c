import { parseNumber } from "@quorvex/ui/parsing.ts";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { SectionProps } from "../profile.ts";
import { normaliseNino } from "@quorvex/rules/rti/nino";

export type EditableField =
  | "firstName"
  | "middleName"
  | "lastName"
  | "nicNumber"
  | "email"
  | "phone"
  | "city"
  | "postcode"
  | "department"
  | "taxCode"
  | "fixedSalary"
  | "hourlyPrice"
  | "hoursTotal";

/** In-place edits. A typed value shows at once, and the stored one replaces it when the server answers. */
export function useFieldEdits({ employee, patch }: SectionProps, reload: () => void) {
  const t = useT(texts);
  const [unsaved, setUnsaved] = useState<Partial<Record<EditableField, string>>>({});

  async function save(field: EditableField, typed: string): Promise<void> {
    const value = field === "nicNumber" ? normaliseNino(typed) : typed.trim();
    if (value === String(unsaved[field] ?? employee[field] ?? "")) return;
    if (field === "hourlyPrice" && !parseNumber(value, 2).ok) {
      toast.error(t("employeeProfile.toasts.rateInvalid"));
      return;
    }
    setUnsaved((current) => ({ ...current, [field]: value }));
    try {
      const { data, ignoredKeys } = await employeesAPI.update(employee._id, { [field]: value });
      // A cleared field is missing from the answer.
      patch({ [field]: undefined, ...data });
      if (ignoredKeys.includes(field)) toast.error(t("employeeProfile.toasts.updateFailed"));
      else toast.success(t("common.saved"));
    } catch (error) {
      toast.error(serverErrorText(error, t, t("employeeProfile.toasts.updateFailed")));
      reload();
    }
    setUnsaved((current) =>
      current[field] === value ? { ...current, [field]: undefined } : current,
    );
  }

  return { unsaved, save };
}
