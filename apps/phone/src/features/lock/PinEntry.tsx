import { useRef, useState } from "react";
import { IS_DESIGN } from "../../api/buildConfig";
import { AppText } from "../../components/AppText";
import { BrandScreen } from "../../components/BrandScreen";
import { ErrorLine } from "../../components/ErrorLine";
import { Keypad } from "../../components/Keypad";
import { PinDots } from "../../components/PinDots";
import { Column } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { CODE_LENGTH } from "../../lib/credentials";
import { pinHash } from "../../session/store";

const MAX_PIN_TRIES = 5;

interface PinEntryProps {
  onRight: () => void;
  onOutOfTries: () => void;
  onSignOut: () => void;
}

export function PinEntry({ onRight, onOutOfTries, onSignOut }: PinEntryProps) {
  const t = useT();
  const [pin, setPin] = useState("");
  const [error, setError] = useState("");
  const [isChecking, run] = useBusy();
  const triesLeft = useRef(MAX_PIN_TRIES);

  async function check(entered: string): Promise<void> {
    const isRight = IS_DESIGN || (await pinHash.verify(entered).catch(() => null));
    if (isRight) return onRight();
    setPin("");
    if (isRight === null) return setError(t("auth.pinUnreadable"));
    const left = --triesLeft.current;
    if (left === 0) onOutOfTries();
    else setError(left === 1 ? t("auth.wrongPinLast") : t("auth.wrongPin", { left }));
  }

  function append(digit: string): void {
    if (isChecking) return;
    const entered = pin + digit;
    setPin(entered);
    setError("");
    if (entered.length === CODE_LENGTH) run(() => check(entered));
  }

  return (
    <BrandScreen
      centered
      footer={<Keypad onKey={append} onDelete={() => setPin(pin.slice(0, -1))} />}
    >
      <Column gap={20}>
        <AppText role="heading" variant="sheetTitle" center>
          {t("auth.enterPin")}
        </AppText>
        <PinDots filled={pin.length} />
        <ErrorLine text={error} center />
        <TextLink label={t("auth.signOut")} onPress={onSignOut} />
      </Column>
    </BrandScreen>
  );
}
