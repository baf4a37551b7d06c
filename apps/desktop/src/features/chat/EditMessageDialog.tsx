/*
 * Edits the text of one message in a dialog, saving the trimmed text through the chat store and
 * closing only after the save has succeeded.
 */
import { Dialog } from "@quorvex/ui/Dialog";
import { Textarea } from "@quorvex/ui/TextInput";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import type { Message } from "./chatState.ts";
import { chat } from "./chatStore.ts";
import { texts } from "./texts.ts";

export function EditMessageDialog({ message, onClose }: { message: Message; onClose: () => void }) {
  const t = useT(texts);
  // A copy taken on mount: an update that arrives while the dialog is open doesn't overwrite the
  // typing.
  const [text, setText] = useState(message.text);
  const isChanged = useIsChanged(text);
  const save = useAction(
    async () => {
      // If the edit rejects, onClose isn't reached, so the dialog stays open with the typed text
      // and shows save.error under the field.
      await chat.edit(message.id, text.trim());
      onClose();
    },
    { onError: "inline" },
  );
  return (
    <Dialog
      title={t("chat.editTitle")}
      size="sm"
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={save.attempt}
      submitLabel={t("common.save")}
    >
      <Textarea
        label={t("chat.message")}
        hideLabel
        value={text}
        onChange={setText}
        error={serverErrorText(save.error, t)}
      />
    </Dialog>
  );
}
