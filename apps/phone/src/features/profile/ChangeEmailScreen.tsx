/*
 * Changes the account's email address in two steps: the new address is checked and a code is sent
 * to it, then the code is verified. The kept challenge decides which step is drawn, so storing it
 * moves the screen on to `CodeStep`. Once the code is accepted, a user with an employment is
 * offered a request to update the payroll record too, while for others the screen closes. Each way
 * out forgets the challenge once there is one.
 */
import { router } from "expo-router";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { isSameEmail, startEmailChange, verifyEmailChange } from "../../api/me";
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
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useWrite, type Writer } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import type { Translator } from "../../i18n/translate";
import { CODE_LENGTH, isEmail } from "../../lib/credentials";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { invalidate } from "../../lib/queryCache";
import { forgetKept } from "../../session/keptWork";
import { DISCOVERED_KEY } from "../newJob/useNewJob";
import { showWritten } from "../requests/requestData";
import { refusedCodeText } from "../signIn/failures";
import { SentToLine } from "../signIn/SentToLine";
import { useConfirmedWrite } from "../stepUp/useConfirmedWrite";

/**
 * The address is kept with the id because the code step both displays it and sends it along with
 * the code.
 */
interface Challenge {
  challengeId: string;
  email: string;
}

/** The code is read in another app, so the lock can trip between the two steps. */
const KEPT_KEY = "email";

/**
 * Without forgetting the challenge first, the next visit would open at the code step again.
 */
function leave(): void {
  forgetKept(KEPT_KEY);
  goBack();
}

/**
 * Keyed by the error code that each text explains; both steps hand the table to their writer.
 */
const refusals = (t: Translator) => ({
  MOBILE_EMAIL_INVALID: t("profile.emailInvalid"),
  MOBILE_EMAIL_SAME: t("profile.emailSame"),
  MOBILE_EMAIL_TAKEN: t("profile.emailTaken"),
});

function AddressStep({ onSent }: { onSent: (challenge: Challenge) => void }) {
  const t = useT();
  const current = useMe().data?.account.email;
  const { confirm, isBusy, text, clearFailure, sheet } = useConfirmedWrite();
  const [typed, changeTyped] = useKept(`${KEPT_KEY}:new`, "");
  // Only an address that has been started is worth coming back to after the lock.
  useReopensAfterLock(typed !== "");
  const [error, setError] = useState("");
  // The checks and the write use the trimmed address, while the field keeps the text as typed.
  const email = typed.trim();

  // Checked before the step-up, because an account gets only three codes in 15 minutes.
  function submit(): void {
    // The keyboard's done key calls this as well, so the busy state of the button alone would not
    // stop a second send.
    if (isBusy) return;
    clearFailure();
    if (!isEmail(email)) return setError(t("profile.emailInvalid"));
    if (isSameEmail(current, email)) return setError(t("profile.emailSame"));
    setError("");
    // The answer is joined with the address to make the `Challenge` that the next step needs.
    confirm(startEmailChange(email), { onDone: (sent) => onSent({ ...sent, email }) });
  }

  return (
    <>
      <ErrorNote text={error || text(refusals(t))} />
      <AppText color="text2">{t("profile.changeEmailIntro")}</AppText>
      <EmailField
        testID="email.new"
        label={t("profile.newEmailLabel")}
        autoComplete="email"
        returnKeyType="done"
        value={typed}
        onChangeText={(address) => changeTyped(() => address)}
        onSubmitEditing={submit}
      />
      <Button
        testID="email.continue"
        label={t("auth.continue")}
        disabled={!email}
        busy={isBusy}
        onPress={submit}
      />
      {sheet}
    </>
  );
}

interface OfferProps {
  visible: boolean;
  linkId: string;
  email: string;
  onClose: () => void;
  writer: Writer;
}

/** The payroll record has an address of its own, which only the payroll team can change. */
function PayrollRecordOffer({ visible, linkId, email, onClose, writer }: OfferProps) {
  const t = useT();
  const { isBusy } = writer;
  // If the request fails, the sheet only closes and the screen stays, so that the error can be
  // read there and Verify can bring the offer back.
  const ask = (): void =>
    writer.run({
      send: (clientId) =>
        createRequest(
          {
            linkId,
            kind: "details_change",
            subject: t("profile.updatePayrollEmailSubject"),
            payload: { fields: { email } },
          },
          clientId,
        ),
      onDone({ request }) {
        showWritten(linkId, request);
        // `replace` takes this screen out of the history, so Back from the request does not return
        // to a finished code step.
        router.replace(`${PATHS.requests}/${request.id}`);
        // Does the clearing that `leave` would do, but without its `goBack`, since the line above
        // has already navigated.
        forgetKept(KEPT_KEY);
      },
      onFailed: onClose,
    });
  return (
    <ConfirmSheet
      visible={visible}
      icon="edit"
      title={t("profile.updatePayrollEmailTitle")}
      body={t("profile.updatePayrollEmailBody")}
      confirmLabel={t("profile.updatePayrollEmailYes")}
      cancelLabel={t("profile.notNow")}
      busy={isBusy}
      onConfirm={ask}
      onClose={() => {
        // A request on its way cannot be dismissed, or `leave` and the navigation in `onDone`
        // could both run. At other times declining ends the whole screen, because the email itself
        // has already been changed.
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
  const [isChanged, setIsChanged] = useState(false);
  const [isOffering, setIsOffering] = useState(false);
  const writer = useWrite();
  // A writer of its own keeps the offer's progress and failure apart from those of the code.
  const offer = useWrite(`${KEPT_KEY}:offer`);

  /** Ends the step. Verify then only repeats an offer that failed. */
  function succeed(): void {
    // From here on the button calls `succeed` and not `verify`, so an accepted code is not sent a
    // second time.
    setIsChanged(true);
    // The account read by `useMe` still carries the old address until it is loaded again.
    invalidate("me");
    invalidate(DISCOVERED_KEY);
    if (linkId) setIsOffering(true);
    else leave();
  }

  const verify = (): void =>
    writer.run({
      send: () => verifyEmailChange(challengeId, code, email),
      onDone: succeed,
      // Only a refused code empties the field. After any other failure the digits stay, and the
      // same code can be sent again.
      onFailed: (failure) => refusedCodeText(errorOf(failure), t) && setCode(""),
    });
  // The wording for a refused code comes first in the note below, then the writer's other
  // failures, and last those of the offer.
  const refusedCode = refusedCodeText(errorOf(writer.failure), t);

  return (
    <>
      <ErrorNote text={refusedCode ?? (writer.text(refusals(t)) || offer.text())} />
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
        busy={writer.isBusy}
        onPress={isChanged ? succeed : verify}
      />
      {linkId && (
        <PayrollRecordOffer
          visible={isOffering}
          linkId={linkId}
          email={email}
          onClose={() => setIsOffering(false)}
          writer={offer}
        />
      )}
    </>
  );
}

export function ChangeEmailScreen() {
  const t = useT();
  const [challenge, changeChallenge] = useKept<Challenge | null>(KEPT_KEY, null);
  useReopensAfterLock(challenge !== null);
  // While a challenge is kept, this and the header's back button both go through `leave`. In the
  // address step there is no challenge to forget, so the header uses plain `goBack`.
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
