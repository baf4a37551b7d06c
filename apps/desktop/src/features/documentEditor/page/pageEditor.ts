/** The editable element, with its remembered selection and its undo history. React renders nothing in it. */
import { tidyBlocks } from "./blocks.ts";
import { addControls, type ControlLabels } from "./controls.ts";
import {
  ATOM,
  browserCommand,
  closest,
  create,
  keepingSelection,
  rangeAtEnd,
  select,
  selectedRange,
} from "./dom.ts";
import { History, type OutsideChange } from "./history.ts";
import { loadInto, serialise } from "./storedHtml.ts";
import { highlightVariables, type VariableSource } from "./variables.ts";

/** Changes the page at the range, and leaves the window's selection where typing should go on. */
export type Command = (range: Range, page: HTMLElement) => void;

/** What follows the language and the chosen company. */
export interface EditorSettings {
  variables: VariableSource;
  labels: ControlLabels & { content: string };
}

const NO_SETTINGS: EditorSettings = {
  variables: { valueOf: () => "", descriptionOf: (name) => name },
  labels: { content: "", removeCard: "", tableStyle: "" },
};

export class PageEditor {
  readonly page = create("div", {
    class: "page-content",
    contenteditable: "true",
    role: "textbox",
    "aria-multiline": "true",
  });
  readonly #history = new History(this.page);
  #settings = NO_SETTINGS;
  #lastRange: Range | null = null;
  #savedHtml: string;

  /** `unsaved` is a text that was typed over the stored one before. */
  constructor(html: string, unsaved?: string) {
    loadInto(this.page, html);
    this.#savedHtml = serialise(this.page);
    if (unsaved !== undefined) loadInto(this.page, unsaved);
  }

  get variables(): VariableSource {
    return this.#settings.variables;
  }

  configure(settings: EditorSettings): void {
    this.#settings = settings;
    this.page.ariaLabel = settings.labels.content;
    addControls(this.page, settings.labels);
  }

  /** A toolbar control or a dialog takes the focus, so the last selection in the page is kept. */
  rememberSelection(): void {
    const range = selectedRange();
    if (range && this.page.contains(range.commonAncestorContainer)) this.#lastRange = range;
  }

  /** The live selection, else the remembered one, else the end of the page. Never splits a variable. */
  range(): Range {
    this.rememberSelection();
    const range = this.#lastRange?.cloneRange() ?? rangeAtEnd(this.page.lastChild ?? this.page);
    const [first, last] = [closest(range.startContainer, ATOM), closest(range.endContainer, ATOM)];
    const wasCaret = range.collapsed;
    if (last) range.setEndAfter(last);
    if (wasCaret) range.collapse(false);
    else if (first) range.setStartBefore(first);
    return range;
  }

  focus(range = this.range()): void {
    this.page.focus({ preventScroll: true });
    select(range);
  }

  /** Runs a command as one undo step. */
  run(command: Command, outside?: OutsideChange): void {
    const range = this.range();
    this.#history.record(range, outside);
    this.#apply(command, range);
  }

  /** Runs a command that a key stands for. */
  type(command: Command): void {
    this.run(command);
    this.#showCaret();
  }

  /** Moves the caret without a change. */
  moveTo(range: Range): void {
    this.focus(range);
    this.#showCaret();
  }

  /** Call before the browser carries out a keystroke. */
  recordKey(inputType: string, text = ""): void {
    this.#history.recordKey(inputType, text, this.range());
  }

  /** Call after the browser has changed the page. */
  noteSelection(): void {
    this.#history.noteSelection();
  }

  undo(): void {
    this.focus();
    this.#history.undo();
    this.#showCaret();
  }

  redo(): void {
    this.focus();
    this.#history.redo();
    this.#showCaret();
  }

  convertPlaceholders(): void {
    highlightVariables(this.page, this.variables);
  }

  /** The HTML to store or print. */
  html(): string {
    this.convertPlaceholders();
    return serialise(this.page);
  }

  isChanged(): boolean {
    return serialise(this.page) !== this.#savedHtml;
  }

  markSaved(html: string): void {
    this.#savedHtml = html;
  }

  #apply(command: Command, range: Range): void {
    this.focus(range);
    browserCommand("styleWithCSS", "true");
    command(range, this.page);
    keepingSelection(() => tidyBlocks(this.page));
    addControls(this.page, this.#settings.labels);
    this.rememberSelection();
    this.noteSelection();
  }

  #showCaret(): void {
    const element = closest(getSelection()?.focusNode ?? null, "*");
    element?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }
}
