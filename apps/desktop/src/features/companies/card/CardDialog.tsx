/*
 * Maps the dialog kind picked on a company card to the one modal, wizard or panel that serves it.
 * The card owns the state: it passes the company and the shared employee load down, and clears the
 * kind when onClose runs. Saves, transfers and imports report back through onChanged. The
 * component is the default export because the card imports it lazily.
 */
import type { Load } from "../../../shared/hooks/useLoad.ts";
import { useUser } from "../../../shared/session/useSession.ts";
import { CompanyFilesModal } from "../../companyFiles/CompanyFilesModal.tsx";
import { CompanySettingsModal } from "../../companySettings/CompanySettingsModal.tsx";
import { EmployeeImportWizard } from "../../employeeImport/EmployeeImportWizard.tsx";
import { TransferCodeModal } from "../../transfers/CodeDialogs.tsx";
import { TransferWizardModal } from "../../transfers/TransferWizardModal.tsx";
import type { CompanyRecord } from "../companyFields.ts";
import { EditCompanyModal } from "../wizard/CompanyWizards.tsx";
import { EmployeePanel, type PanelEmployee } from "./EmployeePanel.tsx";

export type CardDialogKind =
  | "edit"
  | "settings"
  | "files"
  | "employees"
  | "transfer"
  | "transferCode"
  | "import";

type Props = {
  kind: CardDialogKind;
  company: CompanyRecord;
  employees: Load<PanelEmployee[]>;
  onChanged: () => void;
  onClose: () => void;
};

export default function CardDialog({ kind, company, employees, onChanged, onClose }: Props) {
  const { _id: companyId, companyName } = company;
  const isTeamMember = useUser()?.type === "team";
  // The transfer dialogs share these props, and a missing company name reaches them as an empty
  // string.
  const named = { companyId, companyName: companyName ?? "", onClose };
  // An import changes two things on screen, the employee list held by the card and the company
  // data, so both are refreshed.
  function imported() {
    employees.reload();
    onChanged();
  }
  if (kind === "edit")
    return <EditCompanyModal company={company} onSaved={onChanged} onClose={onClose} />;
  if (kind === "settings")
    return (
      <CompanySettingsModal companyId={companyId} companyName={companyName} onClose={onClose} />
    );
  if (kind === "transfer")
    return <TransferWizardModal {...named} isTeamMember={isTeamMember} onDone={onChanged} />;
  if (kind === "transferCode") return <TransferCodeModal {...named} />;
  if (kind === "files") return <CompanyFilesModal company={company} onClose={onClose} />;
  if (kind === "employees")
    return <EmployeePanel companyName={companyName} employees={employees} onClose={onClose} />;
  // "import" is the one kind left here. A kind added to the union without its own branch above
  // would open this wizard.
  return <EmployeeImportWizard companyId={companyId} onImported={imported} onClose={onClose} />;
}
