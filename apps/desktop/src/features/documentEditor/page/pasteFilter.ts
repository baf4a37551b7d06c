/** The allow-list for pasted HTML. It is narrower than the server's. */
import { isSafeCss } from "@quorvex/rules/html/profiles";
import { fontFamilies } from "../fonts.ts";
import { BOLD_MARKER, MARKER_OF_SIZE } from "./format.ts";

const words = (text: string): string[] => text.split(" ");

const TAGS = new Set(
  words("p b i u strong em span div br table thead tbody tr td th h1 h2 h3 h4 h5 h6 ul ol li"),
);
const ATTRIBUTES = new Set([
  ...words(
    "style class colspan rowspan width height align valign cellpadding cellspacing border start data-list-level data-list-number data-leveltext data-aria-level data-aria-posinset",
  ),
  ...words(
    "posinset level setsize hidden labelledby describedby expanded haspopup controls selected sort busy atomic relevant live keyshortcuts label roledescription valuemin valuemax valuenow valuetext",
  ).map((name) => `aria-${name}`),
]);
/** Each also allows its longhands: "border" allows "border-top-color". */
const STYLES = words(
  "font-weight font-style font-size font-family text-decoration text-align color line-height padding margin border background width min-width max-width height min-height max-height vertical-align table-layout empty-cells white-space word-wrap word-break",
);
const EDITOR_CLASSES = new Set([
  ...words("list-decimal list-disc ml-6 mb-2 sublist-container"),
  ...fontFamilies.map(({ value }) => value),
  ...MARKER_OF_SIZE.values(),
  BOLD_MARKER,
]);

/**
 * The printer would act on any utility class, such as `fixed` or `hidden`. A word processor's own
 * classes start with a capital letter, which no utility does.
 */
function isHarmlessClass(name: string): boolean {
  return EDITOR_CLASSES.has(name) || /^[A-Z][A-Za-z\d]*$/u.test(name);
}

/** One unsafe declaration would make the server drop the element's whole style. */
function isAllowedDeclaration(declaration: string): boolean {
  const name = declaration.split(":", 1)[0]?.trim().toLowerCase() ?? "";
  const isListed = STYLES.some((allowed) => name === allowed || name.startsWith(`${allowed}-`));
  return isListed && isSafeCss(declaration);
}

function layoutStyles(element: Element): string[] {
  if (!element.matches("table, td, th")) return [];
  const names = { width: "width", height: "height", align: "text-align", valign: "vertical-align" };
  return Object.entries(names).flatMap(([attribute, property]) => {
    const value = element.getAttribute(attribute);
    return value ? [`${property}: ${value}${/^[\d.]+$/u.test(value) ? "px" : ""}`] : [];
  });
}

function setOrRemove(element: Element, name: string, value: string): void {
  if (value) element.setAttribute(name, value);
  else element.removeAttribute(name);
}

function cleanAttributes(element: Element): void {
  const declarations = [element.getAttribute("style") ?? "", ...layoutStyles(element)]
    .flatMap((style) => style.split(";"))
    .map((declaration) => declaration.trim());
  for (const name of element.getAttributeNames()) {
    if (!ATTRIBUTES.has(name)) element.removeAttribute(name);
  }
  setOrRemove(element, "style", declarations.filter(isAllowedDeclaration).join("; "));
  setOrRemove(element, "class", [...element.classList].filter(isHarmlessClass).join(" "));
}

/** An element that isn't allowed leaves only its text. */
export function sanitizeHtml(parent: Element): void {
  for (const element of Array.from(parent.children)) {
    if (TAGS.has(element.localName)) {
      cleanAttributes(element);
      sanitizeHtml(element);
    } else element.replaceWith(element.textContent);
  }
}
