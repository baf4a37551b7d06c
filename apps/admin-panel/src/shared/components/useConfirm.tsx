import { useState } from "react";
import { ConfirmDialog, type Question } from "./ConfirmDialog.tsx";

interface Asked extends Question {
  /** Shows its own failure on the page: the dialog closes either way. */
  onConfirm?: () => unknown;
}

/** Asks before an action. Render `dialog` somewhere in the page. */
export function useConfirm() {
  const [asked, setAsked] = useState<Asked | null>(null);
  const [loading, setLoading] = useState(false);

  async function confirm() {
    setLoading(true);
    try {
      await asked?.onConfirm?.();
    } finally {
      setLoading(false);
      setAsked(null);
    }
  }

  const dialog = asked && (
    <ConfirmDialog
      {...asked}
      open
      loading={loading}
      onConfirm={confirm}
      onCancel={() => setAsked(null)}
    />
  );
  return { ask: (question: Asked) => setAsked(question), dialog };
}
