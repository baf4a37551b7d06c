/*
 * Picks the dialog for an action chosen in a row's menu and connects its callbacks to the parent.
 * The dialogs differ in how they report success, but each of those reports ends up in `onChanged`,
 * while `onClose` ends the choice.
 */
import type { Company } from "@quorvex/contracts/company";
import { fullName } from "../../shared/formats/names.ts";
import { EditEmployeeModal } from "../employeeForms/EditEmployeeModal.tsx";
import { PayrollModal } from "../payroll/PayrollModal.tsx";
import { P60Modal } from "../sharing/P60Modal.tsx";
import { RevokeLinksModal } from "../sharing/RevokeLinksModal.tsx";
import { CancelLeaverDialog } from "./CancelLeaverDialog.tsx";
import type { EmployeeRow } from "./employeeList.ts";
import type { RowAction } from "./EmployeeMenu.tsx";
import { MarkAsLeaverModal } from "./MarkAsLeaverModal.tsx";
import { RemoveEmployeeModal } from "./RemoveEmployeeModal.tsx";

interface Props {
  employee: EmployeeRow;
  action: RowAction;
  company: Company;
  onChanged: () => void;
  onClose: () => void;
}

/** The dialog that an item of a row's menu opens. */
export function RowDialog({ employee, action, company, onChanged, onClose }: Props) {
  const shared = { employee, onClose };
  // The edit wizard can change the pay frequency or the payroll ID without being finished.
  function closeEdit() {
    // The wizard is given no separate callback for a save, so every close counts as a possible
    // change.
    onChanged();
    onClose();
  }

  if (action.kind === "edit")
    return <EditEmployeeModal employeeData={employee} onClose={closeEdit} />;
  if (action.kind === "payrolls") return <PayrollModal {...shared} company={company} />;
  if (action.kind === "markLeaver") return <MarkAsLeaverModal {...shared} onMarked={onChanged} />;
  if (action.kind === "cancelLeaver")
    return <CancelLeaverDialog {...shared} onCancelled={onChanged} />;
  // `onDone` passes an outcome that `onChanged` doesn't take: a removal and a mere request both
  // just refresh.
  if (action.kind === "remove") return <RemoveEmployeeModal {...shared} onDone={onChanged} />;
  // Viewing and the P45 actions have no dialog here. Past this line the type is narrowed to a P60
  // action, which makes `action.action` readable.
  if (action.kind !== "p60") return null;
  // Revoking has its own dialog; the other four P60 actions share this one.
  if (action.action !== "revoke") return <P60Modal {...shared} action={action.action} />;
  const title = `P60 — ${fullName(employee)}`;
  return <RevokeLinksModal kind="p60" id={employee._id} title={title} onClose={onClose} />;
}
