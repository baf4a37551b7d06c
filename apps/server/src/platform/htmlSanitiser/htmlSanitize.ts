/** Sanitises HTML by building a new tree from what a profile allows. The parsed tree is never edited. */
import type { Refusal } from "@quorvex/contracts/refusal";
import {
  type DefaultTreeAdapterTypes as Tree,
  defaultTreeAdapter as tree,
  parseFragment,
  serialize,
} from "parse5";
import { CodedError } from "../codedError.ts";
import { MAX_DEPTH, tooComplex } from "./complexity.ts";
import { isSafeCss, MAIL, MAIL_DRAFT, type Profile, RICH } from "./profiles.ts";

/** The 400 refusal of a route that was asked to store such input. */
export const HTML_TOO_COMPLEX: Refusal = {
  code: "HTML_TOO_COMPLEX",
  tr: "İçerik çok büyük veya çok iç içe",
  en: "The content is too large or too deeply nested",
};

type Attribute = Tree.Element["attrs"][number];

const CONTROL = /\p{Cc}/u;
/** Control characters other than white space, which is harmless and common in an image's data URL. */
const HARD_CONTROL = /[^\P{Cc}\s]/u;

function mayStay(tag: string, { name, value }: Attribute, profile: Profile): boolean {
  if (!profile.attr(name) || name.startsWith("on")) return false;
  switch (name) {
    case "href":
      return profile.placeholder(value) || (profile.href(value) && !CONTROL.test(value));
    case "src":
      return (
        tag === "img" &&
        (profile.placeholder(value) || (profile.src(value) && !HARD_CONTROL.test(value)))
      );
    case "style":
      return isSafeCss(value);
    default:
      return true;
  }
}

/** Forced attributes: a button never submits a form, and a linked page gets no `window.opener`. */
const BUTTON = [{ name: "type", value: "button" }];
const LINK = [
  { name: "target", value: "_blank" },
  { name: "rel", value: "noopener noreferrer" },
];

/** A copy of the element with its allowed attributes; null for an image without an allowed source. */
function copyOf({ tagName, namespaceURI, attrs }: Tree.Element, profile: Profile) {
  const kept = attrs.filter((attribute) => mayStay(tagName, attribute, profile));
  const has = (name: string): boolean => kept.some((attribute) => attribute.name === name);
  if (tagName === "img" && !has("src")) return null;
  if (tagName === "button") kept.push(...BUTTON);
  if (tagName === "a" && has("href")) kept.push(...LINK);
  return tree.createElement(tagName, namespaceURI, kept);
}

/** A copy of the style sheet without comments, which could hide unsafe CSS; null when it is unsafe. */
function copyOfStyle({ tagName, namespaceURI, childNodes }: Tree.Element) {
  const css = childNodes
    .map((node) => (tree.isTextNode(node) ? node.value : ""))
    .join("")
    .replaceAll(/\/\*[^]*?(\*\/|$)/gu, (comment, end: string) => (end ? " " : comment));
  if (css.includes("<") || !isSafeCss(css)) return null;
  const style = tree.createElement(tagName, namespaceURI, []);
  tree.insertText(style, css);
  return style;
}

function rebuild(input: Tree.DocumentFragment, profile: Profile): Tree.DocumentFragment {
  const output = tree.createDocumentFragment();
  const waiting: { node: Tree.ChildNode; parent: Tree.ParentNode }[] = [];
  const take = ({ childNodes }: Tree.ParentNode, parent: Tree.ParentNode): void => {
    for (const node of childNodes.toReversed()) waiting.push({ node, parent });
  };
  take(input, output);
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { node, parent } = next;
    if (tree.isTextNode(node)) tree.insertText(parent, node.value);
    if (!tree.isElementNode(node) || profile.drop.has(node.tagName)) continue;
    if (!profile.keep.has(node.tagName)) {
      take(node, parent);
      continue;
    }
    const isStyle = node.tagName === "style";
    const copy = isStyle ? copyOfStyle(node) : copyOf(node, profile);
    if (!copy) continue;
    tree.appendChild(parent, copy);
    if (!isStyle) take(node, copy);
  }
  return output;
}

/**
 * Limits the elements that the parser may create. It repeats unclosed formatting elements in every
 * later block, so a few kilobytes can produce millions. Ordinary HTML stays well below the limit.
 */
function boundedTree(html: string): typeof tree {
  let left = html.length / 2 + MAX_DEPTH;
  return {
    ...tree,
    createElement(...element) {
      left -= 1;
      if (left < 0) throw new CodedError(HTML_TOO_COMPLEX.code, HTML_TOO_COMPLEX.en);
      return tree.createElement(...element);
    },
  };
}

export type SanitizeKind = "rich" | "mail";
export interface SanitizeOptions {
  /** For mail drafts: a URL may be a single `{{variable}}`, which is filled in later. */
  allowPlaceholderUrls?: boolean;
}

/** Sanitises input that passed `tooComplex`. Throws `HTML_TOO_COMPLEX` if that estimate was wrong. */
export function rebuildHtml(
  kind: SanitizeKind,
  html: string,
  { allowPlaceholderUrls = false }: SanitizeOptions = {},
): string {
  const mail = allowPlaceholderUrls ? MAIL_DRAFT : MAIL;
  const input = parseFragment(html, { treeAdapter: boundedTree(html) });
  return serialize(rebuild(input, kind === "mail" ? mail : RICH));
}

/**
 * This and `sanitizeMailHtml` run on the calling thread, so use them only for small input. Input that
 * is too complex gives an empty string: check `tooComplex` first if the result is stored.
 */
export function sanitizeRichHtml(html: string | null | undefined): string {
  return !html || tooComplex(html) ? "" : rebuildHtml("rich", html);
}

export function sanitizeMailHtml(
  html: string | null | undefined,
  options?: SanitizeOptions,
): string {
  return !html || tooComplex(html) ? "" : rebuildHtml("mail", html, options);
}
