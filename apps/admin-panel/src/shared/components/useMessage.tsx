import { Banner } from "@quorvex/ui/Banner";
import { useState } from "react";
import { detailText } from "../api/failure.ts";

/** A page's line for the outcome of its last action. Render `line` where it belongs. */
export function useMessage() {
  const [shown, setShown] = useState<{ tone: "success" | "danger"; text: string } | null>(null);
  const clear = () => setShown(null);
  const error = (text: string) => setShown({ tone: "danger", text });

  return {
    line: shown && <Banner tone={shown.tone}>{shown.text}</Banner>,
    clear,
    error,
    success: (text: string) => setShown({ tone: "success", text }),
    /**
     * Clears the line and runs `action`. A failure shows the server's message, or `fallback`. Returns whether
     * the action succeeded.
     */
    async attempt(fallback: string, action: () => Promise<unknown>): Promise<boolean> {
      clear();
      try {
        await action();
        return true;
      } catch (failure) {
        error(detailText(failure, fallback));
        return false;
      }
    },
  };
}
