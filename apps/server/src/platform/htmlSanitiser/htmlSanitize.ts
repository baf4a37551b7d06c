/** Rebuilds HTML from what a profile allows. The parsed input is only read; the output only grows. */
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

/** What a route answers, with 400, when it was to store the input. */
export const HTML_TOO_COMPLEX: Refusal = {
  code: "HTML_TOO_COMPLEX",
  tr: "İçerik çok büyük veya çok iç içe",
  en: "The content is too large or too deeply nested",
};

type Attribute = Tree.Element["attrs"][number];

const CONTROL = /\p{Cc}/u;
/** White space inside an image's data is harmless and common. */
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

/** A button that sends no form, and a link whose page can't reach back. */
const BUTTON = [{ name: "type", value: "button" }];
const LINK = [
  { name: "target", value: "_blank" },
  { name: "rel", value: "noopener noreferrer" },
];

/** The element with what may stay of it; null for an image that shows nothing. */
function copyOf({ tagName, namespaceURI, attrs }: Tree.Element, profile: Profile) {
  const kept = attrs.filter((attribute) => mayStay(tagName, attribute, profile));
  const has = (name: string): boolean => kept.some((attribute) => attribute.name === name);
  if (tagName === "img" && !has("src")) return null;
  if (tagName === "button") kept.push(...BUTTON);
  if (tagName === "a" && has("href")) kept.push(...LINK);
  return tree.createElement(tagName, namespaceURI, kept);
}

/** The style sheet without its comments, which could hide something; null when it isn't safe. */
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
 * The parser repeats formatting that was left open in every block that follows, so that a few kilobytes
 * can make millions of elements. Elements that have tags of their own stay well below this limit.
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
  /** In mails that are still drafts: an address may be one variable, `{{name}}`, to be filled in later. */
  allowPlaceholderUrls?: boolean;
}

/** Cleans what `tooComplex` lets through. Fails with `HTML_TOO_COMPLEX` where that was mistaken. */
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
 * These two work at once, on the calling thread: only for what is known to be small.
 * Too complex an input gives an empty text, so whoever stores the result asks `tooComplex` first.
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
