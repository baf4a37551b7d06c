import { type ReactNode, use, useEffect, useLayoutEffect, useRef } from "react";
import { DraftsContext } from "./formState.ts";

type DraftProps = {
  /** True while it holds a value that hasn't been taken. */
  isChanged: boolean;
  /** What its own button does. The form's button does it too, once the form is saved. */
  onTake: () => unknown;
  className?: string;
  children: ReactNode;
};

/**
 * Part of a form with a value and a button of its own: the one place where a value inside a form needn't be the
 * form's. Closing the dialog and leaving the page ask while it holds something, and saving the form takes it.
 */
export function Draft({ isChanged, onTake, className, children }: DraftProps) {
  const drafts = use(DraftsContext);
  // The save may close the dialog, so the form keeps the function after the draft has gone.
  const take = useRef(onTake);
  useLayoutEffect(() => {
    take.current = onTake;
  });
  useEffect(() => {
    if (!isChanged) return;
    drafts?.add(take);
    return () => void drafts?.delete(take);
  }, [drafts, isChanged]);
  return (
    <div data-changed={isChanged} className={className}>
      {children}
    </div>
  );
}
