import { REQUEST_LIMITS, type ResolutionType } from "@quorvex/contracts/serviceRequest";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { Textarea } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

const OUTCOMES = {
  resolved: ["no_change", "next_payroll", "corrected", "applied"],
  rejected: ["declined", "no_change"],
} as const;

export type ClosingStatus = keyof typeof OUTCOMES;

type Props = {
  requestRef: string;
  status: ClosingStatus;
  /** Resolves with whether the request was closed. */
  onSubmit: (resolution: { type: ResolutionType; note?: string }) => Promise<boolean>;
  onClose: () => void;
};

export function CloseRequestDialog({ requestRef, status, onSubmit, onClose }: Props) {
  const t = useT(texts);
  const form = useForm<{ type: ResolutionType | ""; note: string }>(
    { type: "", note: "" },
    ({ type }) => ({ type: !type && t("requests.panel.outcomeRequired") }),
  );
  const submit = form.submit(async ({ type, note }) => {
    if (type && (await onSubmit({ type, note: note.trim() || undefined }))) onClose();
  });
  const options = OUTCOMES[status].map((value) => ({
    value,
    label: t(`requests.resolution.${value}`),
    description: value === "next_payroll" ? t("requests.panel.nextPayrollNote") : undefined,
  }));
  return (
    <Dialog
      size="sm"
      title={t(`requests.panel.closeTitle.${status}`, { ref: requestRef })}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={submit}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant={status === "rejected" ? "danger" : "primary"}>
            {t(`requests.move.${status}`)}
          </Button>
        </>
      }
    >
      <RadioGroup label={t("requests.panel.outcome")} options={options} {...form.field("type")} />
      <Textarea
        label={t("requests.panel.note")}
        rows={3}
        maxLength={REQUEST_LIMITS.message}
        {...form.field("note")}
      />
    </Dialog>
  );
}
