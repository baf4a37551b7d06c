import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { toFailure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { pickServerMessage, type ServerMessage } from "../../shared/i18n/serverMessage.ts";
import { announceRemovalDecision } from "../../shared/realtime/removalDecisions.ts";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import {
  approveEmployeeDeleteRequest,
  rejectEmployeeDeleteRequest,
} from "../../shared/state/slices/employeeActions.ts";
import { texts } from "./texts.ts";

type Decision = "approved" | "rejected";

interface Options {
  /** "gone": the request was already decided elsewhere. */
  onDone?: (employeeId: string, outcome: Decision | "gone") => void;
}

export type DeleteRequestDecision = ReturnType<typeof useDeleteRequestDecision>;

/** The owner's answer to a team member's request to remove an employee. Render `confirmModal`. */
export function useDeleteRequestDecision({ onDone }: Options) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const [busyId, setBusyId] = useState<string | null>(null);
  const [hmrcQuestion, setHmrcQuestion] = useState<{ id: string; message: string } | null>(null);

  function send(id: string, decision: Decision, confirmHmrcKnown: boolean): Promise<ServerMessage> {
    return decision === "approved"
      ? dispatch(approveEmployeeDeleteRequest({ id, confirmHmrcKnown })).unwrap()
      : dispatch(rejectEmployeeDeleteRequest({ id })).unwrap();
  }

  function finish(id: string, outcome: Decision | "gone"): void {
    announceRemovalDecision();
    onDone?.(id, outcome);
  }

  async function decide(id: string, decision: Decision, confirmHmrcKnown = false): Promise<void> {
    if (!id) return;
    setBusyId(id);
    try {
      const message = pickServerMessage(await send(id, decision, confirmHmrcKnown), t.language);
      toast.success(message || t(`employees.deleteRequest.${decision}`));
      setHmrcQuestion(null);
      finish(id, decision);
    } catch (error) {
      const failure = toFailure(error);
      const mustConfirm = failure.code === "EMPLOYEE_DELETE_HMRC_KNOWN" && !confirmHmrcKnown;
      setHmrcQuestion(mustConfirm ? { id, message: pickServerMessage(failure, t.language) } : null);
      if (mustConfirm) return;
      toast.error(serverErrorText(failure, t, t("employees.deleteRequest.decisionError")));
      if (failure.code === "NO_DELETE_REQUEST") finish(id, "gone");
    } finally {
      setBusyId(null);
    }
  }

  return {
    approve: (employeeId: string) => decide(employeeId, "approved"),
    reject: (employeeId: string) => decide(employeeId, "rejected"),
    busyId,
    confirmModal: hmrcQuestion && (
      <ConfirmDialog
        title={t("employees.deleteRequest.hmrcKnownTitle")}
        message={hmrcQuestion.message}
        confirmLabel={t("employees.deleteRequest.removeAnyway")}
        danger
        onConfirm={() => decide(hmrcQuestion.id, "approved", true)}
        onClose={() => setHmrcQuestion(null)}
      />
    ),
  };
}
