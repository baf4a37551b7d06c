/*
 * Asks for confirmation before an employee's leaving is undone on the server. Confirming runs one
 * action that awaits the request, shows the success toast and then calls the two callbacks in
 * turn, so a rejected request reaches neither of them.
 */
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { toast } from "@quorvex/ui/toast.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { fullName, type Named } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

interface Props {
  employee: Named & { _id: string };
  onCancelled: () => void;
  onClose: () => void;
}

export function CancelLeaverDialog({ employee, onCancelled, onClose }: Props) {
  const t = useT(texts);
  const cancel = useAction(
    async () => {
      await employeesAPI.cancelLeaver(employee._id);
      toast.success(t("employees.leaver.cancelSuccess"));
      // `RowDialog` passes the page's reload here, so the list is asked to refresh before the
      // dialog is taken down.
      onCancelled();
      onClose();
    },
    { fallback: t("employees.leaver.cancelError") },
  );
  return (
    <ConfirmDialog
      title={t("employees.leaver.cancelTitle", { name: fullName(employee) })}
      message={t("employees.leaver.cancelMessage")}
      confirmLabel={t("employees.actions.cancelLeaver")}
      cancelLabel={t("employees.leaver.cancelKeep")}
      onConfirm={cancel.attempt}
      onClose={onClose}
    />
  );
}
