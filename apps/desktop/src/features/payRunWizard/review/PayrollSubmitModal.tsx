import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Progress } from "@quorvex/ui/Progress";
import { CircleAlert, CircleCheck, Save, Send, TriangleAlert } from "lucide-react";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { finalChoiceLabel } from "../../fpsMessages/finalChoice.ts";
import { FpsProblems } from "../../fpsMessages/FpsProblems.tsx";
import { FpsWarnings } from "../../fpsMessages/FpsWarnings.tsx";
import type { ChangedPayment } from "../run/changedPayments.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";
import type { CreateRefusal } from "../run/submitOutcome.ts";
import type { SubmitState } from "../run/useSubmitRun.ts";

function RunFigures({ run: { totals, worked, paymentDate, finalChoice } }: { run: PayrollRun }) {
  const t = useT(texts);
  return (
    <DescriptionList
      items={[
        { label: t("createPayrollModal.paymentDate"), value: formatDate(paymentDate) },
        { label: t("createPayrollPage.kpi.employees"), value: worked.length },
        { label: t("createPayrollPage.kpi.gross"), value: formatMoney(totals.gross) },
        { label: t("createPayrollPage.kpi.hmrc"), value: formatMoney(totals.hmrc) },
        { label: t("createPayrollPage.kpi.net"), value: formatMoney(totals.net), strong: true },
        finalChoice !== "none" && {
          label: t("finalChoice.title"),
          value: finalChoiceLabel(finalChoice, t.language),
        },
      ]}
    />
  );
}

function Refusal({ refusal }: { refusal: CreateRefusal }) {
  const t = useT(texts);
  const advice = refusal.leadsToPayroll ? "runExists" : "nothingSaved";
  return (
    <>
      <Banner tone="danger">{refusal.error}</Banner>
      {refusal.conflicts.length > 0 && (
        <DescriptionList
          items={refusal.conflicts.map(({ name, isPaid }) => ({
            label: name,
            value: t(isPaid ? "blocked.paid" : "blocked.unsent"),
          }))}
        />
      )}
      {!refusal.isUncertain && (
        <p className="text-muted">{t(`createPayrollModal.submit.error.${advice}`)}</p>
      )}
    </>
  );
}

const MOST_CHANGES = 10;

function Changes({ payments }: { payments: readonly ChangedPayment[] }) {
  const t = useT(texts);
  const textOf = ({ before, now }: ChangedPayment) => {
    if (!now.summary) return t("createPayrollModal.submit.changed.refused");
    const [was, is] = [before.summary?.netSalary, now.summary.netSalary];
    return was === is
      ? t("createPayrollModal.submit.changed.sameNet")
      : t("createPayrollModal.submit.changed.net", {
          before: was === undefined ? "—" : formatMoney(was),
          now: formatMoney(is),
        });
  };
  const more = payments.length - MOST_CHANGES;
  return (
    <>
      <DescriptionList
        items={payments.slice(0, MOST_CHANGES).map((payment) => ({
          label: payment.now.row.name,
          value: textOf(payment),
        }))}
      />
      {more > 0 && <p className="text-muted">{t("warnings.others", { count: more })}</p>}
    </>
  );
}

function Body({ run, state }: { run: PayrollRun; state: SubmitState }) {
  const t = useT(texts);
  if (state.phase === "changed") return <Changes payments={state.payments} />;
  if (state.phase === "error") return <Refusal refusal={state} />;
  const validation = "batch" in state ? state.batch.fpsValidation : undefined;
  const lacksReason = run.isLate && run.worked.some(({ row }) => !row.lateReason);
  return (
    <>
      {state.phase === "sendFailed" && state.error && <Banner tone="danger">{state.error}</Banner>}
      {state.phase === "draft" && validation ? (
        <FpsProblems validation={validation} />
      ) : (
        <RunFigures run={run} />
      )}
      {state.phase === "confirm" && lacksReason && (
        <Banner tone="warning">{t("createPayrollModal.submit.lateNoReason")}</Banner>
      )}
      {state.phase === "loading" && (
        <Progress
          label={t(`createPayrollModal.submit.${wordingOf(run, "loading")}.title`)}
          hideLabel
          value={null}
        />
      )}
      {validation?.warnings && <FpsWarnings warnings={validation.warnings} />}
    </>
  );
}

/** The texts of a run that can't be sent yet don't say that it is. */
function wordingOf({ missingReferences }: PayrollRun, phase: SubmitState["phase"]) {
  const isSaveOnly = missingReferences.length > 0 && (phase === "confirm" || phase === "loading");
  return isSaveOnly ? (`saveOnly.${phase}` as const) : phase;
}

function Actions({ run, state }: { run: PayrollRun; state: SubmitState }) {
  const t = useT(texts);
  const { submit } = run;
  const toPayroll = (variant: "primary" | "secondary") => (
    <Button variant={variant} onClick={() => submit.openPayroll(run.paymentDate)}>
      {t("createPayrollModal.submit.toPayroll")}
    </Button>
  );
  if (state.phase === "confirm" || state.phase === "loading") {
    const isBusy = state.phase === "loading" || !state.reviewed;
    const [icon, label] =
      run.missingReferences.length > 0
        ? ([Save, "common.save"] as const)
        : ([Send, "createPayrollModal.submit.confirm.send"] as const);
    return (
      <>
        <DialogCancel />
        <Button variant="primary" icon={icon} busy={isBusy} onClick={() => submit.handleFinish()}>
          {t(label)}
        </Button>
      </>
    );
  }
  if (state.phase === "changed")
    return <DialogCancel>{t("createPayrollModal.submit.backToRun")}</DialogCancel>;
  if (state.phase === "error") {
    return (
      <>
        <DialogCancel>{t("createPayrollModal.submit.backToRun")}</DialogCancel>
        {state.leadsToPayroll && toPayroll("primary")}
      </>
    );
  }
  if (!("canRetry" in state) || !state.canRetry) return toPayroll("primary");
  return (
    <>
      {toPayroll("secondary")}
      <Button variant="primary" onClick={() => submit.handleRetrySend(state.batch)}>
        {t("common.retry")}
      </Button>
    </>
  );
}

const LOOK_OF_PHASE = {
  confirm: { icon: Send, tone: "info" },
  changed: { icon: TriangleAlert, tone: "warning" },
  loading: { icon: Send, tone: "info" },
  success: { icon: CircleCheck, tone: "success" },
  draft: { icon: TriangleAlert, tone: "warning" },
  sendFailed: { icon: TriangleAlert, tone: "warning" },
  sendUnknown: { icon: TriangleAlert, tone: "warning" },
  error: { icon: CircleAlert, tone: "danger" },
} as const;

export function PayrollSubmitModal({ run, state }: { run: PayrollRun; state: SubmitState }) {
  const t = useT(texts);
  const { phase } = state;
  const wording = wordingOf(run, phase);
  // Once the run exists there is no way back into the wizard: its rows would be paid twice.
  const canDismiss =
    phase === "changed" || phase === "error" || (phase === "confirm" && state.reviewed);
  return (
    <Dialog
      {...LOOK_OF_PHASE[phase]}
      {...(wording !== phase && { icon: Save })}
      title={t(`createPayrollModal.submit.${wording}.title`)}
      description={t.find(`createPayrollModal.submit.${wording}.text`)}
      onClose={canDismiss ? run.submit.dismiss : undefined}
      footer={<Actions run={run} state={state} />}
    >
      <Body run={run} state={state} />
    </Dialog>
  );
}
