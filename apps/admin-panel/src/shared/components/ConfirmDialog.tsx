/*
 * Asks for a yes or no in a small dialog. It keeps no state: the parent opens and closes it
 * through `open`, and reports work in progress through `loading`.
 */
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";

export interface Question {
  title: string;
  description?: ReactNode;
  confirmLabel?: string;
  cancelLabel?: string;
  tone?: "default" | "danger";
}

interface Props extends Question {
  open: boolean;
  /** While it is true, nothing closes the dialog. */
  loading?: boolean;
  /**
   * The result is ignored, so an async function fits. The parent must set `loading` and close the
   * dialog itself.
   */
  onConfirm: () => unknown;
  onCancel: () => void;
}

export function ConfirmDialog({ open, loading, confirmLabel = "Confirm", tone, ...props }: Props) {
  if (!open) return null;
  // Danger adds the warning icon and colours the confirm button. Any other tone leaves the
  // dialog's own defaults.
  const isDanger = tone === "danger";
  return (
    <Dialog
      title={props.title}
      description={props.description}
      size="sm"
      busy={loading}
      onClose={props.onCancel}
      {...(isDanger && { icon: TriangleAlert, tone: "danger" })}
      footer={
        <>
          <DialogCancel>{props.cancelLabel}</DialogCancel>
          <Button
            variant={isDanger ? "danger" : "primary"}
            busy={loading}
            onClick={props.onConfirm}
          >
            {loading ? "Working…" : confirmLabel}
          </Button>
        </>
      }
    />
  );
}
