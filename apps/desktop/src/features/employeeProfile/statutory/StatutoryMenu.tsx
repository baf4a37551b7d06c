import { Badge } from "@quorvex/ui/Badge";
import { Dialog } from "@quorvex/ui/Dialog";
import { useState } from "react";
import { ukToday } from "@quorvex/rules/calendar/days";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { HeartPulse, Lock } from "lucide-react";
import type { StatutoryKind } from "../../statutoryForms/StatutoryPayInfoDialog.tsx";
import { StatutoryDialog, type StatutoryDialogProps } from "./StatutoryDialog.tsx";
import { comingStart, isRunning, isStatutoryPayCardEnabled, MENU_ORDER } from "./statutoryState.ts";

/** The seven payments, and then the dialog of the chosen one. */
export function StatutoryMenu(props: Omit<StatutoryDialogProps, "kind">) {
  const t = useT(texts);
  const { employee, onClose } = props;
  const [chosen, setChosen] = useState<StatutoryKind>();
  const today = ukToday();
  if (chosen) return <StatutoryDialog {...props} kind={chosen} />;

  return (
    <Dialog
      size="lg"
      icon={HeartPulse}
      title={t("employeeProfile.configure.menuTitle")}
      description={t(
        employee.offPayrollWorker
          ? "employeeProfile.configure.offPayroll"
          : "employeeProfile.configure.oneAtATime",
      )}
      onClose={onClose}
    >
      <div className="grid grid-cols-2 gap-3">
        {MENU_ORDER.map((kind) => {
          const isLocked = !isStatutoryPayCardEnabled(employee, kind, today);
          const start = comingStart(employee, kind, today);
          return (
            <button
              key={kind}
              type="button"
              disabled={isLocked}
              onClick={() => setChosen(kind)}
              className="flex min-h-14 items-center justify-between gap-2 rounded-lg border px-4 py-3 text-left font-medium enabled:hover:bg-hover disabled:bg-sunken disabled:text-muted"
            >
              {t(`employeeProfile.configure.cards.${kind}`)}
              {isLocked && <Badge icon={Lock}>{t("employeeProfile.configure.disabled")}</Badge>}
              {isRunning(employee, kind, today) && (
                <Badge dot tone={start ? "info" : "success"}>
                  {start
                    ? t("employeeProfile.configure.startsOn", { date: formatDate(start) })
                    : t("statutoryMaternity.statusOptions.active")}
                </Badge>
              )}
            </button>
          );
        })}
      </div>
    </Dialog>
  );
}
