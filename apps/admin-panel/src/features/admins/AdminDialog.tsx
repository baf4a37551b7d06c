import type { NewAdmin } from "@quorvex/contracts/api/admin/admins";
import type { AdminView } from "@quorvex/contracts/api/admin/shared";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { Dialog } from "@quorvex/ui/Dialog";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { PasswordInput, TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { nameProblem, newAdminProblems, ROLE_OPTIONS } from "./adminForm.ts";
import { useCreateAdminMutation, useUpdateAdminMutation } from "./adminsApi.ts";

interface Props {
  /** Without it, the dialog creates an administrator. */
  admin?: AdminView;
  onSaved: (admin: AdminView) => void;
  onClose: () => void;
}

export function AdminDialog({ admin, onSaved, onClose }: Props) {
  const [create] = useCreateAdminMutation();
  const [update] = useUpdateAdminMutation();
  const message = useMessage();
  const [opening] = useState<NewAdmin>({
    name: admin?.name ?? "",
    email: "",
    password: "",
    role: admin?.role ?? "viewer",
  });
  const form = useForm(opening, (values) =>
    admin ? { name: nameProblem(values.name) } : newAdminProblems(values),
  );

  const save = ({ name, role, email, password }: NewAdmin) =>
    message.attempt("Could not save the administrator.", async () => {
      const saving = admin
        ? update({ id: admin._id, ...changedValues({ name, role }, opening) })
        : create({ name, role, email: email.trim(), password });
      onSaved(await saving.unwrap());
      onClose();
    });

  return (
    <Dialog
      title={admin ? "Edit administrator" : "New administrator"}
      description={admin?.email}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(save)}
      submitLabel={admin ? "Save" : "Create"}
    >
      {message.line}
      <TextInput label="Name" required {...form.field("name")} />
      {!admin && (
        <>
          <TextInput label="Email" type="email" required {...form.field("email")} />
          <PasswordInput
            label="Password"
            hint="At least 8 characters."
            autoComplete="new-password"
            required
            {...form.field("password")}
          />
        </>
      )}
      <RadioGroup label="Role" options={ROLE_OPTIONS} {...form.field("role")} />
    </Dialog>
  );
}
