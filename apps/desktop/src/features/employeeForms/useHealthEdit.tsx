import type { EmployeeView } from "@quorvex/contracts/api/employees";
import type { RecordId } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { editTargetOf, type HealthIssue } from "@quorvex/rules/employment/employeeHealth";
import { idText } from "@quorvex/rules/rti/fieldText";
import { toast } from "@quorvex/ui/toast.ts";
import { useRef, useState } from "react";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { CompanySettingsModal } from "../companySettings/CompanySettingsModal.tsx";
import { DirectorEditModal } from "./DirectorEditModal.tsx";
import { EditEmployeeModal } from "./EditEmployeeModal.tsx";
import { texts } from "./texts.ts";

type Shortcut = { employeeId: string } & (
  | { kind: "director" | "company" }
  | { kind: "employee"; employee: EmployeeView; field?: string }
);

interface Options {
  companyId: string;
  /** Of the pay run: its data check goes by this day. */
  payday: Day;
  /**
   * `saved` is undefined after the director and company dialogs, which don't tell. Unless it is
   * false, reload every employee: a company setting changes the facts of them all.
   */
  onDone: (employeeId: string, saved: boolean | undefined) => void;
}

async function fetchEmployee(id: string): Promise<EmployeeView> {
  return (await employeesAPI.getById(id)).data.employee;
}

/** A cancelled wizard may still have stored a frequency or a payroll ID. If in doubt, it has. */
async function hasChanged({ _id, updatedAt }: EmployeeView): Promise<boolean> {
  const now = await fetchEmployee(_id).catch(() => null);
  return now?.updatedAt !== updatedAt;
}

/** Opens the dialog that fixes a health issue, or has a field, without leaving the pay run. Render `dialogs`. */
export function useHealthEdit({ companyId, payday, onDone }: Options) {
  const t = useT(texts);
  const [shortcut, setShortcut] = useState<Shortcut | null>(null);
  const reportedSave = useRef(false);

  const opening = useAction(
    async ({ _id }: { _id?: RecordId }, issue: Partial<HealthIssue>) => {
      const employeeId = idText(_id);
      const kind = editTargetOf(issue);
      if (employeeId === "" || kind === null) return;
      reportedSave.current = false;
      setShortcut(
        kind === "employee"
          ? { kind, employeeId, employee: await fetchEmployee(employeeId), field: issue.field }
          : { kind, employeeId },
      );
    },
    { onError: () => toast.error(t("common.error")) },
  );

  async function close(closed: Shortcut) {
    setShortcut(null);
    const isEmployee = closed.kind === "employee";
    const saved = isEmployee
      ? reportedSave.current || (await hasChanged(closed.employee))
      : undefined;
    onDone(closed.employeeId, saved);
  }

  function dialogOf(shown: Shortcut) {
    const onClose = () => void close(shown);
    if (shown.kind === "employee") {
      return (
        <EditEmployeeModal
          employeeData={shown.employee}
          focusField={shown.field}
          payday={payday}
          onSaved={() => (reportedSave.current = true)}
          onClose={onClose}
        />
      );
    }
    return shown.kind === "director" ? (
      <DirectorEditModal type="employee" id={shown.employeeId} onClose={onClose} />
    ) : (
      <CompanySettingsModal companyId={companyId} initialTab="payroll" onClose={onClose} />
    );
  }

  return {
    open: shortcut !== null,
    openEdit: opening.attempt,
    dialogs: shortcut && dialogOf(shortcut),
  };
}
