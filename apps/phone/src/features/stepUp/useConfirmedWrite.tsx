import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import { useState } from "react";
import type { ConfirmedWrite } from "../../api/writes";
import { useBusy } from "../../hooks/useBusy";
import { useWrite, type Write } from "../../hooks/useWrite";
import { StepUpSheet } from "./StepUpSheet";

interface Pending {
  action: StepUpAction;
  send: (stepUpToken: string) => void;
  reason?: string;
}

/** `useWrite` for what needs the password and a code. Draw `sheet`. */
export function useConfirmedWrite(formKey?: string) {
  const writer = useWrite(formKey);
  const [isAsking, ask] = useBusy();
  const [pending, setPending] = useState<Pending | null>(null);

  function confirm<Data>(
    write: ConfirmedWrite<Data>,
    ends: Pick<Write<Data>, "onDone" | "onFailed"> = {},
    reason?: string,
  ): void {
    if (writer.isBusy) return;
    ask(async () => {
      writer.clearFailure();
      // The password and a code would be asked for in vain.
      if (await writer.hasArrived(write, ends)) return;
      const send = (token: string): void => writer.run({ ...ends, send: () => write.send(token) });
      setPending({ action: write.action, reason, send });
    });
  }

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
  return { ...writer, isBusy: writer.isBusy || isAsking, confirm, sheet };
}
