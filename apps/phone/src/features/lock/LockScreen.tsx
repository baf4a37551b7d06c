import { useEffect, useEffectEvent, useState } from "react";
import { logout } from "../../api/auth";
import { IS_DESIGN } from "../../api/buildConfig";
import { BrandScreen } from "../../components/BrandScreen";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { Spinner } from "../../components/Spinner";
import { TextLink } from "../../components/TextLink";
import { biometrics } from "../../device/biometrics";
import { useT } from "../../i18n/language";
import { resetTo } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { loadAutoLock } from "../../session/lock";
import { lockedPath, signOut, unlock } from "../../session/nav";
import { biometricUnlock } from "../../session/store";
import { BIOMETRIC } from "./biometricLabels";
import { PinEntry } from "./PinEntry";

type Mode = "waiting" | "biometric" | "pin" | "wiped";

/** Resolves with what to ask for, or leaves the screen if there is nothing to ask. */
async function openingMode(): Promise<Mode> {
  if (IS_DESIGN) return "biometric";
  const path = (await lockedPath()) ?? PATHS.login;
  if (path !== PATHS.lock) resetTo(path);
  else if ((await loadAutoLock()) === 0) await unlock();
  else
    return (await biometricUnlock.get()) && (await biometrics.isAvailable()) ? "biometric" : "pin";
  return "waiting";
}

export function LockScreen() {
  const t = useT();
  const [mode, setMode] = useState<Mode>("waiting");

  function leaveBy(action: () => Promise<void>): void {
    setMode("waiting");
    void action();
  }

  async function askBiometric(): Promise<void> {
    if (IS_DESIGN || (await biometrics.confirm(t("auth.unlock")))) leaveBy(unlock);
    else setMode("pin");
  }

  async function wipe(): Promise<void> {
    await logout();
    setMode("wiped");
  }

  const open = useEffectEvent(async (opening: Mode) => {
    setMode(opening);
    if (opening === "biometric" && !IS_DESIGN) await askBiometric();
  });
  useEffect(() => void openingMode().then((opening) => open(opening)), []);

  if (mode === "pin")
    return (
      <PinEntry
        onRight={() => leaveBy(unlock)}
        onOutOfTries={() => leaveBy(wipe)}
        onSignOut={() => leaveBy(signOut)}
      />
    );
  return (
    <BrandScreen centered>
      {mode === "waiting" && <Spinner />}
      {mode === "wiped" && (
        <EmptyState icon="lock" tone="rose" title={t("auth.wipedTitle")} text={t("auth.wipedBody")}>
          <Button label={t("auth.signIn")} onPress={() => resetTo(PATHS.login)} />
        </EmptyState>
      )}
      {mode === "biometric" && (
        <>
          <EmptyState icon={BIOMETRIC.icon} title={t(BIOMETRIC.label)} />
          <Button label={t("auth.unlock")} onPress={() => void askBiometric()} />
          <Button variant="soft" label={t("auth.usePin")} onPress={() => setMode("pin")} />
          <TextLink label={t("auth.signOut")} onPress={() => leaveBy(signOut)} />
        </>
      )}
    </BrandScreen>
  );
}
