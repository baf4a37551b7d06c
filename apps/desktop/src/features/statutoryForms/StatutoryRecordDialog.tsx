import { Banner } from "@quorvex/ui/Banner";
import { cn } from "@quorvex/ui/cn.ts";
import { Dialog } from "@quorvex/ui/Dialog";
import { FailedState } from "@quorvex/ui/EmptyState";
import { FOCUS_FIRST } from "@quorvex/ui/formState.ts";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { type ReactNode, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { saveList } from "../../shared/editing/saveList.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { dataOf } from "../../shared/state/lists.ts";
import { type AbsenceToAdd, recordErrorText } from "./sickForm.ts";
import { StatutoryMaternityPayModal } from "./StatutoryMaternityPayModal.tsx";
import { StatutorySickPayModal } from "./StatutorySickPayModal.tsx";
import { texts } from "./texts.ts";

interface Props {
  employeeId: string;
  kind: "ssp" | "smp";
  absencesToAdd?: readonly AbsenceToAdd[];
  /** Shown under the form. */
  extra?: ReactNode;
  /** `extra` holds an amount that follows from the record. A save that changes the record leaves both open. */
  extraRestsOnRecord?: boolean;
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
  extraRestsOnRecord = false,
  onChanged,
  onClose,
}: Props) {
  const t = useT(texts);
  const profile = useLoad(() => dataOf(employeesAPI.getById(employeeId)), [employeeId]);

  async function readNewer() {
    const newer = await dataOf(employeesAPI.getById(employeeId));
    profile.setData(() => newer);
  }

  /** How often the record changed and the form stayed open. */
  const [saves, setSaves] = useState(0);
  async function finish(staysOpen: boolean) {
    await onChanged();
    if (!staysOpen) return onClose();
    await readNewer();
    setSaves((count) => count + 1);
  }

  const save = useAction(
    async (send: () => Promise<unknown>, staysOpen: boolean) => {
      await send();
      await finish(staysOpen);
    },
    { onError: "inline" },
  );

  /** False unless everything is done, so that the amount in `extra` isn't taken yet. */
  async function saveRecord(changes: object, send: () => Promise<unknown>): Promise<boolean> {
    const staysOpen = extraRestsOnRecord && Object.keys(changes).length > 0;
    return (await save.attempt(send, staysOpen)) && !staysOpen;
  }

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
    extra:
      saves === 0 ? (
        extra
      ) : (
        <div className={cn("flex flex-col gap-4", FOCUS_FIRST)}>
          <Banner>{t("savedCheckAmount")}</Banner>
          {extra}
        </div>
      ),
    onClose,
    onEnded: () => finish(extraRestsOnRecord),
  };
  return kind === "ssp" ? (
    <StatutorySickPayModal
      key={saves}
      {...form}
      payrolls={profile.data.payrolls}
      absencesToAdd={absencesToAdd}
      // The amount alone: without an absence, or with one whose earnings the server doesn't know.
      onUnchanged={extraRestsOnRecord ? async () => onClose() : undefined}
      onSave={(body) =>
        saveRecord(body.statutorySickPay, () =>
          saveList(() => employeesAPI.updateStatutorySickPay(employeeId, body), readNewer),
        )
      }
    />
  ) : (
    <StatutoryMaternityPayModal
      key={saves}
      {...form}
      onSave={(statutoryMaternityPay) =>
        saveRecord(statutoryMaternityPay, () =>
          employeesAPI.updateStatutoryMaternityPay(employeeId, { statutoryMaternityPay }),
        )
      }
    />
  );
}
