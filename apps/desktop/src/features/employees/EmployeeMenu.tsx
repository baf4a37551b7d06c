/*
 * Builds the menu of one employee row and turns each click into a `RowAction` for the parent;
 * nothing is carried out here. Viewing, payrolls and the P60 group are there for every row, while
 * `offeredActions` decides on the other entries from the row itself.
 */
import { Menu, MenuGroup, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import {
  Download,
  Link,
  Link2Off,
  LogOut,
  Mail,
  MessageCircle,
  Pencil,
  ReceiptText,
  Trash2,
  Undo2,
  User,
} from "lucide-react";
import { fullName } from "../../shared/formats/names.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useUser } from "../../shared/session/useSession.ts";
import { type EmployeeRow, offeredActions } from "./employeeList.ts";
import { texts } from "./texts.ts";
import type { P45Action } from "./useP45Actions.tsx";

/**
 * The P45 and P60 kinds also say what to do with the form, so a handler has to check `kind` before
 * it can read `action`.
 */
export type RowAction =
  | { kind: "view" | "edit" | "payrolls" | "markLeaver" | "cancelLeaver" | "remove" }
  | { kind: "p45" | "p60"; action: P45Action };

/**
 * `as const` keeps the action names as literal types, which both the `RowAction` and the text key
 * built from the name rely on.
 */
const FORM_ACTIONS = [
  ["download", Download],
  ["email", Mail],
  ["copyLink", Link],
  ["whatsapp", MessageCircle],
  ["revoke", Link2Off],
] as const;

interface Props {
  employee: EmployeeRow;
  onAction: (action: RowAction) => void;
}

export function EmployeeMenu({ employee, onAction }: Props) {
  const t = useT(texts);
  // This changes only the wording of the last entry: a team member asks for a removal, yet the
  // emitted action is `remove` either way.
  const isMember = useUser()?.type === "team";
  const offered = offeredActions(employee);

  // Both form groups share these five entries. "Email" under P60 emits `{ kind: "p60", action:
  // "email" }`, and its label gets "P60" as the form's name.
  const formItems = (kind: "p45" | "p60") =>
    FORM_ACTIONS.map(([action, icon]) => (
      <MenuItem key={action} icon={icon} onClick={() => onAction({ kind, action })}>
        {t(`employees.forms.${action}`, { form: kind.toUpperCase() })}
      </MenuItem>
    ));

  return (
    <Menu label={t("employees.actions.of", { name: fullName(employee) })}>
      <MenuItem icon={User} onClick={() => onAction({ kind: "view" })}>
        {t("employees.actions.view")}
      </MenuItem>
      {offered.edit && (
        <MenuItem icon={Pencil} onClick={() => onAction({ kind: "edit" })}>
          {t("employees.actions.edit")}
        </MenuItem>
      )}
      <MenuItem icon={ReceiptText} onClick={() => onAction({ kind: "payrolls" })}>
        {t("employees.actions.payrolls")}
      </MenuItem>
      {offered.markLeaver && (
        <MenuItem icon={LogOut} onClick={() => onAction({ kind: "markLeaver" })}>
          {t("employees.actions.markLeaver")}
        </MenuItem>
      )}
      {offered.cancelLeaver && (
        <MenuItem icon={Undo2} onClick={() => onAction({ kind: "cancelLeaver" })}>
          {t("employees.actions.cancelLeaver")}
        </MenuItem>
      )}
      {offered.p45 && <MenuGroup label="P45">{formItems("p45")}</MenuGroup>}
      <MenuGroup label="P60">{formItems("p60")}</MenuGroup>
      {offered.remove && (
        <>
          <MenuSeparator />
          <MenuItem danger icon={Trash2} onClick={() => onAction({ kind: "remove" })}>
            {t(isMember ? "employees.actions.requestRemoval" : "employees.actions.remove")}
          </MenuItem>
        </>
      )}
    </Menu>
  );
}
