import { Banner } from "@quorvex/ui/Banner";
import { FormSection } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { BriefcaseBusiness, User } from "lucide-react";
import { useT } from "../../../shared/i18n/language.tsx";
import type { EmployeeFormState } from "../form/useEmployeeForm.ts";
import { texts } from "../texts.ts";

const ROLES = [
  { role: "standard", icon: User },
  { role: "accountingManager", icon: BriefcaseBusiness },
] as const;

type Props = {
  form: EmployeeFormState;
  wizard: "createEmployeeModal" | "editEmployeeModal";
  /** A team member's own record must stay an accounting manager. */
  isTeamMember?: boolean;
};

export function RoleStep({ form, wizard, isTeamMember = false }: Props) {
  const t = useT(texts);
  return (
    <FormSection
      title={t(`${wizard}.roleSelection.title`)}
      description={t(`${wizard}.roleSelection.description`)}
    >
      {isTeamMember && (
        <Banner tone="warning">{t("editEmployeeModal.roleSelection.downgradeWarning")}</Banner>
      )}
      <RadioGroup
        {...form.field("role")}
        hideLabel
        layout="cards"
        options={ROLES.map(({ role, icon }) => ({
          value: role,
          icon,
          label: t(`${wizard}.roleSelection.${role}.title`),
          badge: t(`createEmployeeModal.roleSelection.${role}.badge`),
          description: t(`${wizard}.roleSelection.${role}.description`),
          disabled: isTeamMember && role === "standard",
        }))}
      />
      {wizard === "createEmployeeModal" && (
        <Banner tone="info">{t("createEmployeeModal.roleSelection.changeWarning")}</Banner>
      )}
    </FormSection>
  );
}
