import { useState } from "react";
import { IS_DESIGN } from "../../api/buildConfig";
import { CodeInput } from "../../components/CodeInput";
import { Note } from "../../components/Note";
import { SectionLabel } from "../../components/SectionLabel";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { pinHash } from "../../session/store";

/** Asks an unlocked app's user for the PIN. Wrong tries are not counted here. */
export function CurrentPinField({ onRight }: { onRight: () => void }) {
  const t = useT();
  const [pin, setPin] = useState("");
  const [isWrong, setIsWrong] = useState(false);
  const [, run] = useBusy();

  async function check(entered: string): Promise<void> {
    const isRight = IS_DESIGN || (await pinHash.verify(entered).catch(() => false));
    setPin("");
    setIsWrong(!isRight);
    if (isRight) onRight();
  }

  return (
    <>
      <SectionLabel>{t("auth.currentPin")}</SectionLabel>
      <CodeInput
        inField
        mask
        // eslint-disable-next-line jsx-a11y/no-autofocus -- typing the digits is all that this step does
        autoFocus
        label={t("auth.currentPin")}
        value={pin}
        onChangeText={(text) => {
          setPin(text);
          setIsWrong(false);
        }}
        onFilled={(entered) => run(() => check(entered))}
      />
      {isWrong && <Note tone="rose" icon="alert" title={t("auth.currentPinWrong")} />}
    </>
  );
}
