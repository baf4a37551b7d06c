import { Dialog } from "@quorvex/ui/Dialog";
import { useT } from "../../shared/i18n/language.tsx";
import { usePayrollRun } from "./run/usePayrollRun.ts";
import type { RunInputs, WizardProps } from "./run/wizardProps.ts";
import { useRunData } from "./run/useRunData.ts";
import { RunActions, RunDialogs, RunPlaceholder, RunStep, RunStepper } from "./RunFrame.tsx";
import { RunPaymentDate } from "./RunPaymentDate.tsx";
import { texts } from "./texts.ts";

function LoadedModal(inputs: RunInputs) {
  const t = useT(texts);
  const run = usePayrollRun(inputs);
  return (
    <Dialog
      size="full"
      title={t("createPayrollModal.title")}
      description={inputs.data.company.companyName}
      onClose={inputs.onClose}
      busy={run.submit.state !== null}
      isChanged={run.isUnsaved}
      onSubmit={run.handleNext}
      toolbar={
        <div className="flex flex-wrap items-center gap-x-10 gap-y-3">
          <div className="min-w-72 flex-1">
            <RunStepper run={run} />
          </div>
          <RunPaymentDate run={run} />
        </div>
      }
      footer={<RunActions run={run} />}
    >
      {/* With typed amounts, the Close button asks too. */}
      <div data-changed={run.isUnsaved && run.hasEdits} className="contents">
        <RunStep run={run} variant="modal" />
      </div>
      <RunDialogs run={run} />
    </Dialog>
  );
}

/** The pay-run wizard as a window. Render it only while it is open. */
export function QuickPayrollModal(props: WizardProps) {
  const t = useT(texts);
  const { load, refresh } = useRunData(props.companyId);
  if (load.data)
    return <LoadedModal key={props.companyId} {...props} data={load.data} refresh={refresh} />;
  return (
    <Dialog
      size="full"
      title={t("createPayrollModal.title")}
      description={props.companyName}
      onClose={props.onClose}
    >
      <RunPlaceholder load={load} />
    </Dialog>
  );
}
