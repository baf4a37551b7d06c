import { router } from "expo-router";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { getEmailChange, getMe, startEmailChange, verifyEmailChange } from "../../api/me";
import { createRequest } from "../../api/requests";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { CodeInput } from "../../components/CodeInput";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { EmailField } from "../../components/CredentialFields";
import { ErrorNote } from "../../components/ErrorNote";
import { FormScreen } from "../../components/FormScreen";
import { useEmployment, useMe } from "../../hooks/useActiveLink";
import { useBackAction } from "../../hooks/useBackAction";
import { useBusy } from "../../hooks/useBusy";
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useT } from "../../i18n/language";
import type { Translator } from "../../i18n/translate";
import { CODE_LENGTH, isEmail } from "../../lib/credentials";
import { errorText } from "../../lib/errorText";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { invalidate } from "../../lib/queryCache";
import { forgetKept } from "../../session/keptWork";
import { DISCOVERED_KEY } from "../newJob/useNewJob";
import { showWritten } from "../requests/requestData";
import { refusedCodeText } from "../signIn/failures";
import { SentToLine } from "../signIn/SentToLine";
import { useStepUp } from "../stepUp/useStepUp";

interface Challenge {
  challengeId: string;
  email: string;
}

/** The code is read in another app, so the lock can trip between the two steps. */
const KEPT_KEY = "email";

function leave(): void {
  forgetKept(KEPT_KEY);
  goBack();
}

const failureText = (failure: unknown, t: Translator): string =>
  errorText(failure, t, {
    MOBILE_EMAIL_INVALID: t("profile.emailInvalid"),
    MOBILE_EMAIL_SAME: t("profile.emailSame"),
    MOBILE_EMAIL_TAKEN: t("profile.emailTaken"),
  });

/** The server stores addresses in lower case. */
const isSame = (stored: string | null | undefined, typed: string): boolean =>
  stored === typed.toLowerCase();

/** The challenge of an earlier try for the same address whose answer was lost. */
async function findSentCode(email: string): Promise<Challenge | null> {
  const sent = await getEmailChange().catch(() => null);
  return sent?.challengeId && isSame(sent.email, email)
    ? { challengeId: sent.challengeId, email }
    : null;
}

/** After a failure: an earlier try may have changed the address, and spent the code. */
const hasChangedTo = (email: string): Promise<boolean> =>
  getMe().then(
    ({ account }) => isSame(account.email, email),
    () => false,
  );

function AddressStep({ onSent }: { onSent: (challenge: Challenge) => void }) {
  const t = useT();
  const current = useMe().data?.account.email;
  const stepUp = useStepUp();
  const [typed, changeTyped] = useKept(`${KEPT_KEY}:new`, "");
  useReopensAfterLock(typed !== "");
  const [error, setError] = useState("");
  const [isBusy, run] = useBusy();
  const email = typed.trim();

  async function sendCode(token: string): Promise<void> {
    try {
      onSent({ ...(await startEmailChange(email, token)), email });
    } catch (failure) {
      const sent = await findSentCode(email);
      if (sent) onSent(sent);
      else setError(failureText(failure, t));
    }
  }

  // Checked before the step-up, because an account gets only three codes in 15 minutes.
  function submit(): void {
    if (isBusy) return;
    if (!isEmail(email)) return setError(t("profile.emailInvalid"));
    if (isSame(current, email)) return setError(t("profile.emailSame"));
    run(async () => {
      const sent = error && (await findSentCode(email));
      if (sent) return onSent(sent);
      setError("");
      stepUp.confirm("email_change", (token) => run(() => sendCode(token)));
    });
  }

  return (
    <>
      <ErrorNote text={error} />
      <AppText color="text2">{t("profile.changeEmailIntro")}</AppText>
      <EmailField
        testID="email.new"
        label={t("profile.newEmailLabel")}
        autoComplete="email"
        returnKeyType="done"
        value={typed}
        onChangeText={(text) => changeTyped(() => text)}
        onSubmitEditing={submit}
      />
      <Button
        testID="email.continue"
        label={t("auth.continue")}
        disabled={!email}
        busy={isBusy}
        onPress={submit}
      />
      {stepUp.sheet}
    </>
  );
}

interface OfferProps {
  visible: boolean;
  linkId: string;
  email: string;
  onClose: () => void;
  onError: (text: string) => void;
}

/** The payroll record has an address of its own, which only the payroll team can change. */
function PayrollRecordOffer({ visible, linkId, email, onClose, onError }: OfferProps) {
  const t = useT();
  const [isBusy, run] = useBusy();
  async function ask(): Promise<void> {
    try {
      const { request } = await createRequest({
        linkId,
        kind: "details_change",
        subject: t("profile.updatePayrollEmailSubject"),
        payload: { fields: { email } },
      });
      showWritten(linkId, request);
      router.replace(`${PATHS.requests}/${request.id}`);
      forgetKept(KEPT_KEY);
    } catch (failure) {
      onError(errorText(failure, t));
    }
    onClose();
  }
  return (
    <ConfirmSheet
      visible={visible}
      icon="edit"
      title={t("profile.updatePayrollEmailTitle")}
      body={t("profile.updatePayrollEmailBody")}
      confirmLabel={t("profile.updatePayrollEmailYes")}
      cancelLabel={t("profile.notNow")}
      busy={isBusy}
      onConfirm={() => run(ask)}
      onClose={() => {
        if (isBusy) return;
        onClose();
        leave();
      }}
    />
  );
}

function CodeStep({ challengeId, email }: Challenge) {
  const t = useT();
  const { linkId } = useEmployment();
  const [code, setCode] = useState("");
  const [error, setError] = useState("");
  const [isChanged, setIsChanged] = useState(false);
  const [isOffering, setIsOffering] = useState(false);
  const [isBusy, run] = useBusy();

  /** Ends the step. Verify then only repeats an offer that failed. */
  function succeed(): void {
    setIsChanged(true);
    invalidate("me");
    invalidate(DISCOVERED_KEY);
    if (linkId) setIsOffering(true);
    else leave();
  }

  async function verify(): Promise<void> {
    setError("");
    try {
      if (!isChanged) await verifyEmailChange(challengeId, code);
      succeed();
    } catch (failure) {
      if (await hasChangedTo(email)) return succeed();
      const refusedCode = refusedCodeText(errorOf(failure), t);
      if (refusedCode) setCode("");
      setError(refusedCode ?? failureText(failure, t));
    }
  }

  return (
    <>
      <ErrorNote text={error} />
      <SentToLine email={email} />
      <CodeInput
        // eslint-disable-next-line jsx-a11y/no-autofocus -- typing the digits is all that this step does
        autoFocus
        testID="email.code"
        label={t("auth.suEmailCode")}
        value={code}
        onChangeText={setCode}
      />
      <Button
        testID="email.verify"
        label={t("auth.verify")}
        disabled={code.length < CODE_LENGTH}
        busy={isBusy}
        onPress={() => run(verify)}
      />
      {linkId && (
        <PayrollRecordOffer
          visible={isOffering}
          linkId={linkId}
          email={email}
          onClose={() => setIsOffering(false)}
          onError={setError}
        />
      )}
    </>
  );
}

export function ChangeEmailScreen() {
  const t = useT();
  const [challenge, changeChallenge] = useKept<Challenge | null>(KEPT_KEY, null);
  useReopensAfterLock(challenge !== null);
  useBackAction(challenge !== null, leave);
  return (
    <FormScreen title={t("profile.changeEmail")} onBack={challenge ? leave : goBack}>
      {challenge ? (
        <CodeStep {...challenge} />
      ) : (
        <AddressStep onSent={(sent) => changeChallenge(() => sent)} />
      )}
    </FormScreen>
  );
}
