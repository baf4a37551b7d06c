import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { useT } from "../i18n/language.tsx";
import { sharedTexts } from "../i18n/translate.ts";

/** Asks before a reminder is saved that has no alert left. True if it may be saved. */
export function useAlertQuestion(): () => Promise<boolean> {
  const t = useT(sharedTexts);
  const confirm = useConfirm();
  return () =>
    confirm({
      title: t("noAlertLeft.title"),
      message: t("noAlertLeft.text"),
      confirmLabel: t("noAlertLeft.save"),
      cancelLabel: t("noAlertLeft.change"),
    });
}
