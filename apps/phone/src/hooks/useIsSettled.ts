import { useEffect, useState } from "react";

/** The second tap of a double tap comes within this time. */
const SETTLING_MS = 400;

/**
 * False for a moment after `what` has appeared or changed. A press in that time was meant for what stood there before,
 * such as the button of a form's last step.
 */
export function useIsSettled(what: string): boolean {
  const [settled, setSettled] = useState<string>();
  useEffect(() => {
    const timer = setTimeout(() => setSettled(what), SETTLING_MS);
    return () => clearTimeout(timer);
  }, [what]);
  return settled === what;
}
