/** Undo and redo. The browser's own history doesn't know the changes that commands make to the page. */
import { rangeAtEnd, select, selectedRange } from "./dom.ts";

const MAX_STEPS = 500;
/** About 150 MB. Each step in a long table copies the whole table. */
const MAX_COPIED_ELEMENTS = 1_000_000;

/** Keystrokes that go on with the step before them, as long as the caret hasn't moved. */
const JOINED = ["insertText", "deleteContentBackward", "deleteContentForward"];

type Position = { path: number[]; offset: number };
type Selected = [Position, Position];

/** What a step changes outside the page, such as the chosen company. */
export interface OutsideChange {
  undo: () => void;
  redo: () => void;
}

/** The page on the other side of the step: before it in the past, after it in the future. */
interface Step {
  /** Copies of the page's nodes and not their HTML, so that the paths still fit. */
  blocks: readonly Node[];
  /** How many elements were copied for this step. */
  copied: number;
  selected: Selected;
  /** The selection on this side. */
  selectedHere: Selected;
  outside?: OutsideChange;
}

function positionOf(page: Node, node: Node, offset: number): Position {
  const path: number[] = [];
  for (let at = node; at !== page && at.parentNode; at = at.parentNode) {
    path.unshift([...at.parentNode.childNodes].indexOf(at as ChildNode));
  }
  return { path, offset };
}

function boundaryAt(page: Node, { path, offset }: Position): [Node, number] | null {
  const node = path.reduce<Node | undefined>((parent, index) => parent?.childNodes[index], page);
  if (!node) return null;
  return [node, Math.min(offset, node instanceof Text ? node.length : node.childNodes.length)];
}

function isSamePosition(one: Position, other: Position): boolean {
  return one.offset === other.offset && one.path.join() === other.path.join();
}

function elementsIn(node: Node): number {
  return node instanceof Element ? node.getElementsByTagName("*").length + 1 : 0;
}

/** How many nodes are the same in both lists: from the start, and from the end. */
function sameEnds(one: readonly Node[], other: readonly Node[]): [start: number, end: number] {
  const isSame = (index: number) => one.at(index)?.isEqualNode(other.at(index) ?? null);
  const shorter = Math.min(one.length, other.length);
  let start = 0;
  while (start < shorter && isSame(start)) start += 1;
  let end = 0;
  while (end < shorter - start && isSame(-1 - end)) end += 1;
  return [start, end];
}

export class History {
  readonly #page: HTMLElement;
  readonly #past: Step[] = [];
  #future: Step[] = [];
  #copies: readonly Node[] = [];
  #lastKey: { inputType: string; text: string } | null = null;

  constructor(page: HTMLElement) {
    this.#page = page;
  }

  /** Call before a change. */
  record(range: Range, outside?: OutsideChange): void {
    const selected = this.#selected(range);
    this.#lastKey = null;
    this.#future = [];
    this.#past.push({ ...this.#copyBlocks(), selected, selectedHere: selected, outside });
    this.#forgetOldest();
  }

  /** Call before each keystroke. A step is a word with the space before it, or a run of deletions. */
  recordKey(inputType: string, text: string, range: Range): void {
    const last = this.#lastKey;
    const [caret] = this.#selected(range);
    const step = this.#past.at(-1);
    const startsWord = /^\s/u.test(text) && !/\s$/u.test(last?.text ?? "");
    const goesOn =
      step &&
      last?.inputType === inputType &&
      JOINED.includes(inputType) &&
      range.collapsed &&
      isSamePosition(caret, step.selectedHere[0]) &&
      !startsWord;
    if (!goesOn) this.record(range);
    this.#lastKey = { inputType, text };
  }

  /** Call after each change. */
  noteSelection(): void {
    const [range, step] = [selectedRange(), this.#past.at(-1)];
    if (range && step) step.selectedHere = this.#selected(range);
  }

  #forgetOldest(): void {
    let total = this.#past.reduce((sum, { copied }) => sum + copied, 0);
    while (this.#past.length > 1) {
      if (this.#past.length <= MAX_STEPS && total <= MAX_COPIED_ELEMENTS) return;
      total -= this.#past.shift()?.copied ?? 0;
    }
  }

  undo(): void {
    let step = this.#past.pop();
    // A command that changed nothing is no step.
    while (step && !step.outside && this.#isShown(step.blocks)) step = this.#past.pop();
    if (!step) return;
    this.#future.push(this.#cross(step));
    step.outside?.undo();
  }

  redo(): void {
    const step = this.#future.pop();
    if (!step) return;
    this.#past.push(this.#cross(step));
    step.outside?.redo();
  }

  /** Shows the page on the other side, and gives the step as it looks from there. */
  #cross(step: Step): Step {
    const { selected, selectedHere, outside } = step;
    const copies = this.#copyBlocks();
    this.#lastKey = null;
    this.#show(step.blocks);
    const [from, to] = selected.map((position) => boundaryAt(this.#page, position));
    if (from && to) getSelection()?.setBaseAndExtent(...from, ...to);
    else select(rangeAtEnd(this.#page));
    return { ...copies, selected: selectedHere, selectedHere: selected, outside };
  }

  #selected({ startContainer, startOffset, endContainer, endOffset }: Range): Selected {
    return [
      positionOf(this.#page, startContainer, startOffset),
      positionOf(this.#page, endContainer, endOffset),
    ];
  }

  #isShown(blocks: readonly Node[]): boolean {
    const nodes = [...this.#page.childNodes];
    return nodes.length === blocks.length && sameEnds(nodes, blocks)[0] === nodes.length;
  }

  /** Blocks that haven't changed since the last step share its copies, so a step needs little memory. */
  #copyBlocks(): Pick<Step, "blocks" | "copied"> {
    const nodes = [...this.#page.childNodes];
    const [start, end] = sameEnds(nodes, this.#copies);
    const fresh = nodes.slice(start, nodes.length - end).map((node) => node.cloneNode(true));
    this.#copies = [
      ...this.#copies.slice(0, start),
      ...fresh,
      ...this.#copies.slice(this.#copies.length - end),
    ];
    return { blocks: this.#copies, copied: fresh.reduce((sum, node) => sum + elementsIn(node), 0) };
  }

  /** Replaces only the blocks that differ, so that the others don't flicker. */
  #show(blocks: readonly Node[]): void {
    const nodes = [...this.#page.childNodes];
    const [start, end] = sameEnds(nodes, blocks);
    const next = nodes[nodes.length - end] ?? null;
    for (const node of nodes.slice(start, nodes.length - end)) node.remove();
    for (const block of blocks.slice(start, blocks.length - end)) {
      this.#page.insertBefore(block.cloneNode(true), next);
    }
  }
}
