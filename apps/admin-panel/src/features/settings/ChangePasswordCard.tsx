/*
 * Lets signed-in administrators change their own password. The three fields share one state
 * object; `submit` checks the length, then that both entries of the new password agree, and only
 * then calls the server. Problems and success appear in the same message line.
 */
import { MIN_PASSWORD_LENGTH } from "@quorvex/contracts/api/admin/shared";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Form, FormActions, FormGrid } from "@quorvex/ui/Form";
import { PasswordInput } from "@quorvex/ui/TextInput";
import { useState } from "react";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { useChangePasswordMutation } from "../../shared/session/authApi.ts";

const EMPTY = { currentPassword: "", newPassword: "", confirmation: "" };

export function ChangePasswordCard() {
  const [changePassword, { isLoading }] = useChangePasswordMutation();
  const [fields, setFields] = useState(EMPTY);
  const message = useMessage();
  // Gives an input its value and its change handler; the name is checked against the keys of
  // `EMPTY`.
  const field = (name: keyof typeof EMPTY) => ({
    value: fields[name],
    // The spread keeps the other two fields, as `setFields` replaces the whole object.
    onChange: (text: string) => setFields({ ...fields, [name]: text }),
  });

  async function submit() {
    const { currentPassword, newPassword, confirmation } = fields;
    // Length is checked first, so a password that is both too short and mistyped gets only the
    // message about its length.
    if (newPassword.length < MIN_PASSWORD_LENGTH) {
      message.error("New password must be at least 8 characters.");
    } else if (newPassword === confirmation) {
      // The confirmation is compared here and never sent. `unwrap` rejects on failure, which skips
      // the success message and the clearing, so the typed fields remain for another try.
      await message.attempt("Could not change password.", async () => {
        await changePassword({ currentPassword, newPassword }).unwrap();
        message.success("Password changed successfully.");
        // Clears the passwords from the form; with empty fields the button is disabled again.
        setFields(EMPTY);
      });
    } else {
      message.error("New passwords do not match.");
    }
  }

  return (
    <Card title="Change your password">
      <Form onSubmit={submit}>
        <FormGrid columns={3}>
          <PasswordInput
            label="Current password"
            autoComplete="current-password"
            {...field("currentPassword")}
          />
          <PasswordInput
            label="New password"
            autoComplete="new-password"
            {...field("newPassword")}
          />
          <PasswordInput
            label="Confirm new password"
            autoComplete="new-password"
            {...field("confirmation")}
          />
        </FormGrid>
        {message.line}
        <FormActions>
          <p className="mr-auto text-sm text-muted">
            At least 8 characters. Changing it signs out your other sessions.
          </p>
          <Button type="submit" disabled={Object.values(fields).includes("")}>
            {isLoading ? "Saving…" : "Update password"}
          </Button>
        </FormActions>
      </Form>
    </Card>
  );
}
