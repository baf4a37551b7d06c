import { useEffect, useState } from "react";
import { IS_DESIGN } from "../../api/buildConfig";
import { BrandScreen } from "../../components/BrandScreen";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { FormScreen } from "../../components/FormScreen";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { goBack, resetTo } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { rememberDestination } from "../../session/destination";
import { isLocked } from "../../session/lock";
import { lockedPath, unlock } from "../../session/nav";
import { SplashArt } from "../boot/Splash";
import { CurrentPinField } from "./CurrentPinField";
import { NewPinForm } from "./NewPinForm";

type Mode = "first" | "change" | null;

/** The device's state decides, not a parameter: a link must not lead to a new PIN without the old one. */
async function openingMode(): Promise<Mode> {
  const path = IS_DESIGN ? PATHS.setupLock : ((await lockedPath()) ?? PATHS.login);
  if (path === PATHS.setupLock) return "first";
  if (path === PATHS.lock && !isLocked()) return "change";
  if (path === PATHS.lock) rememberDestination(PATHS.setupLock);
  resetTo(path);
  return null;
}

function FirstRun() {
  const t = useT();
  const [isSaved, setIsSaved] = useState(false);
  const [isBusy, run] = useBusy();
  if (!isSaved) {
    return (
      <BrandScreen title={t("auth.setPinTitle")} subtitle={t("auth.setPinIntro")}>
        <NewPinForm onSaved={() => setIsSaved(true)} />
      </BrandScreen>
    );
  }
  // The system's own permission dialog follows when the shell registers for push.
  return (
    <BrandScreen centered>
      <EmptyState icon="bell" title={t("auth.notifyTitle")} text={t("auth.notifyBody")} />
      <Button label={t("auth.continue")} busy={isBusy} onPress={() => run(unlock)} />
    </BrandScreen>
  );
}

function ChangePin() {
  const t = useT();
  const [isConfirmed, setIsConfirmed] = useState(false);
  return (
    <FormScreen title={t("auth.changePinTitle")} onBack={goBack}>
      {isConfirmed ? (
        <NewPinForm onSaved={goBack} />
      ) : (
        <CurrentPinField onRight={() => setIsConfirmed(true)} />
      )}
    </FormScreen>
  );
}

export function SetupLockScreen() {
  const [mode, setMode] = useState<Mode>(null);
  useEffect(() => void openingMode().then(setMode), []);
  if (!mode) return <SplashArt />;
  return mode === "first" ? <FirstRun /> : <ChangePin />;
}
