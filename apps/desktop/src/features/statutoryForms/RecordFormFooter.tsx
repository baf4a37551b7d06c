import type { Json } from "@quorvex/contracts/api/route";
import type { ProfileEmployee } from "@quorvex/contracts/api/employees";
import { Button } from "@quorvex/ui/Button";
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { DialogCancel } from "@quorvex/ui/Dialog";
import { type ReactNode, useState } from "react";
import { fullName } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { killProgress } from "../../shared/state/slices/employeeActions.ts";
import { StatutoryInfoButton, type StatutoryKind } from "./StatutoryPayInfoDialog.tsx";
import { texts } from "./texts.ts";

export type FormEmployee = Json<ProfileEmployee>;

export interface RecordFormProps<Saved> {
  employee: FormEmployee;
  /** Return the promise: the form is busy until it settles. */
  onSave: (record: Saved) => unknown;
  onClose: () => void;
  /** What Save does while the form has no change. By default it sends the record all the same. */
  onUnchanged?: (() => Promise<unknown>) | undefined;
  /** The record was ended. By default the form closes. */
  onEnded?: () => unknown;
  /** Why the last save failed. */
  error?: string;
  /** Shown under the fields. */
  extra?: ReactNode;
}

interface Props extends Pick<RecordFormProps<never>, "employee" | "onClose" | "onEnded"> {
  kind: StatutoryKind;
  canEnd: boolean;
}

export const PAY_NAMES = {
  smp: "SMP",
  sap: "SAP",
  spp: "SPP",
  shpp: "ShPP",
  spbp: "SPBP",
  sncp: "SNCP",
  ssp: "SSP",
} as const;

export function RecordFormFooter({ employee, kind, canEnd, onClose, onEnded = onClose }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const [isAsking, setAsking] = useState(false);
  const type = PAY_NAMES[kind];
  const end = useAction(async () => {
    await dispatch(killProgress({ id: employee._id, type })).unwrap();
    await onEnded();
  });
  return (
    <>
      <StatutoryInfoButton kind={kind} />
      {canEnd && <Button onClick={() => setAsking(true)}>{t("end.action", { type })}</Button>}
      <DialogCancel />
      <Button type="submit" variant="primary">
        {t("common.save")}
      </Button>
      {isAsking && (
        <ConfirmDialog
          danger
          title={t("end.title", { type, name: fullName(employee) })}
          message={t("end.message")}
          confirmLabel={t("end.action", { type })}
          onConfirm={() => end.attempt()}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  );
}
