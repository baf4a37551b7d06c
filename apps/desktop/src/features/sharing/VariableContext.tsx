/*
 * Offers two dependent choices, a company and then one of its employees, and reports both ids
 * together through `onChange`. The parent holds the ids, and an empty one stands for the shared
 * item's own details. Choosing a company clears the employee, because the list of employees
 * belongs to one company.
 */
import { idText } from "@quorvex/rules/rti/fieldText";
import { Combobox } from "@quorvex/ui/Combobox";
import { FormGrid } from "@quorvex/ui/Form";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { employeeOptions } from "../../shared/formats/employeeOptions.ts";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.tsx";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

type Props = {
  companyId: string;
  employeeId: string;
  onChange: (companyId: string, employeeId: string) => void;
};

/** Chooses whose details fill the variables of a mail about a document or a file. */
export function VariableContext({ companyId, employeeId, onChange }: Props) {
  const t = useT(texts);
  const { companies, notice } = useAllCompanies();
  // Nothing is requested while no company is chosen, and a new `companyId` loads the list again.
  const employees = useLoad(() => employeesAPI.getByCompany(companyId), [companyId], {
    enabled: companyId !== "",
  });
  // Its empty value matches an empty id, so both boxes show this option at the start. Picking it
  // as the company also disables the employee box.
  const own = { value: "", label: t("documentsModule.sendEmail.ownContext") };
  return (
    <FormGrid>
      <Combobox
        label={t("emailVariables.categories.company")}
        hint={notice}
        value={companyId}
        onChange={(id) => onChange(id, "")}
        options={[
          own,
          ...companies.map(({ _id, companyName }) => ({
            value: idText(_id),
            label: companyName ?? "",
          })),
        ]}
      />
      <Combobox
        label={t("emailVariables.categories.employee")}
        disabled={companyId === ""}
        value={employeeId}
        onChange={(id) => onChange(companyId, id)}
        options={[own, ...employeeOptions(employees.data?.data, employeeId)]}
      />
    </FormGrid>
  );
}
