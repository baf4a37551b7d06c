import type { AdminStatus, AdminView } from "@quorvex/contracts/api/admin/shared";
import { useState } from "react";
import { useConfirm } from "../../shared/components/useConfirm.tsx";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { usePrompt } from "../../shared/components/usePrompt.tsx";
import { setCredentials } from "../../shared/session/authSlice.ts";
import { useAdmin, useAppDispatch } from "../../shared/state/hooks.ts";
import { AdminDialog } from "./AdminDialog.tsx";
import { passwordProblem } from "./adminForm.ts";
import {
  useDeleteAdminMutation,
  useResetAdminPasswordMutation,
  useUpdateAdminMutation,
} from "./adminsApi.ts";

export type AdminActions = ReturnType<typeof useAdminActions>;

/** What the page can do to an administrator, with the dialogs and the message line that go with it. */
export function useAdminActions() {
  const dispatch = useAppDispatch();
  const me = useAdmin();
  const [update] = useUpdateAdminMutation();
  const [resetPassword] = useResetAdminPasswordMutation();
  const [remove] = useDeleteAdminMutation();
  const [editing, setEditing] = useState<{ admin?: AdminView } | null>(null);
  const confirm = useConfirm();
  const prompt = usePrompt();
  const message = useMessage();

  function onSaved(admin: AdminView) {
    message.success(`${editing?.admin ? "Saved" : "Created"} ${admin.email}.`);
    // The header and the menu show the signed-in administrator's name and role.
    if (admin._id === me?._id) dispatch(setCredentials({ user: admin }));
  }

  const setStatus = ({ _id, email }: AdminView, status: AdminStatus) =>
    message.attempt("Could not change the status.", async () => {
      await update({ id: _id, status }).unwrap();
      message.success(`${email} is ${status}.`);
    });

  return {
    messageLine: message.line,
    dialogs: (
      <>
        {editing && <AdminDialog {...editing} onSaved={onSaved} onClose={() => setEditing(null)} />}
        {confirm.dialog}
        {prompt.dialog}
      </>
    ),
    create: () => setEditing({}),
    edit: (admin: AdminView) => setEditing({ admin }),
    enable: (admin: AdminView) => setStatus(admin, "active"),
    disable: (admin: AdminView) =>
      confirm.ask({
        title: "Disable administrator",
        description: `${admin.email} loses access at once, until the account is enabled again.`,
        confirmLabel: "Disable",
        tone: "danger",
        onConfirm: () => setStatus(admin, "disabled"),
      }),
    resetPassword: ({ _id, email }: AdminView) =>
      prompt.ask({
        title: "Reset password",
        description: `Set a new password for ${email}.`,
        label: "New password",
        type: "password",
        placeholder: "min 8 characters",
        confirmLabel: "Update password",
        validate: passwordProblem,
        async onSubmit(password) {
          await resetPassword({ id: _id, password }).unwrap();
          message.success(`Password updated for ${email}.`);
        },
      }),
    remove: ({ _id, email }: AdminView) =>
      confirm.ask({
        title: "Delete administrator",
        description: `Delete ${email}? This can't be undone. Their entries in the audit log stay.`,
        confirmLabel: "Delete",
        tone: "danger",
        onConfirm: () =>
          message.attempt("Could not delete the administrator.", async () => {
            await remove(_id).unwrap();
            message.success(`Deleted ${email}.`);
          }),
      }),
  };
}
