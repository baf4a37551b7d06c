/** Variable spans: a `{{placeholder}}` that carries its value in `data-value`. */
import {
  caretAfter,
  closest,
  create,
  deleteRange,
  rangeAtEnd,
  select,
  textNodesIn,
} from "./dom.ts";

export const VARIABLE = ".variable-highlight";
/**
 * Without the global flag each search starts at the beginning of the string, which the loop in
 * highlightVariables relies on. Spaces inside the braces prevent a match.
 */
const PLACEHOLDER = /\{\{(\w+)\}\}/u;

/**
 * Asked when a span is made; refreshVariables asks again for the value, but not for the
 * description.
 */
export interface VariableSource {
  valueOf: (name: string) => string;
  descriptionOf: (name: string) => string;
}

export const isOwnVariable = (name: string): boolean => name.startsWith("own");

/**
 * The visible text stays the placeholder, so a pasted span can be turned back into text and built
 * anew.
 */
function variableSpan(name: string, source: VariableSource): HTMLElement {
  const attributes = {
    class: `variable-highlight ${isOwnVariable(name) ? "own-variable" : "company-variable"}`,
    "data-variable": name,
    "data-description": source.descriptionOf(name),
    "data-value": source.valueOf(name),
    contenteditable: "false",
    draggable: "true",
  };
  return create("span", attributes, `{{${name}}}`);
}

export function insertVariableAtCaret(range: Range, name: string, source: VariableSource): void {
  const span = variableSpan(name, source);
  deleteRange(range).insertNode(span);
  // In a table cell the caret goes to the end of the cell, not directly behind the variable.
  const cell = closest(span, "td");
  if (cell) select(rangeAtEnd(cell));
  else caretAfter(span);
}

/** Turns typed placeholders into variables. Text nodes are split in place, so the selection stays. */
export function highlightVariables(root: Node, source: VariableSource): void {
  // Joins neighbouring text nodes, so a placeholder that was split between two of them is found.
  root.normalize();
  for (let text of textNodesIn(root)) {
    // Without this, each call would put another span inside the existing ones.
    if (text.parentElement?.closest(VARIABLE)) continue;
    for (let match = PLACEHOLDER.exec(text.data); match; match = PLACEHOLDER.exec(text.data)) {
      // "Dear {{a}}, hi" matches at 5: the first split leaves "Dear ", the second cuts "{{a}}"
      // from ", hi", which the loop then searches for further placeholders.
      const placeholder = text.splitText(match.index);
      text = placeholder.splitText(match[0].length);
      placeholder.before(variableSpan(match[1] ?? "", source));
      placeholder.remove();
    }
  }
}

export function refreshVariables(page: HTMLElement, source: VariableSource): void {
  for (const { dataset } of page.querySelectorAll<HTMLElement>(VARIABLE)) {
    const name = dataset["variable"];
    // Sets just the attribute; the node stays in place. A span without a name is left alone.
    if (name) dataset["value"] = source.valueOf(name);
  }
}

/** The values that the page's variables carry, by name. */
export function valuesIn(page: HTMLElement): Record<string, string> {
  // When a name occurs more than once, the last span's value wins.
  const spans = [...page.querySelectorAll<HTMLElement>(VARIABLE)];
  return Object.fromEntries(
    spans.map(({ dataset }) => [dataset["variable"] ?? "", dataset["value"] ?? ""]),
  );
}
