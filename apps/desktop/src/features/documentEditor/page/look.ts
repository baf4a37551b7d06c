/**
 * The default look of a document. The editor, the printer and the document site each have their own
 * style sheet, so stored HTML carries this look as inline styles. In the editor it is a style sheet,
 * which keeps the edited markup small.
 */
import { TEXT_WIDTH_PX } from "./geometry.ts";

/** Cards and the editor's tables are styled by their own classes. */
const PLAIN = ":not(.company-card *, [data-table-id], [data-table-id] > * > tr > *)";
const TOP = ".page-content >";

/** A later rule wins over an earlier one, and an element's own style over all of them. */
const RULES: [selector: string, declarations: string][] = [
  [
    `${TOP} *`,
    `font-family: Arial, sans-serif; line-height: 1.5; color: #111827; max-width: ${TEXT_WIDTH_PX}px; overflow-wrap: break-word; text-rendering: geometricPrecision;`,
  ],
  [`${TOP} :not([data-table-id])`, "font-size: 14px;"],
  [`${TOP} .ml-6`, `max-width: ${TEXT_WIDTH_PX - 20}px;`],
  [`:is(h1, h2, h3, h4, h5, h6)${PLAIN}`, "font-weight: bold; line-height: 1.3; margin: 0 0 8px;"],
  [`h1${PLAIN}`, "font-size: 26px;"],
  [`h2${PLAIN}`, "font-size: 21px;"],
  [`h3${PLAIN}`, "font-size: 17px;"],
  [`:is(h4, h5, h6)${PLAIN}`, "font-size: 14px;"],
  ["blockquote", "margin: 0; padding-left: 24px;"],
  ["ol, ul", "margin-block: 0; padding-left: 24px;"],
  ["ol", "list-style-type: decimal;"],
  ["ul", "list-style-type: disc;"],
  [`table${PLAIN}`, "border: 0 solid; border-collapse: collapse;"],
  [`:is(td, th)${PLAIN}`, "border: 0 solid; padding: 2px 6px;"],
  ['table[border]:not([border="0"]) > * > tr > *', "border-width: 1px;"],
  ["a", "color: #1d4ed8;"],
];

export const LOOK_CSS = RULES.map(
  ([selector, declarations]) => `.page-content :where(${selector}) { ${declarations} }`,
).join("\n");

function* defaultStyles(root: HTMLElement): Generator<[Element, string]> {
  for (const element of root.querySelectorAll<HTMLElement>(
    RULES.map(([selector]) => selector).join(),
  )) {
    const rules = RULES.filter(([selector]) => element.matches(selector));
    const defaults = rules.map(([, declarations]) => declarations);
    // The document site's paper is wider than the printed text, and a percentage would grow with it.
    const percent = /^([\d.]+)%$/u.exec(element.style.width)?.[1];
    if (percent && element.parentElement === root) {
      defaults.push(`max-width: ${Math.round((TEXT_WIDTH_PX * Number(percent)) / 100)}px;`);
    }
    yield [element, defaults.join(" ")];
  }
}

/** Puts the default look in front of each element's own style. `root` has the class page-content. */
export function addLook(root: HTMLElement): void {
  for (const [element, defaults] of defaultStyles(root)) {
    const own = element.getAttribute("style") ?? "";
    // Always the last attribute, so that saving a reopened document gives the same text.
    element.removeAttribute("style");
    element.setAttribute("style", `${defaults} ${own}`.trim());
  }
}

/** The exact reverse of `addLook`. */
export function removeLook(root: HTMLElement): void {
  for (const [element, defaults] of defaultStyles(root)) {
    const style = element.getAttribute("style") ?? "";
    if (style === defaults) element.removeAttribute("style");
    else if (style.startsWith(defaults)) {
      element.setAttribute("style", style.slice(defaults.length).trim());
    }
  }
}
