import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import { useState } from "react";
import { StepUpSheet } from "./StepUpSheet";

interface Pending {
  action: StepUpAction;
  send: (stepUpToken: string) => unknown;
  reason?: string;
}

/** Draw `sheet`, and call `confirm(action, send, reason)`. `send` runs with the token, and handles its own failure. */
export function useStepUp() {
  const [pending, setPending] = useState<Pending | null>(null);
  const sheet = (
    <StepUpSheet
      visible={pending !== null}
      action={pending?.action}
      reason={pending?.reason}
      onClose={() => setPending(null)}
      onDone={(token) => {
        setPending(null);
        pending?.send(token);
      }}
    />
  );
  const confirm = (action: StepUpAction, send: Pending["send"], reason?: string): void =>
    setPending({ action, send, reason });
  return { sheet, confirm };
}
