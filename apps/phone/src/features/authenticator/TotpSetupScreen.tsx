/*
 * Takes a person through turning on the authenticator: explain, add the key, verify a code, save
 * the backup codes. TotpSetupScreen owns the progress as one kept object and derives the step from
 * the fields that are filled, so no step number is stored. The steps report their results through
 * callbacks, add merges them, and the next render picks the step that follows. The key comes from
 * the server in the first step, and the code sent in the third turns the authenticator on.
 */
import { useState } from "react";
import { regenerateBackupCodes, totpEnable, totpSetup } from "../../api/auth";
import { Button } from "../../components/Button";
import { Checkbox } from "../../components/Checkbox";
import { CodeInput } from "../../components/CodeInput";
import { ErrorLine } from "../../components/ErrorLine";
import { ListItem } from "../../components/ListItem";
import { Note } from "../../components/Note";
import { useBackAction } from "../../hooks/useBackAction";
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { CODE_LENGTH } from "../../lib/credentials";
import { secretFromOtpauth } from "../../lib/otpauth";
import { invalidate } from "../../lib/queryCache";
import { useConfirmedWrite } from "../stepUp/useConfirmedWrite";
import { AddKeyStep, type SetupKey } from "./AddKeyStep";
import { BackupCodes } from "./BackupCodes";
import { leaveSetup, SETUP_KEY, SetupStep } from "./SetupStep";

function ExplainStep({ onKey }: { onKey: (key: SetupKey) => void }) {
  const t = useT();
  const writer = useWrite();
  const [isKeyMissing, setIsKeyMissing] = useState(false);
  const fetchKey = (): void =>
    writer.run({
      send: totpSetup,
      onDone({ otpauthUrl }) {
        // The request can succeed and still yield no secret. The step then stays and shows the key
        // error; otherwise onKey ends it.
        const secret = secretFromOtpauth(otpauthUrl);
        setIsKeyMissing(!secret);
        if (secret) onKey({ otpauthUrl, secret });
      },
    });
  const error = writer.text({ MOBILE_TOTP_ALREADY: t("profile.totpAlready") });

  return (
    <SetupStep
      step={1}
      actions={<Button label={t("auth.continue")} busy={writer.isBusy} onPress={fetchKey} />}
    >
      <ListItem
        leadingIcon="shield"
        title={t("auth.authenticatorApp")}
        subtitle={t("auth.anyAppWorks")}
      />
      <ErrorLine center text={isKeyMissing ? t("auth.keyError") : error} />
    </SetupStep>
  );
}

function VerifyStep({ onEnabled }: { onEnabled: (backupCodes: string[]) => void }) {
  const t = useT();
  const [code, setCode] = useState("");
  const writer = useWrite();
  // Takes the code as an argument, because onFilled hands over the full code while the state of
  // this render may still lack the last digit.
  const verify = (entered: string): void =>
    writer.run({
      send: () => totpEnable(entered),
      onDone({ backupCodes }) {
        // The codes come with this answer, so they are handed over first. The cached "me" is
        // invalidated after that, since the account has changed.
        onEnabled(backupCodes);
        invalidate("me");
      },
      // Empties the field for another try. It doesn't call clearFailure, so the reason stays until
      // the person types again.
      onFailed: () => setCode(""),
    });
  const error = writer.text({
    MOBILE_TOTP_ALREADY: t("profile.totpAlready"),
    MOBILE_TOTP_WRONG: t("profile.totpWrong"),
  });
  return (
    <SetupStep
      step={3}
      actions={
        <>
          <ErrorLine center text={error} />
          <Button
            label={t("auth.verify")}
            disabled={code.length < CODE_LENGTH}
            busy={writer.isBusy}
            onPress={() => verify(code)}
          />
        </>
      }
    >
      <CodeInput
        // eslint-disable-next-line jsx-a11y/no-autofocus -- typing the digits is all that this step does
        autoFocus
        label={t("auth.suTotpCode")}
        value={code}
        onChangeText={(typed) => {
          writer.clearFailure();
          setCode(typed);
        }}
        onFilled={verify}
      />
    </SetupStep>
  );
}

interface SaveStepProps {
  /** None if they got lost with the answer that turned the authenticator on. */
  codes: string[];
  onCodes: (codes: string[]) => void;
}

function SaveStep({ codes, onCodes }: SaveStepProps) {
  const t = useT();
  // Not kept with the rest of the progress: when the step is mounted anew, the box has to be
  // ticked again.
  const [isSaved, setIsSaved] = useState(false);
  const { confirm, isBusy, text, sheet } = useConfirmedWrite();
  // Making new codes goes through useConfirmedWrite, whose sheet must therefore be rendered below.
  // onCodes then puts them into the kept state, which switches this step over to showing them.
  const makeCodes = (): void =>
    confirm(regenerateBackupCodes(), { onDone: ({ backupCodes }) => onCodes(backupCodes) });
  // Chooses between two forms of the step. With codes there is no back button and Finish waits for
  // the tick; with an empty list leaving is allowed and the button makes new codes.
  const hasCodes = codes.length > 0;
  return (
    <SetupStep
      step={4}
      mayLeave={!hasCodes}
      actions={
        hasCodes ? (
          <Button label={t("auth.finish")} disabled={!isSaved} onPress={leaveSetup} />
        ) : (
          <Button label={t("profile.newBackupCodes")} busy={isBusy} onPress={makeCodes} />
        )
      }
    >
      {hasCodes ? (
        <>
          <BackupCodes codes={codes} />
          <Checkbox label={t("auth.codesSaved")} value={isSaved} onChange={setIsSaved} />
        </>
      ) : (
        <>
          <Note tone="amber" icon="alert" title={t("auth.codesNotSeen")} />
          <ErrorLine center text={text()} />
        </>
      )}
      {sheet}
    </SetupStep>
  );
}

/**
 * An absent field marks what is still to come. For codes, [] differs from undefined: it counts as
 * reached and shows step 4, which offers new ones.
 */
interface Setup {
  setupKey?: SetupKey;
  isAdded?: boolean;
  codes?: string[];
}

/**
 * It moves forward only. The authenticator is on from the end of step 3. People leave the app to install an
 * authenticator or to write the codes down, so the set-up outlasts the lock.
 */
export function TotpSetupScreen() {
  const [{ setupKey, isAdded, codes }, change] = useKept<Setup>(SETUP_KEY, {});
  // Merges instead of replacing: a setupKey followed by isAdded keeps both. Losing the key would
  // send the person back to step 1.
  const add = (step: Setup): void => change((before) => ({ ...before, ...step }));
  // Step 1 has nothing to come back to, so this applies from the moment there is a key.
  useReopensAfterLock(setupKey !== undefined);
  useBackAction(setupKey !== undefined, leaveSetup);
  // The checks run from the earliest step to the latest. With a key and isAdded but no codes, the
  // first two are passed and VerifyStep appears.
  if (!setupKey) return <ExplainStep onKey={(key) => add({ setupKey: key })} />;
  if (!isAdded) return <AddKeyStep {...setupKey} onAdded={() => add({ isAdded: true })} />;
  const showCodes = (made: string[]): void => add({ codes: made });
  return codes ? (
    <SaveStep codes={codes} onCodes={showCodes} />
  ) : (
    <VerifyStep onEnabled={showCodes} />
  );
}
