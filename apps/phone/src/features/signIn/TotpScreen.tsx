import { router } from "expo-router";
import { useEffect, useState } from "react";
import { errorOf, type ErrorRecord } from "../../api/apiError";
import { verifyTotp } from "../../api/auth";
import { IS_DESIGN } from "../../api/buildConfig";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { CodeInput } from "../../components/CodeInput";
import { Field } from "../../components/Field";
import { Footnote } from "../../components/Footnote";
import { FormScreen } from "../../components/FormScreen";
import { Note } from "../../components/Note";
import { TextLink } from "../../components/TextLink";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { goBack, useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { markAllOutdated } from "../../lib/queryCache";
import { routeAfterAuth } from "../../session/nav";
import { markEmployerAccessClosed } from "./employerAccess";
import { signInNote } from "./failures";

function FailureNote({ failure }: { failure: ErrorRecord }) {
  const t = useT();
  const { status, sessionUnknown } = failure;
  const isAboutTheCode = status !== undefined && status !== 429 && status < 500 && !sessionUnknown;
  if (!isAboutTheCode) return <Note {...signInNote(failure, t)} />;
  return (
    <Note tone="rose" icon="alert" title={t("auth.codeUsedTitle")} text={t("auth.codeUsedBody")} />
  );
}

/** The second step of a sign-in. Without a challenge it opens the employer area again. */
export function TotpScreen() {
  const t = useT();
  const challengeId = useParam("challengeId");
  const isSignIn = challengeId !== "";
  const [code, setCode] = useState("");
  const [usesBackup, setUsesBackup] = useState(false);
  const writer = useWrite();
  useEffect(() => markEmployerAccessClosed, []);

  function change(typed: string): void {
    writer.clearFailure();
    setCode(typed);
  }
  function verify(entered: string): void {
    if (!entered) return;
    writer.run({
      send: () => verifyTotp({ challengeId, code: entered }),
      async onDone() {
        if (isSignIn) return routeAfterAuth();
        // The screens behind this one were refused: they read again.
        void markAllOutdated();
        goBack(PATHS.employer);
      },
      onFailed: () => setCode(""),
    });
  }

  return (
    <FormScreen
      title={t(isSignIn ? "auth.twoStepSignIn" : "auth.employerAccess")}
      onBack={() => goBack(PATHS.login)}
      actions={
        <>
          {writer.failure !== null && <FailureNote failure={errorOf(writer.failure)} />}
          <Button label={t("auth.verify")} busy={writer.isBusy} onPress={() => verify(code)} />
        </>
      }
    >
      <AppText color="text2">{t(isSignIn ? "auth.twoStepIntro" : "auth.employerIntro")}</AppText>
      {usesBackup ? (
        <Field
          label={t("auth.backupCode")}
          help={t("auth.backupCodeHelp")}
          autoCapitalize="characters"
          autoCorrect={false}
          value={code}
          onChangeText={change}
        />
      ) : (
        <CodeInput
          label={t("auth.suTotpCode")}
          // eslint-disable-next-line jsx-a11y/no-autofocus -- typing the digits is all that this step does
          autoFocus={!IS_DESIGN}
          value={code}
          onChangeText={change}
          onFilled={verify}
        />
      )}
      {usesBackup && isSignIn && <Footnote>{t("auth.noBackupCode")}</Footnote>}
      <TextLink
        label={t(usesBackup ? "auth.useAuthenticatorCode" : "auth.useBackupCode")}
        onPress={() => setUsesBackup(!usesBackup)}
      />
      {!isSignIn && (
        <TextLink
          label={t("auth.setUpAuthenticatorFirst")}
          onPress={() => router.dismissTo(PATHS.totpSetup)}
        />
      )}
    </FormScreen>
  );
}
