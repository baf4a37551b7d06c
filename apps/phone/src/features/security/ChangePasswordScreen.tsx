/*
 * The form for changing the password: the current one, the new one and its repeat. Each edit goes
 * through `edit`, which also clears old errors, and both the button and the keyboard's Done key
 * end in `submit`. A successful change marks the device list as outdated and goes back to the
 * security page; a failed one stays here and shows its text under the last field.
 */
import { useRef, useState } from "react";
import type { TextInput } from "react-native";
import { changePassword } from "../../api/auth";
import { Button } from "../../components/Button";
import { PasswordField } from "../../components/CredentialFields";
import { Footnote } from "../../components/Footnote";
import { FormScreen } from "../../components/FormScreen";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { MIN_PASSWORD_LENGTH } from "../../lib/credentials";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { invalidate } from "../../lib/queryCache";
import { meetsRules } from "../signIn/NewPasswordFields";

export function ChangePasswordScreen() {
  const t = useT();
  const [form, setForm] = useState({ current: "", password: "", repeat: "" });
  // Set by a submit with differing passwords and cleared by the next edit. It covers the case that
  // the check while typing lets through: a repeat that is still too short.
  const [isWrong, setIsWrong] = useState(false);
  const writer = useWrite();
  const passwordInput = useRef<TextInput>(null);
  const repeatInput = useRef<TextInput>(null);
  const { current, password, repeat } = form;
  // `meetsRules` takes the whole form, so it sees the new password and the repeat together.
  const isComplete = current !== "" && meetsRules(form);
  // The button is disabled while they differ, so the reason has to show before it is pressed.
  const mismatch = isWrong || !password.startsWith(repeat) ? t("profile.passwordsDiffer") : "";

  // A failure or a mismatch belongs to the texts that were submitted, so any edit removes both.
  function edit(change: Partial<typeof form>): void {
    setForm({ ...form, ...change });
    writer.clearFailure();
    setIsWrong(false);
  }

  function submit(): void {
    // This comes before the check for completeness because Done on the keyboard gets here even
    // while the button is disabled. With "abcdef" and the repeat "abc", typing shows no error,
    // since "abc" is how the password starts; Done then sets `isWrong` and the mismatch appears.
    // "abx" shows it at once.
    setIsWrong(password !== repeat);
    if (!isComplete) return;
    writer.run({
      send: () => changePassword(current, password),
      onDone() {
        // The other devices are signed out by the change, so a cached device list would still show
        // them.
        invalidate("me/devices");
        goBack(PATHS.security);
      },
    });
  }
  // The weak and the reused password share one text. Where there is a failure text, it is shown
  // instead of the mismatch.
  const error = writer.text({
    MOBILE_CURRENT_PASSWORD_WRONG: t("profile.currentPasswordWrong"),
    MOBILE_PASSWORD_WEAK: t("profile.passwordRuleFailed"),
    MOBILE_PASSWORD_REUSED: t("profile.passwordRuleFailed"),
  });

  return (
    <FormScreen title={t("profile.changePassword")} onBack={() => goBack(PATHS.security)}>
      <PasswordField
        testID="sec.cur"
        label={t("profile.currentPassword")}
        returnKeyType="next"
        value={current}
        onChangeText={(text) => edit({ current: text })}
        onSubmitEditing={() => passwordInput.current?.focus()}
      />
      <PasswordField
        ref={passwordInput}
        testID="sec.new"
        label={t("profile.newPassword")}
        help={t("profile.newPasswordHelp", { n: MIN_PASSWORD_LENGTH })}
        autoComplete="new-password"
        returnKeyType="next"
        value={password}
        onChangeText={(text) => edit({ password: text })}
        onSubmitEditing={() => repeatInput.current?.focus()}
      />
      <PasswordField
        ref={repeatInput}
        testID="sec.new2"
        label={t("profile.repeatNewPassword")}
        error={error || mismatch || undefined}
        autoComplete="new-password"
        returnKeyType="done"
        value={repeat}
        onChangeText={(text) => edit({ repeat: text })}
        onSubmitEditing={submit}
      />
      <Footnote>{t("profile.otherDevicesSignOut")}</Footnote>
      <Button
        testID="sec.submit"
        label={t("profile.changePassword")}
        disabled={!isComplete}
        busy={writer.isBusy}
        onPress={submit}
      />
    </FormScreen>
  );
}
