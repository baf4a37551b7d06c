/** The banner's actions. Each is one call, whose answer shows at once and stays until the page's next load. */
import type { CheckedPayRun, StuckResolution } from "@quorvex/contracts/api/payroll";
import type { FinalChoice } from "@quorvex/contracts/finalSubmission";
import type { Json } from "@quorvex/contracts/api/route";
import type { ListedPayRun } from "@quorvex/contracts/payRunViews";
import { companyTransfersApi } from "@quorvex/contracts/api/companyTransfers";
import { toast } from "@quorvex/ui/toast.ts";
import { useEffect, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { call } from "../../../shared/api/client.ts";
import { type Failure, toFailure } from "../../../shared/api/failure.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { payrollAPI } from "../../../shared/api/services/payroll.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { realtime } from "../../../shared/realtime/realtime.ts";
import { renewSnapshots } from "../../payslip/payslipSnapshots.ts";
import { texts } from "../texts.ts";
import { isOtherThanPaid, type LateHours, lateHoursOfRun } from "./lateHours.ts";
import { type LateRow, lateRowsOf } from "./lateRows.ts";
import {
  followSubmission,
  MOST_POLLS,
  notSentText,
  type PollAnswer,
  recordsChangedText,
  rejectionText,
  sendFailureOf,
  type SendPhase,
  stuckFailureText,
} from "./sending.ts";

export interface BatchState {
  busy?: boolean;
  /** True once the run was checked from this banner. */
  checked?: boolean;
  /** Says whose record has changed, once the run was checked or sent. */
  changedMsg?: string;
  send?: SendPhase;
  discarded?: boolean;
}

/** What has to be asked before a run is sent. */
interface Questions {
  id: string;
  /** The run's `batchId`. */
  key: string;
  rows: LateRow[];
  hours: LateHours[];
}

export interface SubmissionsHost {
  companyId: string;
  /** Changes a loaded run on the page. */
  patch: (batchId: string, changes: Partial<Json<ListedPayRun>>) => void;
  onChanged: () => void;
}

/** Ends early when the worker reports that the run is no longer on its way. */
function waitForNews(batchId: string, ms: number): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(finish, ms);
    const stop = realtime.on("submission:update", ({ id, status }) => {
      if (id === batchId && status !== "submitting" && status !== "pending") finish();
    });
    function finish() {
      clearTimeout(timer);
      stop();
      resolve();
    }
  });
}

export function useSubmissions({ companyId, patch, onChanged }: SubmissionsHost) {
  const t = useT(texts);
  const navigate = useNavigate();
  const [states, setStates] = useState<Partial<Record<string, BatchState>>>({});
  const [lateHours, setLateHours] = useState<Questions | null>(null);
  const [late, setLate] = useState<Questions | null>(null);
  const running = useRef(new Set<string>());
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => void (isMounted.current = false);
  }, []);

  const note = (id: string, changes: BatchState) =>
    setStates((all) => ({ ...all, [id]: { ...all[id], ...changes } }));

  async function whileBusy<Result>(
    id: string,
    work: () => Promise<Result>,
    onFailure: (failure: Failure) => void,
  ) {
    if (running.current.has(id)) return null;
    running.current.add(id);
    note(id, { busy: true });
    try {
      return await work();
    } catch (error) {
      onFailure(toFailure(error));
      return null;
    } finally {
      running.current.delete(id);
      note(id, { busy: false });
    }
  }

  function showCheck(id: string, { fpsValidation, submissionStatus }: CheckedPayRun) {
    patch(id, { fpsValidation, submissionStatus, recordsChanged: false });
    note(id, { checked: true, changedMsg: undefined, send: undefined });
  }

  const handleRevalidate = (id: string) =>
    whileBusy(
      id,
      async () => {
        const { data } = await payrollAPI.revalidateBatch(companyId, id);
        showCheck(id, data);
        toast.success(t(data.submissionStatus === "ready" ? "banner.valid" : "banner.stillIssues"));
        onChanged();
      },
      (failure) => {
        if (failure.code !== "PAYROLL_EMPLOYEE_CHANGED")
          return toast.error(serverErrorText(failure, t, t("banner.recheckFailed")), {
            durationMs: 7000,
          });
        const changedMsg = recordsChangedText(failure, t);
        patch(id, { recordsChanged: true });
        note(id, { changedMsg });
        toast.error(changedMsg, { durationMs: 10_000 });
        // A rejected run counts again from now on.
        return onChanged();
      },
    );

  const handleFinalChoice = (id: string, choice: FinalChoice) =>
    whileBusy(
      id,
      async () => {
        showCheck(id, (await payrollAPI.setBatchFinalSubmission(companyId, id, choice)).data);
        patch(id, { finalSubmissionChoice: choice });
        toast.success(t("companySettingsModal.schemeCeased.finalChoice.saved"));
        onChanged();
      },
      (failure) =>
        toast.error(
          serverErrorText(
            failure,
            t,
            t("companySettingsModal.schemeCeased.finalChoice.changeFailed"),
          ),
          { durationMs: 7000 },
        ),
    );

  function showOutcome(id: string, { state, data }: PollAnswer) {
    patch(id, { submissionStatus: state });
    note(id, { send: undefined });
    const long = { durationMs: 9000 };
    if (state === "accepted") toast.success(t("banner.accepted"));
    else if (state === "rejected")
      toast.error(t("banner.rejected", { error: rejectionText(data) }), long);
    else toast.error(state === "draft" ? t("banner.backToDraft") : notSentText(data, t), long);
  }

  async function startPolling(id: string) {
    const answer = await followSubmission({
      poll: () => payrollAPI.pollBatchStatus(companyId, id),
      wait: (ms) => waitForNews(id, ms).then(() => isMounted.current),
      onAttempt: (attempts) => note(id, { send: { phase: "pending", attempts } }),
    });
    if (!isMounted.current) return;
    if (answer) showOutcome(id, answer);
    else note(id, { send: { phase: "pending_timeout", attempts: MOST_POLLS } });
    onChanged();
  }

  const handleSubmit = ({ id, key, hours }: Questions) =>
    whileBusy(
      id,
      async () => {
        const withoutHours = hours.map(({ employeeId, periodStart, enteredAt }) => {
          return { employeeId, periodStart, enteredAt };
        });
        await payrollAPI.submitBatch(companyId, id, { withoutHours });
        void renewSnapshots(companyId, { id, key });
        patch(id, { submissionStatus: "pending", hmrc: {} });
        note(id, { send: { phase: "pending", attempts: 0 } });
        toast.success(t("banner.submitted"));
        void startPolling(id);
      },
      (failure) => {
        const { text, tone, durationMs, phase, changed, reload } = sendFailureOf(failure, t);
        toast[tone ?? "error"](text, { durationMs });
        if (phase) note(id, { send: phase });
        if (changed) {
          patch(id, { recordsChanged: true });
          note(id, { changedMsg: text });
        }
        if (reload) onChanged();
      },
    );

  async function handleSendClick(id: string) {
    const questions = await whileBusy(
      id,
      async (): Promise<Questions> => {
        const { batch, payrolls } = (await payrollAPI.getBatchDetail(companyId, id)).data;
        const hours = await lateHoursOfRun(companyId, payrolls);
        return { id, key: batch.batchId, rows: lateRowsOf(payrolls), hours };
      },
      () => toast.error(t("banner.unreadable")),
    );
    if (questions?.hours.some(isOtherThanPaid)) setLateHours(questions);
    else if (questions) await sendWithReasons(questions);
  }

  async function sendWithReasons(questions: Questions) {
    setLateHours(null);
    if (questions.rows.length > 0) setLate(questions);
    else await handleSubmit(questions);
  }

  async function afterLateReasons(questions: Questions, checked: CheckedPayRun) {
    const { id } = questions;
    showCheck(id, checked);
    setLate(null);
    if (checked.submissionStatus === "ready") {
      await handleSubmit(questions);
    } else {
      toast.error(t("banner.stillIssues"));
      onChanged();
    }
  }

  const doDiscard = (id: string) =>
    whileBusy(
      id,
      async () => {
        await payrollAPI.deleteBatch(companyId, id);
        note(id, { discarded: true });
        toast.success(t("banner.discarded"));
      },
      (failure) =>
        toast.error(serverErrorText(failure, t, t("banner.discardFailed")), { durationMs: 9000 }),
    ).then(onChanged);

  /** The answer may be lost after the run was discarded. The page then offers to go on with it. */
  const doMakeAgain = (id: string) =>
    whileBusy(
      id,
      async () => {
        await payrollAPI.makeAgain(companyId, id);
        void navigate(`/payroll/${companyId}/new?again=${id}`);
      },
      (failure) => {
        toast.error(serverErrorText(failure, t), { durationMs: 9000 });
        onChanged();
      },
    );

  const doResolveStuck = (id: string, action: StuckResolution["action"]) =>
    whileBusy(
      id,
      async () => {
        const answer = await payrollAPI.resolveStuckBatch(
          companyId,
          id,
          action,
          action === "resend",
        );
        patch(id, { submissionStatus: answer.data.submissionStatus, hmrc: {} });
        note(id, { send: undefined });
        toast.success(t(`banner.stuck.done.${action}`), { durationMs: 7000 });
      },
      (failure) => toast.error(stuckFailureText(failure, t), { durationMs: 7000 }),
    ).then(onChanged);

  const markReviewed = (id: string) =>
    whileBusy(
      id,
      async () => {
        await call(companyTransfersApi.carriedReview, { params: { batchId: id } });
        patch(id, { carriedOver: { reviewedAt: new Date().toISOString() } });
        toast.success(t("companyTransfer.carried.reviewedDone"));
      },
      () => toast.error(t("companyTransfer.errors.TRANSFER_SERVER_ERROR")),
    );

  const closeLate = () => setLate(null);
  const closeLateHours = () => setLateHours(null);
  return {
    states,
    lateHours,
    closeLateHours,
    sendWithReasons,
    late,
    closeLate,
    handleRevalidate,
    handleFinalChoice,
    handleSendClick,
    afterLateReasons,
    doDiscard,
    doMakeAgain,
    doResolveStuck,
    markReviewed,
  };
}

export type Submissions = ReturnType<typeof useSubmissions>;
