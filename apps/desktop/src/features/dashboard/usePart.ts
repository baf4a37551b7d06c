import { useState } from "react";
import { useLoad } from "../../shared/hooks/useLoad.ts";

/** What the summary gave a card. The card reads its own route only if that is missing, or to reload. */
export function usePart<Data>(
  given: Data | undefined,
  load: (signal: AbortSignal) => Promise<Data>,
) {
  const [isStale, setStale] = useState(false);
  const own = useLoad(load, [], { enabled: given === undefined || isStale });
  const data = own.data === undefined ? given : own.data;
  return {
    data,
    failed: data === undefined && own.status === "failed",
    reload: () => {
      setStale(true);
      own.reload();
    },
  };
}
