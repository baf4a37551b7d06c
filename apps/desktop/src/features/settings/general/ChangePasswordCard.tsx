/*
 * Lets signed-in users change their password. The form is checked locally first, then the request
 * is sent, and its answer goes to the session state through passwordChangeDone. A refusal is shown
 * inside the form. The texts come from two dictionaries, because the rules and refusals are shared
 * with the auth feature.
 */
import { PASSWORD_MAX_LENGTH } from "@quorvex/rules/accounts/passwordLength";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Form, FormActions, FormError, FormGrid } from "@quorvex/ui/Form";
import { PasswordInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { authAPI } from "../../../shared/api/services/account.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { passwordChangeDone } from "../../../shared/session/authSlice.ts";
import { useAppDispatch } from "../../../shared/state/hooks.ts";
import {
  checkPasswordChange,
  type PasswordChange,
  passwordRefusalText,
} from "../../auth/passwordChange.ts";
import { texts as authTexts } from "../../auth/texts.ts";
import { texts } from "../texts.ts";

/**
 * Both the first values and what the form returns to after a change, so no password stays in the
 * fields.
 */
const EMPTY: PasswordChange = { currentPassword: "", newPassword: "", repeated: "" };
/**
 * Spread into both the new and the repeated field, so they accept the same length. "new-password"
 * tells password managers not to fill in the current one.
 */
const NEW_PASSWORD = { autoComplete: "new-password", maxLength: PASSWORD_MAX_LENGTH };

export function ChangePasswordCard() {
  const t = useT(texts);
  const authT = useT(authTexts);
  const dispatch = useAppDispatch();
  // The check gets authT because its messages are in the auth texts.
  const form = useForm(EMPTY, (values) => checkPasswordChange(values, authT));
  // The repeated password is left out of the request: it only serves the local comparison.
  const change = useAction(
    async ({ currentPassword, newPassword }: PasswordChange) => {
      // The request is awaited before anything is dispatched. If it fails, the session state is
      // untouched, the fields keep their contents and no success message appears.
      dispatch(passwordChangeDone(await authAPI.changePassword({ currentPassword, newPassword })));
      form.reset(EMPTY);
      toast.success(t("settings.changePassword.done"));
    },
    { onError: "inline" },
  );
  // Since the action's errors are "inline", the refusal is rendered from change.error above the
  // button, in the words of passwordRefusalText.
  return (
    <Card
      title={t("settings.passwordSettings")}
      description={t("settings.changePassword.otherSessions")}
    >
      <Form onSubmit={form.submit(change.attempt)}>
        <FormGrid>
          <PasswordInput
            label={t("settings.currentPassword")}
            autoComplete="current-password"
            {...form.field("currentPassword")}
          />
        </FormGrid>
        <FormGrid>
          <PasswordInput
            label={authT("settings.newPassword")}
            hint={authT("settings.changePassword.rule")}
            {...NEW_PASSWORD}
            {...form.field("newPassword")}
          />
          <PasswordInput
            label={authT("settings.confirmPassword")}
            {...NEW_PASSWORD}
            {...form.field("repeated")}
          />
        </FormGrid>
        <FormError>{change.error && passwordRefusalText(change.error, authT)}</FormError>
        <FormActions>
          <Button type="submit" variant="primary">
            {authT("settings.changePassword.submit")}
          </Button>
        </FormActions>
      </Form>
    </Card>
  );
}
