/** The keys, clicks and pastes that the page handles itself. */
import { BLOCK, tidyBlocks } from "./blocks.ts";
import { removeCard } from "./cardPlacement.ts";
import { browserCommand, closest, keepingSelection } from "./dom.ts";
import { enterCommand } from "./enter.ts";
import { handleBoldSelect, handleItalicSelect, handleUnderlineSelect } from "./format.ts";
import { startResize } from "./images.ts";
import type { Command, PageEditor } from "./pageEditor.ts";
import { handlePaste } from "./paste.ts";
import { tabTarget } from "./tables.ts";

/** The browser's own shortcuts, such as Ctrl+B, would skip variables. */
const FORMAT_SHORTCUTS: Partial<Record<string, Command>> = {
  formatBold: handleBoldSelect,
  formatItalic: handleItalicSelect,
  formatUnderline: handleUnderlineSelect,
};

/**
 * Handles keys before the browser does. Where a command takes over, `preventDefault` also stops
 * the `beforeinput` that would follow, so the change is recorded once, by `editor.type`. Where
 * none does, the browser acts and `handleInput` records it.
 */
function handleKey(editor: PageEditor, event: KeyboardEvent): void {
  // During composition, Enter and Tab belong to the input method. On a button inside the page,
  // they must work the button.
  if (event.isComposing || event.target instanceof HTMLButtonElement) return;
  // Alt is excluded because AltGr can report itself as Ctrl+Alt while typing a character.
  const hasControl = (event.ctrlKey || event.metaKey) && !event.altKey;
  const key = event.key.toLowerCase();
  if (hasControl && (key === "z" || key === "y")) {
    event.preventDefault();
    if (key === "z") editor.undo();
    else editor.redo();
  } else if (event.key === "Tab" && !hasControl && !event.altKey) {
    const target = tabTarget(editor.range(), event.shiftKey);
    // Without a target, Tab keeps its normal effect and moves the focus on.
    if (!target) return;
    event.preventDefault();
    editor.moveTo(target);
  } else if (event.key === "Enter") {
    const command = enterCommand(editor.range(), event.shiftKey);
    if (!command) return;
    event.preventDefault();
    editor.type(command);
  }
}

/**
 * Runs before the browser changes the page, which is the last moment to record the old state.
 * Formatting and history requests are replaced by the editor's own, and any other input is
 * recorded and left to the browser.
 */
function handleInput(editor: PageEditor, event: InputEvent): void {
  const { inputType } = event;
  // An accent that is typed before its letter belongs to the word, and was recorded at its start.
  if (event.isComposing) return;
  const format = FORMAT_SHORTCUTS[inputType];
  if (format || inputType.startsWith("history")) event.preventDefault();
  if (format) editor.run(format);
  else if (inputType === "historyUndo") editor.undo();
  else if (inputType === "historyRedo") editor.redo();
  else editor.recordKey(inputType, event.data ?? undefined);
}

/** Deleting everything also deletes the last paragraph, and text would go directly into the page. */
function restoreParagraph(page: HTMLElement, event: InputEvent): void {
  const isInBlock = closest(getSelection()?.anchorNode ?? null, BLOCK) !== null;
  if (!isInBlock && event.inputType === "insertText") keepingSelection(() => tidyBlocks(page));
}

/**
 * Connects the page to the editor. Aborting `signal` removes all these listeners together.
 */
export function listenToPage(
  editor: PageEditor,
  onTableSettings: (table: HTMLTableElement) => void,
  signal: AbortSignal,
): void {
  const { page } = editor;

  function handleContentClick(event: MouseEvent): void {
    const target = event.target as Node;
    const deleteButton = closest(target, ".company-card-delete, .product-card-delete");
    const table = closest(target, ".table-settings-btn")?.closest("table");
    // The order goes from the most specific target to the least. The last case needs a click on
    // the page element itself, so clicking in a paragraph converts nothing.
    if (deleteButton) editor.run(() => removeCard(deleteButton));
    else if (table) onTableSettings(table);
    else if (target === page) editor.convertPlaceholders();
  }

  function handlePress(event: PointerEvent): void {
    const handle = closest(event.target as Node, ".resize-handle");
    if (!handle) return;
    // Stops the mouse events that would follow the press and could move the caret.
    event.preventDefault();
    // `run` records the page before the first move, and the moves record nothing, so a whole drag
    // is undone at once. A press without a move leaves the page as it was, and undo passes over
    // such a step.
    editor.run(() => startResize(handle, event));
  }

  function handleChange(event: InputEvent): void {
    // This comes first because the history stores the caret as a path of child indexes, which a
    // new paragraph around the text would change. The noted caret is what lets the next keystroke
    // join the same step.
    restoreParagraph(page, event);
    editor.noteSelection();
  }

  function paste(event: ClipboardEvent): void {
    event.preventDefault();
    const { clipboardData } = event;
    if (clipboardData) editor.run((range) => handlePaste(range, clipboardData, editor.variables));
  }

  /**
   * The browser leaves variables and images off the clipboard, because they can't be selected by themselves. If they
   * always could, they would stop somebody from typing over a selection.
   */
  function includeAtoms(): void {
    page.classList.add("is-copying");
    // The browser copies after the event.
    setTimeout(() => page.classList.remove("is-copying"));
  }

  browserCommand("defaultParagraphSeparator", "p");
  // This event is heard on the document, so it also fires for selections elsewhere.
  // `rememberSelection` ignores those.
  document.addEventListener("selectionchange", () => editor.rememberSelection(), { signal });
  page.addEventListener("focusout", () => editor.rememberSelection(), { signal });
  page.addEventListener("keydown", (event) => handleKey(editor, event), { signal });
  page.addEventListener("beforeinput", (event) => handleInput(editor, event), { signal });
  // `handleInput` skips composed input, so its start is recorded here. As "insertText" with no
  // text, it can join the word being typed.
  page.addEventListener("compositionstart", () => editor.recordKey("insertText"), { signal });
  page.addEventListener("input", handleChange, { signal });
  page.addEventListener("click", handleContentClick, { signal });
  page.addEventListener("pointerdown", handlePress, { signal });
  page.addEventListener("copy", includeAtoms, { signal });
  // The deletion after a cut arrives as `beforeinput`, where it is recorded as a step of its own.
  page.addEventListener("cut", includeAtoms, { signal });
  page.addEventListener("paste", paste, { signal });
}
