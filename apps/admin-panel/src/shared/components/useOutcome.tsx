import { detailText } from "../api/failure.ts";
import type { Question } from "./ConfirmDialog.tsx";
import { useConfirm } from "./useConfirm.tsx";
import { useMessage } from "./useMessage.tsx";

interface ConfirmedAction extends Question {
  /** Resolves with the text that reports the success. */
  action: () => Promise<string>;
  /** Shown when a failure has no message of its own. */
  fallback: string;
}

export type Outcome = ReturnType<typeof useOutcome>;

/** Asks before an action and then reports how it went. Render `view` once in the page. */
export function useOutcome() {
  const confirm = useConfirm();
  const message = useMessage();

  function ask({ action, fallback, ...question }: ConfirmedAction): void {
    async function onConfirm() {
      message.clear();
      await action().then(message.success, (failure: unknown) =>
        message.error(detailText(failure, fallback)),
      );
    }
    confirm.ask({ ...question, onConfirm });
  }

  const view = (
    <>
      {message.line && <div ref={reveal}>{message.line}</div>}
      {confirm.dialog}
    </>
  );
  return { ask, clear: message.clear, view };
}

/** The action may have been far down a list. */
function reveal(line: HTMLElement | null): void {
  line?.scrollIntoView({ block: "nearest" });
}
