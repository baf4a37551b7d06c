import type { ReactNode } from "react";
import { ConfirmHost } from "./ConfirmDialog.tsx";
import { WORDS, WordsContext } from "./words.ts";

/** Mount once, around the app. Sets the kit's language and hosts `useConfirm`. */
export function UiProvider(props: { language: keyof typeof WORDS; children: ReactNode }) {
  return (
    <WordsContext value={WORDS[props.language]}>
      <ConfirmHost>{props.children}</ConfirmHost>
    </WordsContext>
  );
}
