import type { StepUpAction, StepUpMethod } from "@quorvex/contracts/api/mobile/auth";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { ScrollView, type TextInput } from "react-native";
import { errorOf } from "../../api/apiError";
import { stepUpStart, stepUpVerify } from "../../api/auth";
import { AppText } from "../../components/AppText";
import { BottomSheet } from "../../components/BottomSheet";
import { Button } from "../../components/Button";
import { PasswordField } from "../../components/CredentialFields";
import { ErrorLine } from "../../components/ErrorLine";
import { Field } from "../../components/Field";
import { Column } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { CODE_LENGTH } from "../../lib/credentials";

interface StepUpSheetProps {
  visible: boolean;
  action: StepUpAction | null | undefined;
  onClose: () => void;
  /** The caller closes the sheet and sends its request at once: the token works once. */
  onDone: (stepUpToken: string) => void;
  title?: string;
  /** Says what is being confirmed. */
  reason?: string;
}

type FormProps = Pick<StepUpSheetProps, "onDone"> & { action: StepUpAction };
type Challenge = { challengeId: string; method: StepUpMethod };

const MAX_CODE_LENGTH = 8;

/** Mounted for one opening of the sheet, which is one challenge. */
function StepUpForm({ action, onDone }: FormProps) {
  const t = useT();
  const [challenge, setChallenge] = useState<Challenge>();
  const [password, setPassword] = useState("");
  const [code, setCode] = useState("");
  const [usesBackup, setUsesBackup] = useState(false);
  const starting = useWrite();
  const verifying = useWrite();
  const codeInput = useRef<TextInput>(null);

  const start = useEffectEvent((asked: StepUpAction) =>
    starting.run({ send: () => stepUpStart(asked), onDone: setChallenge }),
  );
  useEffect(() => start(action), [action]);

  if (!challenge && starting.failure === null) {
    return (
      <AppText aria-busy color="text2">
        {t("auth.suPreparing")}
      </AppText>
    );
  }
  const isTotp = challenge?.method === "totp";
  const challengeId = challenge?.challengeId;

  function verify(entered: string): void {
    if (!challengeId) return;
    verifying.run({
      send: () => stepUpVerify({ challengeId, password, code: entered }),
      // The field is gone if the person has closed the sheet meanwhile, which cancels the action.
      onDone: ({ stepUpToken }) => codeInput.current && onDone(stepUpToken),
    });
  }

  function errorLine(): string {
    if (!challenge) return t("auth.suStartError");
    if (verifying.failure === null) return "";
    if (errorOf(verifying.failure).code !== "MOBILE_STEPUP_WRONG") return t("auth.suFailed");
    // The authenticator goes on showing a code that has just been used.
    return isTotp && !usesBackup ? `${t("auth.suWrong")} ${t("auth.suUsed")}` : t("auth.suWrong");
  }

  function changeCode(text: string): void {
    const entered = usesBackup ? text : text.replace(/\s/gu, "").slice(0, MAX_CODE_LENGTH);
    setCode(entered);
    verifying.clearFailure();
    if (password && !usesBackup && entered.length === CODE_LENGTH) verify(entered);
  }

  const codeLabel = t(isTotp ? "auth.suTotpCode" : "auth.suEmailCode");
  return (
    <>
      <PasswordField
        label={t("auth.suPassword")}
        value={password}
        onChangeText={setPassword}
        returnKeyType="next"
        onSubmitEditing={() => codeInput.current?.focus()}
      />
      <Field
        ref={codeInput}
        label={usesBackup ? t("auth.backupCode") : codeLabel}
        help={challenge?.method === "email" ? t("auth.suEmailSent") : undefined}
        inputMode={usesBackup ? "text" : "numeric"}
        autoCapitalize="characters"
        autoCorrect={false}
        autoComplete="one-time-code"
        returnKeyType="done"
        value={code}
        onChangeText={changeCode}
        onSubmitEditing={() => verify(code)}
      />
      <ErrorLine text={errorLine()} />
      {isTotp && (
        <TextLink
          label={t(usesBackup ? "auth.useAuthenticatorCode" : "auth.useBackupCode")}
          onPress={() => setUsesBackup(!usesBackup)}
        />
      )}
      <Button
        label={t("auth.suConfirm")}
        disabled={!password || !code || !challenge}
        busy={verifying.isBusy}
        onPress={() => verify(code)}
      />
    </>
  );
}

/** Asks for the password and a second factor before a sensitive request. */
export function StepUpSheet({ visible, action, onClose, onDone, title, reason }: StepUpSheetProps) {
  const t = useT();
  return (
    <BottomSheet visible={visible} onClose={onClose} title={title ?? t("auth.suTitle")}>
      <ScrollView keyboardShouldPersistTaps="handled">
        <Column gap={12}>
          {Boolean(reason) && <AppText color="text2">{reason}</AppText>}
          {visible && action && <StepUpForm key={action} action={action} onDone={onDone} />}
        </Column>
      </ScrollView>
    </BottomSheet>
  );
}
