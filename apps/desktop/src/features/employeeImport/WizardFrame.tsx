import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Stepper } from "@quorvex/ui/Stepper";
import { FileUp } from "lucide-react";
import type { ReactNode } from "react";
import { BackButton } from "../../shared/components/BackButton.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

export const STEPS = ["file", "preview", "mapping", "ids", "result"] as const;
export type Step = (typeof STEPS)[number];

interface Props {
  /** For an import of something other than employees. */
  title?: string;
  steps?: readonly Step[];
  step: Step;
  busy: boolean;
  /** The step's main button. */
  next: ReactNode;
  onBack?: () => void;
  onClose: () => void;
  children: ReactNode;
}

export function WizardFrame({ title, steps = STEPS, ...props }: Props) {
  const { step, busy, next, onBack, onClose, children } = props;
  const t = useT(texts);
  const hasWork = step !== "file" && step !== "result";

  return (
    <Dialog
      size="xl"
      icon={FileUp}
      title={title ?? t("importWizard.title")}
      busy={busy}
      onClose={onClose}
      toolbar={
        <Stepper
          label={t("importWizard.stepsLabel")}
          steps={steps.map((name) => t(`importWizard.steps.${name}`))}
          current={steps.indexOf(step)}
        />
      }
      footer={
        <>
          {onBack && <BackButton variant="ghost" className="mr-auto" onClick={onBack} />}
          {step !== "result" && <DialogCancel />}
          {next}
        </>
      }
    >
      {/* The dialog and the page ask before this is lost. */}
      <div data-changed={hasWork} className="contents">
        {children}
      </div>
    </Dialog>
  );
}
