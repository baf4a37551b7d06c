import { Note } from "./Note";

/** Why an action failed, as a card. Draws nothing without a text. */
export function ErrorNote({ text }: { text: string }) {
  return text ? <Note tone="rose" icon="alert" title={text} /> : null;
}
