/*
 * Edits and submits the draft of one conversation, with optional references. Each change is
 * mirrored into run.drafts, so the text survives an unmount. On submit the text is checked and
 * handed to onSend, whose result is either undefined or an error text to show. With keepsText the
 * field is locked and cleared only after success; without it the field is emptied at once and the
 * reader can go on typing while the send runs.
 */
import { MAX_REFS, CHAT_LIMITS, type NamedRef, TYPING_GAP_MS } from "@quorvex/contracts/chat";
import { IconButton } from "@quorvex/ui/Button";
import { Textarea } from "@quorvex/ui/TextInput";
import { SendHorizontal } from "lucide-react";
import { type KeyboardEvent, useRef, useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { realtime } from "../../shared/realtime/realtime.ts";
import { run } from "./chatData.ts";
import { RefChip } from "./RefChip.tsx";
import { RefPicker } from "./RefPicker.tsx";
import { texts } from "./texts.ts";

interface Props {
  conversationId: string;
  withRefs?: boolean;
  /** Why nothing can be sent. It replaces the composer. */
  closedText?: string | false;
  /** For a chat that doesn't show a failed message: the text stays until it has been sent. */
  keepsText?: boolean;
  /** False once no message is waiting for a retry, which hides the last send's failure. */
  hasUnsent?: boolean;
  /** Resolves with the text of a failure. */
  onSend: (text: string, refs: NamedRef[]) => Promise<string | undefined>;
}

/** Holds the typed text itself, so that a keystroke doesn't render the messages. */
export function Composer({
  conversationId,
  withRefs,
  closedText,
  keepsText,
  hasUnsent = true,
  onSend,
}: Props) {
  const t = useT(texts);
  // The stored draft is read on mount only, so showing the draft of another conversation needs a
  // remount.
  const [text, setText] = useState(run.drafts.get(conversationId) ?? "");
  const [refs, setRefs] = useState<NamedRef[]>([]);
  const [error, setError] = useState<string>();
  const [sendError, setSendError] = useState<string>();
  const [isWaiting, setWaiting] = useState(false);
  const typingSentAt = useRef(0);
  // Has to stay below the hooks, since React needs the same hooks to run on each render, closed or
  // not.
  if (closedText)
    return <p className="border-t bg-sunken p-3 text-center text-sm text-muted">{closedText}</p>;

  // The one way to change the text, which keeps the stored draft and the field equal.
  function show(draft: string): void {
    run.drafts.set(conversationId, draft);
    // Changed text is a new message, so it must not go out under the id of an earlier failed
    // attempt.
    run.clientSends.delete(conversationId);
    setText(draft);
  }

  async function submit(): Promise<void> {
    const body = text.trim();
    // References alone are enough to send; blank text without them is ignored. The isWaiting check
    // stops a second Enter from sending twice in keepsText mode.
    if (isWaiting || (!body && refs.length === 0)) return;
    // Counts the trimmed text; a length equal to the limit still passes. Nothing has been cleared
    // yet, so the draft remains for shortening.
    if (body.length > CHAT_LIMITS.text) return setError(t("chat.tooLong", { n: CHAT_LIMITS.text }));
    setError(undefined);
    setSendError(undefined);
    setRefs([]);
    if (keepsText) setWaiting(true);
    else show("");
    // While this waits in keepsText mode the field is read-only, so the clearing after success
    // can't wipe newer typing.
    const failure = await onSend(body, refs);
    setWaiting(false);
    if (failure) setSendError(failure);
    else if (keepsText) show("");
  }

  function type(value: string): void {
    show(value);
    // Sends at most one typing signal per TYPING_GAP_MS, and none when the field has just been
    // emptied. The ref starts at 0, so the first keystroke passes.
    if (!value || Date.now() - typingSentAt.current < TYPING_GAP_MS) return;
    typingSentAt.current = Date.now();
    realtime.sendTyping(conversationId);
  }

  function sendOnEnter(event: KeyboardEvent): void {
    // Shift+Enter keeps its line break, and an Enter that confirms an input method's composition
    // must not send.
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    // Stops the textarea from adding a line break to the text being sent.
    event.preventDefault();
    void submit();
  }

  // Serves both removal and picking: a reference picked twice is first taken out, then added at
  // the end, so ids stay unique as React keys.
  const without = (id: string) => refs.filter((ref) => ref.id !== id);
  return (
    <div className="flex flex-col gap-2 border-t p-3">
      <div className="flex flex-wrap gap-1.5 empty:hidden">
        {refs.map((ref) => (
          <RefChip key={ref.id} r={ref} onRemove={() => setRefs(without(ref.id))} />
        ))}
      </div>
      <div className="flex items-start gap-1.5">
        {withRefs && (
          <RefPicker
            disabled={refs.length >= MAX_REFS}
            onPick={(ref) => setRefs([...without(ref.id), ref])}
          />
        )}
        <Textarea
          label={t("chat.message")}
          hideLabel
          placeholder={t("chat.placeholder")}
          rows={1}
          value={text}
          error={error ?? (hasUnsent ? sendError : undefined)}
          readOnly={isWaiting}
          onChange={type}
          onKeyDown={sendOnEnter}
          className="min-w-0 flex-1"
          inputClassName="field-sizing-content max-h-32 min-h-9 resize-none py-1.5"
        />
        <IconButton
          variant="primary"
          icon={SendHorizontal}
          label={t("common.send")}
          busy={isWaiting}
          onClick={() => void submit()}
        />
      </div>
    </div>
  );
}
