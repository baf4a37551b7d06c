import { useState } from "react";
import { forgotPassword } from "../../api/auth";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { EmailField } from "../../components/CredentialFields";
import { EmptyState } from "../../components/EmptyState";
import { ErrorLine } from "../../components/ErrorLine";
import { FormScreen } from "../../components/FormScreen";
import { seedFields } from "../../design/seeds";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { isEmail } from "../../lib/credentials";
import { goBack, resetTo } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";

/** It looks the same whether or not the address has an account. */
export function ForgotScreen() {
  const t = useT();
  const [email, setEmail] = useState(seedFields.email);
  const [isEmailWrong, setIsEmailWrong] = useState(false);
  const [isSent, setIsSent] = useState(false);
  const writer = useWrite();
  const frame = { title: t("auth.resetTitle"), onBack: () => goBack(PATHS.login) };

  function submit(): void {
    writer.clearFailure();
    setIsEmailWrong(!isEmail(email));
    if (!isEmail(email)) return;
    writer.run({ send: () => forgotPassword(email.trim()), onDone: () => setIsSent(true) });
  }

  if (isSent) {
    return (
      <FormScreen {...frame}>
        <EmptyState icon="send" title={t("auth.resetSentTitle")} text={t("auth.resetSentBody")}>
          <Button
            variant="soft"
            label={t("auth.backToSignIn")}
            onPress={() => resetTo(PATHS.login)}
          />
        </EmptyState>
      </FormScreen>
    );
  }
  return (
    <FormScreen
      {...frame}
      actions={
        <>
          <ErrorLine text={writer.text()} />
          <Button label={t("auth.sendResetLink")} busy={writer.isBusy} onPress={submit} />
        </>
      }
    >
      <AppText color="text2">{t("auth.resetSubtitle")}</AppText>
      <EmailField
        value={email}
        onChangeText={(typed) => {
          writer.clearFailure();
          setEmail(typed);
        }}
        error={isEmailWrong ? t("auth.invalidEmail") : undefined}
        returnKeyType="done"
        onSubmitEditing={submit}
      />
    </FormScreen>
  );
}
