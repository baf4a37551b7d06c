import { toast } from "@quorvex/ui/toast.ts";
import { useCallback, useLayoutEffect, useRef, useState } from "react";
import { type Failure, toFailure } from "../api/failure.ts";
import { serverErrorText } from "../api/serverErrorText.ts";
import { sharedT, type TextSource } from "../i18n/translate.ts";

export interface ActionOptions {
  /**
   * By default a failure is shown as a toast. With "inline" the screen shows `error` itself;
   * a function decides case by case.
   */
  onError?: "inline" | ((failure: Failure) => void);
  /** For the toast: the feature's `t`, if it has `serverErrors` of its own. */
  t?: TextSource;
  /** For the toast: what to say if the server's message can't be shown. */
  fallback?: string;
}

export interface Action<Args extends unknown[]> {
  /** Starts the action, unless it is running. The function's identity never changes. */
  run: (...args: Args) => void;
  /** Like `run`, for a caller that waits. True if the action ran and succeeded; never rejects. */
  attempt: (...args: Args) => Promise<boolean>;
  pending: boolean;
  error: Failure | null;
  clearError: () => void;
}

/** Something that the user sends. Put what follows a success (toast, close, reload) inside `perform`. */
export function useAction<Args extends unknown[]>(
  perform: (...args: Args) => unknown,
  options: ActionOptions = {},
): Action<Args> {
  const [pending, setPending] = useState(false);
  const [error, setError] = useState<Failure | null>(null);
  // A ref, because the second click of a double click can come before the next render.
  const isRunning = useRef(false);
  const latest = useRef({ perform, options });
  useLayoutEffect(() => {
    latest.current = { perform, options };
  });

  const attempt = useCallback(async (...args: Args) => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setPending(true);
    setError(null);
    try {
      await latest.current.perform(...args);
      return true;
    } catch (thrown) {
      const failure = toFailure(thrown);
      const { onError, t = sharedT(), fallback } = latest.current.options;
      setError(failure);
      if (onError === undefined) toast.error(serverErrorText(failure, t, fallback));
      else if (onError !== "inline") onError(failure);
      return false;
    } finally {
      isRunning.current = false;
      setPending(false);
    }
  }, []);

  const run = useCallback((...args: Args) => void attempt(...args), [attempt]);
  const clearError = useCallback(() => setError(null), []);
  return { run, attempt, pending, error, clearError };
}
