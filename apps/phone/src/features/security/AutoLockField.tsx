/*
 * Lets the person pick the auto-lock time and applies it only after a confirmation. A choice waits
 * either for the device's prompt or, where there is none, in `waitingMs`, which holds the PIN
 * sheet open. Both ways end in `apply`, the one place that stores the time.
 */
import { useEffect, useState } from "react";
import { BottomSheet } from "../../components/BottomSheet";
import { SelectField } from "../../components/SelectField";
import { biometrics } from "../../device/biometrics";
import { useT } from "../../i18n/language";
import { AUTO_LOCK_OPTIONS, getAutoLockMs, loadAutoLock, setAutoLockMs } from "../../session/lock";
import { CurrentPinField } from "../lock/CurrentPinField";

/** A change needs the device's own prompt, or the PIN in a browser: whoever finds the app open must not turn the lock off. */
export function AutoLockField() {
  const t = useT();
  const [shownMs, setShownMs] = useState(getAutoLockMs);
  const [waitingMs, setWaitingMs] = useState<number | null>(null);
  const prompt = t("profile.autoLockConfirmPrompt");
  // The first render uses the value already in memory; the loaded one replaces it once it arrives.
  useEffect(() => void loadAutoLock().then(setShownMs), []);

  // The field changes only after the new time is stored, so a failed store leaves the old one
  // showing.
  async function apply(ms: number): Promise<void> {
    setWaitingMs(null);
    await setAutoLockMs(ms);
    setShownMs(ms);
  }

  async function choose(ms: number): Promise<void> {
    // Picking the time already set asks for no confirmation.
    if (ms === shownMs) return;
    if (!biometrics.hasPrompt) setWaitingMs(ms);
    else if (await biometrics.confirm(prompt)) await apply(ms);
  }

  return (
    <>
      <SelectField
        label={t("profile.autoLock")}
        help={t("profile.autoLockHelp")}
        options={AUTO_LOCK_OPTIONS.map(({ key, ms }) => ({
          value: String(ms),
          label: t(`profile.autoLock_${key}`),
        }))}
        value={String(shownMs)}
        onChange={(ms) => void choose(Number(ms))}
      />
      <BottomSheet visible={waitingMs !== null} onClose={() => setWaitingMs(null)} title={prompt}>
        {waitingMs !== null && <CurrentPinField onRight={() => void apply(waitingMs)} />}
      </BottomSheet>
    </>
  );
}
