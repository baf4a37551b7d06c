/*
 * Draws the actions menu of an active company's card. Items that need a dialog pass its kind to
 * onOpen and leave the card to show it, while the details link and the employee exports are
 * carried out here. The signed-in user's type, the company's owner mark and the active modules
 * decide which optional items appear.
 */
import { Menu, MenuGroup, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import {
  ArrowLeftRight,
  KeyRound,
  Building2,
  Download,
  FileText,
  FolderOpen,
  Pencil,
  Settings,
  Upload,
} from "lucide-react";
import { useNavigate } from "react-router";
import { useT } from "../../../shared/i18n/language.tsx";
import { useUser } from "../../../shared/session/useSession.ts";
import { useAppSelector } from "../../../shared/state/hooks.ts";
import { selectActiveModules } from "../../../shared/state/slices/modules.ts";
import type { CompanyRecord } from "../companyFields.ts";
import { EXPORT_FORMATS, exportEmployees } from "../importExport/exports.ts";
import { texts } from "../texts.ts";
import type { CardDialogKind } from "./CardDialog.tsx";

export function CardMenu({
  company,
  onOpen,
}: {
  company: CompanyRecord;
  /**
   * Reports the choice only. The card holds which dialog is open and starts the employee load that
   * the "employees" kind needs.
   */
  onOpen: (kind: CardDialogKind) => void;
}) {
  const t = useT(texts);
  const navigate = useNavigate();
  const userType = useUser()?.type;
  // A company marked as owner can't be transferred, and an employer gets no transfer at all. For a
  // company without the mark, an agent sees both transfer items, a team member just the first,
  // since the code item below also asks for the type "agent".
  const canTransfer = !company.owner && userType !== "employer";
  // Without an active module whose key is "files", the menu has no way into the files dialog.
  const hasFiles = useAppSelector(selectActiveModules).some(({ module }) => module.key === "files");
  return (
    <Menu label={t("companyCard.actionsOf", { name: company.companyName ?? "" })}>
      <MenuItem icon={Building2} onClick={() => navigate(`/company-details/${company._id}`)}>
        {t("companyCard.buttons.details")}
      </MenuItem>
      <MenuItem icon={Pencil} onClick={() => onOpen("edit")}>
        {t("companyCard.buttons.edit")}
      </MenuItem>
      <MenuItem icon={Settings} onClick={() => onOpen("settings")}>
        {t("companyCard.buttons.settings")}
      </MenuItem>
      {hasFiles && (
        <MenuItem icon={FolderOpen} onClick={() => onOpen("files")}>
          {t("companyCard.buttons.files")}
        </MenuItem>
      )}
      {canTransfer && (
        <MenuItem icon={ArrowLeftRight} onClick={() => onOpen("transfer")}>
          {t("companyCard.buttons.transfer")}
        </MenuItem>
      )}
      {canTransfer && userType === "agent" && (
        <MenuItem icon={KeyRound} onClick={() => onOpen("transferCode")}>
          {t("companyCard.buttons.transferCode")}
        </MenuItem>
      )}
      <MenuSeparator />
      <MenuGroup label={t("companyCard.buttons.employeeList")}>
        <MenuItem icon={FileText} onClick={() => onOpen("employees")}>
          {t("companyCard.buttons.forms")}
        </MenuItem>
        <MenuItem icon={Upload} onClick={() => onOpen("import")}>
          {t("companyCard.buttons.import")}
        </MenuItem>
        {EXPORT_FORMATS.map(([extension, format]) => (
          <MenuItem
            key={format}
            icon={Download}
            onClick={() => exportEmployees(company, extension, t)}
          >
            {t("companiesPage.exportTo", { format })}
          </MenuItem>
        ))}
      </MenuGroup>
    </Menu>
  );
}
