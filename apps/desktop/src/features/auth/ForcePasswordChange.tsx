/*
 * Asks for the temporary password and a new one, typed twice, in a dialog above everything else.
 * The form checks the values first; only then does the action send them and put the returned token
 * into the store. A refusal comes back through the action's error and is shown under the fields.
 * Signing out goes straight to the store and needs no valid form.
 */
import { PASSWORD_MAX_LENGTH } from "@quorvex/rules/accounts/passwordLength";
import { Button } from "@quorvex/ui/Button";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { PasswordInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { KeyRound } from "lucide-react";
import { authAPI } from "../../shared/api/services/account.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { logout, passwordChangeDone } from "../../shared/session/authSlice.ts";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { checkPasswordChange, type PasswordChange, passwordRefusalText } from "./passwordChange.ts";
import { texts } from "./texts.ts";

/** Covers the app while a team member has a temporary password. The only ways out: change it, or sign out. */
export default function ForcePasswordChange() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const form = useForm({ currentPassword: "", newPassword: "", repeated: "" }, (values) =>
    checkPasswordChange(values, t),
  );
  // The error is kept inline so that the dialog can word it with passwordRefusalText, next to the
  // fields it concerns.
  const change = useAction(
    async ({ currentPassword, newPassword }: PasswordChange) => {
      // The repeated password goes no further than the form's own check.
      const { token } = await authAPI.changePassword({ currentPassword, newPassword });
      // Reached only when the request succeeds, as a refusal throws before it. The token from the
      // answer must reach the store here, since nothing else in this component keeps it.
      dispatch(passwordChangeDone({ token }));
    },
    { onError: "inline" },
  );

  // Clears the last refusal before checking again; otherwise a second try that fails the form's
  // own check would still show the old answer of the server. The result of form.submit is itself a
  // handler, hence the second pair of brackets.
  function submit() {
    change.clearError();
    return form.submit(change.attempt)();
  }

  // The dialog gets no onClose, so taking it away is left to whoever renders this component.
  return (
    <Dialog
      title={t("auth.forceChange.title")}
      description={t("auth.forceChange.text")}
      icon={KeyRound}
      size="sm"
      topmost
      // It covers the question of whether to close the window, which nobody could then answer.
      isChanged="never"
      onSubmit={submit}
      footer={
        <>
          <Button variant="ghost" className="mr-auto -ml-2" onClick={() => dispatch(logout())}>
            {t("auth.forceChange.signOut")}
          </Button>
          <Button type="submit" variant="primary">
            {t("settings.changePassword.submit")}
          </Button>
        </>
      }
    >
      <PasswordInput
        label={t("auth.forceChange.temporary")}
        autoComplete="current-password"
        {...form.field("currentPassword")}
      />
      <PasswordInput
        label={t("settings.newPassword")}
        hint={t("settings.changePassword.rule")}
        autoComplete="new-password"
        maxLength={PASSWORD_MAX_LENGTH}
        {...form.field("newPassword")}
      />
      <PasswordInput
        label={t("settings.confirmPassword")}
        autoComplete="new-password"
        maxLength={PASSWORD_MAX_LENGTH}
        {...form.field("repeated")}
      />
      <FormError>{change.error && passwordRefusalText(change.error, t)}</FormError>
    </Dialog>
  );
}
