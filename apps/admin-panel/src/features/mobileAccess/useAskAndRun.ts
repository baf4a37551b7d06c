import type { useConfirm } from "../../shared/components/useConfirm.tsx";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { failureText } from "./mobileAccessApi.ts";

export type Ask = ReturnType<typeof useConfirm>["ask"];

/** Runs a change after the page's confirmation. `line` shows its failure in the section that asked. */
export function useAskAndRun(ask: Ask) {
  const { line, clear, error } = useMessage();

  function askAndRun(question: Parameters<Ask>[0], run: () => { unwrap: () => Promise<unknown> }) {
    function onConfirm() {
      clear();
      return run()
        .unwrap()
        .catch((failure: unknown) => error(failureText(failure)));
    }
    ask({ ...question, onConfirm });
  }

  return { line, clear, askAndRun };
}
