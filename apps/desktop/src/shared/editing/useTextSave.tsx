import { CHANGED_MEANWHILE } from "@quorvex/rules/editing/digest";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { serverErrorText } from "../api/serverErrorText.ts";
import { type ActionOptions, useAction } from "../hooks/useAction.ts";
import { sharedT } from "../i18n/translate.ts";
import { ChangedTextDialog } from "./ChangedTextDialog.tsx";

interface Ways<Input> {
  /** Unless it replaces any text, it sends the digest of the text that was loaded. */
  save: (input: Input, replacesAnyText: boolean) => Promise<unknown>;
  /** Saves the input as a record of its own. */
  copy: (input: Input) => Promise<unknown>;
}

/**
 * Saves a record with a long text. If a colleague has changed the text since it was loaded, nothing is saved,
 * and `question` asks what to do with the user's text.
 */
export function useTextSave<Input>(
  { save, copy }: Ways<Input>,
  {
    t = sharedT(),
    fallback,
    isInline = false,
  }: Pick<ActionOptions, "t" | "fallback"> & {
    /** The form shows `error` itself, in place of a toast. */
    isInline?: boolean;
  } = {},
) {
  const [tried, setTried] = useState<Input>();
  const first = useAction(
    (input: Input) => {
      setTried(input);
      return save(input, false);
    },
    {
      onError(failure) {
        if (failure.code !== CHANGED_MEANWHILE.code && !isInline)
          toast.error(serverErrorText(failure, t, fallback));
      },
    },
  );
  const second = useAction((send: () => Promise<unknown>) => send(), { t, fallback });
  const isRefused = first.error?.code === CHANGED_MEANWHILE.code;
  return {
    attempt: first.attempt,
    error: isRefused ? null : first.error,
    question: isRefused && tried !== undefined && (
      <ChangedTextDialog
        onCopy={() => second.attempt(() => copy(tried))}
        onReplace={() => second.attempt(() => save(tried, true))}
        onClose={first.clearError}
      />
    ),
  };
}
