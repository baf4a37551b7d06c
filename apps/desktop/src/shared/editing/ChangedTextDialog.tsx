import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Users } from "lucide-react";
import { useT } from "../i18n/language.tsx";
import { sharedTexts } from "../i18n/translate.ts";

interface Props {
  /** Saves the user's text as a record of its own. */
  onCopy: () => Promise<unknown>;
  /** Saves it over the colleague's. */
  onReplace: () => Promise<unknown>;
  /** Back to the user's text. */
  onClose: () => void;
}

/** A text was refused because a colleague has saved another one since it was loaded. */
export function ChangedTextDialog({ onCopy, onReplace, onClose }: Props) {
  const t = useT(sharedTexts);
  return (
    <Dialog
      topmost
      icon={Users}
      tone="warning"
      title={t("changedText.title")}
      description={t("changedText.message")}
      onClose={onClose}
      footer={
        <>
          <DialogCancel>{t("changedText.back")}</DialogCancel>
          <Button onClick={onReplace}>{t("changedText.replace")}</Button>
          <Button variant="primary" onClick={onCopy}>
            {t("changedText.copy")}
          </Button>
        </>
      }
    />
  );
}
