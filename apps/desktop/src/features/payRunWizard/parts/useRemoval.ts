import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { useT } from "../../../shared/i18n/language.tsx";
import type { RunRow } from "../payment/runRow.ts";
import { removed } from "../run/runState.ts";
import type { Dispatch } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";
import { firstNames } from "./firstNames.ts";

/** Takes payments out of the run. Asks first if something was typed in them. */
export function useRemoval(dispatch: Dispatch): (rows: readonly RunRow[]) => Promise<void> {
  const t = useT(texts);
  const confirm = useConfirm();
  return async (rows) => {
    const typed = rows.filter(({ isTyped }) => isTyped).map(({ name }) => name);
    const question = {
      title: t("details.removeTyped", { names: firstNames(typed, t) }),
      message: t("details.removeTypedText"),
      confirmLabel: t("common.remove"),
      danger: true,
    };
    if (typed.length > 0 && !(await confirm(question))) return;
    for (const { id } of rows) dispatch(removed, id);
  };
}
