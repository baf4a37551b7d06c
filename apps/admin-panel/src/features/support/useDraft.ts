import { useState } from "react";
import { detailText } from "../../shared/api/failure.ts";

interface Texts {
  required: string;
  failed: string;
}

/** A text that is written and then sent. It is cleared only once it has been stored. */
export function useDraft(send: (text: string) => Promise<unknown>, { required, failed }: Texts) {
  const [text, setText] = useState("");
  const [error, setError] = useState("");
  const [isSending, setSending] = useState(false);

  async function submit() {
    setError(text.trim() ? "" : required);
    if (!text.trim()) return;
    setSending(true);
    try {
      await send(text);
      setText("");
    } catch (failure) {
      setError(detailText(failure, failed));
    }
    setSending(false);
  }

  return { submit, field: { value: text, onChange: setText, error, readOnly: isSending } };
}
