import { useState } from "react";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { useT } from "../../i18n/language";

/** `leave` asks first if something was typed or attached. Draw `sheet`. */
export function useDiscardGuard(isDirty: boolean, onLeave: () => void) {
  const t = useT();
  const [state, setState] = useState<"editing" | "asking" | "discarded">("editing");
  const sheet = (
    <ConfirmSheet
      destructive
      visible={state === "asking"}
      title={t("requests.discardTitle")}
      body={t("requests.discardText")}
      confirmLabel={t("requests.discard")}
      cancelLabel={t("requests.keepEditing")}
      onConfirm={() => setState("discarded")}
      onClose={() => setState("editing")}
      // Leaving unmounts the sheet, so it has to be gone first.
      onClosed={() => state === "discarded" && onLeave()}
    />
  );
  return { sheet, leave: (): void => (isDirty ? setState("asking") : onLeave()) };
}
