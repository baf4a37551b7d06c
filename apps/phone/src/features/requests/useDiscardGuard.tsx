import { useState } from "react";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { useReopensAfterLock } from "../../hooks/useKept";
import { useOpenWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { forgetKept } from "../../session/keptWork";

interface GuardTexts {
  title: string;
  body: string;
}

/**
 * `leave` asks first if something was typed or attached, which is kept under the key, or if it may have been sent. Draw
 * `sheet`. `texts` are for a form that is no request.
 */
export function useDiscardGuard(
  keptKey: string,
  isDirty: boolean,
  onLeave: () => void,
  texts?: GuardTexts,
) {
  const t = useT();
  const mayBeSent = useOpenWrite(keptKey) !== undefined;
  useReopensAfterLock(isDirty);
  const [state, setState] = useState<"editing" | "asking" | "discarded">("editing");
  function leaveNow(): void {
    forgetKept(keptKey);
    onLeave();
  }
  const discard = {
    title: texts?.title ?? t("requests.discardTitle"),
    body: texts?.body ?? t("requests.discardText"),
    confirmLabel: t("requests.discard"),
    cancelLabel: t("requests.keepEditing"),
  };
  const leaveAnyway = {
    title: t("requests.leaveTitle"),
    body: t("requests.leaveText"),
    confirmLabel: t("requests.leave"),
    cancelLabel: t("requests.stay"),
  };
  const sheet = (
    <ConfirmSheet
      destructive
      visible={state === "asking"}
      {...(mayBeSent ? leaveAnyway : discard)}
      onConfirm={() => setState("discarded")}
      onClose={() => setState("editing")}
      // Leaving unmounts the sheet, so it has to be gone first.
      onClosed={() => state === "discarded" && leaveNow()}
    />
  );
  return {
    sheet,
    leave: (): void => (isDirty || mayBeSent ? setState("asking") : leaveNow()),
  };
}
