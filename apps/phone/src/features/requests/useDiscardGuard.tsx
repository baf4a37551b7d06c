import { useState } from "react";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { useReopensAfterLock } from "../../hooks/useKept";
import { useT } from "../../i18n/language";
import { forgetKept } from "../../session/keptWork";

interface GuardTexts {
  title: string;
  body: string;
}

/**
 * `leave` asks first if something was typed or attached, which is kept under the key. Draw `sheet`. `texts` are for a
 * form that is no request.
 */
export function useDiscardGuard(
  keptKey: string,
  isDirty: boolean,
  onLeave: () => void,
  texts?: GuardTexts,
) {
  const t = useT();
  useReopensAfterLock(isDirty);
  const [state, setState] = useState<"editing" | "asking" | "discarded">("editing");
  function leaveNow(): void {
    forgetKept(keptKey);
    onLeave();
  }
  const sheet = (
    <ConfirmSheet
      destructive
      visible={state === "asking"}
      title={texts?.title ?? t("requests.discardTitle")}
      body={texts?.body ?? t("requests.discardText")}
      confirmLabel={t("requests.discard")}
      cancelLabel={t("requests.keepEditing")}
      onConfirm={() => setState("discarded")}
      onClose={() => setState("editing")}
      // Leaving unmounts the sheet, so it has to be gone first.
      onClosed={() => state === "discarded" && leaveNow()}
    />
  );
  return { sheet, leave: (): void => (isDirty ? setState("asking") : leaveNow()) };
}
