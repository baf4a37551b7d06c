import { router } from "expo-router";
import { useState } from "react";
import { Linking } from "react-native";
import { errorOf } from "../../api/apiError";
import { PRIVACY_URL } from "../../api/buildConfig";
import { registerFromInvite } from "../../api/invites";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { Checkbox } from "../../components/Checkbox";
import { EmailField } from "../../components/CredentialFields";
import { ErrorLine } from "../../components/ErrorLine";
import { FormScreen } from "../../components/FormScreen";
import { Note } from "../../components/Note";
import { TextLink } from "../../components/TextLink";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import type { Translator } from "../../i18n/translate";
import { isEmail } from "../../lib/credentials";
import { goBack, useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { passwordRefusals } from "../signIn/failures";
import { meetsRules, NewPasswordFields, NO_PASSWORD } from "../signIn/NewPasswordFields";
import { askForDeviceCode } from "../signIn/signInSteps";
import { withLiveToken } from "./letterCode";

const refusals = (t: Translator) => ({
  ...passwordRefusals(t),
  MOBILE_EMAIL_INVALID: t("auth.wrongBody"),
  MOBILE_VALIDATION: t("auth.wrongBody"),
  MOBILE_INVITE_INVALID: `${t("auth.resultInvalidTitle")}. ${t("auth.resultInvalidBody")}`,
});

/** The company is linked later, on the invitation, once this account is signed in. */
export function CreateAccountScreen() {
  const t = useT();
  const token = useParam("token");
  const [email, setEmail] = useState("");
  const [entry, setEntry] = useState(NO_PASSWORD);
  const [hasConsented, setHasConsented] = useState(false);
  const [isEmailWrong, setIsEmailWrong] = useState(false);
  const writer = useWrite();
  const { status, isLost } = errorOf(writer.failure);
  const isTaken = status === 409;

  function submit(): void {
    writer.clearFailure();
    setIsEmailWrong(!isEmail(email));
    if (!isEmail(email)) return;
    const credentials = { email: email.trim(), password: entry.password };
    writer.run({
      send: () =>
        withLiveToken(token, (live) =>
          registerFromInvite(live, credentials.email, credentials.password),
        ),
      onDone: ({ challengeId }) => askForDeviceCode(challengeId, credentials),
    });
  }

  const actions = isTaken ? (
    <>
      <Button label={t("auth.signIn")} onPress={() => router.push(PATHS.login)} />
      <Button variant="soft" label={t("auth.useAnotherEmail")} onPress={writer.clearFailure} />
    </>
  ) : (
    <>
      <ErrorLine text={writer.text(refusals(t))} />
      <Button
        label={t("auth.createAccount")}
        disabled={!meetsRules(entry) || !hasConsented}
        busy={writer.isBusy}
        onPress={submit}
      />
    </>
  );
  return (
    <FormScreen
      title={t("auth.createAccount")}
      onBack={() => goBack(PATHS.login)}
      actions={actions}
    >
      {isTaken ? (
        <Note
          tone="amber"
          icon="mail"
          title={t(isLost ? "auth.maybeCreatedTitle" : "auth.emailTakenTitle")}
          text={t(isLost ? "auth.maybeCreatedBody" : "auth.emailTakenBody")}
        />
      ) : (
        <AppText color="text2">{t("auth.createAccountIntro")}</AppText>
      )}
      <EmailField
        value={email}
        onChangeText={setEmail}
        error={isEmailWrong ? t("auth.invalidEmail") : undefined}
      />
      {!isTaken && (
        <>
          <NewPasswordFields value={entry} onChange={setEntry} />
          <Checkbox label={t("auth.consent")} value={hasConsented} onChange={setHasConsented} />
          <TextLink
            align="flex-start"
            label={t("auth.privacyNotice")}
            onPress={() => void Linking.openURL(PRIVACY_URL).catch(() => {})}
          />
        </>
      )}
    </FormScreen>
  );
}
