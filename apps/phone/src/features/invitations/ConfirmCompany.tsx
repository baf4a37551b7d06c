import type { InviteItem, LinkKind } from "@quorvex/contracts/phoneAccess";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { acceptInviteItem } from "../../api/invites";
import { Button } from "../../components/Button";
import { ErrorLine } from "../../components/ErrorLine";
import { FormScreen } from "../../components/FormScreen";
import { Note } from "../../components/Note";
import { useBusy } from "../../hooks/useBusy";
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useSecondsLeft } from "../../hooks/useSecondsLeft";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { invalidate } from "../../lib/queryCache";
import { forgetKept } from "../../session/keptWork";
import { EmployeeAnswers, EmployerAnswers, emptyAnswers } from "./AnswerFields";
import { InvitedCompany } from "./InvitedCompany";
import { leaveInvitation, type Outcome } from "./InviteResult";
import { withLiveToken } from "./letterCode";

interface ConfirmCompanyProps {
  token: string;
  kind: LinkKind;
  item: InviteItem;
  onOutcome: (outcome: Outcome) => void;
}

const CLOCK_TIME = new Intl.DateTimeFormat("en-GB", { hour: "2-digit", minute: "2-digit" });

export function ConfirmCompany({ token, kind, item, onOutcome }: ConfirmCompanyProps) {
  const t = useT();
  const key = `invite:${item.inviteId}`;
  const [answers, changeAnswers] = useKept(key, emptyAnswers(kind, item.needs));
  useReopensAfterLock(Object.values(answers).some(Boolean));
  const [failure, setFailure] = useState<unknown>(null);
  const [isBusy, run] = useBusy();
  const refusal = errorOf(failure);
  const lockEndMs = Date.parse(refusal.lockedUntil ?? item.lockedUntil ?? "") || 0;
  const isLockedOut = useSecondsLeft(lockEndMs) > 0;
  const isWrong = refusal.code === "MOBILE_INVITE_ANSWER_WRONG";
  // An empty answer would cost one of the five tries.
  const isComplete = Object.values(answers).every((answer) => answer.trim());

  async function confirm(): Promise<void> {
    setFailure(null);
    try {
      const accepted = await withLiveToken(token, (live) =>
        acceptInviteItem(live, item.inviteId, answers),
      );
      invalidate("me");
      forgetKept(key);
      onOutcome(accepted.item.state === "pending_admin" ? "pending" : accepted.link);
    } catch (error) {
      const { status, code } = errorOf(error);
      if (code === "MOBILE_LINK_TAKEN") onOutcome("taken");
      else if (status === 404) onOutcome("invalid");
      else setFailure(error);
    }
  }

  const Answers = kind === "employee" ? EmployeeAnswers : EmployerAnswers;
  return (
    <FormScreen
      title={t("auth.invitation")}
      onBack={leaveInvitation}
      actions={
        <Button
          label={t("auth.confirm")}
          disabled={isLockedOut || !isComplete}
          busy={isBusy}
          onPress={() => run(confirm)}
        />
      }
    >
      {isLockedOut && (
        <Note
          tone="rose"
          icon="lock"
          title={t("auth.answersLockedTitle")}
          text={t("auth.answersLockedBody", { time: CLOCK_TIME.format(lockEndMs) })}
        />
      )}
      <InvitedCompany kind={kind} item={item} />
      <Answers
        needs={item.needs}
        answers={answers}
        onChange={(typed) => changeAnswers(() => typed)}
        editable={!isLockedOut}
      />
      {isWrong && (
        <Note
          tone="rose"
          icon="alert"
          title={t("auth.answerWrongTitle")}
          text={
            refusal.remaining === 1
              ? t("auth.answerWrongLast")
              : t("auth.answerWrongBody", { left: refusal.remaining ?? 0 })
          }
        />
      )}
      {failure !== null && !isWrong && !isLockedOut && refusal.status !== 423 && (
        <ErrorLine text={errorText(failure, t)} />
      )}
    </FormScreen>
  );
}
