import type { CreatedPayRun, NewPayRun } from "@quorvex/contracts/api/payroll";
import type { Json } from "@quorvex/contracts/api/route";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { useMemo, useState } from "react";
import { useNavigate } from "react-router";
import { toFailure } from "../../../shared/api/failure.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { payrollAPI } from "../../../shared/api/services/payroll.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import type { NoticeState } from "../../../shared/notices/noticeTarget.ts";
import { useAppDispatch } from "../../../shared/state/hooks.ts";
import { createMultiPayroll } from "../../../shared/state/slices/payroll.ts";
import { sendBatchSnapshots } from "../../payslip/payslipSnapshots.ts";
import type { RunInputs } from "./wizardProps.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import { texts } from "../texts.ts";
import { type ChangedPayment, changedPayments } from "./changedPayments.ts";
import { type CreateRefusal, createRefusalOf, isMismatch, sendOutcomeOf } from "./submitOutcome.ts";

type CreatedBatch = Json<CreatedPayRun>["batch"];

interface ReadAgain {
  /** The payments as the user saw them, once the records have been read again. */
  reviewed?: readonly WorkedRow[] | undefined;
}

export type SubmitState =
  /** It can't be answered before the records have been read again. */
  | ({ phase: "confirm" } & ReadAgain)
  /** Other records than the review's have changed these payments. */
  | { phase: "changed"; payments: readonly ChangedPayment[] }
  | { phase: "loading" }
  | { phase: "success"; batch: CreatedBatch }
  /** The run was made, but its FPS didn't pass the checks. */
  | { phase: "draft"; batch: CreatedBatch }
  | { phase: "sendFailed"; batch: CreatedBatch; error?: string; canRetry: boolean }
  /** No answer came. A run that is on its way refuses to be sent again. */
  | { phase: "sendUnknown"; batch: CreatedBatch; canRetry: true }
  | ({ phase: "error" } & CreateRefusal & ReadAgain);

interface Options extends RunInputs {
  worked: readonly WorkedRow[];
  newRun: () => NewPayRun;
  /** The question is whether to save, not to send. */
  savesOnly: boolean;
}

/**
 * The payslips of a larger run (8 MB for 1,000) keep the window and the API busy. They are sent after the
 * FPS has been handed over and the dialog has had a moment to say so.
 */
const MOST_PAYSLIPS_SENT_FIRST = 100;
const LATE_PAYSLIPS_DELAY_MS = 100;

/** Creates the run and hands its FPS over. A create is never repeated unless the user asks. */
export function useSubmitRun({ companyId, data, worked, newRun, savesOnly, ...shell }: Options) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const [state, setState] = useState<SubmitState | null>(null);
  const [mayBeStored, setMayBeStored] = useState(false);
  const reviewed = state && "reviewed" in state ? state.reviewed : undefined;
  const changed = useMemo(
    () => (reviewed ? changedPayments(reviewed, worked, t) : []),
    [reviewed, worked, t],
  );

  /** The records or the rates may have changed since they were read. The rows keep what was typed. */
  const readAgain = async () => ((await shell.refresh()) ? worked : undefined);

  async function ask() {
    setState({ phase: "confirm" });
    const seen = await readAgain();
    setState(seen ? { phase: "confirm", reviewed: seen } : null);
  }

  async function sendCreatedBatch(batch: CreatedBatch) {
    setState({ phase: "loading" });
    try {
      await payrollAPI.submitBatch(companyId, batch._id);
    } catch (thrown) {
      if (toFailure(thrown).unconfirmed)
        return setState({ phase: "sendUnknown", batch, canRetry: true });
      const outcome = sendOutcomeOf(thrown);
      const error = serverErrorText(thrown, t, t("createPayrollModal.submit.sendFailed.message"));
      if (outcome !== "sent")
        return setState({ phase: "sendFailed", batch, error, canRetry: outcome === "retry" });
    }
    setState({ phase: "success", batch });
    shell.onSuccess?.();
  }

  async function createRun() {
    try {
      return (await dispatch(createMultiPayroll({ companyId, ...newRun() })).unwrap()).data;
    } catch (thrown) {
      const refusal = createRefusalOf(thrown, t);
      if (refusal.isUncertain) setMayBeStored(true);
      // A record has changed since the question, or this program calculates otherwise than the server.
      const seen = isMismatch(thrown) ? await readAgain() : undefined;
      const error = seen ? t("createPayrollModal.submit.error.otherFigures") : refusal.error;
      setState({ phase: "error", ...refusal, error, reviewed: seen });
      return null;
    }
  }

  const finish = useAction(async () => {
    // A reload of the records can refuse a row while the question is open. The review then says which.
    if (worked.some(({ refusal }) => refusal)) return setState(null);
    setState({ phase: "loading" });
    const created = await createRun();
    if (!created) return;
    const { batch, payrolls } = created;
    const factsById = new Map(worked.map(({ row, facts }) => [row.id, facts]));
    const withEmployees = payrolls.map((payroll) => ({
      ...payroll,
      _employee: factsById.get(payroll.employee),
    }));
    const sendPayslips = () =>
      void sendBatchSnapshots(companyId, batch._id, withEmployees, data.company);
    const isLarge = payrolls.length > MOST_PAYSLIPS_SENT_FIRST;
    if (!isLarge) sendPayslips();
    if (batch.submissionStatus !== "ready") setState({ phase: "draft", batch });
    // A colleague has entered the references since the question.
    else if (savesOnly) setState({ phase: "sendFailed", batch, canRetry: false });
    else await sendCreatedBatch(batch);
    if (isLarge) setTimeout(sendPayslips, LATE_PAYSLIPS_DELAY_MS);
  });
  const retry = useAction(sendCreatedBatch);

  const shown: SubmitState | null =
    changed.length > 0 ? { phase: "changed", payments: changed } : state;
  return {
    state: shown,
    /** The run exists, so its rows must not be sent again. */
    isStored: state !== null && "batch" in state,
    /** An attempt had no answer. It stays true after the window that said so is closed. */
    mayBeStored,
    ask: () => void ask(),
    dismiss: () => setState(null),
    handleFinish: finish.attempt,
    handleRetrySend: retry.attempt,

    /** On the tax year of the pay run with this payday. */
    openPayroll: (payday: Day) => {
      shell.onClose();
      const ledTo: NoticeState = { taxYear: taxYearOf(payday).label };
      void navigate(`/payroll/${companyId}`, { replace: true, state: ledTo });
    },
  };
}
