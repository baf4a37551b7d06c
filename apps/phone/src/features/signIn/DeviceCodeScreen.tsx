import { router } from "expo-router";
import { useEffect, useRef, useState } from "react";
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
import { useBusy } from "../../hooks/useBusy";
import { useSecondsLeft } from "../../hooks/useSecondsLeft";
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
  const [error, setError] = useState("");
  const [isBusy, run] = useBusy();
  const isAnswerLost = useRef(false);
  useEffect(() => forgetCredentials, []);

  async function verify(entered: string): Promise<void> {
    try {
      await followStep(await verifyDeviceCode(challengeId, entered));
    } catch (failure) {
      const { status, code: refusalCode } = errorOf(failure);
      // The code may be spent because it was accepted. The password then suffices.
      const isSpent = isAnswerLost.current && refusalCode === "MOBILE_OTP_INVALID";
      isAnswerLost.current = !status;
      if (isSpent) return resend();
      const refusal = refusedCodeText(errorOf(failure), t);
      setError(refusal ?? t("common.networkError"));
      if (refusal) setCode("");
    }
  }

  function append(digit: string): void {
    if (code.length === CODE_LENGTH) return;
    const entered = code + digit;
    setCode(entered);
    setError("");
    if (entered.length === CODE_LENGTH) run(() => verify(entered));
  }

  async function resend(): Promise<void> {
    setCode("");
    setError("");
    try {
      const step = await signInAgain();
      if (!step) goBack(PATHS.login);
      else if (step.step === "device_code") router.setParams({ challengeId: step.challengeId });
      else await followStep(step);
    } catch (failure) {
      const { title, text } = signInNote(errorOf(failure), t);
      setError(text ? `${title}. ${text}` : title);
    }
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
      <ErrorLine text={error} />
      <Button
        label={t("auth.verify")}
        disabled={code.length < CODE_LENGTH}
        busy={isBusy}
        onPress={() => run(() => verify(code))}
      />
      <ResendLine onResend={() => void resend()} />
    </BrandScreen>
  );
}
