import { router } from "expo-router";
import { useRef, useState } from "react";
import type { TextInput } from "react-native";
import { errorOf, type ErrorRecord } from "../../api/apiError";
import { login } from "../../api/auth";
import { AppText } from "../../components/AppText";
import { BrandScreen } from "../../components/BrandScreen";
import { Button } from "../../components/Button";
import { EmailField, PasswordField } from "../../components/CredentialFields";
import { Note } from "../../components/Note";
import { Row } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { seedFields } from "../../design/seeds";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { isEmail } from "../../lib/credentials";
import { useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { isBadCredentials, signInNote } from "./failures";
import { askForDeviceCode, followStep } from "./signInSteps";

export function LoginScreen() {
  const t = useT();
  const hasExpired = useParam("reason") === "expired";
  const [email, setEmail] = useState(seedFields.email);
  const [password, setPassword] = useState(seedFields.password);
  const [isEmailWrong, setIsEmailWrong] = useState(false);
  const [isPasswordMissing, setIsPasswordMissing] = useState(false);
  const [failure, setFailure] = useState<ErrorRecord | "expired" | null>(
    hasExpired ? "expired" : null,
  );
  const [isBusy, run] = useBusy();
  const passwordInput = useRef<TextInput>(null);

  async function signIn(): Promise<void> {
    setFailure(null);
    try {
      const step = await login(email.trim(), password);
      if (step.step === "device_code")
        askForDeviceCode(step.challengeId, { email: email.trim(), password });
      else await followStep(step);
    } catch (error) {
      setFailure(errorOf(error));
      if (isBadCredentials(errorOf(error))) setPassword("");
    }
  }

  function submit(): void {
    setIsEmailWrong(!isEmail(email));
    if (!isEmail(email)) return;
    setIsPasswordMissing(!password);
    if (password) run(signIn);
  }

  return (
    <BrandScreen
      tagline={t("auth.signInTagline")}
      title={t("auth.welcomeBack")}
      subtitle={t("auth.signInSubtitle")}
    >
      {failure === "expired" && (
        <Note
          tone="amber"
          icon="lock"
          title={t("auth.sessionEndedTitle")}
          text={t("auth.sessionEndedBody")}
        />
      )}
      {failure && failure !== "expired" && <Note {...signInNote(failure, t)} />}
      <EmailField
        value={email}
        onChangeText={setEmail}
        onBlur={() => email && !isEmail(email) && setIsEmailWrong(true)}
        error={isEmailWrong ? t("auth.invalidEmail") : undefined}
        returnKeyType="next"
        onSubmitEditing={() => passwordInput.current?.focus()}
      />
      <PasswordField
        ref={passwordInput}
        value={password}
        onChangeText={(text) => {
          setPassword(text);
          setIsPasswordMissing(false);
        }}
        error={isPasswordMissing ? t("auth.passwordRequired") : undefined}
        returnKeyType="done"
        onSubmitEditing={submit}
      />
      <TextLink
        align="flex-end"
        label={t("auth.forgotPassword")}
        onPress={() => router.push(PATHS.forgot)}
      />
      <Button label={t("auth.signIn")} busy={isBusy} onPress={submit} />
      <Row gap={6} style={{ justifyContent: "center", flexWrap: "wrap" }}>
        <AppText variant="sub" color="text2">
          {t("auth.gotInvitation")}
        </AppText>
        <TextLink label={t("auth.useYourCode")} onPress={() => router.push(PATHS.inviteCode)} />
      </Row>
    </BrandScreen>
  );
}
