import { useEffect, useState } from "react";

/** Copies a text and names it in `copied` for a moment. A clipboard failure is ignored. */
export function useCopied(showMs = 1000) {
  const [last, setLast] = useState<{ name: string }>();
  useEffect(() => {
    if (!last) return undefined;
    const timer = setTimeout(() => setLast(undefined), showMs);
    return () => clearTimeout(timer);
  }, [last, showMs]);
  function copy(name: string, text: string): void {
    navigator.clipboard.writeText(text).then(
      () => setLast({ name }),
      () => {},
    );
  }
  return { copied: last?.name, copy };
}

export type Copier = ReturnType<typeof useCopied>;
