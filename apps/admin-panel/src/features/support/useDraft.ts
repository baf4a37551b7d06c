import { useState } from "react";
import { detailText } from "../../shared/api/failure.ts";
import { useKeptDraft } from "../../shared/state/drafts.ts";

interface Texts {
  required: string;
  failed: string;
}

/**
 * A text that is written and then sent. It is cleared only once it has been stored. `send` returns why it has sent
 * nothing.
 */
export function useDraft(
  name: string,
  send: (text: string) => Promise<unknown>,
  { required, failed }: Texts,
) {
  const kept = useKeptDraft<string>(name);
  const [text, setText] = useState(() => kept.read() ?? "");
  const [error, setError] = useState("");
  const [isSending, setSending] = useState(false);

  function change(typed: string) {
    if (typed) kept.keep(typed);
    else kept.drop();
    setText(typed);
  }

  async function submit() {
    setError(text.trim() ? "" : required);
    if (!text.trim()) return;
    setSending(true);
    // Whoever leaves now and comes back must not find a text that is already on its way.
    kept.drop();
    try {
      const problem = await send(text);
      if (typeof problem === "string") {
        kept.keep(text);
        setError(problem);
      } else {
        setText("");
      }
    } catch (failure) {
      kept.keep(text);
      setError(detailText(failure, failed));
    }
    setSending(false);
  }

  return { submit, field: { value: text, onChange: change, error, readOnly: isSending } };
}
