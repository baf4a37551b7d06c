import { router } from "expo-router";
import { useEffect, useState } from "react";
import { errorOf } from "../../api/apiError";
import { verifyDeviceCode } from "../../api/auth";
import { AppText } from "../../components/AppText";
import { BrandScreen } from "../../components/BrandScreen";
import { Button } from "../../components/Button";
import { CodeInput } from "../../components/CodeInput";
import { ErrorLine } from "../../components/ErrorLine";
import { Keypad } from "../../components/Keypad";
import { Row } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { useSecondsLeft } from "../../hooks/useSecondsLeft";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { CODE_LENGTH } from "../../lib/credentials";
import { goBack, useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { refusedCodeText, signInNote } from "./failures";
import { SentToLine } from "./SentToLine";
import { followStep, forgetCredentials, signInAgain } from "./signInSteps";

const RESEND_SECONDS = 42;

const cooldownEnd = (): number => Date.now() + RESEND_SECONDS * 1000;

function ResendLine({ onResend }: { onResend: () => void }) {
  const t = useT();
  const [endsAtMs, setEndsAtMs] = useState(cooldownEnd);
  const seconds = Math.min(useSecondsLeft(endsAtMs), RESEND_SECONDS);
  if (seconds > 0) {
    return (
      <AppText variant="sub" color="text2" center tabular>
        {t("auth.resendIn", { time: `0:${String(seconds).padStart(2, "0")}` })}
      </AppText>
    );
  }
  return (
    <TextLink
      label={t("auth.resend")}
      onPress={() => {
        setEndsAtMs(cooldownEnd());
        onResend();
      }}
    />
  );
}

/** The code that is mailed when this device is new to the account. */
export function DeviceCodeScreen() {
  const t = useT();
  const [challengeId, email] = [useParam("challengeId"), useParam("email")];
  const [code, setCode] = useState("");
  const verifying = useWrite();
  const resending = useWrite();
  useEffect(() => forgetCredentials, []);

  const verify = (entered: string): void =>
    verifying.run({
      send: () => verifyDeviceCode(challengeId, entered),
      onDone: followStep,
      onFailed(failure) {
        const { code: refusalCode, isLost } = errorOf(failure);
        // The code may be spent because it was accepted. The password then suffices.
        if (isLost && refusalCode === "MOBILE_OTP_INVALID") resend();
        else if (refusedCodeText(errorOf(failure), t)) setCode("");
      },
    });

  function append(digit: string): void {
    if (code.length === CODE_LENGTH) return;
    const entered = code + digit;
    setCode(entered);
    verifying.clearFailure();
    if (entered.length === CODE_LENGTH) verify(entered);
  }

  function resend(): void {
    setCode("");
    verifying.clearFailure();
    resending.run({
      send: signInAgain,
      async onDone(step) {
        if (!step) goBack(PATHS.login);
        else if (step.step === "device_code") router.setParams({ challengeId: step.challengeId });
        else await followStep(step);
      },
    });
  }

  function errorLine(): string {
    if (verifying.failure !== null)
      return refusedCodeText(errorOf(verifying.failure), t) ?? t("common.networkError");
    if (resending.failure === null) return "";
    const { title, text } = signInNote(errorOf(resending.failure), t);
    return text ? `${title}. ${text}` : title;
  }

  return (
    <BrandScreen
      title={t("auth.checkEmail")}
      footer={<Keypad onKey={append} onDelete={() => setCode(code.slice(0, -1))} />}
    >
      <Row gap={12} style={{ justifyContent: "space-between" }}>
        <SentToLine email={email} />
        <TextLink label={t("auth.change")} onPress={() => goBack(PATHS.login)} />
      </Row>
      <CodeInput value={code} activeIndex={code.length} />
      <ErrorLine text={errorLine()} />
      <Button
        label={t("auth.verify")}
        disabled={code.length < CODE_LENGTH}
        busy={verifying.isBusy}
        onPress={() => verify(code)}
      />
      <ResendLine onResend={resend} />
    </BrandScreen>
  );
}
