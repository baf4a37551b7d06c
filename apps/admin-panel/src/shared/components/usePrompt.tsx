import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { TextInput } from "@quorvex/ui/TextInput";
import { useState } from "react";
import { errorText } from "../api/failure.ts";

interface Prompt {
  title: string;
  description?: string;
  label?: string;
  type?: "text" | "password" | "email" | "number";
  placeholder?: string;
  confirmLabel?: string;
  defaultValue?: string;
  /** Returns the error to show, or nothing for an acceptable text. */
  validate?: (text: string) => string | false | undefined;
  /** If it throws, the dialog stays open and shows the message. */
  onSubmit: (text: string) => unknown;
}

function PromptDialog({ prompt, onClose }: { prompt: Prompt; onClose: () => void }) {
  const [text, setText] = useState(prompt.defaultValue ?? "");
  const [error, setError] = useState("");
  const [busy, setBusy] = useState(false);

  async function submit() {
    const problem = prompt.validate?.(text) || "";
    setError(problem);
    if (problem) return;
    setBusy(true);
    try {
      await prompt.onSubmit(text);
      onClose();
    } catch (failure) {
      setError(errorText(failure, (failure instanceof Error && failure.message) || "Failed"));
    }
    setBusy(false);
  }

  return (
    <Dialog
      title={prompt.title}
      description={prompt.description}
      size="sm"
      busy={busy}
      closeByPointerOnly
      onClose={onClose}
      isChanged="never"
      onSubmit={submit}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary">
            {busy ? "Working…" : (prompt.confirmLabel ?? "Submit")}
          </Button>
        </>
      }
    >
      <TextInput
        label={prompt.label || prompt.title}
        hideLabel={!prompt.label}
        type={prompt.type ?? "text"}
        autoComplete={prompt.type === "password" ? "new-password" : "off"}
        placeholder={prompt.placeholder}
        value={text}
        onChange={setText}
        error={error}
      />
    </Dialog>
  );
}

/** Asks for one value. Render `dialog` somewhere in the page. */
export function usePrompt() {
  const [prompt, setPrompt] = useState<Prompt | null>(null);
  // Used as the key, so that each question starts with its own default and no error.
  const [count, setCount] = useState(0);

  function ask(next: Prompt) {
    setPrompt(next);
    setCount(count + 1);
  }

  const dialog = prompt && (
    <PromptDialog key={count} prompt={prompt} onClose={() => setPrompt(null)} />
  );
  return { ask, dialog };
}
