import type { InviteItem, LinkKind } from "@quorvex/contracts/phoneAccess";
import { errorOf, type ErrorRecord } from "../../api/apiError";
import { acceptInviteItem } from "../../api/invites";
import { Button } from "../../components/Button";
import { ErrorLine } from "../../components/ErrorLine";
import { FormScreen } from "../../components/FormScreen";
import { Note } from "../../components/Note";
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useSecondsLeft } from "../../hooks/useSecondsLeft";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { invalidate } from "../../lib/queryCache";
import { forgetKept } from "../../session/keptWork";
import { EmployeeAnswers, EmployerAnswers, emptyAnswers } from "./AnswerFields";
import { InvitedCompany } from "./InvitedCompany";
import { leaveInvitation, type Outcome } from "./InviteResult";
import { JoiningAccount } from "./JoiningAccount";
import { withLiveToken } from "./letterCode";

interface ConfirmCompanyProps {
  token: string;
  /** The signed-in account's address. */
  email: string;
  kind: LinkKind;
  item: InviteItem;
  onOutcome: (outcome: Outcome) => void;
}

const CLOCK_TIME = new Intl.DateTimeFormat("en-GB", { hour: "2-digit", minute: "2-digit" });

/** Why the last press of Confirm has linked nothing. */
function Refusal({ refusal, text }: { refusal: ErrorRecord; text: string }) {
  const t = useT();
  const { code, status, email, remaining } = refusal;
  // The form itself says until when it is locked.
  if (status === 423) return null;
  if (code !== "MOBILE_INVITE_ANSWER_WRONG")
    return <ErrorLine text={email ? t("auth.otherAddress", { email }) : text} />;
  return (
    <Note
      tone="rose"
      icon="alert"
      title={t("auth.answerWrongTitle")}
      text={
        remaining === 1
          ? t("auth.answerWrongLast")
          : t("auth.answerWrongBody", { left: remaining ?? 0 })
      }
    />
  );
}

export function ConfirmCompany({ token, email, kind, item, onOutcome }: ConfirmCompanyProps) {
  const t = useT();
  const key = `invite:${item.inviteId}`;
  const [answers, changeAnswers] = useKept(key, emptyAnswers(kind, item.needs));
  useReopensAfterLock(Object.values(answers).some(Boolean));
  const { run, isBusy, failure, text, clearFailure } = useWrite();
  const refusal = errorOf(failure);
  const lockEndMs = Date.parse(refusal.lockedUntil ?? item.lockedUntil ?? "") || 0;
  const isLockedOut = useSecondsLeft(lockEndMs) > 0;
  // An empty answer would cost one of the five tries.
  const isComplete = Object.values(answers).every((answer) => answer.trim());

  const accept = (): void =>
    run({
      send: () => withLiveToken(token, (live) => acceptInviteItem(live, item.inviteId, answers)),
      onDone(accepted) {
        invalidate("me");
        forgetKept(key);
        onOutcome(accepted.item.state === "pending_admin" ? "pending" : accepted.link);
      },
      onFailed(error) {
        const { status, code, email: invited } = errorOf(error);
        if (code === "MOBILE_LINK_TAKEN") onOutcome("taken");
        else if (status === 404 && !invited) onOutcome("invalid");
      },
    });

  const Answers = kind === "employee" ? EmployeeAnswers : EmployerAnswers;
  return (
    <FormScreen
      title={t("auth.invitation")}
      onBack={leaveInvitation}
      actions={
        <>
          <Refusal refusal={refusal} text={text()} />
          <Button
            label={t("auth.confirm")}
            disabled={isLockedOut || !isComplete}
            busy={isBusy}
            onPress={accept}
          />
        </>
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
      <JoiningAccount email={email} token={token} />
      <Answers
        needs={item.needs}
        answers={answers}
        onChange={(typed) => {
          if (isLockedOut) return;
          clearFailure();
          changeAnswers(() => typed);
        }}
        editable={!isLockedOut}
      />
    </FormScreen>
  );
}
