/*
 * Shows the dialog in which an administrator carries out an action on a transfer, with a mandatory
 * reason and, for some actions, one further field. The `action` decides the texts, the kind of
 * field and the danger look. The form holds both values as text and checks them; `send` then
 * converts them and hands them to `onSubmit`. The dialog closes only if that succeeds, otherwise
 * the entries stay and the failure is shown above them.
 */
import { EVIDENCE_MAX } from "@quorvex/contracts/api/transferCasework";
import { TRANSFER_LIMITS } from "@quorvex/contracts/companyTransfer";
import type { AdminTransferDetail } from "@quorvex/contracts/companyTransferViews";
import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { NumberInput } from "@quorvex/ui/NumberInput";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { type Action, type ActionField, failureText } from "./actions.ts";
import type { ActionFields } from "./transfersApi.ts";

type Candidates = AdminTransferDetail["candidates"];

interface FieldProps {
  field: ActionField;
  candidates: Candidates;
  value: string;
  onChange: (value: string) => void;
  /**
   * `false` is what the form's `&&` checks give for a valid value.
   */
  error: string | false | undefined;
}

function FurtherField({
  field: { type, label, hint, options },
  candidates,
  ...control
}: FieldProps) {
  if (type === "select") return <CustomSelect label={label} options={options} {...control} />;
  if (type === "candidates") {
    const companies = candidates.map(({ companyId, companyName, office }) => ({
      value: companyId,
      label: `${companyName} — ${office}`,
    }));
    return (
      <CustomSelect
        label={label}
        placeholder="Choose the company…"
        options={companies}
        {...control}
      />
    );
  }
  if (type === "number") {
    // The form holds text, the number input a number or null. Empty text is turned into null
    // first, since `Number("")` is 0 and would show a figure that nobody entered.
    const { value, onChange, error } = control;
    return (
      <NumberInput
        label={label}
        hint={hint}
        decimals={0}
        value={value === "" ? null : Number(value)}
        onChange={(number) => onChange(String(number ?? ""))}
        error={error}
      />
    );
  }
  return <TextInput label={label} hint={hint} maxLength={EVIDENCE_MAX} {...control} />;
}

interface Props {
  action: Action;
  candidates: Candidates;
  /** If it throws, the dialog stays open and says why. */
  onSubmit: (fields: ActionFields) => Promise<unknown>;
  onClose: () => void;
}

export function ActionDialog({ action, candidates, onSubmit, onClose }: Props) {
  const { field, danger } = action;
  const [failure, setFailure] = useState("");
  const [busy, setBusy] = useState(false);
  // The further value is required only if the action has a field. Blanks alone don't count as an
  // entry, but the text "0" does.
  const form = useForm({ further: field?.initial ?? "", reason: "" }, ({ further, reason }) => ({
    further: field && !further.trim() && `${field.label} is required`,
    reason: !reason.trim() && "A reason is required",
  }));

  async function send({ further, reason }: typeof form.values) {
    // Relies on the check above: empty text would become 0 here.
    const value = field?.type === "number" ? Number(further) : further;
    setFailure("");
    setBusy(true);
    try {
      // The field's name becomes the key: a number field `days` holding "30" is sent as `days: 30`
      // beside the reason. Without a field, the reason goes alone.
      await onSubmit({ reason: reason.trim(), ...(field && { [field.name]: value }) });
      onClose();
    } catch (error) {
      setFailure(failureText(error));
    }
    // Reached after a failure too, as the `catch` doesn't rethrow, so the dialog can be used
    // again.
    setBusy(false);
  }

  return (
    <Dialog
      title={action.label}
      description={action.description}
      {...(danger && { icon: TriangleAlert, tone: "danger" })}
      busy={busy}
      closeByPointerOnly
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(send)}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant={danger ? "danger" : "primary"}>
            {busy ? "Working…" : action.label}
          </Button>
        </>
      }
    >
      <FormError>{failure}</FormError>
      {field && <FurtherField field={field} candidates={candidates} {...form.field("further")} />}
      <Textarea
        label="Reason (kept in the transfer history and the audit log)"
        rows={3}
        maxLength={TRANSFER_LIMITS.reason}
        {...form.field("reason")}
      />
    </Dialog>
  );
}
