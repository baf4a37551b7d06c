/*
 * Offers to bring back a removed employee's record, showing the message, name and payroll ID it
 * was given. Confirming runs one action: it asks maySave if there is one, restores the record
 * through the API, then shows a toast and calls onRestored. Dismissing the dialog leaves the
 * record as it is.
 */
import { Button } from "@quorvex/ui/Button";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { toast } from "@quorvex/ui/toast.ts";
import { ArchiveRestore } from "lucide-react";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import type { RemovedEmployee } from "../form/refusal.ts";
import { texts } from "../texts.ts";

export interface Offer {
  employee: RemovedEmployee;
  message: string;
}

type Props = Offer & {
  /** See `CreateEmployeeModal`. */
  maySave?: () => Promise<boolean>;
  /**
   * Called only after the restore has succeeded; a refusal by maySave leads to onClose instead.
   */
  onRestored: () => void;
  onClose: () => void;
};

export function RestoreOffer({ employee, message, maySave, onRestored, onClose }: Props) {
  const t = useT(texts);
  // Only an explicit false stops the restore. Without maySave the optional call gives undefined,
  // so the restore goes ahead.
  const restore = useAction(
    async () => {
      // The form below says why.
      if ((await maySave?.()) === false) return onClose();
      // The toast and onRestored wait for this call, so a rejection skips both.
      await employeesAPI.restore(employee._id);
      toast.success(t("restore.done"));
      onRestored();
    },
    { t, fallback: t("restore.failed") },
  );

  return (
    <Dialog
      size="sm"
      icon={ArchiveRestore}
      title={t("restore.title")}
      busy={restore.pending}
      onClose={onClose}
      footer={
        <>
          <DialogCancel>{t("restore.dismiss")}</DialogCancel>
          <Button variant="primary" onClick={() => restore.attempt()}>
            {t("restore.action")}
          </Button>
        </>
      }
    >
      <p>{message}</p>
      <DescriptionList
        items={[
          { label: t("ninoOwner.name"), value: fullName(employee) },
          { label: t("ninoOwner.payrollId"), value: employee.payrollId },
        ]}
      />
      <p className="text-sm text-muted">{t("restore.keepsOldDetails")}</p>
    </Dialog>
  );
}
