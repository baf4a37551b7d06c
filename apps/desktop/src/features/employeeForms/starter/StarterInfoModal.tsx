import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { type OpeningHolder, starterProblemText } from "./starterChecks.ts";
import type { StarterChoice } from "./starterChoice.ts";
import { StarterFields } from "./StarterFields.tsx";

type Props = {
  value: StarterChoice;
  isDirector: boolean;
  holder: OpeningHolder;
  onConfirm: (value: StarterChoice) => void;
  onClose: () => void;
};

/** Edits a working copy: nothing reaches the edit wizard before Done. */
export function StarterInfoModal({ value, isDirector, holder, onConfirm, onClose }: Props) {
  const t = useT(texts);
  const [copy, setCopy] = useState(value);
  const isChanged = useIsChanged(copy);
  const problem = copy.starter.source
    ? starterProblemText(copy.starter, holder, t)
    : t("starterInfo.chooseHint");

  function done() {
    onConfirm(copy);
    onClose();
  }

  return (
    <Dialog
      size="lg"
      title={t("starterInfo.title")}
      description={t("starterInfo.stepIntro")}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={done}
      footer={
        <>
          <output className="min-w-0 flex-1 text-sm text-muted">{problem}</output>
          <DialogCancel>{t("starterInfo.cancel")}</DialogCancel>
          <Button type="submit" variant="primary" disabled={problem !== null}>
            {t("starterInfo.done")}
          </Button>
        </>
      }
    >
      <StarterFields value={copy} onChange={setCopy} isDirector={isDirector} holder={holder} />
    </Dialog>
  );
}
