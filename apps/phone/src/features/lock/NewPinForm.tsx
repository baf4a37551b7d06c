import { useEffect, useRef, useState } from "react";
import { Keyboard, type TextInput } from "react-native";
import { IS_DESIGN } from "../../api/buildConfig";
import { Button } from "../../components/Button";
import { CodeInput } from "../../components/CodeInput";
import { ListItem } from "../../components/ListItem";
import { Note } from "../../components/Note";
import { SectionLabel } from "../../components/SectionLabel";
import { Toggle } from "../../components/Toggle";
import { biometrics } from "../../device/biometrics";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { CODE_LENGTH } from "../../lib/credentials";
import { biometricUnlock, pinHash } from "../../session/store";
import { BIOMETRIC } from "./biometricLabels";

/** Null on a device that has no biometrics. */
async function storedSwitch(): Promise<boolean | null> {
  return IS_DESIGN || (await biometrics.isAvailable()) ? biometricUnlock.get() : null;
}

export function NewPinForm({ onSaved }: { onSaved: () => void }) {
  const t = useT();
  const [pin, setPin] = useState("");
  const [repeat, setRepeat] = useState("");
  const [usesBiometrics, setUsesBiometrics] = useState<boolean | null>(null);
  const [problem, setProblem] = useState<"auth.pinsDiffer" | "auth.pinNotSaved" | null>(null);
  const [isBusy, run] = useBusy();
  const repeatInput = useRef<TextInput>(null);
  useEffect(() => void storedSwitch().then(setUsesBiometrics), []);

  function changeRepeat(entered: string): void {
    const isComplete = entered.length === CODE_LENGTH;
    const differs = isComplete && entered !== pin;
    setRepeat(differs ? "" : entered);
    setProblem(differs ? "auth.pinsDiffer" : null);
    if (isComplete && !differs) Keyboard.dismiss();
  }

  async function save(): Promise<void> {
    try {
      if (!IS_DESIGN) await pinHash.set(pin);
    } catch {
      return setProblem("auth.pinNotSaved");
    }
    if (usesBiometrics !== null) await biometricUnlock.set(usesBiometrics);
    onSaved();
  }

  return (
    <>
      {usesBiometrics !== null && (
        <ListItem
          leadingIcon={BIOMETRIC.icon}
          title={t(BIOMETRIC.label)}
          right={
            <Toggle
              accessibilityLabel={t(BIOMETRIC.label)}
              value={usesBiometrics}
              onValueChange={setUsesBiometrics}
            />
          }
        />
      )}
      <SectionLabel>{t("auth.newPin")}</SectionLabel>
      <CodeInput
        inField
        mask
        // eslint-disable-next-line jsx-a11y/no-autofocus -- typing the digits is all that this step does
        autoFocus={!IS_DESIGN}
        label={t("auth.newPin")}
        value={pin}
        onChangeText={setPin}
        onFilled={() => repeatInput.current?.focus()}
      />
      <SectionLabel>{t("auth.repeatPin")}</SectionLabel>
      <CodeInput
        inField
        mask
        ref={repeatInput}
        label={t("auth.repeatPin")}
        value={repeat}
        onChangeText={changeRepeat}
        activeIndex={pin.length === CODE_LENGTH ? undefined : -1}
      />
      {problem && <Note tone="rose" icon="alert" title={t(problem)} />}
      <Button
        label={t("auth.continue")}
        disabled={pin.length < CODE_LENGTH || repeat !== pin}
        busy={isBusy}
        onPress={() => run(save)}
      />
    </>
  );
}
