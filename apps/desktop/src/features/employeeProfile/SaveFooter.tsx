/*
 * Draws the footer of a form dialog. The save button has no click handler: it submits the
 * surrounding form, so the dialog must supply `onSubmit`.
 */
import { Button } from "@quorvex/ui/Button";
import { DialogCancel } from "@quorvex/ui/Dialog";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

export function SaveFooter({ label, disabled }: { label?: string; disabled?: boolean }) {
  const t = useT(texts);
  return (
    <>
      <DialogCancel />
      <Button type="submit" variant="primary" disabled={disabled}>
        {label ?? t("common.save")}
      </Button>
    </>
  );
}
