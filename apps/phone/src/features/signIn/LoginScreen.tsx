import { router } from "expo-router";
import { useRef, useState } from "react";
import type { TextInput } from "react-native";
import { errorOf } from "../../api/apiError";
import { login } from "../../api/auth";
import { AppText } from "../../components/AppText";
import { BrandScreen } from "../../components/BrandScreen";
import { Button } from "../../components/Button";
import { EmailField, PasswordField } from "../../components/CredentialFields";
import { Note } from "../../components/Note";
import { Row } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { seedFields } from "../../design/seeds";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { isEmail } from "../../lib/credentials";
import { useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import type { signOutReason } from "../../session/signOutReason";
import { isBadCredentials, signInNote } from "./failures";
import { askForDeviceCode, followStep } from "./signInSteps";

/** By the route's `reason`. */
const SIGNED_OUT = {
  expired: { title: "auth.sessionEndedTitle", text: "auth.sessionEndedBody" },
  password: { title: "auth.signedOutTitle", text: "auth.passwordMaybeSaved" },
  deletion: { title: "auth.signedOutTitle", text: "auth.accountMaybeDeleted" },
} as const satisfies Record<ReturnType<typeof signOutReason>, object>;

const isSignedOut = (reason: string): reason is keyof typeof SIGNED_OUT =>
  Object.hasOwn(SIGNED_OUT, reason);

export function LoginScreen() {
  const t = useT();
  const reason = useParam("reason");
  const [email, setEmail] = useState(seedFields.email);
  const [password, setPassword] = useState(seedFields.password);
  const [isEmailWrong, setIsEmailWrong] = useState(false);
  const [isPasswordMissing, setIsPasswordMissing] = useState(false);
  const [hasTried, setHasTried] = useState(false);
  const writer = useWrite();
  const passwordInput = useRef<TextInput>(null);

  function signIn(): void {
    setHasTried(true);
    writer.run({
      send: () => login(email.trim(), password),
      async onDone(step) {
        if (step.step === "device_code")
          askForDeviceCode(step.challengeId, { email: email.trim(), password });
        else await followStep(step);
      },
      onFailed: (error) => isBadCredentials(errorOf(error)) && setPassword(""),
    });
  }

  function submit(): void {
    setIsEmailWrong(!isEmail(email));
    if (!isEmail(email)) return;
    setIsPasswordMissing(!password);
    if (password) signIn();
  }

  return (
    <BrandScreen
      tagline={t("auth.signInTagline")}
      title={t("auth.welcomeBack")}
      subtitle={t("auth.signInSubtitle")}
    >
      {isSignedOut(reason) && !hasTried && (
        <Note
          tone="amber"
          icon="lock"
          title={t(SIGNED_OUT[reason].title)}
          text={t(SIGNED_OUT[reason].text)}
        />
      )}
      {writer.failure !== null && <Note {...signInNote(errorOf(writer.failure), t)} />}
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
      <Button label={t("auth.signIn")} busy={writer.isBusy} onPress={submit} />
      <Row gap={6} style={{ justifyContent: "center", flexWrap: "wrap" }}>
        <AppText variant="sub" color="text2">
          {t("auth.gotInvitation")}
        </AppText>
        <TextLink label={t("auth.useYourCode")} onPress={() => router.push(PATHS.inviteCode)} />
      </Row>
    </BrandScreen>
  );
}
