/*
 * Puts the security settings on one page in two groups: signing in, and this phone. The password
 * and the PIN open screens of their own, while the authenticator, biometric and auto-lock rows
 * load and change their settings in place.
 */
import { router } from "expo-router";
import { useEffect, useState } from "react";
import { ListItem } from "../../components/ListItem";
import { SectionLabel } from "../../components/SectionLabel";
import { SubPage } from "../../components/SubPage";
import { Toggle } from "../../components/Toggle";
import { useT } from "../../i18n/language";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { biometricUnlock } from "../../session/store";
import { BIOMETRIC } from "../lock/biometricLabels";
import { AuthenticatorRows } from "./AuthenticatorRows";
import { AutoLockField } from "./AutoLockField";

function BiometricRow() {
  const label = useT()(`profile.biometric_${BIOMETRIC.icon}`);
  // Shows on until the stored choice has been read, so a person who turned it off may briefly see
  // the toggle change.
  const [isOn, setIsOn] = useState(true);
  useEffect(() => void biometricUnlock.get().then(setIsOn), []);
  // The toggle moves at once and the choice is stored in the background; nothing here waits for it
  // or shows a failure.
  function change(value: boolean): void {
    setIsOn(value);
    void biometricUnlock.set(value);
  }
  return (
    <ListItem
      leadingIcon={BIOMETRIC.icon}
      title={label}
      right={<Toggle accessibilityLabel={label} value={isOn} onValueChange={change} />}
    />
  );
}

export function SecurityScreen() {
  const t = useT();
  return (
    <SubPage title={t("profile.security")} onBack={goBack}>
      <SectionLabel>{t("profile.signingIn")}</SectionLabel>
      <ListItem
        chevron
        leadingIcon="key"
        title={t("profile.changePassword")}
        onPress={() => router.push(PATHS.changePassword)}
      />
      <AuthenticatorRows />
      <SectionLabel>{t("profile.onThisPhone")}</SectionLabel>
      <ListItem
        chevron
        leadingIcon="lock"
        title={t("auth.changePinTitle")}
        onPress={() => router.push(PATHS.setupLock)}
      />
      <BiometricRow />
      <AutoLockField />
    </SubPage>
  );
}
