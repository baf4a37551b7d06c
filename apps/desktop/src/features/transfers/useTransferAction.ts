/*
 * Reports a failed transfer action as a toast in the reader's language.
 */
import { toast } from "@quorvex/ui/toast.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";
import { transferError } from "./transfers.ts";

/** `useAction` with the transfer screens' own error texts. */
export function useTransferAction<Args extends unknown[]>(
  perform: (...args: Args) => unknown,
  afterFailure?: () => void,
) {
  const t = useT(texts);
  return useAction(perform, {
    onError(failure) {
      toast.error(transferError(failure, t));
      // Runs after the toast, and only on failure, so a caller can refresh what it shows.
      afterFailure?.();
    },
  });
}
