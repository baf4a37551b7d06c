import { Button } from "@quorvex/ui/Button";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Stepper } from "@quorvex/ui/Stepper";
import { ArrowLeft, FileUp } from "lucide-react";
import type { ReactNode } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import type { FileFormat } from "./readFile.ts";
import { texts } from "./texts.ts";

export const STEPS = ["file", "preview", "mapping", "ids", "result"] as const;
export type Step = (typeof STEPS)[number];

interface Props {
  format: FileFormat;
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
  const { format, step, busy, next, onBack, onClose, children } = props;
  const t = useT(texts);
  const confirm = useConfirm();

  async function close() {
    const hasWork = step !== "file" && step !== "result";
    const question = {
      title: t("importWizard.stop.title"),
      message: t("importWizard.stop.text"),
      confirmLabel: t("importWizard.stop.confirm"),
      cancelLabel: t("importWizard.stop.cancel"),
      danger: true,
    };
    if (!hasWork || (await confirm(question))) onClose();
  }

  return (
    <Dialog
      size="xl"
      icon={FileUp}
      title={title ?? t("importWizard.title", { format })}
      busy={busy}
      onClose={() => void close()}
      toolbar={
        <Stepper
          label={t("importWizard.stepsLabel")}
          steps={steps.map((name) => t(`importWizard.steps.${name}`))}
          current={steps.indexOf(step)}
        />
      }
      footer={
        <>
          {onBack && (
            <Button variant="ghost" icon={ArrowLeft} className="mr-auto" onClick={onBack}>
              {t("common.back")}
            </Button>
          )}
          {step !== "result" && <DialogCancel />}
          {next}
        </>
      }
    >
      {children}
    </Dialog>
  );
}
