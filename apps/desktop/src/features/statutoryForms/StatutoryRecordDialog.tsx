import type { DayRange } from "@quorvex/contracts/payPeriod";
import { Dialog } from "@quorvex/ui/Dialog";
import { FailedState } from "@quorvex/ui/EmptyState";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import type { ReactNode } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { saveList } from "../../shared/editing/saveList.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { dataOf } from "../../shared/state/lists.ts";
import { recordErrorText } from "./sickForm.ts";
import { StatutoryMaternityPayModal } from "./StatutoryMaternityPayModal.tsx";
import { StatutorySickPayModal } from "./StatutorySickPayModal.tsx";
import { texts } from "./texts.ts";

interface Props {
  employeeId: string;
  kind: "ssp" | "smp";
  absencesToAdd?: readonly DayRange[];
  extra?: ReactNode;
  /** The record was saved or ended. The dialog closes once the promise settles. */
  onChanged: () => Promise<unknown>;
  onClose: () => void;
}

/** Reads an employee, and shows and saves their sick pay or maternity pay form. */
export function StatutoryRecordDialog({
  employeeId,
  kind,
  absencesToAdd,
  extra,
  onChanged,
  onClose,
}: Props) {
  const t = useT(texts);
  const profile = useLoad(() => dataOf(employeesAPI.getById(employeeId)), [employeeId]);

  async function readNewer() {
    const newer = await dataOf(employeesAPI.getById(employeeId));
    profile.setData(() => newer);
  }

  async function finish() {
    await onChanged();
    onClose();
  }

  const save = useAction(
    async (send: () => Promise<unknown>) => {
      await send();
      await finish();
    },
    { onError: "inline" },
  );

  if (!profile.data) {
    return (
      <Dialog size="lg" title={t(`names.${kind}`)} onClose={onClose}>
        {profile.error ? (
          <FailedState
            compact
            message={serverErrorText(profile.error, t)}
            onRetry={profile.reload}
          />
        ) : (
          <SkeletonRows rows={5} />
        )}
      </Dialog>
    );
  }
  const form = {
    employee: profile.data.employee,
    error: recordErrorText(save.error, t),
    extra,
    onClose,
    onEnded: finish,
  };
  return kind === "ssp" ? (
    <StatutorySickPayModal
      {...form}
      payrolls={profile.data.payrolls}
      absencesToAdd={absencesToAdd}
      onSave={(body) =>
        save.attempt(() =>
          saveList(() => employeesAPI.updateStatutorySickPay(employeeId, body), readNewer),
        )
      }
    />
  ) : (
    <StatutoryMaternityPayModal
      {...form}
      onSave={(statutoryMaternityPay) =>
        save.attempt(() =>
          employeesAPI.updateStatutoryMaternityPay(employeeId, { statutoryMaternityPay }),
        )
      }
    />
  );
}
