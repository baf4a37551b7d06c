/** Undo. The browser's own history doesn't know the changes that commands make to the page. */
import { rangeAtEnd, select } from "./dom.ts";

const MAX_STEPS = 100;
/** Typing after a pause of this length is a new step. */
const PAUSE_MS = 1000;

type Position = { path: number[]; offset: number };

interface Snapshot {
  /** A copy of the nodes and not their HTML, so that the selection's paths still fit. */
  content: Node;
  selection: [Position, Position];
  onUndo?: () => void;
}

function positionOf(page: Node, node: Node, offset: number): Position {
  const path: number[] = [];
  for (let at = node; at !== page && at.parentNode; at = at.parentNode) {
    path.unshift([...at.parentNode.childNodes].indexOf(at as ChildNode));
  }
  return { path, offset };
}

function nodeAt(page: Node, { path }: Position): Node | undefined {
  return path.reduce<Node | undefined>((node, index) => node?.childNodes[index], page);
}

export class History {
  readonly #page: HTMLElement;
  readonly #steps: Snapshot[] = [];
  #lastTypedAt = -Infinity;

  constructor(page: HTMLElement) {
    this.#page = page;
  }

  /** Call before a change. */
  record(range: Range, onUndo?: () => void): void {
    const page = this.#page;
    this.#lastTypedAt = -Infinity;
    this.#steps.push({
      content: page.cloneNode(true),
      selection: [
        positionOf(page, range.startContainer, range.startOffset),
        positionOf(page, range.endContainer, range.endOffset),
      ],
      onUndo,
    });
    if (this.#steps.length > MAX_STEPS) this.#steps.shift();
  }

  /** Call before each keystroke. Only the first of a burst takes a snapshot. */
  recordTyping(rangeOf: () => Range): void {
    const now = performance.now();
    if (now - this.#lastTypedAt >= PAUSE_MS) this.record(rangeOf());
    this.#lastTypedAt = now;
  }

  undo(): void {
    const page = this.#page;
    this.#lastTypedAt = -Infinity;
    let step = this.#steps.pop();
    // A command that changed nothing is no step.
    while (step && !step.onUndo && step.content.isEqualNode(page)) step = this.#steps.pop();
    if (!step) return;
    page.replaceChildren(...step.content.childNodes);
    const [start, end] = step.selection;
    const [from, to] = [nodeAt(page, start), nodeAt(page, end)];
    if (from && to) getSelection()?.setBaseAndExtent(from, start.offset, to, end.offset);
    else select(rangeAtEnd(page));
    step.onUndo?.();
  }
}
