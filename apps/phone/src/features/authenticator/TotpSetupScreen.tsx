import { useState } from "react";
import { totpEnable, totpSetup } from "../../api/auth";
import { Button } from "../../components/Button";
import { Checkbox } from "../../components/Checkbox";
import { CodeInput } from "../../components/CodeInput";
import { ErrorLine } from "../../components/ErrorLine";
import { ListItem } from "../../components/ListItem";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { CODE_LENGTH } from "../../lib/credentials";
import { errorText } from "../../lib/errorText";
import { goBack } from "../../lib/navigation";
import { secretFromOtpauth } from "../../lib/otpauth";
import { invalidate } from "../../lib/queryCache";
import { AddKeyStep, type SetupKey } from "./AddKeyStep";
import { BackupCodes } from "./BackupCodes";
import { SetupStep } from "./SetupStep";

function ExplainStep({ onKey }: { onKey: (key: SetupKey) => void }) {
  const t = useT();
  const [error, setError] = useState("");
  const [isBusy, run] = useBusy();

  async function fetchKey(): Promise<void> {
    try {
      const { otpauthUrl } = await totpSetup();
      const secret = secretFromOtpauth(otpauthUrl);
      if (secret) onKey({ otpauthUrl, secret });
      else setError(t("auth.keyError"));
    } catch (failure) {
      setError(errorText(failure, t, { MOBILE_TOTP_ALREADY: t("profile.totpAlready") }));
    }
  }

  return (
    <SetupStep
      step={1}
      actions={<Button label={t("auth.continue")} busy={isBusy} onPress={() => run(fetchKey)} />}
    >
      <ListItem
        leadingIcon="shield"
        title={t("auth.authenticatorApp")}
        subtitle={t("auth.anyAppWorks")}
      />
      <ErrorLine center text={error} />
    </SetupStep>
  );
}

function VerifyStep({ onEnabled }: { onEnabled: (backupCodes: string[]) => void }) {
  const t = useT();
  const [code, setCode] = useState("");
  const [error, setError] = useState("");
  const [isBusy, run] = useBusy();

  async function enable(entered: string): Promise<void> {
    setError("");
    try {
      onEnabled((await totpEnable(entered)).backupCodes);
      invalidate("me");
    } catch (failure) {
      setCode("");
      setError(
        errorText(failure, t, {
          MOBILE_TOTP_ALREADY: t("profile.totpAlready"),
          MOBILE_TOTP_WRONG: t("profile.totpWrong"),
        }),
      );
    }
  }

  const verify = (entered: string): void => run(() => enable(entered));
  return (
    <SetupStep
      step={3}
      actions={
        <Button
          label={t("auth.verify")}
          disabled={code.length < CODE_LENGTH}
          busy={isBusy}
          onPress={() => verify(code)}
        />
      }
    >
      <CodeInput
        // eslint-disable-next-line jsx-a11y/no-autofocus -- typing the digits is all that this step does
        autoFocus
        label={t("auth.suTotpCode")}
        value={code}
        onChangeText={setCode}
        onFilled={verify}
      />
      <ErrorLine center text={error} />
    </SetupStep>
  );
}

function SaveStep({ codes }: { codes: string[] }) {
  const t = useT();
  const [isSaved, setIsSaved] = useState(false);
  return (
    <SetupStep
      step={4}
      actions={<Button label={t("auth.finish")} disabled={!isSaved} onPress={goBack} />}
    >
      <BackupCodes codes={codes} />
      <Checkbox label={t("auth.codesSaved")} value={isSaved} onChange={setIsSaved} />
    </SetupStep>
  );
}

/** It moves forward only. The authenticator is on from the end of step 3. */
export function TotpSetupScreen() {
  const [setupKey, setSetupKey] = useState<SetupKey | null>(null);
  const [isAdded, setIsAdded] = useState(false);
  const [codes, setCodes] = useState<string[] | null>(null);
  if (!setupKey) return <ExplainStep onKey={setSetupKey} />;
  if (!isAdded) return <AddKeyStep {...setupKey} onAdded={() => setIsAdded(true)} />;
  return codes ? <SaveStep codes={codes} /> : <VerifyStep onEnabled={setCodes} />;
}
