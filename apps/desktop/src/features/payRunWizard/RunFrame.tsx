/** The parts that the page and the window share. */
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { FailedState } from "@quorvex/ui/EmptyState";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { Stepper } from "@quorvex/ui/Stepper";
import { ArrowRight } from "lucide-react";
import { useEffect, useRef } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { BackButton } from "../../shared/components/BackButton.tsx";
import type { Load } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { DirectorEditModal } from "../employeeForms/DirectorEditModal.tsx";
import { StepDetails } from "./details/StepDetails.tsx";
import { StepEmployees } from "./employees/StepEmployees.tsx";
import { HoursDays } from "./parts/PhoneHours.tsx";
import { PayrollSubmitModal } from "./review/PayrollSubmitModal.tsx";
import { StepReview } from "./review/StepReview.tsx";
import { steppedTo, STEPS, wentBack } from "./run/runState.ts";
import type { PayrollRun } from "./run/usePayrollRun.ts";
import type { RunData } from "./run/useRunData.ts";
import type { StepProps } from "./parts/stepProps.ts";
import { texts } from "./texts.ts";

export function RunPlaceholder({ load }: { load: Load<RunData> }) {
  const t = useT(texts);
  if (load.status !== "failed") return <SkeletonRows rows={8} />;
  return (
    <FailedState
      title={t("createPayrollModal.error.loadingEmployees")}
      message={serverErrorText(load.error, t)}
      onRetry={load.reload}
    />
  );
}

export function RunStepper({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  return (
    <Stepper
      label={t("createPayrollPage.stepsLabel")}
      steps={STEPS.map((step) => t(`createPayrollPage.steps.${step}`))}
      current={STEPS.indexOf(run.step)}
      onSelect={(index) => run.dispatch(steppedTo, STEPS[index] ?? run.step)}
    />
  );
}

export function RunStep({ run, variant }: StepProps) {
  const t = useT(texts);
  if (run.ratesMissingYear)
    return (
      <Banner tone="danger">
        {t("createPayrollPage.ratesMissing", { year: run.ratesMissingYear })}
      </Banner>
    );
  return (
    <>
      <HoursDays run={run} />
      {run.step === "employees" && <StepEmployees run={run} variant={variant} />}
      {run.step === "details" && <StepDetails run={run} variant={variant} />}
      {run.step === "review" && <StepReview run={run} />}
    </>
  );
}

export function RunActions({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const next = useRef<HTMLButtonElement>(null);
  // The payment grid takes the focus itself.
  useEffect(() => {
    if (run.step !== "details") next.current?.focus({ preventScroll: true });
  }, [run.step]);
  const previous = STEPS[STEPS.indexOf(run.step) - 1];
  const finish = run.missingReferences.length > 0 ? "common.save" : "createPayrollPage.send";
  const status = {
    employees: t("createPayrollModal.employeeSearch.selected", {
      count: run.chosen.length,
      total: run.candidates.length,
    }),
    details: t("details.keys"),
    review: "",
  };
  return (
    <>
      <p className="mr-auto min-w-0 flex-1 truncate text-sm text-muted">{status[run.step]}</p>
      {previous && <BackButton onClick={() => run.dispatch(steppedTo, previous)} />}
      <Button
        ref={next}
        type="submit"
        variant="primary"
        iconEnd={ArrowRight}
        disabled={!run.canGoOn}
      >
        {t(run.step === "review" ? finish : "common.next")}
      </Button>
    </>
  );
}

export function RunDialogs({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const { director, submit } = run;
  return (
    <>
      {director.directorId && (
        <DirectorEditModal
          key={director.directorId}
          type="employee"
          id={director.directorId}
          isOptional
          onClose={() => void director.close(false)}
          onSkip={() => void director.close(true)}
        />
      )}
      {run.asksToGoBack && (
        <ConfirmDialog
          title={t("goBack.title")}
          message={t("goBack.message")}
          confirmLabel={t("goBack.confirm")}
          onConfirm={() => run.dispatch(wentBack, true)}
          onClose={() => run.dispatch(wentBack, false)}
        />
      )}
      {submit.state && <PayrollSubmitModal run={run} state={submit.state} />}
    </>
  );
}
